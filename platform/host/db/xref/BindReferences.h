// Removes an external reference from its drawing, or turns it into an ordinary block. The callers undo everything if
// one of these functions fails.
#pragma once

#include "host/db/Database.h"
#include "host/db/xref/AlikeObjects.h"

// Also erases the references to the block. Symbols that other objects use become ordinary ones, "Ref_Name".
Volo::ErrorStatus xodbDetachReference(XoDbDatabase& host, XoDbObjectId block);
// See xoedXrefBind.
Volo::ErrorStatus xodbBindReference(XoDbDatabase& host, XoDbObjectId block, bool isMerged);

// Returns whether objects that are copied from a reference need their own record beside the `present` one, which the
// drawing has under the same name, because they would look different with that one.
bool xodbKeepsBoth(const XoDbObject& record, const XoDbObject& present, XoDbCompared compared,
                   const XoDbCounterparts& counterparts = {});
