// Faces with three or four corners, and bodies made of facets.
#pragma once

#include "host/db/entities/Entity.h"
#include "host/ge/Polyhedron.h"

// A face whose corners need not lie in one plane, with a visibility bit for each edge. Edge 0
// starts at corner 0, and edge 3 closes the outline.
class XoDbFace : public XoDbEntity {
    XO_CLASS(XoDbFace)

public:
    XoDbFace() = default;
    XoDbFace(const XoGePoint3d& a, const XoGePoint3d& b, const XoGePoint3d& c, const XoGePoint3d& d);

    // The index wraps here, so 5 reads corner 1, whereas setVertexAt refuses 5 with InvalidInput.
    const XoGePoint3d& vertexAt(int index) const { return m_corners[index & 3]; }  // a triangle's last two are equal
    Volo::ErrorStatus setVertexAt(int index, const XoGePoint3d& point);
    // With a mask of 4 (binary 100), edge 2 gives 4 >> 2 & 1 = 1 and is hidden; the other three
    // give 0.
    bool isEdgeVisible(int index) const { return !(m_hiddenEdges >> (index & 3) & 1); }
    Volo::ErrorStatus setEdgeVisible(int index, bool isVisible);

    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;  // NotApplicable
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoGePoint3d m_corners[4];
    // Bit i hides edge i, and 0 shows them all. The upper four bits stay clear.
    uint8_t m_hiddenEdges = 0;
};

// The common base of solids and traces; it has no runtime class. The outline connects the corners 0, 1, 3 and 2.
class XoDbFilledArea : public XoDbEntity {
public:
    const XoGePoint3d& pointAt(int index) const { return m_corners[index & 3]; }
    Volo::ErrorStatus setPointAt(int index, const XoGePoint3d& point);
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);
    double thickness() const { return m_thickness; }
    Volo::ErrorStatus setThickness(double thickness);

    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;  // NotApplicable
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;
    XoGeMatrix3d getEcs() const override;
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    XoDbFilledArea() = default;
    XoDbFilledArea(const XoGePoint3d& a, const XoGePoint3d& b, const XoGePoint3d& c, const XoGePoint3d& d);
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // These are world points, not coordinates of getEcs: transforms apply the matrix to them
    // directly and drawing passes them on unchanged.
    XoGePoint3d m_corners[4];
    // setNormal brings it to unit length and refuses a zero vector. It defines both plane and
    // getEcs.
    XoGeVector3d m_normal{0, 0, 1};
    // A transform multiplies it by the height scale of the move, not by the scale within the
    // plane.
    double m_thickness = 0;
};

// Differs from XoDbTrace only in its runtime class; geometry, drawing and filing are in the base.
class XoDbSolid : public XoDbFilledArea {
    XO_CLASS(XoDbSolid)

public:
    XoDbSolid() = default;
    XoDbSolid(const XoGePoint3d& a, const XoGePoint3d& b, const XoGePoint3d& c, const XoGePoint3d& d)
        : XoDbFilledArea(a, b, c, d) {}
};
class XoDbTrace : public XoDbFilledArea {
    XO_CLASS(XoDbTrace)

public:
    XoDbTrace() = default;
    XoDbTrace(const XoGePoint3d& a, const XoGePoint3d& b, const XoGePoint3d& c, const XoGePoint3d& d)
        : XoDbFilledArea(a, b, c, d) {}
};

// The common base of entities made of facets; it has no runtime class. Copies share the facets until they change.
class XoDbFacetEntity : public XoDbEntity {
public:
    // The reference is good only until the body is replaced: setBody, a transform or fileIn can
    // release the polyhedron behind it.
    const XoGePolyhedron& body() const { return *m_body; }
    Volo::ErrorStatus setBody(const XoGePolyhedron& body);  // returns InvalidInput for an inconsistent one
    bool isNull() const { return m_body->isEmpty(); }

    Volo::ErrorStatus explode(XoArray<XoDbEntity*>& pieces) const override;     // appends a surface for each face
    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;  // the centre of its extents

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    // Starts with an empty body, so isNull holds until setBody or fileIn supplies facets.
    XoDbFacetEntity();
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // Never null, even for an empty body. The facets are const because several entities can point
    // to them, so a change has to replace the pointer.
    std::shared_ptr<const XoGePolyhedron> m_body;
};

// Adds only the volume to what the base does.
class XoDb3dSolid : public XoDbFacetEntity {
    XO_CLASS(XoDb3dSolid)

public:
    double volume() const { return body().volume(); }
};

// This is also the class of the pieces from XoDbFacetEntity::explode, where each has a body of one
// face.
class XoDbSurface : public XoDbFacetEntity {
    XO_CLASS(XoDbSurface)
};
