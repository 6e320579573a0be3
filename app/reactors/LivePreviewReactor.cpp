/*
 * Refuses a live preview by looking at its context, the running command and the pickfirst
 * selection.
 */
#include "app/reactors/LivePreviewReactor.h"

#include "app/Components.h"
#include "app/subsystems/Styles.h"
#include "base/entity/DbEntity.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

static bool isProductCommandRunning() {
    ZelRmCString commands;
    Zelu::getSysVar(L"CMDNAMES", commands);
    // Only the first three characters count, so a product command listed after another one is not
    // found, and an empty list gives false.
    return commands.compare(0, 3, L"ZEL") == 0;
}

static bool holdsProductObjects() {
    XoDbObjectIdArray ids;
    Zelu::getPickfirstIds(ids);
    return std::ranges::any_of(ids, [](XoDbObjectId id) {
        const XoRxClass* record = id.runtimeClass();
        return record && record->isDerivedFrom(ZelDbEntity::desc());
    });
}

ErrorStatus ZelLivePreviewReactor::previewRequest(XoEdLivePreviewContext* context, void*) {
    // The null test must come first, because the next operand dereferences the context. Selected
    // product objects refuse even a preview that belongs to a command.
    const bool isRefused = !context ||
                           (!context->isOfCommand() && (isStyledObjectBeingMade() || isProductCommandRunning())) ||
                           holdsProductObjects();
    return isRefused ? ErrorStatus::PreviewRefused : ErrorStatus::Ok;
}

std::shared_ptr<ZelLivePreviewReactor> newLivePreviewReactor() {
    auto reactor = std::make_shared<ZelLivePreviewReactor>();
    xoedAddLivePreviewReactor(reactor.get());
    return reactor;
}
