#pragma once

#include "host/db/entities/Curve.h"
#include "host/db/objects/AnnotationScales.h"

// A line with an arrow at its first vertex that connects an annotation with the place it describes.
class XoDbLeader : public XoDbCurve {
    XO_CLASS(XoDbLeader)

public:
    // Moves the vertices into the new plane.
    Volo::ErrorStatus setPlane(const XoGePlane& plane);
    int vertexCount() const { return static_cast<int>(m_vertices.size()); }
    const std::vector<XoGePoint3d>& vertices() const { return m_vertices; }
    XoGePoint3d vertexAt(int index) const;  // the origin if the index is out of range
    // These project the point onto the plane. They return InvalidInput for an index out of range, and for a new vertex
    // at the place of the last one.
    Volo::ErrorStatus appendVertex(const XoGePoint3d& point);
    Volo::ErrorStatus setVertexAt(int index, const XoGePoint3d& point);
    bool isSplined() const { return m_isSplined; }
    Volo::ErrorStatus setToSplineLeader();

    XoDbObjectId annotationId() const { return m_annotation; }
    Volo::ErrorStatus attachAnnotation(XoDbObjectId annotation);
    Volo::ErrorStatus releaseAnnotation() { return assign(m_annotation, XoDbObjectId()); }
    XoDbObjectId dimensionStyle() const { return m_style; }
    Volo::ErrorStatus setDimensionStyle(XoDbObjectId style);
    Volo::ErrorStatus setDimscale(double scale);  // 0 means the scale of its style
    Volo::ErrorStatus setArrowHead(bool on);
    double arrowSize() const;  // for the first of its annotation scales

    void setDatabaseDefaults(XoDbDatabase* database = nullptr) override;  // keeps a dimension style that is set
    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

    PerScaleData* perScaleData() override { return &m_scales; }
    using XoDbEntity::perScaleData;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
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
