// Helpers that act on whole drawings and documents.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoApDocument;
class ZelDict;
class ZelDocLockWrite;

namespace Zelu {

void getOpenDocuments(
    XoArray<XoApDocument*>& documents);  // appends only documents with a drawing, unlike ::getOpenDocuments

// Converts all lengths of the drawing from one unit (see Zel::Unit) to another, and prints the progress. If the two
// scales are equal and positive, the drawing's scale is converted too. With `keepViews`, the views show the same part
// as before. The two unnamed arguments are reserved.
Volo::ErrorStatus changeDrawingUnits(int from, int to, double, double, double scaleBefore, double scaleAfter,
                                     bool keepViews, XoDbDatabase* database);
Volo::ErrorStatus changeDrawingUnits(int from, int to, bool keepViews, XoDbDatabase* database);

// Replaces the list by the definitions with this display name, ignoring case. Returns InvalidInput if there are none.
Volo::ErrorStatus findObjectsByName(const ZelDict& definitions, const ZelRmCString& name, XoDbObjectIdArray& ids);

// Check objects out to the working drawing's model space, and back in, with a long transaction. Return InvalidInput if
// there are no objects or no transaction.
Volo::ErrorStatus checkOutObjects(const XoDbObjectIdArray& ids, XoDbObjectId& transaction);
Volo::ErrorStatus checkInObjects(XoDbObjectId transaction);

// Locks the drawing until the caller destroys `lock`, which is null on failure. `makeCurrent` also makes the drawing
// current, but only if it has a document or `evenWithoutDocument` is set.
Volo::ErrorStatus lockDatabaseForWrite(XoDbDatabase* database, std::unique_ptr<ZelDocLockWrite>& lock, bool makeCurrent,
                                       bool evenWithoutDocument);

}  // namespace Zelu
