/*
 * Offers extrusion, profile definitions and masks for polylines, circles, ellipses and splines,
 * both as commands and in the context menu. registerCommands() ties command numbers to static
 * handlers, and kMenuRows leads from a chosen menu item to the same numbers. The menu, its images
 * and the list of served classes all rest on curveClasses(), so a further curve type starts there.
 */
#include "tools/conversions/ConversionCommands.h"

#include "app/subsystems/Tools.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/geometry/EntityGeometry.h"
#include "base/profiles/ProfileDef.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "tools/conversions/ConversionTexts.h"
#include "ui/cmd/MenuRows.h"
#include "util/dialogs/GraphicsDialogs.h"

using namespace ZelConversion;

namespace {

// A position within the Menu::kCircle resource, so it must change when entries of that menu are
// moved.
constexpr int kCircleOnlyPosition = 4;

// The first three rows lead to commands added by registerCommands(); the edit rows name commands
// that it does not add.
constexpr ZelMenuRow kMenuRows[] = {
    {MenuItem::kExtrude, Command::kExtrude},
    {MenuItem::kToProfile, Command::kToProfile},
    {MenuItem::kToMask, Command::kToMask},
    {MenuItem::kEditPolyline, Command::kEditPolyline},
    {MenuItem::kEditLeader, Command::kEditLeader},
    {MenuItem::kEditMline, Command::kEditMline},
    {MenuItem::kEditSpline, Command::kEditSpline},
    ZelSharedMenuRow::kObjectDisplay,
    ZelSharedMenuRow::kDrawAgain,
    ZelSharedMenuRow::kProperties,
};

// Returns null if no module offers mass elements.
XoRxClass* massElementClass() {
    // The dialog serves as a query: the answer comes back in the request object, not as a return
    // value.
    ZelDbMassElemParams request;
    XoApHostDialogZelDbMassElem::instance()->showDialog(&request);
    return request.massElementClass;
}

}  // namespace

std::unique_ptr<ZelUiCmd> newPlineExtCommands() {
    return std::make_unique<ZelUiCmdPlineExt>();
}

void ZelUiCmdPlineExt::registerCommands(XoEdCommandStack*, const wchar_t*) {
    constexpr int32_t kFlags = XoEdCommandFlag::UsePickfirst;
    addCommandByResourceId(L"ZelExtrudeLinework", Command::kExtrude, &extrudeLinework, kFlags,
                           HostDialogList().add(XoApHostDialogZelExtrudeLinework::instance()));
    addCommandByResourceId(L"ZelConvertLineworkToProfileDef", Command::kToProfile, &convertToProfileDef, kFlags,
                           HostDialogList()
                               .add(XoApHostDialogZelUiDlgGenericDefId::instance())
                               .add(XoApHostDialogZelUiDlgSymbolName::instance()));
    addCommandByResourceId(L"ZelConvertLineworkToMaskBlock", Command::kToMask, &convertToMaskBlock, kFlags,
                           HostDialogList().add(XoApHostDialogZelUiDlgMaskBlockWSHT::instance()));
}

XoArray<XoRxClass*> ZelUiCmdPlineExt::curveClasses() {
    return {XoDbPolyline::desc(), XoDbCircle::desc(), XoDbEllipse::desc(), XoDbSpline::desc()};
}

void ZelUiCmdPlineExt::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(curveClasses());
}

void ZelUiCmdPlineExt::extrudeLinework() {
    XoApHostDialogZelExtrudeLinework::instance()->showDialog(nullptr);
}

// --- The context menu ---

CMenu* ZelUiCmdPlineExt::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    // Compares class pointers exactly, so a class derived from one of the four gets no menu.
    if (!curveClasses().contains(objectClass))
        return nullptr;
    // One suitable curve is enough: three polylines of which one passes get the menu for closed
    // ones. An empty selection counts as not convertible.
    const bool isConvertible = std::any_of(ids.begin(), ids.end(), &Zel::isProfileCurve);
    if (objectClass == XoDbPolyline::desc())
        return loadMenu(isConvertible ? Menu::kClosedPolyline : Menu::kPolyline);
    if (objectClass == XoDbSpline::desc())
        return loadMenu(isConvertible ? Menu::kClosedSpline : Menu::kSpline);
    // Circles and ellipses share a menu, and get none at all without a suitable curve. For an
    // ellipse the circle's own entry is taken out.
    CMenu* const menu = isConvertible ? loadMenu(Menu::kCircle) : nullptr;
    if (menu && objectClass == XoDbEllipse::desc())
        menu->remove(kCircleOnlyPosition, kMenuByPosition);
    return menu;
}

int ZelUiCmdPlineExt::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}

int ZelUiCmdPlineExt::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    if (!curveClasses().contains(objectClass))
        return 0;
    int added = 0;
    // Only polylines get the mask image, and the extrusion image needs a mass element class, so a
    // circle may be left with the profile image alone.
    if (objectClass == XoDbPolyline::desc())
        added += addClassImage(MenuItem::kToMask, ZelDbMaskBlockDef::desc(), images);
    if (XoRxClass* const massElement = massElementClass())
        added += addClassImage(MenuItem::kExtrude, massElement, images);
    return added + addClassImage(MenuItem::kToProfile, ZelDbProfileDef::desc(), images);
}
