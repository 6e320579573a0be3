// A round table: the entity class of the example module.
#pragma once

#include "base/entity/DbEntity.h"

class RoundTable : public ZelDbEntity {
    XO_CLASS(RoundTable)

public:
    double diameter() const { return m_diameter; }
    Volo::ErrorStatus setDiameter(double diameter);  // InvalidInput unless it is above 0

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    double m_diameter = 1;
};
