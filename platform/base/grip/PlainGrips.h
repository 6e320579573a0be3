#pragma once

#include "base/grip/GripFactory.h"

// Creates grips from the entity's own grip points; a product entity has one, its location. The grip manager uses this
// factory for classes that only supplementary factories serve.
class ZelGripFactoryPlain : public ZelGripFactory {
public:
    ZelGripFactoryPlain() : ZelGripFactory(nullptr, nullptr, 0) {}

    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
};
