/*
 * Enters a command group for ZelDbEntity and answers its request for properties with the modify
 * dialog. The manager is given this object's address, so the destructor has to take it out again.
 */
#include "companion/PropertiesGroup.h"

#include "app/CoreServices.h"
#include "base/entity/DbEntity.h"
#include "companion/dialogs/StandardDialogs.h"
#include "ui/cmd/CommandGroupManager.h"

ZelCompanionPropertiesGroup::ZelCompanionPropertiesGroup() {
    if (ZelUiCmdMgr* const manager = zelCommandGroupManager())
        manager->addCommandGroup(this);
}

ZelCompanionPropertiesGroup::~ZelCompanionPropertiesGroup() {
    if (ZelUiCmdMgr* const manager = zelCommandGroupManager())
        manager->removeCommandGroup(this);
}

void ZelCompanionPropertiesGroup::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbEntity::desc());
}

int ZelCompanionPropertiesGroup::showProperties(XoRxClass*, const XoDbObjectIdArray& ids, CWnd*, bool& handled) {
    const auto show = [&](ZelDialogForm& form) { return zelShowModifyDialog(ids, form); };
    // Only a dialog that ends with Ok counts as handled; the return value is the same in either
    // case.
    handled = ZelDialogForm::run(L"ZelUiObjectProperties", zelModifyFields(), show) == Volo::ErrorStatus::Ok;
    return true;
}
