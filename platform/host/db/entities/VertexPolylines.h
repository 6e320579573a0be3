// Polylines whose vertices are separate objects of the drawing.
#pragma once

#include "host/db/entities/Curve.h"
#include "host/db/entities/OwnedEntities.h"

// One corner of a chain, together with the data of the segment that it belongs to. 3D polylines
// use only the position, as their curve consists of straight lines.
class XoDbPolylineVertex : public XoDbEntity {
    XO_CLASS(XoDbPolylineVertex)

public:
    XoDbPolylineVertex() = default;
    explicit XoDbPolylineVertex(const XoGePoint3d& position, double bulge = 0, double startWidth = 0,
                                double endWidth = 0)
        : m_position(position), m_bulge(bulge), m_startWidth(startWidth), m_endWidth(endWidth) {}

    // For a 2D polyline, a point in the coordinate system of its plane; z is ignored.
    const XoGePoint3d& position() const { return m_position; }
    Volo::ErrorStatus setPosition(const XoGePoint3d& position);
    double bulge() const { return m_bulge; }
    Volo::ErrorStatus setBulge(double bulge);
    double startWidth() const { return m_startWidth; }
    double endWidth() const { return m_endWidth; }
    // Both widths are set together, since they describe the two ends of one segment.
    Volo::ErrorStatus setWidths(double start, double end);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePoint3d m_position;
    // The bulge is the tangent of a quarter of the arc's angle, so 0 is a straight segment and 1 a
    // half circle. Its sign tells the side, which is why mirroring and reversing negate it.
    double m_bulge = 0, m_startWidth = 0, m_endWidth = 0;
};

// The common base of 2D and 3D polylines; it has no runtime class.
class XoDbVertexPolyline : public XoDbCurve {
public:
    int vertexCount() const { return m_vertices.count(); }
    const XoDbObjectIdArray& vertexIds() const { return m_vertices.ids(); }  // empty outside a drawing
    XoDbObjectId sequenceEndId() const { return m_vertices.sequenceEndId(); }
    // Takes ownership of the vertex. If the polyline is in a drawing, the vertex stays open for write.
    Volo::ErrorStatus appendVertex(XoDbPolylineVertex* vertex, XoDbObjectId* id = nullptr);
    // The polyline may be const even if the vertices are opened for write, because they are
    // objects of their own. Calls come in chain order.
    void forEachVertex(XoDb::OpenMode mode, const std::function<void(XoDbPolylineVertex&)>& call) const;
    Volo::ErrorStatus setClosed(bool isClosed);

    // Closing adds a segment from the last vertex to the first without adding a vertex.
    bool isClosed() const override { return m_isClosed; }
    Volo::ErrorStatus reverse() override;
    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;
    // Replaces the vertices too, but only if the base class could copy the rest.
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;
    XoRxObject* clone() const override;  // includes the vertices
    // Unlike vertexIds, this list also includes the sequence end.
    XoDbObjectIdArray subentityIds() const override { return m_vertices.idsWithEnd(); }

protected:
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    // Vertices can be appended before the polyline is in a drawing. They are handed to the drawing
    // here, once the polyline itself has been added.
    void subAppended() override { m_vertices.placeIn(*this); }
    // Visits the owned entities without filtering by class and opens them for write, unlike
    // forEachVertex, which takes a mode.
    void forEachSubentity(const std::function<void(XoDbEntity&)>& call) override;
    GeParam toGe(const XoGeCurve3d& curve, double parameter) const override;
    double fromGe(const XoGeCurve3d& curve, double geParameter) const override;

    // The identity suits vertices stored in world coordinates. A class that stores them otherwise
    // must override this, or its grips would appear and move in the wrong place.
    virtual XoGeMatrix3d verticesToWorld() const { return {}; }
    std::vector<XoDbPolylineVertex*> readVertices() const;

    XoDbOwnedEntities m_vertices;
    bool m_isClosed = false;
};

// A flat polyline with arcs and widths. Offsetting and splitting it returns objects of the class XoDbPolyline.
class XoDb2dPolyline : public XoDbVertexPolyline {
    XO_CLASS(XoDb2dPolyline)

public:
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    double elevation() const { return m_elevation; }
    Volo::ErrorStatus setElevation(double elevation);
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);
    // The basis of most geometry queries of this class. The caller owns the result, and changes to
    // it don't come back.
    std::unique_ptr<class XoDbPolyline> toPolyline() const;  // a copy outside the drawing

    std::unique_ptr<XoGeCurve3d> geCurve() const override;
    Volo::ErrorStatus split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const override;
    Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const override;
    Volo::ErrorStatus area(double& area) const override;
    // May return an object of another class if the matrix scales a polyline with arcs unevenly.
    Volo::ErrorStatus transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const override;
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    XoGeMatrix3d verticesToWorld() const override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // Has length 1 when set through setNormal, which refuses a zero vector.
    XoGeVector3d m_normal{0, 0, 1};
    // The elevation is the signed distance of the plane from the world origin along the normal.
    double m_elevation = 0, m_thickness = 0;
};

// A chain of straight segments in space.
class XoDb3dPolyline : public XoDbVertexPolyline {
    XO_CLASS(XoDb3dPolyline)

public:
    XoDb3dPolyline() = default;
    XoDb3dPolyline(const std::vector<XoGePoint3d>& points, bool isClosed);

    // Null for fewer than two vertices.
    std::unique_ptr<XoGeCurve3d> geCurve() const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    // Returns a new open polyline with this one's properties. Parameters count vertices, so 1.5 is
    // the middle of the second segment.
    XoDbEntity* piece(double from, double to) const override;
};
