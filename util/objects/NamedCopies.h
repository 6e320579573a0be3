// Copies of styles and definitions, in a dictionary of their drawing.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class ZelDict;

namespace Zelu {

// The source's name, if it is free, else with " (2)", " (3)" and so on. NullObjectId without a source or for a
// dictionary of no drawing.
Volo::ErrorStatus proposeCopyName(XoDbObjectId source, const ZelDict& dictionary, ZelRmCString& name);

// Asks for the name. False, and no copy, when the user gives up or the dictionary doesn't take it.
bool copyObjectWithNewName(const ZelRmCString& prompt, ZelDict& dictionary, XoDbObjectId source, XoDbObjectId& newId);

}  // namespace Zelu
