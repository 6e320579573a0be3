#pragma once

#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"

// A test entity of 10 x 10 x 10 units. From above it shows an outline and a diagonal, from other directions a body.
class Crate : public ZelDbEntity {
    XO_CLASS(Crate)

public:
    static constexpr int64_t kOutline = 1, kDiagonal = 2, kBody = 3;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    ZelDispItem::Look diagonalLook;
};
