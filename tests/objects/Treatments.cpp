// What the system does to any object. To add a treatment, write a function and add it to the table at the end. Each
// one starts with Trial::make or Trial::openMade, and compares what the program shows before and after.
#include <cstring>
#include <filesystem>
#include <iomanip>
#include <sstream>

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/Ucs.h"
#include "host/ge/Curves3d.h"
#include "system/files/Path.h"
#include "system/text/Text.h"
#include "tests/objects/FullMemory.h"
#include "tests/objects/Trial.h"
#include "tests/support/SceneCheck.h"

namespace {

// The slanted direction lets a wrong height show, which a view straight down would hide.
const XoGeVector3d kAbove(0, 0, 1), kAslant(1, -2, 1.5);

// Callers copy to the same name again in each round of a loop. Without overwrite_existing,
// copy_file throws when the target exists.
void copyFile(const wchar_t* from, const wchar_t* to) {
    std::filesystem::copy_file(XoPath::real(from), XoPath::real(to), std::filesystem::copy_options::overwrite_existing);
}

// The directive that selects `count` objects. The last `skipped` objects of the drawing are not among them.
std::string select(int count, int skipped = 0) {
    // "last-0" is the newest object, so select(2, 1) gives "%select last-1 last-2". The line break
    // at the end lets a command follow directly.
    std::string line = "%select";
    for (int i = 0; i < count; ++i)
        line += " last-" + std::to_string(i + skipped);
    return line + '\n';
}

void undoAndRedo(Trial& trial) {
    // Bounds the loop below, which would run forever if undo stopped short of an empty drawing.
    constexpr size_t kMostSteps = 50;
    trial.make();
    std::vector<std::string> states = {trial.description()};
    while (!states.back().empty() && states.size() < kMostSteps) {
        trial.script("U");
        states.push_back(trial.description());
    }
    EXPECT_EQ(states.back(), "");
    // The last state is the empty drawing, so the way back starts one before it. With three
    // states, REDO must lead to states[1] and then to states[0]. The index is decremented within
    // the test because it is unsigned and can't go below zero.
    for (size_t i = states.size() - 1; i-- > 0;) {
        trial.script("REDO");
        trial.expectDescription(states[i]);
    }
}

// Edits each object alone, and all together. What the screen shows must follow every step.
void undoEdits(Trial& trial) {
    trial.openMade();
    // The view is taken once, so that the scene is checked from the same place after each step.
    const XoGsViewState view = XoGsViewState::current();
    const auto expectState = [&](const std::string& description, const std::string& step) {
        trial.expectDescription(description);
        expectSceneIsUpToDate(xodbWorkingDatabase()->modelSpaceId(), view, step);
    };
    const std::string made = trial.description();
    // Three objects give four selections: all of them together, then last-0, last-1 and last-2
    // alone.
    std::vector<std::string> selections = {select(trial.objectCount())};
    for (int i = 0; i < trial.objectCount(); ++i)
        selections.push_back(select(1, i));
    for (const std::string& selection : selections)
        for (const char* edit : {"COPY\n0,0\n10,5", "MIRROR\n0,0\n1,1\nYes", "EXPLODE", "ERASE"}) {
            const bool isDone = trial.tryScript(selection + edit);
            const std::string edited = trial.description();
            // An edit may fail, but then it must not have changed anything. A failure that leaves
            // half of its work behind is reported here.
            EXPECT_TRUE(isDone || edited == made) << edit << trial.log();
            if (edited == made)
                continue;  // a line, for instance, cannot be exploded
            trial.script("U");
            expectState(made, selection + edit + "\nU");
            trial.script("REDO");
            expectState(edited, selection + edit + "\nU\nREDO");
            // Takes back the edit that REDO has just repeated, so that the next one starts again
            // from what was made.
            trial.script("U");
        }
}

void saveAndReopen(Trial& trial) {
    trial.make();
    const std::string made = trial.behaviour();
    // The drawing is closed and read again, so the comparison is with what the file holds and not
    // with objects still in memory.
    trial.script("SAVEAS\nC:\\saved.dwg\nCLOSE\n%open C:\\saved.dwg");
    trial.expectBehaviour(made);
}

void saveWithoutTheModules(Trial& trial) {
    trial.openMade();
    const std::string made = trial.behaviour();
    // Taken while the modules are loaded. The same picture is expected below without them, so the
    // file itself must hold enough to show the objects.
    const Picture picture = trial.picture();
    // The modules can be unloaded only when no drawing is open.
    trial.script("%close");
    trial.unloadModules();
    trial.openMade();
    trial.expectPicture(picture);
    // PURGE and SAVEAS both run without the modules. Neither may lose anything that the objects
    // need when the modules are back, which the comparison of the behaviour at the end shows.
    trial.script("PURGE\nSAVEAS\nC:\\plain.dwg\n%close");
    trial.loadModules();
    trial.script("%open C:\\plain.dwg");
    trial.expectBehaviour(made);
}

// Without its module an object refuses most edits. A command that is refused fails, and leaves everything as it was.
void refuseWithoutTheModules(Trial& trial) {
    // This comes before openMade, because drawings must be closed while modules are unloaded.
    trial.unloadModules();
    trial.openMade();
    const std::string made = trial.description();
    for (int i = 0; i < trial.objectCount(); ++i)
        for (const char* edit : {"MOVE\n0,0\n10,5", "COPY\n0,0\n10,5", "MIRROR\n0,0\n1,1\nYes", "MIRROR\n0,0\n1,1\nNo",
                                 "ROTATE\n-7,-3\n30", "SCALE\n-7,-3\n2", "EXPLODE"}) {
            const bool isDone = trial.tryScript(select(1, i) + edit);
            // Fails in both directions: when a command reports success but changes nothing, and
            // when it is refused but has changed something.
            EXPECT_EQ(isDone, trial.description() != made) << edit << trial.log();
            // After a refusal there is no step to take back, and U would reach for an earlier one.
            if (isDone)
                trial.script("U");
            trial.expectDescription(made);
        }
    trial.script("%close\n%new\nINSERT\nC:\\made.dwg\n0,0\n\n\n");
    const Picture picture = trial.picture();
    // The result of EXPLODE is ignored on purpose: it may be done or refused, but the drawing must
    // look the same either way.
    trial.tryScript("EXPLODE\nLast\n\n");
    trial.expectPicture(picture);
    trial.script("%close");
    trial.loadModules();
}

void copyToAnotherDrawing(Trial& trial) {
    trial.openMade();
    const std::string made = trial.behaviour();
    const Picture picture = trial.picture();
    // The move and the base point of WBLOCK cancel out: what was at 0,0 goes to 300,200 and
    // arrives in the new file at 0,0 again. That is why the behaviour from before the move can be
    // expected. If the base point were ignored, everything would be 300,200 off.
    trial.script("MOVE\nAll\n\n0,0\n300,200\nWBLOCK\nC:\\part.dwg\n300,200\nAll\n\n%close\n%open C:\\part.dwg");
    trial.expectBehaviour(made);
    // As a block the objects can only be compared by their picture. Once exploded they are
    // separate objects again, and must behave as at the start.
    trial.script("%close\n%new\nINSERT\nC:\\part.dwg\n0,0\n\n\n");
    trial.expectPicture(picture);
    trial.script("EXPLODE\nLast\n\n");
    trial.expectBehaviour(made);
}

// What comes from another drawing brings definitions along. Undo takes these away again, but not what the drawing has
// made for itself meanwhile.
void undoCopiesFromAnotherDrawing(Trial& trial) {
    trial.openMade();
    const Picture picture = trial.picture();
    // A second file with the same contents but another name. It is inserted at the end of each
    // round, when the drawing already has definitions from made.dwg.
    trial.script("SAVEAS\nC:\\again.dwg\n%close");
    const std::string attach = "XATTACH\nC:\\made.dwg\n0,0\n", edit = "REFEDIT\nL\n\n";
    int number = 0;
    // Four ways to bring the objects in: inserted, attached and bound, attached and still open for
    // editing, and attached with the edit discarded. All four must show the same picture.
    for (const std::string& commands : {std::string("INSERT\nC:\\made.dwg\n0,0\n\n\n"), attach + "XREF\nBind\nmade",
                                        attach + edit, attach + edit + "REFCLOSE\nDiscard"}) {
        SCOPED_TRACE(commands);
        trial.script("%new\n" + commands);
        trial.expectPicture(picture);
        // The steps are counted after the commands, so that one UNDO takes back everything they
        // did, however many steps that was. The same number then serves for MREDO.
        const std::string steps = std::to_string(trial.undoSteps()) + '\n';
        trial.script("UNDO\n" + steps);
        trial.expectPicture({});
        trial.script("MREDO\n" + steps);
        trial.expectPicture(picture);
        trial.script("UNDO\n" + steps);
        // Now the drawing gets definitions of its own, after those from the other file were
        // undone. Remains of the undone ones would get in the way here.
        trial.makeHere();
        trial.expectPicture(picture);
        trial.script("ERASE\nAll\n\n" + commands);  // with definitions of the same names
        trial.expectPicture(picture);
        // The count is taken before the script runs, and includes the steps of makeHere and of the
        // second run of the commands. The commands then run once more in the emptied drawing.
        trial.script("UNDO\n" + std::to_string(trial.undoSteps()) + '\n' + commands);
        trial.expectPicture(picture);
        // Each round saves under its own name, such as "brought 1.dwg". The name has a space,
        // hence the quotes after %open.
        const std::string file = "C:\\brought " + std::to_string(++number) + ".dwg";
        trial.script("SAVEAS\n" + file + "\n%close\n%open \"" + file + '"');
        trial.expectPicture(picture);
        trial.script("ERASE\nAll\n\nINSERT\nC:\\again.dwg\n0,0\n\n\n");
        trial.expectPicture(picture);
        trial.script("%close");
    }
}

void copyWithinTheDrawing(Trial& trial) {
    trial.openMade();
    const int count = trial.objectCount();
    // The expected picture is computed from the originals before they are copied: the same
    // picture, shifted by 500,100.
    const Picture moved = trial.picture(kAbove, XoGeMatrix3d::translation({500, 100, 0}));
    trial.script("COPY\nAll\n\n0,0\n500,100\n");
    EXPECT_EQ(trial.objectCount(), 2 * count);
    // The copies are the newest objects, so skipping `count` of them selects the originals. With
    // three objects these are last-3, last-4 and last-5. Erasing them must leave the copies whole,
    // so a copy may not depend on its original.
    trial.script(select(count, count) + "ERASE");
    trial.expectPicture(moved);
}

void editAsReference(Trial& trial) {
    trial.openMade();
    const int count = trial.objectCount();
    const Picture picture = trial.picture();
    // The file is saved before the move and so holds the objects in their old place. The move here
    // only serves to learn what the edited reference must look like later.
    trial.script("SAVEAS\nC:\\shown.dwg\nMOVE\nAll\n\n0,0\n0,7");
    const std::string moved = trial.behaviour();
    const Picture movedPicture = trial.picture();
    trial.script("%close\n%new\nXATTACH\nC:\\shown.dwg\n0,0");
    trial.expectPicture(picture);
    // While the reference is edited, its objects are the newest in the drawing, so select finds
    // them. The same edit is first discarded and then saved, which shows that the discarded one
    // has left nothing behind: otherwise the objects would be 14 up instead of 7.
    const std::string edit = "REFEDIT\nL\n\n" + select(count) + "MOVE\n0,0\n0,7\nREFCLOSE\n";
    trial.script(edit + "Discard");
    trial.expectPicture(picture);
    trial.script(edit + "Save");
    trial.expectPicture(movedPicture);
    // Reload reads the file again, so the move must have reached the file and not just the picture
    // in this drawing.
    trial.script("XREF\nReload\nshown\n");
    trial.expectPicture(movedPicture);
    trial.script("XREF\nBind\nshown\n");
    trial.expectPicture(movedPicture);
    trial.script("EXPLODE\nLast\n\n");
    trial.expectBehaviour(moved);
    // Two steps back undo EXPLODE and Bind, so there is a reference again that can be detached.
    // After that the drawing must be empty.
    trial.script("UNDO\n2\nXREF\nDetach\nshown\n");
    EXPECT_EQ(trial.objectCount(), 0);
    trial.script("%open C:\\shown.dwg");
    trial.expectBehaviour(moved);
}

// A reference to a drawing in inches is shown in its real size. So are its objects while they are edited or exploded.
void showInMetricDrawing(Trial& trial) {
    trial.openMade();
    const int count = trial.objectCount();
    const XoGeMatrix3d toMillimetres = XoGeMatrix3d::scaling(25.4);
    const Picture picture = trial.picture(kAbove, toMillimetres),
                  moved = trial.picture(kAbove, XoGeMatrix3d::translation({0, 254, 0}) * toMillimetres);
    // REFCLOSE writes the edit into the attached file. That file is a copy, so made.dwg keeps its
    // contents.
    trial.script("SAVEAS\nC:\\inches.dwg\n%close\n%new metric\nINSERT\nC:\\made.dwg\n0,0\n\n\n");
    trial.expectPicture(picture);
    trial.script("EXPLODE\nLast\n\n");
    trial.expectPicture(picture);
    trial.script("%new metric\nXATTACH\nC:\\inches.dwg\n0,0");
    trial.expectPicture(picture);
    trial.script("REFEDIT\nL\n\n" + select(count) + "MOVE\n0,0\n0,254");
    trial.expectPicture(moved);
    trial.script("REFCLOSE\nSave");
    trial.expectPicture(moved);
    trial.script("XREF\nReload\ninches\n");
    trial.expectPicture(moved);
    trial.script("XREF\nBind\ninches\nEXPLODE\nLast\n\n");
    trial.expectPicture(moved);
}

// The reference is scaled and turned, and its drawing has another unit.
void editTurnedReference(Trial& trial) {
    trial.openMade();
    const int count = trial.objectCount();
    // The reference is scaled by 2 and turned by 30 degrees about 0,0, and the change from inches
    // to millimetres adds the factor 25.4. A point at 1,0 in the file is therefore shown at about
    // 43.99,25.4. Both scaling and rotation leave the origin in place, so their order doesn't
    // matter.
    const XoGeMatrix3d place =
        XoGeMatrix3d::scaling(2 * 25.4) * XoGeMatrix3d::rotation(std::numbers::pi / 6, XoGeVector3d::kZAxis);
    // The move is typed in the host drawing, so it stands to the left of `place` and is neither
    // scaled nor turned.
    const Picture picture = trial.picture(kAbove, place),
                  moved = trial.picture(kAbove, XoGeMatrix3d::translation({0, 254, 0}) * place);
    trial.script("SAVEAS\nC:\\turned.dwg\n%close\n%new metric\nXATTACH\nC:\\turned.dwg\n0,0");
    trial.script("SCALE\nLast\n\n0,0\n2\nROTATE\nLast\n\n0,0\n30\nREFEDIT\nL\n\n");
    trial.expectPicture(picture);
    trial.script(select(count) + "MOVE\n0,0\n0,254");
    // U goes back into the edit, where the objects are still moved, and the second REFCLOSE must
    // be able to save it again.
    for (const char* const commands : {"REFCLOSE\nSave", "U", "REFCLOSE\nSave"}) {
        trial.script(commands);
        trial.expectPicture(moved);
    }
}

// The drawing has definitions of the same names: once with other numbers, and once with the same numbers in another
// unit.
void showBesideOtherDefinitions(Trial& trial) {
    // Yes leads to the definitions with other numbers, No to those with the same numbers in
    // another unit. Yes is followed by one more empty answer.
    const struct { const char *answer, *file; } cases[] = {{"Yes\n\n", "scaled"}, {"No\n", "relabelled"}};
    for (const auto& [answer, file] : cases) {
        trial.openMade();
        // Copied anew for each case, because the edit below is saved into the file and would
        // otherwise be there already in the second case.
        copyFile(L"C:\\made.dwg", L"C:\\inches.dwg");
        const int count = trial.objectCount();
        const XoGeMatrix3d toMillimetres = XoGeMatrix3d::scaling(25.4);
        const Picture picture = trial.picture(kAbove, toMillimetres),
                      moved = trial.picture(kAbove, XoGeMatrix3d::translation({0, 254, 0}) * toMillimetres);
        // Erasing the objects leaves their definitions in the drawing. The attached file then
        // brings definitions of the same names, which must not be mixed up with these.
        trial.script(std::string("-ZelDwgUnits\n3\n\n\n\n\n") + answer + "ERASE\nAll\n\nSAVEAS\nC:\\" + file +
                     ".dwg\nXATTACH\nC:\\inches.dwg\n0,0");
        trial.expectPicture(picture);
        trial.script("REFEDIT\nL\n\n");
        trial.expectPicture(picture);
        trial.script(select(count) + "MOVE\n0,0\n0,254\nREFCLOSE\nSave");
        trial.expectPicture(moved);
        trial.script("XREF\nBind\ninches\n");
        trial.expectPicture(moved);
        trial.script("EXPLODE\nLast\n\n");
        trial.expectPicture(moved);
    }
}

// During an edit of a file, copies of the drawing's objects are added to it. The file has definitions of the same
// names: the same in another unit, others with the same numbers, and others in the same unit. What is missing is added,
// but not twice.
void addDuringEdit(Trial& trial) {
    constexpr const wchar_t* kFile = L"C:\\inches.dwg";
    trial.openMade();
    const int count = trial.objectCount();
    // The objects go but their definitions stay. The line gives the file exactly one object, so
    // that there is something to refer to and edit; the selection below counts on that one.
    trial.script("ERASE\nAll\n\nLINE\n-90,0\n-90,50\n\nSAVEAS\nC:\\definitions.dwg\n%close");
    // The third answer converts the numbers to millimetres and then goes back to inches without
    // converting them. A 1 becomes 25.4 and stays 25.4, so the unit is the file's but the values
    // differ.
    const struct {
        const char* answer;
        bool hasSame;
    } cases[] = {{"Yes\n\n", true}, {"No\n", false}, {"Yes\n\n-ZelDwgUnits\n1\n\n\n\n\nNo\n", false}};
    for (const auto& [answer, hasSame] : cases) {
        SCOPED_TRACE(answer);
        copyFile(L"C:\\definitions.dwg", kFile);
        std::set<std::string> known = trial.recordsIn(kFile);
        trial.openMade();
        trial.script(std::string("-ZelDwgUnits\n3\n\n\n\n\n") + answer + "XATTACH\nC:\\inches.dwg\n0,0");
        for (int round = 0; round < 2; ++round) {
            SCOPED_TRACE(round);
            // The newest objects are those of the reference being edited: the line, and in the
            // second round also the copies from the first. One more is skipped for the reference
            // itself. With two objects, round 0 skips 2 and round 1 skips 4, and both select the
            // drawing's own objects.
            const int inReference = 1 + count * round;
            // The second copies are placed 5000 higher, so that they don't cover the first ones.
            trial.script("REFEDIT\nL\n\n" + select(count, 1 + inReference) + "COPY\n0,0\n5000," +
                         std::to_string(5000 * round));
            const Picture picture = trial.picture();
            trial.script("REFCLOSE\nSave");
            trial.expectPicture(picture);
            trial.script("XREF\nReload\ninches\n");
            trial.expectPicture(picture);
            const std::set<std::string> records = trial.recordsIn(kFile);
            // The first round may add records to the file, unless the file already has the same
            // ones. In the second round they are there in any case, so nothing may be added again.
            if (hasSame || round > 0) {
                EXPECT_EQ(differences(known, records), "");
            }
            known = records;
        }
        trial.script("%close");
    }
}

void nestReferences(Trial& trial) {
    trial.openMade();
    // The shift is the sum of both insertion points: made.dwg is at 10,0 in outer.dwg, and that is
    // at 20,0 here.
    const Picture moved = trial.picture(kAslant, XoGeMatrix3d::translation({30, 0, 0}));
    trial.script("%new\nXATTACH\nC:\\made.dwg\n10,0");
    trial.script("SAVEAS\nC:\\outer.dwg\n%close\n%new\nXATTACH\nC:\\outer.dwg\n20,0");
    trial.expectPicture(moved, kAslant);
    // On opening, the program must find outer.dwg and through it made.dwg again.
    trial.script("SAVEAS\nC:\\host.dwg\n%close\n%open C:\\host.dwg");
    trial.expectPicture(moved, kAslant);
    // Binding the outer reference must keep what it shows of the inner one.
    trial.script("XREF\nBind\nouter\n");
    trial.expectPicture(moved, kAslant);
}

void changeUnits(Trial& trial) {
    trial.openMade();
    const std::string made = trial.behaviour();
    const Picture scaled = trial.picture(kAbove, XoGeMatrix3d::scaling(25.4));
    // Here the drawing goes from inches to millimetres, so 10 becomes 254. The second change must
    // bring back 10, with the behaviour as it was at the start.
    trial.script("-ZelDwgUnits\n3\n\n\n\n\n\n\n");
    trial.expectPicture(scaled);
    trial.script("-ZelDwgUnits\n1\n\n\n\n\n\n\n");
    trial.expectBehaviour(made);
}

// Nothing gets another real size, so the section still shows what it did.
void changeUnitsOfSectionedObjects(Trial& trial) {
    trial.openMade();
    // The section line runs along y = 25 and the box reaches from y = 0 to 50, so the section cuts
    // at least the box, whatever the other objects are.
    trial.script("%box 300,0 310,50 \"\" 8\n%section 400,25 -200,25\nObjects\nAll\n\n0,300");
    const std::string before = trial.description();
    // Makes sure that there is a section at all. Without one, the search for "section out of date"
    // below would find nothing and prove nothing.
    EXPECT_NE(before.find("section current"), std::string::npos);
    trial.script("-ZelDwgUnits\n6\n\n\n\n\n\n\n");
    EXPECT_EQ(trial.description().find("section out of date"), std::string::npos);
    trial.script("U");
    trial.expectDescription(before);
}

// Saving an edit changes nothing but what the user has changed.
void saveEditOfOtherObjects(Trial& trial) {
    trial.openMade();
    trial.script("%box 300,0 310,50 \"\" 8\n%section 400,25 -200,25\nObjects\nAll\n\n0,300\nSAVEAS\nC:\\cut.dwg");
    const std::string before = trial.description();
    EXPECT_NE(before.find("section current"), std::string::npos);
    trial.script("%close\n%new metric\nXATTACH\nC:\\cut.dwg\n0,0\nXREF\nReload\ncut");
    // The user only adds a line. The section and the objects it cuts are open in the same edit,
    // but must be written back as they were, although the host drawing has another unit.
    trial.script("REFEDIT\nL\n\nLINE\n0,0\n9,0\n\nREFCLOSE\nSave");
    // With the added line erased, the file must match its description from before the edit, in
    // which the section was current.
    trial.script("%open C:\\cut.dwg\n%select last\nERASE");
    trial.expectDescription(before);
}

// Returns a point on the first line or arc that the object shows in plan.
XoGePoint3d pointOn(XoDbObjectId id) {
    XoGiRecorder recorder(id.database());
    recorder.draw(XoDbOpened<XoDbEntity>(id).get());
    for (const XoGiRecord& record : recorder.records()) {
        // The middle one of three samples lies on the arc between its ends.
        if (record.arc)
            return record.arc->getSamplePoints(3)[1];
        // A point at 0.3 of the segment is neither an end nor the middle: from 0,0 to 10,0 it is
        // 3,0. Records with fewer than two points are passed over, and if nothing suitable is
        // drawn the result is the origin.
        if (record.points.size() > 1)
            return record.points[0] + (record.points[1] - record.points[0]) * 0.3;
    }
    return {};
}

// Adds a wall for each object of the current drawing, and anchors it to that object if it takes anchors.
void addAnchoredWalls(Trial& trial) {
    // The list is taken before the first wall is added, so the walls don't become hosts
    // themselves.
    const XoDbObjectIdArray hosts =
        XoDbOpened<XoDbBlockTableRecord>(xodbWorkingDatabase()->modelSpaceId())->entityIds();
    for (int i = 0; i < hosts.length(); ++i) {
        const XoGePoint3d point = pointOn(hosts[i]);
        std::ostringstream lines;
        // The host is last-N in each round, where N is the number of hosts: each round moves on by
        // one host and also adds one wall. With three hosts, last-3 is the first host after one
        // wall and the second host after two. This holds as long as anchoring itself adds no
        // objects. The default precision of six digits would turn 1234.5678 into 1234.57, and the
        // pick could miss.
        lines << std::setprecision(12) << "%wall " << 10 * i << ",-200 " << 10 * i + 5 << ",-200\n%select last\n"
              << "ZelObjectAnchorAttach\n%pick last-" << hosts.length() << ' ' << point.x << ',' << point.y << ','
              << point.z << "\n%esc";
        trial.script(lines.str());
    }
}

// The file is afterwards what it would be if the object had been changed in the file itself. Only that object is
// written, and what follows it. The reference is only moved, or also turned and in a drawing with another unit.
void editOneObjectOfReference(Trial& trial) {
    // Both offsets mean the same move in the file. In the metric drawing 7 inches are 177.8 mm,
    // and since the reference is turned by 30 degrees, the file's upward direction of 90 degrees
    // appears at 120.
    const struct {
        const char *drawing, *place, *offset;
    } cases[] = {
        {"%new", "", "0,7"},
        {"%new metric", "ROTATE\nLast\n\n0,0\n30\n", "@177.8<120"},
    };
    trial.openMade();
    addAnchoredWalls(trial);
    // Counted after the walls were added, so each wall is moved on its own too, and not only the
    // objects that they are anchored to.
    const int count = trial.objectCount();
    trial.script("SAVEAS\nC:\\anchored.dwg\n%close");
    for (int i = 0; i < count; ++i) {
        copyFile(L"C:\\anchored.dwg", L"C:\\part.dwg");
        // Makes the expected result by moving the object in the file itself. The file is opened
        // again before it is described, as is the one below, so that both descriptions come from a
        // file.
        trial.script("%open C:\\part.dwg\n" + select(1, i) + "MOVE\n0,0\n0,7\nQSAVE\n%close\n%open C:\\part.dwg");
        const std::string moved = trial.description();
        trial.script("%close");
        for (const auto& [drawing, place, offset] : cases) {
            SCOPED_TRACE(drawing);
            copyFile(L"C:\\anchored.dwg", L"C:\\part.dwg");
            trial.script(std::string(drawing) + "\nXATTACH\nC:\\part.dwg\n1000,500\n" + place + "REFEDIT\nL\n\n" +
                         select(1, i) + "MOVE\n0,0\n" + offset + "\nREFCLOSE\nSave\n%close\n%open C:\\part.dwg");
            trial.expectDescription(moved);
            trial.script("%close");
        }
    }
}

void purge(Trial& trial) {
    trial.openMade();
    const std::string made = trial.description();
    // Everything in the drawing is in use here, so PURGE must find nothing that it may remove.
    trial.script("PURGE");
    trial.expectDescription(made);
    // ERASE and two times PURGE are three steps. Undoing them must also bring back the definitions
    // that were purged once the objects were gone.
    trial.script("ERASE\nAll\n\nPURGE\nPURGE\nUNDO\n3\n");
    trial.expectDescription(made);
    trial.script("ZelPurgeZelData\nYes\n");
    EXPECT_EQ(trial.description().find("Zel"), std::string::npos);
    trial.script("PURGE");
    EXPECT_EQ(trial.blocksWithoutReferences(), 0);
    // Takes back the last PURGE and ZelPurgeZelData, which must restore the objects from nothing
    // but the undo data.
    trial.script("UNDO\n2\n");
    trial.expectDescription(made);
}

void exportPlainDrawing(Trial& trial) {
    trial.openMade();
    const Picture picture = trial.picture();
    trial.script("-ZelExportToMorvane\n\nC:\\export.dwg\n%close\n%open C:\\export.dwg");
    trial.expectPicture(picture);
    // The picture would also match if the objects had been exported unchanged, so the description
    // must show that nothing of the product is left.
    EXPECT_EQ(trial.description().find("Zel"), std::string::npos);
}

void putIntoBlock(Trial& trial) {
    trial.openMade();
    const int count = trial.objectCount();
    // Applied from right to left, as INSERT does with its answers: turned by 90 degrees, doubled,
    // and moved by 300. A point at 1,0 goes to 0,1, then to 0,2, and ends at 300,2.
    const XoGeMatrix3d place = XoGeMatrix3d::translation({300, 0, 0}) * XoGeMatrix3d::scaling(2) *
                               XoGeMatrix3d::rotation(std::numbers::pi / 2, XoGeVector3d::kZAxis);
    const Picture turned = trial.picture(kAbove, place),
                  moved = trial.picture(kAbove, XoGeMatrix3d::translation({0, 7, 0}) * place);
    // Cuts "%select" off the line and keeps the names of the objects, which %block takes in the
    // same form. The line break at its end separates INSERT from it.
    trial.script("%block Part" + select(count).substr(std::strlen("%select")) + "INSERT\nPart\n300,0\n2\n90\n");
    // The objects have become the definition of the block, and the inserted reference is all that
    // is left of them in the drawing.
    EXPECT_EQ(trial.objectCount(), 1);
    trial.expectPicture(turned);
    trial.script("REFEDIT\nL\n\n");
    trial.expectPicture(turned);
    trial.script(select(count) + "MOVE\n0,0\n0,7\nREFCLOSE\nSave");
    trial.expectPicture(moved);
    trial.script("EXPLODE\nLast\n\n");
    EXPECT_EQ(trial.objectCount(), count);
    trial.expectPicture(moved);
}

void saveAsDxf(Trial& trial) {
    const auto handles = [] {
        std::set<std::wstring> found;
        for (const std::wstring& line : Trial::shown(L"objects"))
            found.insert(line.substr(0, line.find(L' ')));
        return found;
    };
    trial.openMade();
    const Picture picture = trial.picture();
    const std::set<std::wstring> made = handles();
    trial.script("SAVEAS\nC:\\plain.dxf\n%close\n%open C:\\plain.dxf");
    trial.expectPicture(picture);
    // The file may come back with additional objects, but no handle may be lost.
    // std::ranges::includes needs sorted ranges, which std::set provides.
    EXPECT_TRUE(std::ranges::includes(handles(), made));
}

void explode(Trial& trial) {
    trial.openMade();
    const Picture picture = trial.picture();
    const std::string made = trial.description();
    trial.script("EXPLODE\nAll\n\n");
    trial.expectPicture(picture);
    // However many objects were exploded, they must come back in a single step.
    trial.script("U");
    trial.expectDescription(made);
}

void transformInTiltedUcs(Trial& trial) {
    trial.openMade();
    const std::string made = trial.description();
    // The origin is 10,20,5. The x axis points along 3,4,0, which is 0.6,0.8,0 at unit length, and
    // the y axis straight up. The working plane therefore stands upright, and commands that assume
    // a horizontal one give a wrong result.
    trial.script("UCS\n3\n10,20,5\n13,24,5\n10,20,9\n");
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    const XoGePoint3d base(3, 4, 0);
    // The cases are given in coordinates of the UCS, as the commands take them. The mirror line
    // from 3,4 to 8,6 has the direction 5,2, hence the normal -2,5. A mirroring is its own
    // inverse, so it is typed twice.
    const struct {
        const char *typed, *inverse;
        XoGeMatrix3d transform;
    } cases[] = {
        {"ROTATE\nAll\n\n3,4\n30\n", "ROTATE\nAll\n\n3,4\n-30\n",
         XoGeMatrix3d::rotation(std::numbers::pi / 6, XoGeVector3d::kZAxis, base)},
        {"MIRROR\nAll\n\n3,4\n8,6\nYes\n", "MIRROR\nAll\n\n3,4\n8,6\nYes\n",
         XoGeMatrix3d::mirroring(base, XoGeVector3d(-2, 5, 0).normal())},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        // Takes a point from the world into the UCS, transforms it there, and takes it back to the
        // world.
        const XoGeMatrix3d transform = ucs * c.transform * ucs.inverse();
        const Picture expected = trial.picture(kAslant, transform);
        trial.script(c.typed);
        // The objects are viewed from a direction that was transformed along with them. Seen from
        // kAslant itself they would show other sides, and the pictures couldn't match.
        trial.expectPicture(expected, transform * kAslant);
        trial.script(c.inverse);
        trial.expectDescription(made);
    }
    // Scaling moves objects of the product, but keeps their sizes.
    trial.script("SCALE\nAll\n\n3,4\n2\nSCALE\nAll\n\n3,4\n0.5\n");
    // Since the sizes stay, a scaled picture can't be expected. The factors 2 and 0.5 cancel out,
    // so the way there and back is compared instead.
    trial.expectDescription(made);
}

void makeFarFromTheOrigin(Trial& trial) {
    trial.openMade();
    // At 2e7 neighbouring numbers in single precision are 2 apart, so a coordinate that passes
    // through a float anywhere on the way is visibly off.
    const Picture expected = trial.picture(kAbove, XoGeMatrix3d::translation({1e7, 2e7, 0}));
    trial.script("%new\nUCS\nOrigin\n1e7,2e7,0");
    trial.makeHere();
    trial.expectPicture(expected);
    trial.script("SAVEAS\nC:\\far.dwg\n%close\n%open C:\\far.dwg");
    trial.expectPicture(expected);
    trial.script("EXPLODE\nAll\n\n");
    trial.expectPicture(expected);
}

void lockLayers(Trial& trial) {
    constexpr const char* kUnlock = "LAYER\nUnlock\n*\n";
    trial.openMade();
    const std::string made = trial.description();
    const Picture picture = trial.picture(), scaled = trial.picture(kAbove, XoGeMatrix3d::scaling(25.4));
    trial.script("LAYER\nLOck\n*\n");
    // The layers are locked, so each of these must fail, and the description below must still be
    // the one from before the lock.
    for (const char* edit : {"MOVE\nAll\n\n0,0\n5,5", "EXPLODE\nAll\n\n", "ERASE\nAll\n\n"})
        EXPECT_FALSE(trial.tryScript(edit)) << edit << trial.log();
    trial.script("REGENALL");
    trial.expectDescription(made);
    // These change the drawing as a whole.
    trial.script("-ZelDwgUnits\n3\n\n\n\n\n\n\n");
    trial.expectPicture(scaled);
    // U takes back the change of units, so that both files are written from the original state
    // with the layers still locked. Neither saving nor exporting may alter the open drawing.
    trial.script("U\nSAVEAS\nC:\\locked.dwg\n-ZelExportToMorvane\n\nC:\\unlocked.dwg");
    trial.expectDescription(made);
    trial.script("ZelPurgeZelData\nYes");
    EXPECT_EQ(trial.description().find("Zel"), std::string::npos);
    // U brings back what ZelPurgeZelData has taken away, even though the layers are locked at that
    // moment.
    trial.script(std::string("U\n") + kUnlock);
    trial.expectDescription(made);
    trial.script("%close\n%open C:\\unlocked.dwg");
    trial.expectPicture(picture);
    // The layers are locked in the attached file here, and editing and saving the reference must
    // work all the same.
    trial.script("%new\nXATTACH\nC:\\locked.dwg\n0,0\nREFEDIT\nL\n\nREFCLOSE\nSave");
    trial.expectPicture(picture);
}

// A change of a layer redraws only what uses it.
void changeLayers(Trial& trial) {
    trial.openMade();
    const XoGsViewState view = XoGsViewState::current();
    XoDbDatabase& drawing = *xodbWorkingDatabase();
    const XoDbObjectId model = drawing.modelSpaceId();
    for (const XoDbObjectId id : XoDbOpened<XoDbSymbolTable>(drawing.tableId(XoDbTable::Layers))->records())
        for (const bool isHidden : {true, false}) {
            XoDbOpened<XoDbLayerTableRecord> layer(id, XoDb::OpenMode::ForWrite);
            // The name is kept as a separate string because the layer is closed before the
            // messages are put together. Each change is finished with the layer closed again
            // before the scene is compared; the later two use temporaries that end with their
            // statement.
            const std::string name = xoToUtf8(layer->name());
            layer->setOff(isHidden);
            layer.close();
            expectSceneIsUpToDate(model, view, name + (isHidden ? " off" : " on"));
            XoDbOpened<XoDbLayerTableRecord>(id, XoDb::OpenMode::ForWrite)->setFrozen(isHidden);
            expectSceneIsUpToDate(model, view, name + (isHidden ? " frozen" : " thawed"));
            // The colour is 2 in the first pass and 1 in the second, so the second pass changes it
            // for certain.
            XoDbOpened<XoDbLayerTableRecord>(id, XoDb::OpenMode::ForWrite)->setColor(XoCmColor::ofIndex(1 + isHidden));
            expectSceneIsUpToDate(model, view, name + " in another colour");
        }
}

void reloadTheModule(Trial& trial) {
    trial.make();
    const std::string made = trial.behaviour();
    // The modules are unloaded while the drawing stays open, and the objects are moved without
    // them. ZelCompanion.qpo goes first and comes back last.
    trial.script(
        "%unload ZelCompanion.qpo\n%unload ZelCore.qpo\nMOVE\nAll\n\n0,0\n5,5\n%load ZelCore.qpo\n%load "
        "ZelCompanion.qpo");
    // The move must have had an effect, or the comparison after U would prove nothing.
    EXPECT_NE(trial.behaviour(), made);
    trial.script("U");
    trial.expectBehaviour(made);
}

// Lets the memory run out at different moments of a command, which then leaves the drawing as it was. Finally the
// command is done.
void tryWithFullMemory(Trial& trial, const std::string& command) {
    constexpr int kMoments = 7;
    SCOPED_TRACE(command);
    const std::string before = trial.description();
    const int steps = trial.undoSteps();
    // The first run has all the memory it wants, and shows how many allocations the command needs
    // and what its full result is.
    const int64_t start = FullMemory::allocations();
    trial.tryScript(command);  // It fails if some of the objects can't be exploded.
    const int64_t needed = FullMemory::allocations() - start;
    const std::string after = trial.description();
    // The command has left no step to undo, so there is nothing to take back below.
    if (trial.undoSteps() == steps)
        return;
    for (int i = 0; i < kMoments; ++i) {
        // Each round begins with the command done, whether by the first run or by the round
        // before.
        trial.script("U");
        trial.expectDescription(before);
        {
            // With 700 allocations needed, the seven rounds allow 0, 100, 200 and so on up to 600.
            // The limit ends with the block, so that the checks after it have memory again.
            const FullMemory memory(needed * i / kMoments);
            trial.tryScript(command);
        }

        // An unchanged number of steps means that the command was given up: the drawing must be as
        // before, and the command is repeated in full. Otherwise it got through in spite of the
        // shortage, and then its result must be complete.
        if (trial.undoSteps() == steps) {
            trial.expectDescription(before);
            trial.tryScript(command);
        }
        trial.expectDescription(after);
    }
}

void runOutOfMemory(Trial& trial) {
    trial.openMade();
    for (const char* const command : {"SCALE\nAll\n\n0,0\n2", "COPY\nAll\n\n0,0\n500,5", "EXPLODE\nAll\n\n"})
        tryWithFullMemory(trial, command);
    trial.script("%close\n%new\nXATTACH\nC:\\made.dwg\n0,0");
    // The order matters, because tryWithFullMemory ends with the command done: REFEDIT leaves the
    // edit open that REFCLOSE needs, and the reference must be out of the edit before it is bound.
    for (const char* const command : {"REFEDIT\nL\n\n", "REFCLOSE\nDiscard", "XREF\nBind\nmade"})
        tryWithFullMemory(trial, command);
}

}  // namespace

const std::vector<Treatment> kTreatments = {
    {"undo", &undoAndRedo},
    {"undo edits", &undoEdits},
    {"reopen", &saveAndReopen},
    {"without modules", &saveWithoutTheModules},
    {"refusals", &refuseWithoutTheModules},
    {"other drawing", &copyToAnotherDrawing},
    {"undo copies", &undoCopiesFromAnotherDrawing},
    {"copy", &copyWithinTheDrawing},
    {"reference", &editAsReference},
    {"metric", &showInMetricDrawing},
    {"turned reference", &editTurnedReference},
    {"other definitions", &showBesideOtherDefinitions},
    {"additions", &addDuringEdit},
    {"nested references", &nestReferences},
    {"units", &changeUnits},
    {"section", &changeUnitsOfSectionedObjects},
    {"unchanged reference", &saveEditOfOtherObjects},
    {"partly changed reference", &editOneObjectOfReference},
    {"purge", &purge},
    {"export", &exportPlainDrawing},
    {"dxf", &saveAsDxf},
    {"block", &putIntoBlock},
    {"explode", &explode},
    {"transform", &transformInTiltedUcs},
    {"far away", &makeFarFromTheOrigin},
    {"locked", &lockLayers},
    {"layers", &changeLayers},
    {"reload", &reloadTheModule},
    {"full memory", &runOutOfMemory},
};
