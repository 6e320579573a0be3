#include "base/anchors/NodeAnchor.h"

#include <numbers>

#include "base/anchors/CellAnchor.h"
#include "base/anchors/Frames.h"
#include "base/data/Access.h"
#include "base/layout/Hosts.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbNodeAnchor, ZelDbAnchor, xorxMake<ZelDbNodeAnchor>, L"ZEL_NODE_ANCHOR")

namespace {

constexpr double kSmallestCosine = 1e-12;
constexpr int16_t kWithMissingIndex = 2;

}  // namespace

ErrorStatus ZelDbNodeAnchor::setHost(XoDbObjectId host, const ZelDbAnchorableEntity* entity) {
    if (host == hostId())
        return ErrorStatus::Ok;
    const XoGeVector3d inPlan = offsetInPlan();
    // The former host can be missing, so only the entity shows which hand its axes had.
    const bool wasLeftHanded = entity && entity->localToWorld().det() * flipping().det() < 0;
    ErrorStatus status = setHostId(host);
    if (status == ErrorStatus::Ok) {
        keepHand(wasLeftHanded);
        status = setOffset(inPlan);
    }
    // If the former host was erased, only the new one shows which way is up.
    return status == ErrorStatus::Ok ? setOffset(offsetInPlan()) : status;
}

ErrorStatus ZelDbNodeAnchor::setUseHostNormal(bool on) {
    const bool wasLeftHanded = hasLeftHandedBase();
    const ErrorStatus status = assign(m_usesHostNormal, on);
    if (status == ErrorStatus::Ok)
        keepHand(wasLeftHanded);
    return status;
}

// The axes of grids that were made of linework are left-handed, but those of all cells are right-handed.
bool ZelDbNodeAnchor::hasLeftHandedBase() const {
    const XoDbOpened<ZelDbNodeHost> host(hostId());
    return m_usesHostNormal && host && host->getEcs().det() < 0 && !isKindOf(ZelDbCellAnchor::desc());
}

void ZelDbNodeAnchor::keepHand(bool wasLeftHanded) {
    if (hasLeftHandedBase() == wasLeftHanded)
        return;
    m_flips[1] = !m_flips[1];
    m_rotation.x = -m_rotation.x;
    m_rotation.z = -m_rotation.z;
}

ErrorStatus ZelDbNodeAnchor::setHostIndex(int32_t index) {
    const ErrorStatus status = assign(m_hostIndex, index);
    return status == ErrorStatus::Ok ? assign(m_missingIndex, kNoNode) : status;
}

ErrorStatus ZelDbNodeAnchor::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}

ZelRmCString ZelDbNodeAnchor::describe() const {
    return xoFormat(L"node %d of object %s", m_hostIndex, hostHandle());
}

std::optional<XoGeMatrix3d> ZelDbNodeAnchor::hostFrame() const {
    const XoDbOpened<ZelDbNodeHost> host(hostId());
    XoGePoint3d node;
    if (!host || host->nodePoint(m_hostIndex, node) != ErrorStatus::Ok)
        return std::nullopt;
    return Zel::frameAt(host->getEcs(), node);
}

std::optional<XoGePoint3d> ZelDbNodeAnchor::nodePoint(int32_t index) const {
    const XoDbOpened<ZelDbNodeHost> host(hostId());
    XoGePoint3d point;
    return host && host->nodePoint(index, point) == ErrorStatus::Ok ? std::optional(point) : std::nullopt;
}

bool ZelDbNodeAnchor::isNode(int32_t index, const XoGePoint3d& point) const {
    const auto node = nodePoint(index);
    return node && Zel::isSamePlace(*node, point);
}

int32_t ZelDbNodeAnchor::indexAt(const XoGePoint3d& point) const {
    const XoDbOpened<ZelDbNodeHost> host(hostId());
    return host ? host->nodeAt(point) : m_hostIndex;
}

XoGeMatrix3d ZelDbNodeAnchor::baseAxes(const XoGeMatrix3d& onHost) const {
    return Zel::frameAt(m_usesHostNormal ? onHost : XoGeMatrix3d::planeToWorld(m_normal), {});
}

XoGeMatrix3d ZelDbNodeAnchor::flipping() const {
    const auto sign = [](bool isFlipped) { return isFlipped ? -1.0 : 1.0; };
    return XoGeMatrix3d::scaling(XoGeScale3d(sign(flipX()), sign(flipY()), sign(flipZ())));
}

XoGeMatrix3d ZelDbNodeAnchor::entityFrame(const XoGeMatrix3d& onHost) const {
    const XoGeMatrix3d axes = baseAxes(onHost) * XoGeMatrix3d::rotation(m_rotation.x, XoGeVector3d::kXAxis) *
                              XoGeMatrix3d::rotation(m_rotation.y, XoGeVector3d::kYAxis) *
                              XoGeMatrix3d::rotation(m_rotation.z, XoGeVector3d::kZAxis) * flipping();
    return Zel::frameAt(axes, Zel::originOf(onHost) + m_offset);
}

ErrorStatus ZelDbNodeAnchor::place(ZelDbAnchorableEntity& entity) {
    const int32_t own = m_missingIndex == kNoNode ? m_hostIndex : m_missingIndex;
    if (own != m_hostIndex && nodePoint(own))
        setHostIndex(own);
    // The line of a grid can have been drawn again at the same place.
    const XoGePoint3d withoutOffset = entity.location() - m_offset;
    const int32_t node = m_hostIndex == kNoNode || hostFrame() ? kNoNode : indexAt(withoutOffset);
    if (isNode(node, withoutOffset) && setHostIndex(node) == ErrorStatus::Ok) {
        m_missingIndex = own;
        takeRotationOf(entity);
    }
    const auto onHost = hostFrame();
    return onHost ? entity.setCoordinateSystem(entityFrame(*onHost)) : ErrorStatus::Ok;
}

bool ZelDbNodeAnchor::hasLostPlace() const {
    ZelUpdateController* const updates = zelBaseSession()->updates(hostId().database());
    return updates && updates->hasChanged(hostId()) && !hostFrame();
}

ErrorStatus ZelDbNodeAnchor::takePlaceOf(const ZelDbAnchorableEntity& entity) {
    const auto onHost = hostFrame();
    if (hasLostPlace())
        return ErrorStatus::Ok;
    if (onHost && Zel::isSamePlace(Zel::originOf(*onHost) + m_offset, entity.location()))
        return takeRotationOf(entity);
    const XoGePoint3d withoutOffset = entity.location() - m_offset;
    const XoGeVector3d fromNode = onHost ? entity.location() - Zel::originOf(*onHost) : XoGeVector3d();
    int32_t node = indexAt(withoutOffset);
    // A turned offset can lead to the surroundings of another node.
    bool keepsNode = onHost && isBesidePlace() && isTurnedOffset(fromNode) && !isNode(node, withoutOffset);
    if (!keepsNode && node == kNoNode) {
        node = indexAt(entity.location());
        keepsNode = node == kNoNode && onHost && isBesidePlace();
    }
    const ErrorStatus status = keepsNode ? setOffset(fromNode) : setIndexAndHeight(node, entity.location());
    return status == ErrorStatus::Ok ? takeRotationOf(entity) : status;
}

XoGeVector3d ZelDbNodeAnchor::flatHostNormal() const {
    const XoDbOpened<ZelDbCellHost> host(hostId());
    return host && !host->isKindOf(ZelDbVolumeHost::desc()) ? host->normal() : XoGeVector3d();
}

XoGeVector3d ZelDbNodeAnchor::offsetInPlan() const {
    const XoGeVector3d up = flatHostNormal();
    return m_offset - up * up.dotProduct(m_offset);
}

ErrorStatus ZelDbNodeAnchor::setIndexAndHeight(int32_t index, const XoGePoint3d& location) {
    const ErrorStatus status = setHostIndex(index);
    if (status != ErrorStatus::Ok)
        return status;
    const auto onHost = hostFrame();
    const XoGeVector3d up = flatHostNormal();
    const double height = onHost ? up.dotProduct(location - Zel::originOf(*onHost)) : 0;
    return setOffset(offsetInPlan() + up * height);
}

bool ZelDbNodeAnchor::isTurnedOffset(const XoGeVector3d& offset) const {
    return !m_offset.isZeroLength() && std::abs(offset.length() - m_offset.length()) <= XoGeContext::gTol.equalPoint;
}

// The entity's axes are those of the host or the normal, turned by the three rotations and then flipped.
ErrorStatus ZelDbNodeAnchor::takeRotationOf(const ZelDbAnchorableEntity& entity) {
    const auto onHost = hostFrame();
    if (!onHost || Zel::hasSameAxes(entityFrame(*onHost), entity.localToWorld()))
        return ErrorStatus::Ok;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const XoGeMatrix3d axes = baseAxes(*onHost).inverse() * entity.localToWorld();
    if (axes.det() * flipping().det() < 0)
        m_flips[1] = !m_flips[1];
    const XoGeMatrix3d turned = axes * flipping();
    const double sineOfY = std::clamp(turned(0, 2), -1.0, 1.0);
    const bool isYQuarterTurn = 1 - std::abs(sineOfY) < kSmallestCosine;  // X and Z then turn about the same line
    m_rotation.x = isYQuarterTurn ? 0 : std::atan2(-turned(1, 2), turned(2, 2));
    m_rotation.y = std::asin(sineOfY);
    m_rotation.z = isYQuarterTurn ? std::atan2(turned(1, 0), turned(1, 1)) : std::atan2(-turned(0, 1), turned(0, 0));
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbNodeAnchor::transformWithSizes(const XoGeMatrix3d& matrix) {
    return setOffset(matrix * m_offset);
}

ErrorStatus ZelDbNodeAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchor::fileOut(filer);
    ZelClassVersion::write(filer, kWithMissingIndex);
    filer->writeInt32(m_hostIndex);
    for (const XoGeVector3d* vector : {&m_offset, &m_normal, &m_rotation})
        filer->writeVector3d(*vector);
    for (const bool isFlipped : m_flips)
        filer->writeBool(isFlipped);
    filer->writeBool(m_usesHostNormal);
    return filer->writeInt32(m_missingIndex);
}

ErrorStatus ZelDbNodeAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbAnchor::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kWithMissingIndex); status != ErrorStatus::Ok)
        return status;
    filer->readInt32(m_hostIndex);
    for (XoGeVector3d* vector : {&m_offset, &m_normal, &m_rotation})
        filer->readVector3d(*vector);
    for (bool& isFlipped : m_flips)
        filer->readBool(isFlipped);
    filer->readBool(m_usesHostNormal);
    return version >= kWithMissingIndex ? filer->readInt32(m_missingIndex) : filer->status();
}
