// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Blocks.h"

void addObjectAnchorGrips() {}
void addMvBlockGrips() {}
void attachMvBlockSelectGrip() {}
void detachMvBlockSelectGrip() {}
ZelUiCmd* newMvBlockDefCommands() {
    return nullptr;
}
