#include "system/objects/Object.h"

namespace {

// Created by the first CRuntimeClass of any library, and therefore destroyed after all of them.
std::vector<const CRuntimeClass*>& classes() {
    static std::vector<const CRuntimeClass*> instance;
    return instance;
}

}  // namespace

const CRuntimeClass CObject::classRecord("CObject", 0, nullptr, nullptr);

CRuntimeClass::CRuntimeClass(const char* name, int schema, const CRuntimeClass* parent, Maker maker)
    : m_name(name), m_schema(schema), m_parent(parent), m_maker(maker) {
    classes().push_back(this);
}

CRuntimeClass::~CRuntimeClass() {
    std::erase(classes(), this);
}

bool CRuntimeClass::isDerivedFrom(const CRuntimeClass* ancestor) const {
    const CRuntimeClass* candidate = this;
    while (candidate && candidate != ancestor)
        candidate = candidate->m_parent;
    return candidate;
}

std::unique_ptr<CObject> CRuntimeClass::createObject() const {
    return m_maker ? m_maker() : nullptr;
}

const CRuntimeClass* CRuntimeClass::find(std::string_view name) {
    const auto found = std::find_if(classes().begin(), classes().end(),
                                    [&](const CRuntimeClass* candidate) { return candidate->name() == name; });
    return found == classes().end() ? nullptr : *found;
}
