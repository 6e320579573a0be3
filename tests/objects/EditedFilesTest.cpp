// A file that is edited through a reference to it is afterwards what it would be if it had been opened and edited.
#include <filesystem>

#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

// The tests make the same change twice, once in the opened file and once through a reference, and
// compare the two listings. Handles differ between the two ways, so the listings leave them out.
class EditedFiles : public ScriptedProgram {
protected:
    // Lists the objects of the current drawing without their handles, their draw order and their property data.
    static std::string contents() {
        std::string text;
        const auto add = [&text](const std::wstring& line, size_t from) { text += xoToUtf8(line.substr(from)) + "\n"; };
        for (const std::wstring& summary : shown(L"objects")) {
            // The first word of a summary is the handle, by which the details of the object are
            // asked for.
            const size_t blank = summary.find(L' ');
            // Lines that begin with the handle lose it and keep the rest from the blank on; the
            // others are kept whole.
            for (const std::wstring& line : shown(L"object", summary.substr(0, blank)))
                add(line, line.starts_with(summary.substr(0, blank)) ? blank : 0);
        }
        // Draw order and property data follow the objects, so a difference in either also fails a
        // comparison.
        text += order();
        // The first word of a data line is cut off as well. A line without a blank would make
        // substr throw.
        for (const std::wstring& line : shown(L"data"))
            add(line, line.find(L' '));
        return text;
    }
    // Lists the objects of the current drawing or of a block in draw order, with their places.
    static std::string order(const std::wstring& block = {}) {
        std::string text;
        // The line is cut before its handle; one that has none is kept whole.
        for (const std::wstring& line : shown(L"order", block))
            text += xoToUtf8(line.substr(0, line.find(L" handle "))) + "\n";
        return text;
    }
};

// The answer to the dialog must stand before the command that opens it. A property is given as
// name, type and default, as in Number:AutoIncrement:1, and several are separated by commas.
std::string define(const std::string& properties) {
    return "%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbWall properties=" + properties +
           "\nZelPropertySetDefine\n";
}

}  // namespace

// A case first runs in the opened file, which gives the expected contents, and then through a
// reference in another drawing. Both times the file is opened again for `next` before it is
// listed. So the comparison also covers what shows only later, such as the number that the next
// wall gets.
TEST_F(EditedFiles, AreWhatTheyWouldBeIfTheyHadBeenOpened) {
    const std::string numbered = define("Number:AutoIncrement:1") + "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,40 50,40\n";
    // The new wall and the next one set the variable themselves, because they can be the first
    // walls in their drawing: one is drawn in the host, the other in the file when it is opened
    // again.
    const std::string newWall = "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,60 50,60\n";
    const std::string nextWall = "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,80 50,80\n";
    const std::string marked =
        define("Mark:AlphaIncrement:A,Number:AutoIncrement:1") + "SETVAR ZELPSDAUTOATTACH 1\n%wall 0,40 50,40\n";
    const std::string renumber =
        "%answer ZelUiDlgScheduleRenumber ok property=Wall:Number start=101\nZelPropertyRenumberData\n25,40.5\n\n";
    const std::string insertPart = "INSERT\nC:\\part.dwg\n0,0\n\n\n";
    // This file with a hidden circle serves all cases that insert a part, so it is made once,
    // before the loop.
    script("%new\nRECTANG\n0,50\n50,90\nCIRCLE\n50,50\n9\n%select last\nHIDEOBJECTS\nSAVEAS\nC:\\part.dwg\n%close");
    // It ends with a selection, on which the MOVE or ERASE acts that a case adds to it.
    const std::string cutBox = "%box 0,40 50,50 \"\" 9\n%section 25,30 25,60\nObjects\nAll\n\n300,0\n%select last-2\n";
    // `edit` runs unchanged in the file and in the reference, so its points and its "last" must
    // mean the same objects in both. That is why a host that turns or shifts its coordinate system
    // does so before the file is attached at 0,0.
    const struct {
        const char* name;
        std::string file, host, edit, next;  // `next` is done in the file when it is opened again
        std::string placement = {};          // changes the reference when it has been attached
    } cases[] = {
        {"hidden objects", "CIRCLE\n50,50\n9\n", "", "%select last\nZelHideObjects\n", "ZelUnIsolateObjects\n"},
        {"hidden objects that are shown again", "CIRCLE\n50,50\n9\n%select last\nZelHideObjects\n", "",
         "ZelUnIsolateObjects\n", ""},
        {"hidden objects in a block that is exploded", insertPart, "", "%select last\nEXPLODE\n",
         "ZelUnIsolateObjects\n"},
        {"hidden objects in a new block", "", "", insertPart, "ZelUnIsolateObjects\nEXPLODE\nlast\n\n"},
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
        {"numbers that the drawing has passed", numbered, numbered + newWall + nextWall, newWall, nextWall},
        {"numbers after one that was given by hand", marked, "", renumber + newWall, nextWall},
        {"such numbers in a drawing that starts elsewhere", marked, define("Number:AutoIncrement:701"),
         renumber + newWall, nextWall},
        {"such a number of an object that was there before", marked, "", renumber, nextWall},
        {"properties and defaults of the drawing",
         define("Rating:Text:F30,Number:AutoIncrement:5") + "%wall 0,20 50,20\n", define("Mark:Text:x,Rating:Text:F0"),
         newWall, nextWall},
        {"a definition that is for other objects in the drawing", numbered,
         "%answer ZelUiDlgPropertySetDefDict ok name=Wall appliesTo=ZelDbPolygon properties=Area:Text:x\n"
         "ZelPropertySetDefine\n",
         newWall + "ZelPolygonAdd\n0,50\n50,50\n50,90\n\n%esc\n", nextWall},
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
        // Every file begins with this line, at which REFEDIT picks the reference at 50,0. Mirrored
        // at x = 50 it falls on itself, so the point also holds for the mirrored reference.
        const std::string make = "%new\nLINE\n0,0\n100,0\n\n" + each.file + "SAVEAS\nC:\\leaf.dwg\n%close\n";
        // If the wall in the file has number 1, the one drawn in the edit must have 2 and the next
        // 3, even where the host has already used these numbers for walls of its own.
        const std::string reopen = "%close\n%open C:\\leaf.dwg\n" + each.next;
        script(make + "%open C:\\leaf.dwg\n" + each.edit + "QSAVE\n" + reopen);
        const std::string expected = contents();
        script("%close");
        // The second way must start from the unedited file, which `make` saves again.
        std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
        // The empty line after the point chooses no single objects, so the whole reference is
        // edited. The placement comes after the attachment, since it acts on the last object.
        script(make + "%new\n" + each.host + "XATTACH\nC:\\leaf.dwg\n0,0\n" + each.placement +
               "ZOOM\nExtents\nREFEDIT\n50,0\n\n" + each.edit + "REFCLOSE\nSave\n" + reopen);
        EXPECT_EQ(changedLines(expected, contents()), "");
        script("%close");
        std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
    }
}

// Only the tag is taken into the edit, not the wall at which its leader starts. The leader must
// nevertheless come out as it does when the tag is moved in the file, next to its wall.
TEST_F(EditedFiles, KeepLeadersOnTagsThatAreEditedAlone) {
    script("%new\n%wall 0,0 100,0\n" + define("Number:AutoIncrement:1") +
           "RECTANG\n39,-21\n61,-11\n%select last\n"
           "%answer ZelUiWshtTagWizard ok name=WallTag point=40,-20 properties=Wall:Number height=5\nZelDefineTag\n"
           "%answer ZelToolScheduleTagGetValue ok symbol=WallTag leader=straight edit=no\n"
           "ZelScheduleTag\n80,0.5\n90,40\n\n\nSAVEAS\nC:\\leaf.dwg\n%close");
    // The window around 90,40 serves twice in the reference: first to choose the tag for the edit,
    // then to move it.
    const std::string pickTag = "Crossing\n89,39\n91,41\n\n", move = "MOVE\n" + pickTag + "0,0\n20,0\n";
    // The moved tag is listed but not saved, so the file still has it in its old place for the
    // second way.
    script("%open C:\\leaf.dwg\nZOOM\nExtents\n" + move);
    const std::string expected = contents();
    script("%close\n%new\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\nREFEDIT\n10,0.5\n" + pickTag + move +
           "REFCLOSE\nSave\n%close\n%open C:\\leaf.dwg");
    EXPECT_EQ(changedLines(expected, contents()), "");
}

// The attribute may be chosen along with its block or be the only thing that is picked. Either way
// the whole door must move, with its attribute. The line at height 50 lies outside the window and
// stays.
TEST_F(EditedFiles, KeepAttributesThatAreSelectedWithTheirBlock) {
    const std::string move = "MOVE\nWindow\n-10,-10\n30,30\n\n0,0\n0,100\n";
    // The file is saved before the move, so it holds the door in its old place.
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
        // Puts the door back for the next selection. The window is the first one, shifted up by
        // the 100 of the move.
        script("MOVE\nWindow\n-10,90\n30,130\n\n0,100\n0,0\nQSAVE");
    }
}

// Only some of the objects are edited. What takes their places lies where it would lie after the same change in the
// file or block itself, also below objects that were not chosen.
TEST_F(EditedFiles, KeepTheirDrawOrder) {
    // From bottom to top the file has a polygon, a circle, two references to Part, a line, a
    // rectangle and a circle.
    const std::string make =
        "%new\nRECTANG\n0,0\n50,40\nCIRCLE\n25,20\n9\n%block Part last last-1\nERASE\nAll\n\n"
        "ZelPolygonAdd\n0,0\n50,0\n50,40\n\nCIRCLE\n50,20\n9\nINSERT\nPart\n100,0\n\n\nINSERT\nPart\n300,0\n\n\n"
        "LINE\n100,60\n200,60\n\nRECTANG\n200,0\n250,40\nCIRCLE\n225,20\n30\nSAVEAS\nC:\\leaf.dwg\n%close\n";
    // These points pick the polygon, both references and the rectangle. The circles and the line
    // are not chosen, so chosen and other objects alternate in the draw order, and a piece put
    // simply on top or at the bottom would be noticed.
    const std::string chosen = "10,0\n110,0\n210,0\n310,0\n\n";
    const struct {
        const char *name, *edit, *next;
    } cases[] = {
        {"pieces", "EXPLODE\n10,0\n210,0\n\n", ""},
        {"pieces of pieces", "EXPLODE\n110,0\n310,0\n\n", "EXPLODE\n110,0\n\n"},
        {"pieces and new objects", "CIRCLE\n20,80\n5\nEXPLODE\n110,0\n\n", "LINE\n0,90\n50,90\n\nERASE\n210,0\n\n"},
        {"cut in two", "BREAK\n210,0\n220,0\n", "EXPLODE\n10,0\n\n"},
        {"converted", "-ZelPolygonConvert\n\n210,0\n\nYes\n\n", "EXPLODE\n210,0\n\n"},
        {"moved to the bottom", "ZelLineworkObscure\n210,0\n\n\n220,-5\n230,45\n", "EXPLODE\n205,0\n\n"},
        {"moved to the top", "ZelLineworkShrinkwrap\n210,0\n\n%esc\n", "ERASE\n210,0\n\nEXPLODE\n210,0\n\n"},
    };
    // What happens between `edit` and `next` in the reference. Each entry must end with the
    // reference still being edited and its objects as `edit` left them, because `next` and
    // REFCLOSE follow. In the last one, the first U takes back the check-in and the second the
    // ERASE.
    const std::string meanwhile[] = {"", "U\nREDO\n", "SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg\n",
                                     "REFCLOSE\nSave\nU\n",
                                     // The file forgets what was erased when the host drawing is opened again.
                                     "ERASE\n10,0\n310,0\n\nREFCLOSE\nSave\nU\nU\nSAVEAS\nC:\\host.dwg\n%close\n"
                                     "%open C:\\host.dwg\n"};
    for (const auto& [name, edit, next] : cases) {
        SCOPED_TRACE(name);
        script(make + "%open C:\\leaf.dwg\nZOOM\nExtents\n");
        const std::string before = order();
        script(std::string(edit) + "%esc\n" + next);
        const std::string expected = order();
        // A change that left the order as it was would make the comparisons below prove nothing.
        EXPECT_NE(expected, before);
        script("%close");
        for (const std::string& between : meanwhile)
            for (const std::string attach : {"XATTACH\nC:\\leaf.dwg\n0,0\n", "INSERT\nC:\\leaf.dwg\n0,0\n\n\n"}) {
                SCOPED_TRACE(attach + between);
                // `make` saves the file again, and some entries save the host, so neither may
                // remain from the round before.
                std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
                std::filesystem::remove(XoPath::real(L"C:\\host.dwg"));
                script(make + "%new\n" + attach + "ZOOM\nExtents\nREFEDIT\nLast\n" + chosen + edit + "%esc\n" +
                       between + next + "REFCLOSE\nSave\n");
                // An inserted file is edited as a block of the host, and the file itself stays as
                // it was. So the order in the block is read before the host is closed, and for an
                // attached file the order in the file counts instead.
                const std::string inBlock = order(L"leaf");
                script("%close\n%open C:\\leaf.dwg");
                EXPECT_EQ(attach.starts_with("INSERT") ? inBlock : order(), expected);
                script("%close");
            }
        std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
    }
}

// A reference draws its sections anew when something in them has changed.
TEST_F(EditedFiles, KeepExplodedBlocksInSections) {
    // The section must show the same at first, after the block is exploded and after that is
    // undone. The blank behind 336 keeps a longer number from matching.
    const std::string look = "%show lines last\n%expect lines 25 length 336 \n";
    script(
        "%new\n%wall 0,0 50,0\n%block Room last\nINSERT\nRoom\n0,0\n\n\n%wall 0,40 50,40\n"
        "%section 25,-10 25,90\nObjects\nAll\n\n0,150\nSAVEAS\nC:\\leaf.dwg\n%close\n"
        "%new\nXATTACH\nC:\\leaf.dwg\n0,0\n" +
        look + "ZOOM\nExtents\nREFEDIT\n10,0.5\n10,0.5\n\nEXPLODE\n10,0.5\n\n");
    // The first U takes back the check-in and the second the EXPLODE, so the next check-in returns
    // the block whole.
    script("REFCLOSE\nSave\n" + look + "U\nU\nREFCLOSE\nSave\n" + look);
}

// The tool changes the block of the reference that it cuts, or a copy if others show it. These are not being edited.
TEST_F(EditedFiles, KeepOtherReferencesToABlock) {
    // The rectangle from 20,-5 to 30,45 cuts a strip through the full height of the part, but only
    // the reference at 0,0 is being edited.
    const std::string cut = "ZelLineworkSubtract\n10,0\n\n\n20,-5\n30,45\n";
    script(
        "%new\nRECTANG\n0,0\n50,40\n%block Part last\nERASE\nAll\n\nINSERT\nPart\n0,0\n\n\nINSERT\nPart\n100,0\n\n\n"
        "SAVEAS\nC:\\leaf.dwg\n%close\n%new\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\nREFEDIT\nLast\n10,0\n\n" +
        cut + "REFCLOSE\nSave\n%close\n%open C:\\leaf.dwg");
    // The last reference, at 100,0, must keep its uncut outline: 4 lines with the length 2 * (50 +
    // 40) = 180. The one before it must have been cut, so it can't have 4 lines any more.
    script("%show lines last\n%expect lines 4 length 180 \n%show lines last-1\n%reject lines 4 ");
}

// What is anchored to an object in a block reference, or tags it, goes on following its piece.
TEST_F(EditedFiles, KeepAnchorsToThePiecesOfExplodedBlocks) {
    // The wall inside Inner runs from 0,40 to 50,40. Doubled and turned by 90 degrees it stands at
    // x = -80, and with Part at 200,0 at x = 120, from 0 to 100. Hence the picks at x = 119, on
    // its side. The line at height 30 becomes the one at x = 140 in the same way.
    const std::string make =
        "%new\nLINE\n0,-20\n100,-20\n\nLINE\n0,30\n50,30\n\n%wall 0,40 50,40\n%block Inner last last-1\n"
        "LINE\n0,-10\n50,-10\n\nCIRCLE\n0,-30\n5\nINSERT\nInner\n0,0\n2\n90\n%block Part last last-1 "
        "last-2\nINSERT\nPart\n200,0\n\n\n" +
        define("Number:Integer:1") +
        "RECTANG\n338,-2\n342,2\n%select last\n"
        "%answer ZelUiWshtTagWizard ok name=WallTag point=340,0 properties=Wall:Number height=1\nZelDefineTag\n"
        "%answer ZelToolScheduleTagGetValue ok symbol=WallTag constrained=yes edit=no\n"
        "ZelScheduleTag\n119,20\n240,20\n\n%esc\n%wall 300,0 320,0\n%select last\nZelObjectAnchorAttach\n119,40\n"
        "SAVEAS\nC:\\leaf.dwg\n%close\n";
    // The first point lies on the line of Part. The second lies on the line of Inner and picks
    // Inner only after Part has been exploded.
    const std::string outer = "EXPLODE\n210,-10\n\n", inner = "EXPLODE\n140,60\n\n";
    // `edit` is done before the interruption and `last` after it. An U in `last` takes back one
    // EXPLODE: of the three commands in the last case, only the MOVE remains.
    const struct {
        std::string name, edit, last;
    } cases[] = {
        {"exploded", outer, ""},
        {"exploded with its contents, and moved", outer + inner, "MOVE\n119,60\n\n0,0\n0,7\n"},
        {"contents exploded after the first check-in", outer, inner},
        {"contents put back after the first check-in", outer + inner, "U\n"},
        {"put back after the first check-in", "MOVE\n210,-10\n\n0,0\n0,2\n" + outer + inner, "U\nU\n"},
    };
    for (const auto& [name, edit, last] : cases) {
        SCOPED_TRACE(name);
        // Moving the wall shows whether the anchors still hold. A wall or tag that has lost its
        // piece stays behind, and its place in the listing differs.
        const std::string next = "%close\n%open C:\\leaf.dwg\nZOOM\nExtents\nMOVE\n119,60\n\n0,0\n0,9\n";
        script(make + "%open C:\\leaf.dwg\nZOOM\nExtents\n" + edit + last + "QSAVE\n" + next);
        const std::string expected = order();
        script("%close");
        for (const std::string between :
             {"", "REFCLOSE\nSave\nU\n", "SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg\n"}) {
            if (between.starts_with("SAVEAS") && last.starts_with("U"))
                continue;  // nothing can be undone in a drawing that was just opened
            SCOPED_TRACE(between);
            std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
            std::filesystem::remove(XoPath::real(L"C:\\host.dwg"));
            // The host has a wall of its own that is anchored to the wall in the reference. As the
            // last object, it is asked after the check-in whether its anchor still finds its
            // target.
            script(make +
                   "%new\nXATTACH\nC:\\leaf.dwg\n0,0\n%wall 400,0 420,0\n%select last\n"
                   "ZelObjectAnchorAttach\n119,50\nZOOM\nExtents\nREFEDIT\n10,-20\n210,-10\n\n" +
                   edit + between + last + "REFCLOSE\nSave\n%show object last\n%reject cannot be found\n" + next);
            EXPECT_EQ(order(), expected);
            script("%close");
        }
        std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
    }
}

// The anchored wall hangs on the wall inside Room, not on a piece of an exploded block. Once in
// the file and once in the host, a wall is anchored to it at 20,0.5.
TEST_F(EditedFiles, KeepAnchorsToObjectsInTheirBlocks) {
    const std::string make =
        "%new\n%wall 0,0 50,0\n%block Room last\nINSERT\nRoom\n0,0\n\n\n%wall 100,0 150,0\n%select last\n"
        "ZelObjectAnchorAttach\n20,0.5\nLINE\n0,-50\n50,-50\n\nSAVEAS\nC:\\leaf.dwg\n%close\n%new\n";
    const std::string editAll =
        "%wall 100,50 150,50\n%select last\nZelObjectAnchorAttach\n20,0.5\n%esc\nZOOM\nExtents\nREFEDIT\n20,-50\n\n";
    // The follower is found by its lower left corner. The wall in the file starts at 100,-0.5;
    // moved by 5 in the edit and by 9 with its target it is at 105,8.5. The copy of the host's
    // wall starts at 100,99.5 and follows to 100,108.5.
    const struct {
        const char *name, *edit, *follower;
    } cases[] = {{"moved together", "MOVE\n20,0.5\n\n0,0\n5,0\n", "(105, 8.5, 0)"},
                 {"copied from the drawing", "COPY\n120,50.5\n\n0,0\n0,50\n", "(100, 108.5, 0)"}};
    for (const auto& [name, edit, follower] : cases)
        for (const bool isBlock : {true, false}) {
            SCOPED_TRACE(std::string(name) + (isBlock ? " in a block" : " in an external reference"));
            std::filesystem::remove(XoPath::real(L"C:\\leaf.dwg"));
            // The inserted block is exploded so that the wall can be moved in the host; the
            // external reference is checked in its own file.
            script(make + (isBlock ? "INSERT\nC:\\leaf.dwg\n0,0\n\n\n" : "XATTACH\nC:\\leaf.dwg\n0,0\n") + editAll +
                   edit + "REFCLOSE\nSave\n" +
                   (isBlock ? "EXPLODE\n20,-50\n\n" : "%close\n%open C:\\leaf.dwg\nZOOM\nExtents\n") +
                   "MOVE\n20,0.5\n\n0,0\n0,9\n");
            EXPECT_NE(order().find(follower), std::string::npos) << order();
            script("%close");
        }
}
