// Binds the external references of a drawing that is about to be exploded.
#pragma once

#include "base/data/Dictionaries.h"
#include "export/ExportOptions.h"

namespace ZelExport {

bool hasResolvedXrefs(const XoDbDatabase& database);  // true if the block table cannot be read
bool resolveXrefs(XoDbDatabase& database);            // loads what is not loaded, then as hasResolvedXrefs
// Lists the resolved references that the drawing itself shows. What these contain is bound together with them.
ZelStrObjIdList collectTopLevelXrefs(const XoDbDatabase& database);
// Binds the references, or only reports them if the options say so. Stops at the first failure.
Volo::ErrorStatus bindXrefs(XoDbDatabase& database, const ZelStrObjIdList& references, const Options& options);
// Prints the message for a failure to bind, and returns whether the pass goes on. A user's refusal needs no message.
bool mayContinueAfterBinding(Volo::ErrorStatus status);

}  // namespace ZelExport
