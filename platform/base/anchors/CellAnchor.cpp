#include "base/anchors/CellAnchor.h"

#include <cmath>

#include "base/anchors/Frames.h"
#include "base/data/Access.h"
#include "base/geometry/Constants.h"
#include "base/layout/Hosts.h"
#include "host/db/Opened.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbCellAnchor, ZelDbNodeAnchor, xorxMake<ZelDbCellAnchor>, L"ZEL_CELL_ANCHOR")
ZEL_DB_CLASS_BODY(ZelDbVolumeAnchor, ZelDbCellAnchor, xorxMake<ZelDbVolumeAnchor>, L"ZEL_VOLUME_ANCHOR")

namespace {

// An entity can lie with its location on the border of two cells. This share of the way to the middle of the entity
// decides between them.
constexpr double kNudge = 1e-4;

}  // namespace

ZelRmCString ZelDbCellAnchor::describe() const {
    return xoFormat(L"cell %d of object %s", hostIndex(), hostHandle());
}

ZelRmCString ZelDbVolumeAnchor::describe() const {
    return xoFormat(L"volume %d of object %s", hostIndex(), hostHandle());
}

std::optional<ZelDbCellAnchor::Cell> ZelDbCellAnchor::cell() const {
    const XoDbOpened<ZelDbCellHost> host(hostId());
    Cell found;
    if (!host || host->cellFrame(hostIndex(), found.frame, found.size) != ErrorStatus::Ok)
        return std::nullopt;
    return found;
}

std::optional<XoGeMatrix3d> ZelDbCellAnchor::hostFrame() const {
    const auto found = cell();
    return found ? std::optional(found->frame) : std::nullopt;
}

int32_t ZelDbCellAnchor::indexAt(const XoGePoint3d& point) const {
    const XoDbOpened<ZelDbCellHost> host(hostId());
    return host ? host->cellAt(point) : hostIndex();
}

// Along the entity's own axes. Zero means that the entity keeps its size in that direction.
XoGeVector3d ZelDbCellAnchor::sizeToFill(const Cell& cell) const {
    const auto inner = [&](double size) {
        return size > ZelGe::smallLength ? std::max(0.0, size - 2 * m_scalingDistance) : 0.0;
    };
    const XoGeVector3d room(inner(cell.size.x), inner(cell.size.y), inner(cell.size.z));
    const XoGeMatrix3d entityToCell = cell.frame.inverse() * entityFrame(cell.frame);
    const auto along = [&](const XoGeVector3d& ownAxis) {  // the room along the nearest axis of the cell
        const XoGeVector3d axis = entityToCell * ownAxis;
        const double x = std::abs(axis.x), y = std::abs(axis.y), z = std::abs(axis.z);
        return x >= y && x >= z ? room.x : y >= z ? room.y : room.z;
    };
    return {along(XoGeVector3d::kXAxis), along(XoGeVector3d::kYAxis), along(XoGeVector3d::kZAxis)};
}

XoGeMatrix3d ZelDbCellAnchor::frameIn(const Cell& cell, const ZelDbAnchorableEntity& entity) const {
    const XoGeMatrix3d frame = entityFrame(cell.frame);
    const XoDbExtents box = m_isCentred || m_isScaling ? entity.anchoredExtents() : XoDbExtents();
    if (box.isEmpty())
        return frame;
    XoGeVector3d toMiddle = frame * box.centre().asVector();
    if (cell.size.z <= ZelGe::smallLength)  // the entity stands on a flat grid
        toMiddle = toMiddle.orthoProject(cell.frame * XoGeVector3d::kZAxis);
    return XoGeMatrix3d::translation(-toMiddle) * frame;
}

ErrorStatus ZelDbCellAnchor::place(ZelDbAnchorableEntity& entity) {
    if (hostIndex() != kNoNode && !cell())
        returnToCell(entity);
    const auto found = cell();
    if (!found)
        return ErrorStatus::Ok;
    if (m_isScaling)
        entity.fitToSize(sizeToFill(*found));  // one that cannot take the size, such as a cylinder, keeps its own
    return entity.setCoordinateSystem(frameIn(*found, entity));
}

// The lines around the cell can have been drawn again at the same place.
void ZelDbCellAnchor::returnToCell(const ZelDbAnchorableEntity& entity) {
    const int32_t former = hostIndex();
    setHostIndex(indexFor(entity));
    const auto found = cell();
    if (!found || !Zel::isSameFrame(frameIn(*found, entity), entity.localToWorld()))
        setHostIndex(former);
}

ErrorStatus ZelDbCellAnchor::takePlaceOf(const ZelDbAnchorableEntity& entity) {
    if (hasLostPlace())
        return ErrorStatus::Ok;
    const auto found = cell();
    const std::optional<XoGeMatrix3d> former = found ? std::optional(frameIn(*found, entity)) : std::nullopt;
    if (former && Zel::isSameFrame(*former, entity.localToWorld()))
        return ErrorStatus::Ok;
    if (const ErrorStatus status = takeRotationOf(entity); status != ErrorStatus::Ok)
        return status;
    if (former && Zel::isSamePlace(Zel::originOf(*former), entity.location()))
        return ErrorStatus::Ok;  // it was only turned about its location, which can bring its middle into another cell
    if (found) {
        const XoGeVector3d turned = offset() + (entity.location() - Zel::originOf(frameIn(*found, entity)));
        if (isBesidePlace() && isTurnedOffset(turned))
            return setOffset(turned);
    }
    const ErrorStatus status = setIndexAndHeight(indexFor(entity), entity.location());
    return status == ErrorStatus::Ok ? takeRotationOf(entity) : status;
}

// Looks at the place of the point that the anchor puts at the centre of the cell.
int32_t ZelDbCellAnchor::indexFor(const ZelDbAnchorableEntity& entity) const {
    const XoDbExtents box = entity.anchoredExtents();
    const XoGeVector3d toMiddle = box.isEmpty() ? XoGeVector3d() : entity.localToWorld() * box.centre().asVector();
    const bool isCentred = (m_isCentred || m_isScaling) && !box.isEmpty();
    const XoGePoint3d placed = entity.location() + toMiddle * (isCentred ? 1 : kNudge);
    int32_t index = indexAt(placed - offset());
    if (index == kNoNode)
        index = indexAt(placed);
    return index == kNoNode && !isCentred ? indexAt(entity.location()) : index;
}

ErrorStatus ZelDbCellAnchor::transformWithSizes(const XoGeMatrix3d& matrix) {
    const ErrorStatus status = ZelDbNodeAnchor::transformWithSizes(matrix);
    return status == ErrorStatus::Ok ? setScalingDistance(m_scalingDistance * matrix.scale()) : status;
}

ErrorStatus ZelDbCellAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbNodeAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeBool(m_isCentred);
    filer->writeBool(m_isScaling);
    return filer->writeDouble(m_scalingDistance);
}

ErrorStatus ZelDbCellAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbNodeAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status != ErrorStatus::Ok)
        return status;
    filer->readBool(m_isCentred);
    filer->readBool(m_isScaling);
    return filer->readDouble(m_scalingDistance);
}
