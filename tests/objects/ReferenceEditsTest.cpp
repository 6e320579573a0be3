// While a reference is edited in place, the drawing's own objects can be changed too.
#include <algorithm>
#include <filesystem>

#include "host/db/Database.h"
#include "system/files/Path.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

// Compares drawings that were made in different ways, so objects() leaves out what depends on the
// way: handles and order.
class ReferenceEdits : public ScriptedProgram {
protected:
    // Lists the objects of the current drawing without their handles, in a fixed order.
    static std::string objects() {
        std::vector<std::string> all;
        for (const std::wstring& summary : shown(L"objects")) {
            // The handle before the blank is needed to ask for the lines but kept out of the text.
            // Without a blank, npos + 1 wraps to 0 and the whole summary is used.
            const size_t blank = summary.find(L' ');
            std::string text = xoToUtf8(summary.substr(blank + 1));
            for (const std::wstring& line : shown(L"lines", summary.substr(0, blank)))
                text += " " + xoToUtf8(line);
            all.push_back(text + "\n");
        }
        // Objects that replace others may come in another order when an edit is open, which must
        // not count as a difference.
        std::ranges::sort(all);
        std::string text;
        for (const std::string& object : all)
            text += object;
        return text;
    }
    // Gives the next run the first state of leaf.dwg and no host.dwg, so that SAVEAS meets no
    // older file. Removing a missing file is no error, but unchanged.dwg must exist.
    static void restoreFiles() {
        std::filesystem::remove(XoPath::real(L"C:\\host.dwg"));
        std::filesystem::copy_file(XoPath::real(L"C:\\unchanged.dwg"), XoPath::real(L"C:\\leaf.dwg"),
                                   std::filesystem::copy_options::overwrite_existing);
    }
};

}  // namespace

// What takes the place of an object stays in the drawing, as the object would have done.
TEST_F(ReferenceEdits, LeaveTheOtherObjectsToTheDrawing) {
    const struct {
        // The objects are drawn first, and change then replaces them. They lie away from the
        // reference's line at y = 0, so the picks of change hit the drawing's own objects and 50,0
        // hits the reference.
        const char *name, *objects, *change;
    } cases[] = {
        {"break", "LINE\n0,50\n100,50\n", "BREAK\n40,50\n60,50"},
        {"break twice", "LINE\n0,50\n100,50\n", "BREAK\n40,50\n60,50\nBREAK\n70,50\n80,50"},
        {"trim", "LINE\n0,50\n100,50\n\nLINE\n40,40\n40,60\n\nLINE\n60,40\n60,60\n", "TRIM\n40,45\n60,45\n\n50,50\n"},
        {"explode a polyline", "RECTANG\n0,50\n100,90", "EXPLODE\n50,50\n"},
        {"explode a polygon", "ZelPolygonAdd\n0,50\n100,50\n100,90\n", "EXPLODE\n50,50\n"},
        {"explode a block", "LINE\n0,50\n100,50\n\nCIRCLE\n50,70\n10\n%block Part last last-1\nINSERT\nPart\n0,0\n\n",
         "EXPLODE\n50,50\n"},
        {"polyline to polygon", "RECTANG\n0,50\n100,90", "-ZelPolygonConvert\n\n50,50\n\nYes\n"},
        {"polygon to polyline", "ZelPolygonAdd\n0,50\n100,50\n100,90\n", "ZelPolygonAsPolyline\n50,50\n\nYes"},
        {"divide a polygon", "ZelPolygonAdd\n0,50\n100,50\n100,90\n0,90\n", "ZelPolygonOpDivide\n50,50\n50,40\n50,95"},
        {"subtract polygons",
         "ZelPolygonAdd\n0,50\n100,50\n100,90\n0,90\n\nZelPolygonAdd\n40,40\n60,40\n60,95\n40,95\n",
         "ZelPolygonOpSubtract\n10,50\n50,40\nYes"},
        {"extrude", "RECTANG\n0,50\n100,90",
         "%answer ZelExtrudeLinework ok height=30 erase=yes\nZelExtrudeLinework\n50,50\n"},
        {"linework to mask", "RECTANG\n0,50\n100,90",
         "%answer ZelUiDlgMaskBlockWSHT ok name=Door erase=yes crossing=yes\nZelConvertLineworkToMaskBlock\n50,50\n"},
        {"solids", "%box 0,50,0 20,70,30", "%view 1,1,1\nZelConvertTo3dSolids\n10,50\n\nYes"},
        {"grid of lines", "LINE\n0,50\n100,50\n\nLINE\n0,50\n0,90\n", "ZelCustomLayoutGridAdd\n50,50\n0,70\n\nYes"},
        {"divide linework", "RECTANG\n0,50\n100,90", "ZelLineworkDivide\n20,50\n\n50,0\n50,100"},
        {"subtract linework", "RECTANG\n0,50\n100,90", "ZelLineworkSubtract\n20,50\n\n\n40,40\n60,95"},
        {"obscure linework", "RECTANG\n0,50\n100,90", "ZelLineworkObscure\n20,50\n\n\n40,40\n60,95"},
    };
    // Besides the plain ends, the change is undone and redone within the edit, and the drawing is
    // saved and opened again with the edit still open. The last two need the edit to be stored in
    // the file so that REFCLOSE finds it.
    constexpr const char* kEnds[] = {
        "REFCLOSE\nDiscard",
        "REFCLOSE\nSave",
        "U\nREDO\nREFCLOSE\nSave",
        "SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg\nREFCLOSE\nDiscard",
        "SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg\nREFCLOSE\nSave",
    };
    script("%new\nLINE\n0,0\n100,0\n\nQSAVE\nC:\\unchanged.dwg");
    // The contents that leaf.dwg must still have after every end, saved edits included, as nothing
    // of the reference is changed.
    const std::string leaf = objects();
    script("%close");
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const std::string drawing =
            std::string("%new\n") + each.objects + "\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\n";
        restoreFiles();
        script(drawing);
        const std::string before = objects();
        // The same change without an edit gives the expected result.
        script(std::string(each.change) + "\n");
        const std::string expected = objects();
        // If the command did nothing, the comparisons below would pass without testing anything.
        EXPECT_NE(expected, before);
        script("%close");
        for (const char* const end : kEnds) {
            SCOPED_TRACE(end);
            restoreFiles();
            // Builds the same drawing again and makes the change between REFEDIT and REFCLOSE.
            // What takes the place of the objects must not be taken for additions to the
            // reference.
            script(drawing + "REFEDIT\n50,0\n\n" + each.change + "\n" + end);
            EXPECT_EQ(objects(), expected);
            script("%close\n%open C:\\leaf.dwg");
            EXPECT_EQ(objects(), leaf);
            script("%close");
        }
    }
}

// Between the beginning and the end of an edit, the file of the reference can be converted to another unit.
TEST_F(ReferenceEdits, FollowTheUnitOfTheFile) {
    const std::string begin = "%new\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\nREFEDIT\n50,0\n\n";
    // After this, the file's line of 100 inches is 2540 long.
    const std::string convert = "%open C:\\leaf.dwg\n-ZelDwgUnits\n3\n\n\n\n\n\n\nQSAVE\n%close\n";
    const struct {
        const char *name, *change;
        // Runs between the change and the end of the edit, and must leave the drawing current with
        // the edit open, since REFCLOSE follows.
        std::string meanwhile;
    } cases[] = {
        {"before the drawing is opened again", "LINE\n0,200\n50,200\n\n%wall 0,300 50,300\n",
         "SAVEAS\nC:\\host.dwg\n%close\n" + convert + "%open C:\\host.dwg"},
        {"before U resumes the edit", "MOVE\n50,0\n25,100\n\n0,0\n0,7\nLINE\n0,200\n50,200\n\n",
         "REFCLOSE\nSave\n" + convert + "XREF\nReload\nleaf\nU"},
    };
    script(
        "%new\nLINE\n0,0\n100,0\n\n%wall 0,100 50,100\nCIRCLE\n20,50\n9\n%block Part last\nINSERT\nPart\n200,0\n\n\n"
        "SAVEAS\nC:\\unchanged.dwg\n%close");
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        restoreFiles();
        script(begin + each.change + "REFCLOSE\nSave\n");
        // The result without a conversion. The drawing's own unit stays the same in both runs, so
        // its objects must have the same sizes.
        const std::string expected = objects();
        script("%close");
        restoreFiles();
        // The answer is prepared before REFCLOSE, for a question that may come up when the edit is
        // saved.
        script(begin + each.change + each.meanwhile + "\n%answer task yes\nREFCLOSE\nSave");
        EXPECT_EQ(objects(), expected);
        // The file must keep its new unit: saving the edit converts the objects and doesn't take
        // the file back to inches.
        script("%close\n%open C:\\leaf.dwg\n%show objects\n%expect (2540, \n%close");
    }
}

// U takes the drawing back to before the lines were drawn, but it doesn't change the file that has them already.
TEST_F(ReferenceEdits, UndoneObjectsStayAwayAfterReopening) {
    const auto line = [](const std::string& y) { return "LINE\n0," + y + "\n50," + y + "\n\n"; };
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\leaf.dwg");
    const std::string leaf = objects();
    // The four steps taken back are REFCLOSE and the three lines. The edit is then open again
    // without lines, while leaf.dwg has already been saved with them.
    script("%close\n%new\nXATTACH\nC:\\leaf.dwg\n0,0\nZOOM\nExtents\nREFEDIT\n50,0\n\n" + line("20") + line("40") +
           line("60") + "REFCLOSE\nSave\nUNDO\n4\n");
    const std::string undone = objects();
    script("SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg");
    EXPECT_EQ(objects(), undone);
    // Goes through a second save and opening before the edit ends. Saving it then brings leaf.dwg
    // in line with the drawing, so the three lines must be gone from the file.
    script("SAVEAS\nC:\\again.dwg\n%close\n%open C:\\again.dwg\nREFCLOSE\nSave\n%close\n%open C:\\leaf.dwg");
    EXPECT_EQ(objects(), leaf);
}
