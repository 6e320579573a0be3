/*
 * Places an entity at the end of a two-part leader that starts at a node of the host, and works
 * the leader out again when the entity is moved. Both ways go through the frame at the leader's
 * end, built from the direction and extensions in the host's axes. The offset isn't in those axes,
 * so the axes for which it holds are kept beside it; placing turns the offset to the current axes
 * first, and taking a new place records them last.
 */
#include "base/anchors/LeaderAnchor.h"

#include <cmath>

#include "base/anchors/Frames.h"
#include "base/data/Access.h"
#include "base/display/StreamVolo.h"
#include "base/entity/AnchorableEntity.h"
#include "base/geometry/Constants.h"
#include "base/units/DwgSetup.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbLeaderAnchor, ZelDbNodeAnchor, xorxMake<ZelDbLeaderAnchor>, L"ZEL_LEADER_ANCHOR")

namespace {

constexpr double kDefaultDirection = ZelGe::quarterTurn / 2;
// From this class version on, the host's axes follow the three lengths and angles in the drawing.
constexpr int16_t kWithHostAxes = 2;
constexpr double kDefaultFirstExtension = 2, kDefaultSecondExtension = 1;  // in heights of annotation text

}  // namespace

// With a text height of 2.5, the extensions become 5 and 2.5.
void ZelDbLeaderAnchor::initFromDatabase(XoDbDatabase* db) {
    const double textHeight = Zel::tagScale(db, 0);
    setDirection(kDefaultDirection);
    setFirstExtension(kDefaultFirstExtension * textHeight);
    setSecondExtension(kDefaultSecondExtension * textHeight);
}

ZelRmCString ZelDbLeaderAnchor::describe() const {
    return xoFormat(L"%s, by a leader", ZelDbNodeAnchor::describe());
}

XoGeVector3d ZelDbLeaderAnchor::toBend() const {
    return XoGeVector3d(std::cos(m_direction), std::sin(m_direction), 0) * m_firstExtension;
}

// The translation is applied within the host's frame, so the second extension runs along the
// host's X axis, however the host is turned.
XoGeMatrix3d ZelDbLeaderAnchor::frameAtEnd(const XoGeMatrix3d& onHost) const {
    return entityFrame(onHost * XoGeMatrix3d::translation(toBend() + XoGeVector3d::kXAxis * m_secondExtension));
}

// Without a host frame, the entity stays where it is and the result is Ok. The offset must be
// turned before the end frame is computed from it.
ErrorStatus ZelDbLeaderAnchor::place(ZelDbAnchorableEntity& entity) {
    const auto onHost = hostFrame();
    const ErrorStatus status = onHost ? turnOffset(*onHost) : ErrorStatus::Ok;
    return onHost && status == ErrorStatus::Ok ? entity.setCoordinateSystem(frameAtEnd(*onHost)) : status;
}

// If the host's X axis turns from (1,0,0) to (0,1,0) about Z, an offset of (3,0,0) becomes
// (0,3,0). Without recorded axes, the offset is kept and taken to hold for the current ones.
ErrorStatus ZelDbLeaderAnchor::turnOffset(const XoGeMatrix3d& onHost) {
    const XoGeMatrix3d axes = Zel::frameAt(onHost, {});
    if (m_hostAxes && Zel::hasSameAxes(*m_hostAxes, axes))
        return ErrorStatus::Ok;
    const ErrorStatus status = setOffset(m_hostAxes ? axes * m_hostAxes->inverse() * offset() : offset());
    return status == ErrorStatus::Ok ? assign(m_hostAxes, axes) : status;
}

// Recording the axes here keeps the next placing from turning an offset that already fits them.
ErrorStatus ZelDbLeaderAnchor::takePlaceOf(const ZelDbAnchorableEntity& entity) {
    const auto onHost = hostFrame();
    const ErrorStatus status = takeNewPlaceOf(entity, onHost);
    return onHost && status == ErrorStatus::Ok ? assign(m_hostAxes, Zel::frameAt(*onHost, {})) : status;
}

ErrorStatus ZelDbLeaderAnchor::takeNewPlaceOf(const ZelDbAnchorableEntity& entity,
                                              const std::optional<XoGeMatrix3d>& onHost) {
    if (onHost && Zel::isSamePlace(Zel::originOf(frameAtEnd(*onHost)), entity.location()))
        return takeRotationOf(entity);
    // The end of the leader without the offset. An entity whose distance from it passes as a
    // turned offset changes only the offset, not the leader.
    const XoGePoint3d end = onHost ? Zel::originOf(frameAtEnd(*onHost)) - offset() : XoGePoint3d();
    if (onHost && isTurnedOffset(entity.location() - end)) {
        const ErrorStatus status = setOffset(entity.location() - end);
        return status == ErrorStatus::Ok ? takeRotationOf(entity) : status;
    }
    // Without a host frame, the node found is taken even if it is kNoNode.
    if (const int32_t node = indexAt(entity.location());
        !onHost || (node != kNoNode && !isNode(node, Zel::originOf(*onHost))))
        return setHostIndex(node);

    // The offset is subtracted before the change to the host's axes. If this gives (5,4) and the
    // second extension is 2, the bend is at (3,4): the first extension becomes 5 and the direction
    // about 53 degrees.
    const XoGePoint3d newEnd = onHost->inverse() * (entity.location() - offset());
    const double x = newEnd.x - m_secondExtension;
    ErrorStatus status = setDirection(std::atan2(newEnd.y, x));
    if (status == ErrorStatus::Ok)
        status = setFirstExtension(std::hypot(x, newEnd.y));
    return status == ErrorStatus::Ok ? takeRotationOf(entity) : status;
}

void ZelDbLeaderAnchor::draw(const ZelDbAnchorableEntity& entity, ZelStreamVolo& stream) const {
    const auto onHost = hostFrame();
    if (!onHost)
        return;
    const XoGePoint3d node = Zel::originOf(*onHost);
    const XoGePoint3d points[] = {node, node + *onHost * toBend(), entity.location()};
    stream.drawPolyline(points, std::size(points));
}

// The direction is relative to the host and needs no change. Dropping the axes makes the next
// placing record new ones without turning the offset.
ErrorStatus ZelDbLeaderAnchor::transformWithSizes(const XoGeMatrix3d& matrix) {
    const ErrorStatus status = ZelDbNodeAnchor::transformWithSizes(matrix);
    if (status == ErrorStatus::Ok) {
        m_firstExtension *= matrix.scale();
        m_secondExtension *= matrix.scale();
        m_hostAxes.reset();
    }
    return status;
}

ErrorStatus ZelDbLeaderAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbNodeAnchor::fileOut(filer);
    ZelClassVersion::write(filer, kWithHostAxes);
    for (const double value : {m_direction, m_firstExtension, m_secondExtension})
        filer->writeDouble(value);
    Zel::writeFrame(*filer, m_hostAxes);
    return filer->status();
}

// The order of reading must match fileOut. Older data has no axes, so they stay empty until the
// next placing or taking of a place.
ErrorStatus ZelDbLeaderAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbNodeAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, kWithHostAxes);
    if (status != ErrorStatus::Ok)
        return status;
    for (double* value : {&m_direction, &m_firstExtension, &m_secondExtension})
        filer->readDouble(*value);
    m_hostAxes = version >= kWithHostAxes ? Zel::readFrame(*filer) : std::nullopt;
    return filer->status();
}
