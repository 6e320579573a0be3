#pragma once

#include "host/db/entities/Curve.h"

// A chain of lines and arcs in one plane. Its 2D points are in the coordinate system of the plane (see getEcs), at the
// height of the elevation. The bulge of a vertex describes the segment to the next one: tan(sweep / 4), 0 for a line.
class XoDbPolyline : public XoDbCurve {
    XO_CLASS(XoDbPolyline)

public:
    enum class SegmentKind { Line, Arc, Coincident /* both ends in one place */, None /* after the last vertex */ };
    static constexpr double kDefaultWidth = -1;  // the vertex uses the constant width

    struct Vertex {
        XoGePoint2d point;
        double bulge = 0, startWidth = kDefaultWidth, endWidth = kDefaultWidth;
    };

    XoDbPolyline() = default;
    explicit XoDbPolyline(int vertexCount) { m_vertices.reserve(vertexCount); }  // only reserves memory

    // For an index out of range, these functions return InvalidInput or zero values.
    int vertexCount() const { return static_cast<int>(m_vertices.size()); }
    const std::vector<Vertex>& vertices() const { return m_vertices; }
    Volo::ErrorStatus setVertices(std::vector<Vertex> vertices);
    // Inserts a vertex before the one at `index`. An index equal to vertexCount appends it.
    Volo::ErrorStatus insertVertex(int index, const XoGePoint2d& point, double bulge = 0,
                                   double startWidth = kDefaultWidth, double endWidth = kDefaultWidth);
    Volo::ErrorStatus removeVertex(int index);  // InvalidInput if only two are left
    XoGePoint2d pointAt(int index) const;
    XoGePoint3d worldPointAt(int index) const;
    Volo::ErrorStatus setPointAt(int index, const XoGePoint2d& point);
    double bulgeAt(int index) const;
    // Returns the widths that are drawn, so the constant width if the vertex has none.
    Volo::ErrorStatus widthsAt(int index, double& start, double& end) const;
    Volo::ErrorStatus setWidthsAt(int index, double start, double end);
    Volo::ErrorStatus setConstantWidth(double width);  // also resets the widths of the vertices
    bool hasBulges() const;
    bool hasWidths() const;  // whether any segment is drawn wider than a line

    int segmentCount() const;
    SegmentKind segmentKind(int index) const;
    Volo::ErrorStatus lineSegAt(int index, XoGeLineSeg2d& segment) const;  // InvalidInput if it is not a line
    Volo::ErrorStatus lineSegAt(int index, XoGeLineSeg3d& segment) const;
    Volo::ErrorStatus arcSegAt(int index, XoGeCircArc2d& arc) const;
    Volo::ErrorStatus arcSegAt(int index, XoGeCircArc3d& arc) const;  // in the polyline's direction

    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);  // the 2D points keep their coordinates
    double elevation() const { return m_elevation; }
    Volo::ErrorStatus setElevation(double elevation);
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);
    Volo::ErrorStatus setClosed(bool isClosed);
    bool hasLinetypeGeneration() const { return m_hasLinetypeGeneration; }  // dashes continue across vertices
    Volo::ErrorStatus setLinetypeGeneration(bool on);

    bool isClosed() const override { return m_isClosed; }
    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    // Moves the first or last vertex along its segment.
    Volo::ErrorStatus extend(bool atStart, const XoGePoint3d& point) override;
    Volo::ErrorStatus reverse() override;
    Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const override;
    Volo::ErrorStatus area(double& area) const override;
    // Replaces arcs that would become ellipses by chords.
    Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const override;
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // the vertices

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    GeParam toGe(const XoGeCurve3d& curve, double parameter) const override;
    double fromGe(const XoGeCurve3d& curve, double geParameter) const override;
    XoDbEntity* piece(double from, double to) const override;

private:
    void drawWidths(XoGiWorldDraw& context) const;
    XoGeMatrix3d planeToWorld() const;
    bool hasIndex(int index) const { return index >= 0 && index < vertexCount(); }
    const Vertex& following(int index) const { return m_vertices[(index + 1) % m_vertices.size()]; }

    std::vector<Vertex> m_vertices;
    XoGeVector3d m_normal{0, 0, 1};
    double m_elevation = 0, m_thickness = 0, m_width = 0;
    bool m_isClosed = false;
    bool m_hasLinetypeGeneration = false;
};
