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

void getOpenDocuments(XoArray<XoApDocument*>& documents);  // appended; unlike the global one only those with a drawing

// Converts all lengths of the drawing from one unit (see Zel::Unit) to another and says how it went. When the two
// scales are equal and above 0, the drawing's scale follows too. `keepViews`: the user goes on seeing the same part.
// The two reals in between have no effect.
Volo::ErrorStatus changeDrawingUnits(int from, int to, double, double, double scaleBefore, double scaleAfter,
                                     bool keepViews, XoDbDatabase* database);
Volo::ErrorStatus changeDrawingUnits(int from, int to, bool keepViews, XoDbDatabase* database);

// The definitions with that display name, without regard to case; they replace the list. InvalidInput for none.
Volo::ErrorStatus findObjectsByName(const ZelDict& definitions, const ZelRmCString& name, XoDbObjectIdArray& ids);

// A long transaction between where the objects lie and the working drawing's model space. InvalidInput without objects
// or transaction.
Volo::ErrorStatus checkOutObjects(const XoDbObjectIdArray& ids, XoDbObjectId& transaction);
Volo::ErrorStatus checkInObjects(XoDbObjectId transaction);

// A lock that the caller ends by dropping it; null on failure. `makeCurrent` is for drawings with a document, with
// `evenWithoutDocument` for all.
Volo::ErrorStatus lockDatabaseForWrite(XoDbDatabase* database, std::unique_ptr<ZelDocLockWrite>& lock, bool makeCurrent,
                                       bool evenWithoutDocument);

}  // namespace Zelu
