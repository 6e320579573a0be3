#pragma once

#include "host/db/entities/Curve.h"
#include "host/db/objects/AnnotationScales.h"

// Leads from an arrow at its first vertex to its annotation.
class XoDbLeader : public XoDbCurve {
    XO_CLASS(XoDbLeader)

public:
    // Moves the vertices into the new plane.
    Volo::ErrorStatus setPlane(const XoGePlane& plane);
    int vertexCount() const { return static_cast<int>(m_vertices.size()); }
    const std::vector<XoGePoint3d>& vertices() const { return m_vertices; }
    XoGePoint3d vertexAt(int index) const;  // the origin for an index outside
    // Both bring the point into the plane. InvalidInput for a new vertex where the last one is, and an index outside.
    Volo::ErrorStatus appendVertex(const XoGePoint3d& point);
    Volo::ErrorStatus setVertexAt(int index, const XoGePoint3d& point);
    Volo::ErrorStatus removeLastVertex();
    bool isSplined() const { return m_isSplined; }
    Volo::ErrorStatus setToSplineLeader();
    Volo::ErrorStatus setToStraightLeader();

    XoDbObjectId annotationId() const { return m_annotation; }
    Volo::ErrorStatus attachAnnotation(XoDbObjectId annotation);
    Volo::ErrorStatus detachAnnotation();
    XoDbObjectId dimensionStyle() const { return m_style; }
    Volo::ErrorStatus setDimensionStyle(XoDbObjectId style);
    double dimscale() const { return m_scale; }  // its own; 0: that of its style
    Volo::ErrorStatus setDimscale(double scale);
    bool hasArrowHead() const { return m_hasArrowHead; }
    Volo::ErrorStatus setArrowHead(bool on);

    void setDatabaseDefaults(XoDbDatabase* database = nullptr) override;  // leaves a dimension style that is set
    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;
    Volo::ErrorStatus moveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;

    PerScaleData* perScaleData() override { return &m_scales; }
    using XoDbEntity::perScaleData;

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePlane m_plane;
    std::vector<XoGePoint3d> m_vertices;
    XoDbObjectId m_annotation, m_style;
    double m_scale = 0;
    bool m_isSplined = false, m_hasArrowHead = true;
    PerScaleData m_scales;
};
