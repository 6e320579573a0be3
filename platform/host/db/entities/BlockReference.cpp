#include "host/db/entities/BlockReference.h"

#include "host/db/ObjectAccess.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/PlaneMove.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/gi/DrawContext.h"
#include "host/gi/ExtentsPass.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbBlockReference, XoDbEntity, xorxMake<XoDbBlockReference>, L"INSERT")

namespace {

std::vector<XoDbObjectId> blocksBeingExploded;  // the blocks that explode is working on, the outermost first

class ExplodingScope {
public:
    explicit ExplodingScope(XoDbObjectId block) { blocksBeingExploded.push_back(block); }
    ~ExplodingScope() { blocksBeingExploded.pop_back(); }
    ExplodingScope(const ExplodingScope&) = delete;
    ExplodingScope& operator=(const ExplodingScope&) = delete;
};

// Appends a transformed copy of the entity. If no class can represent that, as for a reference that would be skewed,
// explodes the entity and appends its transformed pieces. Fails if a block that the entity shows can't be exploded, or
// if the entity can't be moved, like those of a missing module.
ErrorStatus addMoved(const XoDbEntity& entity, const XoGeMatrix3d& matrix, XoArray<XoDbEntity*>& pieces) {
    XoDbEntity* copy = nullptr;
    const auto copied = entity.transformedCopy(matrix, copy);
    if (copied == ErrorStatus::Ok)
        pieces.append(copy);
    if (copied != ErrorStatus::NeedsOtherClass)
        return copied;
    XoArray<XoDbEntity*> parts;
    auto status = entity.explode(parts);
    if (entity.shownBlockId().isNull())
        status = ErrorStatus::Ok;  // what shows nothing has no parts
    const ExplodingScope exploding(entity.shownBlockId());
    for (XoDbEntity* part : parts) {
        const std::unique_ptr<XoDbEntity> owned(part);
        if (status == ErrorStatus::Ok)
            status = addMoved(*owned, matrix, pieces);
    }
    return status;
}

void removeFrom(XoArray<XoDbEntity*>& pieces, size_t first) {
    for (size_t i = first; i < pieces.size(); ++i)
        delete pieces[i];
    pieces.resize(first);
}

// Draws the block's entities, but no attribute definitions except constant ones.
void drawContents(const XoDbBlockTableRecord& block, XoGiWorldDraw& context, bool hidesCheckedOut) {
    const XoDbBlockWalk walk(block.id());
    for (const XoDbObjectId id : xodbDrawOrder(block)) {
        if (!walk.goesOn())
            return;
        if (hidesCheckedOut && XoDbObjectAccess::slotOf(id)->has(XoDbObjectSlot::kCheckedOut))
            continue;
        auto* entity = XoDbObjectAccess::peek<XoDbEntity>(id);
        const auto* definition = xoCast<XoDbAttributeDefinition>(entity);
        if (entity && (!definition || definition->isConstant()) && !context.regenAbort())
            context.geometry().draw(entity);
    }
}

}  // namespace

XoDbBlockReference::XoDbBlockReference(const XoGePoint3d& position, XoDbObjectId block)
    : m_position(position), m_block(block) {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    m_scales.setAnnotative(record && record->isAnnotative());
}

ErrorStatus XoDbBlockReference::setBlockTableRecord(XoDbObjectId block) {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    if (!record)
        return ErrorStatus::WrongClass;
    if (!blockId().isNull() && xodbBlockReaches(block, blockId()))
        return ErrorStatus::BlockInsideItself;
    const auto status = assign(m_block, block);
    if (status == ErrorStatus::Ok && record->isAnnotative())
        m_scales.setAnnotative(true);
    return status;
}
ErrorStatus XoDbBlockReference::setPosition(const XoGePoint3d& position) {
    return assign(m_position, position);
}
ErrorStatus XoDbBlockReference::setRotation(double rotation) {
    return assign(m_rotation, rotation);
}
ErrorStatus XoDbBlockReference::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbBlockReference::setScaleFactors(const XoGeScale3d& factors) {
    return factors.sx == 0 || factors.sy == 0 || factors.sz == 0 ? ErrorStatus::InvalidInput : assign(m_scale, factors);
}
ErrorStatus XoDbBlockReference::setDynamic(bool isDynamic) {
    return assign(m_isDynamic, isDynamic);
}

XoGeMatrix3d XoDbBlockReference::placement() const {
    return XoGeMatrix3d::translation(m_position.asVector()) * XoGeMatrix3d::planeToWorld(m_normal) *
           XoGeMatrix3d::rotation(m_rotation, XoGeVector3d::kZAxis) * XoGeMatrix3d::scaling(m_scale);
}
XoGeMatrix3d XoDbBlockReference::blockTransform() const {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_block);
    return XoGeMatrix3d::translation(m_scales.offset(*this)) * placement() *
           XoGeMatrix3d::scaling(m_scales.sizeFactor(*this)) *
           XoGeMatrix3d::translation(block ? -block->origin().asVector() : XoGeVector3d()) *
           XoGeMatrix3d::scaling(block ? xodbReferenceUnitFactor(*block) : 1);
}
ErrorStatus XoDbBlockReference::setBlockTransform(const XoGeMatrix3d& matrix) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_block);
    return setPlacement(matrix * XoGeMatrix3d::scaling(block ? 1 / xodbReferenceUnitFactor(*block) : 1) *
                            XoGeMatrix3d::translation(block ? block->origin().asVector() : XoGeVector3d()),
                        {1, 1, 1});
}

// Sets position, rotation, normal and scale from a matrix. The scale factors get the signs of `signs`, so that the
// normal doesn't flip needlessly. If the matrix is mirrored compared to them, the Y factor changes its sign.
ErrorStatus XoDbBlockReference::setPlacement(const XoGeMatrix3d& matrix, const XoGeScale3d& signs) {
    constexpr XoGeTol kSquare{1e-9, 1e-9};
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    matrix.getCoordSystem(origin, x, y, z);
    if (!x.isPerpendicularTo(y, kSquare) || !y.isPerpendicularTo(z, kSquare) || !z.isPerpendicularTo(x, kSquare))
        return ErrorStatus::InvalidInput;
    const auto sign = [](double factor) { return factor < 0 ? -1.0 : 1.0; };
    XoGeScale3d scale(sign(signs.sx) * x.length(), sign(signs.sy) * y.length(), sign(signs.sz) * z.length());
    const XoGeVector3d xAxis = x / scale.sx, normal = z / scale.sz;
    if (xAxis.crossProduct(y / scale.sy).dotProduct(normal) < 0)
        scale.sy = -scale.sy;
    const auto status = assign(m_position, origin);
    if (status == ErrorStatus::Ok) {
        m_normal = normal.normal();
        m_rotation = XoGeContext::gOrthoVector(m_normal).angleTo(xAxis, m_normal);
        m_scale = scale;
    }
    return status;
}

ErrorStatus XoDbBlockReference::appendAttribute(XoDbAttribute* attribute, XoDbObjectId* id) {
    return m_attributes.append(*this, attribute, id);
}
void XoDbBlockReference::forEachAttribute(XoDb::OpenMode mode, const std::function<void(XoDbAttribute&)>& call) const {
    m_attributes.forEach(mode, [&](XoDbEntity& entity) {
        if (auto* attribute = xoCast<XoDbAttribute>(&entity))
            call(*attribute);
    });
}
void XoDbBlockReference::forEachSubentity(const std::function<void(XoDbEntity&)>& call) {
    m_attributes.forEach(XoDb::OpenMode::ForWrite, call);
}

ErrorStatus XoDbBlockReference::subTransformBy(const XoGeMatrix3d& matrix) {
    if (matrix.isSingular())
        return ErrorStatus::InvalidInput;
    const auto status = setPlacement(matrix * placement(), m_scale);
    if (status == ErrorStatus::InvalidInput)
        return ErrorStatus::NeedsOtherClass;
    if (status == ErrorStatus::Ok)
        forEachSubentity([&](XoDbEntity& attribute) { attribute.transformBy(matrix); });
    return status;
}

ErrorStatus XoDbBlockReference::explode(XoArray<XoDbEntity*>& pieces) const {
    XoDbObjectIdArray originals;
    return explode(pieces, originals);
}

ErrorStatus XoDbBlockReference::explode(XoArray<XoDbEntity*>& pieces, XoDbObjectIdArray& originals) const {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_block);
    if (!block || block->isFromExternalReference() ||
        std::find(blocksBeingExploded.begin(), blocksBeingExploded.end(), m_block) != blocksBeingExploded.end())
        return ErrorStatus::NotApplicable;
    const ExplodingScope exploding(m_block);
    const XoGeMatrix3d toOwner = blockTransform();
    const size_t piecesBefore = pieces.size(), originalsBefore = originals.size();
    auto status = ErrorStatus::Ok;
    const XoDbBlockWalk walk(m_block, L"it can't be exploded");
    try {
        for (const XoDbObjectId id : xodbDrawOrder(*block)) {
            const size_t before = pieces.size();
            const auto* const entity = XoDbObjectAccess::peek<XoDbEntity>(id);
            if (entity)
                status = walk.goesOn() ? addMoved(*entity, toOwner, pieces) : ErrorStatus::OutOfRange;
            if (status != ErrorStatus::Ok)
                break;
            const size_t added = pieces.size() - before;
            originals.insert(originals.end(), added, added == 1 ? id : XoDbObjectId());
        }
    } catch (...) {  // The pieces of a large block could otherwise use up the memory.
        removeFrom(pieces, piecesBefore);
        throw;
    }
    if (status != ErrorStatus::Ok) {
        removeFrom(pieces, piecesBefore);
        originals.resize(originalsBefore);
    }
    return status;
}

ErrorStatus XoDbBlockReference::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(m_position, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbBlockReference::getEcs() const {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    placement().getCoordSystem(origin, x, y, z);
    return XoGeMatrix3d().setCoordSystem(origin, x.normal(), y.normal(), z.normal());
}
ErrorStatus XoDbBlockReference::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(m_position);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbBlockReference::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    return indices.isEmpty() ? ErrorStatus::Ok : transformBy(XoGeMatrix3d::translation(offset));
}

XoRxObject* XoDbBlockReference::clone() const {
    auto* copy = static_cast<XoDbBlockReference*>(XoDbEntity::clone());
    if (copy)
        copy->m_attributes.cloneFrom(m_attributes);
    return copy;
}
ErrorStatus XoDbBlockReference::copyFrom(const XoRxObject* other) {
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    XoDbOwnedEntities own = std::exchange(m_attributes, {});
    const auto status = XoDbEntity::copyFrom(other);
    m_attributes = std::move(own);
    if (status == ErrorStatus::Ok)
        m_attributes.replaceFrom(*this, static_cast<const XoDbBlockReference*>(other)->m_attributes);
    return status;
}

uint32_t XoDbBlockReference::subSetAttributes(XoGiTraits* traits) {
    return XoDbEntity::subSetAttributes(traits) | XoGiAttribute::kIsContainer;
}
bool XoDbBlockReference::subWorldDraw(XoGiWorldDraw* context) {
    const std::vector<XoGiPathLink>& path = context->path();
    const bool isInsideItself = std::any_of(path.begin(), path.end(), [&](const XoGiPathLink& link) {
        const auto* outer = xoCast<XoDbEntity>(static_cast<XoRxObject*>(link.drawable));
        return outer && outer != this && outer->shownBlockId() == m_block;
    });
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_block);
    XoGiGeometry& geometry = context->geometry();
    if (block && !isInsideItself) {
        geometry.pushModelTransform(blockTransform());
        const XoDbObjectSlot* const slot = XoDbObjectAccess::slotOf(*this);
        const bool hidesCheckedOut = slot && slot->has(XoDbObjectSlot::kHidesCheckedOut);
        auto* const extents = hidesCheckedOut ? nullptr : dynamic_cast<XoGiExtentsPass*>(context);
        if (extents)
            extents->addBlock(m_block, [&] { drawContents(*block, *context, hidesCheckedOut); });
        else
            drawContents(*block, *context, hidesCheckedOut);
        geometry.popModelTransform();
    }
    forEachAttribute(XoDb::OpenMode::ForRead, [&](XoDbAttribute& attribute) { geometry.draw(&attribute); });
    return true;
}

ErrorStatus XoDbBlockReference::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    m_scales.fileOut(*filer);
    filer->writeHardPointerId(m_block);
    filer->writePoint3d(m_position);
    filer->writeVector3d(m_normal);
    filer->writeDouble(m_rotation);
    filer->writeVector3d({m_scale.sx, m_scale.sy, m_scale.sz});
    filer->writeBool(m_isDynamic);
    return m_attributes.fileOut(filer);
}
ErrorStatus XoDbBlockReference::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    m_scales.fileIn(*filer);
    XoGeVector3d scale(1, 1, 1);
    filer->readHardPointerId(m_block);
    filer->readPoint3d(m_position);
    filer->readVector3d(m_normal);
    filer->readDouble(m_rotation);
    filer->readVector3d(scale);
    filer->readBool(m_isDynamic);
    m_scale = {scale.x, scale.y, scale.z};
    return m_attributes.fileIn(filer);
}
