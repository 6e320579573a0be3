/*
 * Collects a view's settings in one struct, either from system variables or from a record's view
 * data, and hands them to a camera. Both ways derive the up vector from direction and twist
 * through the same function, so their orientations agree. Target, direction and centre from the
 * variables are turned from user into world coordinates before the struct is filled. The camera's
 * field is left to the caller.
 */
#include "graphics/bitmap/ViewSettings.h"

#include "base/app/VariableNames.h"
#include "base/units/Ucs.h"
#include "graphics/bitmap/GsCamera.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

enum ViewMode : int { kPerspective = 1, kFrontClipOn = 2, kBackClipOn = 4, kFrontClipNotAtEye = 16 };

template <class Value>
bool read(const wchar_t* variable, Value& value) {
    return Zelu::getSysVar(variable, value) == ErrorStatus::Ok;
}

}  // namespace

ErrorStatus ZelViewSettings::readCurrent(ZelViewSettings& view) {
    using namespace Zel::Variable;
    XoDbViewData data;
    int mode = 0;
    XoGePoint3d direction, center;
    XoGePoint2d screen;
    if (!read(L"VIEWMODE", mode) || !read(L"FRONTZ", data.frontClip) || !read(L"BACKZ", data.backClip) ||
        !read(L"TARGET", data.target) || !read(kViewDirection, direction) || !read(kViewTwist, data.twist) ||
        !read(kViewCentre, center) || !read(kScreenSize, screen) || !read(kViewHeight, data.height) ||
        !read(L"LENSLENGTH", data.lensLength))
        return ErrorStatus::InvalidInput;

    data.isPerspective = mode & kPerspective;
    data.isFrontClipOn = mode & kFrontClipOn;
    data.isBackClipOn = mode & kBackClipOn;
    // Bit 16 is inverted: mode 2 puts the front clip at the eye, and mode 18, which is 16 + 2,
    // does not.
    data.isFrontClipAtEye = !(mode & kFrontClipNotAtEye);
    data.target = Zel::ucsToWcs(data.target);
    data.direction = Zel::ucsToWcs(direction.asVector());
    // The width follows from the screen's proportions: a height of 10 on 1600 by 800 pixels gives
    // 20.
    data.width = data.height * screen.x / screen.y;
    view = {data, upVectorOf(data.direction, data.twist), Zel::ucsToWcs(center), screen.y};
    return ErrorStatus::Ok;
}

ZelViewSettings ZelViewSettings::ofView(const XoDbViewData& data) {
    const XoGeVector3d up = upVectorOf(data.direction, data.twist);
    // For direction (0, 0, 1) and up (0, 1, 0) this is (1, 0, 0), so the centre's x offset runs to
    // the right.
    const XoGeVector3d right = up.crossProduct(data.direction.normal());
    return {data, up, data.target + data.direction + right * data.centre.x + up * data.centre.y};
}

XoGeVector3d ZelViewSettings::upVectorOf(const XoGeVector3d& direction, double twist) {
    const XoGeVector3d normal = direction.normal();
    // Rotation about the direction itself keeps the vector perpendicular to it for any twist.
    return normal.crossProduct(XoGeContext::gOrthoVector(normal)).normal().rotateBy(-twist, normal);
}

void ZelViewSettings::aim(ZelGsCamera& camera) const {
    camera.setPerspective(data.isPerspective);
    camera.setFrontClipOn(data.isFrontClipOn);
    camera.setBackClipOn(data.isBackClipOn);
    camera.setFrontClipAtEye(data.isFrontClipAtEye);
    camera.setFrontClipDistance(data.frontClip);
    camera.setBackClipDistance(data.backClip);
    camera.setTarget(data.target);
    camera.setViewDirection(data.direction);
    camera.setUpVector(up);
    camera.setViewCenter(data.isPerspective ? data.target : center);
}

double ZelViewSettings::focalLengthFor(double fieldWidth, double fieldHeight) const {
    // A field of 30 by 40 has a diagonal of 50, so a lens length of 84 gives 50 * 84 / 42 = 100.
    return std::hypot(fieldWidth, fieldHeight) * data.lensLength / kZelFilmDiagonal;
}
