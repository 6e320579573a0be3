// Block references that got definitions of their own while they, or what contains them, were edited in place.
#pragma once

#include <vector>

#include "host/db/cloning/IdMapping.h"

class XoDbLongTransaction;

struct ZelOwnDefinition {
    XoDbObjectId reference;  // the original
    XoDbIdMapping contents;  // from the objects that it showed before to those that it shows now
};

// Call this when a check-in has copied objects. The data, tags and anchors of what the references show are still to be
// handed over, in the order of the list.
std::vector<ZelOwnDefinition> ownDefinitions(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
void handOverContents(const std::vector<ZelOwnDefinition>& definitions, XoDbDatabase* drawing);
