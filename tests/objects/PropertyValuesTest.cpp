// A tag shows the value that was entered last, whatever happened to the definitions and the files since. To try more
// chains of changes, or one of them:
//
//   CHAINS=200 ./test objects -R PropertyValues
//   CHAIN=17 ./test objects -R PropertyValues
#include <cstdlib>
#include <filesystem>
#include <random>

#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

std::string define(const std::string& fields) {
    return "%answer ZelUiDlgPropertySetDefDict ok name=Wall " + fields + "\nZelPropertySetDefine\n";
}
std::string enter(const std::string& value) {
    return "%answer ZelUiWshtEditScheduleData ok Wall:Rating=" + value + "\nZelPropertyDataEdit\n";
}

// The plan shows the floor, and the floor shows the core. Each has a wall and a definition of its own.
const std::string kDrawings = "%new\n" + define("appliesTo=ZelDbWall properties=Rating:Integer:30") +
                              "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,0 50,0\nSAVEAS\nC:\\core.dwg\n%close\n%new\n" +
                              define("appliesTo=ZelDbWall properties=Other:Text:x,Rating:Text:30") +
                              "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,100 50,100\nXATTACH\nC:\\core.dwg\n0,0\n"
                              "SAVEAS\nC:\\floor.dwg\n%close\n%new\n" +
                              define("appliesTo=ZelDbWall properties=Rating:Real:30") + R"(SETVAR ZELPSDAUTOATTACH 1
%wall 0,200 50,200
%wall 0,300 50,300
%block Room last
INSERT
Room
0,0


XATTACH
C:\floor.dwg
0,0
RECTANG
338,-2
342,2
%select last
%answer ZelUiWshtTagWizard ok name=WallTag point=340,0 properties=Wall:Rating height=0.5
ZelDefineTag
ERASE
Last

ZOOM
Extents
%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no
ZelScheduleTag
5,0.5
5,4
Multiple
5,100.5
5,200.5
5,300.5




)";

class PropertyValues : public ScriptedProgram {
protected:
    // The texts of all tags, such as "30 F90".
    static std::string shownValues() {
        std::wstring text;
        for (const std::wstring& summary : shown(L"objects"))
            if (summary.find(L" ZelDbMvBlockRef") != summary.npos)
                for (const std::wstring& line : shown(L"object", summary.substr(0, summary.find(L' '))))
                    if (const size_t first = line.find(L'"'), last = line.rfind(L"\" at"); last != line.npos)
                        text += (text.empty() ? L"" : L" ") + line.substr(first + 1, last - first - 1);
        return xoToUtf8(text);
    }
    void inFile(const std::string& name, const std::string& lines) {
        script("%open C:\\" + name + ".dwg\nZOOM\nExtents\n" + lines +
               "QSAVE\n%close\nXREF\nReload\nfloor\nXREF\nReload\ncore\n");
    }
    void tryChain(unsigned seed);
};

// A wall has what was entered in the outermost drawing.
struct Wall {
    std::string plan, floor, own = "30";
    const std::string& shown() const { return !plan.empty() ? plan : !floor.empty() ? floor : own; }
};

void PropertyValues::tryChain(unsigned seed) {
    constexpr int kLength = 12;
    constexpr const char* kFiles[] = {"core", "floor", "plan"};
    std::mt19937 random(seed);
    const auto below = [&](size_t count) { return random() % count; };
    Wall walls[4];  // in the order of their tags
    std::string steps = "chain " + std::to_string(seed) + ":\n";
    const auto expected = [&] {
        std::string text;
        for (const Wall& wall : walls)
            text += (text.empty() ? "" : " ") + wall.shown();
        return text;
    };
    const auto inDrawing = [&](size_t file, const std::string& lines) {
        steps += std::string(kFiles[file]) + ": " + lines;
        file == 2 ? script(lines) : inFile(kFiles[file], lines);
    };
    script(kDrawings + "SAVEAS\nC:\\plan.dwg\n");
    for (int i = 0; i < kLength && !HasFailure(); ++i) {
        const std::string before = expected(), value = std::to_string(100 + below(900));
        const size_t file = below(3);
        const std::string type = std::array{"Integer", "Real", "Text"}[below(3)];
        switch (below(7)) {
            case 0:
                inDrawing(0, "%select last\n" + enter(walls[0].own = value));
                break;
            case 1:
                inDrawing(1, "%select last-1\n" + enter(walls[1].own = value));
                break;
            case 2:
                walls[0].floor = value;
                inDrawing(1, "%answer ZelUiWshtEditScheduleData ok Wall:Rating=" + value +
                                 "\nZelPropertyDataReferenced\n25,0.5\n\n");
                break;
            case 3: {
                const size_t tag = below(4);
                walls[tag].plan = value;
                inDrawing(2, "%select last-" + std::to_string(3 - tag) + "\n" + enter(value));
                EXPECT_EQ(shownValues(), expected());
                script("U\n");
                EXPECT_EQ(shownValues(), before);
                script("REDO\n");
                break;
            }
            case 4:
                inDrawing(file, define("properties=Rating:" + type + ":" + value));
                break;
            case 5:
                inDrawing(file,
                          "ZelPropertySetDefSync\nYes\n\n" + define("properties=New" + value + ":AutoIncrement:1"));
                break;
            default:
                steps += "reopened\n";
                script("QSAVE\n%close\n%open C:\\plan.dwg\nZOOM\nExtents\n");
        }
        SCOPED_TRACE(steps);
        EXPECT_EQ(shownValues(), expected());
    }
    script("QSAVE\n%close");
}

}  // namespace

TEST_F(PropertyValues, TagsShowWhatWasEnteredLast) {
    const char *const count = std::getenv("CHAINS"), *const only = std::getenv("CHAIN");
    if (only)
        return tryChain(static_cast<unsigned>(std::atoi(only)));
    for (int seed = 0; seed < (count ? std::atoi(count) : 5) && !HasFailure(); ++seed) {
        for (const wchar_t* const name : {L"C:\\core.dwg", L"C:\\floor.dwg", L"C:\\plan.dwg"})
            std::filesystem::remove(XoPath::real(name));
        tryChain(static_cast<unsigned>(seed));
    }
}
