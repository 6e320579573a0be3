/*
 * Checks what entities must have in common, and then details of single classes. The general tests
 * run over `samples()`, which returns entities of many classes, and compare them by `stateOf()`,
 * their filed bytes and picture, or by `pictureBox()`, the extents of what they draw. Entities are
 * compared before and after copying, filing, undo, cloning, transforming and moving grips. The
 * sample block reference needs a block that exists in a drawing, so each test makes the drawing
 * first. Where the picture counts, the block also gets a line, as it would show nothing of its
 * own.
 */
#include <numbers>

#include "Entities.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Leader.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Outlines.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockWalk.h"
#include "host/gi/DrawRecorder.h"

namespace {

constexpr double kPi = std::numbers::pi;
// A single character is 20 / 3 wide, as the test of MText shows, so the other one adds 8.
constexpr double kWidth = 8 + 20.0 / 3;  // width of a text of two characters and height 10

// Lets an entity be created and changed within one expression. The lambdas in `samples()` have a
// unary plus, which turns them into function pointers: the parameter `set` is matched as such a
// pointer, and a lambda itself wouldn't match. They therefore can't capture anything.
template <class T, class... Args>
T* with(T* entity, void (*set)(T&)) {
    set(*entity);
    return entity;
}

// Returns an entity of each class, with values that differ from the defaults.
std::vector<std::unique_ptr<XoDbEntity>> samples(XoDbObjectId block) {
    // Raw pointers, because the elements of a braced list are const and a `unique_ptr` couldn't be
    // moved out of it. They get their owners at the end of the function.
    std::vector<XoDbEntity*> all = {
        with(
            new XoDbLine({1, 2, 3}, {4, 5, 6}),
            +[](XoDbLine& e) {
                e.setThickness(2), e.setNormal({0, 1, 0});
            }),
        with(
            new XoDbRay,
            +[](XoDbRay& e) {
                e.setBasePoint({1, 2, 3}), e.setUnitDir({0, 2, 0});
            }),
        with(
            new XoDbXline,
            +[](XoDbXline& e) {
                e.setBasePoint({1, 2, 3}), e.setUnitDir({0, 2, 0});
            }),
        with(
            new XoDbPoint({1, 2, 3}),
            +[](XoDbPoint& e) {
                e.setNormal({0, 1, 0});
            }),
        with(
            new XoDbCircle({1, 2, 3}, {0, 1, 0}, 4), +[](XoDbCircle& e) { e.setThickness(2); }),
        new XoDbArc({1, 2, 3}, {0, 1, 0}, 4, 1, 2),
        with(
            polyline("0,0 4,0,1 4,2 0,2 c").release(),
            +[](XoDbPolyline& e) {
                // Vertex 1 begins the half circle, so the changing width is on a curved segment.
                e.setWidthsAt(1, 1, 2), e.setNormal({0, 1, 0}), e.setElevation(5);
            }),
        new XoDb3dPolyline({{0, 0, 0}, {1, 0, 2}, {1, 3, 2}}, true),
        with(
            new XoDb2dPolyline,
            +[](XoDb2dPolyline& e) {
                e.appendVertex(new XoDbPolylineVertex({0, 0, 0}, 1));
                e.appendVertex(new XoDbPolylineVertex({4, 0, 0}, 0, 1, 2));
                e.setElevation(3);
            }),
        new XoDbEllipse({1, 2, 3}, {0, 1, 0}, {4, 0, 0}, 0.5, 1, 2),
        new XoDbSpline({{0, 0, 0}, {2, 1, 0}, {3, 5, 1}}, true),
        with(
            new XoDbText({1, 2, 3}, L"Tür", {}, 3, 1),
            +[](XoDbText& e) {
                e.setHorizontalMode(XoDbText::kRight), e.setAlignmentPoint({9, 9, 9}), e.setOblique(0.2),
                    e.setMirroredInX(true);
            }),
        with(
            new XoDbMText,
            +[](XoDbMText& e) { e.setContents(L"one\\Ptwo"), e.setWidth(7), e.setAttachment(5), e.setRotation(1); }),
        with(
            new XoDbAttributeDefinition({1, 2, 3}, L"a", L"tag", L"prompt"),
            +[](XoDbAttributeDefinition& e) { e.setConstant(true), e.setMultiLine(true), e.setMultiLineWidth(3); }),
        with(
            new XoDbBlockReference({1, 2, 3}, block),
            +[](XoDbBlockReference& e) {
                // The negative factor mirrors the block, and the rotation comes on top of it.
                e.setScaleFactors({2, -1, 1}), e.setRotation(1);
                e.appendAttribute(new XoDbAttribute({7, 7, 7}, L"value"));
            }),
        with(
            new XoDbLeader,
            +[](XoDbLeader& e) {
                e.appendVertex({0, 0, 0}), e.appendVertex({4, 4, 0}), e.appendVertex({9, 4, 0}), e.setToSplineLeader(),
                    e.setDimscale(2);
            }),
        with(
            new XoDbAlignedDimension,
            +[](XoDbAlignedDimension& e) {
                e.setXLine2Point({3, 4, 0}), e.setDimLinePoint({0, 9, 0}), e.setDimse1(true), e.setDimdec(1);
            }),
        with(
            new XoDbRotatedDimension,
            +[](XoDbRotatedDimension& e) {
                e.setXLine2Point({3, 4, 0}), e.setDimLinePoint({0, 9, 0}), e.setRotation(1),
                    e.setTextPosition({5, 5, 0});
            }),
        with(
            new XoDb3PointAngularDimension,
            +[](XoDb3PointAngularDimension& e) {
                // The `<>` stands for the measured value, with the custom text after it.
                e.setXLine1Point({3, 0, 0}), e.setXLine2Point({0, 3, 0}), e.setArcPoint({4, 4, 0}),
                    e.setDimensionText(L"<> ca.");
            }),
        with(
            new XoDb2LineAngularDimension,
            +[](XoDb2LineAngularDimension& e) {
                e.setLines({1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {0, 2, 0}), e.setArcPoint({4, 4, 0});
            }),
        with(
            new XoDbRadialDimension,
            +[](XoDbRadialDimension& e) {
                e.setChordPoint({3, 4, 0}), e.setLeaderLength(2);
            }),
        with(
            new XoDbDiametricDimension,
            +[](XoDbDiametricDimension& e) {
                e.setChordPoint({3, 4, 0});
            }),
        with(
            new XoDbFace({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 1}), +[](XoDbFace& e) { e.setEdgeVisible(2, false); }),
        with(
            new XoDbSolid({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}), +[](XoDbSolid& e) { e.setThickness(2); }),
        with(
            new XoDbHatch,
            +[](XoDbHatch& e) {
                // Two vertices with the bulge 1 make two half circles, together a full circle of
                // radius 2 about (2, 0).
                e.appendLoop({{{{0, 0}, 1}, {{4, 0}, 1}}, {}});
                e.setPattern(XoDbHatch::kUserDefined, L""), e.setPatternSpace(0.5), e.setPatternDouble(true);
                e.setPatternAngle(0.3), e.setPatternOrigin({1, 2}), e.setElevation(3), e.setNormal({0, 1, 0});
            }),
        new XoDbTrace({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}),
        with(
            new XoDb3dSolid,
            +[](XoDb3dSolid& e) {
                XoGePolyhedron body;
                // A tetrahedron. The vertices of each face are ordered so that its normal points
                // outwards: 0, 2, 1 is the bottom, seen from below.
                body.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
                for (const XoGePolyhedron::Loop& loop :
                     {XoGePolyhedron::Loop{0, 2, 1}, {0, 1, 3}, {1, 2, 3}, {0, 3, 2}})
                    body.faces.push_back({{loop}, 7, -1});
                e.setBody(body);
            }),
        with(
            new XoDbTableEntity,
            +[](XoDbTableEntity& e) {
                // Gives the table a triangular outline and one text to draw, since its picture is
                // set directly here.
                e.setPicture({{{{0, 0, 0}, {1, 0, 0}, {1, 2, 0}}, true, false}},
                             {{{3, 3, 0}, {0, 0, 1}, {1, 0, 0}, 2, 1, 0, L"cell"}});
            }),
    };
    std::vector<std::unique_ptr<XoDbEntity>> owned(all.begin(), all.end());
    // These properties are common to the entities. Setting them here means that losing one shows
    // up in the state of each class.
    for (const auto& entity : owned)
        entity->setColorIndex(3), entity->setLinetypeScale(2), entity->setLineweight(30);
    return owned;
}

// Returns the filed state without the ids, and a description of what the entity draws.
std::string stateOf(const XoDbEntity& entity) {
    // The result can be compared as a string: it begins with the filed bytes and goes on with one
    // line for each drawn record, with its kind, colour and extents.
    XoDbObjectImage image;
    XoDbImageWriter writer(image, XoDbDwgFiler::kFileFiler);
    EXPECT_EQ(entity.dwgOut(&writer), ErrorStatus::Ok);
    XoGiRecorder recorder(entity.database());
    // Drawing needs a non-const entity, while the callers may have it open for reading.
    recorder.draw(const_cast<XoDbEntity*>(&entity));
    std::ostringstream picture;
    for (const XoGiRecord& record : recorder.records()) {
        picture << static_cast<int>(record.kind) << ' ' << record.traits.color.colorIndex();
        XoDbExtents box;
        record.addTo(box);
        picture << ' ' << box.minPoint() << ' ' << box.maxPoint() << '\n';
    }
    // An entity that draws nothing would make the comparison of pictures meaningless.
    EXPECT_FALSE(picture.str().empty());
    return image.bytes + picture.str();
}

// Returns the extents of what the entity draws. Texts are measured by their strokes.
XoDbExtents pictureBox(XoDbEntity& entity, const XoGeMatrix3d& matrix = {}) {
    XoGiRecorder recorder(entity.database());
    // The recorder applies the matrix to what is drawn and leaves the entity alone. That gives the
    // tests an expected picture that doesn't depend on the entity's own `transformBy`.
    recorder.pushModelTransform(matrix);
    recorder.draw(&entity);
    XoDbExtents box;
    for (const XoGiRecord& record : recorder.records()) {
        if (record.kind == XoGiRecordKind::Text)
            for (const XoGePoint3d& point : record.points)
                box.addPoint(point);
        else
            record.addTo(box);
    }
    return box;
}

// Draws the transformed copy, and the original through the same matrix. Both pictures must have
// the same extents.
TEST(Entities, PictureIsTransformedWithTheEntity) {
    XoDbDatabase drawing;
    const XoDbObjectId block = makeBlock(drawing, L"B", {1, 0, 0});
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(5, 5, 0)), block);
    const struct {
        const char* name;
        XoGeMatrix3d matrix;
        bool isEven;
    } moves[] = {
        {"turned and larger", XoGeMatrix3d::scaling(3, {4, 0, 1}) * XoGeMatrix3d::rotation(1, {1, 2, 3}), true},
        {"mirrored", XoGeMatrix3d::mirroring({2, 0, 0}, {1, 0.3, 0}), true},
        {"mirrored askew", XoGeMatrix3d::mirroring({2, 0, 1}, {1, 2, 3}), true},
        {"uneven", XoGeMatrix3d::scaling(XoGeScale3d(2, 1, 3)), false},
    };
    for (const auto& entity : samples(block)) {
        if (xoCast<XoDbMText>(entity.get()) || xoCast<XoDbLeader>(entity.get()) || xoCast<XoDbDimension>(entity.get()))
            continue;  // when mirrored, texts stay readable, and arrows keep their size
        // Attribute definitions are texts as well, as they derive from `XoDbText`. Texts and
        // tables are the samples that also go through the uneven scaling.
        const bool isText = xoCast<XoDbText>(entity.get()) || xoCast<XoDbTableEntity>(entity.get());
        for (const auto& move : moves) {
            if (!move.isEven && !isText)
                continue;  // widths and patterns can't be scaled unevenly
            SCOPED_TRACE(xoToUtf8(entity->isA()->name()) + ", " + move.name);
            XoDbEntity* copy = nullptr;
            ASSERT_EQ(entity->transformedCopy(move.matrix, copy), ErrorStatus::Ok);
            const std::unique_ptr<XoDbEntity> owned(copy);
            const XoDbExtents box = pictureBox(*copy), expected = pictureBox(*entity, move.matrix);
            EXPECT_TRUE(isNear(box.minPoint(), expected.minPoint(), 1e-6)) << box.minPoint();
            EXPECT_TRUE(isNear(box.maxPoint(), expected.maxPoint(), 1e-6)) << box.maxPoint();
        }
    }
}

// Places the samples and notes the state of each. The state must be the same after the entities
// were moved and the move undone, and again after the drawing was written and read.
TEST(Entities, FilesCopiesAndUndoPreserveEachClass) {
    // The second drawing starts without default contents, as its objects are to come from the
    // file.
    XoDbDatabase drawing, reopened({.defaultContents = false});
    const XoDbObjectId block = makeBlock(drawing, L"B", {1, 0, 0});
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(5, 5, 0)), block);
    XoDbObjectIdArray ids;
    std::vector<std::string> states;
    // Placing and moving are separate groups, because undo takes back the last group. In a single
    // group, it would remove the entities as well.
    drawing.journal()->beginGroup(L"G");
    for (auto& entity : samples(block)) {
        SCOPED_TRACE(xoToUtf8(entity->isA()->name()));
        ids.append(place(drawing, std::move(entity)));
        const XoDbOpened<XoDbEntity> placed(ids.back());
        // Noted after placing and before the move. This is what the later states are compared
        // with.
        states.push_back(stateOf(*placed));
        const std::unique_ptr<XoDbEntity> copy(static_cast<XoDbEntity*>(placed->clone()));
        ASSERT_TRUE(copy);
        XoDbExtents box, copiedBox;
        // The two statuses are compared with each other and not with Ok. An entity without extents
        // passes if its copy says the same.
        EXPECT_EQ(placed->getGeomExtents(box), copy->getGeomExtents(copiedBox));
        EXPECT_TRUE(isNear(box.minPoint(), copiedBox.minPoint()) && isNear(box.maxPoint(), copiedBox.maxPoint()));
    }
    drawing.journal()->endGroup();

    drawing.journal()->beginGroup(L"Move");
    for (const XoDbObjectId id : ids)
        EXPECT_EQ(XoDbOpened<XoDbEntity>(id, OpenMode::ForWrite)
                      ->transformBy(XoGeMatrix3d::rotation(1, {1, 1, 1}, {5, 0, 0})),
                  ErrorStatus::Ok);
    drawing.journal()->endGroup();
    // Takes back the rotation of all entities, but not their creation.
    EXPECT_EQ(drawing.journal()->undo(), ErrorStatus::Ok);

    std::string bytes;
    ASSERT_EQ(xodbWriteDrawing(drawing, XoDb::kCurrentVersion, bytes), ErrorStatus::Ok);
    ASSERT_EQ(xodbReadDrawing(reopened, std::make_shared<const std::string>(bytes)), ErrorStatus::Ok);
    for (int i = 0; i < ids.length(); ++i) {
        SCOPED_TRACE(xoToUtf8(ids[i].runtimeClass()->name()));
        EXPECT_EQ(stateOf(*XoDbOpened<XoDbEntity>(ids[i])), states[i]) << "after undo";
        // An id belongs to one drawing. The handle is filed with the object, so it finds the
        // counterpart in the other drawing.
        const XoDbOpened<XoDbEntity> read(reopened.idOfHandle(ids[i].handle()));
        ASSERT_TRUE(read);
        EXPECT_EQ(stateOf(*read), states[i]);
    }
    // The openers in the loops are out of scope here, so an object that is still open was left
    // open by one of the operations.
    EXPECT_TRUE(drawing.openObjects().empty());
}

// Clones within the same drawing, from model space to model space, so originals and copies can be
// compared side by side. The picture of a copy includes its vertices or attributes: one that
// wasn't moved by (10, 20, 0) changes the extents.
TEST(Entities, CloningTransformsVerticesAndAttributesToo) {
    XoDbDatabase drawing;
    const XoDbObjectId block = makeBlock(drawing, L"B");
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(5, 5, 0)), block);
    XoDbCloneRequest request;
    // Source and target are the same drawing.
    request.source = request.target = &drawing;
    request.owner = drawing.modelSpaceId();
    request.transform = XoGeMatrix3d::translation({10, 20, 0});
    for (auto& entity : samples(block))
        request.ids.append(place(drawing, std::move(entity)));
    XoDbIdMapping copies;
    ASSERT_EQ(xodbClone(request, copies), ErrorStatus::Ok);
    for (const XoDbObjectId id : request.ids) {
        // The temporary opener lasts until the end of the statement, so the entity stays open
        // while it is drawn.
        const XoDbExtents box = pictureBox(*XoDbOpened<XoDbEntity>(copies.valueOf(id)));
        const XoDbExtents expected = pictureBox(*XoDbOpened<XoDbEntity>(id), request.transform);
        EXPECT_TRUE(isNear(box.minPoint(), expected.minPoint(), 1e-6) &&
                    isNear(box.maxPoint(), expected.maxPoint(), 1e-6))
            << xoToUtf8(id.runtimeClass()->name());
    }
}

// Moving each grip by the same offset must be the same as moving the entity, without distorting
// it.
TEST(Entities, MovingAllGripsMovesTheEntity) {
    XoDbDatabase drawing;
    const XoDbObjectId block = makeBlock(drawing, L"B");
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(5, 5, 0)), block);
    const XoGeVector3d offset(10, 20, 0);
    for (const auto& entity : samples(block)) {
        SCOPED_TRACE(xoToUtf8(entity->isA()->name()));
        XoArray<XoGePoint3d> grips;
        XoArray<int> all;
        XoDbExtents before, after;
        ASSERT_EQ(entity->gripPoints(grips), ErrorStatus::Ok);
        for (int i = 0; i < grips.length(); ++i)
            all.append(i);
        // Taken before the grips are moved, as the entity is changed in place.
        entity->getGeomExtents(before);
        EXPECT_EQ(entity->moveGripPoints(all, offset), ErrorStatus::Ok);
        entity->getGeomExtents(after);
        EXPECT_TRUE(isNear(before.minPoint() + offset, after.minPoint(), 1e-6) &&
                    isNear(before.maxPoint() + offset, after.maxPoint(), 1e-6))
            << after.minPoint();
    }
}

// The frame collects the motions that an entity has made. A copy keeps it, and another entity can
// take it over with `setFrame`.
TEST(Entities, FrameMakesAllMotionsAndStaysWhenItIsHandedOn) {
    XoDbDatabase drawing;
    const XoGeMatrix3d motions[] = {XoGeMatrix3d::rotation(2, {1, 2, 3}, {4, 5, 6}),
                                    XoGeMatrix3d::mirroring({1, 0, 0}, {1, 1, 0}), XoGeMatrix3d::scaling(3, {1, 2, 3}),
                                    XoGeMatrix3d::translation({7, 8, 9})};
    for (const auto& entity : samples(makeBlock(drawing, L"B"))) {
        SCOPED_TRACE(xoToUtf8(entity->isA()->name()));
        XoGeMatrix3d expected = entity->frame();
        // Motions are applied one after the other, so each is multiplied from the left. One that
        // the entity refuses must leave the frame unchanged, and so it isn't added to the expected
        // one.
        for (const XoGeMatrix3d& motion : motions)
            if (entity->transformBy(motion) == ErrorStatus::Ok)
                expected.preMultBy(motion);
        EXPECT_TRUE(entity->frame().isEqualTo(expected, {1e-8, 1e-8}));
        const std::unique_ptr<XoDbEntity> copy(xoCast<XoDbEntity>(entity->clone()));
        EXPECT_TRUE(copy && copy->frame().isEqualTo(expected, {1e-8, 1e-8}));
        // The line lies elsewhere and has its own frame. The one it is given must replace that,
        // not be combined with it.
        XoDbLine heir({9, 9, 9}, {8, 7, 6});
        EXPECT_EQ(heir.setFrame(expected), ErrorStatus::Ok);
        EXPECT_TRUE(heir.frame().isEqualTo(expected, {1e-8, 1e-8}));
    }
}

// What follows an entity must not move when this is only stretched.
TEST(Entities, FrameOnlyMovesIfAllGripsDo) {
    XoDbDatabase drawing;
    const XoDbObjectId block = makeBlock(drawing, L"B");
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(5, 5, 0)), block);
    const XoGeVector3d offset(1, 2, 0);
    for (const auto& entity : samples(block)) {
        XoArray<XoGePoint3d> before;
        ASSERT_EQ(entity->gripPoints(before), ErrorStatus::Ok);
        for (int grip = 0; grip < before.length(); ++grip) {
            SCOPED_TRACE(xoToUtf8(entity->isA()->name()) + std::to_string(grip));
            // A new copy for each grip, so that each drag starts from the original shape.
            const std::unique_ptr<XoDbEntity> dragged(xoCast<XoDbEntity>(entity->clone()));
            XoArray<XoGePoint3d> after;
            // Some grips can't be moved by themselves, and then there is nothing to compare.
            if (dragged->moveGripPoints({grip}, offset) != ErrorStatus::Ok)
                continue;
            ASSERT_EQ(dragged->gripPoints(after), ErrorStatus::Ok);
            // The drag counts as a move of the whole entity if each grip has gone along by the
            // full offset. If one stays behind, the entity was stretched and the old frame is
            // expected.
            bool isMoved = true;
            for (size_t i = 0; i < before.size(); ++i)
                isMoved = isMoved && isNear(after[i], before[i] + offset, 1e-9);
            const XoGeMatrix3d expected =
                isMoved ? XoGeMatrix3d::translation(offset) * entity->frame() : entity->frame();
            EXPECT_TRUE(dragged->frame().isEqualTo(expected, {1e-8, 1e-8}));
        }
    }
}

// Drags one grip and compares the geometry, while the tests above look at the whole entity.
TEST(Grips, MovingOneGripChangesTheShape) {
    XoDbLine line({0, 0, 0}, {4, 0, 0});
    line.moveGripPoints({1}, {0, 3, 0});
    EXPECT_TRUE(isNear(line.endPoint(), {4, 3, 0}) && isNear(line.startPoint(), {0, 0, 0}));
    XoDbCircle circle({0, 0, 0}, {0, 0, 1}, 2);
    // The grip is at (2, 0, 0). Dragged to (5, 0, 0), it sets the radius to its new distance from
    // the centre, which stays in place.
    circle.moveGripPoints({1}, {3, 0, 0});
    EXPECT_NEAR(circle.radius(), 5, 1e-12);
    XoDbArc arc({0, 0, 0}, {0, 0, 1}, 1, 0, kPi);
    // The middle goes from (0, 1, 0) to (0, -1, 0), while the ends stay. The normal is kept, so
    // the arc has to run counterclockwise through its new middle: it now starts at (-1, 0, 0),
    // which is the angle pi.
    arc.moveGripPoints({2}, {0, -2, 0});  // drags the middle to the other side
    EXPECT_TRUE(isNear(arc.center(), {0, 0, 0}) && arc.normal().isEqualTo({0, 0, 1}));
    EXPECT_NEAR(arc.startAngle(), kPi, 1e-9);
}

// Has a drawing with an empty block whose origin isn't zero, so a test fails if the origin is
// forgotten.
class BlockReferenceTest : public testing::Test {
protected:
    BlockReferenceTest() : block(makeBlock(drawing, L"B", {1, 0, 0})) {}
    // Must be declared before `block`: members are initialized in this order, and the block is
    // made in the drawing.
    XoDbDatabase drawing;
    XoDbObjectId block;
};

// Exploding must give entities in the place and size in which the reference shows them. An uneven
// scale turns the circle into an ellipse.
TEST_F(BlockReferenceTest, ExplodeReturnsWhatTheReferenceShows) {
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(1, 0, 0), XoGePoint3d(3, 0, 0)), block);
    place(drawing, std::make_unique<XoDbCircle>(XoGePoint3d(1, 0, 0), XoGeVector3d(0, 0, 1), 1), block);
    place(drawing, polyline("1,0 2,0,1 2,2"), block);
    const struct {
        const char* name;
        XoGeScale3d scale;
        const wchar_t* circleBecomes;
    } cases[] = {{"even", {2, 2, 2}, L"XoDbCircle"},
                 {"mirrored", {-2, 2, 2}, L"XoDbCircle"},
                 {"uneven", {2, 3, 1}, L"XoDbEllipse"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        XoDbBlockReference reference({10, 10, 0}, block);
        reference.setRotation(kPi / 2);
        reference.setScaleFactors(c.scale);
        Pieces pieces;
        ASSERT_EQ(reference.explode(pieces), ErrorStatus::Ok);
        ASSERT_EQ(pieces.length(), 3);
        // The line starts at the block's origin, which lands on the position of the reference.
        EXPECT_TRUE(isNear(pieces.at<XoDbLine>(0)->startPoint(), {10, 10, 0}));
        // The line is 2 long and runs along X in the block. Scaled by `sx` and turned by 90
        // degrees, it runs along Y: to (10, 14) with the factor 2, and to (10, 6) with -2.
        EXPECT_TRUE(isNear(pieces.at<XoDbLine>(0)->endPoint(), {10, 10 + 2 * c.scale.sx, 0}))
            << pieces.at<XoDbLine>(0)->endPoint();
        EXPECT_STREQ(pieces[1]->isA()->name(), c.circleBecomes);
        XoDbExtents shown, exploded;
        reference.getGeomExtents(shown);
        for (XoDbEntity* piece : pieces) {
            XoDbExtents box;
            piece->getGeomExtents(box);
            exploded.addExt(box);
        }
        // The tolerance is this wide because a bulge that is scaled unevenly becomes a series of
        // chords.
        EXPECT_TRUE(isNear(shown.minPoint(), exploded.minPoint(), 5e-3) &&
                    isNear(shown.maxPoint(), exploded.maxPoint(), 5e-3))
            << shown.minPoint() << " " << exploded.minPoint();
    }
}

TEST_F(BlockReferenceTest, ContentsAreDrawnAndExplodedInDrawOrder) {
    XoDbObjectIdArray lines;
    for (const double x : {0.0, 1.0, 2.0})
        lines.append(place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(x, 0, 0), XoGePoint3d(x, 9, 0)), block));
    {
        // The scope closes the block record before the block is exploded and drawn.
        const XoDbOpened<XoDbBlockTableRecord> opened(block, OpenMode::ForWrite);
        XoDbSortentsTable* order = nullptr;
        ASSERT_EQ(opened->openDrawOrder(order, OpenMode::ForWrite, true), ErrorStatus::Ok);
        EXPECT_EQ(order->setOrder({lines[2], lines[0], lines[1]}), ErrorStatus::Ok);
        EXPECT_EQ(order->moveToTop({lines[0]}), ErrorStatus::Ok);
        order->close();
    }
    // The position equals the block's origin, so the lines keep their X values and can be
    // recognized by them.
    XoDbBlockReference reference({1, 0, 0}, block);
    Pieces pieces;
    ASSERT_EQ(reference.explode(pieces), ErrorStatus::Ok);
    XoGiRecorder recorder(&drawing);
    recorder.draw(&reference);
    ASSERT_TRUE(pieces.length() == 3 && recorder.records().size() == 3);
    for (const int i : {0, 1, 2}) {
        const double expected[] = {2, 1, 0};
        EXPECT_NEAR(pieces.at<XoDbLine>(i)->startPoint().x, expected[i], 1e-9);
        EXPECT_NEAR(recorder.records()[i].points[0].x, expected[i], 1e-9);
    }
}

// The line is in a block inside two others, each rotated in the next one. The references can't be skewed, so they have
// to be exploded.
TEST_F(BlockReferenceTest, ExplodeSplitsReferencesThatWouldBeSkewed) {
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(1, 0, 0), XoGePoint3d(3, 0, 0)), block);
    XoDbObjectId inner = block;
    // Each round puts a turned reference to the previous block into a new one. The reference has
    // to be created before `inner` is replaced by the new block.
    for (const wchar_t* name : {L"Middle", L"Outer"}) {
        auto turned = std::make_unique<XoDbBlockReference>(XoGePoint3d(0, 0, 0), inner);
        turned->setRotation(kPi / 8);
        inner = makeBlock(drawing, name);
        place(drawing, std::move(turned), inner);
    }
    XoDbBlockReference reference({0, 0, 0}, inner);
    reference.setScaleFactors({1, 3, 1});
    Pieces pieces;
    ASSERT_EQ(reference.explode(pieces), ErrorStatus::Ok);
    ASSERT_TRUE(pieces.length() == 1 && pieces.at<XoDbLine>(0));
    // The two turns add up to 45 degrees, so the end of the line of length 2 is at (√2, √2). The
    // outer scale then multiplies Y by 3.
    EXPECT_TRUE(isNear(pieces.at<XoDbLine>(0)->endPoint(), {std::sqrt(2), 3 * std::sqrt(2), 0}));
}

// The transforms accumulate: each round starts from the reference that the previous one left.
TEST_F(BlockReferenceTest, TransformByTransformsThePicture) {
    XoDbBlockReference reference({10, 10, 0}, block);
    reference.setScaleFactors({2, 3, 1});
    reference.setRotation(0.3);
    for (const XoGeMatrix3d& matrix :
         {XoGeMatrix3d::mirroring({0, 0, 0}, {1, 2, 0}), XoGeMatrix3d::rotation(1, {1, 2, 3}, {7, 0, 0}),
          XoGeMatrix3d::scaling(2, {1, 1, 1})}) {
        const XoGeMatrix3d expected = matrix * reference.blockTransform();
        ASSERT_EQ(reference.transformBy(matrix), ErrorStatus::Ok);
        EXPECT_TRUE(reference.blockTransform().isEqualTo(expected, {1e-9, 1e-9}));
    }
    // The reference is rotated, so an uneven scale along the world axes would skew it. A reference
    // can't express that, and the caller has to use other entities.
    EXPECT_EQ(reference.transformBy(XoGeMatrix3d::scaling(XoGeScale3d(1, 2, 1))), ErrorStatus::NeedsOtherClass);
}

// Checks how an attribute is made from its definition, when it is drawn, and that it follows its
// reference.
TEST_F(BlockReferenceTest, DrawingSettingDeterminesVisibleAttributes) {
    auto definition = std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(2, 0, 0), L"default", L"door", L"Which?");
    definition->setInvisible(true);
    auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(10, 0, 0), block);
    auto* attribute = new XoDbAttribute;
    attribute->setAttributeFromBlock(definition.get(), reference->blockTransform());
    EXPECT_EQ(attribute->tag(), L"DOOR");
    // The definition is 1 to the right of the block's origin, and the reference is at x = 10,
    // hence 11.
    EXPECT_TRUE(isNear(attribute->position(), {11, 0, 0}));
    reference->appendAttribute(attribute);
    // The definition moves into the block only now, since it was still needed to set up the
    // attribute.
    place(drawing, std::move(definition), block);
    const XoDbObjectId id = place(drawing, std::move(reference));
    // Mode 0 shows no attributes, mode 1 those that aren't invisible, and mode 2 all of them. The
    // attribute is invisible, so it appears in mode 2 alone. The count of 1 also proves that the
    // definition in the block isn't drawn along with it.
    for (const auto& [mode, count] : {std::pair(0, 0), {1, 0}, {2, 1}}) {
        drawing.header().set(XoDbSetting::AttributeMode, mode);
        XoGiRecorder recorder(&drawing);
        const XoDbOpened<XoDbBlockReference> shown(id);
        recorder.draw(shown.get());
        EXPECT_EQ(static_cast<int>(recorder.records().size()), count) << mode;
    }
    // In the drawing, the attribute is a separate object, followed by a sequence end.
    const XoDbOpened<XoDbBlockReference> placed(id, OpenMode::ForWrite);
    EXPECT_EQ(placed->subentityIds().length(), 2);
    placed->setLayer(L"0");
    EXPECT_EQ(XoDbOpened<XoDbAttribute>(placed->attributeIds()[0])->layer(), L"0");
    placed->transformBy(XoGeMatrix3d::translation({0, 5, 0}));
    EXPECT_TRUE(isNear(XoDbOpened<XoDbAttribute>(placed->attributeIds()[0])->position(), {11, 5, 0}));
}

// The wrapping width has to grow with the text. Otherwise the words would break at other places,
// and the height would no longer be the scaled one.
TEST(Attribute, WrapsAtTheSameWordsInAScaledReference) {
    XoDbAttributeDefinition definition({}, L"Keep this desk clear", L"NOTE", L"");
    definition.setMultiLine(true);
    definition.setHeight(1);
    definition.setMultiLineWidth(12);
    const std::unique_ptr<XoDbMText> expected = definition.makeMText();
    ASSERT_GT(expected->actualHeight(), 2) << "it has several lines";
    // Under the second scale, the width follows the X factor 2 and the height the Y factor 5.
    for (const XoGeScale3d& scale : {XoGeScale3d(3), XoGeScale3d(2, 5, 1)}) {
        XoDbAttribute attribute;
        attribute.setAttributeFromBlock(&definition, XoGeMatrix3d::scaling(scale));
        const std::unique_ptr<XoDbMText> text = attribute.makeMText();
        EXPECT_NEAR(text->actualWidth(), scale.sx * expected->actualWidth(), 1e-9);
        EXPECT_NEAR(text->actualHeight(), scale.sy * expected->actualHeight(), 1e-9);
    }
}

// Checks which corner of the text's box the alignment point determines. The vertical modes move
// the box by its height: `kTop` puts the lower edge at 100 - 10 = 90, `kTextMiddle` at 95. The
// horizontal mode `kMiddle` centres the text in both directions, even with the vertical mode
// `kBaseline`.
TEST(Text, ModesDetermineThePosition) {
    const struct {
        const char* name;
        int horizontal, vertical;
        XoGePoint3d lowerLeft;
    } cases[] = {
        // "ab" is kWidth wide and 10 high, its alignment point (100, 100).
        {"left", XoDbText::kLeft, XoDbText::kTop, {100, 90, 0}},
        {"centre", XoDbText::kCenter, XoDbText::kBaseline, {100 - kWidth / 2, 100, 0}},
        {"right, middle", XoDbText::kRight, XoDbText::kTextMiddle, {100 - kWidth, 95, 0}},
        {"middle", XoDbText::kMiddle, XoDbText::kBaseline, {100 - kWidth / 2, 95, 0}},
    };
    for (const auto& c : cases) {
        // The position (1, 1, 0) must not matter, as these modes use the alignment point.
        XoDbText text({1, 1, 0}, L"ab", {}, 10);
        text.setAlignmentPoint({100, 100, 0});
        text.setHorizontalMode(c.horizontal), text.setVerticalMode(c.vertical);
        XoGePoint3d corners[4];
        ASSERT_TRUE(text.textBox(corners));
        EXPECT_TRUE(isNear(corners[0], c.lowerLeft)) << c.name << " " << corners[0];
        // Corner 2 is opposite to corner 0. Subtracting the vector to corner 0 leaves a point that
        // holds the width and the height, which `isNear` can compare.
        EXPECT_TRUE(isNear(corners[2] - (corners[0] - XoGePoint3d()), {kWidth, 10, 0})) << c.name;
        // Transforming the text must transform its box in the same way.
        const XoGeMatrix3d matrix =
            XoGeMatrix3d::mirroring({3, 0, 0}, {1, 2, 0}) * XoGeMatrix3d::scaling(XoGeScale3d(2, 1, 1));
        // The matrix stretches along the text before it mirrors. The box thus stays a rectangle,
        // which a text can still fill.
        XoGePoint3d moved[4];
        text.transformBy(matrix);
        text.textBox(moved);
        for (int i = 0; i < 4; ++i)
            EXPECT_TRUE(isNear(moved[i], matrix * corners[i])) << c.name << " " << moved[i];
    }
    // A fitted text runs from its position to the alignment point, here 32 upwards. Its height of
    // 10 is kept and points to the left, so the corner opposite to the start is at (-10, 32).
    XoDbText fitted({0, 0, 0}, L"ab", {}, 10);
    fitted.setAlignmentPoint({0, 32, 0});
    fitted.setHorizontalMode(XoDbText::kFit);
    XoGePoint3d corners[4];
    fitted.textBox(corners);
    EXPECT_TRUE(isNear(corners[2], {-10, 32, 0})) << corners[2];
}

// The space and the `\P` both become line breaks: the space because the width is too small, the
// `\P` as the end of a paragraph.
TEST(MText, WrapsAtItsWidth) {
    XoDbMText text;
    text.setTextHeight(10);
    text.setContents(L"ab cd\\Pe");
    text.setWidth(20);  // room for two characters, but not for five
    text.setLocation({100, 100, 0});
    text.setAttachment(XoDbMText::kBottomRight);
    std::vector<std::wstring> lines;
    XoGePoint3d last;
    text.explodeFragments([&](const XoDbMText::Fragment& fragment) {
        lines.push_back(fragment.text);
        last = fragment.location;
        return true;
    });
    EXPECT_EQ(lines, (std::vector<std::wstring>{L"ab", L"cd", L"e"}));
    // The location is that of the last line, "e". It ends at the lower right corner (100, 100) and
    // is 20 / 3 wide.
    EXPECT_TRUE(isNear(last, {100 - 20.0 / 3, 100, 0})) << last;
    EXPECT_NEAR(text.actualWidth(), kWidth, 1e-9);
    // Three lines have two steps of 50 / 3 between them, and the height of one line is added.
    EXPECT_NEAR(text.actualHeight(), 10 + 2 * 50.0 / 3, 1e-9);
}

// Without rotation, a rotated dimension measures the distance along X, and with a quarter turn
// along Y.
TEST(Dimensions, TextShowsTheMeasuredValue) {
    XoDbRotatedDimension rotated;
    rotated.setXLine1Point({0, 0, 0}), rotated.setXLine2Point({3, 4, 0}), rotated.setDimLinePoint({0, 9, 0});
    EXPECT_NEAR(rotated.measurement(), 3, 1e-12);
    rotated.setRotation(kPi / 2);
    EXPECT_NEAR(rotated.measurement(), 4, 1e-12);
    XoDbAlignedDimension aligned;
    // The distance from the origin is √97 / 3, about 3.28295. The factor 10 comes before the
    // rounding to two decimals: rounding first would give 32.80 instead of 32.83.
    aligned.setXLine2Point({3, 4.0 / 3, 0}), aligned.setDimLinePoint({0, 9, 0});
    aligned.setDimdec(2), aligned.setDimlfac(10), aligned.setDimensionText(L"ca. <> m");
    EXPECT_EQ(aligned.shownText(), L"ca. 32.83 m");

    // The dimension measures the sector that contains the arc point.
    const struct {
        XoGePoint3d arcPoint;
        double degrees;
    } sectors[] = {{{5, 5, 0}, 90}, {{-5, 5, 0}, 270}, {{5, -1, 0}, 270}};
    for (const auto& c : sectors) {
        XoDb3PointAngularDimension angle;
        // The rays are the Y and the X axis. The point (5, 5) lies in the quarter between them,
        // and the two others in the remaining 270 degrees.
        angle.setXLine1Point({0, 2, 0}), angle.setXLine2Point({2, 0, 0}), angle.setArcPoint(c.arcPoint);
        EXPECT_NEAR(angle.measurement() * 180 / kPi, c.degrees, 1e-9) << c.arcPoint;
    }
    XoDb2LineAngularDimension lines;
    // The given segments don't touch, but their lines meet at the origin, at the angles 0 and 45
    // degrees. The arc point is at 90 degrees, between 45 and 180, so the angle is 135 degrees.
    lines.setLines({1, 0, 0}, {2, 0, 0}, {1, 1, 0}, {2, 2, 0});
    lines.setArcPoint({0, 5, 0});
    EXPECT_EQ(lines.shownText(), L"135\u00B0");
}

// The dimension line is horizontal and at the height of the given point. It begins and ends above
// the measured points, whatever the X value of the given point is.
TEST(Dimensions, DimensionLinePassesThroughTheGivenPoint) {
    XoDbRotatedDimension dimension;
    dimension.setXLine1Point({0, 0, 0}), dimension.setXLine2Point({10, 5, 0}), dimension.setDimLinePoint({3, 20, 0});
    // Suppresses the second extension line, so that two lines are left and the dimension line is
    // the second.
    dimension.setDimse2(true);
    Pieces pieces;
    ASSERT_EQ(dimension.explode(pieces), ErrorStatus::Ok);
    std::vector<const XoDbLine*> lines;
    for (int i = 0; i < pieces.length(); ++i)
        if (const auto* line = pieces.at<XoDbLine>(i))
            lines.push_back(line);
    ASSERT_EQ(lines.size(), 2u);  // one extension line and the dimension line
    EXPECT_TRUE(isNear(lines[1]->startPoint(), {0, 20, 0}) && isNear(lines[1]->endPoint(), {10, 20, 0}));
    EXPECT_TRUE(pieces.at<XoDbText>(pieces.length() - 1));
}

// An annotative entity has a size for each of its scales. While the iterator visits a scale, the
// entity reports the extents for that one.
TEST(AnnotativeEntities, HaveTheSizeOfTheVisitedScale) {
    XoDbDatabase drawing;
    const XoDbObjectId block = makeBlock(drawing, L"B");
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(2, 0, 0)), block);
    auto& scales = *xodbObjectContextManager(&drawing)->contextCollection(xodbAnnotationScaleCollectionName);
    const XoDbObjectId ids[] = {
        place(drawing, std::make_unique<XoDbText>(XoGePoint3d(0, 0, 0), L"ab", XoDbObjectId(), 3)),
        place(drawing, std::make_unique<XoDbBlockReference>(XoGePoint3d(0, 0, 0), block))};
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite);
        const auto width = [&] {
            XoDbExtents box;
            entity->getGeomExtents(box);
            return box.size().x;
        };
        // Measured before the entity becomes annotative. This must remain its size at 1:1.
        const double before = width();
        static_cast<XoDbAnnotativeObjectPE*>(entity->queryX(XoDbAnnotativeObjectPE::desc()))
            ->setAnnotative(entity.get(), true);
        static_cast<XoDbObjectContextPE*>(entity->queryX(XoDbObjectContextPE::desc()))
            ->addContext(entity.get(), scales.find(L"1:100"));
        std::vector<double> widths;
        // The width is read anew in each round, as the iterator changes what the entity reports.
        // The line in the block is 2 long and becomes 200 at 1:100.
        for (XoDbEntityScaleIterator scale(*entity); !scale.done(); scale.next())
            widths.push_back(width());
        ASSERT_EQ(widths.size(), 2u);  // 1:1, the drawing's first scale, and 1:100
        EXPECT_NEAR(widths[0], before, 1e-9);
        EXPECT_NEAR(widths[1], 100 * before, 1e-7);
        // The iterator is gone here and must have restored the former scale.
        EXPECT_NEAR(width(), before, 1e-9);
    }
}

// Unevenly scaled references with turned ones inside are exploded down to their innermost entities.
TEST_F(BlockReferenceTest, ExplodesCompletelyOrNotAtAll) {
    place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(2, 0, 0)), block);
    XoDbObjectId outer = block;
    for (const wchar_t* name : {L"Two", L"Four", L"Eight"}) {
        // `inner` gets the block of the previous round and `outer` the new one, which will contain
        // two references to it. The number of lines doubles each time: 2, 4, 8.
        const XoDbObjectId inner = std::exchange(outer, makeBlock(drawing, name));
        for (const double rotation : {0.3, 0.6}) {
            auto turned = std::make_unique<XoDbBlockReference>(XoGePoint3d(), inner);
            turned->setRotation(rotation);
            place(drawing, std::move(turned), outer);
        }
    }
    XoDbBlockReference uneven({}, outer);
    uneven.setScaleFactors({1, 2, 1});
    // The result has just 8 lines, but a limit of 10 is still exceeded, since the nested
    // references on the way count too. The failed call must return no pieces, not the part that it
    // had finished.
    for (const size_t limit : {1000, 10}) {
        XoDbBlockWalk::limits.entities = limit;
        Pieces pieces;
        XoDbObjectIdArray originals;
        EXPECT_EQ(uneven.explode(pieces, originals) == ErrorStatus::Ok, limit == 1000);
        EXPECT_EQ(pieces.length(), limit == 1000 ? 8 : 0);
        // The ids of the originals go with the pieces, one for each.
        EXPECT_EQ(originals.size(), pieces.size());
    }
    // The limits are shared by the whole program. Without this, the low limit would remain for the
    // tests that follow, and so would an `ASSERT` that leaves the test earlier.
    XoDbBlockWalk::limits = {};
}

// A block that contained itself, directly or through others, could never be drawn completely, so
// the reference refuses it.
TEST_F(BlockReferenceTest, CannotShowABlockThatContainsIt) {
    const XoDbObjectId other = makeBlock(drawing, L"Other");
    place(drawing, std::make_unique<XoDbBlockReference>(XoGePoint3d(), other), block);
    const XoDbObjectId id =
        place(drawing, std::make_unique<XoDbBlockReference>(XoGePoint3d(), makeBlock(drawing, L"Third")), other);
    const XoDbOpened<XoDbBlockReference> reference(id, OpenMode::ForWrite);
    // The reference is itself in `other`, so this would be the direct case.
    EXPECT_EQ(reference->setBlockTableRecord(other), ErrorStatus::BlockInsideItself);
    EXPECT_EQ(reference->setBlockTableRecord(block), ErrorStatus::BlockInsideItself);  // through `other`
}

// Each class must be registered under its name, derive from the given parent, and have a DXF name
// of its own.
TEST(Classes, AreKnownByNameAndParent) {
    const struct {
        const wchar_t* parent;
        std::vector<const wchar_t*> classes;
    } families[] = {
        {L"XoDbCurve",
         {L"XoDbLine", L"XoDbXline", L"XoDbRay", L"XoDbArc", L"XoDbCircle", L"XoDbPolyline", L"XoDb2dPolyline",
          L"XoDb3dPolyline", L"XoDbEllipse", L"XoDbSpline", L"XoDbHelix", L"XoDbLeader"}},
        {L"XoDbText", {L"XoDbAttributeDefinition", L"XoDbAttribute"}},
        {L"XoDbDimension",
         {L"XoDb2LineAngularDimension", L"XoDb3PointAngularDimension", L"XoDbAlignedDimension", L"XoDbArcDimension",
          L"XoDbDiametricDimension", L"XoDbOrdinateDimension", L"XoDbRadialDimension", L"XoDbRotatedDimension"}},
        {L"XoDbBlockReference", {L"XoDbMInsertBlock"}},
        {L"XoDbUnderlayReference", {L"XoDbDgnReference", L"XoDbDwfReference", L"XoDbPdfReference"}},
        {L"XoDbEntity",
         {L"XoDb3dSolid",        L"XoDbBlockReference", L"XoDbDimension",    L"XoDbFace",        L"XoDbFcf",
          L"XoDbFrame",          L"XoDbHatch",          L"XoDbLight",        L"XoDbMLeader",     L"XoDbMline",
          L"XoDbMText",          L"XoDbPoint",          L"XoDbPolyFaceMesh", L"XoDbPolygonMesh", L"XoDbProxyEntity",
          L"XoDbRasterImage",    L"XoDbRegion",         L"XoDbShape",        L"XoDbSolid",       L"XoDbSubDMesh",
          L"XoDbSurface",        L"XoDbTable",          L"XoDbText",         L"XoDbTrace",       L"XoDbViewport",
          L"XoDbPolylineVertex", L"XoDbSequenceEnd"}},
    };
    // Kept across the families, so a name that two classes share is found even if their parents
    // differ. For the same reason, a class may be listed in one family only.
    std::set<std::wstring> dxfNames;
    for (const auto& family : families)
        for (const wchar_t* name : family.classes) {
            const XoRxClass* record = xorxFindClass(name);
            // Ends the test at an unknown name, because the record is used right after.
            ASSERT_TRUE(record) << xoToUtf8(name);
            EXPECT_TRUE(record->isDerivedFrom(xorxFindClass(family.parent))) << xoToUtf8(name);
            EXPECT_TRUE(*record->dxfName() && dxfNames.insert(record->dxfName()).second) << xoToUtf8(name);
        }
}

}  // namespace
