/*
 * Holds the one installed tracker without owning it; a tracker that is destroyed while installed
 * uninstalls itself.
 */
#include "host/db/cloning/CloneTracker.h"

namespace {

XoDbCloneTracker* installed = nullptr;

}  // namespace

XoDbCloneTracker::~XoDbCloneTracker() {
    if (installed == this)
        installed = nullptr;
}

XoDbCloneTracker* xodbCloneTracker() {
    return installed;
}
void xodbSetCloneTracker(XoDbCloneTracker* tracker) {
    installed = tracker;
}
