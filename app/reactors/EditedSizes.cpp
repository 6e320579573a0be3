// The host transforms the copies by the placement of the reference. Four things remain to be corrected:
//   copied block definitions   their objects and base points are scaled
//   references to these        are scaled by the inverse factor, so that they look the same
//   copied styles              contain sizes, which the host doesn't transform
//   product objects            contain sizes too
#include "app/reactors/EditedSizes.h"

#include <cmath>
#include <unordered_set>

#include "base/anchors/Anchor.h"
#include "base/app/Messages.h"
#include "base/entity/DbEntity.h"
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

class EditedSizes {
public:
    EditedSizes(const XoDbLongTransaction& transaction, ZelEditDirection direction)
        : m_factor(inDirection(transaction.sizeFactor(), direction)),
          m_ownScale(inDirection(ownScaleOf(transaction), direction)) {
        const std::unique_ptr<XoDbWorkSetIterator> members(transaction.workSet(false, true));
        for (; !members->done(); members->step())
            m_members.append(members->id());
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

// Scales the copied objects of a class other than entities.
void scaleCopies(const XoDbLongTransaction& transaction, const XoRxClass* objectClass, double factor) {
    if (factor == 1)
        return;
    for (const XoDbObjectId id : transaction.copiedDefinitions())
        if (!id.isErased() && id.runtimeClass()->isDerivedFrom(objectClass)) {
            const XoDbOpened<ZelDbObject> object(id, XoDb::OpenMode::ForWrite);
            zelBaseReportStatus(object ? object->transformWithSizes(XoGeMatrix3d::scaling(factor)) : object.status());
        }
}

}  // namespace

void scaleWorkSetForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    scaleCopies(transaction, ZelDbObject::desc(), inDirection(transaction.sizeFactor(), direction));
    // Anchors are no definitions, but belong to single entities.
    scaleCopies(transaction, ZelDbAnchor::desc(), inDirection(ownScaleOf(transaction), direction));
    EditedSizes(transaction, direction).change();
}

namespace {

// What a check-in has copied to the drawing of the originals, and was not converted before.
class AddedCopies {
public:
    AddedCopies(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies)
        : m_ownScale(inDirection(ownScaleOf(transaction), ZelEditDirection::CheckIn)),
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
            else if (pair.key.isKindOf(ZelDbAnchor::desc()) && m_ownScale != 1)
                scaleAnchor(pair);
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

    void scaleAnchor(const XoDbIdPair& pair) const {
        const XoDbOpened<ZelDbAnchor> original(pair.key), copy(pair.value, XoDb::OpenMode::ForWrite);
        if (original && copy && !isInAddedBlock(original->ownerId()))
            zelBaseReportStatus(copy->transformWithSizes(XoGeMatrix3d::scaling(m_ownScale)));
    }

    double m_ownScale;
    int m_unit;  // of the drawing from which the copies were made
    ZelUnitConversion m_conversion;
    std::unordered_set<XoDbObjectId> m_converted;
    XoDbIdMapping m_added;
};

}  // namespace

void convertAddedCopies(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    if (copies.originDatabase() != copies.destinationDatabase())
        AddedCopies(transaction, copies).convert();
}
