// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Blocks.h"

std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase*) {
    return nullptr;
}
void flushAnchors(ZelAnchorReactor&) {}
XoDbObjectIdArray* anchorIds(ZelAnchorReactor&, ZelAnchorList) {
    return nullptr;
}
void setAnchorSubject(ZelAnchorReactor&, XoDbObjectId) {}
void addObjectAnchorGrips() {}
void addMvBlockGrips() {}
void attachMvBlockSelectGrip() {}
void detachMvBlockSelectGrip() {}
ZelUiCmd* newMvBlockDefCommands() {
    return nullptr;
}
ZelUiCmd* newAnchorCommands() {
    return nullptr;
}
