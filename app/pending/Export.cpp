// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Export.h"

void addExportPackaging(ZelBundlorManager&) {}
void removeExportPackaging(ZelBundlorManager&) {}
void registerBundlorHandlers() {}
void unregisterBundlorHandlers() {}
ZelUiCmd* newExportToMorvaneCommands() {
    return nullptr;
}
