// A drawing has one container for the data of objects that are seen through block references. During a reference edit
// this container is set aside, which keeps its entries apart from those that the edit adds.
#pragma once

#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

// Returns InvalidInput for null, KeyNotFound if the drawing can't be changed, NotApplicable if it has no container, and
// DuplicateKey if one is already set aside.
Volo::ErrorStatus setContainerAside(XoDbDatabase* db);
// Puts the container back. Returns DuplicateKey if the drawing has a new one by now.
Volo::ErrorStatus restoreContainer(XoDbDatabase* db);
// Puts the container back. If the drawing has a new one by now, the entries that it lacks are moved there instead.
// Returns NotApplicable if no container is set aside.
Volo::ErrorStatus mergeContainers(XoDbDatabase* db);
