// A file that is edited through a reference to it is afterwards what it would be if it had been opened and edited.
#include <filesystem>

#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

class EditedFiles : public ScriptedProgram {
protected:
    // Lists the objects of the current drawing without their handles, their draw order and their property data.
    static std::string contents() {
        std::string text;
        const auto add = [&text](const std::wstring& line, size_t from) { text += xoToUtf8(line.substr(from)) + "\n"; };
        for (const std::wstring& summary : shown(L"objects")) {
            const size_t blank = summary.find(L' ');
            for (const std::wstring& line : shown(L"object", summary.substr(0, blank)))
                add(line, line.starts_with(summary.substr(0, blank)) ? blank : 0);
        }
        for (const std::wstring& line : shown(L"order"))
            text += xoToUtf8(line.substr(0, line.find(L" handle "))) + "\n";
        for (const std::wstring& line : shown(L"data"))
            add(line, line.find(L' '));
        return text;
    }
};

std::string define(const std::string& properties) {
    return "%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbWall properties=" + properties +
           "\nZelPropertySetDefine\n";
}

}  // namespace

TEST_F(EditedFiles, AreWhatTheyWouldBeIfTheyHadBeenOpened) {
    const std::string numbered = define("Number:AutoIncrement:1") + "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,40 50,40\n";
    const std::string newWall = "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,60 50,60\n";
    const std::string nextWall = "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,80 50,80\n";
    const std::string cutBox = "%box 0,40 50,50 \"\" 9\n%section 25,30 25,60\nObjects\nAll\n\n300,0\n%select last-2\n";
    const struct {
        const char* name;
        std::string file, host, edit, next;  // `next` is done in the file when it is opened again
        std::string placement = {};          // changes the reference when it has been attached
    } cases[] = {
        {"hidden objects", "CIRCLE\n50,50\n9\n", "", "%select last\nZelHideObjects\n", "ZelUnIsolateObjects\n"},
        {"a changed style", "ZelPolygonAdd\n0,50\n50,50\n50,90\n\n", "",
         "%answer ZelPolygonStyleEditor ok name=Standard hidesLinework=yes\nZelPolygon\nStyle\n\n", ""},
        {"pieces below another object", "RECTANG\n0,50\n50,90\nCIRCLE\n25,70\n30\n", "", "%select last-1\nEXPLODE\n",
         ""},
        {"an object beside the node of a grid, in a turned reference",
         "-ZelLayoutGridAdd\n0,100\n0\n\n%wall 30,20 40,20\nZelNodeAnchorAttach\n35,20\n0,100\n"
         "%select last\nZelAnchorSetOffset\n@5,3,0\n",
         "UCS\n3Point\n1000,500\n1010,510\n990,510\n", "%select last-1\nMOVE\n0,0\n9,0\n", ""},
        {"an object that leaves its node, which then comes nearer again",
         "-ZelLayoutGridAdd\n0,100\n0\n\n%wall 30,20 40,20\nZelNodeAnchorAttach\n35,20\n0,100\n",
         "UCS\nOrigin\n1000,500\n", "%select last\nROTATE\n-5,91\n270\n%select last-1\nMOVE\n0,0\n-5,-9\n", ""},
        {"an object beside a line, in a mirrored reference",
         "%wall 50,20 60,20\nZelCurveAnchorAttach\n55,20\n30,0\n%select last\nZelCurveAnchorSetRotation\n30\n", "",
         "%select last-1\nMOVE\n0,0\n0,9\n", "", "%select last\nMIRROR\n50,0\n50,10\nYes\n"},
        {"numbers", numbered, "", newWall, nextWall},
        {"a section that shows none of the new objects", numbered + "%section 25,0 25,50\nObjects\nAll\n\n300,0\n", "",
         newWall, ""},
        {"a section that is out of date", cutBox + "MOVE\n0,0\n20,300\n", "", "LINE\n0,60\n50,60\n\n", ""},
        {"a section that cuts nothing any more", cutBox + "ERASE\n", "", "LINE\n0,60\n50,60\n\n", ""},
        {"numbers that the drawing has not reached", numbered, define("Number:AutoIncrement:1"), newWall, nextWall},
        {"properties that the drawing lacks",
         define("Rating:Text:F30,Number:AutoIncrement:1") + newWall +
             "%select last\n-ZelPropertyDataEdit\nWall:Rating\nF90\n\n",
         define("Number:AutoIncrement:1,Rating:Integer:7"), "%select last\nMOVE\n0,0\n5,5\n", ""},
        {"properties inside a block that the drawing lacks",
         "%wall 0,60 50,60\n%block Room last\nINSERT\nRoom\n0,0\n\n\n\n%esc\n" +
             define("Rating:Text:F30,Number:Integer:1") +
             "ZOOM\nExtents\n%answer ZelUiWshtEditScheduleData ok attach=Wall Wall:Rating=F90\n"
             "ZelPropertyDataReferenced\n25,60.5\n\n",
         define("Number:Integer:1"), "%select last\nMOVE\n0,0\n5,5\n", ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const std::string make = "%new\nLINE\n0,0\n100,0\n\n" + each.file + "SAVEAS\nC:\\leaf.dwg\n%close\n";
        const std::string reopen = "%close\n%open C:\\leaf.dwg\n" + each.next;
        script(make + "%open C:\\leaf.dwg\n" + each.edit + "QSAVE\n" + reopen);
        const std::string expected = contents();
        script("%close");
        std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
        script(make + "%new\n" + each.host + "XATTACH\nC:\\leaf.dwg\n0,0\n" + each.placement +
               "ZOOM\nExtents\nREFEDIT\n50,0\n\n" + each.edit + "REFCLOSE\nSave\n" + reopen);
        EXPECT_EQ(changedLines(expected, contents()), "");
        script("%close");
        std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
    }
}

TEST_F(EditedFiles, KeepLeadersOnTagsThatAreEditedAlone) {
    script("%new\n%wall 0,0 100,0\n" + define("Number:AutoIncrement:1") +
           "RECTANG\n39,-21\n61,-11\n%select last\n"
           "%answer ZelUiWshtTagWizard ok name=WallTag point=40,-20 properties=Wall:Number height=5\nZelDefineTag\n"
           "%answer ZelToolScheduleTagGetValue ok symbol=WallTag leader=straight edit=no\n"
           "ZelScheduleTag\n80,0.5\n90,40\n\n\nSAVEAS\nC:\\leaf.dwg\n%close");
    const std::string pickTag = "Crossing\n89,39\n91,41\n\n", move = "MOVE\n" + pickTag + "0,0\n20,0\n";
    script("%open C:\\leaf.dwg\nZOOM\nExtents\n" + move);
    const std::string expected = contents();
    script("%close\n%new\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\nREFEDIT\n10,0.5\n" + pickTag + move +
           "REFCLOSE\nSave\n%close\n%open C:\\leaf.dwg");
    EXPECT_EQ(changedLines(expected, contents()), "");
}

TEST_F(EditedFiles, KeepAttributesThatAreSelectedWithTheirBlock) {
    const std::string move = "MOVE\nWindow\n-10,-10\n30,30\n\n0,0\n0,100\n";
    script(
        "%new\nCIRCLE\n0,0\n5\n%attribute ROOM 1,1 ROOM\n%block Door last last-1\nINSERT\nDoor\n10,5\n2\n30\nKitchen\n"
        "LINE\n0,50\n9,50\n\nSAVEAS\nC:\\leaf.dwg\nZOOM\nExtents\n" +
        move);
    const std::string expected = contents();
    for (const std::string selection : {"Window\n-10,-10\n30,30\n", "11,7\n"}) {  // the second is on the attribute
        SCOPED_TRACE(selection);
        script("%close\n%new\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\nREFEDIT\nLast\n" + selection + "\n" + move +
               "REFCLOSE\nSave\n%close\n%open C:\\leaf.dwg");
        EXPECT_EQ(changedLines(expected, contents()), "");
        script("MOVE\nWindow\n-10,90\n30,130\n\n0,100\n0,0\nQSAVE");
    }
}
