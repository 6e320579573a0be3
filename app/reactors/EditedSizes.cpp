// The host places the copies by the transform of the reference. That leaves three things to correct:
//   blocks that came along   are scaled themselves, each object where it lies
//   references to them       show them smaller by as much
//   product objects          have sizes, which the host's transform leaves alone
#include "app/reactors/EditedSizes.h"

#include <unordered_set>

#include "base/app/Messages.h"
#include "base/data/ObjectContainer.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

// From the origin's coordinates to those of the destination, by the references that show it there.
XoGeMatrix3d placementOf(const XoDbLongTransaction& transaction) {
    XoDbObjectIdArray path;
    XoDbObjectId block = transaction.originBlock(), reference = transaction.throughReference();
    while (!block.isNull() && block != transaction.destinationBlock()) {
        XoDbObjectIdArray references;
        if (const XoDbOpened<XoDbBlockTableRecord> record(block); record && reference.isNull())
            record->referenceIds(references);
        if (!references.isEmpty())
            reference = references[0];
        const XoDbOpened<XoDbBlockReference> opened(std::exchange(reference, {}));
        if (!opened)
            break;
        path.insert(path.begin(), opened->id());
        block = opened->ownerId();
    }
    return Zel::pathTransform(path);
}

class EditedSizes {
public:
    EditedSizes(const XoDbLongTransaction& transaction, double factor, bool isWayBack)
        : m_factor(isWayBack ? 1 / factor : factor), m_isWayBack(isWayBack), m_placement(placementOf(transaction)) {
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

    // The place is right already, or will be by the host's transform.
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
    std::unordered_set<XoDbObjectId> m_blocks;  // that came along
};

}  // namespace

void zelChangeEditedSizes(const XoDbLongTransaction& transaction, double factor, bool isWayBack) {
    EditedSizes(transaction, factor, isWayBack).change();
}
