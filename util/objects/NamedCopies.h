// Called only by other modules.
// Copies styles and definitions within a dictionary.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class ZelDict;

namespace Zelu {

// Gets the source's name or, if it is taken, that name with " (2)", " (3)" and so on. Returns NullObjectId for a null
// source or a dictionary without a drawing.
Volo::ErrorStatus proposeCopyName(XoDbObjectId source, const ZelDict& dictionary, ZelRmCString& name);

// Asks the user for a name and copies the source. Returns false if the user cancels or the dictionary refuses the copy.
bool copyObjectWithNewName(const ZelRmCString& prompt, ZelDict& dictionary, XoDbObjectId source, XoDbObjectId& newId);

}  // namespace Zelu
