/*
 * Implements a polygon entity whose shape is a flat profile in the entity's own coordinates,
 * placed in the world by its coordinate system. The functions that set a shape all end in the
 * setProfile that takes ownership, which checks the profile and makes its area non-negative; those
 * that are given a plane or a curve then set the coordinate system to match. The profile is shared
 * with display items, so it is replaced and not modified in place. It is null as long as there is
 * no shape.
 */
#include "base/profiles/Polygon.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/ProfileFiling.h"
#include "base/profiles/PolygonStyle.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "system/com/Identifiers.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbPolygon, ZelDbEntity, xorxMake<ZelDbPolygon>, L"ZEL_POLYGON")
ZEL_DB_CLASS_BODY(ZelDbDispRepPolygon, ZelDbDispRep, xorxMake<ZelDbDispRepPolygon>, L"ZEL_DISP_REP_POLYGON")

namespace {

const ZelStandardRepresentation kAllViews(L"Polygon",
                                          ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet |
                                              ZelStandardRepresentation::kSectionSet,
                                          []() -> ZelDbDispRep* { return new ZelDbDispRepPolygon; });

constexpr int64_t kOutlineMarker = 1;

// Returns the ring in the plane, which is empty if the points enclose no area.
ZelGeRing ringOf(const XoArray<XoGePoint3d>& points, const XoGePlane& plane) {
    std::vector<XoGePoint2d> flat;
    for (const XoGePoint3d& point : points)
        flat.push_back(plane.toPlane(point));
    return ZelGeRing(flat);
}

void drawVisibleEdges(const ZelGeProfile& profile, ZelStreamVolo& stream) {
    // There may be no session, and then only visible segments are drawn. While edges are being
    // picked, invisible ones are drawn as well.
    const bool showsAll = zelBaseSession() && zelBaseSession()->edgePicking;
    for (int i = 0; i < profile.ringCount(); ++i)
        for (int k = 0; k < profile.ringAt(i)->segmentCount(); ++k)
            if (const ZelGeSegment& segment = *profile.ringAt(i)->segmentAt(k); showsAll || segment.visible())
                segment.draw(stream);
}

}  // namespace

const wchar_t* ZelDbPolygon::styleDictionaryKey() const {
    return ZelDbPolygonStyle::kDictionary;
}
const wchar_t* ZelDbPolygon::layerKeyName() const {
    return L"POLYGON";
}
XoGuid ZelDbPolygon::automationClass() const {
    return XoIds::kPolygonWrapper;
}

// --- Shape ---

ErrorStatus ZelDbPolygon::setProfile(std::unique_ptr<ZelGeProfile> profile) {
    // Checked before anything else, so a rejected profile leaves the entity and its former shape
    // untouched.
    if (!profile || profile->isEmpty() || !profile->isValid())
        return ErrorStatus::InvalidInput;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // A clockwise unit square has the area -1 and is reversed to 1. getCurve relies on this
    // orientation to tell outer rings from holes.
    if (profile->area() < 0)
        profile->reverse();
    // Items that captured the former profile keep it alive through their own shared pointers.
    m_profile = std::move(profile);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbPolygon::setProfile(const ZelGeProfile& profile, const XoGePlane& plane) {
    const ErrorStatus status = setProfile(std::make_unique<ZelGeProfile>(profile));
    // The entity is moved only if the profile was accepted, so that a failure doesn't leave the
    // old shape at the new place.
    return status == ErrorStatus::Ok ? setCoordinateSystem(XoGeMatrix3d::planeToWorld(plane)) : status;
}

ErrorStatus ZelDbPolygon::setOutline(const std::vector<XoGePoint2d>& points) {
    return setProfile(std::make_unique<ZelGeProfile>(ZelGeRing(points)));
}

ErrorStatus ZelDbPolygon::setVertices(const XoArray<XoGePoint3d>& points, const XoGePlane& plane) {
    // Points that run clockwise in the plane are viewed from its other side by negating the Y
    // axis. The square (0, 0), (0, 1), (1, 1), (1, 0) has the area -1; with Y negated it has the
    // area 1. The vertices thus keep their order, whereas setProfile would have reversed them. The
    // profile and the coordinate system must use the same plane.
    XoGePlane side = plane;
    if (ringOf(points, plane).signedArea() < 0)
        side = XoGePlane(plane.origin(), plane.xAxis(), -plane.yAxis());
    return setProfile(ZelGeProfile(ringOf(points, side)), side);
}

bool ZelDbPolygon::isOutline(const XoArray<XoGePoint3d>& points, const XoGeVector3d& normal, bool& isCounterClockwise) {
    XoGePlane plane;  // its normal is on the side from which they run counter-clockwise
    // The output parameter is set only if the function returns true.
    if (!XoGePlane::fit(points, plane) || !ZelGeProfile(ringOf(points, plane)).isValid())
        return false;
    // A normal at right angles to the fitted one counts as counter-clockwise. If the two are
    // opposite, the dot product is negative and the points run clockwise.
    isCounterClockwise = plane.normal().dotProduct(normal) >= 0;
    return true;
}

ZelDbPolygon::Conversion ZelDbPolygon::fromEntity(XoDbObjectId curve, const ZelDbPolygon& pattern,
                                                  std::unique_ptr<ZelDbPolygon>& made) {
    // Failures are reported through the result, and `made` is assigned only when the conversion
    // succeeds.
    const XoDbOpened<XoDbCurve> source(curve);
    if (!source)
        return Conversion::NoOutline;
    if (!source->isClosed())
        return Conversion::NotClosed;
    XoGeMatrix3d worldToPlane;
    const std::unique_ptr<ZelGeRing> ring = ZelGeRing::fromCurve(curve, worldToPlane, true);
    if (!ring)
        return Conversion::NoOutline;

    // The origin is the first vertex, as for polygons that the user draws.
    const XoGeVector2d start = ring->segmentAt(0)->start().asVector();
    auto profile = std::make_unique<ZelGeProfile>(*ring);
    // The shift is undone by the translation in the coordinate system below, so the outline stays
    // where the curve is. With a start at (5, 2), the vertex (8, 2) becomes (3, 0) and the frame's
    // origin lies at (5, 2).
    profile->moveBy(-start);
    // Cloning lets the new polygon take over what the pattern has besides its shape, while the
    // pattern itself stays unchanged.
    std::unique_ptr<ZelDbPolygon> polygon(xoCast<ZelDbPolygon>(pattern.clone()));
    if (polygon->setProfile(std::move(profile)) != ErrorStatus::Ok)
        return Conversion::NoOutline;
    polygon->setCoordinateSystem(worldToPlane.inverse() * XoGeMatrix3d::translation({start.x, start.y, 0}));
    made = std::move(polygon);
    return Conversion::Made;
}

std::unique_ptr<XoGeCurve3d> ZelDbPolygon::getCurve() const {
    if (!m_profile)
        return nullptr;
    // Holes have a negative area, so this stops at the first ring that isn't one: areas of -2 and
    // 50 give index 1. The bound keeps the index on the last ring at most.
    int outer = 0;
    while (outer + 1 < m_profile->ringCount() && m_profile->ringAt(outer)->signedArea() < 0)
        ++outer;
    const std::unique_ptr<XoDbPolyline> outline = m_profile->ringAt(outer)->makePolyline();
    std::unique_ptr<XoGeCurve3d> curve = outline->geCurve();
    // The ring is in the entity's coordinates, but callers get the curve in world coordinates.
    if (curve)
        curve->transformBy(localToWorld());
    return curve;
}

void ZelDbPolygon::scaleSizes(double factor) {
    if (!m_profile)
        return;
    // Works on a copy, because items made by displayItems may still hold the present profile.
    auto scaled = std::make_shared<ZelGeProfile>(*m_profile);
    scaled->transformBy(XoGeMatrix3d::scaling(factor));
    m_profile = std::move(scaled);
}

void ZelDbPolygon::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    // The lambda holds the profile itself and not the entity, so the item can still be drawn after
    // the entity has been given another shape.
    if (m_profile)
        items.push_back(std::make_unique<ZelDispItem>(
            id(), L"Outline", kOutlineMarker,
            [shape = m_profile](ZelStreamVolo& stream) { drawVisibleEdges(*shape, stream); }));
}

// --- Filing ---

ErrorStatus ZelDbPolygon::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    // A missing profile is filed as an empty one, so that the record always contains a profile.
    // fileIn turns it back into null.
    return Zel::writeProfile(*filer, m_profile ? *m_profile : ZelGeProfile());
}

ErrorStatus ZelDbPolygon::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbEntity::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    // Read into a local first, so that the entity keeps its shape if reading fails.
    std::shared_ptr<const ZelGeProfile> profile;
    const ErrorStatus status = Zel::readProfile(*filer, profile);
    if (status == ErrorStatus::Ok)
        m_profile = profile->isEmpty() ? nullptr : profile;
    return status;
}
