// The hidden keyword "Hardwire": a definition that looks different from every side, for trying out view directions.
#include "base/app/Messages.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/data/ObjectPtr.h"
#include "base/units/Units.h"
#include "blocks/mvblock/MvBlockCommands.h"
#include "host/db/Database.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Polyline.h"

using Volo::ErrorStatus;

namespace {

using Entities = std::vector<std::unique_ptr<XoDbEntity>>;

// The values go straight to setColorIndex and are the host's own color numbers, from 0 for
// by-block to 6 for magenta, so the order must not change.
enum Color : int { kByBlock, kRed, kYellow, kGreen, kCyan, kBlue, kMagenta };
// The views are drawn about the origin, so kOuter is half the width of the unit cube.
constexpr double kOuter = 0.5, kInner = 0.375, kChamfer = 0.25, kLetterHeight = 0.333;  // in widths of the cube
constexpr Zel::RoundLength kWidth = {1, 25};

// Takes over the entity. It belongs to the list until findOrMake hands it on to a block.
void add(Entities& entities, std::unique_ptr<XoDbEntity> entity, Color color) {
    entity->setColorIndex(color);
    entities.push_back(std::move(entity));
}

// The corners are joined in the order given. Closing the polyline adds the last edge, so the first
// corner is not repeated.
std::unique_ptr<XoDbPolyline> outline(std::initializer_list<XoGePoint2d> corners) {
    auto polyline = std::make_unique<XoDbPolyline>();
    int index = 0;
    for (const XoGePoint2d& corner : corners)
        polyline->insertVertex(index++, corner);
    polyline->setClosed(true);
    return polyline;
}

// Takes half the side: square(0.5) runs from -0.5 to 0.5 and is 1 wide.
std::unique_ptr<XoDbPolyline> square(double half) {
    return outline({{-half, -half}, {half, -half}, {half, half}, {-half, half}});
}

// An octagon with a letter, on the side of the unit cube that faces `outward`.
Entities sideView(const wchar_t* letter, Color color, const XoGeVector3d& outward) {
    auto text = std::make_unique<XoDbText>(
        XoGePoint3d(), letter, xodbFindRecord(*xodbWorkingDatabase(), XoDbTable::TextStyles, Zel::kStandardName),
        kLetterHeight);
    // Centered both ways, so that the letter sits in the middle of the octagon, which is also
    // drawn about the origin.
    text->setHorizontalMode(XoDbText::kCenter);
    text->setVerticalMode(XoDbText::kTextMiddle);
    Entities entities;
    add(entities,
        outline({{-kOuter, -kChamfer},
                 {-kChamfer, -kOuter},
                 {kChamfer, -kOuter},
                 {kOuter, -kChamfer},
                 {kOuter, kChamfer},
                 {kChamfer, kOuter},
                 {-kChamfer, kOuter},
                 {-kOuter, kChamfer}}),
        color);
    // A by-block color lets the letter take the color of the block reference, while the octagon
    // keeps its own.
    add(entities, std::move(text), kByBlock);

    // Both shapes are drawn flat in the XY plane and then set upright on the side. For the front,
    // outward is (0, -1, 0): the origin moves to (0, -0.5, 0.5), the middle of that side, and up x
    // outward gives (1, 0, 0) as the reading direction. With the factors swapped, the letter would
    // be mirrored.
    const XoGeVector3d up = XoGeVector3d::kZAxis;
    const XoGeMatrix3d side =
        XoGeMatrix3d().setCoordSystem(XoGePoint3d() + (outward + up) * kOuter, up.crossProduct(outward), up, outward);
    for (const auto& entity : entities)
        entity->transformBy(side);
    return entities;
}

Entities cube() {
    // Corners 0 to 3 run counter-clockwise round the bottom from the front left one; 4 to 7 lie above them.
    const auto corner = [](int number) {
        // The number modulo 4 gives the place in plan. Corner 5 has place 1, hence x = 0.5 and y =
        // -0.5, and lies at z = 1 because it is not below 4.
        const int inPlan = number % 4;
        return XoGePoint3d(inPlan == 1 || inPlan == 2 ? kOuter : -kOuter, inPlan < 2 ? -kOuter : kOuter,
                           number < 4 ? 0 : 1);
    };
    // The corners of each face run counter-clockwise as seen from outside the cube. The four
    // upright faces have the same colors as the octagons of the matching side views.
    constexpr struct {
        int corners[4];
        Color color;
    } kFaces[] = {{{4, 5, 6, 7}, kRed},  {{0, 3, 2, 1}, kYellow}, {{0, 1, 5, 4}, kGreen},
                  {{2, 3, 7, 6}, kCyan}, {{3, 0, 4, 7}, kBlue},   {{1, 2, 6, 5}, kMagenta}};
    Entities entities;
    for (const auto& face : kFaces) {
        const int* const at = face.corners;
        add(entities, std::make_unique<XoDbFace>(corner(at[0]), corner(at[1]), corner(at[2]), corner(at[3])),
            face.color);
    }
    return entities;
}

// An existing block is left as it is.
bool findOrMake(const wchar_t* name, Entities entities, XoDbObjectId& id) {
    XoDbDatabase* const db = xodbWorkingDatabase();
    // When the block exists, the entities passed in are not used and are destroyed with the list.
    if (Zel::findRecord(XoDbBlockTableRecord::desc(), name, db, id) == ErrorStatus::Ok)
        return true;
    XoDbBlockTableRecord* made = nullptr;
    if (Zel::createBlock(name, db, made, id) != ErrorStatus::Ok)
        return false;
    // Takes charge of the new record, which createBlock hands over through a plain pointer.
    ZelObjExPtr<XoDbBlockTableRecord> block;
    block.attach(made);
    // The views are drawn for a cube of width 1. This factor brings them to kWidth in the units of
    // the drawing.
    const XoGeMatrix3d toSize = XoGeMatrix3d::scaling(kWidth.in(db));
    for (auto& entity : entities) {
        entity->transformBy(toSize);
        ZelObjExPtr<XoDbEntity> appended;
        // Ownership leaves the list here, because an entity appended to a block belongs to the
        // database and must not be deleted by a unique_ptr.
        appended.attach(entity.release());
        if (XoDbObjectId entityId; block->append(appended.get(), entityId) != ErrorStatus::Ok)
            return false;
    }
    return true;
}

bool addViewBlocks(ZelDbMvBlockDef& definition) {
    using enum ZelViewBlock::Direction;
    using Group = ZelUiCmdMvBlockDef;
    // Each view is seen from two directions, and naming the same one twice means just that one.
    // From the front only the F view shows, whereas from kOther the four side views and the cube
    // show together.
    constexpr struct {
        bool (*make)(XoDbObjectId&);
        ZelViewBlock::Direction direction, further;
    } kViews[] = {{&Group::makeTestTopBlock, kTop, kTop},       {&Group::makeTestBottomBlock, kBottom, kBottom},
                  {&Group::makeTestFrontBlock, kFront, kOther}, {&Group::makeTestBackBlock, kBack, kOther},
                  {&Group::makeTestLeftBlock, kLeft, kOther},   {&Group::makeTestRightBlock, kRight, kOther},
                  {&Group::makeTest3dBlock, kOther, kOther}};

    // The sets are filled completely before either is stored, so a block that cannot be made
    // leaves the definition without sets.
    ZelViewBlockSet general{Zel::mvBlockRepresentation(definition.database(), ZelDbDispRepMvBlockRef::desc())};
    for (const auto& view : kViews) {
        XoDbObjectId block;
        if (!view.make(block))
            return false;
        general.viewBlocks.push_back(ZelViewBlock::seenFrom(block, {view.direction, view.further}));
    }
    // The model representation shows only the cube. It takes the last block of the general set, so
    // the 3D row must stay last in kViews.
    const ZelViewBlockSet model{Zel::mvBlockRepresentation(definition.database(), ZelDbDispRepMvBlockRefModel::desc()),
                                {ZelViewBlock{general.viewBlocks.back().blockId}}};
    return definition.setViewBlockSet(general) == ErrorStatus::Ok &&
           definition.setViewBlockSet(model) == ErrorStatus::Ok;
}

}  // namespace

void ZelUiCmdMvBlockDef::hardwireTestDefinition() {
    ZelDbMvBlockDefDictionary definitions(xodbWorkingDatabase());
    if (!definitions.open())
        return;
    if (definitions.has(kTestDefinition))
        return xoutPrint(xoFormat(L"\nMulti-View BlockDef \"%s\" already exists.", kTestDefinition));
    ZelObjExPtr<ZelDbMvBlockDef> definition;
    definition.attach(new ZelDbMvBlockDef);
    // The definition has to join the dictionary before its view blocks are added, because
    // addViewBlocks looks up the representations through definition.database().
    if (definitions.add(kTestDefinition, definition.get()) != ErrorStatus::Ok)
        Zel::showFailure(L"Failed adding new definition to table.");
    else if (!addViewBlocks(*definition))
        xoutPrint(L"\nERROR: could not hardwire mvblock defs!");
}

// Two squares, one inside the other, lying flat at z = 0. The bottom block uses circles of the
// same widths, so the two plan views cannot be confused.
bool ZelUiCmdMvBlockDef::makeTestTopBlock(XoDbObjectId& block) {
    Entities entities;
    add(entities, square(kOuter), kGreen);
    add(entities, square(kInner), kYellow);
    return findOrMake(L"ZEL_TEST_TOP", std::move(entities), block);
}

bool ZelUiCmdMvBlockDef::makeTestBottomBlock(XoDbObjectId& block) {
    Entities entities;
    add(entities, std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, kOuter), kRed);
    add(entities, std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, kInner), kBlue);
    return findOrMake(L"ZEL_TEST_BOTTOM", std::move(entities), block);
}

// The vector passed to sideView points away from the cube and so selects the side: front is -Y,
// back +Y, left -X and right +X.
bool ZelUiCmdMvBlockDef::makeTestFrontBlock(XoDbObjectId& block) {
    return findOrMake(L"ZEL_TEST_FRONT", sideView(L"F", kGreen, -XoGeVector3d::kYAxis), block);
}

bool ZelUiCmdMvBlockDef::makeTestBackBlock(XoDbObjectId& block) {
    return findOrMake(L"ZEL_TEST_BACK", sideView(L"B", kCyan, XoGeVector3d::kYAxis), block);
}

bool ZelUiCmdMvBlockDef::makeTestLeftBlock(XoDbObjectId& block) {
    return findOrMake(L"ZEL_TEST_LEFT", sideView(L"L", kBlue, -XoGeVector3d::kXAxis), block);
}

bool ZelUiCmdMvBlockDef::makeTestRightBlock(XoDbObjectId& block) {
    return findOrMake(L"ZEL_TEST_RIGHT", sideView(L"R", kMagenta, XoGeVector3d::kXAxis), block);
}

bool ZelUiCmdMvBlockDef::makeTest3dBlock(XoDbObjectId& block) {
    return findOrMake(L"ZEL_TEST_3D", cube(), block);
}
