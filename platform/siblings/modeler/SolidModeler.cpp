/*
 * Wraps a facet body with the operations of a solid: joining, tidying, ray tests, drawing and
 * conversion to a database solid. The geometry is left to the wrapped body, and this code
 * translates its results into face and edge numbers, polylines or a new entity.
 */
#include "siblings/modeler/SolidModeler.h"

#include "base/display/BodyDrawer.h"
#include "host/db/entities/Faces.h"
#include "host/rx/DynamicLinker.h"

ZelSolidBody ZelSolidBody::unite(const ZelSolidBody& other) const {
    ZelSolidBody united(m_body.united(other.m_body));
    united.m_isConverted = m_isConverted;
    return united;
}

void ZelSolidBody::combine(const ZelSolidBody& other) {
    // Adding a copy keeps the other body out of reach of the operation, even if it is this same
    // body.
    Ostrel::Body added = other.m_body;
    m_body += added;
}

void ZelSolidBody::tidy() {
    // Stitching has to come first, because merging recognizes neighbours and straight corners by
    // shared vertex numbers.
    m_body.stitchFaces();
    m_body.mergeCoplanarEntities();
}

bool ZelSolidBody::rayTest(const XoGePoint3d& start, const XoGeVector3d& direction, double length, RayHit& hit) const {
    const Ostrel::Line ray(start, direction);
    const Ostrel::Entity* entity = nullptr;
    double parameter = 0;
    const Ostrel::Hit found = m_body.rayIntersection(ray, Ostrel::absoluteTolerance, entity, parameter);
    if (found == Ostrel::Hit::None || parameter > length)
        return false;
    RayHit at{.parameter = parameter};
    // The entity hit may be a face, an edge or a vertex. The search ends at the first face that
    // matches, so a vertex shared by several faces is reported for the one that comes first in the
    // body.
    for (const Ostrel::Face* face = m_body.firstFace(); face && at.face < 0; face = face->next()) {
        const auto edges = face->edges();
        const auto edge = std::find_if(edges.begin(), edges.end(), [&](const Ostrel::Edge& own) {
            // A vertex counts as a hit on the edge that starts there. A hit inside a face matches
            // no edge and leaves the edge number at -1.
            return &own == entity || own.startVertex() == entity;
        });
        if (edge != edges.end())
            at.edge = static_cast<int>(edge - edges.begin());
        if (face == entity || edge != edges.end())
            at.face = face->index();
    }
    // The caller's hit is written only on success.
    hit = at;
    return true;
}

void ZelSolidBody::facetInto(ZelStreamVolo& stream) const {
    ZelBodyDrawer(stream).faces(m_body.polyhedron());
}

void ZelSolidBody::edgePolylines(const PolylineCall& call) const {
    const XoGePolyhedron& shape = m_body.polyhedron();
    for (const XoGePolyhedron::Edge& edge : shape.edges()) {
        const XoGePoint3d points[] = {shape.vertices[edge.from], shape.vertices[edge.to]};
        call(points, 2, !Zel::isDrawnEdge(shape, edge) ? int64_t{ZelMarker::kFirstHiddenEdge} : 0);
    }
}

std::unique_ptr<XoDb3dSolid> ZelSolidBody::makeSolid() const {
    // The repair works on a copy, so this body stays as it is. Stitching can also remove
    // degenerate faces, hence the test for an empty body afterwards.
    ZelSolidBody whole = *this;
    if (!whole.isValid())
        whole.tidy();
    if (whole.isEmpty() || !whole.isValid())
        return nullptr;
    auto solid = std::make_unique<XoDb3dSolid>();
    solid->setBody(whole.m_body.polyhedron());
    return solid;
}

void ZelSolidModeler::load() {
    if (XoRxDynamicLinker* const linker = xorxDynamicLinker())
        linker->declareModule(L"ZelSolidModeler.vrk");
}
