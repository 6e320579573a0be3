// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Layout.h"

void addLayoutCurveGrips() {}
ZelUiCmd* newLayoutGrid2dCommands() {
    return nullptr;
}
ZelUiCmd* newLayoutGrid3dCommands() {
    return nullptr;
}
ZelUiCmd* newLayoutCurveCommands() {
    return nullptr;
}
