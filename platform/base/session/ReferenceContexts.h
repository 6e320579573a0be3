// A context says for which operation on external references the product's objects are being opened or cloned. Contexts
// form a stack with the innermost operation on top.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class ZelDbRefPlaceholderContext : public XoRxObject {
    XO_CLASS(ZelDbRefPlaceholderContext)

public:
    // A context of kKeptKind stays on the stack when a command ends.
    static constexpr int kKeptKind = 1, kDatabaseKind = 6, kReferenceEditKind = 8;
    explicit ZelDbRefPlaceholderContext(int kind = 0) : m_kind(kind) {}

    virtual int contextKind() const { return m_kind; }
    // Appends the drawings of the listed references, each once.
    virtual void resolve(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases);
    virtual void finish() {}

private:
    int m_kind;
};

class ZelReferenceContextManager {
public:
    ZelDbRefPlaceholderContext* currentContext() const { return m_stack.empty() ? nullptr : m_stack.back().get(); }
    void pushContext(ZelDbRefPlaceholderContext* context) { m_stack.emplace_back(context); }  // takes ownership
    void endContext(bool = true);  // callers pass true; does nothing on an empty stack
    void resetContexts() { m_stack.clear(); }

private:
    std::vector<std::unique_ptr<ZelDbRefPlaceholderContext>> m_stack;
};

// Makes the context of an operation within one drawing.
ZelDbRefPlaceholderContext* zelBaseNewDatabaseContext(void* memory, XoDbDatabase* db);
