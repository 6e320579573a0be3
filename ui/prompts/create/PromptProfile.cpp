/*
 * Asks for a shape or a first point, starts the matching drawing command and passes the finished
 * outline to the callback, if there is one. go returns once the command has started. From then on,
 * goOn is called back, hands the command one pause after another until CMDNAMES shows that it has
 * ended, and has finishedProfile fetch the outline. Both halves share theRun, which go must fill
 * before it starts the command. The callback object must live until that command has ended.
 */
#include "ui/prompts/create/PromptProfile.h"

#include "base/data/Access.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/input/CommandInput.h"
#include "host/ed/input/GetInput.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kAskShape = 24561;

// The first entry is also the fallback in go, so the rectangle must stay in front. The keywords
// must match those given to the prompt there.
constexpr struct Shape {
    const wchar_t *keyword, *command, *runningName;
} kShapes[] = {
    {L"Rectangle", L"_Rectang", L"RECTANG"},
    {L"Circle", L"_Circle", L"CIRCLE"},
    {L"POlygon", L"_Polygon", L"POLYGON"},
    {L"PLine", L"_Pline", L"PLINE"},
};

// The data of the running prompt. It is stored here because the drawing command ends after the prompt object was
// destroyed.
struct Run {
    ZelRmCString commandNames;  // the value of CMDNAMES while the drawing command runs
    ZelUiPromptProfile::OutputProfileCallback* callback = nullptr;
    bool convertsCircles = false, deletesProfile = false, closesProfile = false;
    XoDbObjectId lastBefore;
};
XoEdCommandVariable<Run> theRun;

// Null if the drawing has no entity yet.
XoDbObjectId lastEntity() {
    XoDbEntityName name;
    XoDbObjectId id;
    if (xodbEntLast(name) == XoResult::Normal)
        xodbGetObjectId(id, name);
    return id;
}

ZelRmCString runningCommands() {
    ZelRmCString names;
    Zelu::getSysVar(L"CMDNAMES", names);
    return names;
}

// These make the outline run clockwise as seen in the UCS.
void turnClockwise(XoDbCircle& circle) {
    if (circle.normal().dotProduct(Zel::ucsNormal()) < 0)
        circle.setNormal(-circle.normal());
}
// Needs three vertices, and only the turn at the second one decides. For (0,0), (4,0), (4,3) the
// cross product is 4 * 3 = 12 along the normal, a left turn, so the polyline is reversed. If the
// three lie on a line, it is 0 and nothing changes.
void turnClockwise(XoDbPolyline& polyline) {
    const XoGePoint3d first = polyline.worldPointAt(0), second = polyline.worldPointAt(1),
                      third = polyline.worldPointAt(2);
    if ((second - first).crossProduct(third - second).dotProduct(Zel::ucsNormal()) > 0)
        polyline.reverse();
}

// Returns a polyline of two half circles.
std::unique_ptr<XoDbPolyline> polylineFrom(const XoDbCircle& circle) {
    // Polyline vertices are 2D points in the plane of the normal, so the center is converted and
    // its z becomes the elevation.
    const XoGeMatrix3d toPlane = circle.getEcs().inverse();
    const XoGePoint3d center = toPlane * circle.center();
    const XoGePoint2d start(center.x + circle.radius(), center.y), middle(center.x - circle.radius(), center.y);
    auto polyline = std::make_unique<XoDbPolyline>(3);
    polyline->setDatabaseDefaults(circle.database());
    polyline->setNormal(circle.normal());
    polyline->setElevation(center.z);
    // A bulge is the tangent of a quarter of the arc's angle, so 1 is a half circle. With center
    // (10,5) and radius 3, the arcs run from (13,5) to (7,5) and back; the third vertex repeats
    // the first.
    polyline->insertVertex(0, start, 1);
    polyline->insertVertex(1, middle, 1);
    polyline->insertVertex(2, start);
    return polyline;
}

// Returns the finished outline, or null if nothing or another kind of object was drawn.
XoDbObjectId finishedProfile() {
    const XoDbObjectId drawn = lastEntity();
    // The same last entity as before the command means that nothing was added.
    if (drawn == theRun->lastBefore)
        return {};
    if (const XoDbOpened<XoDbPolyline> polyline(drawn, XoDb::OpenMode::ForWrite); polyline) {
        // A polyline with a single segment has no turn and no area, so it is returned unchanged.
        if (polyline->vertexCount() > 2) {
            turnClockwise(*polyline);
            if (theRun->closesProfile && !polyline->isClosed())
                polyline->setClosed(true);
        }
        return drawn;
    }
    const XoDbOpened<XoDbCircle> circle(drawn, XoDb::OpenMode::ForWrite);
    if (!circle)
        return {};
    turnClockwise(*circle);
    if (!theRun->convertsCircles)
        return drawn;
    std::unique_ptr<XoDbPolyline> polyline = polylineFrom(*circle);
    // If the polyline can't be added, the circle remains as the outline. It is erased only once
    // its replacement is in the drawing.
    if (Zel::appendToCurrentSpace(polyline.get()) != ErrorStatus::Ok)
        return drawn;
    circle->erase();
    return polyline.release()->id();
}

int goOn(void* data, bool isCancelled) {
    if (isCancelled) {
        xoutPrint(L"\n is canceled.");
        return 0;
    }
    // The command still waits for input, so it gets another pause for the user, after which this
    // function is called again. A circle started by keyword takes one for the center and one for
    // the radius; then the names differ.
    if (runningCommands().equalsNoCase(theRun->commandNames))
        return xoedCommandC(&goOn, data, XoRb::Text, L"\\", XoRb::None);
    const XoDbObjectId profile = finishedProfile();
    if (profile.isNull())
        return 0;
    // The callback runs before the outline is erased, so it can still read it. Without new
    // objects, the palette and the selection stay as they are.
    if (theRun->callback) {
        XoDbObjectIdArray made;
        theRun->callback->profileDrawn(profile, made);
        if (!made.isEmpty()) {
            showPropertiesPalette();
            Zelu::setPickfirstIds(made);
        }
    }
    if (theRun->deletesProfile)
        if (const XoDbOpened<XoDbEntity> curve(profile, XoDb::OpenMode::ForWrite); curve)
            curve->erase();
    return 0;
}

}  // namespace

PromptExEventStatus ZelUiPromptProfile::go(const wchar_t*, OutputProfileCallback* callback, bool convertsCircles) {
    XoEdPromptPoint prompt;
    prompt.setMessageAndKeywords(zelText(kAskShape).c_str(), L"Rectangle Circle POlygon PLine");
    prompt.setDefaultKeyword(L"Rectangle");
    const XoEdPromptResult result = prompt.go();
    if (result == XoEdPromptResult::Other)
        return PromptExEventStatus::NotStarted;

    // A point instead of a keyword means the rectangle, with this point as its first corner.
    const bool hasPoint = result == XoEdPromptResult::Normal;
    const Shape* shape = kShapes;
    for (const Shape& one : kShapes)
        if (!hasPoint && prompt.keyword() == one.keyword)
            shape = &one;
    *theRun = {runningCommands() + shape->runningName,
               callback,
               convertsCircles,
               m_deletesProfile,
               m_closesProfile,
               lastEntity()};
    xoedInitCommandVersion(2);
    if (hasPoint)
        xoedCommandC(&goOn, nullptr, XoRb::Text, shape->command, XoRb::Point3d, prompt.point(), XoRb::None);
    else
        xoedCommandC(&goOn, nullptr, XoRb::Text, shape->command, XoRb::None);
    // Without this, goOn wouldn't be called when the user cancels the command.
    xoedCallBackOnCancel();
    return PromptExEventStatus::Started;
}
