#include "base/display/CollectingStreams.h"
#include "base/entity/EntRef.h"
#include "base/entity/Prisms.h"
#include "base/relations/ConnectionGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/entities/BlockReference.h"
#include "host/ed/script/ScriptText.h"
#include "tests/tools/ShapesTest.h"
#include "util/selection/Pickfirst.h"

namespace {

class EntRefs : public ShapesTest {
protected:
    std::wstring boxOf(XoDbObjectId id) const {
        ZelStreamExtents stream(database());
        stream.streamEntity(XoDbOpened<XoDbEntity>(id).get());
        const XoDbExtents& box = stream.extents();
        return box.isEmpty() ? L"nothing" : xoScriptPoint(box.minPoint()) + L" " + xoScriptPoint(box.maxPoint());
    }
    XoDbObjectId refer(XoDbObjectId source, const XoGeMatrix3d& place) {
        return append(std::make_unique<ZelDbEntRef>(source), place);
    }
    static XoDbObjectId sourceOf(XoDbObjectId id) { return XoDbOpened<ZelDbEntRef>(id)->entityId(); }
    static XoGeMatrix3d quarterTurn() { return XoGeMatrix3d::rotation(std::acos(0), XoGeVector3d::kZAxis); }
};

// Earlier releases showed the source along the axes of the world.
class OlderReference : public ZelDbEntRef {
public:
    using ZelDbEntRef::ZelDbEntRef;

private:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelDbAnchorableEntity::fileOut(filer);
        ZelClassVersion::write(filer, 1);
        filer->writeSoftPointerId(entityId());
        filer->writeVector3d({});  // from the start of the source to its base point
        return filer->writeInt64(0);
    }
};

}  // namespace

TEST_F(EntRefs, NewReferencesShowTheSourceAtTheDraggedPlace) {
    const XoDbObjectId line = addLine({10, 0, 0}, {30, 0, 0});
    const XoDbObjectId turned = addPolygon("0,0 40,0 40,10 0,10", at(100, 0) * quarterTurn());
    const struct {
        const char* name;
        XoDbObjectId source;
        const wchar_t *command, *answers, *box;
    } cases[] = {
        {"a line", line, L"ZelEntRefAdd ", L"20,0 20,0 20,50 \n", L"(10, 50, 0) (30, 50, 0)"},
        {"a line, turned", line, L"ZelEntRefAdd ", L"20,0 10,0 0,200 90\n", L"(0, 200, 0) (0, 220, 0)"},
        {"left over its source", turned, L"ZelEntRefAdd ", L"100,20 100,40 100,40 \n", L"(90, 0, 0) (100, 40, 0)"},
        {"by its location", turned, L"ZelEntRefPlace ", L"90,20 500,0 \n", L"(490, 0, 0) (500, 40, 0)"},
        {"in a turned UCS", line, L"UCS 3Point 0,0 0,1 -1,0 ZelEntRefAdd ", L"0,-20 0,-20 70,-20 \n",
         L"(10, 70, 0) (30, 70, 0)"},
    };
    for (const auto& c : cases) {
        run(c.command + std::wstring(c.answers));
        EXPECT_EQ(sourceOf(last()), c.source) << c.name;
        EXPECT_EQ(boxOf(last()), c.box) << c.name;
        run(L"U ");
    }
    session().type(L"UCS World ZelEntRefAdd 20,0 20,0 0,0 ");
    session().feed(Token::cancel());
    run();
    EXPECT_EQ(last(), turned);
}

TEST_F(EntRefs, FollowTheirSourceThroughChangesHidingAndReopening) {
    const XoDbObjectId line = addLine({0, 0, 0}, {10, 0, 0});
    const XoDbObjectId second = refer(refer(line, at(0, 50)), at(0, 90));
    run(L"REGENALL ");
    const ZelUpdateController* const updates = zelBaseSession()->updates(database());
    const int before = updates->followed();
    inCommand([&] { XoDbOpened<XoDbLine>(line, kWrite)->setEndPoint({25, 0, 0}); });
    EXPECT_EQ(updates->followed() - before, 2);
    EXPECT_EQ(boxOf(second), L"(0, 90, 0) (25, 90, 0)");

    runOn({second}, L"ISOLATEOBJECTS ");
    EXPECT_EQ(boxOf(line), L"nothing");
    EXPECT_EQ(boxOf(second), L"(0, 90, 0) (25, 90, 0)");
    run(L"UNISOLATEOBJECTS ");

    saveAndReopen();
    EXPECT_EQ(boxOf(last()), L"(0, 90, 0) (25, 90, 0)");
    run(L"ERASE 5,0\n\n");
    EXPECT_EQ(boxOf(last()), L"nothing");
    run(L"U ");
    EXPECT_EQ(boxOf(last()), L"(0, 90, 0) (25, 90, 0)");
    run(L"MOVE All\n\n0,0 100,0 ");
    EXPECT_EQ(boxOf(last()), L"(100, 90, 0) (125, 90, 0)");
}

TEST_F(EntRefs, OfOlderDrawingsTurnOnlyOnceWithTheirSource) {
    append(std::make_unique<OlderReference>(addLine({0, 0, 0}, {10, 0, 0})), at(0, 50));
    run(L"QSAVE C:\\older.dwg\n");
    ASSERT_EQ(session().closeDocument(document()), ErrorStatus::Ok);
    for (const wchar_t* const arrival : {L"INSERT C:\\older.dwg\n0,0 1 90 EXPLODE Last\n\n",
                                         L"XATTACH C:\\older.dwg\n0,0 ROTATE Last\n\n0,0 90 REFEDIT 0,5 \n"}) {
        session().newDocument();
        run(arrival);
        EXPECT_EQ(boxOf(last()), L"(-50, 0, 0) (-50, 10, 0)") << xoToUtf8(output());
    }
}

TEST_F(EntRefs, BasePointStaysOnTheEndOfAStretchedLine) {
    const struct {
        const char* name;
        const wchar_t *base, *stretched, *box;
    } cases[] = {
        {"start stays", L"0,0", L"STRETCH C 9,-1 11,1 \n0,0 15,5 ", L"(0, 50, 0) (25, 55, 0)"},
        {"start moves", L"0,0", L"STRETCH C -1,-1 1,1 \n0,0 -5,5 ", L"(0, 45, 0) (15, 50, 0)"},
        {"end moves", L"10,0", L"STRETCH C 9,-1 11,1 \n0,0 15,5 ", L"(-25, 45, 0) (0, 50, 0)"},
        {"end stays", L"10,0", L"STRETCH C -1,-1 1,1 \n0,0 -5,5 ", L"(-15, 50, 0) (0, 55, 0)"},
    };
    addLine({0, 0, 0}, {10, 0, 0});
    for (const auto& c : cases) {
        run(L"ZelEntRefAdd 5,0 " + std::wstring(c.base) + L" 0,50 \n");
        run(c.stretched);
        EXPECT_EQ(boxOf(last()), c.box) << c.name << xoToUtf8(output());
        run(L"U U ");
    }
}

TEST_F(EntRefs, AttachRefusesRingsAndLockedReferencesCannotBeChosen) {
    const XoDbObjectId line = addLine({0, 0, 0}, {10, 0, 0}), other = addLine({300, 300, 0}, {300, 320, 0});
    const XoDbObjectId first = refer(line, at(0, 50));
    refer(first, at(0, 90));
    for (const wchar_t* const pick : {L"5,50 ", L"5,90 "}) {
        runOn({first}, L"ZelEntRefAttach " + std::wstring(pick));
        EXPECT_TRUE(said(L"cannot show itself"));
        EXPECT_EQ(sourceOf(first), line);
    }
    run(L"ZelEntRef ATtach 5,50 300,310 Insertion 0,60 40,0 \n");
    EXPECT_EQ(sourceOf(first), other);
    EXPECT_EQ(boxOf(first), L"(40, 0, 0) (40, 20, 0)");

    run(L"ZelEntRefProps 40,10\n\n");
    XoDbObjectIdArray selected;
    Zelu::getPickfirstIds(selected);
    EXPECT_EQ(selected, XoDbObjectIdArray{first});

    output();
    run(L"LAYER LOck *\n\nZelEntRefInsertPoint 40,10 ");
    EXPECT_FALSE(said(L"New insertion point"));
}

TEST_F(EntRefs, AReferenceInsideItsOwnSourceIsDrawnOnce) {
    XoDbBlockTableRecord* block = nullptr;
    XoDbObjectId blockId;
    ASSERT_EQ(Zel::createBlock(L"B", database(), block, blockId), ErrorStatus::Ok);
    block->close();
    ASSERT_EQ(Zel::moveIntoBlock({addLine({0, 0, 0}, {10, 0, 0})}, blockId, {}), ErrorStatus::Ok);
    const XoDbObjectId insert = append(std::make_unique<XoDbBlockReference>(XoGePoint3d(), blockId));
    ASSERT_EQ(Zel::moveIntoBlock({refer(insert, at(0, 5))}, blockId, {}), ErrorStatus::Ok);
    XoDbExtents box;
    EXPECT_EQ(XoDbOpened<XoDbEntity>(insert)->getGeomExtents(box), ErrorStatus::Ok);
    EXPECT_LE(box.maxPoint().y, 5);
}

TEST_F(EntRefs, TheConnectionGraphJoinsWallsWhoseEndsMeet) {
    run(L"ZelRebuildConnectionGraph ");
    EXPECT_EQ(ZelConnectionGraph::of(database()), nullptr);
    const auto addWall = [&](const XoGePoint3d& start, const XoGePoint3d& end) {
        auto wall = std::make_unique<ZelDbWall>();
        wall->setAxis(start, end);
        return append(std::move(wall), at(1e7, 0));
    };
    const XoDbObjectId south = addWall({0, 0, 0}, {100, 0, 0}), east = addWall({130, 70, 0}, {100, 0, 0});
    const XoDbObjectId upstairs = addWall({100, 0, 96}, {200, 0, 96});

    ZelConnectionGraph* const graph = ZelConnectionGraph::of(database());
    ASSERT_TRUE(graph);
    run(L"ZelRebuildConnectionGraph ZelRebuildConnectionGraph ");
    EXPECT_EQ(graph->connectedTo(south), XoDbObjectIdArray{east});
    EXPECT_TRUE(graph->connectedTo(upstairs).isEmpty());
    EXPECT_EQ(graph->rebuildCount(), 2);

    runOn({east}, L"MOVE 0,0 0,1 ");
    EXPECT_TRUE(graph->connectedTo(south).isEmpty());
    run(L"U ");
    EXPECT_EQ(graph->connectedTo(east), XoDbObjectIdArray{south});
}
