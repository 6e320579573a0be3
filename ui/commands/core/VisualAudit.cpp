// ZelVisualAudit hides the product's objects and all annotation until the user answers, so that only plain linework is
// visible.
#include "base/entity/DbEntity.h"
#include "base/relations/Updates.h"
#include "host/db/Opened.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Leader.h"
#include "host/db/entities/MText.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockTableRecord.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

namespace {

bool isHiddenByAudit(const XoRxClass* entityClass) {
    return entityClass == XoDbText::desc() || entityClass == XoDbMText::desc() || entityClass == XoDbLeader::desc() ||
           (entityClass &&
            (entityClass->isDerivedFrom(ZelDbEntity::desc()) || entityClass->isDerivedFrom(XoDbDimension::desc())));
}

XoDbOpened<XoDbEntity> openEvenOnLockedLayer(XoDbObjectId id) {
    return XoDbOpened<XoDbEntity>(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
}

// Returns whether the visibility changed.
bool setVisible(XoDbObjectId id, bool isVisible) {
    const auto entity = openEvenOnLockedLayer(id);
    return entity && entity->isVisible() != isVisible && entity->setVisible(isVisible) == Volo::ErrorStatus::Ok;
}

// The audited objects are invisible for as long as this lives. Nothing really changes, so the drawing doesn't count as
// modified, and updates are held while they are switched. Sections, for one, would otherwise be flagged as out of date.
class AuditScope {
public:
    explicit AuditScope(XoDbDatabase& database) : m_database(database) {
        const ZelUpdateHold hold(&m_database);
        m_database.pushDbmod();
        for (const XoDbObjectId id : entitiesInUse(database))
            if (isHiddenByAudit(id.runtimeClass()) && setVisible(id, false))
                m_hidden.append(id);
        regenerateReferences();
        m_database.popDbmod();
    }
    ~AuditScope() {
        const ZelUpdateHold hold(&m_database);
        m_database.pushDbmod();
        for (const XoDbObjectId id : m_hidden)
            setVisible(id, true);
        regenerateReferences();
        m_database.popDbmod();
    }
    AuditScope(const AuditScope&) = delete;
    AuditScope& operator=(const AuditScope&) = delete;

private:
    // Returns the entities of layouts and of inserted blocks, and notes the references to those blocks.
    XoDbObjectIdArray entitiesInUse(const XoDbDatabase& database) {
        XoDbObjectIdArray entities;
        const XoDbOpened<XoDbSymbolTable> blocks(database.tableId(XoDbTable::Blocks));
        for (const XoDbObjectId blockId : blocks ? blocks->records() : XoDbObjectIdArray()) {
            const XoDbOpened<XoDbBlockTableRecord> block(blockId);
            if (!block)
                continue;
            XoDbObjectIdArray references;
            block->referenceIds(references);
            if (!block->isLayout() && references.isEmpty())
                continue;
            m_references.insert(references.begin(), references.end());
            for (const XoDbObjectId id : block->entityIds())
                entities.append(id);
        }
        return entities;
    }

    void regenerateReferences() const {
        for (const XoDbObjectId id : m_references)
            if (const auto reference = openEvenOnLockedLayer(id); reference)
                reference->assertWritable(/*recordUndo=*/false);
    }

    XoDbDatabase& m_database;
    XoDbObjectIdArray m_hidden;
    std::set<XoDbObjectId> m_references;
};

}  // namespace

void ZelCoreCommands::visualAudit() {
    const AuditScope audit(*xodbWorkingDatabase());
    ZelUiPrPoint pause(zelText(ZelCoreCommandText::kEndVisualAudit));
    pause.setNullAllowed(true);
    pause.go();  // Any answer ends the audit.
}
