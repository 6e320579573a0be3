/*
 * Reads the current view and drawing settings and turns them into elevations, directions, matrices
 * and sizes, and converts points between the display, user and world systems. Nothing is cached:
 * each call reads the state of that moment. Where a system variable can't be read, a default set
 * beforehand stands in for it, so callers get a usable value instead of an error.
 */
#include "util/view/Coordinates.h"

#include "base/app/VariableNames.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/objects/Layout.h"
#include "host/ed/Ucs.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kWorksOnSheet = 11831;

double elevationOf(const XoDbDatabase& database) {
    const bool isOnSheet = Zelu::isPaperSpaceActive(&database);
    return database.header().real(isOnSheet ? XoDbSetting::PaperElevation : XoDbSetting::ModelElevation);
}

}  // namespace

// Three things must hold: the layout is not the model tab, the drawing is not an external
// reference, and the current viewport is the sheet's own. Working in model space through a
// viewport on the sheet therefore returns false.
bool Zelu::isPaperSpaceActive(const XoDbDatabase* database, bool report) {
    const bool isActive = database && database->header().integer(XoDbSetting::TileMode) != 1 &&
                          database->xrefBlockId().isNull() &&
                          xoedGetCurViewportObjectId() == paperSpaceViewportId(database);
    if (isActive && report)
        zelPrintFailure(kWorksOnSheet);
    return isActive;
}

double Zelu::currentElevation() {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    return database ? elevationOf(*database) : 0.0;
}

double Zelu::pointElevation(const XoGePoint3d& point) {
    // On a sheet the point's own height is ignored.
    return isPaperSpaceActive(xodbWorkingDatabase()) ? currentElevation() : Zel::wcsToUcs(point).z;
}

XoGePoint3d Zelu::dcsToUcs(const XoGePoint2d& point) {
    return xoedTrans({point.x, point.y, 0}, XoEdSystem::Display, XoEdSystem::Ucs);
}
XoGePoint3d Zelu::dcsToWcs(const XoGePoint2d& point) {
    return xoedTrans({point.x, point.y, 0}, XoEdSystem::Display, XoEdSystem::World);
}
XoGePoint2d Zelu::ucsToDcs(const XoGePoint3d& point) {
    // The depth is dropped, so converting back gives a point on the same line of sight, not always
    // the same point.
    const XoGePoint3d display = xoedTrans(point, XoEdSystem::Ucs, XoEdSystem::Display);
    return {display.x, display.y};
}
XoGePoint2d Zelu::wcsToDcs(const XoGePoint3d& point) {
    const XoGePoint3d display = xoedTrans(point, XoEdSystem::World, XoEdSystem::Display);
    return {display.x, display.y};
}

double Zelu::pixelSize() {
    constexpr double kSmallestScreen = 10;
    double viewHeight = 100;  // the defaults if there is no view
    XoGePoint2d screenSize(0, 480);
    getSysVar(Zel::Variable::kViewHeight, viewHeight);
    getSysVar(Zel::Variable::kScreenSize, screenSize);
    // A height of 100 on 480 pixels gives about 0.208. The lower limits prevent a division by zero
    // and a result of zero.
    return std::max(viewHeight / std::max(screenSize.y, kSmallestScreen), Zel::kSmallestPixel);
}

XoGeVector3d Zelu::viewDirection() {
    XoGePoint3d direction;
    if (getSysVar(Zel::Variable::kViewDirection, direction) != ErrorStatus::Ok)
        return XoGeVector3d(0, 0, 1);
    // The variable is relative to the user's coordinate system. The length is kept, so callers
    // that need a unit vector must normalize it.
    return Zel::ucsToWcs(XoGeVector3d(direction.x, direction.y, direction.z));
}

void Zelu::viewDirection(XoGePoint3d& direction) {
    direction = XoGePoint3d() + viewDirection();
}

XoGeMatrix3d Zelu::viewMatrix() {
    double twist = 0;
    getSysVar(Zel::Variable::kViewTwist, twist);
    const XoGeVector3d z = viewDirection().normal(), x = XoGeContext::gOrthoVector(z).normal();
    // Turns both axes by the negative twist around the sight; z stays, so the system remains
    // right-handed.
    const XoGeMatrix3d turn = XoGeMatrix3d::rotation(-twist, z);
    XoGeMatrix3d matrix;
    matrix.setCoordSystem({}, turn * x, turn * z.crossProduct(x).normal(), z);
    return matrix;
}

XoGeMatrix3d& Zelu::elevationMatrix(XoGeMatrix3d& matrix, const XoDbDatabase* database) {
    if (!database)
        database = xodbWorkingDatabase();
    matrix = Zel::ucsToWorldMatrix(database);
    // Multiplied from the right, so the shift runs along the user system's Z axis: with elevation
    // 3, (1, 2, 0) becomes the world position of user point (1, 2, 3).
    return matrix.postMultBy(XoGeMatrix3d::translation({0, 0, database ? elevationOf(*database) : 0.0}));
}

double Zelu::viewRelativeSize(const void*, double size) {
    if (size > 0)
        return size;
    double viewHeight = zelBaseLastViewHeight();
    getSysVar(Zel::Variable::kViewHeight, viewHeight);
    const double half = 0.5 * viewHeight;
    // Zero means 5% of half the view height, a negative size a percentage of it: with height 200,
    // 0 gives 5 and -20 gives 20.
    return size == 0 ? half * 0.05 : half * -size / 100;
}

double Zelu::defaultFactor() {
    return 10.0;
}

int Zelu::clampedLevel(int count, double factor) {
    if (count <= 0)
        return 1;
    // Both divisions drop the remainder: count 45 gives 4 tens, and factor 5 then gives 4 * 5 / 10
    // = 2. Counts up to 25 are treated as 10, and the result stays within 1 to 23.
    const int64_t tens = (count > 25 ? count : 10) / 10;
    const double whole = std::clamp(std::trunc(factor), -1e9, 1e9);  // larger values give the same result
    return static_cast<int>(std::clamp<int64_t>(tens * static_cast<int64_t>(whole) / 10, 1, 23));
}
