// In what situation the product's objects are being opened or cloned while external references come and go: a stack,
// the innermost situation on top.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class ZelDbRefPlaceholderContext : public XoRxObject {
    XO_CLASS(ZelDbRefPlaceholderContext)

public:
    static constexpr int kDatabaseKind = 6;
    explicit ZelDbRefPlaceholderContext(int kind = 0) : m_kind(kind) {}

    virtual int contextKind() const { return m_kind; }
    // The drawings of the listed references, each once.
    virtual void resolve(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases);
    virtual void finish() {}

private:
    int m_kind;
};

class ZelReferenceContextManager {
public:
    ZelDbRefPlaceholderContext* currentContext() const { return m_stack.empty() ? nullptr : m_stack.back().get(); }
    void pushContext(ZelDbRefPlaceholderContext* context) { m_stack.emplace_back(context); }  // owned from now on
    void endContext(bool = true);  // nothing on an empty stack
    void resetContexts() { m_stack.clear(); }

private:
    std::vector<std::unique_ptr<ZelDbRefPlaceholderContext>> m_stack;
};

// The situation of working in one drawing.
ZelDbRefPlaceholderContext* zelBaseNewDatabaseContext(void* memory, XoDbDatabase* db);
