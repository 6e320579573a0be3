// Empty stand-ins for what is not built yet. The subsystem removes each function that it defines.
#include "app/subsystems/Layers.h"

std::shared_ptr<XoZelUkLayerStandardsList> newLayerStandards(XoDbDatabase*) {
    return nullptr;
}
void reloadLayerStandardsList(XoZelUkLayerStandardsList&) {}
void layerNameFields(XoDbDatabase*, const ZelRmCString&, ZelRmCStringArray&) {}
void setLayerKeyCallbacks() {}
void clearLayerKeyCallbacks() {}
