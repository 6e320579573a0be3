// The host transforms the copies by the placement of the reference. Four things remain to be corrected:
//   copied block definitions   their objects are scaled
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
#include "host/db/entities/Dimension.h"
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
        for (; !members->done(); members->step()) {
            m_members.append(members->id());
            if (!members->isSecondary())
                continue;
            if (const XoDbOpened<XoDbObject> object(members->id()); object)
                m_blocks.insert(object->ownerId());
        }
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
        if (auto* const dimension = xoCast<XoDbDimension>(&entity))
            Zel::scaleOwnSizes(*dimension, m_factor);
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
    scaleDefinitionsForUnits(transaction, direction);
    // Anchors are no definitions, but belong to single entities.
    scaleCopies(transaction, ZelDbAnchor::desc(), inDirection(ownScaleOf(transaction), direction));
    EditedSizes(transaction, direction).change();
}

void scaleDefinitionsForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    scaleCopies(transaction, ZelDbObject::desc(), inDirection(transaction.sizeFactor(), direction));
}

void scaleAddedDefinitions(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    const XoDbDatabase* const destination = transaction.destinationBlock().database();
    XoDbDatabase* const origin = transaction.originBlock().database();
    if (!origin || origin == destination || transaction.sizeFactor() == 1)
        return;
    const XoDbObjectIdArray& definitions = transaction.copiedDefinitions();
    const std::unordered_set<XoDbObjectId> alreadyScaled(definitions.begin(), definitions.end());
    XoDbObjectIdArray added;
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned && !alreadyScaled.contains(pair.key))
            added.append(pair.value);
    const auto unitOf = [](const XoDbDatabase& db) { return db.header().integer(XoDbSetting::InsertionUnits); };
    ZelUnitConversion conversion(unitOf(*destination), unitOf(*origin), origin);
    zelBaseReportStatus(conversion.runOnDefinitions(added));
}
