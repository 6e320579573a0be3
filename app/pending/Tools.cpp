// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Tools.h"

ZelUiCmd* newDraftingToolCommands() {
    return nullptr;
}
