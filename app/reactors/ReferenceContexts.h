// Contexts that this library pushes on the base library's stack while drawings are opened or merged. See
// base/session/ReferenceContexts.h.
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

// While references are reloaded, from the same path or another one.
class ZelDbRefXrefContext : public ZelDbRefOpenContext {
public:
    static constexpr int kKind = 5;
    ZelDbRefXrefContext() : ZelDbRefOpenContext(kKind) {}
};

// While a reference is bound to the drawing.
class ZelDbRefMergeContext : public ZelDbRefPlaceholderContext {
public:
    static constexpr int kKind = 3;
    ZelDbRefMergeContext() : ZelDbRefPlaceholderContext(kKind) {}
};
