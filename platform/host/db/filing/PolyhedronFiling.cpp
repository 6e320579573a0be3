#include "host/db/filing/PolyhedronFiling.h"

using Volo::ErrorStatus;

ErrorStatus xodbWritePolyhedron(XoDbDwgFiler& filer, const XoGePolyhedron& body) {
    filer.writeInt32(body.color);
    filer.writeCount(body.vertices.size());
    for (const XoGePoint3d& vertex : body.vertices)
        filer.writePoint3d(vertex);
    filer.writeCount(body.cylinders.size());
    for (const XoGePolyhedron::Cylinder& cylinder : body.cylinders) {
        filer.writePoint3d(cylinder.origin);
        filer.writeVector3d(cylinder.axis);
        filer.writeDouble(cylinder.radius);
    }
    filer.writeCount(body.faces.size());
    for (const XoGePolyhedron::Face& face : body.faces) {
        filer.writeInt8(static_cast<int8_t>(face.flags));
        filer.writeInt32(face.surface);
        filer.writeCount(face.loops.size());
        for (const XoGePolyhedron::Loop& loop : face.loops) {
            filer.writeCount(loop.size());
            for (const int32_t vertex : loop)
                filer.writeInt32(vertex);
        }
    }
    return filer.status();
}

ErrorStatus xodbReadPolyhedron(XoDbDwgFiler& filer, XoGePolyhedron& read) {
    XoGePolyhedron body;
    size_t count = 0;
    filer.readInt32(body.color);
    filer.readCount(count);
    body.vertices.resize(count);
    for (XoGePoint3d& vertex : body.vertices)
        filer.readPoint3d(vertex);
    filer.readCount(count);
    body.cylinders.resize(count);
    for (XoGePolyhedron::Cylinder& cylinder : body.cylinders) {
        filer.readPoint3d(cylinder.origin);
        filer.readVector3d(cylinder.axis);
        filer.readDouble(cylinder.radius);
    }
    filer.readCount(count);
    body.faces.resize(count);
    for (XoGePolyhedron::Face& face : body.faces) {
        int8_t flags = 0;
        filer.readInt8(flags);
        face.flags = static_cast<uint8_t>(flags);
        filer.readInt32(face.surface);
        filer.readCount(count);
        face.loops.resize(count);
        for (XoGePolyhedron::Loop& loop : face.loops) {
            filer.readCount(count);
            loop.resize(count);
            for (int32_t& vertex : loop)
                filer.readInt32(vertex);
        }
    }
    if (body.isSound())
        read = std::move(body);
    else
        filer.setStatus(ErrorStatus::DamagedDrawing);
    return filer.status();
}
