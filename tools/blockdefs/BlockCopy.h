#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbBlockTableRecord;
class XoDbIdMapping;

namespace Zel {

// Returns false for layouts and for the blocks of external references.
bool isEditableBlock(const XoDbBlockTableRecord& block);

// Copies a block with its origin and contents within its drawing. An empty name makes an anonymous copy. When a
// reference shows the copy, pass `contents` to Zel::handOverToCopies.
Volo::ErrorStatus copyBlockDefinition(const XoDbBlockTableRecord& source, const std::wstring& name, XoDbObjectId& copy,
                                      XoDbIdMapping& contents);

// Flags the entities as modified, so that they are drawn again. Those that cannot be opened are skipped.
void markModified(const XoDbObjectIdArray& entities);

}  // namespace Zel
