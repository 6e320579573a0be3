// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Commands.h"

std::shared_ptr<ZelSpatialTreePointMonitor> newSpatialTreeMonitor() {
    return nullptr;
}
