// The host transforms the copies by the placement of the reference. Four things remain to be corrected:
//   copied block definitions   their objects are scaled
//   references to these        are scaled by the inverse factor, so that they look the same
//   copied styles              contain sizes, which the host doesn't transform
//   product objects            contain sizes too
#include "app/reactors/EditedSizes.h"

#include <unordered_set>

#include "base/app/Messages.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

double factorOf(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    return direction == ZelEditDirection::CheckIn ? 1 / transaction.sizeFactor() : transaction.sizeFactor();
}

class EditedSizes {
public:
    EditedSizes(const XoDbLongTransaction& transaction, ZelEditDirection direction)
        : m_factor(factorOf(transaction, direction)),
          m_isWayBack(direction == ZelEditDirection::CheckIn),
          m_placement(transaction.placement()) {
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
        for (const XoDbObjectId id : m_members) {
            const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite, false, true);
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
    }

    // Scales only the sizes: the host's transform takes care of the position.
    void changeSizes(ZelDbEntity& entity) const {
        if (m_isWayBack) {
            entity.transformBy(m_placement);
            entity.transformWithSizes(m_placement.inverse());
        } else {
            entity.transformWithSizes(m_placement);
            entity.transformBy(m_placement.inverse());
        }
    }

    double m_factor;
    bool m_isWayBack;
    XoGeMatrix3d m_placement;
    XoDbObjectIdArray m_members;
    std::unordered_set<XoDbObjectId> m_blocks;  // the copied block definitions
};

}  // namespace

void scaleWorkSetForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    if (transaction.sizeFactor() == 1)
        return;
    scaleDefinitionsForUnits(transaction, direction);
    EditedSizes(transaction, direction).change();
}

void scaleDefinitionsForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction) {
    if (transaction.sizeFactor() == 1)
        return;
    const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(factorOf(transaction, direction));
    for (const XoDbObjectId id : transaction.copiedDefinitions())
        if (!id.isErased() && id.runtimeClass()->isDerivedFrom(ZelDbObject::desc())) {
            const XoDbOpened<ZelDbObject> definition(id, XoDb::OpenMode::ForWrite);
            zelBaseReportStatus(definition ? definition->transformWithSizes(scaling) : definition.status());
        }
}
