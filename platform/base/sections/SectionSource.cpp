/*
 * Defines a section by a line of vertices and collects what the resulting cutting plane shows of
 * the chosen objects. The vertices are stored in the entity's own coordinates: setVertices
 * converts them from world coordinates, and vertices() and cuttingPlane() convert them back. To
 * generate a section, collect() derives the plane, streams each included object that isn't
 * excluded into a collector, and lets the collector hand over its items and surfaces at the end.
 * The setters check their input, so the zone distances they store are positive and ascending.
 */
#include "base/sections/SectionSource.h"

#include "base/display/DisplayManager.h"
#include "base/sections/SectionCollector.h"
#include "base/sections/SectionFiling.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbSectionSource, ZelDbEntity, xorxMake<ZelDbSectionSource>, L"ZEL_SECTION_SOURCE")

namespace {

const ZelStandardRepresentation kLine(L"SectionSource",
                                      ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet, []() {
                                          return new ZelDbDispRep(L"ZelDbSectionSource", ZelDbDispRep::View::Plan);
                                      });

// The end of the progress scale.
constexpr size_t kLastPosition = 100;

// Null if there is no display manager or no current configuration.
XoDbObjectId standardSectionSet(XoDbDatabase* db) {
    ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), db);
    return manager && !manager->currentConfiguration().isNull() ? manager->sets().idOf(L"Section_Elev")
                                                                : XoDbObjectId();
}

}  // namespace

std::vector<XoGePoint3d> ZelDbSectionSource::vertices() const {
    std::vector<XoGePoint3d> inWorld = m_vertices;
    for (XoGePoint3d& vertex : inWorld)
        vertex.transformBy(localToWorld());
    return inWorld;
}

// The first vertex becomes the origin and `up` the local z axis, so a vertex that lies 3 above the
// first along `up` is stored with z = 3. A single vertex is accepted here, although cuttingPlane
// needs two.
ErrorStatus ZelDbSectionSource::setVertices(const std::vector<XoGePoint3d>& vertices, const XoGeVector3d& up) {
    if (vertices.empty() || up.isZeroLength())
        return ErrorStatus::InvalidInput;
    const XoGePlane base(vertices.front(), up);
    // The coordinate system is set before the vertices are touched, so that a failure leaves the
    // old ones in place.
    if (const ErrorStatus status = setCoordinateSystem(XoGeMatrix3d::planeToWorld(base)); status != ErrorStatus::Ok)
        return status;
    m_vertices.clear();
    for (const XoGePoint3d& vertex : vertices)
        m_vertices.emplace_back(base.toPlane(vertex).x, base.toPlane(vertex).y, base.signedDistanceTo(vertex));
    return ErrorStatus::Ok;
}

// Uses only the first two vertices. There is no plane if they coincide or if the line between them
// is parallel to the up vector, because the cross product is then zero.
std::optional<XoGePlane> ZelDbSectionSource::cuttingPlane() const {
    if (m_vertices.size() < 2)
        return std::nullopt;
    const XoGeVector3d toViewer = (localToWorld() * (m_vertices[1] - m_vertices[0])).crossProduct(upVector()).normal();
    if (toViewer.isZeroLength())
        return std::nullopt;
    // For a line along x with up along z, `toViewer` is -y and `right` is x, so the plane's
    // normal, right × up, is -y again. A cross product doesn't follow a mirroring, so for a
    // mirrored entity the direction is reversed; otherwise the section would look the opposite
    // way.
    const XoGeVector3d right = upVector().crossProduct(localToWorld().det() < 0 ? -toViewer : toViewer);
    return XoGePlane(localToWorld() * m_vertices[0], right, upVector());
}

ErrorStatus ZelDbSectionSource::setHeights(double lower, double upper) {
    // Written as a negated condition so that NaN fails too. The sum also rejects infinite heights.
    if (!(lower >= 0 && upper >= 0) || !std::isfinite(lower + upper))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assign(m_lowerHeight, lower);
    return status == ErrorStatus::Ok ? assign(m_upperHeight, upper) : status;
}

ErrorStatus ZelDbSectionSource::setSubdivisions(const std::vector<double>& distances) {
    double before = 0;
    // exchange() returns the previous distance and stores the current one, so each must exceed the
    // one before and the first must exceed 0. The distances 2, 5 pass, but 2, 2 and 0, 3 don't.
    // NaN fails as well.
    for (const double distance : distances)
        if (!(distance > std::exchange(before, distance)))
            return ErrorStatus::InvalidInput;
    // Nine distances are the most allowed, because they separate ten zones and the codes end at
    // kLastZone.
    return std::ssize(distances) < ZelSectionCode::kLastZone ? assign(m_subdivisions, distances)
                                                             : ErrorStatus::InvalidInput;
}

// `items`, `surfaces` and `surfaceTransform` are left alone unless all objects have been streamed,
// so a cancelled or failed run delivers no partial section.
ErrorStatus ZelDbSectionSource::collect(ZelSectionItems& items, bool is2d, const Progress& progress,
                                        ZelSectionSurfaces* surfaces, XoGeMatrix3d& surfaceTransform) const {
    const std::optional<XoGePlane> plane = cuttingPlane();
    if (!plane)
        return ErrorStatus::DegenerateGeometry;
    ZelSectionCollector collector(database(), *plane, m_subdivisions, is2d);
    const bool hasDisplaySet = !m_displaySet.isNull() && !m_displaySet.isErased();
    collector.pushDisplaySet(hasDisplaySet ? m_displaySet : standardSectionSet(database()));
    const std::unordered_set<XoDbObjectId> excluded(m_excluded.begin(), m_excluded.end());
    for (size_t i = 0; i < m_included.size(); ++i) {
        // The position is a whole percentage: with four objects the calls pass 0, 25, 50 and 75. A
        // callback that returns true cancels the run.
        if (progress && progress(static_cast<int>(i * kLastPosition / m_included.size())))
            return ErrorStatus::InvalidInput;
        if (const XoDbOpened<XoDbEntity> entity(m_included[i]); entity && !excluded.contains(m_included[i]))
            collector.streamEntity(entity.get());
        if (collector.hasMetMissingReference())
            return ErrorStatus::FileNotFound;
    }
    collector.finish(m_displaySet, items, surfaces);
    // The surface rings are two-dimensional; this matrix takes them from the cutting plane to
    // world coordinates.
    surfaceTransform = XoGeMatrix3d::planeToWorld(*plane);
    return ErrorStatus::Ok;
}

void ZelDbSectionSource::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    // Copies the vertices, which are in the entity's own coordinates. ZelSectionCollector answers
    // false to streamQuery5, so the line isn't drawn into a section.
    items.push_back(
        std::make_unique<ZelDispItem>(id(), L"Defining Line", 1, [line = m_vertices](ZelStreamVolo& stream) {
            if (stream.streamQuery5())
                stream.drawPolyline(line.data(), static_cast<int>(line.size()));
        }));
}

void ZelDbSectionSource::relations(ZelRelations& out) const {
    ZelDbEntity::relations(out);
    for (const XoDbObjectId shown : m_included)
        out.append({shown, ZelRelationKind::SectionSource});
}

void ZelDbSectionSource::scaleSizes(double factor) {
    // Scales about the local origin, where setVertices puts the first vertex, so that one stays in
    // place.
    for (XoGePoint3d& vertex : m_vertices)
        vertex = XoGePoint3d() + vertex.asVector() * factor;
    for (double& distance : m_subdivisions)
        distance *= factor;
    m_lowerHeight *= factor;
    m_upperHeight *= factor;
}

ErrorStatus ZelDbSectionSource::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    Zel::writePoints(*filer, m_vertices);
    filer->writeDouble(m_lowerHeight);
    filer->writeDouble(m_upperHeight);
    filer->writeBool(m_usesObjectExtents);
    Zel::writeList(*filer, m_subdivisions, [&](double distance) { filer->writeDouble(distance); });
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_included);
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_excluded);
    return filer->writeHardPointerId(m_displaySet);  // so that the set is copied along, and not purged
}

ErrorStatus ZelDbSectionSource::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbEntity::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    // The order must match that in fileOut. The values go directly into the members, without the
    // checks of the setters.
    Zel::readPoints(*filer, m_vertices);
    filer->readDouble(m_lowerHeight);
    filer->readDouble(m_upperHeight);
    filer->readBool(m_usesObjectExtents);
    Zel::readList(*filer, m_subdivisions, [&](double& distance) { filer->readDouble(distance); });
    filer->readIds(XoDbReferenceKind::SoftPointer, m_included);
    filer->readIds(XoDbReferenceKind::SoftPointer, m_excluded);
    return filer->readHardPointerId(m_displaySet);
}
