// Called only by other modules.
// Collects the shape of objects as facet bodies, for writing IFC geometry.
//
// Filled areas, shells and meshes become faces of the "face body". Finishing stitches them together and moves them into
// the "total body". What is drawn as a body stays whole, in a list. Lines and traits are ignored. Modeler errors are
// printed and never leave the stream.
#pragma once

#include "base/display/StreamVolo.h"
#include "siblings/modeler/Ostrel.h"

class ZelStreamCollectIfcGeometry : public ZelStreamVolo {
    XO_CLASS(ZelStreamCollectIfcGeometry)

public:
    ZelStreamCollectIfcGeometry() = default;
    explicit ZelStreamCollectIfcGeometry(XoDbDatabase* database);

    // Adds the faces to the total if they enclose a volume, and discards them otherwise. Returns the total in `total`.
    virtual void finishBody(Ostrel::Body& total);
    virtual void reset();  // Empties the total and the list, but keeps unfinished faces.
    // If the faces are not a valid solid, adds them to the total and returns that in `total`.
    void addFacesIfNotSolid(Ostrel::Body& total);
    // Appends the total, the face body and the listed bodies. Returns whether the face body is a valid solid.
    bool collectBodies(std::vector<Ostrel::Body>& bodies);

    void body(const Ostrel::Body& body) override { m_bodies.push_back(body); }
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    // A hole becomes a separate face.
    void shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
               const uint8_t* edgeFlags = nullptr, const ZelFaceData* faceData = nullptr) override;
    // The first value of `faceData` decides for all faces.
    void mesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData = nullptr) override;
    void polygon(const XoGePoint3d*, const uint8_t*, int) override {}

    bool streamQuery1() const override { return false; }
    bool streamQuery3() const override { return false; }
    bool streamQuery5() const override { return false; }
    bool streamQuery6() const override { return true; }

    void pushEntity(XoDbEntity*) override {}
    void pushEntity(XoDbEntity*, bool) override {}
    void popEntity() override {}
    void pushLayer(XoDbObjectId) override {}
    void popLayer() override {}
    void pushColor(const XoCmColor&) override {}
    void pushColor(int) override {}
    void popColor() override {}
    void pushLinetype(XoDbObjectId) override {}
    void popLinetype() override {}
    void pushStreamAttribute(int) override {}
    void popStreamAttribute() override {}
    void pushLineweight(int) override {}
    void popLineweight() override {}
    void pushLinetypeScale(double) override {}
    void popLinetypeScale() override {}

private:
    void addFace(const std::vector<XoGePoint3d>& outline);
    bool stitchFaces();
    template <class Step>
    void dropFacesOnError(Step step);

    Ostrel::Body m_total, m_faces;
    std::vector<Ostrel::Body> m_bodies;
};
