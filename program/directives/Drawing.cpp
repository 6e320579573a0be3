// Directives that set up what the host has no command for: views, viewports, blocks and hatches.
#include <numbers>

#include "host/ap/Document.h"
#include "host/db/Opened.h"
#include "host/db/entities/Curve.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/gi/ExtentsPass.h"
#include "host/gs/ViewState.h"

using Volo::ErrorStatus;

namespace {

using Arguments = XoScriptArguments;

constexpr int kSheetViewport = 1;
// Used when no corners are given: a frame of 200 by 150 with its centre at 110,85.
constexpr XoGePoint3d kDefaultViewportCorners[] = {{10, 10, 0}, {210, 160, 0}};
constexpr double kHatchLinesAcross = 20;

// Entities that cannot be opened or have no extents are passed over, so the box stays empty if
// none contributes.
XoDbExtents extentsOf(const XoDbObjectIdArray& ids) {
    XoDbExtents all;
    for (const XoDbObjectId id : ids) {
        XoDbExtents own;
        if (const XoDbOpened<XoDbEntity> entity(id); entity && entity->getGeomExtents(own) == ErrorStatus::Ok)
            all.addExt(own);
    }
    return all;
}

// ---- Views ----

void setViewDirection(const Arguments& arguments) {
    XoGsViewState view = XoGsViewState::current(&xoScriptDrawing());
    if (view.viewportNumber == kSheetViewport)
        throw XoScriptError{L"a sheet is always seen from above"};
    // The middle of the view becomes the target before the offset from it is cleared. In the other
    // order the middle would be lost, and the view would jump to the old target.
    view.target = view.centrePoint();
    view.centre = {};
    view.direction = arguments.direction(0);
    view.twist = 0;
    xoScriptRequire(view.store());
}

void showWholeModel(XoDbObjectId viewport, const XoGeVector3d& direction, const XoGeVector3d& size) {
    const XoDbObjectIdArray model = XoDbOpened<XoDbBlockTableRecord>(viewport.database()->modelSpaceId())->entityIds();
    XoGsViewState view;
    XoGsViewState::read(viewport, view);
    view.direction = direction;
    // The view takes the proportions of the frame before `zoomTo` fits the box into it.
    view.width = size.x;
    view.height = size.y;
    XoDbExtents box = extentsOf(model);
    XoGiExtentsPass inView(viewport.database());  // The extents of an entity cover only what it shows in a plan.
    inView.setView(view.viewInfo());
    // Draws the model into a pass that measures it in the new direction, so the direction has to
    // be set before. Both boxes are joined, and an empty one is left out.
    for (const XoDbObjectId id : model)
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            inView.draw(entity.get());
    if (!inView.box().isEmpty())
        box.addExt(inView.box());
    view.zoomTo(box);
    xoScriptRequire(view.store());
}

void addViewport(const Arguments& arguments) {
    const XoGeVector3d direction = arguments.count() > 0 ? arguments.direction(0) : XoGeVector3d::kZAxis;
    XoDbExtents frame;
    // Argument 0 is the direction, so the corners are arguments 1 and 2. They may come in either
    // order, since the box sorts out its least and greatest coordinates.
    for (size_t i = 0; i < std::size(kDefaultViewportCorners); ++i)
        frame.addPoint(arguments.count() > 1 ? arguments.cursorPoint(i + 1).point : kDefaultViewportCorners[i]);
    // Corners with the same x or y would give a viewport without width or height.
    if (frame.size().x <= 0 || frame.size().y <= 0)
        throw XoScriptError{L"the corners must differ in x and y"};
    if (!xoScriptDocument().isQuiescent())
        throw XoScriptError{L"a command waits, which would go on on the sheet"};

    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        // The drawing has to leave the model tab before the sheet's own viewport can be made
        // current.
        xoScriptRequire(xodbSwitchTileMode(drawing, false));
        xoScriptRequire(makeViewportCurrent(kSheetViewport, &drawing));
        auto viewport = std::make_unique<XoDbViewport>();
        viewport->setDatabaseDefaults(&drawing);
        xoScriptRequire(viewport->setCenterPoint(frame.centre()));
        xoScriptRequire(viewport->setWidth(frame.size().x));
        xoScriptRequire(viewport->setHeight(frame.size().y));
        // The viewport is added first because `showWholeModel` works through its id and finds the
        // model by the database of that id.
        showWholeModel(xoScriptAppend(std::move(viewport)), direction, frame.size());
    });
}

// ---- Blocks ----

void makeBlock(const Arguments& arguments) {
    const XoDbObjectIdArray ids = arguments.objects(1);
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        for (const XoDbObjectId id : ids)  // Checked first, so that a failure leaves no block behind.
            xoScriptRequire(XoDbOpened<XoDbEntity>(id, XoDb::OpenMode::ForWrite).status());
        auto made = std::make_unique<XoDbBlockTableRecord>();
        xoScriptRequire(made->setName(arguments.word(0).c_str()));
        const XoDbOpened<XoDbSymbolTable> table(drawing.tableId(XoDbTable::Blocks), XoDb::OpenMode::ForWrite);
        XoDbObjectId blockId;
        // If adding fails, `made` still owns the record and deletes it.
        xoScriptRequire(table ? table->add(made.get(), blockId) : table.status());
        // From here the drawing owns the record. It is closed, not deleted, so that it can be
        // opened again by its id below.
        made.release()->close();

        XoGeMatrix3d ucs;
        xoedGetCurrentUCS(ucs);
        const XoDbOpened<XoDbBlockTableRecord> block(blockId, XoDb::OpenMode::ForWrite);
        for (const XoDbObjectId id : ids) {
            // The inverse turns world coordinates into those of the UCS. With the UCS origin at
            // 5,0,0 and unturned axes, a point at 7,1,0 comes to lie at 2,1,0 in the block.
            xoScriptRequire(XoDbOpened<XoDbEntity>(id, XoDb::OpenMode::ForWrite)->transformBy(ucs.inverse()));
            // The object itself changes its owner; no copy stays behind in its old place.
            xoScriptRequire(block->takeOver(id));
        }
    });
}

// ---- Hatches ----

void placeInPlaneOfCurves(XoDbHatch& hatch, const XoDbObjectIdArray& ids) {
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbCurve> curve(id);
        xoScriptRequire(curve.status());
        XoGePlane plane;
        int planarity = XoDbEntity::kNonPlanar;
        XoGePoint3d start;
        // A straight line lies in many planes and is not reported as planar, so it leaves the
        // normal alone. Among several planar curves the last one decides.
        if (curve->plane(plane, planarity) == ErrorStatus::Ok && planarity == XoDbEntity::kPlanar)
            xoScriptRequire(hatch.setNormal(plane.normal()));
        xoScriptRequire(curve->startPoint(start));
        // The elevation is the distance of the plane from the origin along the normal, so the
        // normal must be set first. A start at 3,4,5 with the normal 0,0,1 gives 5.
        xoScriptRequire(hatch.setElevation(start.asVector().dotProduct(hatch.normal())));
    }
}

// Each closed curve is a loop; the open curves together make one more.
void appendLoops(XoDbHatch& hatch, const XoDbObjectIdArray& ids) {
    XoDbObjectIdArray open;
    for (const XoDbObjectId id : ids) {
        // Opening needs no check here, because `placeInPlaneOfCurves` has already refused ids that
        // do not open as curves. Keep that call first.
        if (XoDbOpened<XoDbCurve>(id)->isClosed())
            xoScriptRequire(hatch.appendLoop(XoDbObjectIdArray{id}));
        else
            open.append(id);
    }
    // Without a closed curve this runs even if the open list is empty, so a hatch without loops is
    // not passed on unchecked. A circle and four separate lines give two loops.
    if (hatch.loopCount() == 0 || !open.empty())
        if (hatch.appendLoop(open) != ErrorStatus::Ok)
            throw XoScriptError{L"the curves enclose no area"};
}

void addHatch(const Arguments& arguments) {
    const XoDbObjectIdArray ids = arguments.objects(0);
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        auto hatch = std::make_unique<XoDbHatch>();
        hatch->setDatabaseDefaults(&drawing);
        placeInPlaneOfCurves(*hatch, ids);
        appendLoops(*hatch, ids);
        xoScriptRequire(hatch->setPattern(XoDbHatch::kUserDefined, L""));
        xoScriptRequire(hatch->setPatternAngle(std::numbers::pi / 4));
        xoScriptRequire(hatch->setPatternSpace(extentsOf(ids).size().length() / kHatchLinesAcross));
        // The hatch is complete before it joins the drawing; a failure above destroys it with its
        // pointer.
        xoScriptAppend(std::move(hatch));
    });
}

// The functions count arguments from 0 after the directive's name: the objects of "block" start at
// 1, behind NAME, those of "hatch" at 0. Keep the usage texts in step with these positions.
const XoScriptDirective kDrawingDirectives[] = {
    {L"view X,Y,Z", L"Looks at the model from this direction; 0,0,1 is the plan.", &setViewDirection},
    {L"viewport [X,Y,Z [CORNER CORNER]]",
     L"Goes to the sheet, adds a viewport that shows the whole model, and stays there.", &addViewport},
    {L"block NAME H...", L"Moves the objects into a new block, whose origin and axes are those of the UCS.",
     &makeBlock},
    {L"hatch H...", L"Hatches the area that the curves enclose.", &addHatch},
};

}  // namespace
