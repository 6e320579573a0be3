#include "profiles/polygons/PolygonCommands.h"

#include "app/CoreServices.h"
#include "app/subsystems/Profiles.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "base/profiles/ProfileDef.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "host/ed/WinMsg.h"
#include "profiles/polygons/PromptPolygonCreate.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

enum Message : int32_t { kSelectPolygons = 8978, kPolygonKeywords = 10292, kPickPattern = 10609 };

constexpr int kCreates = XoEdCommandFlag::CreatesObject, kPickfirst = XoEdCommandFlag::UsePickfirst,
              kRedraw = XoEdCommandFlag::Redraw;

constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelPolygon", 7775, &ZelUiCmdPolygon::polygon, kCreates | kRedraw},
    {L"ZelPolygonAdd", 7777, &ZelUiCmdPolygon::polygonAdd, kCreates},
    {L"ZelPolygonConvert", 7780, &ZelUiCmdPolygon::polygonConvert, kPickfirst | kRedraw},
    {L"ZelPolygonProps", 7788, &ZelUiCmdPolygon::polygonProps, kPickfirst | kRedraw},
    {L"ZelPolygonVertex", 7791, &ZelUiCmdPolygon::polygonVertex, kPickfirst},
    {L"ZelPolygonAddVertex", 7792, &ZelUiCmdPolygon::polygonAddVertex, kPickfirst},
    {L"ZelPolygonRemoveVertex", 7793, &ZelUiCmdPolygon::polygonRemoveVertex, kPickfirst},
    {L"ZelPolygonOpTrim", 7790, &ZelUiCmdPolygon::polygonOpTrim, kPickfirst},
    {L"ZelPolygonOp", 7784, &ZelUiCmdPolygon::polygonOp, kPickfirst},
    {L"ZelPolygonOpJoin", 7786, &ZelUiCmdPolygon::polygonOpJoin, kPickfirst},
    {L"ZelPolygonOpSubtract", 7787, &ZelUiCmdPolygon::polygonOpSubtract, kPickfirst},
    {L"ZelPolygonOpIntersect", 7785, &ZelUiCmdPolygon::polygonOpIntersect, kPickfirst},
    {L"ZelPolygonOpDivide", 7782, &ZelUiCmdPolygon::polygonOpDivide, kPickfirst},
    {L"ZelPolygonAsPolyline", 7778, &ZelUiCmdPolygon::polygonAsPolyline, kPickfirst},
    {L"ZelPolygonToolToPline", 7781, &ZelUiCmdPolygon::polygonToolToPline, kPickfirst,
     &zelDialog<XoApHostDialogZelUiPropertiesPalette>},
    {L"ZelPolygonHideEdge", 11583, &ZelUiCmdPolygon::polygonHideEdge, kPickfirst},
    {L"ZelPolygonShowEdge", 11584, &ZelUiCmdPolygon::polygonShowEdge, kPickfirst},
    {L"-ZelPolygonModify", 7888, &ZelUiCmdPolygon::polygonModifyCmdLine, 0,
     &zelDialog<XoApHostDialogZelUiPromptPolygonModify>},
    {L"-ZelPolygonConvert", 7890, &ZelUiCmdPolygon::polygonConvertCmdLine, 0},
    {L"ZelPolygonAddSelected", 7889, &ZelUiCmdPolygon::polygonAddSelected, kCreates | kPickfirst},
};

void editStyles() {
    XoApHostDialogZelPolygonStyleEditor::instance()->showDialog(nullptr);
}

constexpr ZelKeywordCommand kKeywords[] = {
    {L"Add", 9869, 9435, &ZelUiCmdPolygon::polygonAdd},
    {L"Convert", 9871, 9437, &ZelUiCmdPolygon::polygonConvert},
    {L"Modify", 9877, 9443, &ZelUiCmdPolygon::polygonModifyCmdLine, &zelDialog<XoApHostDialogZelUiPromptPolygonModify>,
     false},
    {L"Properties", 9882, 9448, &ZelUiCmdPolygon::polygonProps},
    {L"Style", 9883, 9449, &editStyles, &zelDialog<XoApHostDialogZelPolygonStyleEditor>},
    {L"Operation", 9878, 9444, &ZelUiCmdPolygon::polygonOp},
    {L"Vertex", 9885, 9451, &ZelUiCmdPolygon::polygonVertex},
};

// --- The context menu ---

constexpr int32_t kMenu = 8322;
constexpr int kVertexSubMenu = 5;  // its position there
constexpr int32_t kAddSelected = 8380, kAsPolyline = 8381, kAsProfile = 8382, kEditStyle = 8387, kCopyStyle = 11196,
                  kHideEdge = 11581, kShowEdge = 11582;

// An item sends the local name of a command. Those without a handler here belong to other modules of the family.
struct MenuRow {
    int32_t item, commandText;
    bool wrapsUpInactive = true;
};
constexpr MenuRow kMenuRows[] = {
    {7520, 7777, false}, {7521, 7780},        {7522, 7782},       {7523, 7888},       {7524, 7785},
    {7525, 7786},        {7526, 7787},        {7527, 7788},       {7528, 7789},       {7529, 7790},
    {7530, 7792},        {7531, 7793},        {8389, 7792},       {8390, 7793},       {kAddSelected, 7889, false},
    {kAsPolyline, 7778}, {kAsProfile, 7779},  {kEditStyle, 7776}, {8443, 7930},       {8503, 7950},
    {8542, 8018},        {kCopyStyle, 11197}, {kHideEdge, 11583}, {kShowEdge, 11584},
};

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

ZelUiCmd* newPolygonCommands() {
    return new ZelUiCmdPolygon;
}

void ZelUiCmdPolygon::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

void ZelUiCmdPolygon::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbPolygon::desc());
}

ErrorStatus ZelUiCmdPolygon::setObjectDefaults(XoDbObject* object, XoDbDatabase* db) {
    auto* const polygon = xoCast<ZelDbPolygon>(object);
    if (!polygon)
        return ErrorStatus::InvalidInput;
    polygon->initFromDatabase(db);
    polygon->setOutline({{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}});
    Zel::setUpNewEntity(*polygon, db);
    return ErrorStatus::Ok;
}

CMenu* ZelUiCmdPolygon::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    std::unique_ptr<CMenu> menu(objectClass == ZelDbPolygon::desc() ? loadMenu(kMenu) : nullptr);
    if (!menu)
        return nullptr;
    // Rank and section, see ZelUiCmdMgr.
    menu->setData(kAddSelected, 0x09);
    menu->setData(kEditStyle, 0xFB);
    menu->setData(kCopyStyle, 0x0C);
    if (ids.length() != 1) {
        menu->remove(kVertexSubMenu, kMenuByPosition);
        menu->remove(kHideEdge);
        menu->remove(kShowEdge);
    }
    if (!haveOneStyle(ids)) {
        menu->remove(kEditStyle);
        menu->remove(kCopyStyle);
    }
    return menu.release();
}

int ZelUiCmdPolygon::onMenuCommand(int32_t item) {
    for (const MenuRow& row : kMenuRows)
        if (row.item == item)
            return sendCommand(row.commandText, row.wrapsUpInactive);
    return 0;
}

int ZelUiCmdPolygon::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    constexpr int kDrawAnother = 127;  // of the common images
    if (!objectClass || !objectClass->isDerivedFrom(ZelDbPolygon::desc()))
        return 0;
    return addClassImage(kAsPolyline, XoDbPolyline::desc(), images) +
           addClassImage(kAsProfile, ZelDbProfileDef::desc(), images) +
           addClassImage(kEditStyle, ZelDbPolygonStyle::desc(), images) + addImage(kAddSelected, kDrawAnother, images);
}

// --- Commands ---

void ZelUiCmdPolygon::polygon() {
    zelRunKeywordCommands(kPolygonKeywords, kKeywords);
}

void ZelUiCmdPolygon::polygonAdd() {
    ZelUiPromptPolygonCreateEx prompt;
    prompt.initStyleName();
    prompt.run();
}

void ZelUiCmdPolygon::polygonAddSelected() {
    XoDbObjectId pattern;
    if (!selectPolygon(kPickPattern, pattern, false))
        return;
    ZelUiPromptPolygonCreateEx prompt;
    prompt.setFromObject(pattern);
    prompt.initStyleName();
    prompt.run(false);
}

bool ZelUiCmdPolygon::selectPolygon(int32_t message, XoDbObjectId& id, bool takesPickfirst) {
    ZelUiPrEntitySetSingle prompt(zelText(message).c_str());
    prompt.addAllowedClass(ZelDbPolygon::desc());
    prompt.setIgnorePickfirst(!takesPickfirst);
    if (prompt.go() != PromptResult::Value)
        return false;
    id = prompt.selectedIds()[0];
    return true;
}

bool ZelUiCmdPolygon::selectPolygons(XoDbObjectIdArray& ids) {
    ZelUiPrEntitySet prompt(zelText(kSelectPolygons).c_str(), nullptr);
    prompt.addAllowedClass(ZelDbPolygon::desc());
    prompt.setRejectLocked(true);
    if (prompt.go() != PromptResult::Value)
        return false;
    ids = prompt.selectedIds();
    return true;
}

void ZelUiCmdPolygon::polygonProps() {
    XoDbObjectIdArray ids;
    bool isShown = false;
    if (selectPolygons(ids))
        zelCommandGroupManager()->showProperties(ZelDbPolygon::desc(), ids, VoloGetCurrentDwgView(), isShown, true);
}

void ZelUiCmdPolygon::polygonModifyCmdLine() {
    ZelUiPromptPolygonModifyParams request;
    if (selectPolygons(request.ids))
        XoApHostDialogZelUiPromptPolygonModify::instance()->showDialog(&request);
}
