// The listeners of the style browser. They are notified in the order in which they were added, may remove themselves
// during a notification, and leave their lists when they are destroyed.
#pragma once

#include <cstdint>

#include "host/rx/ReactorList.h"
#include "system/text/Arrays.h"

class ZelDiStyle;
class ZelDiStyleFile;

// The sources whose files have changed; a change kind is a set of these bits.
namespace ZelDiChangeKind {
enum : uint32_t { kContentLibrary = 1, kProjectStandards = 2, kOpenedFiles = 4 };
}

class ZelDiStyleFileReactor : public XoListedReactor {
public:
    ~ZelDiStyleFileReactor() override = default;
    // The removed styles are deleted after the call.
    virtual void stylesChanged(const XoArray<ZelDiStyle*>& /*added*/, const XoArray<ZelDiStyle*>& /*removed*/) {}
    virtual void stylesLoaded() {}
};

class ZelDiStyleSourceReactor : public XoListedReactor {
public:
    ~ZelDiStyleSourceReactor() override = default;
    virtual void availabilityChanged(bool /*previous*/, bool /*current*/) {}
    // The removed files are deleted after the call.
    virtual void filesChanged(const XoArray<ZelDiStyleFile*>& /*added*/, const XoArray<ZelDiStyleFile*>& /*removed*/) {}
    virtual void sourceChanged() {}  // reserved for sources of other modules
};

class ZelDiStyleContextReactor : public XoListedReactor {
public:
    ~ZelDiStyleContextReactor() override = default;
    virtual void onChange(uint32_t /*kind*/) {}  // immediately; the files of those sources are deleted after the call
    virtual void onIdleChange(uint32_t /*kind*/) {}  // when the host is idle, with the kind of the last change
    virtual void onSelectionChange() {}              // when the host is idle
};

class ZelDiStyleContextManagerReactor : public XoListedReactor {
public:
    ~ZelDiStyleContextManagerReactor() override = default;
    virtual void onWorkingContextChange() {}  // when the host is idle
};
