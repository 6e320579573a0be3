// A plain solid of the product: a box on its base.
#pragma once

#include "base/entity/AnchorableEntity.h"
#include "host/ge/Polyhedron.h"

class ZelDbMassElem : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbMassElem)

public:
    // Tags of the faces, the same whatever its size.
    enum Face : uint8_t { kBottom = 1, kTop, kFront, kRight, kBack, kLeft };

    // Along the own axes; its location is the middle of the base.
    double width() const { return m_size.x; }
    double depth() const { return m_size.y; }
    double height() const { return m_size.z; }
    Volo::ErrorStatus setSize(double width, double depth, double height);  // InvalidInput unless all are above 0
    XoGePolyhedron body() const;                                           // in own coordinates

    const wchar_t* layerKeyName() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    bool offersFaces() const override;
    int materialComponentCount() const override { return 1; }
    Volo::ErrorStatus fitToSize(const XoGeVector3d& size) override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGeVector3d m_size{1, 1, 1};
};
