/*
 * Checks which level supplies the display properties of an object, from the drawing default
 * through style and definition to the object itself, and what moving control between these levels
 * copies, removes and restores. The fixture sets up a polygon with four levels; levelsOf writes
 * their state as text, and drawnColor looks at what was actually drawn. setColorInForce marks the
 * properties in force with a colour, so later colours tell where a copy came from. Both moving
 * control and setting a colour can be taken back with U.
 */
#include "styles/display/DisplayControl.h"

#include "base/data/Access.h"
#include "base/display/DisplayManager.h"
#include "base/display/DisplayProps.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "base/session/Session.h"
#include "host/ap/Automation.h"
#include "host/gs/DrawnScene.h"
#include "tests/styles/StylesTest.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

// A polygon that has a definition above its style.
class DefinedPolygon : public ZelDbPolygon {
    XO_CLASS(DefinedPolygon)
public:
    static inline XoDbObjectId definition;
    void relations(ZelRelations& out) const override {
        ZelDbPolygon::relations(out);
        out.append(ZelRelation{definition, ZelRelationKind::Style});
    }
    void displayLevels(const ZelDbDispRep& representation, XoArray<ZelDisplayLevel>& levels) const override {
        ZelDbPolygon::displayLevels(representation, levels);
        // The base list ends with the object's own level, and the definition goes right before it:
        // 1 2 4 becomes 1 2 3 4. The base must have supplied at least one level for end() - 1 to
        // exist.
        levels.insert(levels.end() - 1,
                      ZelDisplayLevel::ofStyle(ZelDisplayLevel::kDefinition, definition, representation.id()));
    }
};
XO_CLASS_BODY_NAMED(DefinedPolygon, L"DefinedPolygon", L"ZelDbPolygon", xorxMake<DefinedPolygon>, 0, L"DEFINED",
                    nullptr)

namespace {

// Is stored in the format of the release that had no display properties.
class EarlierRepresentation : public ZelDbDispRep {
    using ZelDbDispRep::ZelDbDispRep;
    void subAppended() override {}
    // Calls the writer of ZelDbDictRecord and skips that of ZelDbDispRep, then writes version 1,
    // the served class and the view. The order is part of the file format, so it must not change.
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelDbDictRecord::fileOut(filer);
        ZelClassVersion::write(filer, 1);
        filer->writeString(servedClass());
        return filer->writeInt32(static_cast<int32_t>(view()));
    }
};

constexpr int kByLayer = XoCmColor::kByLayer;

class DisplayControl : public StylesTest {
protected:
    DisplayControl() {
        DefinedPolygon::rxInit();
        const ZelDbPolygonStyleDictionary styles(database());
        m_style = addRecord(styles, L"Glass");
        DefinedPolygon::definition = addRecord(styles, L"Above");
        m_polygon = addPolygon(std::make_unique<DefinedPolygon>());
    }

    // Uses whatever m_style holds at the time, so a test can assign another style first to get a
    // polygon that does not share Glass.
    XoDbObjectId addPolygon(std::unique_ptr<ZelDbPolygon> polygon) {
        polygon->setOutline({{0, 0}, {10, 0}, {10, 10}});
        polygon->setStyleId(m_style);
        return append(std::move(polygon));
    }
    // For example "1 2* 3 4* in force 4"; a star marks a level that has properties of its own.
    static std::string levelsOf(XoDbObjectId id) {
        XoArray<ZelUiDispRepDisplayControlledByInfo> levels;
        uint32_t inForce = 0;
        bool isChosen = false;
        if (!getDisplayControlledBy(XoDbOpened<XoDbObject>(id).get(), levels, inForce, isChosen))
            return "none";
        std::string text;
        for (const auto& level : levels)
            text += std::to_string(level.level) + (level.active ? "* " : " ");
        return text + "in force " + std::to_string(inForce) + (isChosen ? ", chosen" : "");
    }
    // Writes to the object that supplies the properties, which may be shared: with level 1 or 2 in
    // force, other polygons can change colour too. The command makes it one step for U.
    void setColorInForce(XoDbObjectId id, int color) {
        XoDbObjectId representation, properties;
        getEffectiveDisplayProps(*XoDbOpened<XoDbObject>(id), representation, properties);
        ZelDispItem::Look look;
        look.color = XoCmColor::ofIndex(color);
        command([&] { XoDbOpened<ZelDbDispProps>(properties, OpenMode::ForWrite)->setLook(1, look); });
    }
    // Reads the drawn scene rather than the database, so a change that failed to cause a redraw
    // would show up as the old colour.
    int drawnColor(XoDbObjectId id) const {
        const auto* scene = XoGsDrawnScene::of(database()->modelSpaceId(), XoGsViewState::current(database()));
        return scene->find(id)->records.at(0).traits.color.colorIndex();
    }
    ZelDisplayManager& display() const { return *zelBaseSession()->displayManager(database()); }

    XoDbObjectId m_style, m_polygon;
};

TEST_F(DisplayControl, MovingControlCopiesThePropertiesBelowAndRemovesThoseAbove) {
    // Each step starts from the state the previous one left. Going from 1 to 4 copies colour 1 to
    // the object. Going from 4 to 2 then drops the object's colour 4 and fills level 2 from level
    // 1, so colour 1 is drawn. Going from 4 to 1 while level 2 has properties stops at 2. The
    // final step finds level 4 filled and keeps its colour 4.
    const struct {
        uint32_t from, to;
        HRESULT result;
        // The text starts at the nearest level below the one in force that has properties of its
        // own, or at 1 if there is none: with 2 and 4 filled and 4 in force, it is 2* 3 4*.
        const char* levels;
        int drawn;
        int colorAfterwards;  // given to the level in force; 0 for none
    } steps[] = {
        {1, 1, S_OK, "1 2 3 4 in force 1", kByLayer, 1}, {4, 1, E_FAIL, "1 2 3 4 in force 1", 1, 0},
        {1, 4, S_OK, "1 2 3 4* in force 4", 1, 4},       {4, 2, S_OK, "1 2* 3 4 in force 2", 1, 2},
        {2, 4, S_OK, "2* 3 4* in force 4", 2, 4},        {4, 1, S_OK, "1 2* 3 4 in force 2", 2, 0},
        {2, 3, S_OK, "2* 3* 4 in force 3", 2, 3},        {3, 4, S_OK, "3* 4* in force 4", 3, 4},
        {3, 4, S_OK, "3* 4* in force 4", 4, 0},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(&step - steps);
        EXPECT_EQ(changeDisplayControlLevel(m_polygon, step.from, step.to), step.result);
        EXPECT_EQ(levelsOf(m_polygon), step.levels);
        EXPECT_EQ(drawnColor(m_polygon), step.drawn);
        if (step.colorAfterwards != 0) {
            setColorInForce(m_polygon, step.colorAfterwards);
            EXPECT_EQ(drawnColor(m_polygon), step.colorAfterwards);
        }
    }
}

TEST_F(DisplayControl, OtherUsersOfAStyleAreRedrawnAlsoAfterUndo) {
    const XoDbObjectId sibling = addPolygon(std::make_unique<ZelDbPolygon>());
    m_style = addRecord(ZelDbPolygonStyleDictionary(database()), L"Other");
    const XoDbObjectId unrelated = addPolygon(std::make_unique<ZelDbPolygon>());
    ASSERT_EQ(changeDisplayControlLevel(m_polygon, 1, 2), S_OK);
    EXPECT_EQ(drawnColor(sibling), kByLayer);
    const int redraws = XoGsDrawnScene::redrawCount(unrelated);
    setColorInForce(m_polygon, 5);
    EXPECT_EQ(drawnColor(sibling), 5);
    ASSERT_EQ(changeDisplayControlLevel(m_polygon, 2, 1), S_OK);
    EXPECT_EQ(drawnColor(sibling), kByLayer);
    // This U brings back the style's properties with the colour 5 they had; the next one undoes
    // setting that colour.
    run(L"U\n");
    EXPECT_EQ(drawnColor(sibling), 5);
    run(L"U\n");
    EXPECT_EQ(drawnColor(sibling), kByLayer);
    EXPECT_EQ(XoGsDrawnScene::redrawCount(unrelated), redraws);
}

TEST_F(DisplayControl, PropertiesThatWereErasedAreRestored) {
    ASSERT_EQ(changeDisplayControlLevel(m_polygon, 1, 4), S_OK);
    setColorInForce(m_polygon, 7);
    XoDbObjectId representation, properties;
    getEffectiveDisplayProps(*XoDbOpened<XoDbObject>(m_polygon), representation, properties);
    command([&] { XoDbOpened<XoDbObject>(properties, OpenMode::ForWrite)->erase(); });
    EXPECT_EQ(levelsOf(m_polygon), "1 2 3 4 in force 1");
    // Level 1 was given no colour, so drawing 7 afterwards shows that the erased properties were
    // brought back instead of copied from level 1.
    EXPECT_EQ(changeDisplayControlLevel(m_polygon, 1, 4), S_OK);
    EXPECT_EQ(levelsOf(m_polygon), "1 2 3 4* in force 4");
    EXPECT_EQ(drawnColor(m_polygon), 7);
}

TEST_F(DisplayControl, FailureChangesNoLevel) {
    const XoDbObjectId plain = addPolygon(std::make_unique<ZelDbPolygon>());
    ASSERT_EQ(changeDisplayControlLevel(m_polygon, 1, 4), S_OK);
    // Locked after the first change, so the levels have something to keep. Neither going down nor
    // going up may then leave a trace, such as a star at level 2.
    moveToLockedLayer(m_polygon);
    moveToLockedLayer(plain);
    EXPECT_EQ(changeDisplayControlLevel(m_polygon, 4, 2), E_FAIL);
    EXPECT_EQ(levelsOf(m_polygon), "1 2 3 4* in force 4");
    EXPECT_EQ(changeDisplayControlLevel(plain, 1, 4), E_FAIL);
    EXPECT_EQ(levelsOf(plain), "1 2 4 in force 1");
    EXPECT_EQ(changeDisplayControlLevel(XoDbObjectId(), 1, 4), E_FAIL);

    EXPECT_EQ(levelsOf(database()->modelSpaceId()), "none");  // it has no representation
    EXPECT_EQ(changeDisplayControlLevel(database()->modelSpaceId(), 1, 4), E_FAIL);
}

TEST_F(DisplayControl, DrawingOfAnEarlierReleaseGetsDefaultProperties) {
    // Leaves one plain polygon, so at(0) finds it after reopening and its levels are 1 2 4.
    XoDbOpened<XoDbObject>(m_polygon, OpenMode::ForWrite)->erase();
    addPolygon(std::make_unique<ZelDbPolygon>());
    display().currentConfiguration();
    const XoDbObjectId earlier =
        addRecord(display().representations(), L"Earlier", new EarlierRepresentation(L"ZelDbPolygon"));
    {
        // Swaps the polygon's representation in Plan for the earlier one. The inner scope closes
        // the set before the drawing is saved.
        const XoDbOpened<ZelDbDispRepSet> plan(display().sets().idOf(L"Plan"), OpenMode::ForWrite);
        plan->remove(plan->repIdsFor(ZelDbPolygon::desc()).at(0));
        plan->add(earlier);
    }
    const std::wstring path = session().home() + L"/earlier.dwg";
    ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
    session().closeDocument(document());
    ASSERT_NE(session().openDocument(path.c_str()), nullptr);

    const XoDbObjectId polygon = Zel::objectsOfClass(database(), ZelDbPolygon::desc()).at(0);
    EXPECT_EQ(changeDisplayControlLevel(polygon, 1, 4), S_OK);
    EXPECT_EQ(levelsOf(polygon), "1 2 4* in force 4");
    run(L"U\n");
    EXPECT_EQ(levelsOf(polygon), "1 2 4 in force 1");
    setColorInForce(polygon, 5);  // U has left the defaults in place
    EXPECT_EQ(drawnColor(polygon), 5);
}

TEST_F(DisplayControl, DisplayTabChoosesTheRepresentationAndKeepsItsHighlight) {
    const auto representationOf = [&] {
        XoDbObjectId id;
        getDisplayRepForObject(*XoDbOpened<XoDbObject>(m_polygon), id);
        return id;
    };
    const XoDbObjectId standard = representationOf();
    const XoDbObjectId small = addRecord(display().representations(), L"alpha", new ZelDbDispRep(L"ZelDbPolygon"));
    XoDbOpened<ZelDbDispRepSet>(display().sets().idOf(L"Plan"), OpenMode::ForWrite)->add(small);
    ZelDisplayTabRecord& record = display().addDisplayTabRecord(m_polygon);
    record = {true, small, {}, {1}};
    EXPECT_EQ(representationOf(), standard);  // capital letters sort first

    struct Wrapper final : XoComObject<IVoloBaseObject> {
        HRESULT objectId(XoDbObjectId& out) override { return out = id, S_OK; }
        HRESULT modified() override { return S_OK; }
        XoDbObjectId id;
    };
    auto* const wrapper = new Wrapper;
    const XoComPtr<IVoloBaseObject> reference(wrapper);
    wrapper->id = m_polygon;
    // The overload for automation objects fails until displayTabNotification is set, even though
    // the record is already filled.
    EXPECT_EQ(changeDisplayControlLevel(reference.get(), 1, 4), E_FAIL);
    zelBaseSession()->displayTabNotification = true;
    EXPECT_EQ(representationOf(), small);
    EXPECT_EQ(changeDisplayControlLevel(reference.get(), 1, 4), S_OK);
    // With notification on, levels are given for the selected representations, so an empty
    // selection gives none. The next checks show that the change went to small and left standard
    // at level 1.
    EXPECT_EQ(levelsOf(m_polygon), "none");
    record.selections = {standard};
    EXPECT_EQ(levelsOf(m_polygon), "1 2 3 4 in force 1, chosen");
    record.selections = {small};
    EXPECT_EQ(levelsOf(m_polygon), "1 2 3 4* in force 4, chosen");

    Zelu::setPickfirstId(m_polygon);
    // Locking under a command name is what brings the highlight back. The comparison is
    // case-sensitive, and a null name must be tolerated.
    const auto isEdgeHighlightedAfterLock = [&](const wchar_t* name) {
        xoapDocManager()->lockDocument(document(), XoApLock::Write, name);
        xoapDocManager()->unlockDocument(document());
        return XoDbOpened<XoDbEntity>(m_polygon)->isHighlighted({XoDbSubentId::kEdge, 1});
    };
    EXPECT_FALSE(isEdgeHighlightedAfterLock(L"opm_chgprop"));
    EXPECT_TRUE(isEdgeHighlightedAfterLock(L"OPM_CHGPROP"));
    XoDbOpened<ZelDbEntity>(m_polygon)->highlightParts({1}, false);
    EXPECT_FALSE(isEdgeHighlightedAfterLock(nullptr));
}

TEST_F(DisplayControl, LevelsAreNamedAfterTheirOwners) {
    const auto names = [&] {
        XoArray<ZelUiDispRepDisplayControlledByInfo> levels;
        uint32_t inForce = 0;
        bool isChosen = false;
        getDisplayControlledBy(XoDbOpened<XoDbObject>(m_polygon).get(), levels, inForce, isChosen);
        return levels.at(0).name + L"|" + levels.at(1).name + L"|" + levels.back().name;
    };
    EXPECT_EQ(names(), L"Drawing default setting|Polygon Style: Glass|This object");
    // The handler answers by writing into the request's parameters; its text then takes the place
    // of the drawing default's name.
    XoApHostDialogService::instance().add(L"ZelDisplayTabNotificationManager", [](XoApHostDialogParams* request) {
        xoCast<ZelDisplayTabNotificationManagerParams>(request)->text = L"All polygons";
        return ErrorStatus::Ok;
    });
    EXPECT_TRUE(names().starts_with(L"All polygons|"));
}

}  // namespace
