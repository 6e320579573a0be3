#include "profiles/polygons/PolygonCommands.h"

#include "app/CoreServices.h"
#include "app/subsystems/Profiles.h"
#include "base/profiles/Polygon.h"
#include "base/session/ActiveEdits.h"
#include "base/units/Ucs.h"
#include "host/ed/WinMsg.h"
#include "profiles/polygons/PolygonTexts.h"
#include "profiles/polygons/PromptPolygonCreate.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelPolygon;

namespace {

constexpr int kCreates = XoEdCommandFlag::CreatesObject, kPickfirst = XoEdCommandFlag::UsePickfirst,
              kRedraw = XoEdCommandFlag::Redraw, kModal = XoEdCommandFlag::Modal;

constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelPolygon", Command::kPolygon, &ZelUiCmdPolygon::polygon, kCreates | kRedraw},
    {L"ZelPolygonAdd", Command::kAdd, &ZelUiCmdPolygon::polygonAdd, kCreates},
    {L"ZelPolygonConvert", Command::kConvert, &ZelUiCmdPolygon::polygonConvert, kPickfirst | kRedraw},
    {L"ZelPolygonProps", Command::kProperties, &ZelUiCmdPolygon::polygonProps, kPickfirst | kRedraw},
    {L"ZelPolygonVertex", Command::kVertex, &ZelUiCmdPolygon::polygonVertex, kPickfirst},
    {L"ZelPolygonAddVertex", Command::kAddVertex, &ZelUiCmdPolygon::polygonAddVertex, kPickfirst},
    {L"ZelPolygonRemoveVertex", Command::kRemoveVertex, &ZelUiCmdPolygon::polygonRemoveVertex, kPickfirst},
    {L"ZelPolygonOpTrim", Command::kTrim, &ZelUiCmdPolygon::polygonOpTrim, kPickfirst},
    {L"ZelPolygonOp", Command::kOperation, &ZelUiCmdPolygon::polygonOp, kPickfirst},
    {L"ZelPolygonOpJoin", Command::kJoin, &ZelUiCmdPolygon::polygonOpJoin, kPickfirst},
    {L"ZelPolygonOpSubtract", Command::kSubtract, &ZelUiCmdPolygon::polygonOpSubtract, kPickfirst},
    {L"ZelPolygonOpIntersect", Command::kIntersect, &ZelUiCmdPolygon::polygonOpIntersect, kPickfirst},
    {L"ZelPolygonOpDivide", Command::kDivide, &ZelUiCmdPolygon::polygonOpDivide, kPickfirst},
    {L"ZelPolygonAsPolyline", Command::kAsPolyline, &ZelUiCmdPolygon::polygonAsPolyline, kPickfirst},
    {L"ZelPolygonToolToPline", Command::kToolToPline, &ZelUiCmdPolygon::polygonToolToPline, kPickfirst,
     &zelDialog<XoApHostDialogZelUiPropertiesPalette>},
    {L"ZelPolygonHideEdge", Command::kHideEdge, &ZelUiCmdPolygon::polygonHideEdge, kPickfirst},
    {L"ZelPolygonShowEdge", Command::kShowEdge, &ZelUiCmdPolygon::polygonShowEdge, kPickfirst},
    {L"-ZelPolygonModify", Command::kModifyCommandLine, &ZelUiCmdPolygon::polygonModifyCmdLine, kModal,
     &zelDialog<XoApHostDialogZelUiPromptPolygonModify>},
    {L"-ZelPolygonConvert", Command::kConvertCommandLine, &ZelUiCmdPolygon::polygonConvertCmdLine, kModal},
    {L"ZelPolygonAddSelected", Command::kAddSelected, &ZelUiCmdPolygon::polygonAddSelected, kCreates | kPickfirst},
};

// What is anchored along a polygon stays in place while these commands cut or unite it.
constexpr const wchar_t* kCuttingCommands[] = {L"ZelPolygonOp",          L"ZelPolygonOpTrim",
                                               L"ZelPolygonOpJoin",      L"ZelPolygonOpSubtract",
                                               L"ZelPolygonOpIntersect", L"ZelPolygonOpDivide"};

void editStyles() {
    XoApHostDialogZelPolygonStyleEditor::instance()->showDialog(nullptr);
}

constexpr bool kNotListed = false;

constexpr ZelKeywordCommand kKeywords[] = {
    {L"Add", Keyword::kAdd, &ZelUiCmdPolygon::polygonAdd},
    {L"Convert", Keyword::kConvert, &ZelUiCmdPolygon::polygonConvert},
    {L"Modify", Keyword::kModify, &ZelUiCmdPolygon::polygonModifyCmdLine,
     &zelDialog<XoApHostDialogZelUiPromptPolygonModify>, kNotListed},
    {L"Properties", Keyword::kProperties, &ZelUiCmdPolygon::polygonProps},
    {L"Style", Keyword::kStyle, &editStyles, &zelDialog<XoApHostDialogZelPolygonStyleEditor>},
    {L"Operation", Keyword::kOperation, &ZelUiCmdPolygon::polygonOp},
    {L"Vertex", Keyword::kVertex, &ZelUiCmdPolygon::polygonVertex},
};

}  // namespace

std::unique_ptr<ZelUiCmd> newPolygonCommands() {
    return std::make_unique<ZelUiCmdPolygon>();
}

void ZelUiCmdPolygon::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
    for (const wchar_t* const command : kCuttingCommands)
        zelBaseAddTrimCommand(command);
    addCommandByResourceId(L"ZelPolygonAsProfile", Command::kAsProfile, &polygonAsProfile, kPickfirst,
                           HostDialogList()
                               .add(XoApHostDialogZelUiDlgSymbolName::instance())
                               .add(XoApHostDialogZelUiDlgGenericDefId::instance()));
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

// --- Commands ---

void ZelUiCmdPolygon::polygon() {
    zelRunKeywordCommands(Text::PolygonKeywords, kKeywords);
}

void ZelUiCmdPolygon::polygonAdd() {
    ZelUiPromptPolygonCreateEx prompt;
    prompt.initStyleName();
    prompt.run();
}

void ZelUiCmdPolygon::polygonAddSelected() {
    XoDbObjectId pattern;
    if (!selectPolygon(Text::SelectOnePolygon, pattern, false))
        return;
    ZelUiPromptPolygonCreateEx prompt;
    prompt.setFromObject(pattern);
    prompt.initStyleName();
    prompt.run(false);
}

bool ZelUiCmdPolygon::selectPolygon(int32_t message, XoDbObjectId& id, bool takesPickfirst) {
    ZelUiPrEntitySetSingle prompt(zelText(message));
    prompt.addAllowedClass(ZelDbPolygon::desc());
    prompt.setIgnorePickfirst(!takesPickfirst);
    if (prompt.go() != PromptResult::Value)
        return false;
    id = prompt.selectedIds()[0];
    return true;
}

bool ZelUiCmdPolygon::selectPolygons(XoDbObjectIdArray& ids) {
    ZelUiPrEntitySet prompt(zelText(Text::SelectPolygons));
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
