/*
 * Finds a property set definition by name in a target drawing and copies it there from a source if
 * it is absent. Names link the drawings, because an id is valid only in its own one. The copy runs
 * inside an edit of the target while the lock set keeps the reference's own symbol names, and the
 * new id is looked up afterwards.
 */
#include "schedule/autoattach/DefinitionImport.h"

#include "base/app/Messages.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/session/RecordImport.h"
#include "host/db/Database.h"
#include "schedule/autoattach/XrefEdit.h"
#include "util/transfer/XrefWriteLock.h"

using Volo::ErrorStatus;
using ZelScheduleDataUtils::getPropSetDefId;

namespace {

// The order of the drawings matters: the first one that has the name wins. Null if none has it.
XoDbObjectId firstDefinitionNamed(const ZelRmCString& name, const XoArray<XoDbDatabase*>& drawings) {
    for (XoDbDatabase* const drawing : drawings)
        if (XoDbObjectId id; getPropSetDefId(drawing, name, id) == ErrorStatus::Ok)
            return id;
    return {};
}

}  // namespace

// The old setting is read in the initializer list, before the body overwrites it, so that the
// destructor can put it back.
ZelOwnSymbolsScope::ZelOwnSymbolsScope(ZelXrefWriteLockSet& locks)
    : m_locks(locks), m_wasOn(locks.restoreXrefSymbols()) {
    locks.setRestoreXrefSymbols(true);
}

ZelOwnSymbolsScope::~ZelOwnSymbolsScope() {
    m_locks.setRestoreXrefSymbols(m_wasOn);
}

ErrorStatus importPropertySetDefByName(const XoArray<XoDbDatabase*>& sources, XoDbDatabase* target,
                                       const ZelRmCString& name, XoDbObjectId& id, ZelXrefWriteLockSet& locks,
                                       bool keepLock, bool& isLocked) {
    if (!target || sources.isEmpty() || name.isEmpty())
        return ErrorStatus::InvalidInput;
    isLocked = false;
    // The usual case on repeated calls: the definition is there already, so nothing is locked and
    // isLocked stays false.
    if (getPropSetDefId(target, name, id) == ErrorStatus::Ok)
        return ErrorStatus::Ok;
    const XoDbObjectId original = firstDefinitionNamed(name, sources);
    if (original.isNull())
        return ErrorStatus::KeyNotFound;
    // Has to be tested before the scope below, which turns the setting on and would hide the
    // difference.
    if (locks.isEditing() && !locks.restoreXrefSymbols())
        return ErrorStatus::InvalidInput;

    // Declared before the edit, so it is destroyed after it and the setting holds for the edit's
    // whole life.
    const ZelOwnSymbolsScope ownSymbols(locks);
    ZelXrefEdit edit(&locks, target);
    if (edit.isRefused())
        return ErrorStatus::LockFailed;
    // Only an external reference has such a block id. For an ordinary drawing the flag stays
    // false.
    isLocked = !target->xrefBlockId().isNull();
    if (keepLock)
        edit.leaveOpen();
    const ErrorStatus status = Zel::importRecords({original}, target);
    zelBaseReportStatus(status);
    return edit.finish(status == ErrorStatus::Ok ? getPropSetDefId(target, name, id) : status);
}

ErrorStatus findOrImportPropertySetDef(XoDbDatabase* source, XoDbDatabase* target, XoDbObjectId definition,
                                       XoDbObjectId& id, ZelXrefWriteLockSet& locks, bool keepLock, bool& isLocked) {
    if (!source || !target || definition.isNull())
        return ErrorStatus::InvalidInput;
    isLocked = false;
    // Returns the given id without looking into the target, so the caller must pass one that is
    // valid there.
    if (target->xrefBlockId().isNull()) {
        id = definition;
        return ErrorStatus::Ok;
    }
    const ZelRmCString name = ZelDbPropertySetDefDictionary(source).nameOf(definition);
    return name.isEmpty() ? ErrorStatus::KeyNotFound
                          : importPropertySetDefByName({source}, target, name, id, locks, keepLock, isLocked);
}
