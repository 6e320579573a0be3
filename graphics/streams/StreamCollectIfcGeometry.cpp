/*
 * Gathers drawn areas as faces in m_faces, and drawn bodies in m_bodies. The callers then finish
 * the faces into m_total or collect everything as it stands. Stitching works on m_faces in place,
 * and a modeler error empties it, so later faces start afresh while the total stays.
 */
#include "graphics/streams/StreamCollectIfcGeometry.h"

#include "base/geometry/BodyTools.h"
#include "base/geometry/Constants.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamCollectIfcGeometry, ZelStreamVolo, xorxMake<ZelStreamCollectIfcGeometry>)

ZelStreamCollectIfcGeometry::ZelStreamCollectIfcGeometry(XoDbDatabase* database) : ZelStreamVolo(database) {
    ZelStreamVolo::pushOption(true);
    setStreamSwitch2(false);
    setStreamSwitch1(false);
}

// --- Making faces ---

void ZelStreamCollectIfcGeometry::addFace(const std::vector<XoGePoint3d>& outline) {
    // Outlines with too few points or hardly any area are dropped without a message.
    if (outline.size() < 3 || Zel::polygonArea(outline.data(), static_cast<int>(outline.size())) <= ZelGe::smallArea)
        return;
    try {
        m_faces.addFace(outline);
    } catch (const Ostrel::ErrorCode& error) {  // The outline is not flat.
        Zel::reportModelerError(error.code());
    }
}

void ZelStreamCollectIfcGeometry::polyline(const XoGePoint3d* vertices, int count, bool, int kind, int64_t) {
    if (kind == kFilledArea && count > 0)
        addFace({vertices, vertices + count});
}

void ZelStreamCollectIfcGeometry::shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize,
                                        const int* faces, const uint8_t*, const ZelFaceData*) {
    for (int at = 0; at < faceListSize;) {
        // The list holds a corner count followed by that many indexes. {4,0,1,2,3,-3,4,5,6} gives
        // a face of four corners and one of three. Widening before std::abs keeps the smallest int
        // from overflowing.
        const int64_t count = std::abs(int64_t{faces[at++]});
        std::vector<XoGePoint3d> outline;
        for (int64_t i = 0; i < count && at < faceListSize; ++i, ++at)
            if (faces[at] >= 0 && faces[at] < vertexCount)
                outline.push_back(vertices[faces[at]]);
        // Invalid indexes are skipped but still stepped over, so the next face starts at the right
        // place. The face itself comes out short and is dropped, as is one cut off by the end of
        // the list.
        if (static_cast<int64_t>(outline.size()) == count)
            addFace(outline);
    }
}

void ZelStreamCollectIfcGeometry::mesh(int rows, int columns, const XoGePoint3d* vertices,
                                       const ZelFaceData* faceData) {
    if (faceData && !faceData->values.empty() && faceData->values.front() == 0)
        return;
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            const XoGePoint3d* corner = vertices + row * columns + column;
            // Goes around the cell, so that the outline doesn't cross itself. With 3 columns, the
            // cell at row 0, column 1 has the vertices 1, 4, 5, 2.
            addFace({corner[0], corner[columns], corner[columns + 1], corner[1]});
        }
}

// --- Handing out bodies ---

template <class Step>
void ZelStreamCollectIfcGeometry::dropFacesOnError(Step step) {
    try {
        step();
    } catch (const Ostrel::ErrorCode& error) {
        Zel::reportModelerError(error.code());
        m_faces.init();
    }
}

// Returns whether the faces form a valid solid.
bool ZelStreamCollectIfcGeometry::stitchFaces() {
    m_faces.stitchFaces();
    m_faces.setColor(0);
    Zel::cleanUpBody(m_faces);
    return m_faces.isValid();
}

void ZelStreamCollectIfcGeometry::finishBody(Ostrel::Body& total) {
    dropFacesOnError([this] {
        // Thrown to share the path of real modeler errors: the code is printed and the faces are
        // discarded.
        if (!stitchFaces())
            throw Ostrel::ErrorCode(Ostrel::ErrorCode::kNotClosed);
        m_faces.mergeCoplanarEntities();
        if (m_faces.volume() > ZelGe::smallVolume)
            m_total += m_faces;
        m_faces.init();
    });
    // Also reached after an error, and then returns the total from before.
    total = m_total;
}

void ZelStreamCollectIfcGeometry::reset() {
    m_total.init();
    m_bodies.clear();
}

void ZelStreamCollectIfcGeometry::addFacesIfNotSolid(Ostrel::Body& total) {
    dropFacesOnError([&] {
        // `total` is left untouched if the faces are a solid. Otherwise the faces are added but
        // also stay in m_faces.
        if (!stitchFaces())
            total = m_total += m_faces;
    });
}

bool ZelStreamCollectIfcGeometry::collectBodies(std::vector<Ostrel::Body>& bodies) {
    bool isSolid = false;
    dropFacesOnError([&] { isSolid = stitchFaces(); });
    // If stitching failed with an error, m_faces is empty by now and is left out.
    for (const Ostrel::Body* own : {&m_total, &m_faces})
        if (own->hasVertices())
            bodies.push_back(*own);
    bodies.insert(bodies.end(), m_bodies.begin(), m_bodies.end());
    return isSolid;
}
