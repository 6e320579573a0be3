#include "base/app/DebugSwitches.h"
#include "base/constraints/ConstraintSupport.h"
#include "base/display/SubentityPicker.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Assoc.h"
#include "host/ed/WinMsg.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/TransientManager.h"
#include "tests/tools/ShapesTest.h"
#include "tools/constraints/ConstraintAddingContext.h"
#include "tools/constraints/ConstraintPicking.h"

namespace {

using Context = ZelConstraintAddingContext;
using Family = ZelConstraintFamily;
using Geom = ZelGeomConstraint;
using Dim = ZelDimConstraint;
using Mode = ZelConstraintPickMode;

int filterCalls = 0;

bool refuseBottomEdge(const XoDbEntity&, const XoDbSubentId& part, Context&) {
    ++filterCalls;
    return part.index != 1;
}

// The bottom edge and the right edge take turns.
bool acceptCandidate(const XoDbEntity&, const XoDbSubentId& part, Context& context) {
    return part.index == 1 + context.getCandidateIndex(2);
}

class ConstraintPicking : public ShapesTest {
protected:
    ~ConstraintPicking() override {
        context.removeSubentFilter(&refuseBottomEdge);
        context.removeSubentFilter(&acceptCandidate);
        context.removeSubentDisplayFilter(&refuseBottomEdge);
        ZelDebugSwitch::set(L"AddTempFixConstraintOnFirstSubent", false);
    }

    static const std::vector<XoGiTransientManager::Shown>& shown() { return xogiGetTransientManager()->shown(); }
    static XoDbFullSubentPath highlighted() {
        return shown().size() == 1 ? static_cast<ZelConstraintAddingEdgeSubentDisplay*>(shown()[0].drawable)->path()
                                   : XoDbFullSubentPath();
    }
    static XoDbFullSubentPath edge(XoDbObjectId id, int64_t number) { return {{id}, {XoDbSubentId::kEdge, number}}; }
    XoArray<XoDbFullSubentPath> picked() const {
        XoArray<XoDbFullSubentPath> paths;
        context.getSubentPaths(paths);
        return paths;
    }
    void moveAndCheck(const XoEdCursorPoint& to, std::function<void()> check) {
        session().feed(Token::move(to));
        session().check(std::move(check));
    }

    // A plain pick and a Tab must no longer reach the context.
    void expectDisarmed() {
        EXPECT_EQ(context.getCommandFamily(), Family::None);
        EXPECT_TRUE(ZelSubentityFilters::isEmpty());
        EXPECT_FALSE(ZelConstraintSupport::isAutoConstraining());
        session().type(L"ERASE ");
        session().feed(Token::move({50, 0}));
        session().feed(Token::tab());
        session().check([&] { EXPECT_TRUE(shown().empty()); });
        session().feed(Token::cancel());
        run();
        EXPECT_EQ(context.getCandidateIndex(100), 0);
    }

    Context& context = Context::instance();
    const XoDbObjectId first = addPolygon(kSquare), second = addPolygon(kSquare, at(200, 0));
};

}  // namespace

TEST_F(ConstraintPicking, EachCommandReportsItsFamilyTypeAndPickMode) {
    const wchar_t *const kEdges[] = {L"50,0 ", L"250,0 ", L"50,100 "}, *const kCorners[] = {L"0,0 ", L"200,0 "};
    const struct {
        const wchar_t* typed;
        int family, geometric, dimensional;
        Mode mode;
        int picks;
    } cases[] = {
        {L"gcHorizontal", 1, 1, 0, Mode::Edge, 1},
        {L"gcVertical", 1, 2, 0, Mode::Edge, 1},
        {L"gcPerpendicular", 1, 3, 0, Mode::Edge, 2},
        {L"gcTangent", 1, 4, 0, Mode::Edge, 2},
        {L"gcParallel", 1, 5, 0, Mode::Edge, 2},
        {L"gcSmooth", 1, 6, 0, Mode::Point, 2},
        {L"gcCoincident", 1, 7, 0, Mode::Point, 2},
        {L"gcCollinear", 1, 8, 0, Mode::Edge, 2},
        {L"gcConcentric", 1, 9, 0, Mode::Edge, 2},
        {L"gcSymmetric", 1, 10, 0, Mode::Edge, 3},
        {L"gcEqual", 1, 11, 0, Mode::Edge, 2},
        {L"gcFix", 1, 12, 0, Mode::Point, 1},
        {L"DCLINEAR", 2, 0, 1, Mode::Point, 2},
        {L"dcAligned", 2, 0, 2, Mode::Point, 2},
        {L"dcHorizontal", 2, 0, 3, Mode::Point, 2},
        {L"dcVertical", 2, 0, 4, Mode::Point, 2},
        {L"dcAngular", 2, 0, 5, Mode::Edge, 2},
        {L"dcRadius", 2, 0, 6, Mode::Edge, 1},
        {L"dcDiameter", 2, 0, 7, Mode::Edge, 1},
        {L"GeomConstraint PA", 1, 5, 0, Mode::Edge, 2},
        {L"DimConstraint Radius", 2, 0, 6, Mode::Edge, 1},
        {L"AutoConstrain", 3, 0, 0, Mode::None, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.typed));
        session().type(c.typed + std::wstring(L" "));
        session().check([&] {
            EXPECT_EQ(static_cast<int>(context.getCommandFamily()), c.family);
            EXPECT_EQ(static_cast<int>(context.getGeomConstraintType()), c.geometric);
            EXPECT_EQ(static_cast<int>(context.getDimConstraintType()), c.dimensional);
            EXPECT_EQ(context.getPickMode(), c.mode);
            EXPECT_EQ(ZelConstraintSupport::isAutoConstraining(), c.family == 3);
        });
        for (int i = 0; i < c.picks; ++i)
            session().type(c.mode == Mode::Point ? kCorners[i] : kEdges[i]);
        run(c.picks == 0 ? L"All\n\n" : L"");
        EXPECT_TRUE(said(c.picks == 0 ? L"Objects selected: 2." : L"Parts picked: " + std::to_wstring(c.picks)));
        expectDisarmed();
    }
}

TEST_F(ConstraintPicking, HoveringHighlightsOnePartAndPicksAreRecorded) {
    std::shared_ptr<const XoGiRecorder> picture;
    session().type(L"gcParallel ");
    moveAndCheck({40, 0}, [&] {
        ASSERT_EQ(highlighted(), edge(first, 1));
        picture = shown()[0].picture;
    });
    moveAndCheck({60, 0}, [&] { EXPECT_EQ(shown().at(0).picture, picture) << "the same edge is not drawn anew"; });
    moveAndCheck({150, 50}, [&] { EXPECT_TRUE(shown().empty()); });
    session().feed(Token::click({150, 50}));  // A miss asks again.
    session().feed(Token::click({100, 50}));
    moveAndCheck({100, 50}, [&] { EXPECT_EQ(highlighted(), edge(first, 2)) << "the next pick lights it again"; });
    run(L"200,50 ");
    EXPECT_EQ(picked(), (XoArray<XoDbFullSubentPath>{edge(first, 2), edge(second, 4)}));
    expectDisarmed();
}

TEST_F(ConstraintPicking, PointsArePickedThroughBlockReferences) {
    XoDbBlockTableRecord* block = nullptr;
    XoDbObjectId blockId;
    ASSERT_EQ(Zel::createBlock(L"B", database(), block, blockId), ErrorStatus::Ok);
    block->close();
    ASSERT_EQ(Zel::moveIntoBlock({addPolygon(kSquare)}, blockId, {}), ErrorStatus::Ok);
    const XoDbObjectId reference = append(std::make_unique<XoDbBlockReference>(XoGePoint3d(), blockId),
                                          at(0, 500) * XoGeMatrix3d::rotation(std::acos(0), XoGeVector3d::kZAxis));
    XoDbFullSubentPath hovered;
    session().type(L"UCS Origin 7,7 gcFix ");
    moveAndCheck({0, 590, 0}, [&] { hovered = highlighted(); });
    session().feed(Token::click({0, 590, 0}));
    run();
    ASSERT_EQ(picked(), XoArray<XoDbFullSubentPath>{hovered});
    ASSERT_EQ(hovered.objectIds.size(), 2u);
    EXPECT_EQ(hovered.objectIds.front(), reference);
    XoGePoint3d corner;
    EXPECT_TRUE(ZelSubentityPicker(*XoDbOpened<XoDbEntity>(hovered.entityId())).vertexPoint(hovered.subentId, corner));
    EXPECT_TRUE(corner.isEqualTo({100, 0, 0}));
}

TEST_F(ConstraintPicking, SelectionFiltersRefusePicksAndTheirAnswersAreCached) {
    context.addSubentFilter(&refuseBottomEdge);
    context.addSubentFilter(&refuseBottomEdge);
    session().type(L"gcHorizontal ");
    session().feed(Token::move({40, 0}));
    moveAndCheck({60, 0}, [&] {
        EXPECT_TRUE(shown().empty());
        EXPECT_EQ(filterCalls, 1);
    });
    run(L"50,0 50,100 ");
    EXPECT_TRUE(said(L"cannot be constrained"));
    EXPECT_EQ(picked(), XoArray<XoDbFullSubentPath>{edge(first, 3)});
}

TEST_F(ConstraintPicking, DisplayFiltersOnlyHideTheHighlight) {
    context.addSubentDisplayFilter(&refuseBottomEdge);
    session().type(L"gcHorizontal ");
    moveAndCheck({50, 100}, [&] { EXPECT_FALSE(shown().at(0).picture->records().empty()); });
    moveAndCheck({50, 0}, [&] { EXPECT_TRUE(shown().at(0).picture->records().empty()); });
    run(L"50,0 ");
    EXPECT_EQ(picked(), XoArray<XoDbFullSubentPath>{edge(first, 1)});
}

TEST_F(ConstraintPicking, TabStepsThroughTheCandidatesAtACorner) {
    context.addSubentFilter(&acceptCandidate);
    session().type(L"gcHorizontal ");
    moveAndCheck({100, 0}, [&] { EXPECT_EQ(highlighted(), edge(first, 1)); });
    for (const int candidate : {1, 0, 1}) {
        session().feed(Token::tab());
        session().check([this, candidate] {
            EXPECT_EQ(context.getCandidateIndex(2), candidate);
            EXPECT_EQ(highlighted(), edge(first, 1 + candidate));
        });
    }
    session().feed(Token::click({100, 0}));
    run();
    EXPECT_EQ(picked(), XoArray<XoDbFullSubentPath>{edge(first, 2)});
}

TEST_F(ConstraintPicking, OnlyTheSecondCoincidentKeywordStartsAutomaticConstraining) {
    session().type(L"gcCoincident Object ");
    session().check([&] {
        EXPECT_EQ(context.getPickMode(), Mode::Edge);
        EXPECT_FALSE(ZelConstraintSupport::isAutoConstraining());
    });
    session().type(L"Autoconstrain ");
    session().check([&] { EXPECT_TRUE(ZelConstraintSupport::isAutoConstraining()); });
    run(L"All\n\n");
    EXPECT_TRUE(said(L"Objects selected: 2."));
    expectDisarmed();
}

TEST_F(ConstraintPicking, TemporaryFixIsRemovedEvenIfTheCommandIsCancelled) {
    const auto fixes = [] {
        const XoDbOpened<XoDbAssoc2dConstraintGroup> group(xodbConstraintGroupId(currentSpaceId(), false));
        return group ? std::ranges::count(group->nodes(), true, &XoConstraintGroupNode::isGeometric) : 0;
    };
    const struct {
        const char* name;
        bool isSwitchedOn;
        const wchar_t* secondPick;
        int expected;
        bool cancels;
    } cases[] = {
        {"switched off", false, L"250,0 ", 0, false},
        {"the same entity", true, L"50,100 ", 0, false},
        {"finished", true, L"250,0 ", 1, false},
        {"cancelled", true, L"250,0 ", 1, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ASSERT_TRUE(ZelDebugSwitch::set(L"AddTempFixConstraintOnFirstSubent", c.isSwitchedOn));
        session().type(L"gcSymmetric 50,0 " + std::wstring(c.secondPick));
        session().check([&] { EXPECT_EQ(fixes(), c.expected); });
        session().feed(c.cancels ? Token::cancel() : Token::click({0, 50}));
        run();
        EXPECT_EQ(fixes(), 0);
        EXPECT_EQ(context.getTempConstraintCount(), 0);
    }
}

TEST_F(ConstraintPicking, OnlyShownProductEntitiesHaveConstraintBars) {
    const XoDbOpened<XoDbEntity> entity(first, kWrite);
    const auto* const bars = xoCast<xoedConstrBarVisibilityPE>(entity->queryX(xoedConstrBarVisibilityPE::desc()));
    ASSERT_TRUE(bars);
    EXPECT_TRUE(bars->isBarVisible(entity.get()));
    entity->setVisible(false);
    EXPECT_FALSE(bars->isBarVisible(entity.get()));
}
