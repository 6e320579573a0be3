// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Profiles.h"

void addInPlaceProfileGrips() {}
ZelUiCmd* newProfileDefCommands() {
    return nullptr;
}
ZelUiCmd* newEditInPlaceProfileCommands() {
    return nullptr;
}
std::shared_ptr<XoEdSSGetFilter> newInPlaceEditSelectionReactor(XoApDocument*) {
    return nullptr;
}
bool isEditInViewEndingCommand(const wchar_t*) {
    return false;
}
void beginInplaceEdit(XoDbDatabase*, ZelDocumentDataZelCore&) {}
void attachEditInViewMessage(XoDbDatabase*) {}
bool redirectPickfirstToFirstComponent(const XoDbObjectIdArray&) {
    return false;
}
bool redirectPickfirstToEditObject(const XoDbObjectIdArray&) {
    return false;
}
bool redirectPickfirstSetToComponent(const XoDbObjectIdArray&) {
    return false;
}
