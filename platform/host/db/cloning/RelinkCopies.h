#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbIdMapping;

// Gives the copies into which a block reference was exploded what copying the objects together would have given. A copy
// gets copies of what the extension dictionary of its original holds. A soft pointer from one of the copies, or from an
// object that it owns, to one of the originals now leads to the copy of that original. The two lists pair up, and a
// null original is allowed. The copies must be in a drawing and closed. At the end, the editor is notified as after any
// copy.
Volo::ErrorStatus xodbRelinkCopies(XoDbObjectId reference, const XoDbObjectIdArray& originals,
                                   const XoDbObjectIdArray& copies);

// Gives the copy what the extension dictionary of its original holds, unless it has one. The pairs in the mapping are
// translated in what is copied.
Volo::ErrorStatus xodbCopyExtensionDictionary(XoDbObjectId original, XoDbObjectId copy, XoDbIdMapping& mapping);
