// A snapshot of what a property set definition applies to.
#pragma once

#include <set>

#include "base/properties/Classifications.h"

class ZelDbPropertySetDef;

class ZelPsdFilters {
public:
    explicit ZelPsdFilters(const ZelDbPropertySetDef& definition);
    explicit ZelPsdFilters(XoDbObjectId definition);  // applies to nothing if the definition cannot be read

    bool isStyleBased() const { return m_isStyleBased; }
    // Takes an entity or a style. Derived classes count; erased objects never do.
    bool appliesTo(XoDbObjectId object) const;
    // Returns true only if it is certain that the definition does not apply. That is not the case if the definition
    // could not be read, or if none of its classes is known because their module is not loaded.
    bool rejects(XoDbObjectId object) const;
    bool appliesToClass(const XoRxClass* objectClass) const;  // without regard to classifications

    // An entity that has no classifications of its own is judged by those of its style.
    bool isExcludedByClassification(XoDbObjectId object) const;
    // For a classification of another drawing: whether the one of the same name here is in the filter, or below one
    // that is.
    bool matchesAcrossDatabases(XoDbObjectId classification) const;

    bool differsFrom(const ZelPsdFilters& other) const;

private:
    void readDefinition(const ZelDbPropertySetDef& definition);
    const std::set<const XoRxClass*>& resolvedClasses() const;
    bool matchesAny(const ZelClassificationArray* classifications) const;

    std::set<ZelRmCString> m_classNames;
    ZelClassificationArray::Shared m_classifications;
    mutable std::set<const XoRxClass*> m_resolvedClasses;  // looked up again while it is empty
    bool m_isStyleBased = false, m_appliesToAll = false, m_wasRead = false;
};
