// The situations in which this library has drawings opened or merged, for the base library's stack
// (base/session/ReferenceContexts.h).
#pragma once

#include "base/session/ReferenceContexts.h"

class ZelDbRefRestoreContext : public ZelDbRefPlaceholderContext {
protected:
    using ZelDbRefPlaceholderContext::ZelDbRefPlaceholderContext;
};

class ZelDbRefOpenContext : public ZelDbRefRestoreContext {
public:
    static constexpr int kKind = 2;
    explicit ZelDbRefOpenContext(int kind = kKind) : ZelDbRefRestoreContext(kind) {}
};

// References are loaded again, or from another path.
class ZelDbRefXrefContext : public ZelDbRefOpenContext {
public:
    static constexpr int kKind = 5;
    ZelDbRefXrefContext() : ZelDbRefOpenContext(kKind) {}
};

// A reference becomes part of the drawing.
class ZelDbRefMergeContext : public ZelDbRefPlaceholderContext {
public:
    static constexpr int kKind = 3;
    ZelDbRefMergeContext() : ZelDbRefPlaceholderContext(kKind) {}
};
