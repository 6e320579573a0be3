#include "util/documents/PreparedChanges.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/TransactionManager.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/ViewRecords.h"
#include "host/ed/CommandRunner.h"

namespace {

size_t runningCommands(const XoApDocument* document) {
    return document ? xoedCommandRunner().frames(document).size() : 0;
}

bool isInSpace(XoDbObjectId entity) {
    const XoDbOpened<XoDbEntity> opened(entity);
    const XoDbOpened<XoDbBlockTableRecord> owner(opened ? opened->ownerId() : XoDbObjectId());
    return owner && (owner->isLayout() || owner->id() == currentSpaceId(owner->database()));
}

}  // namespace

ZelPreparedChanges::ZelPreparedChanges(XoDbDatabase* database)
    : m_database(database && database->transactionManager()->start() == Volo::ErrorStatus::Ok ? database : nullptr),
      m_document(xoapCurrentDocument()),
      m_commandDepth(runningCommands(m_document)),
      m_wasModified(database && database->isModified()) {
    if (m_database)
        m_database->addReactor(this);
}

ZelPreparedChanges::~ZelPreparedChanges() {
    if (!m_database)
        return;
    m_database->removeReactor(this);
    XoDbTransactionManager& transactions = *m_database->transactionManager();
    if (m_isKept || std::ranges::any_of(m_newEntities, &isInSpace)) {
        transactions.end();
        return;
    }
    transactions.abort();
    m_database->setModified(m_wasModified);
}

bool ZelPreparedChanges::isMadeByOthers() const {
    return xoapCurrentDocument() != m_document || runningCommands(m_document) > m_commandDepth;
}

// A transparent ZOOM changes only the view, which is not taken back.
void ZelPreparedChanges::noteChange(const XoDbObject& object) {
    const bool isView = object.isKindOf(XoDbAbstractViewTableRecord::desc()) || object.isKindOf(XoDbViewport::desc());
    m_isKept |= !isView && (m_isPrepared || isMadeByOthers());
}

void ZelPreparedChanges::objectAppended(XoDbDatabase*, const XoDbObject* object) {
    noteChange(*object);
    if (object->isKindOf(XoDbEntity::desc()))
        m_newEntities.append(object->id());
}

void ZelPreparedChanges::objectModified(XoDbDatabase*, const XoDbObject* object) {
    noteChange(*object);
}

void ZelPreparedChanges::objectErased(XoDbDatabase*, const XoDbObject* object, bool) {
    noteChange(*object);
}

void ZelPreparedChanges::headerVariableChanged(XoDbDatabase*, const wchar_t*, bool) {
    m_isKept |= isMadeByOthers();
}

void ZelPreparedChanges::goodbye(XoDbDatabase*) {
    m_database = nullptr;
}
