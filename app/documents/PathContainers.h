// A drawing notes in one container which objects have data only where they are seen through block references. While a
// reference is edited the container is set aside, so that what the edit notes can be told from it.
#pragma once

#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

// InvalidInput for null, KeyNotFound when the drawing can't be changed.
// NotApplicable when there is none, DuplicateKey when one is set aside already.
Volo::ErrorStatus setContainerAside(XoDbDatabase* db);
// The reverse. Returns DuplicateKey if a new container has taken the place.
Volo::ErrorStatus restoreContainer(XoDbDatabase* db);
// Back to its place. Where a new container took that, it gets the old entries for places that it doesn't know.
// NotApplicable when there is none at all.
Volo::ErrorStatus mergeContainers(XoDbDatabase* db);
