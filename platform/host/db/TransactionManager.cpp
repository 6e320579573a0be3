/*
 * Keeps a stack of running transactions, each with the objects it must close, in step with the
 * transactions of the journal. start() adds a level to both and open() notes objects in the
 * innermost one. end() and abort() remove that level, close its objects through closeAll(), and
 * only then let the journal keep or take back the changes.
 */
#include "host/db/TransactionManager.h"

#include "host/db/ChangeJournal.h"
#include "host/db/ObjectAccess.h"
#include "system/process/Faults.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;
using Slot = XoDbObjectSlot;

ErrorStatus XoDbTransactionManager::start() {
    // An ordered fault is returned before anything has changed.
    if (const int ordered = XoFaults::take(XoFaultyCall::StartTransaction))
        return static_cast<ErrorStatus>(ordered);
    m_levels.emplace_back();
    try {
        m_journal.beginTransaction();
    } catch (...) {
        // Without this, depth() would count a transaction that the journal doesn't have.
        m_levels.pop_back();
        throw;
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbTransactionManager::end() {
    if (m_levels.empty())
        return ErrorStatus::NotApplicable;
    const std::vector<Held> held = std::move(m_levels.back());
    m_levels.pop_back();
    closeAll(held, true);  // before ending: changes that reactors make now belong to the transaction
    try {
        m_journal.endTransaction();
    } catch (...) {
        m_levels.emplace_back();  // It still runs, so that it can be aborted.
        throw;
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbTransactionManager::abort() {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    if (m_levels.empty())
        return ErrorStatus::NotApplicable;
    const std::vector<Held> held = std::move(m_levels.back());
    m_levels.pop_back();
    closeAll(held, false);
    m_journal.abortTransaction();
    return ErrorStatus::Ok;
}

void XoDbTransactionManager::closeAll(const std::vector<Held>& held, bool notifies) {
    // Backwards, because a level that opened an object for read and later for write holds it
    // twice: the later entry downgrades it, then the earlier one closes it.
    for (auto it = held.rbegin(); it != held.rend(); ++it) {
        Slot* slot = XoDbObjectAccess::slotOf(it->id);
        XoDbObject* object = slot ? slot->object : nullptr;
        if (!object)
            continue;
        if (!notifies)  // the changes are about to be taken back
            slot->set(Slot::kModified | Slot::kEraseChanged, false);
        if (it->wasReader) {
            XoDbObjectAccess::downgrade(*object);
        } else {
            XoDbObjectAccess::close(*object, true);
            slot->set(Slot::kInTransaction, false);
        }
    }
}

ErrorStatus XoDbTransactionManager::open(XoDbObject*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased) {
    if (m_levels.empty())
        return ErrorStatus::NotApplicable;
    Slot* slot = XoDbObjectAccess::slotOf(id);
    // The flag outlasts inner levels, so an object that an outer transaction opened is not noted
    // again and stays open when the inner one ends.
    if (!slot || !slot->has(Slot::kInTransaction)) {
        const auto status = xodbOpenObject(object, id, mode, openErased);
        if (status != ErrorStatus::Ok)
            return status;
        XoDbObjectAccess::slotOf(id)->set(Slot::kInTransaction);
        m_levels.back().push_back({id, false});
        return ErrorStatus::Ok;
    }
    if (slot->has(Slot::kErased) && !openErased)
        return ErrorStatus::WasErased;
    if (mode == XoDb::OpenMode::ForWrite && !slot->has(Slot::kWriting)) {
        const auto status = slot->object->upgradeOpen();
        if (status != ErrorStatus::Ok)
            return status;
        // Noted in the innermost level, so that its end returns the object to read while the level
        // that opened it keeps it.
        m_levels.back().push_back({id, true});
    }
    object = slot->object;
    return ErrorStatus::Ok;
}
