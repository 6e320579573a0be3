// The host transforms the copies by the placement of the reference. Five things remain to be corrected:
//   copied block definitions   their objects and base points are scaled
//   references to these        are scaled by the inverse factor, so that they look the same
//   copied styles              contain sizes, which the host doesn't transform
//   product objects            contain sizes too
//   anchors                    contain sizes, and directions that count from the axes of the world
#include "app/reactors/EditedSizes.h"

#include <cmath>
#include <unordered_set>

#include "base/anchors/Frames.h"
#include "base/anchors/LeaderAnchor.h"
#include "base/app/Messages.h"
#include "base/entity/AnchorableEntity.h"
#include "base/units/UnitConversion.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

double inDirection(double factor, ZelEditDirection direction) {
    return direction == ZelEditDirection::CheckIn ? 1 / factor : factor;
}

// Returns by how much a reference is larger than the units of the two drawings require. Product objects cannot be
// scaled unevenly.
double ownScaleOf(const XoDbLongTransaction& transaction) {
    constexpr double kTolerance = 1e-9;
    const double scale = transaction.placement().scale() / transaction.sizeFactor();
    return transaction.placement().isScaledOrtho() && std::abs(scale - 1) > kTolerance ? scale : 1;
}

// Returns what the placement does to the sizes and directions of an anchor, beside the conversion of units.
XoGeMatrix3d ownTurnOf(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    if (!transaction.placement().isScaledOrtho())
        return {};
    const XoGeMatrix3d turn =
        Zel::frameAt(transaction.placement(), {}) * XoGeMatrix3d::scaling(1 / transaction.sizeFactor());
    return direction == ZelEditDirection::CheckIn ? turn.inverse() : turn;
}

bool isInBlock(XoDbObjectId anchor, XoDbObjectId block) {
    const XoDbOpened<XoDbObject> opened(anchor);
    const XoDbOpened<XoDbEntity> entity(opened ? opened->ownerId() : XoDbObjectId());
    return entity && entity->ownerId() == block;
}

// Lets an anchor take over how its entity stands on the node after both were transformed.
void settle(XoDbObjectId id) {
    const XoDbOpened<ZelDbNodeAnchor> anchor(id.isKindOf(ZelDbNodeAnchor::desc()) ? id : XoDbObjectId(),
                                             XoDb::OpenMode::ForWrite);
    const XoDbOpened<ZelDbAnchorableEntity> entity(anchor ? anchor->ownerId() : XoDbObjectId());
    if (entity)
        zelBaseReportStatus(id.isKindOf(ZelDbLeaderAnchor::desc()) ? anchor->takePlaceOf(*entity)
                                                                   : anchor->takeRotationOf(*entity));
}

class EditedSizes {
public:
    EditedSizes(const XoDbLongTransaction& transaction, ZelEditDirection direction)
        : m_factor(inDirection(transaction.sizeFactor(), direction)),
          m_ownScale(inDirection(ownScaleOf(transaction), direction)) {
        for (const XoDbLongTransaction::Member& member : transaction.workSet({.secondary = true}))
            m_members.append(member.id);
        const XoDbObjectIdArray blocks = transaction.copiedBlocks();
        m_blocks.insert(blocks.begin(), blocks.end());
    }

    void change() const {
        if (m_factor == 1 && m_ownScale == 1)
            return;
        for (const XoDbObjectId id : m_members) {
            const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
            zelBaseReportStatus(entity.status());
            if (entity)
                change(*entity);
        }
        for (const XoDbObjectId id : m_blocks)
            if (const XoDbOpened<XoDbBlockTableRecord> block(id, XoDb::OpenMode::ForWrite); block)
                block->setOrigin(XoGeMatrix3d::scaling(m_factor) * block->origin());
    }

private:
    void change(XoDbEntity& entity) const {
        auto* reference = xoCast<XoDbBlockReference>(&entity);
        if (reference && m_blocks.contains(reference->blockTableRecord()))
            reference->setScaleFactors(reference->scaleFactors() * XoGeScale3d(1 / m_factor));
        auto* own = xoCast<ZelDbEntity>(&entity);
        const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(m_factor);
        if (m_blocks.contains(entity.ownerId()))
            own ? own->transformWithSizes(scaling) : entity.transformBy(scaling);
        else if (own)
            changeSizes(*own);
    }

    // The host's transform takes care of the position. The definitions are scaled by the factor, but not by the own
    // scale of the reference.
    void changeSizes(ZelDbEntity& entity) const {
        const XoGePoint3d location = entity.location();
        if (m_factor != 1)
            entity.transformWithSizes(XoGeMatrix3d::scaling(m_factor, location));
        if (m_ownScale != 1)
            entity.transformWithoutDefinition(XoGeMatrix3d::scaling(m_ownScale, location));
    }

    double m_factor, m_ownScale;
    XoDbObjectIdArray m_members;
    std::unordered_set<XoDbObjectId> m_blocks;  // the copied block definitions
};

// Transforms the copies of what is no entity.
void transformCopy(XoDbObjectId id, const XoGeMatrix3d& matrix) {
    const XoDbOpened<ZelDbObject> object(id, XoDb::OpenMode::ForWrite);
    zelBaseReportStatus(object ? object->transformWithSizes(matrix) : object.status());
}

}  // namespace

void scaleWorkSetForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    const double factor = inDirection(transaction.sizeFactor(), direction);
    const XoGeMatrix3d ownTurn = ownTurnOf(transaction, direction);
    XoDbObjectIdArray turned;
    for (const XoDbObjectId id : transaction.copiedDefinitions()) {
        if (id.isErased() || !id.isKindOf(ZelDbObject::desc()))
            continue;
        if (factor != 1)
            transformCopy(id, XoGeMatrix3d::scaling(factor));
        if (id.isKindOf(ZelDbAnchor::desc()) && !ownTurn.isEqualTo(XoGeMatrix3d::kIdentity) &&
            isInBlock(id, transaction.destinationBlock())) {
            transformCopy(id, ownTurn);
            turned.append(id);
        }
    }
    EditedSizes(transaction, direction).change();
    if (direction == ZelEditDirection::CheckOut)
        for (const XoDbObjectId id : turned)
            settle(id);
}

namespace {

// What a check-in has copied to the drawing of the originals, and was not converted before.
class AddedCopies {
public:
    AddedCopies(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies)
        : m_ownTurn(ownTurnOf(transaction, ZelEditDirection::CheckIn)),
          m_unit(unitOf(copies.originDatabase())),
          m_conversion(m_unit, unitOf(transaction.originBlock().database()), copies.destinationDatabase()) {
        for (const XoDbObjectIdArray& objects : {transaction.copiedDefinitions(), transaction.copiedBlocks()})
            m_converted.insert(objects.begin(), objects.end());
        for (const XoDbIdPair& pair : copies)
            if (pair.isCloned && !m_converted.contains(pair.key))
                m_added.assign({.key = pair.key, .value = pair.value});
    }

    void convert() {
        if (m_conversion.factor() != 1)
            zelBaseReportStatus(m_conversion.runOnCopies(m_added));
        for (const XoDbIdPair& pair : m_added)
            if (pair.key.isKindOf(XoDbBlockReference::desc()) && m_conversion.factor() != 1)
                keepLook(pair);
            else if (pair.key.isKindOf(ZelDbAnchor::desc()) && !m_ownTurn.isEqualTo(XoGeMatrix3d::kIdentity))
                turnAnchor(pair);
    }

private:
    static int unitOf(const XoDbDatabase* db) { return db->header().integer(XoDbSetting::InsertionUnits); }
    // Objects inside added blocks were converted with these.
    bool isInAddedBlock(XoDbObjectId id) const {
        const XoDbOpened<XoDbEntity> entity(id);
        return entity && m_added.contains(entity->ownerId());
    }

    // A reference to a converted block gets the inverse scale, unless it is in such a block itself. The unit of a block
    // can be another one than that of its drawing. The conversion takes care of that for added blocks, but not for
    // references to blocks that the drawing of the originals had already.
    void keepLook(const XoDbIdPair& pair) const {
        const XoDbOpened<XoDbBlockReference> original(pair.key);
        const XoDbOpened<XoDbBlockTableRecord> block(original ? original->blockTableRecord() : XoDbObjectId());
        if (!block || block->isFromExternalReference() || m_converted.contains(block->id()))
            return;
        const double factor = (isInAddedBlock(pair.key) ? 1 : m_conversion.factor()) *
                              (m_added.contains(block->id()) ? 1 : Zel::unitFactor(block->insertionUnits(), m_unit));
        const XoDbOpened<XoDbBlockReference> copy(pair.value, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        zelBaseReportStatus(copy ? copy->setScaleFactors(copy->scaleFactors() * XoGeScale3d(1 / factor))
                                 : copy.status());
    }

    void turnAnchor(const XoDbIdPair& pair) const {
        const XoDbOpened<ZelDbAnchor> original(pair.key), copy(pair.value, XoDb::OpenMode::ForWrite);
        if (original && copy && !isInAddedBlock(original->ownerId()))
            zelBaseReportStatus(copy->transformWithSizes(m_ownTurn));
    }

    XoGeMatrix3d m_ownTurn;
    int m_unit;  // of the drawing from which the copies were made
    ZelUnitConversion m_conversion;
    std::unordered_set<XoDbObjectId> m_converted;
    XoDbIdMapping m_added;
};

}  // namespace

void convertAddedCopies(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    if (copies.originDatabase() != copies.destinationDatabase())
        AddedCopies(transaction, copies).convert();
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned)
            settle(pair.value);
}
