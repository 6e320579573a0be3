// A plain solid of the product: a box on its base, an extruded profile, or any closed body of facets.
#pragma once

#include "base/entity/AnchorableEntity.h"
#include "host/ge/Polyhedron.h"

class ZelDbMassElem : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbMassElem)

public:
    enum class Shape { Box, Extrusion, Facets };
    // Tags of the faces of a box, the same whatever its size. For an extrusion see Zel::extrude; facets keep their own.
    enum Face : uint8_t { kBottom = 1, kTop, kFront, kRight, kBack, kLeft };

    Shape shape() const { return m_facets ? Shape::Facets : m_profile ? Shape::Extrusion : Shape::Box; }
    // Along the own axes. The location of a box is the middle of its base.
    double width() const { return m_size.x; }
    double depth() const { return m_size.y; }
    double height() const { return m_size.z; }
    // Stretches the shape about the location. Returns InvalidInput unless all are above 0, and if an arc of the profile
    // would become an ellipse.
    Volo::ErrorStatus setSize(double width, double depth, double height);
    // Both take own coordinates, and return InvalidInput for what encloses no volume.
    Volo::ErrorStatus setExtrusion(const ZelGeProfile& profile, double height);
    Volo::ErrorStatus setFacets(const XoGePolyhedron& body);
    XoGePolyhedron body() const;                                                        // in own coordinates
    std::shared_ptr<const ZelGeProfile> profile() const override { return m_profile; }  // of an extrusion

    const wchar_t* layerKeyName() const override;
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    bool offersFaces() const override;
    int materialComponentCount() const override { return 1; }
    XoDbExtents anchoredExtents() const override;
    Volo::ErrorStatus fitToSize(const XoGeVector3d& size) override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool stretchTo(const XoGeVector3d& size);
    XoGePolyhedron box() const;
    ZelDispItem::Graphics planOutline() const;

    XoGeVector3d m_size{1, 1, 1};
    std::shared_ptr<const ZelGeProfile> m_profile;   // only of an extrusion
    std::shared_ptr<const XoGePolyhedron> m_facets;  // only of a facet body
};
