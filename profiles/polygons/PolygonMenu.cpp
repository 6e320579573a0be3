// The context menu of polygons.
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "base/profiles/ProfileDef.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelPolygon;

namespace {

// Positions count from 0, so this is the sixth entry of the menu. It has to be changed if entries
// are added or moved before it.
constexpr int kVertexSubMenuPosition = 5;
constexpr int kAddSelectedImage = 127;  // One of the common images.
constexpr uintptr_t kAddSelectedPlace = zelMenuPlace(9), kEditStylePlace = zelMenuPlace(11, 15),
                    kCopyStylePlace = zelMenuPlace(12);

// Links each menu item to the command that onMenuCommand sends for it, so a new item needs a row
// here. Two items may share a command: kAddVertex and kVertexAdd both send Command::kAddVertex.
constexpr ZelMenuRow kMenuRows[] = {
    {.item = MenuItem::kAdd, .commandText = Command::kAdd, .wrapsUpInactive = false},
    {MenuItem::kConvert, Command::kConvert},
    {MenuItem::kDivide, Command::kDivide},
    {MenuItem::kModify, Command::kModifyCommandLine},
    {MenuItem::kIntersect, Command::kIntersect},
    {MenuItem::kJoin, Command::kJoin},
    {MenuItem::kSubtract, Command::kSubtract},
    {MenuItem::kProperties, Command::kProperties},
    {MenuItem::kStyles, Command::kStyles},
    {MenuItem::kTrim, Command::kTrim},
    {MenuItem::kAddVertex, Command::kAddVertex},
    {MenuItem::kRemoveVertex, Command::kRemoveVertex},
    {.item = MenuItem::kAddSelected, .commandText = Command::kAddSelected, .wrapsUpInactive = false},
    {MenuItem::kAsPolyline, Command::kAsPolyline},
    {MenuItem::kAsProfile, Command::kAsProfile},
    {MenuItem::kEditStyle, Command::kStyleEdit},
    {MenuItem::kVertexAdd, Command::kAddVertex},
    {MenuItem::kVertexRemove, Command::kRemoveVertex},
    {MenuItem::kHideEdge, Command::kHideEdge},
    {MenuItem::kShowEdge, Command::kShowEdge},
    ZelSharedMenuRow::kObjectDisplay,
    ZelSharedMenuRow::kDrawAgain,
    ZelSharedMenuRow::kProperties,
    ZelSharedMenuRow::kCopyStyle,
};

// The style found first becomes the one that later polygons must match, so styles A, A, B fail at
// the third. A polygon that cannot be opened or has no style also gives false, and so does an
// empty selection, because common stays null.
bool haveOneStyle(const XoDbObjectIdArray& polygons) {
    XoDbObjectId common;
    for (const XoDbObjectId id : polygons) {
        const XoDbOpened<ZelDbPolygon> polygon(id);
        const XoDbObjectId style = polygon ? polygon->styleId() : XoDbObjectId();
        if (style.isNull() || (!common.isNull() && style != common))
            return false;
        common = style;
    }
    return !common.isNull();
}

}  // namespace

CMenu* ZelUiCmdPolygon::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    // Accepts only the polygon class itself, while addMenuImages also accepts classes derived from
    // it. For other classes the pointer stays null, and so does the result.
    std::unique_ptr<CMenu> menu(objectClass == ZelDbPolygon::desc() ? loadMenu(kContextMenu) : nullptr);
    if (!menu)
        return nullptr;
    menu->setData(MenuItem::kAddSelected, kAddSelectedPlace);
    menu->setData(MenuItem::kEditStyle, kEditStylePlace);
    menu->setData(ZelSharedMenuRow::kCopyStyle.item, kCopyStylePlace);
    // Vertices and edges are edited on a single polygon. The submenu has to go first: it is found
    // by position, and removing an entry above it would shift it.
    if (ids.length() != 1) {
        menu->remove(kVertexSubMenuPosition, kMenuByPosition);
        menu->remove(MenuItem::kHideEdge);
        menu->remove(MenuItem::kShowEdge);
    }
    // Both entries act on the style of the selection, so they make sense only if there is exactly
    // one.
    if (!haveOneStyle(ids)) {
        menu->remove(MenuItem::kEditStyle);
        menu->remove(ZelSharedMenuRow::kCopyStyle.item);
    }
    // From here on the caller owns the menu. Until then the unique_ptr destroys it on an early
    // return.
    return menu.release();
}

int ZelUiCmdPolygon::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}

// Returns the sum of what the four calls report, or 0 for a null or foreign class.
int ZelUiCmdPolygon::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    if (!objectClass || !objectClass->isDerivedFrom(ZelDbPolygon::desc()))
        return 0;
    return addClassImage(MenuItem::kAsPolyline, XoDbPolyline::desc(), images) +
           addClassImage(MenuItem::kAsProfile, ZelDbProfileDef::desc(), images) +
           addClassImage(MenuItem::kEditStyle, ZelDbPolygonStyle::desc(), images) +
           addImage(MenuItem::kAddSelected, kAddSelectedImage, images);
}
