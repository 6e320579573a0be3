/*
 * Goes through the selected objects one by one and sorts each into an outcome, so that one refusal
 * does not end the run. An idle document is locked first. The style is then exchanged for the one
 * of the same name in the working drawing, whose id is what the objects get. The derived classes
 * replace the lock names and the extension through which a style is checked, set and read back.
 */
#include "styles/browser/commands/ApplyingCommands.h"

#include "base/data/Access.h"
#include "base/entity/StyleExtensions.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "styles/DocumentLock.h"
#include "styles/browser/BrowserTexts.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using ZelBrowser::Text;

namespace {

bool isLayerUsable(XoDbObjectId id) {
    if (Zel::isLayerHidden(id))
        return false;
    const XoDbOpened<XoDbLayerTableRecord> layer(id);
    return layer && !layer->isLocked();
}

void printCount(int count, Text ofOne, Text ofSeveral) {
    if (count > 0)
        zelPrint(count == 1 ? ofOne : ofSeveral, count);
}

}  // namespace

ErrorStatus ZelDiImpCmdApplyStyle::execute(XoDbObjectId style) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return ErrorStatus::NoCurrentDocument;
    // While a command is running, the style is applied without a lock taken here and without
    // printing a name.
    if (!document->isQuiescent())
        return apply(style);
    // names is declared before lock and so outlives it, which keeps the character pointers given
    // to the lock valid.
    const LockNames names = getLockNames();
    const ZelDiDocumentLock lock(names.global, names.local.c_str(), document);
    if (lock.status() != ErrorStatus::Ok)
        return lock.status();
    xoutPrint(names.local + L"\n");
    return apply(style);
}

ErrorStatus ZelDiImpCmdApplyStyle::apply(XoDbObjectId style) {
    XoDbObjectId inDrawing;
    const ErrorStatus status = resolveStyle(style, inDrawing);
    return status == ErrorStatus::Ok ? applyToPickfirst(inDrawing) : status;
}

ErrorStatus ZelDiImpCmdApplyStyle::resolveStyle(XoDbObjectId style, XoDbObjectId& inDrawing) {
    ZelRmCString name;
    if (const ErrorStatus status = readName(style, name); status != ErrorStatus::Ok)
        return status;
    // The class name in the call switches off virtual dispatch. A plain execute(style) would reach
    // this class's own version and come back here without end. AlreadyInState is as good as a
    // fresh import, so the result is dropped.
    ZelDiImpStyleCmdImporting::execute(style);  // the lookup shows whether the drawing has the style now
    return findInDrawing(name, inDrawing);
}

ErrorStatus ZelDiImpCmdApplyStyle::applyToPickfirst(XoDbObjectId style) const {
    XoDbObjectIdArray selected;
    Zelu::getPickfirstIds(selected);
    if (selected.isEmpty())
        return ErrorStatus::NoDictionary;
    std::map<Outcome, int> counts;
    for (auto id = selected.rbegin(); id != selected.rend(); ++id)
        ++counts[applyTo(*id, style)];
    // An outcome that did not occur is created here with count 0 and prints nothing. If one of
    // five objects is on a locked layer and two fail, OneOnUnusableLayer is printed with 1 and
    // SomeFailed with 2; the other two are not mentioned.
    printCount(counts[Outcome::UnusableLayer], Text::OneOnUnusableLayer, Text::SomeOnUnusableLayers);
    printCount(counts[Outcome::Failed], Text::OneFailed, Text::SomeFailed);
    xoutPrint(L"\n");
    return ErrorStatus::Ok;
}

ZelDiImpCmdApplyStyle::Outcome ZelDiImpCmdApplyStyle::applyTo(XoDbObjectId object, XoDbObjectId style) const {
    const XoDbOpened<XoDbEntity> entity(object);
    if (!entity || (m_filter && !entity->isKindOf(m_filter)))
        return Outcome::NotApplicable;
    const ZelDbEntityStyleExBase* const extension = styleExtension(*entity);
    if (!extension || extension->checkStyle(*entity, style) != ErrorStatus::Ok)
        return Outcome::NotApplicable;
    // Tested after the style check, so that an object that could not take the style anyway is not
    // reported for its layer. Up to here the object is open only for read.
    if (!isLayerUsable(entity->layerId()))
        return Outcome::UnusableLayer;

    ErrorStatus status = entity->upgradeOpen();
    if (status == ErrorStatus::Ok)
        status = extension->setStyleId(*entity, style);
    if (status != ErrorStatus::Ok)
        return status == ErrorStatus::NotApplicable ? Outcome::NotApplicable : Outcome::Failed;
    // Ok from the setter is not enough: the object counts as applied only if it gives back the
    // same id. Otherwise it is passed over without a message.
    XoDbObjectId readBack;
    const bool isSet = extension->getStyleId(*entity, readBack) == ErrorStatus::Ok && readBack == style;
    return isSet ? Outcome::Applied : Outcome::NotApplicable;
}

ZelDiImpCmdApplyStyle::LockNames ZelDiImpCmdApplyStyle::getLockNames() const {
    return {L"Apply Style", zelText(Text::ApplyStyle)};
}

ZelDiImpCmdApplyStyle::LockNames ZelDiImpCmdApplySystemDef::getLockNames() const {
    return {L"Apply System Definition", zelText(Text::ApplySystemDefinition)};
}

const ZelDbEntityStyleExBase* ZelDiImpCmdApplySystemDef::styleExtension(const XoDbObject& object) const {
    return xoCast<ZelDbEntitySystemDefEx>(object.queryX(ZelDbEntitySystemDefEx::desc()));
}

ZelDiImpCmdApplyStyle::LockNames ZelDiImpCmdApplyRoutingRef::getLockNames() const {
    return {L"Apply Routing Preference", zelText(Text::ApplyRoutingPreference)};
}

const ZelDbEntityStyleExBase* ZelDiImpCmdApplyRoutingRef::styleExtension(const XoDbObject& object) const {
    return xoCast<ZelDbEntityRoutingPrefEx>(object.queryX(ZelDbEntityRoutingPrefEx::desc()));
}
