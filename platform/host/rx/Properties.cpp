#include "host/rx/Properties.h"

#include "host/rx/LibraryRange.h"

XO_HOST_CLASS_BODY(XoRxProperty, XoRxObject, nullptr, nullptr)

Volo::ErrorStatus XoRxProperty::getValue(const XoRxObject*, XoValue&) const {
    return Volo::ErrorStatus::NotApplicable;
}
Volo::ErrorStatus XoRxProperty::setValue(XoRxObject*, const XoValue&) const {
    return Volo::ErrorStatus::NotApplicable;
}

XoRxFacetProvider::~XoRxFacetProvider() {
    XoRxMemberQueryEngine::theEngine()->removeFacetProvider(this);
}

XoRxMemberQueryEngine* XoRxMemberQueryEngine::theEngine() {
    static auto* engine = new XoRxMemberQueryEngine;  // outlives the static providers of every library
    return engine;
}

bool XoRxMemberQueryEngine::addFacetProvider(XoRxFacetProvider* provider) {
    if (!provider || std::find(m_providers.begin(), m_providers.end(), provider) != m_providers.end())
        return false;
    m_providers.push_back(provider);
    return true;
}

bool XoRxMemberQueryEngine::removeFacetProvider(XoRxFacetProvider* provider) {
    return std::erase(m_providers, provider) > 0;
}

size_t XoRxMemberQueryEngine::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(m_providers);
}
static const XoRxLeftoverCheck kForgetsProviders(L"a facet provider", [](const XoRxLibraryRange& library) {
    return XoRxMemberQueryEngine::theEngine()->removeThoseOf(library);
});

std::vector<XoRxProperty*> XoRxMemberQueryEngine::members(const XoRxObject* object) const {
    std::vector<XoRxProperty*> found;
    if (!object)
        return found;
    const auto addAll = [&](XoRxClass* record) {
        for (; record; record = record->parent())
            for (XoRxProperty* member : record->members())
                found.push_back(member);
    };
    addAll(object->isA());
    for (XoRxFacetProvider* provider : std::vector(m_providers)) {
        std::vector<XoRxClass*> facets;
        provider->getFacets(object, facets);
        for (XoRxClass* facet : facets)
            addAll(facet);
    }
    return found;
}

XoRxProperty* XoRxMemberQueryEngine::find(const XoRxObject* object, const wchar_t* name) const {
    for (XoRxProperty* member : members(object))
        if (xoEqualNoCase(member->name(), name ? name : L""))
            return member;
    return nullptr;
}
