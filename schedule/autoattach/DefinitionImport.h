// Brings property set definitions into the drawings that need them. An external reference is written to its file when
// the lock set is saved; until then it stays locked.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class ZelXrefWriteLockSet;

// Returns in `id` the target's definition of that name, after copying it from the first source that has one if needed.
// `isLocked` reports whether the target was locked for that; with `keepLock` it then remains the drawing being edited.
//   KeyNotFound    no source has the definition
//   LockFailed     the target cannot be written
//   InvalidInput   an argument is missing, or the lock set is editing a drawing without its own symbols
Volo::ErrorStatus importPropertySetDefByName(const XoArray<XoDbDatabase*>& sources, XoDbDatabase* target,
                                             const ZelRmCString& name, XoDbObjectId& id, ZelXrefWriteLockSet& locks,
                                             bool keepLock, bool& isLocked);

// The same for a definition of the source. If the target is no external reference, returns the given id.
Volo::ErrorStatus findOrImportPropertySetDef(XoDbDatabase* source, XoDbDatabase* target, XoDbObjectId definition,
                                             XoDbObjectId& id, ZelXrefWriteLockSet& locks, bool keepLock,
                                             bool& isLocked);

// While it lives, an external reference has its own symbol names as long as the lock set edits it. Imports need that.
class ZelOwnSymbolsScope {
public:
    explicit ZelOwnSymbolsScope(ZelXrefWriteLockSet& locks);
    ~ZelOwnSymbolsScope();
    ZelOwnSymbolsScope(const ZelOwnSymbolsScope&) = delete;
    ZelOwnSymbolsScope& operator=(const ZelOwnSymbolsScope&) = delete;

private:
    ZelXrefWriteLockSet& m_locks;
    bool m_wasOn;
};
