/*
 * Gives walls, members and spaces their geometry, display and filing. Walls and members share one
 * box class and differ in bottom(), which puts the axis at the base of a wall but in the middle of
 * a member. For these, body() is built from anchoredExtents(), and displayItems() takes both the
 * model body and the plan outline from body(). A space instead extrudes a profile that is
 * replaced, not edited, when it changes. Sizes are checked both when they are set and when they
 * are read from a drawing.
 */
#include "base/entity/Prisms.h"

#include <cmath>

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/geometry/Extrusion.h"
#include "base/geometry/ProfileFiling.h"
#include "base/materials/MaterialItems.h"

using Volo::ErrorStatus;

// The box class is abstract because of bottom(), so it is declared without a function that creates
// objects.
ZEL_DB_CLASS_BODY(ZelDbAxialBox, ZelDbAnchorableEntity, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbWall, ZelDbAxialBox, xorxMake<ZelDbWall>, L"ZEL_WALL")
ZEL_DB_CLASS_BODY(ZelsDbMember, ZelDbAxialBox, xorxMake<ZelsDbMember>, L"ZELS_MEMBER")
ZEL_DB_CLASS_BODY(ZelDbSpace, ZelDbAnchorableEntity, xorxMake<ZelDbSpace>, L"ZEL_SPACE")

namespace {

using View = ZelDbDispRep::View;
constexpr uint32_t kPlan = ZelStandardRepresentation::kPlanSet;
constexpr uint32_t kModel = ZelStandardRepresentation::kModelSet | ZelStandardRepresentation::kSectionSet;

const ZelStandardRepresentation kRepresentations[] = {
    {L"WallPlan", kPlan, [] { return new ZelDbDispRep(L"ZelDbWall", View::Plan); }},
    {L"WallModel", kModel, [] { return new ZelDbDispRep(L"ZelDbWall", View::Model); }},
    {L"MemberPlan", kPlan, [] { return new ZelDbDispRep(L"ZelsDbMember", View::Plan); }},
    {L"MemberModel", kModel, [] { return new ZelDbDispRep(L"ZelsDbMember", View::Model); }},
    {L"SpacePlan", kPlan, [] { return new ZelDbDispRep(L"ZelDbSpace", View::Plan); }},
    {L"SpaceModel", kModel, [] { return new ZelDbDispRep(L"ZelDbSpace", View::Model); }},
};

bool isLength(double value) {
    // NaN fails the first comparison, so the second test is needed only for infinity.
    return value > 0 && std::isfinite(value);
}

}  // namespace

// --- Walls and members ---

ErrorStatus ZelDbAxialBox::setBoxSize(const XoGeVector3d& size) {
    return isSize(size) ? assign(m_size, size) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelDbAxialBox::setAxis(const XoGePoint3d& start, const XoGePoint3d& end) {
    if (start.isEqualTo(end))
        return ErrorStatus::InvalidInput;
    const XoGeVector3d x = (end - start).normal();
    // Z cross X gives a horizontal Y, so that Z = X cross Y points up. For X = (0.6, 0, 0.8) the
    // product is (0, 0.6, 0), which needs normal() to become (0, 1, 0), and Z is (-0.8, 0, 0.6).
    // For a vertical axis the product would be zero, so the world Y axis is used.
    const XoGeVector3d y =
        x.isParallelTo(XoGeVector3d::kZAxis) ? XoGeVector3d::kYAxis : XoGeVector3d::kZAxis.crossProduct(x).normal();
    // The length is set first, so if that fails the frame is left alone. Width and height stay as
    // they are.
    const ErrorStatus status = setBoxSize({start.distanceTo(end), m_size.y, m_size.z});
    return status == ErrorStatus::Ok
               ? setCoordinateSystem(XoGeMatrix3d().setCoordSystem(start, x, y, x.crossProduct(y)))
               : status;
}

XoDbExtents ZelDbAxialBox::anchoredExtents() const {
    // A member with a depth of 0.4 runs from z = -0.2 to 0.2, and a wall of height 3 from 0 to 3.
    return {{0, -m_size.y / 2, bottom()}, {m_size.x, m_size.y / 2, bottom() + m_size.z}};
}

ErrorStatus ZelDbAxialBox::fitToSize(const XoGeVector3d& size) {
    return setBoxSize(sizeOrPresent(size, m_size));
}

// Vertices 0 to 3 go counter-clockwise around the bottom from the lowest X and Y; 4 to 7 are above them.
XoGePolyhedron ZelDbAxialBox::body() const {
    const XoDbExtents box = anchoredExtents();
    const XoGePoint3d &lower = box.minPoint(), &upper = box.maxPoint();
    XoGePolyhedron body;
    for (const double z : {lower.z, upper.z})
        body.vertices.insert(
            body.vertices.end(),
            {{lower.x, lower.y, z}, {upper.x, lower.y, z}, {upper.x, upper.y, z}, {lower.x, upper.y, z}});
    // Loops run counter-clockwise as seen from outside. Their order fixes the tags 1 to 6: bottom,
    // top, lower Y, upper X, upper Y and lower X.
    const XoGePolyhedron::Loop loops[] = {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4},
                                          {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}};
    uint8_t tag = 0;
    for (const XoGePolyhedron::Loop& loop : loops)
        body.faces.push_back({{loop}, ++tag});
    return body;
}

void ZelDbAxialBox::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    const XoGePolyhedron shape = body();
    if (representation.view() == View::Model)
        return Zel::appendBodyItems(*this, {.name = L"Body"}, shape, items);
    // A vertical member, such as a column, shows its cross-section.
    const bool isUpright = (localToWorld() * XoGeVector3d::kXAxis).isParallelTo(XoGeVector3d::kZAxis);
    const auto& corners = shape.vertices;
    // When the own X axis is vertical, the bottom face is seen edge-on. Corners 0, 3, 7 and 4 are
    // the end face at the start of the axis, which is the cross-section.
    const std::array outline = isUpright ? std::array{corners[0], corners[3], corners[7], corners[4]}
                                         : std::array{corners[0], corners[1], corners[2], corners[3]};
    const auto drawOutline = [outline](ZelStreamVolo& stream) { stream.drawPolyline(outline.data(), 4, true); };
    Zel::appendOutlineItem(*this, {.name = L"Outline"}, drawOutline, items);
}

std::unique_ptr<XoGeCurve3d> ZelDbAxialBox::getCurve() const {
    return std::make_unique<XoGeLineSeg3d>(location(), localToWorld() * XoGePoint3d(m_size.x, 0, 0));
}

ErrorStatus ZelDbAxialBox::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeVector3d(m_size);
}

ErrorStatus ZelDbAxialBox::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchorableEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status == ErrorStatus::Ok)
        status = filer->readVector3d(m_size);
    // The size is checked only after a successful read, so an earlier error is returned unchanged.
    return status == ErrorStatus::Ok && !isSize(m_size) ? ErrorStatus::DamagedDrawing : status;
}

// --- Spaces ---

ZelDbSpace::ZelDbSpace()
    : m_profile(std::make_shared<ZelGeProfile>(ZelGeRing(std::vector<XoGePoint2d>{{0, 0}, {1, 0}, {1, 1}, {0, 1}}))) {}

ErrorStatus ZelDbSpace::setProfile(const ZelGeProfile& profile, const XoGePlane& plane) {
    if (profile.isEmpty() || !profile.isValid())
        return ErrorStatus::InvalidInput;
    auto oriented = std::make_shared<ZelGeProfile>(profile);
    oriented->orient();
    // The frame is set before the profile, so that if it is refused, the old profile stays with
    // the old frame.
    const ErrorStatus status = setCoordinateSystem(XoGeMatrix3d::planeToWorld(plane));
    return status == ErrorStatus::Ok ? assign(m_profile, oriented) : status;
}

ErrorStatus ZelDbSpace::setHeight(double height) {
    return isLength(height) ? assign(m_height, height) : ErrorStatus::InvalidInput;
}

XoGePolyhedron ZelDbSpace::body() const {
    return Zel::extrude(*m_profile, m_height);
}

void ZelDbSpace::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    if (representation.view() == View::Model)
        return Zel::appendBodyItems(*this, {.name = L"Body"}, body(), items);
    // Sharing the profile is enough here, because scaleProfile swaps in a new one and leaves this
    // one unchanged.
    const auto drawOutline = [shape = m_profile](ZelStreamVolo& stream) { shape->draw(stream); };
    Zel::appendOutlineItem(*this, {.name = L"Outline"}, drawOutline, items);
}

XoDbExtents ZelDbSpace::anchoredExtents() const {
    const XoGeBox2d box = m_profile->box();
    return {{box.minX, box.minY, 0}, {box.maxX, box.maxY, m_height}};
}

void ZelDbSpace::scaleProfile(double x, double y) {
    auto scaled = std::make_shared<ZelGeProfile>(*m_profile);
    // Unequal factors can't be applied to arcs, and then the old profile stays. Scaling is about
    // the own origin, so a profile from x = 2 to 4 scaled by 2 goes from 4 to 8.
    if (scaled->transformBy(XoGeMatrix3d::scaling(XoGeScale3d(x, y, 1))))
        m_profile = std::move(scaled);
}

ErrorStatus ZelDbSpace::fitToSize(const XoGeVector3d& size) {
    const XoGeVector3d present = anchoredExtents().size(), wanted = sizeOrPresent(size, present);
    // scaleProfile reports no failure, so the height goes first and its status decides whether the
    // profile is touched. A space 4 wide that should be 6 gets an X factor of 1.5.
    const ErrorStatus status = setHeight(wanted.z);
    if (status == ErrorStatus::Ok)
        scaleProfile(wanted.x / present.x, wanted.y / present.y);
    return status;
}

void ZelDbSpace::scaleSizes(double factor) {
    // Equal factors keep arcs circular. scaleProfile leaves Z alone, so the height is scaled
    // separately.
    scaleProfile(factor, factor);
    m_height *= factor;
}

ErrorStatus ZelDbSpace::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    // fileIn reads in this same order, the height before the profile.
    filer->writeDouble(m_height);
    return Zel::writeProfile(*filer, *m_profile);
}

ErrorStatus ZelDbSpace::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchorableEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status == ErrorStatus::Ok)
        status = filer->readDouble(m_height);
    if (status == ErrorStatus::Ok)
        status = Zel::readProfile(*filer, m_profile);
    return status == ErrorStatus::Ok && !isLength(m_height) ? ErrorStatus::DamagedDrawing : status;
}
