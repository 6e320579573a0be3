// A mass element is a simple solid: a box, an extruded profile or any closed body made of facets.
#pragma once

#include "base/entity/AnchorableEntity.h"
#include "host/ge/Polyhedron.h"

class ZelDbMassElem : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbMassElem)

public:
    enum class Shape { Box, Extrusion, Facets };
    // The tags of the faces of a box. For those of an extrusion see Zel::extrude. A facet body keeps its own tags.
    enum Face : uint8_t { kBottom = 1, kTop, kFront, kRight, kBack, kLeft };

    Shape shape() const { return m_facets ? Shape::Facets : m_profile ? Shape::Extrusion : Shape::Box; }
    // The sizes along the entity's own axes. The location of a box is the centre of its base.
    double width() const { return m_size.x; }
    double depth() const { return m_size.y; }
    double height() const { return m_size.z; }
    // Stretches the shape about the location. Returns InvalidInput unless all sizes are above 0, or if an arc of the
    // profile would become an ellipse.
    Volo::ErrorStatus setSize(double width, double depth, double height);
    // Both take own coordinates and return InvalidInput for a shape that encloses no volume.
    Volo::ErrorStatus setExtrusion(const ZelGeProfile& profile, double height);
    Volo::ErrorStatus setFacets(const XoGePolyhedron& body);
    XoGePolyhedron body() const;                                                        // in own coordinates
    std::shared_ptr<const ZelGeProfile> profile() const override { return m_profile; }  // null if not extruded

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
    std::shared_ptr<const ZelGeProfile> m_profile;   // only set for an extrusion
    std::shared_ptr<const XoGePolyhedron> m_facets;  // only set for a facet body
};
