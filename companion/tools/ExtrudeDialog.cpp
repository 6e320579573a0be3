// The dialog behind ZelExtrudeLinework. It makes a mass element of each selected closed curve.
#include "base/app/Messages.h"
#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "base/geometry/EntityGeometry.h"
#include "base/units/Ucs.h"
#include "base/units/Units.h"
#include "companion/dialogs/DialogRow.h"
#include "host/db/Database.h"
#include "host/ed/script/ScriptText.h"
#include "system/process/Output.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/prompts/PrEntitySet.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t *kHeight = L"height", *kErase = L"erase";
constexpr Zel::RoundLength kDefaultHeight{96, 2400};

// Builds an element whose base is the curve. The ring and the profile are in the plane of the
// curve, to which worldToPlane leads. The drawing gets the element, and the curve is replaced,
// only in the last step, after setExtrusion has accepted the profile and height.
ErrorStatus extrude(XoDbObjectId curve, double height, bool replaces, XoDbObjectId& id) {
    XoGeMatrix3d worldToPlane;
    const auto ring = Zel::isProfileCurve(curve) ? ZelGeRing::fromCurve(curve, worldToPlane, true) : nullptr;
    if (!ring)
        return ErrorStatus::NotApplicable;
    // The element's location is the centroid of its base.
    ZelGeProfile profile(*ring);
    const XoGeVector2d centroid = profile.centroid().asVector();
    // Centres the profile on the origin; profileToWorld holds the opposite move. With a centroid
    // of 5,3 the vertex 6,3 becomes 1,0, and the translation takes it back to 6,3.
    profile.moveBy(-centroid);
    auto element = std::make_unique<ZelDbMassElem>();
    element->initFromDatabase(xodbWorkingDatabase());
    const XoGeMatrix3d profileToWorld = worldToPlane.inverse() * XoGeMatrix3d::translation({centroid.x, centroid.y, 0});
    element->setCoordinateSystem(profileToWorld);
    element->setRotation(-Zel::ucsAngle(element->normal()));
    // The rotation has turned the element's axes, so the profile goes to world coordinates and
    // from there into the turned system. This keeps the base on the curve, and it has to follow
    // setRotation because it uses the final localToWorld.
    profile.transformBy(element->localToWorld().inverse() * profileToWorld);
    const ErrorStatus status = element->setExtrusion(profile, height);
    return status == ErrorStatus::Ok ? Zel::addConverted(std::move(element), curve, replaces, &id) : status;
}

ErrorStatus extrudeLinework(ZelDialogForm& form) {
    ZelUiPrEntitySet prompt(L"Select the closed curves to extrude");
    form.setDefault(kHeight, xoScriptNumber(kDefaultHeight.in()));
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    const double height = form.real(kHeight, XoInit::NoZero | XoInit::NoNegative);
    const bool erases = form.flag(kErase);
    if (prompt.go() != PromptResult::Value)
        return ErrorStatus::RefusedByUser;
    int extruded = 0;
    XoDbObjectIdArray locked;
    for (const XoDbObjectId curve : prompt.selectedIds()) {
        XoDbObjectId element;
        // A curve that can't be extruded is left out of the count, and the others still get their
        // turn.
        if (extrude(curve, height, erases, element) != ErrorStatus::Ok)
            continue;
        ++extruded;
        // An element that has taken over the curve's id has replaced it. Another id means that the
        // curve is still in the drawing although the user wanted it erased.
        if (erases && element != curve)
            locked.append(curve);
    }
    ZelUiCmd::eraseObjects(locked);  // only reports them
    xoutPrintf(L"\nCurves extruded: %d of %d.", extruded, prompt.selectedIds().length());
    return ErrorStatus::Ok;
}
const ZelDialogRow kExtrude(L"ZelExtrudeLinework", {{kHeight}, {kErase, L"no", L"erase the linework"}},
                            &extrudeLinework);

}  // namespace
