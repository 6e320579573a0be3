#pragma once

#include "base/grip/GripFactory.h"

// Offers the points that an entity reports itself, which for a product entity is its location. The grip manager uses it
// for the classes that only supplementary factories serve.
class ZelGripFactoryPlain : public ZelGripFactory {
public:
    ZelGripFactoryPlain() : ZelGripFactory(nullptr, nullptr, 0) {}

    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
};
