/*
 * Keeps a solid in one of three forms: a box given by m_size alone, an extruded profile or a facet
 * body. The setters leave at most one of the two shape pointers set, and body() picks the form
 * from them. It returns a polyhedron that the extents and the model view use, while the plan view
 * gets its lines from planOutline(). To change a shape, a new one is built and the pointer
 * swapped, so graphics that captured the old one can still draw it.
 */
#include "base/entity/MassElem.h"

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/geometry/Extrusion.h"
#include "base/geometry/ProfileFiling.h"
#include "base/materials/MaterialItems.h"
#include "host/db/filing/PolyhedronFiling.h"
#include "siblings/modeler/Ostrel.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMassElem, ZelDbAnchorableEntity, xorxMake<ZelDbMassElem>, L"ZEL_MASSELEM")

namespace {

const ZelStandardRepresentation kMassElemPlan(L"MassElemPlan", ZelStandardRepresentation::kPlanSet, []() {
    return new ZelDbDispRep(L"ZelDbMassElem", ZelDbDispRep::View::Plan);
});
const ZelStandardRepresentation kMassElemModel(
    L"MassElemModel", ZelStandardRepresentation::kModelSet | ZelStandardRepresentation::kSectionSet,
    []() { return new ZelDbDispRep(L"ZelDbMassElem", ZelDbDispRep::View::Model); });

// Version 1 data ends after the size, so fileIn takes it as a box.
constexpr int16_t kVersionWithShapes = 2;

// Returns the outline of the body as seen from above.
ZelGeProfile outlineFromAbove(const XoGePolyhedron& body) {
    constexpr double kUpright = 1e-9;
    std::vector<XoGeEdge2d> edges;
    for (int i = 0; i < std::ssize(body.faces); ++i) {
        // The faces that look up are enough, since those of a closed body cover its whole shadow.
        // Upright faces project to mere lines, and the small limit also drops those that rounding
        // has tipped up.
        if (body.facePlane(i).normal().z <= kUpright)
            continue;
        for (const XoGePolyhedron::Loop& loop : body.faces[i].loops)
            for (size_t k = 0; k < loop.size(); ++k)
                edges.push_back(
                    {body.vertices[loop[k]].convert2d(), body.vertices[loop[(k + 1) % loop.size()]].convert2d()});
    }
    // An edge shared by two of these faces is walked once in each direction and cancels out. Where
    // two upper faces overlap, as above an overhang, the winding is 2, and the test for non-zero
    // still yields one region.
    std::vector<XoGeRing2d> rings;
    XoGeArrangement2d(edges, Ostrel::absoluteTolerance)
        .region([](const int* windings) { return windings[0] != 0; }, rings);
    ZelGeProfile shadow;
    for (const XoGeRing2d& ring : rings)
        shadow.addRing(ZelGeRing(ring));
    return shadow;
}

}  // namespace

ErrorStatus ZelDbMassElem::setSize(double width, double depth, double height) {
    if (!isSize({width, depth, height}))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assertWritable();
    return status != ErrorStatus::Ok || stretchTo({width, depth, height}) ? status : ErrorStatus::InvalidInput;
}

// Scales about the own origin by the ratio of new to present size: from 2 x 3 x 4 to 4 x 3 x 2 the
// factors are 2, 1 and 0.5. The present size must therefore have no zeros, which is why fileIn
// checks it.
bool ZelDbMassElem::stretchTo(const XoGeVector3d& size) {
    const auto stretching = XoGeMatrix3d::scaling(XoGeScale3d(size.x / m_size.x, size.y / m_size.y, size.z / m_size.z));
    if (m_profile) {
        auto stretched = std::make_shared<ZelGeProfile>(*m_profile);
        // This fails if an arc would become an ellipse. Only the copy was touched, so the entity
        // stays as it was.
        if (!stretched->transformBy(stretching))
            return false;
        m_profile = std::move(stretched);
    } else if (m_facets) {
        auto stretched = std::make_shared<XoGePolyhedron>(*m_facets);
        stretched->transformBy(stretching);
        m_facets = std::move(stretched);
    }
    // For a box this is the whole change, and the height of an extrusion is kept only here.
    m_size = size;
    return true;
}

ErrorStatus ZelDbMassElem::setExtrusion(const ZelGeProfile& profile, double height) {
    if (profile.isEmpty() || !profile.isValid() || !(height > 0) || !std::isfinite(height))
        return ErrorStatus::InvalidInput;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The profile keeps its place relative to the location: one from x = 2 to x = 5 gives a width
    // of 3 and isn't centred.
    const XoGeBox2d outline = profile.box();
    m_size = {outline.maxX - outline.minX, outline.maxY - outline.minY, height};
    m_profile = std::make_shared<ZelGeProfile>(profile);
    // shape() and body() test m_facets first, so a facet body left here would hide the new
    // profile.
    m_facets.reset();
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbMassElem::setFacets(const XoGePolyhedron& body) {
    if (body.isEmpty() || !body.isSound() || !Ostrel::Body(body).isValid())
        return ErrorStatus::InvalidInput;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_size = body.extents().size();
    m_facets = std::make_shared<XoGePolyhedron>(body);
    m_profile.reset();
    return ErrorStatus::Ok;
}

XoDbExtents ZelDbMassElem::anchoredExtents() const {
    XoDbExtents box;
    for (const XoGePoint3d& vertex : body().vertices)
        box.addPoint(vertex);
    return box;
}

ErrorStatus ZelDbMassElem::fitToSize(const XoGeVector3d& size) {
    const XoGeVector3d wanted = sizeOrPresent(size, {width(), depth(), height()});
    return setSize(wanted.x, wanted.y, wanted.z);
}

void ZelDbMassElem::scaleSizes(double factor) {
    stretchTo(m_size * factor);
}
const wchar_t* ZelDbMassElem::layerKeyName() const {
    return L"MASSELEM";
}
bool ZelDbMassElem::offersFaces() const {
    return true;
}

XoGePolyhedron ZelDbMassElem::body() const {
    return m_facets ? *m_facets : m_profile ? Zel::extrude(*m_profile, m_size.z) : box();
}

// Vertices 0 to 3 go counter-clockwise around the base from the front left corner; 4 to 7 are above them.
XoGePolyhedron ZelDbMassElem::box() const {
    XoGePolyhedron body;
    // The base is centred on the location: a width of 4 gives x from -2 to 2, while z runs from 0
    // to the height.
    for (double z : {0.0, m_size.z})
        for (const auto& [x, y] : {std::pair(-0.5, -0.5), {0.5, -0.5}, {0.5, 0.5}, {-0.5, 0.5}})
            body.vertices.emplace_back(x * m_size.x, y * m_size.y, z);
    // Loops run counter-clockwise as seen from outside, so that normals point outwards.
    // outlineFromAbove depends on this.
    const std::pair<XoGePolyhedron::Loop, Face> faces[] = {{{0, 3, 2, 1}, kBottom}, {{4, 5, 6, 7}, kTop},
                                                           {{0, 1, 5, 4}, kFront},  {{1, 2, 6, 5}, kRight},
                                                           {{2, 3, 7, 6}, kBack},   {{3, 0, 4, 7}, kLeft}};
    for (const auto& [loop, tag] : faces)
        body.faces.push_back({{loop}, tag});
    return body;
}

ZelDispItem::Graphics ZelDbMassElem::planOutline() const {
    // A solid that lies on its side, such as a roof, shows its shadow rather than its base.
    if (const XoGeMatrix3d toWorld = localToWorld();
        !(toWorld * XoGeVector3d::kZAxis).isParallelTo(XoGeVector3d::kZAxis)) {
        // The shadow is found in world coordinates, but the stream is given own ones. toOwn first
        // lifts the outline from z = 0 to the height of the location, then applies the inverse of
        // the entity's transform.
        XoGePolyhedron solid = body();
        solid.transformBy(toWorld);
        const auto toPlan = XoGeMatrix3d::translation(XoGeVector3d::kZAxis * location().z);
        return [outline = outlineFromAbove(solid), toOwn = toWorld.inverse() * toPlan](ZelStreamVolo& stream) {
            stream.pushModelTransform(toOwn);
            outline.draw(stream);
            stream.popModelTransform();
        };
    }
    if (m_profile)
        return [profile = m_profile](ZelStreamVolo& stream) { profile->draw(stream); };
    if (m_facets)
        return [facets = m_facets](ZelStreamVolo& stream) { outlineFromAbove(*facets).draw(stream); };
    return [corners = box().vertices](ZelStreamVolo& stream) { stream.drawPolyline(corners.data(), 4, true); };
}

void ZelDbMassElem::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    if (representation.view() == ZelDbDispRep::View::Model)
        Zel::appendBodyItems(*this, {.name = L"Body"}, body(), items);
    else
        Zel::appendOutlineItem(*this, {.name = L"Outline"}, planOutline(), items);
}

ErrorStatus ZelDbMassElem::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, kVersionWithShapes);
    filer->writeVector3d(m_size);
    // The enum's numbers are filed, 0 for a box, 1 for an extrusion and 2 for facets, so their
    // order is part of the format.
    const ErrorStatus status = filer->writeInt8(static_cast<int8_t>(shape()));
    return m_facets    ? xodbWritePolyhedron(*filer, *m_facets)
           : m_profile ? Zel::writeProfile(*filer, *m_profile)
                       : status;
}

ErrorStatus ZelDbMassElem::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbAnchorableEntity::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kVersionWithShapes); status != ErrorStatus::Ok)
        return status;
    if (const ErrorStatus status = filer->readVector3d(m_size); status != ErrorStatus::Ok)
        return status;
    if (!isSize(m_size))
        return ErrorStatus::DamagedDrawing;
    // The object may already have a shape, which a box read into it must not keep.
    m_profile.reset();
    m_facets.reset();
    auto shape = static_cast<int8_t>(Shape::Box);
    if (version >= kVersionWithShapes)
        filer->readInt8(shape);
    if (shape == static_cast<int8_t>(Shape::Extrusion))
        return Zel::readProfile(*filer, m_profile);
    if (shape != static_cast<int8_t>(Shape::Facets))
        return filer->status();
    // m_facets points to a const polyhedron, so this writable pointer to the same object lets the
    // reader fill it.
    auto facets = std::make_shared<XoGePolyhedron>();
    m_facets = facets;
    return xodbReadPolyhedron(*filer, *facets);
}
