// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Tools.h"

std::shared_ptr<XoEdSubSelectFilter> newDynamicUcsFilter(XoApDocument*) {
    return nullptr;
}
std::shared_ptr<XoEdCommandStackReactor> newConstraintCommandStackReactor() {
    return nullptr;
}
void detachConstraintCommandReactors() {}
void addTemporaryConstraintRemover() {}
void removeTemporaryConstraintRemover() {}
void addConstraintBarExtension() {}
void removeConstraintBarExtension() {}
ZelUiCmd* newDraftingToolCommands() {
    return nullptr;
}
ZelUiCmd* newEntRefCommands() {
    return nullptr;
}
ZelUiCmd* newConnectionGraphCommands() {
    return nullptr;
}
ZelUiCmd* newPlineExtCommands() {
    return nullptr;
}
ZelUiCmd* newIsolateObjectsCommands() {
    return nullptr;
}
