// What comes from another drawing looks and means what it did there, also if both drawings have definitions of the same
// names that differ. To try a case, add a row.
#include <filesystem>

#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

// Attaching at 0,0 without a shift keeps the guest's coordinates, so later picks can use the
// points at which the guest was drawn.
constexpr const char* kAttach = "XATTACH\nC:\\guest.dwg\n0,0\n";

// The ways by which the objects of C:\guest.dwg get into the current drawing.
struct Road {
    // Shown with a failure, to tell which road it happened on.
    const char* name;
    std::string script;
    int steps;  // to undo; 0 if the result is in another drawing
};
// The guest arrives as a single block reference. EXPLODE turns it back into separate objects,
// which can then be compared with the guest's own. That makes two commands to undo.
const Road kInsert{"INSERT", "INSERT\nC:\\guest.dwg\n0,0\n\n\nEXPLODE\nlast\n\n", 2};
// Three commands to undo: XATTACH, XREF and EXPLODE.
const Road kBind{"Bind", std::string(kAttach) + "XREF\nBind\nguest\nEXPLODE\nlast\n\n", 3};
// 50,0 is the middle of the line that tryRoads puts into each guest, so REFEDIT always finds
// something to pick. Saving writes to the guest's file, which is why that file is opened for the
// comparison.
const Road kEdit{"edit in place",
                 std::string(kAttach) + "ZOOM\nExtents\nREFEDIT\n50,0\n\nREFCLOSE\nSave\n%close\n%open C:\\guest.dwg\n",
                 0};
// The exported file is named after the host, so the host has to be saved under a known name first.
const Road kExport{
    "export",
    std::string(kAttach) +
        "SAVEAS\nC:\\host.dwg\n-ZelExportToMorvane\n\n\n%close\n%open C:\\VOLO-host.dwg\nEXPLODE\nlast\n\n",
    0};

// A count of 0 gives an empty script, which the saved edit below relies on to skip undo and redo.
std::string repeated(const std::string& text, int count) {
    std::string all;
    for (int i = 0; i < count; ++i)
        all += text;
    return all;
}

// The name is always Mark, so a guest and a host that both call this have formats that clash. A
// property refers to it by its last field, as in Rating:Text:30:Mark.
std::string format(const std::string& values) {
    return "%answer ZelUiDlgScheduleDataFormatDict ok name=Mark " + values + "\nZelPropertyFormatDefine\n";
}
std::string define(const std::string& name, const std::string& properties) {
    return "%answer ZelUiDlgPropertySetDefDict ok name=" + name + " appliesTo=ZelDbWall properties=" + properties +
           "\nZelPropertySetDefine\n";
}

class MeetingDrawings : public ScriptedProgram {
protected:
    // The search goes on behind the inserted text, so a replacement that contains the part is not
    // replaced again. The part must not be empty, or the loop would not end.
    static void replaceAll(std::wstring& text, const std::wstring& part, const std::wstring& by) {
        for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + by.size()))
            text.replace(at, part.size(), by);
    }
    // Describes the objects of the current drawing from the bottom up, with their property data. Their numbers take the
    // place of handles, and names that were changed to keep definitions apart are shortened to the former ones.
    static std::string contents() {
        // An empty drawing gives an empty text, which tryRoads uses to check that undo has removed
        // everything.
        std::wstring text;
        std::vector<std::wstring> handles;
        for (const std::wstring& line : shown(L"order")) {
            // The handle is the last word of the line here, but the first one in the list that
            // handles() reads. The reference is only good until the next emplace_back, so it is
            // not kept beyond this pass.
            const std::wstring& handle = handles.emplace_back(line.substr(line.rfind(L' ') + 1));
            text += L"object ";
            for (const wchar_t* subject : {L"object", L"lines"})
                for (const std::wstring& detail : shown(subject, handle))
                    text += detail + L"\n";
        }
        // Done after all objects are listed, since one may mention another that comes later. If
        // the second handle is 2F, "object 2F" becomes "object #2" wherever it stands.
        for (size_t i = 0; i < handles.size(); ++i)
            replaceAll(text, L"object " + handles[i], L"object #" + std::to_wstring(i + 1));
        // This works on the whole text, values included, and on the expected text as well as the
        // actual one. A difference that consists only of these pieces is therefore not noticed.
        for (const wchar_t* const added : {L"guest_", L"_2"})
            replaceAll(text, added, L"");
        return xoToUtf8(text);
    }
    static std::vector<std::wstring> handles() {
        std::vector<std::wstring> found;
        for (const std::wstring& line : shown(L"objects"))
            found.push_back(line.substr(0, line.find(L' ')));
        return found;
    }
    // Lists the property data and the texts of tags that these objects have.
    static std::string dataOf(const std::vector<std::wstring>& handles) {
        // The lines follow the order of the given handles, so two results can only be compared if
        // their objects are listed in the same order. Indentation is skipped for the test of the
        // first word but kept in the result.
        std::string text;
        for (const std::wstring& handle : handles)
            for (const std::wstring& line : shown(L"object", handle))
                if (const size_t start = line.find_first_not_of(L' ');
                    line.compare(start, 4, L"set ") == 0 || line.compare(start, 10, L"attribute ") == 0)
                    text += xoToUtf8(line) + "\n";
        return text;
    }
    void expectSame(const std::string& expected) {
        const std::string actual = contents();
        EXPECT_TRUE(actual == expected) << changedLines(expected, actual);
    }

    // The guest's drawing is new, and has a line from 0,0 to 100,0.
    void tryRoads(const std::string& guest, const std::string& host, const std::vector<Road>& roads,
                  const std::string& next) {
        // The host script may define things but must leave no objects, because the contents
        // afterwards have to equal the guest's alone, and have to be empty after undo.
        for (const Road& road : roads) {
            SCOPED_TRACE(road.name);
            script("%new\nLINE\n0,0\n100,0\n\n" + guest + "SAVEAS\nC:\\guest.dwg\n");
            const std::string expected = contents();
            // The guest is already saved, so what this does is not in the file. It only shows what
            // the same commands should give later in the host.
            script(next);
            const std::string expectedNext = contents();
            script("%close\n%new\n" + host + road.script);
            expectSame(expected);
            // Undo must take away all that came in, and redo must bring it back unchanged, before
            // the next commands are tried on it.
            if (road.steps > 0) {
                script(repeated("U\n", road.steps));
                EXPECT_EQ(contents(), "");
                script(repeated("REDO\n", road.steps));
                expectSame(expected);
            }
            script(next);
            expectSame(expectedNext);
            script("%close");
            // A road does not make all of these files. Removing one that does not exist is no
            // error.
            for (const wchar_t* const file : {L"C:\\guest.dwg", L"C:\\host.dwg", L"C:\\VOLO-host.dwg"})
                std::filesystem::remove(XoPath::real(file));
        }
    }
};

}  // namespace

TEST_F(MeetingDrawings, KeepTheirObjectsAsTheyWere) {
    // The circles overlap, as their centres are 5 apart and their radius is 9, so their order
    // matters. The pick at 25,11 is the lowest point of the first circle and misses the second,
    // whose centre is about 10.3 away.
    const std::string circles = "CIRCLE\n25,20\n9\nCIRCLE\n30,20\n9\n";
    // The property set Wall with a Rating must be defined before this runs. Automatic attachment
    // is switched on before the wall is drawn so that the wall gets the data which its tag shows.
    const std::string taggedWall =
        "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,40 50,40\nRECTANG\n39,-21\n61,-11\n%select last\n"
        "%answer ZelUiWshtTagWizard ok name=WallTag point=40,-20 properties=Wall:Rating height=5\nZelDefineTag\n"
        "%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\nZelScheduleTag\n20,40.5\n20,60\n\n\n";
    // Guest and host both get a layer Wood, a block Door and a changed style Standard, but with
    // other values. The size is the second corner: 9,60 makes a door of 9 by 10, and 20,80 one of
    // 20 by 30.
    const auto styled = [](const std::string& color, const std::string& hides, const std::string& size) {
        return "LAYER\nMake\nWood\nColor\n" + color + "\nWood\n\nRECTANG\n0,50\n" + size +
               "\n%block Door last\n%answer ZelPolygonStyleEditor ok name=Standard hidesLinework=" + hides +
               "\nZelPolygon\nStyle\n\n";
    };
    const std::vector<Road> all{kInsert, kBind, kExport, kEdit};
    const std::vector<Road> withoutExport{kInsert, kBind, kEdit};
    const std::vector<Road> withoutInsert{kBind, kEdit};  // INSERT uses the drawing's own definitions
    // In the rows on formats, the guest's 30 has to keep the prefix F although the host's Mark
    // says No. In the rows on values, the host's definition lacks Sound, or has an integer where
    // the guest has the text F30.
    const struct {
        const char* name;
        std::string guest, host;
        const std::vector<Road>& roads;
        std::string next = {};  // done at the end, in both drawings
    } cases[] = {
        {"hidden objects", circles + "%select last\nHIDEOBJECTS\n", "", all, "UNISOLATEOBJECTS\n"},
        {"draw order", circles + "ZOOM\nExtents\nZelLineworkObscure\n25,11\n\n\n20,0\n40,50\n", "", all},
        {"data formats", format("prefix=F") + define("Wall", "Rating:Text:30:Mark") + taggedWall,
         format("prefix=No.") + define("Door", "Rating:Text:30:Mark"), withoutExport},
        {"two formats of one property", format("prefix=F") + define("Wall", "Rating:Text:30:Mark") + taggedWall,
         format("prefix=No.") + define("Wall", "Rating:Text:30:Mark"), withoutExport},
        {"values of a newer definition", define("Wall", "Rating:Text:F30,Sound:Integer:45") + taggedWall,
         define("Wall", "Rating:Text:F0"), withoutExport},
        {"values of another type", define("Wall", "Rating:Text:F30") + taggedWall, define("Wall", "Rating:Integer:1"),
         withoutExport},
        {"layers, blocks and styles",
         styled("1", "yes", "9,60") + "INSERT\nDoor\n0,0\n\n\nZelPolygonAdd\n50,50\n90,50\n90,90\n\n",
         styled("3", "no", "20,80"), withoutInsert},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        tryRoads(each.guest, each.host, each.roads, each.next);
    }
}

// Definitions of one name differ. Nothing that comes or goes changes the data of the drawing's own objects, or what new
// ones get.
TEST_F(MeetingDrawings, LeaveTheObjectsOfTheOtherAsTheyWere) {
    // Hides the function of the same name, because here the class of objects varies too, and a
    // property is also removed.
    const auto define = [](const std::string& fields) {
        return "%answer ZelUiDlgPropertySetDefDict ok name=Wall " + fields + "\nZelPropertySetDefine\n";
    };
    // Later strings use earlier ones, so their order counts. The edit stops at the question of
    // REFCLOSE, and each road adds Discard or Save. The y values keep the guest's walls, the new
    // ones and the host's apart.
    const std::string autoAttach = "SETVAR ZELPSDAUTOATTACH 1\n", save = "SAVEAS\nC:\\guest.dwg\n%close\n",
                      polygon = "ZelPolygonAdd\n0,350\n50,350\n50,390\n\n%esc\n",
                      next = "%wall 0,200 50,200\n" + polygon,
                      edit = std::string(kAttach) + "ZOOM\nExtents\nREFEDIT\n25,0.5\n\n%wall 0,40 50,40\nREFCLOSE\n";
    // Our tag shows a property that our definition does not have any more.
    const std::string tag =
        "RECTANG\n338,-2\n342,2\n%select last\n%answer ZelUiWshtTagWizard ok name=WallTag point=340,0 height=0.5 "
        "properties=Wall:Rating\nZelDefineTag\n%select last\nERASE\n" +
        define("remove=Rating") + autoAttach +
        "%wall 0,300 50,300\nZOOM\nExtents\n%answer ZelToolScheduleTagGetValue ok symbol=WallTag edit=no\n"
        "ZelScheduleTag\n5,300.5\n5,304\n\n\n";
    const struct {
        const char* name;
        std::string guest, host;
    } pairs[] = {
        {"a newer definition", "appliesTo=ZelDbWall properties=Mark:Text:m,Rating:Text:F90,No:AutoIncrement:1",
         "appliesTo=ZelDbWall properties=Mark:Text:x,Rating:Text:F0"},
        {"other objects", "appliesTo=ZelDbWall properties=No:AutoIncrement:1,Rating:Text:F90",
         "appliesTo=ZelDbPolygon properties=No:AutoIncrement:1,Rating:Text:F0"},
        {"all objects", "appliesTo=all properties=No:AutoIncrement:1,Rating:Text:F90",
         "appliesTo=ZelDbPolygon properties=No:AutoIncrement:1,Rating:Text:F0"},
    };
    // The discarded edit has five commands to undo: XATTACH, ZOOM, REFEDIT, %wall and REFCLOSE.
    const struct {
        const char* name;
        std::string script;
        int steps;  // to undo
    } roads[] = {
        {"INSERT", kInsert.script, kInsert.steps},
        {"Bind", kBind.script, kBind.steps},
        {"edit that is discarded", edit + "Discard\n", 5},
        {"edit that is saved", edit + "Save\n", 0},
    };
    for (const auto& pair : pairs) {
        SCOPED_TRACE(pair.name);
        const std::string host = "%new\n" + define(pair.host) + tag + polygon;
        // The host is first run without any guest. Its data then, and after the next commands, is
        // what every road has to reproduce.
        script(host);
        const std::string expected = dataOf(handles());
        script(next);
        const std::string expectedNext = dataOf(handles());
        script("%close");
        for (const auto& road : roads) {
            SCOPED_TRACE(road.name);
            script("%new\n" + define(pair.guest) + autoAttach + "%wall 0,0 50,0\n%wall 0,20 50,20\n" + save + host);
            // Taken before the guest comes in, so that the guest's objects are left out of the
            // comparison. Handles stay the same when a drawing is saved and reopened, so the list
            // is still valid after that.
            std::vector<std::wstring> own = handles();
            script(road.script);
            EXPECT_EQ(dataOf(own), expected);
            script(repeated("U\n", road.steps) + repeated("REDO\n", road.steps));
            EXPECT_EQ(dataOf(own), expected);
            script("SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg\n");
            const std::vector<std::wstring> before = handles();
            script(next);
            // Adds what the next commands have made, which is what was not there before them.
            // These come after the host's own objects, as in the expected data.
            for (const std::wstring& handle : handles())
                if (std::ranges::find(before, handle) == before.end())
                    own.push_back(handle);
            EXPECT_EQ(dataOf(own), expectedNext);
            script("%close");
            for (const wchar_t* const file : {L"C:\\guest.dwg", L"C:\\host.dwg"})
                std::filesystem::remove(XoPath::real(file));
        }
    }
}

TEST_F(MeetingDrawings, BringNewDefinitionsForNewObjectsOnly) {
    const std::string autoAttach = "SETVAR ZELPSDAUTOATTACH 1\n";
    script("%new\n" + define("Fire", "Rating:Text:F90") + autoAttach +
           "%wall 0,0 50,0\nSAVEAS\nC:\\guest.dwg\n%close\n");
    // The guest is written once, since neither of these roads changes its file.
    for (const Road& road : {kInsert, kBind}) {
        SCOPED_TRACE(road.name);
        script("%new\n" + autoAttach + "%wall 0,300 50,300\n");
        const std::vector<std::wstring> own = handles();
        script(road.script + "%show object last\n%expect Rating=F90\n");
        // Our wall was drawn before the definition arrived, and must not get data afterwards. The
        // wall drawn next must get it.
        EXPECT_EQ(dataOf(own), "");
        script("%wall 0,400 50,400\n%show object last\n%expect Rating=F90\n%close\n");
    }
}

// The file was itself used to edit another one, and keeps how many numbers that edit has given.
TEST_F(MeetingDrawings, LeaveOurNumbersAloneWhenTheyAreEdited) {
    const std::string begin =
        "%new\n" + define("Wall", "No:AutoIncrement:1") + "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,300 50,300\n";
    const std::string edit = "ZOOM\nExtents\nREFEDIT\n25,0.5\n\n";
    // The inner wall at 0,0 is drawn after the core has been edited, so the first pick at 25,0.5
    // can only find the core's wall. At the end our drawing has given one number, to the wall at y
    // = 300. The next must be 2, whatever was counted in the guest or renumbered from 50.
    script("%new\n%wall 0,0 50,0\n" + define("Wall", "No:AutoIncrement:1") + "SAVEAS\nC:\\core.dwg\n%close\n" + begin +
           "XATTACH\nC:\\core.dwg\n0,0\n" + edit +
           "%wall 0,20 50,20\n%wall 0,40 50,40\nREFCLOSE\nSave\n"
           "%wall 0,0 50,0\nSAVEAS\nC:\\guest.dwg\n%close\n" +
           begin + kAttach + edit +
           "%answer ZelUiDlgScheduleRenumber ok property=Wall:No start=50\nZelPropertyRenumberData\n25,0.5\n\n"
           "REFCLOSE\nSave\n%wall 0,400 50,400\n%show object last\n%expect No=2\n");
}

// Our walls have no numbers until they are copied into a file whose walls are numbered.
TEST_F(MeetingDrawings, NumberObjectsThatAreCopiedIntoAnEditedFile) {
    const std::string autoAttach = "SETVAR ZELPSDAUTOATTACH 1\n";
    // The guest's wall has number 1. The edit adds a wall and two copies, moved from y = 300 and
    // 320 down to 50 and 70, so the saved guest has four walls to number.
    script("%new\n" + define("Wall", "No:AutoIncrement:1") + autoAttach +
           "%wall 0,0 50,0\nSAVEAS\nC:\\guest.dwg\n%close\n%new\n" + define("Wall", "Mark:Text:x") + autoAttach +
           "%wall 0,300 50,300\n%wall 0,320 50,320\n" + kAttach +
           "ZOOM\nExtents\nREFEDIT\n25,0.5\n\n%wall 0,20 50,20\n"
           "COPY\n25,300.5\n25,320.5\n\n0,0\n0,-250\nREFCLOSE\nSave\n%close\n%open C:\\guest.dwg\n");
    std::vector<std::string> numbers;
    const std::string data = dataOf(handles());
    // Four characters hold "No=" and one digit, which is enough for four walls.
    for (size_t at = data.find("No="); at != data.npos; at = data.find("No=", at + 1))
        numbers.push_back(data.substr(at, 4));
    // Which wall gets which number does not matter, but a missing or repeated number fails.
    std::ranges::sort(numbers);
    EXPECT_EQ(numbers, (std::vector<std::string>{"No=1", "No=2", "No=3", "No=4"}));
}
