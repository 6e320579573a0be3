/*
 * Checks how property sets get onto objects by themselves once ZELPSDAUTOATTACH is 1, and how
 * single sets are added, found and removed on a chosen level. The AutoAttach tests make
 * definitions and objects, let a command or a changed variable set off the pass, and read the
 * result with setsOf, which gives names with a level, such as "Hardwired@0". Level 0 is the
 * current drawing; for a wall seen through one reference, level 1 is the file of that reference.
 * The Levels tests call the functions directly, and changes to a referenced file reach the disk
 * when a transaction ends or the locks are saved.
 */
#include "app/subsystems/Schedule.h"
#include "host/db/filing/ObjectImage.h"
#include "schedule/autoattach/DefinitionImport.h"
#include "schedule/autoattach/EditContext.h"
#include "schedule/autoattach/ScheduleDataXref.h"
#include "schedule/modelview/ModelViewTree.h"
#include "tests/schedule/ScheduleTest.h"

namespace {

class AutoAttach : public ScheduleTest {
protected:
    void switchOn() { run(L"SETVAR ZELPSDAUTOATTACH 1\n"); }
    // The opened definition is a temporary inside the lambda, so it is closed again before the
    // command ends and what runs after the command can open it.
    void changeDefinition(const wchar_t* name, const std::function<void(ZelDbPropertySetDef&)>& change) {
        inCommand([&] { change(*Opened<ZelDbPropertySetDef>(definitionId(name), kWrite)); });
    }
};
using Levels = ScheduleTest;

}  // namespace

TEST_F(AutoAttach, FollowsTheVariableNewObjectsAndChangedDefinitions) {
    hardwire();
    w1 = addWall({0, 0, 0}, {10, 0, 0});
    // The line matches neither definition and must stay empty throughout. The space becomes a
    // target further down, when the filter of Hardwired is changed.
    const XoDbObjectId line = add(new XoDbLine({0, 0, 0}, {1, 0, 0})), space = add(new ZelDbSpace);
    const XoDbObjectId block = newBlock(L"B"), nested = addWall({0, 0, 0}, {1, 0, 0}, block);
    const XoDbObjectId insertion = add(new XoDbBlockReference({}, block));
    // An empty command gives the pass its chance to run; with the variable still off, w1 must stay
    // without sets.
    inCommand([] {});
    EXPECT_EQ(setsOf(w1), L"");

    switchOn();
    EXPECT_EQ(setsOf(w1), L"Hardwired@0 Locked@0");
    // The nested wall has no sets of its own when asked without a path. They belong to the wall as
    // seen through the insertion, which the next check asks for.
    EXPECT_EQ(setsOf(line) + setsOf(nested), L"");
    EXPECT_EQ(setsOf(nested, {insertion}), L"Hardwired@0 Locked@0");

    inCommand([&] { w2 = addWall({20, 0, 0}, {20, 10, 0}); });
    // Numbers 1 and 2 went to w1 and to the nested wall seen through its insertion, so the new
    // wall gets 3.
    EXPECT_EQ(valueOf(w2, L"Hardwired:AutoIncrement"), L"3");
    // The sets belong to the same undo step as the wall: undo takes both away, and redo brings the
    // wall back with its sets.
    run(L"U\n");
    EXPECT_TRUE(w2.isErased());
    run(L"REDO\n");
    EXPECT_EQ(setsOf(w2), L"Hardwired@0 Locked@0");

    // Here the wall is made by a command that a script expression calls, not by a command typed
    // directly, and it must be noticed all the same.
    session().defineCommand(L"WALL", 0, [&] { w3 = addWall({0, 20, 0}, {6, 20, 0}); });
    run(L"(command \"WALL\")\n");
    EXPECT_EQ(setsOf(w3), L"Hardwired@0 Locked@0");

    // A change that does not touch the filter must not bring the sets back.
    zoomIn();
    // The point lies half a unit beside the axis of w2, which runs along x = 20, so the purge hits
    // that wall and leaves the others alone.
    run(L"ZelPropertySetPurge 20.5,5\n\n");
    changeDefinition(L"Hardwired", [](auto& definition) { definition.removeProperty(1); });
    EXPECT_EQ(setsOf(w2), L"");

    // Hardwired moves from walls to spaces: it disappears from w1 and from the nested wall, and
    // the space, which had nothing, receives it. Locked is not touched.
    changeDefinition(L"Hardwired", [](auto& definition) { definition.setAppliesTo({L"ZelDbSpace"}, false); });
    EXPECT_EQ(setsOf(w1) + L"/" + setsOf(nested, {insertion}) + L"/" + setsOf(space), L"Locked@0/Locked@0/Hardwired@0");

    // A filter that names a class unknown here is no reason to throw data away, so w1 keeps its
    // set.
    changeDefinition(L"Locked", [](auto& definition) { definition.setAppliesTo({L"ClassOfAnotherModule"}, false); });
    EXPECT_EQ(setsOf(w1), L"Locked@0");
}

TEST_F(AutoAttach, UndoOfSwitchingItOffAttachesNothing) {
    hardwire();
    w1 = addWall({0, 0, 0}, {10, 0, 0});
    switchOn();
    // This makes two undo steps, the purge and the switching off. The first undo sets the variable
    // back to 1 without starting a pass, so w1 stays empty; the second brings the purged sets back
    // as they were.
    run(L"ZelPropertySetPurge All\n\nSETVAR ZELPSDAUTOATTACH 0\n");
    run(L"U\n");
    EXPECT_EQ(setsOf(w1), L"");
    run(L"U\n");
    EXPECT_EQ(setsOf(w1), L"Hardwired@0 Locked@0");
    // Redoing both steps purges w1 again and ends with the variable at 0, so neither w1 nor the
    // new w2 gets anything.
    run(L"MREDO 2\n");
    inCommand([&] { w2 = addWall({20, 0, 0}, {20, 10, 0}); });
    EXPECT_EQ(setsOf(w1) + L"/" + setsOf(w2), L"/") << "it is off again";
}

TEST_F(AutoAttach, ReachesObjectsOnLockedLayers) {
    hardwire();
    w1 = addWall({0, 0, 0}, {10, 0, 0});
    // Both walls are on layer 0. The lock must stop neither the adding of sets, to old and new
    // walls, nor their removal when the filter changes.
    run(L"LAYER LOck 0\n\n");
    switchOn();
    inCommand([&] { w2 = addWall({20, 0, 0}, {20, 10, 0}); });
    EXPECT_EQ(setsOf(w1) + L"/" + setsOf(w2), L"Hardwired@0 Locked@0/Hardwired@0 Locked@0");
    changeDefinition(L"Locked", [](auto& definition) { definition.setAppliesTo({L"ZelDbSpace"}, false); });
    EXPECT_EQ(setsOf(w1), L"Hardwired@0");
}

TEST_F(AutoAttach, LeavesReferencedFilesAloneAndASecondPassChangesNothing) {
    hardwire();
    const std::wstring path = saveFloor();
    // The bytes of the saved file are kept to show later that sets for its wall were stored in the
    // current drawing and not in the file.
    const std::string bytes = bytesOf(path);
    const XoDbObjectId floor = attachReference(path), wall = shownBy(floor)[0];
    run(L"SETVAR ZELXREFPSDAUTOATTACH 0\n");
    switchOn();
    EXPECT_EQ(setsOf(wall, {floor}), L"");

    run(L"SETVAR ZELXREFPSDAUTOATTACH 1\n");
    switchOn();
    EXPECT_EQ(setsOf(wall, {floor}), L"Hardwired@0 Locked@0");
    EXPECT_EQ(bytesOf(path), bytes);

    for (const wchar_t* const operation : {L"XREF Unload floor\n", L"XREF Reload floor\n"}) {
        run(operation);
        // The XREF command may itself have marked the drawing as modified, so the mark is cleared
        // first. If it is set afterwards, the pass has written something although the sets were in
        // place.
        database()->setModified(false);
        inCommand([&] { autoAttachPropertySets(document(), {}, {}, true); });
        EXPECT_FALSE(database()->isModified());
    }
    // The wall is looked up again, since a reload may have replaced it. The number is still 1: the
    // set was kept, not removed and attached anew with the next number.
    EXPECT_EQ(valueOf({shownBy(floor)[0], {floor}}, L"Hardwired:AutoIncrement"), L"1");
}

TEST_F(AutoAttach, ReachesStylesAndFollowsTheirClassifications) {
    run(L"ZelPolygonAdd 0,0 4,0 4,4 \n");
    const XoDbObjectId polygon = modelEntities()[0], style = Opened<ZelDbEntity>(polygon)->styleId();
    auto* const tree = new ZelDbClassificationDef;
    XoDbObjectId garden;
    ZelDbClassificationDefDictionary(database()).add(L"Use", tree);
    tree->addClassification(L"Garden", {}, garden);
    // The tree is still open from being added to the dictionary and is closed here so that the
    // code below can open it.
    tree->close();
    Opened<ZelDbPropertySetDef>(define(L"OfStyle", {}), kWrite)->setAppliesTo({L"ZelDbPolygonStyle"}, true);
    // Plants asks for polygons classified as Garden. A polygon takes its classification from its
    // style, so changing the style alone, as below, must add the set to the polygon and later
    // remove it.
    Opened<ZelDbPropertySetDef>(define(L"Plants", {L"ZelDbPolygon"}), kWrite)->setClassificationFilter({garden});
    switchOn();
    EXPECT_EQ(setsOf(polygon) + L"/" + setsOf(style), L"/OfStyle@0");

    inCommand([&] { Opened<ZelDbStyle>(style, kWrite)->setClassifications({garden}); });
    EXPECT_EQ(setsOf(polygon), L"Plants@0");
    inCommand([&] { Opened<ZelDbStyle>(style, kWrite)->setClassifications({}); });
    EXPECT_EQ(setsOf(polygon), L"");
}

TEST_F(AutoAttach, ReferenceEditsKeepTheValuesOnAllLevels) {
    hardwire();
    const std::wstring path = saveDrawing(L"floor.dwg", [&](XoDbDatabase& floor) {
        const XoDbObjectId block = newBlock(L"B", &floor), wall = addWall({0, 0, 0}, {10, 0, 0}, block);
        const XoDbObjectId insertion = add(new XoDbBlockReference({}, block), floor.modelSpaceId());
        // Inner is stored in the file itself, on the wall as seen through the insertion there.
        // Seen from the current drawing it is therefore on level 1, and Hardwired and Locked are
        // on level 0.
        setValue(attach({wall, {insertion}}, define(L"Inner", {L"ZelDbWall"}, &floor)), L"Number", 2);
    });
    const XoDbObjectId floor = attachReference(path);
    // The entry is built afresh at each call because closing a reference edit may replace the
    // objects it names. The path runs from the outermost reference inwards.
    const auto nestedWall = [&] { return ZelObjectEntry{shownBy(shownBy(floor)[0])[0], {floor, shownBy(floor)[0]}}; };
    zoomIn();
    switchOn();
    setValue(Zel::findPropertySet(nestedWall(), definitionId(L"Hardwired")), L"Integer", 1);
    // D discards the edit and S saves it. After both, the 1 from the current drawing and the 2
    // from the file must still be there, which gives "12".
    for (const wchar_t* const end : {L"REFCLOSE D\n", L"REFCLOSE S\n"}) {
        run(L"REFEDIT 5,0.5\n\n");
        run(end);
        const ZelObjectEntry wall = nestedWall();
        EXPECT_EQ(setsOf(wall.id, wall.path), L"Hardwired@0 Inner@1 Locked@0") << xoToUtf8(end);
        EXPECT_EQ(valueOf(wall, L"Hardwired:Integer") + valueOf(wall, L"Inner:Number"), L"12") << xoToUtf8(end);
    }
}

TEST_F(Levels, SetsAreAddedFoundAndRemovedOnEachLevel) {
    using namespace ZelScheduleDataXref;
    define(L"D", {L"ZelDbWall"});
    const std::wstring path = saveFloor();
    const XoDbObjectId floor = attachReference(path), wall = shownBy(floor)[0];
    ZelScheduleDataEditContext context(document());
    inCommand([&] {
        // An aborted transaction must leave no set in the drawing and none in the file; for the
        // file, savedValue then answers "none".
        context.startTransaction();
        EXPECT_EQ(attachPropertySet(context, L"D", wall, {floor}, 1, false), ErrorStatus::Ok);
        context.abortTransaction();
    });
    EXPECT_EQ(setsOf(wall, {floor}) + savedValue(path, L"D:Number"), L"none");

    ZelLocatedPropertySetMap located;
    XoDbObjectId set;
    inCommand([&] {
        context.startTransaction();
        EXPECT_EQ(attachPropertySet(context, L"D", wall, {floor}, 1, located, false), ErrorStatus::Ok);
        EXPECT_EQ(findPropertySet(L"D", wall, {floor}, 1, set), ErrorStatus::Ok);
        setValue(set, L"Number", 5);
        // The set on level 0 is added after the one on level 1 has received 5, and it shows 5 as
        // well instead of a default. The map then lists both sets under D.
        EXPECT_EQ(attachPropertySet(context, L"D", wall, {floor}, 0, located, true), ErrorStatus::Ok);
        context.endTransaction();
    });
    EXPECT_EQ(savedValue(path, L"D:Number") + valueOf({wall, {floor}}, L"D:Number"), L"55");
    EXPECT_EQ(located.at(L"D").sets.size(), 2u);

    XoDbDatabase stranger({.withoutDocument = true});
    const XoDbObjectId foreignWall = addWall({0, 0, 0}, {1, 0, 0}, stranger.modelSpaceId());
    inCommand([&] {
        EXPECT_EQ(attachPropertySet(context, L"", wall, {floor}, 0, false), ErrorStatus::InvalidInput);
        // The path has one reference, so levels 0 and 1 exist and 2 is out of range.
        EXPECT_EQ(attachPropertySet(context, L"D", wall, {floor}, 2, false), ErrorStatus::InvalidInput);
        EXPECT_EQ(attachPropertySet(context, L"Unknown", wall, {floor}, 0, false), ErrorStatus::KeyNotFound);
        EXPECT_EQ(attachPropertySet(context, L"D", foreignWall, {}, 0, false), ErrorStatus::OtherDocument);
        // Given the holder itself with an empty path, the function removes the set found there and
        // accepts even level 9. The next call finds nothing left on level 0, and the set on level
        // 1 stays.
        EXPECT_EQ(removePropertySet(context, L"D", Zel::findPropertySetHolder({wall, {floor}}), {}, 9),
                  ErrorStatus::Ok);
        EXPECT_EQ(removePropertySet(context, L"D", wall, {floor}, 0), ErrorStatus::KeyNotFound);
    });
    EXPECT_EQ(setsOf(wall, {floor}), L"D@1");

    ZelRmCString name;
    // Starts as true so that the false checked below must come from the call.
    bool isInProject = true;
    EXPECT_EQ(getDrawingAtLevel(document(), wall, {floor}, 1, name, isInProject), ErrorStatus::Ok);
    EXPECT_TRUE(name.ends_with(L"floor.dwg") && !isInProject);
}

TEST_F(Levels, AnImportThatIsNotSavedLeavesTheFileAsItWas) {
    const XoDbObjectId definition = define(L"D", {L"ZelDbWall"});
    const std::wstring path = saveFloor();
    const std::string bytes = bytesOf(path);
    XoDbDatabase* const floor = shownBy(attachReference(path))[0].database();
    inCommand([&] {
        ZelXrefWriteLockSet locks;
        // The first call has the same drawing as source and target, so it returns the definition
        // itself and takes no lock. The second makes a copy in the reference and locks its file.
        // Since the locks go out of scope without being saved, the file must keep its bytes.
        XoDbObjectId id;
        bool isLocked = false;
        EXPECT_EQ(findOrImportPropertySetDef(database(), database(), definition, id, locks, false, isLocked),
                  ErrorStatus::Ok);
        EXPECT_TRUE(id == definition && !isLocked);
        EXPECT_EQ(findOrImportPropertySetDef(database(), floor, definition, id, locks, true, isLocked),
                  ErrorStatus::Ok);
        EXPECT_TRUE(id.database() == floor && isLocked && locks.isEditing() && !locks.restoreXrefSymbols());
    });
    EXPECT_EQ(bytesOf(path), bytes);
}

TEST_F(Levels, TheModelViewLocatesSetsThroughItsAncestors) {
    using Sets = ZelBldgModelViewNodeDataPropSets;
    using Description = ZelBldgModelViewNodeDataDescription;
    const XoDbObjectId inner = newBlock(L"Inner"), outer = newBlock(L"Outer"),
                       wall = addWall({0, 0, 0}, {1, 0, 0}, inner);
    const XoDbObjectIdArray path{add(new XoDbBlockReference({}, outer)), add(new XoDbBlockReference({}, inner), outer)};
    // A reference to an empty block has nothing to show and must not appear in the tree; otherwise
    // the root would have two children.
    add(new XoDbBlockReference({}, newBlock(L"Empty")));
    attach({wall, path}, define(L"D", {}));
    Opened<ZelDbEntity>(wall, kWrite)->setDescription(L"North");

    ZelBldgModelViewTree tree;
    EXPECT_EQ(tree.addNodeDataClass(Sets::desc()), ErrorStatus::Ok);
    EXPECT_EQ(tree.addNodeDataClass(Sets::desc()), ErrorStatus::DuplicateKey);
    EXPECT_EQ(tree.removeNodeDataClass(Description::desc()), ErrorStatus::KeyNotFound);
    tree.addNodeDataClass(Description::desc());
    tree.setRoot(std::make_unique<ZelBldgModelViewNodeContainer>(nullptr, database()->modelSpaceId()));
    ZelBldgModelViewNode* node = tree.root();
    std::wstring descriptions;
    while (auto* const container = dynamic_cast<ZelBldgModelViewNodeContainer*>(node)) {
        // Stops before the index below if a container is empty. With one child at each step, the
        // loop walks down from the model space to the wall, which is not a container and ends it.
        ASSERT_EQ(container->children().size(), 1u);
        node = container->children()[0].get();
        ZelRmCString text;
        xoCast<Description>(node->getData(Description::desc()))->getDescription(text);
        descriptions += text + L"/";
    }
    EXPECT_EQ(descriptions, Zel::pathText(path) + L"/North/");
    ZelBldgModelViewNodeData* const data = node->getData(Sets::desc());
    // The pointer is used again below, so storing it must not delete the data it already holds.
    node->setData(Sets::desc(), data);  // storing it again keeps it
    EXPECT_EQ(xoCast<Sets>(data)->locatedFor(L"D").path, path);
    EXPECT_TRUE(xoCast<Sets>(data)->locatedFor(L"Other").sets.empty());
}

TEST_F(AutoAttach, HandlesABlockThatContainsItself) {
    hardwire();
    const XoDbObjectId block = newBlock(L"B"), wall = addWall({0, 0, 0}, {1, 0, 0}, block);
    const XoDbObjectId other = newBlock(L"Other"), inner = add(new XoDbBlockReference({}, other), block);
    const XoDbObjectId outer = add(new XoDbBlockReference({}, block));
    // The host refuses to make such a block, so the reference is changed as a damaged file would have it.
    XoDbObjectImage image = *xodbImageOf(*Opened<XoDbObject>(inner), XoDbDwgFiler::kFileFiler);
    std::ranges::replace(image.ids, other, block);
    ASSERT_EQ(xodbReadImage(*Opened<XoDbObject>(inner, kWrite), image, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
    // Makes sure that the block really contains itself; without that, the checks below would prove
    // nothing.
    ASSERT_EQ(Opened<XoDbBlockReference>(inner)->blockTableRecord(), block);
    switchOn();
    // The wall gets its sets through the outer reference. The pass stops where the block comes up
    // again inside itself, so the longer path has none.
    EXPECT_EQ(setsOf(wall, {outer}) + L"/" + setsOf(wall, {outer, inner}), L"Hardwired@0 Locked@0/");
}

TEST_F(Levels, TheContextLocksTheDocumentAndEditsOneReferenceAtATime) {
    const std::wstring path = saveFloor([&](XoDbDatabase& floor, XoDbObjectId wall) {
        attach({wall, {}}, define(L"D", {L"ZelDbWall"}, &floor));
    });
    const XoDbObjectId wall = shownBy(attachReference(path))[0];
    ZelScheduleDataEditContext context(document());
    EXPECT_EQ(context.unlockDocument(), ErrorStatus::InvalidInput);
    ASSERT_EQ(context.lockDocument(), ErrorStatus::Ok);
    EXPECT_EQ(context.lockDocument(), ErrorStatus::InvalidInput);

    ASSERT_EQ(context.beginXrefEdit(wall), ZelXrefWriteLock::kDone);
    // An edit of this reference is already open, so a second one is refused until endXrefEdit.
    EXPECT_EQ(context.beginXrefEdit(wall), ZelXrefWriteLock::kRefused);
    EXPECT_EQ(setValue(Zel::propertySetsOf(wall)[0], L"Number", 8), ErrorStatus::Ok);
    context.endXrefEdit(wall);
    // Ending the edit keeps the file lock; this call writes the file and lets it go. It comes
    // before the document is unlocked, and the 8 is then read from disk.
    context.xrefLocks().saveAndReleaseAll();
    EXPECT_EQ(context.unlockDocument(), ErrorStatus::Ok);
    EXPECT_EQ(savedValue(path, L"D:Number"), L"8");
}
