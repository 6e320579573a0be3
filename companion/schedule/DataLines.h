// Describes property data in texts, for dialogs and for "%show".
#pragma once

#include "base/data/ObjectContainer.h"
#include "base/properties/PropertyValues.h"
#include "host/ed/script/ScriptText.h"

// Appends one line for each set: "set Door level 0: Number=101, Rating=A".
void zelDescribePropertySets(const ZelObjectEntry& object, XoScriptLines& lines);
// Does that for all entities of a block and of the blocks that they show. Each line starts with the handles of the path
// and the class of the object.
void zelDescribeBlockData(XoDbObjectId block, XoScriptLines& lines);

// Says why a text is no value of the type, as the end of a sentence (ZelTyped::refusal).
std::wstring zelPropertyComplaint(ZelPropertyType type);
