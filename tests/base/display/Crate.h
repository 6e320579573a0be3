#pragma once

#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"

// An object of 10 x 10 x 10 that is two lines when seen from above and a body else.
class Crate : public ZelDbEntity {
    XO_CLASS(Crate)

public:
    static constexpr int64_t kOutline = 1, kDiagonal = 2, kBody = 3;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    ZelDispItem::Look diagonalLook;
};
