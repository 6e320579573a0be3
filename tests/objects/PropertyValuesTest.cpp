// A tag shows the value that was entered last, whatever happened to the definitions and the files since. To try more
// chains of changes, or one of them:
//
//   CHAINS=200 ./test objects -R PropertyValues
//   CHAIN=17 ./test objects -R PropertyValues
#include <cstdlib>
#include <filesystem>
#include <random>
#include <regex>

#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

// The answer has to stand before the command whose dialog takes it. The set is called Wall in
// every drawing, so that definitions from several files meet under one name, and a second call in
// the same drawing changes the first definition.
std::string define(const std::string& fields) {
    return "%answer ZelUiDlgPropertySetDefDict ok name=Wall " + fields + "\nZelPropertySetDefine\n";
}
std::string defineFormat(const std::string& fields) {
    return "%answer ZelUiDlgScheduleDataFormatDict ok name=Mark " + fields + "\nZelPropertyFormatDefine\n";
}
// Works on what is selected, so a %select comes first. The tests select either the object itself
// or a tag that shows its value.
std::string enter(const std::string& value) {
    return "%answer ZelUiWshtEditScheduleData ok Wall:Rating=" + value + "\nZelPropertyDataEdit\n";
}

// The tag is made from a square around 340,0, away from the walls, so that points picked on them
// don't meet it. The square is erased afterwards, so it doesn't count in selections such as
// last-4.
std::string defineTag(const std::string& properties) {
    return "RECTANG\n338,-2\n342,2\n%select last\n%answer ZelUiWshtTagWizard ok name=WallTag point=340,0 height=0.5 "
           "properties=" +
           properties + "\nZelDefineTag\nERASE\nLast\n\nZOOM\nExtents\n";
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
)" + defineTag("Wall:Rating") +
                              R"(%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no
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
        // The first word of a summary names the object whose details are then asked for. From a
        // line with "F90" at some point, the part between the first quote and the last quote
        // before " at" is taken, here F90. The values follow the order in which the objects are
        // listed, and a tag without a value appears as a question mark.
        std::wstring text;
        for (const std::wstring& summary : shown(L"objects"))
            if (summary.find(L" ZelDbMvBlockRef") != summary.npos)
                for (const std::wstring& line : shown(L"object", summary.substr(0, summary.find(L' '))))
                    if (const size_t first = line.find(L'"'), last = line.rfind(L"\" at"); last != line.npos)
                        text += (text.empty() ? L"" : L" ") + line.substr(first + 1, last - first - 1);
        return xoToUtf8(text);
    }
    static std::string lines(const wchar_t* subject) {
        std::wstring text;
        for (const std::wstring& line : shown(subject))
            text += line + L'\n';
        return xoToUtf8(text);
    }
    // Changes a file while the plan stays open, then loads both references again so that the plan
    // sees it. The lines must end with a line break, since QSAVE is added directly behind them.
    void inFile(const std::string& name, const std::string& lines) {
        script("%open C:\\" + name + ".dwg\nZOOM\nExtents\n" + lines +
               "QSAVE\n%close\nXREF\nReload\nfloor\nXREF\nReload\ncore\n");
    }
    void tryChain(unsigned seed);
};

// A wall has what was entered in the outermost drawing.
struct Wall {
    // An empty string means that nothing was entered at that level. With own = 300 and floor = 512
    // the wall shows 512, and entering 700 in the core changes only own, so 512 stays until the
    // plan has a value.
    std::string plan, floor, own = "30";
    const std::string& shown() const { return !plan.empty() ? plan : !floor.empty() ? floor : own; }
};

// Keeps a simple model of four walls beside the real drawings, makes the same random change to
// both, and compares the tags with the model after each step. In the end the floor is bound and
// exploded, which must not change a value either.
void PropertyValues::tryChain(unsigned seed) {
    constexpr int kLength = 12;
    constexpr const char* kFiles[] = {"core", "floor", "plan"};
    std::mt19937 random(seed);
    const auto below = [&](size_t count) { return random() % count; };
    // Number 0 is the wall of the core, 1 that of the floor, 2 that of the plan, and 3 the one in
    // the block Room. Only the first two can be changed from another file than the plan.
    Wall walls[4];  // in the order of their tags
    std::string steps = "chain " + std::to_string(seed) + ":\n";
    const auto expected = [&] {
        std::string text;
        for (const Wall& wall : walls)
            text += (text.empty() ? "" : " ") + wall.shown();
        return text;
    };
    // The plan, number 2, is the drawing that is open, so its commands run directly. The others
    // are opened, saved and loaded again by inFile.
    const auto inDrawing = [&](size_t file, const std::string& lines) {
        steps += std::string(kFiles[file]) + ": " + lines;
        file == 2 ? script(lines) : inFile(kFiles[file], lines);
    };
    script(kDrawings + "SAVEAS\nC:\\plan.dwg\n");
    for (int i = 0; i < kLength && !HasFailure(); ++i) {
        // Values run from 100 to 999, so they differ from the 30 at the start and can be said as
        // Integer, Real and Text alike. The state before the step is noted here because the cases
        // change the model.
        const std::string before = expected(), value = std::to_string(100 + below(900));
        const size_t file = below(3);
        const std::string type = std::array{"Integer", "Real", "Text"}[below(3)];
        switch (below(7)) {
            case 0:
                // In the core the wall is the last object. The model always takes the value, but
                // the tag shows it only if neither the floor nor the plan has entered one.
                inDrawing(0, "%select last\n" + enter(walls[0].own = value));
                break;
            case 1:
                // In the floor the reference to the core was attached after the wall, so the wall
                // is the last but one.
                inDrawing(1, "%select last-1\n" + enter(walls[1].own = value));
                break;
            case 2:
                // The floor enters a value for the wall of the core, which it picks through the
                // reference. This leaves the value in the core itself as it was.
                walls[0].floor = value;
                inDrawing(1, "%answer ZelUiWshtEditScheduleData ok Wall:Rating=" + value +
                                 "\nZelPropertyDataReferenced\n25,0.5\n\n");
                break;
            case 3: {
                const size_t tag = below(4);
                walls[tag].plan = value;
                // The four tags are the last objects of the plan, in the order of the walls: tag 0
                // is last-3 and tag 3 is last-0. The value is entered through the tag.
                inDrawing(2, "%select last-" + std::to_string(3 - tag) + "\n" + enter(value));
                EXPECT_EQ(shownValues(), expected());
                // One U must take back the whole entry, including in tags of walls that belong to
                // other files. REDO brings it back, so the check after the switch expects the new
                // value again.
                script("U\n");
                EXPECT_EQ(shownValues(), before);
                script("REDO\n");
                break;
            }
            case 4:
                // The model stays as it is: another type and default in the definition must not
                // change what the walls already have, not even the 30 that nobody entered.
                inDrawing(file, define("properties=Rating:" + type + ":" + value));
                break;
            case 5:
                // The new property has the random value in its name, as in New512, so that
                // repeated steps usually add different ones. Rating must keep its values while the
                // set is brought up to date.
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
    SCOPED_TRACE(steps);
    // The floor's reference is last-4, because only the four tags were made after it. The last
    // step takes back two commands and repeats one, so the values must also survive a state
    // between the two.
    for (const char* const step :
         {"XREF\nBind\nfloor", "%select last-4\nEXPLODE", "%select last\nEXPLODE", "U\nU\nREDO"}) {
        SCOPED_TRACE(step);
        script(step);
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
        // A chain begins by making all three files anew, so those of the chain before it are
        // removed first.
        for (const wchar_t* const name : {L"C:\\core.dwg", L"C:\\floor.dwg", L"C:\\plan.dwg"})
            std::filesystem::remove(XoPath::real(name));
        tryChain(static_cast<unsigned>(seed));
    }
}

// When the floor binds the core, the core's wall becomes a copy, and its former handle can be that of another wall.
TEST_F(PropertyValues, NeverComeFromAnotherObjectOfTheFile) {
    script(kDrawings + "SAVEAS\nC:\\plan.dwg\n");
    inFile("floor", "%select last-1\n" + enter("90"));
    ASSERT_EQ(shownValues(), "30 90 30 30");
    // This doesn't use inFile, which would also load the core again: once the floor has bound it,
    // the plan has no such reference any more. The 90 must stay with the floor's own wall and not
    // move to the copy.
    script("%open C:\\floor.dwg\nXREF\nBind\ncore\nQSAVE\n%close\nXREF\nReload\nfloor\n");
    EXPECT_EQ(shownValues(), "30 90 30 30");
}

// An unloaded reference can be loaded again, but not one that is gone.
TEST_F(PropertyValues, AreMissingOnceTheirReferenceIsGone) {
    script(kDrawings);
    // In the second step U takes back only the erasing, so the floor is still unloaded when the
    // values are expected to return.
    for (const char* const step : {"XREF\nDetach\nfloor", "XREF\nUnload\nfloor\n%select last-4\nERASE"}) {
        SCOPED_TRACE(step);
        script(step);
        EXPECT_EQ(shownValues(), "? ? 30 30");
        script("U");
        EXPECT_EQ(shownValues(), "30 30 30 30");
    }
    // REDO repeats the erasing that the last U took back. The values must then stay missing after
    // saving, opening and a full update, too.
    script("REDO\nSAVEAS\nC:\\plan.dwg\n%close\n%open C:\\plan.dwg\nZelObjRelUpdateAll");
    EXPECT_EQ(shownValues(), "? ? 30 30");
}

TEST_F(PropertyValues, AreMissingOnceTheirObjectIsErasedInItsFile) {
    script(kDrawings + "SAVEAS\nC:\\plan.dwg\n");
    // Erasing the floor's wall leaves the first tag alone, since that one reaches the core's wall
    // through the floor's reference, which is still there.
    inFile("floor", "%select last-1\nERASE\n");
    EXPECT_EQ(shownValues(), "30 ? 30 30");
    inFile("core", "%select last\nERASE\n");
    EXPECT_EQ(shownValues(), "? ? 30 30");
}

// The block shows an external reference that is not loaded while the block is exploded.
TEST_F(PropertyValues, SurviveExplodingWhileTheirReferenceIsUnloaded) {
    const std::string setUp =
        "%new\n" + define("appliesTo=ZelDbWall properties=Rating:Text:30") + "SETVAR ZELPSDAUTOATTACH 1\n";
    script(setUp + "%wall 0,0 50,0\nSAVEAS\nC:\\core.dwg\n%close");
    // Here the block Room holds the reference to the core and no wall of its own. The value 90 is
    // entered through the tag, which is the last object.
    script(
        setUp + "XATTACH\nC:\\core.dwg\n0,0\n%block Room last\nINSERT\nRoom\n0,0\n\n\n" + defineTag("Wall:Rating") +
        "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n5,0.5\n5,4\n\n\n%select last\n" +
        enter("90"));
    // The last object is the tag, so last-1 is the inserted Room.
    script("XREF\nUnload\ncore\n%select last-1\nEXPLODE");
    EXPECT_EQ(shownValues(), "90");
    script("XREF\nReload\ncore\nZelObjRelUpdateAll\n%show data\n%expect level 0: Rating=90");
    EXPECT_EQ(shownValues(), "90");
}

// A drawing and a file have definitions of the same name, which differ. What comes from the file has the values that it
// had there, and shows them; what was in the drawing stays as it is.
TEST_F(PropertyValues, ArriveInADrawingWithAnotherDefinitionOfTheName) {
    // The text in shown lists Rating and Sound of the first wall, which has the defaults of the
    // file, and then of the second, where F90 and 60 are entered. Rows without a fourth text
    // expect F30 45 F90 60. The 045 in the last row must arrive as text, since an Integer would
    // make 45 of it.
    const struct {
        const char *name, *file, *drawing, *shown = "F30 45 F90 60";
    } pairs[] = {
        {"a newer definition", "appliesTo=ZelDbWall properties=Rating:Text:F30,Sound:Integer:45,No:AutoIncrement:1",
         "appliesTo=ZelDbWall properties=Rating:Text:F0"},
        {"an older definition", "appliesTo=ZelDbWall properties=Rating:Text:F30,Sound:Integer:45",
         "appliesTo=ZelDbWall properties=No:AutoIncrement:1,Sound:Integer:1,Rating:Text:F0"},
        {"types that can say the values", "appliesTo=ZelDbWall properties=Rating:Text:F30,Sound:Integer:45",
         "appliesTo=ZelDbWall properties=Sound:Text:none,Rating:Text:F0"},
        {"a type that cannot", "appliesTo=ZelDbWall properties=Rating:Text:F30,Sound:Integer:45",
         "appliesTo=ZelDbWall properties=Rating:Integer:7,Sound:Integer:1"},
        {"other objects", "appliesTo=ZelDbWall properties=Rating:Text:F30,Sound:Integer:45",
         "appliesTo=ZelDbPolygon properties=Rating:Text:F0,Sound:Integer:1"},
        {"other formats", "appliesTo=ZelDbWall properties=Rating:Text:F30:Mark,Sound:Real:45:Mark",
         "appliesTo=ZelDbWall properties=Rating:Text:F0:Mark,Sound:Integer:1", "=F30 =45.0 =F90 =60.0"},
        {"a type that would change the text", "appliesTo=ZelDbWall properties=Rating:Text:F30,Sound:Text:045",
         "appliesTo=ZelDbWall properties=Rating:Text:F0,Sound:Integer:1", "F30 045 F90 60"},
    };
    // The prefix is a single equals sign, and one decimal is shown, so a Real of 45 appears as
    // =45.0. The drawing's format of the same name has the prefix No. instead, which must not show
    // in what arrives.
    const std::string formatOfFile = defineFormat("prefix== precision=1");
    const std::string insert = "INSERT\nC:\\part.dwg\n0,0\n\n\n%esc\n", attach = "XATTACH\nC:\\part.dwg\n0,0\n",
                      bind = attach + "XREF\nBind\npart\n", explode = "EXPLODE\nLast\n\n";
    for (const auto& [name, file, drawing, shown] : pairs) {
        SCOPED_TRACE(name);
        std::filesystem::remove(XoPath::real(L"C:\\part.dwg"));
        script(
            "%new\n" + formatOfFile + define(file) + "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,0 50,0\n%wall 0,20 50,20\n" +
            "%answer ZelUiWshtEditScheduleData ok Wall:Rating=F90 Wall:Sound=60\n%select last\nZelPropertyDataEdit\n" +
            defineTag("Wall:Rating,Wall:Sound") +
            "%answer ZelToolScheduleTagGetValue ok symbol=WallTag "
            "edit=no\nZelScheduleTag\n5,0.5\n5,4\nMultiple\n5,20.5\n\n\n\n" +
            "SAVEAS\nC:\\part.dwg\n");
        const std::string data = lines(L"data");
        ASSERT_EQ(shownValues(), shown);
        script("%close");
        // Both ways end with loose objects in the drawing: one inserts the file as a block, the
        // other attaches it and binds the reference, and then the result is exploded.
        for (const std::string& road : {insert + explode, bind + explode}) {
            SCOPED_TRACE(road);
            // The drawing has a wall and a polygon of its own, so each row's definition, also the
            // one for ZelDbPolygon, has an object here whose values must stay.
            script("%new\nSETVAR ZELPSDAUTOATTACH 1\n" + defineFormat("prefix=No.") + define(drawing) +
                   "%wall 0,200 50,200\nZelPolygonAdd\n0,300\n50,300\n50,350\n\n%esc\n");
            const std::string before = lines(L"data");
            script(road);
            const auto expectAll = [&] {
                EXPECT_EQ(shownValues(), shown);
                // What was in the drawing comes first in the list, so its old data must be the
                // unchanged beginning of the new, whatever follows it.
                EXPECT_EQ(lines(L"data").substr(0, before.size()), before);
            };
            expectAll();
            script("U\nU\nREDO\nREDO\n");
            expectAll();
            script("QSAVE\nC:\\host.dwg\n%close\n%open C:\\host.dwg\n");
            expectAll();
            script("%close");
            std::filesystem::remove(XoPath::real(L"C:\\host.dwg"));
        }
        // The third way edits the file in place. While the wall is being moved, the drawing
        // changes its own definition and format, which it had before the edit began. The saved
        // file must show nothing of that, so its data is compared with what was noted when it was
        // made.
        script("%new\nSETVAR ZELPSDAUTOATTACH 1\n" + formatOfFile + define(drawing) + attach +
               "ZOOM\nExtents\nREFEDIT\n25,0.5\n\nMOVE\n25,0.5\n\n0,0\n0,-5\n" + define("appliesTo=ZelDbSpace") +
               defineFormat("prefix=No.") + "REFCLOSE\nSave\n%close\n%open C:\\part.dwg");
        EXPECT_EQ(shownValues(), shown);
        EXPECT_EQ(lines(L"data"), data);
        script("%close");
    }
}

// The drawing keeps its own block, so the part refers to the walls in that one.
TEST_F(PropertyValues, OfWallsInBlocksReturnWithAPart) {
    const auto enterInBlock = [](const std::string& at, const std::string& value) {
        return "%answer ZelUiWshtEditScheduleData ok Wall:Rating=" + value + "\nZelPropertyDataReferenced\n" + at +
               "\n\n";
    };
    // Takes the first word and its slash from the start of each line, so that 2F/Rating becomes
    // Rating. That word differs between an object and its copy, and would make equal data look
    // different.
    const auto withoutReference = [](std::string data) {
        return std::regex_replace(data, std::regex("(^|\n)\\w+/"), "$1");
    };
    // Flat holds two references to Room, at 0,0 and 0,20, so the single wall in Room is seen
    // twice. Each of the two views gets a value of its own, F30 and F90, and the tag belongs to
    // the second.
    script("%new\n" + define("appliesTo=ZelDbWall properties=Rating:Text:none") + "SETVAR ZELPSDAUTOATTACH 1\n" +
           "%wall 0,0 50,0\n%block Room last\nINSERT\nRoom\n0,0\n\n\n%esc\nINSERT\nRoom\n0,20\n\n\n%esc\n" +
           "%block Flat last last-1\nINSERT\nFlat\n0,0\n\n\n%esc\n" + defineTag("Wall:Rating") +
           enterInBlock("5,0.5", "F30") + enterInBlock("5,20.5", "F90") +
           "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n5,20.5\n5,24\n\n\n");
    const std::string data = withoutReference(lines(L"data"));
    script("WBLOCK\nC:\\part.dwg\n0,0\nAll\n\nINSERT\nC:\\part.dwg\n100,0\n\n\n%esc\nEXPLODE\nLast\n\n");
    // After the part is inserted and exploded, every value must be there twice, in the same order.
    EXPECT_EQ(withoutReference(lines(L"data")), data + data);
    // The last object is the tag that came with the part. Only its value may change, although both
    // tags lead to the same wall in the same block.
    script("%select last\n" + enter("F60"));
    EXPECT_EQ(shownValues(), "F90 F60");
}

// The plan tags walls of the floor and the core, and only then gets a definition of its own.
TEST_F(PropertyValues, KeepTheirLookUntilThePropertyGetsAnother) {
    const auto setUp = [](const std::string& prefix) {
        return defineFormat("prefix=" + prefix) + define("appliesTo=ZelDbWall properties=Rating:Text:30:Mark") +
               "SETVAR ZELPSDAUTOATTACH 1\n";
    };
    script("%new\n" + setUp("C") + "%wall 0,0 50,0\nSAVEAS\nC:\\core.dwg\n%close");
    script("%new\nXATTACH\nC:\\core.dwg\n0,0\n" + setUp("F") + "%wall 0,100 50,100\nSAVEAS\nC:\\floor.dwg\n%close");
    // The definition with the prefix P has to come after the tags. Before that, the plan has none,
    // and each tag takes its look from the file of its wall.
    script("%new\nXATTACH\nC:\\floor.dwg\n0,0\n" + defineTag("Wall:Rating") +
           "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n5,0.5\n5,4\nMultiple\n"
           "5,100.5\n\n\n\n" +
           setUp("P"));
    ASSERT_EQ(shownValues(), "C30 F30");
    script("XREF\nBind\nfloor\nSAVEAS\nC:\\plan.dwg\n%close\n%open C:\\plan.dwg");
    EXPECT_EQ(shownValues(), "C30 F30");
    // A new value alone doesn't bring a new look: the second tag keeps the F of the floor although
    // the value is now entered in the plan.
    script("%select last\n" + enter("90"));
    EXPECT_EQ(shownValues(), "C30 F90");
    // Now the property is given a format of another name, which reaches both tags. The U below
    // takes back only this last definition, and with it the change of look.
    script("%answer ZelUiDlgScheduleDataFormatDict ok name=Other prefix=Q\nZelPropertyFormatDefine\n" +
           define("properties=Rating:Text:30:Other"));
    EXPECT_EQ(shownValues(), "Q30 Q90");
    script("U");
    EXPECT_EQ(shownValues(), "C30 F90");
    // Changing the format that the property already uses has the same effect on both tags, and a
    // single U takes it back as well.
    script(defineFormat("prefix=M"));
    EXPECT_EQ(shownValues(), "M30 M90");
    script("U");
    EXPECT_EQ(shownValues(), "C30 F90");
}

// The drawing numbers walls with digits, and the inserted one with letters.
TEST_F(PropertyValues, OfAnotherWayOfCountingCanBeRenumbered) {
    // The type includes where counting starts, as in AlphaIncrement:A or AutoIncrement:1.
    const auto setUp = [](const std::string& type) {
        return "%new\n" + define("appliesTo=ZelDbWall properties=Rating:" + type) + "SETVAR ZELPSDAUTOATTACH 1\n";
    };
    script(setUp("AlphaIncrement:A") + "%wall 0,0 50,0\n" + defineTag("Wall:Rating") +
           "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n5,0.5\n5,4\n\n\n" +
           "SAVEAS\nC:\\part.dwg\n%close");
    script(setUp("AutoIncrement:1") + "INSERT\nC:\\part.dwg\n0,0\n\n\n%esc\nEXPLODE\nLast\n\n");
    // The A can't be said in the drawing's way of counting, and must stay until another value is
    // entered.
    EXPECT_EQ(shownValues(), "A");
    script("%select last\n" + enter("5"));
    EXPECT_EQ(shownValues(), "5");
}

// A tag that is added to a file by editing it in place looks like the others in the file.
TEST_F(PropertyValues, OfNewTagsAreShownAsInTheirFile) {
    const auto setUp = [](const std::string& prefix) {
        return "%new\n" + defineFormat("prefix=" + prefix) +
               define("appliesTo=ZelDbWall properties=Rating:Text:30:Mark") + "SETVAR ZELPSDAUTOATTACH 1\n";
    };
    // Ends before the points, so that the callers can add the object to tag and the place of the
    // tag.
    const std::string place = "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n";
    script(setUp("F") + "%wall 0,0 50,0\n" + defineTag("Wall:Rating") + place +
           "5,0.5\n5,4\n\n\nSAVEAS\nC:\\part.dwg\n%close");
    // The drawing has a tag and a format of the same names, but with the prefix No. The new tag is
    // placed while these are at hand, and must still show F once the file is opened by itself.
    script(setUp("No.") + defineTag("Wall:Rating") + "XATTACH\nC:\\part.dwg\n0,0\nZOOM\nExtents\nREFEDIT\n25,0.5\n\n" +
           place + "5,0.5\n5,9\n\n\nREFCLOSE\nSave\n%close\n%open C:\\part.dwg");
    EXPECT_EQ(shownValues(), "F30 F30");
}

// Here the drawing has no format called Mark before the edit in place begins. So the one that is
// defined during the edit belongs to the file, and its tag must show No. after saving.
TEST_F(PropertyValues, AreShownInAFormatThatAnEditOfTheFileChanges) {
    script("%new\n" + defineFormat("prefix=F") + define("appliesTo=ZelDbWall properties=Rating:Text:30:Mark") +
           "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,0 50,0\n" + defineTag("Wall:Rating") +
           "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n5,0.5\n5,4\n\n\n"
           "SAVEAS\nC:\\part.dwg\n%close");
    script("%new\nXATTACH\nC:\\part.dwg\n0,0\nZOOM\nExtents\nREFEDIT\n25,0.5\n\n" + defineFormat("prefix=No.") +
           "REFCLOSE\nSave\n%close\n%open C:\\part.dwg");
    EXPECT_EQ(shownValues(), "No.30");
}

TEST_F(PropertyValues, OfADefinitionGoToItsCopy) {
    // The value 1200 differs from the default of 100, so a copy that merely got a fresh set would
    // be noticed. The check is the %expect at the end of the script.
    script("%new\n" + define("appliesTo=ZelDbMvBlockDef properties=Rating:Integer:100") +
           "SETVAR ZELPSDAUTOATTACH 1\nZelMvBlock\nHardwire\nAdd\n0,0\n\n%esc\n%select last\n" + enter("1200") +
           "-ZelMvBlockDefine\nCopy\nZEL_TEST_MVBLOCK\nDesk\n\n%show dictionary ZEL_MVBLOCK_DEFS/Desk\n" +
           "%expect Rating=1200");
}

// INSERT uses the drawing's own style of that name, and so also its value. A reference that is bound keeps its own.
TEST_F(PropertyValues, OfAStyleAreShownLikeThoseOfItsDrawing) {
    // The set applies to the style and not to the polygon, so the value is the default that each
    // drawing gives to its own style. The tag is placed on the polygon's lower edge at 25,0.
    const auto drawing = [](const std::string& prefix, const std::string& value) {
        return "%new\n" + defineFormat("prefix=" + prefix) +
               define("appliesTo=ZelDbPolygonStyle properties=Rating:Text:" + value + ":Mark") +
               "ZelPolygonAdd\n0,0\n50,0\n50,50\n\n%esc\n" + defineTag("Wall:Rating") +
               "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n25,0\n25,-9\n\n\n";
    };
    script(drawing("F", "30") + "SAVEAS\nC:\\part.dwg\n%close");
    // The drawing's own tag comes first in the result, then the inserted one.
    script(drawing("No.", "7") + "INSERT\nC:\\part.dwg\n0,0\n\n\nEXPLODE\nLast\n\n");
    EXPECT_EQ(shownValues(), "No.7 No.7");
    // The two U take back the exploding and the inserting, so that binding starts from the same
    // drawing.
    script("U\nU\nXATTACH\nC:\\part.dwg\n0,0\nXREF\nBind\npart\nEXPLODE\nLast\n\n");
    EXPECT_EQ(shownValues(), "No.7 F30");
}
