/*
 * Checks what a crate draws under different viewing directions, display sets and configurations,
 * and how picking and the numbering of edges build on that drawing. Several tests add a crate to
 * model space, record its picture and count the records: two from above, for outline and diagonal,
 * and more for the body seen from elsewhere. A change counts as effective when the next picture or
 * pick differs. The standard configuration is created on demand, so some tests ask for it before
 * they change anything.
 */
#include "Crate.h"
#include "base/display/StreamVolo.h"
#include "base/display/SubentityPicker.h"
#include "base/session/Session.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

class Display : public BaseTest {
protected:
    Display() {
        Crate::rxInit();
        // The destructor takes this back, so that no later test finds a closed drawing as the
        // working one.
        xodbSetWorkingDatabase(m_database);
    }
    ~Display() override { xodbSetWorkingDatabase(nullptr); }

    template <class T>
    XoDbObjectId add(std::unique_ptr<T> entity) {
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), XoDb::OpenMode::ForWrite);
        // Once appended, the entity belongs to the drawing and is only closed. If that fails, the
        // smart pointer still owns it and frees it.
        if (space->append(entity.get(), id) == ErrorStatus::Ok)
            entity.release()->close();
        return id;
    }
    static std::vector<XoGiRecord> pictureFrom(const XoGeVector3d& direction, XoDbObjectId id) {
        // Each picture gets a new recorder and draws the entity again, so two calls can be
        // compared before and after a change.
        XoGiRecorder recorder(id.database());
        XoGiViewInfo view;
        view.direction = direction;
        recorder.setView(view);
        recorder.setHonourLayers(true);
        recorder.draw(XoDbOpened<XoDbEntity>(id).get());
        return recorder.takeRecords();
    }
    ZelDisplayManager& manager() const { return *zelBaseSession()->displayManager(m_database); }
};

size_t count(const std::vector<XoGiRecord>& records, XoGiRecordKind kind) {
    return std::count_if(records.begin(), records.end(), [&](const auto& record) { return record.kind == kind; });
}

}  // namespace

TEST_F(Display, EntityDrawsPlanFromAboveAndBodyFromTheSide) {
    auto crate = std::make_unique<Crate>();
    crate->setLocation({100, 0, 0});
    // Given to the diagonal alone. The outline has no colour of its own and shows colour 5 of the
    // object.
    crate->diagonalLook.color = XoCmColor::ofIndex(1);
    crate->setColorIndex(5);
    const auto id = add(std::move(crate));

    const auto above = pictureFrom({0, 0, 1}, id), side = pictureFrom({1, 0, 0}, id);
    ASSERT_EQ(above.size(), 2u);
    EXPECT_TRUE(above[0].isClosed);
    // The second corner of the outline, (10, 0, 0), moved by the location (100, 0, 0).
    EXPECT_TRUE(above[0].points[1].isEqualTo({110, 0, 0}));
    EXPECT_EQ(above[0].traits.color.colorIndex(), 5) << "by block: the object's colour";
    EXPECT_EQ(above[1].traits.color.colorIndex(), 1);
    EXPECT_EQ(above[0].traits.marker, Crate::kOutline);
    EXPECT_EQ(above[1].traits.marker, Crate::kDiagonal);
    // One polygon for each of the 6 faces of the box and one polyline for each of its 12 edges.
    EXPECT_EQ(count(side, XoGiRecordKind::Polygon), 6u);
    EXPECT_EQ(count(side, XoGiRecordKind::Polyline), 12u);
    EXPECT_EQ(side[0].traits.marker, Crate::kBody);
    EXPECT_EQ(pictureFrom({1, 1, 1}, id).size(), side.size()) << "between the main directions the default set";
}

TEST_F(Display, PushedDisplaySetOverridesContextAndConfiguration) {
    Crate crate;
    // Gives the name of the display set that the stream would use at this moment.
    const auto drawn = [&](ZelStreamVolo& stream) { return manager().sets().nameOf(Zel::displaySetId(stream)); };
    ZelStreamVolo stream(m_database);
    EXPECT_EQ(drawn(stream), L"Plan");
    stream.pushViewDirection({0, 1, 0});
    EXPECT_EQ(drawn(stream), L"Model");
    const XoDbOpened<ZelDbDispRepSet> section(manager().sets().idOf(L"Section_Elev"));
    // The direction pushed before still asks for Model, so the context has to win over it.
    stream.pushContext(section.get());
    EXPECT_EQ(drawn(stream), L"Section_Elev");
    // A set pushed directly wins over the context in turn, although Section_Elev is still in
    // place.
    stream.pushDisplaySet(manager().sets().idOf(L"Plan"));
    EXPECT_EQ(drawn(stream), L"Plan");
    // Taken off in the reverse order of pushing. With all three gone, the stream is back at the
    // Plan it started with.
    stream.popDisplaySet();
    stream.popContext();
    stream.popViewDirection();
    EXPECT_EQ(drawn(stream), L"Plan");
}

TEST_F(Display, StandardConfigurationIsCreatedOnDemandWithoutModifyingTheDrawing) {
    EXPECT_TRUE(manager().currentConfigurationId().isNull());
    EXPECT_FALSE(manager().configurations().exists());
    // Cleared first, so that the check below sees only what creating the configuration does to the
    // drawing.
    m_database->setModified(false);
    const auto standard = manager().currentConfiguration();
    EXPECT_EQ(manager().configurations().nameOf(standard), L"Standard");
    EXPECT_FALSE(m_database->isModified());
    EXPECT_EQ(manager().currentConfiguration(), standard);
}

TEST_F(Display, ChangesOfTheDisplaySetTakeEffectAtOnce) {
    // Called for its side effect: the set Plan is looked up by name in the next line and has to
    // exist by then.
    manager().currentConfiguration();
    const XoDbObjectId id = add(std::make_unique<Crate>()), plan = manager().sets().idOf(L"Plan");
    const auto shown = [&] { return pictureFrom({0, 0, 1}, id).size(); };
    ASSERT_EQ(shown(), 2u);
    const XoDbObjectId representation = XoDbOpened<ZelDbDispRepSet>(plan)->repIdsFor(Crate::desc()).at(0);
    // Takes the member function to call, so add and remove share one path. The set is closed again
    // when the statement ends, before the next picture is drawn.
    const auto editSet = [&](ErrorStatus (ZelDbDispRepSet::*edit)(XoDbObjectId)) {
        return (*XoDbOpened<ZelDbDispRepSet>(plan, XoDb::OpenMode::ForWrite).*edit)(representation);
    };
    const auto erase = [&](bool erasing) {
        // The option allows an erased object to be opened, without which erase(false) could not
        // bring it back.
        return XoDbOpened<ZelDbDispRep>(representation, XoDb::OpenMode::ForWrite, {.erased = true})->erase(erasing);
    };
    ChangeJournal& journal = *m_database->journal();
    journal.setRecording(true);
    // Puts the removal into a group of its own, which undo() takes back and redo() repeats below.
    journal.beginGroup(L"Remove");
    EXPECT_EQ(editSet(&ZelDbDispRepSet::remove), ErrorStatus::Ok);
    journal.endGroup();
    EXPECT_EQ(shown(), 0u);
    EXPECT_EQ(journal.undo(), ErrorStatus::Ok);
    EXPECT_EQ(shown(), 2u);
    EXPECT_EQ(journal.redo(), ErrorStatus::Ok);
    EXPECT_EQ(shown(), 0u);
    EXPECT_EQ(editSet(&ZelDbDispRepSet::add), ErrorStatus::Ok);
    EXPECT_EQ(shown(), 2u);
    EXPECT_EQ(erase(true), ErrorStatus::Ok);
    EXPECT_EQ(shown(), 0u);
    EXPECT_EQ(erase(false), ErrorStatus::Ok);
    EXPECT_EQ(shown(), 2u);
}

// Drawings of earlier releases can have such sets.
TEST_F(Display, SetsThatLostRepresentationsGetThemBackWhenTheDrawingIsOpened) {
    const XoDbObjectId id = add(std::make_unique<Crate>());
    manager().currentConfiguration();
    XoDbObjectIdArray lost;
    manager().representations().ids(lost);
    for (const XoDbObjectId representation : lost)
        XoDbOpened<XoDbObject>(representation, XoDb::OpenMode::ForWrite)->erase();
    // The new representations have the names of the erased ones but other ids. The sets still
    // refer to the old ids, so the picture that follows is empty.
    for (const auto* standard : ZelStandardRepresentation::all())
        EXPECT_EQ(manager().representations().addStandard(standard->name, standard->make()), ErrorStatus::Ok);
    EXPECT_EQ(pictureFrom({0, 0, 1}, id).size(), 0u);

    XoDbDatabase* copy = nullptr;
    ASSERT_EQ(m_database->wblock(copy), ErrorStatus::Ok);
    // Treats the copy as a drawing that has just been opened, and this is the step in which its
    // sets get their representations back.
    zelBaseDatabaseConstructed(copy);
    // The crate keeps its handle in the copy, so its id there is put together from the number of
    // the copy and that handle.
    EXPECT_EQ(pictureFrom({0, 0, 1}, XoDbObjectId(copy->number(), id.handle())).size(), 2u);
    closeDrawing(copy);
}

TEST_F(Display, ViewportsCanHaveTheirOwnConfiguration) {
    const auto standard = manager().currentConfiguration();
    XoDbObjectId other;
    auto made = std::make_unique<ZelDbDispRepConfig>();
    made->setDefaultSetId(manager().sets().idOf(L"Model"));
    ASSERT_EQ(manager().configurations().add(L"Bodies", made.get(), &other), ErrorStatus::Ok);
    made.release()->close();
    const auto viewport = XoGsViewState::current().viewportId;
    const auto crate = add(std::make_unique<Crate>());
    const XoGsPickEngine engine(m_database->modelSpaceId());
    // The point lies on the diagonal and 3 units from the nearest edge of the outline, far beyond
    // the radius of 0.5, so exactly one component is hit.
    ASSERT_EQ(engine.at({3, 3, 0}, 0.5).size(), 1u) << "the diagonal of the plan";

    ASSERT_EQ(manager().setConfiguration(viewport, other), ErrorStatus::Ok);
    EXPECT_EQ(manager().configurationOf(viewport), other);
    // The choice holds for this one viewport, and the current configuration of the drawing stays
    // as it was.
    EXPECT_EQ(manager().currentConfigurationId(), standard);
    EXPECT_TRUE(engine.at({3, 3, 0}, 0.5).empty()) << "the body has no diagonal";
    {
        // The choice of a viewport is kept in a record in its extension dictionary. While the
        // reader has that record open, the choice cannot be cleared; the reader closes it at the
        // end of this block, so the same call succeeds right after.
        XoDbObjectId record;
        const XoDbOpened<XoDbObject> owner(viewport);
        XoDbOpened<XoDbDictionary>(owner->extensionDictionaryId())->find(L"ZEL_DISP_REP_CONFIGURATION", record);
        const XoDbOpened<XoDbObject> reader(record);
        ASSERT_TRUE(reader);
        EXPECT_EQ(manager().setConfiguration(viewport, {}), ErrorStatus::OpenForReadElsewhere);
    }
    ASSERT_EQ(manager().setConfiguration(viewport, {}), ErrorStatus::Ok);
    // Without a choice of its own, the viewport follows the current configuration of the drawing.
    EXPECT_EQ(manager().configurationOf(viewport), standard);
    // An empty viewport id sets the current configuration of the drawing itself, which the
    // viewport now follows.
    ASSERT_EQ(manager().setConfiguration({}, other), ErrorStatus::Ok);
    EXPECT_EQ(manager().configurationOf(viewport), other);
    EXPECT_EQ(manager().setConfiguration({}, crate), ErrorStatus::WrongClass);
}

TEST_F(Display, ConfigurationNamesAreStoredForScalesAndReferences) {
    manager().setScaleConfiguration(L"1:100", L"Coarse");
    std::map<ZelRmCString, ZelRmCString> scales;
    manager().scaleMap(scales);
    EXPECT_EQ(scales[L"1:100"], L"Coarse");

    // The test needs a reference to some block, and paper space is one that the drawing already
    // has.
    const auto id = add(std::make_unique<XoDbBlockReference>(XoGePoint3d(), m_database->paperSpaceId()));
    const XoDbOpened<XoDbBlockReference> reference(id, XoDb::OpenMode::ForWrite);
    ASSERT_TRUE(reference);
    EXPECT_EQ(ZelDisplayManager::xrefConfiguration(*reference), L"");
    ASSERT_EQ(ZelDisplayManager::setXrefConfiguration(*reference, L"/"), ErrorStatus::Ok);
    EXPECT_EQ(ZelDisplayManager::xrefConfiguration(*reference), L"/");
}

TEST_F(Display, MarkerContextFindsComponentsOfTheCurrentView) {
    const XoDbOpened<Crate> crate(add(std::make_unique<Crate>()));
    // No view is set up in this test, and the context then works with the view from above, which
    // has the outline and the diagonal.
    const ZelMarkerContext context(*crate);
    ASSERT_EQ(context.items().size(), 2u);
    ASSERT_NE(context.itemAt(Crate::kDiagonal), nullptr);
    EXPECT_EQ(context.itemAt(Crate::kDiagonal)->name(), L"Diagonal");
    EXPECT_EQ(context.itemAt(Crate::kBody), nullptr) << "not seen from above";
}

TEST_F(Display, SubentitiesAreNumberedInDrawingOrder) {
    auto made = std::make_unique<Crate>();
    made->setLocation({100, 0, 0});
    const XoDbOpened<Crate> crate(add(std::move(made)));
    const ZelSubentityPicker parts(*crate);
    // The four edges of the outline are drawn first and get the numbers 1 to 4; the diagonal
    // follows as 5.
    ASSERT_EQ(parts.edges().size(), 5u);
    // In the crate's own coordinates this is (6, 0.5, 0), half a unit from the side at y = 0,
    // which is the first edge drawn. Limited to the marker of the diagonal, the same point gives
    // edge 5.
    const auto bottom = parts.nearestEdge({106, 0.5, 0});
    EXPECT_EQ(bottom, (XoDbSubentId{XoDbSubentId::kEdge, 1}));
    EXPECT_EQ(parts.nearestEdge({106, 0.5, 0}, Crate::kDiagonal).index, 5);
    // The edge runs from x = 100 to x = 110, and 106 is 6 units from one end and 4 from the other,
    // so the end at 110 is found.
    const auto end = parts.nearestEnd(bottom, {106, 0.5, 0});
    XoGePoint3d point;
    ASSERT_TRUE(parts.vertexPoint(end, point));
    EXPECT_TRUE(point.isEqualTo({110, 0, 0}));
    EXPECT_TRUE(parts.nearestEnd({}, point).isNull());
    // Edges are numbered from 1 and there are five, so 6 has no curve.
    EXPECT_EQ(parts.edgeCurve({XoDbSubentId::kEdge, 6}), nullptr);

    XoArray<XoDbFullSubentPath> paths;
    constexpr int kEdge = XoDbSubentId::kEdge;
    // No component has the marker 99, which is reported as an error and not as an empty list of
    // paths.
    EXPECT_EQ(crate->getSubentPathsAtGsMarker(kEdge, 99, {106, 0.5, 0}, {}, paths), ErrorStatus::KeyNotFound);
    ASSERT_EQ(crate->getSubentPathsAtGsMarker(kEdge, Crate::kOutline, {106, 0.5, 0}, {}, paths), ErrorStatus::Ok);
    EXPECT_EQ(paths, (XoArray<XoDbFullSubentPath>{{{crate->id()}, bottom}}));
}

TEST_F(Display, LocalExtentsIgnorePositionAndRotation) {
    Crate crate;
    crate.setLocation({100, 50, 0});
    // If the rotation counted, the extents along x would be about 12.5 (10 * cos 0.3 + 10 * sin
    // 0.3) and not 10.
    crate.setRotation(0.3);
    XoGePoint3d corner;
    XoGeVector3d edges[3];
    ASSERT_TRUE(crate.localExtents(corner, edges));
    EXPECT_TRUE(corner.isEqualTo({0, 0, 0}));
    EXPECT_TRUE(edges[0].isEqualTo({10, 0, 0}));
}
