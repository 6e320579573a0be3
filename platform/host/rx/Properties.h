// Runtime properties: what an object tells about itself by name, through its class and through facets that others add.
#pragma once

#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

// A general value. The two string types are kept apart, since readers ask for one of them.
class XoValue {
public:
    using Holder = std::variant<std::monostate, bool, int32_t, int64_t, double, XoString, ZelRmCString, const wchar_t*,
                                XoDbObjectId>;

    XoValue() = default;
    template <class T>
    requires std::is_constructible_v<Holder, T> XoValue(T value) : m_holder(std::move(value)) {}

    bool isEmpty() const { return m_holder.index() == 0; }
    template <class T>
    bool is() const {
        return std::holds_alternative<T>(m_holder);
    }
    template <class T>
    const T* as() const {  // null when it holds something else
        return std::get_if<T>(&m_holder);
    }
    const Holder& holder() const { return m_holder; }
    bool operator==(const XoValue&) const = default;

private:
    Holder m_holder;
};

enum class XoValueType { None, Bool, Int32, Int64, Real, String, RmString, TextPointer, ObjectId };  // order of Holder

class XoRxProperty : public XoRxObject {
    XO_CLASS(XoRxProperty)
public:
    XoRxProperty(const wchar_t* name, XoValueType type, XoRxClass* owner)
        : m_name(name), m_type(type), m_owner(owner) {}

    const wchar_t* name() const { return m_name.c_str(); }
    XoValueType valueType() const { return m_type; }
    XoRxClass* ownerClass() const { return m_owner; }
    virtual Volo::ErrorStatus getValue(const XoRxObject* object, XoValue& value) const;  // NotApplicable by default
    virtual Volo::ErrorStatus setValue(XoRxObject* object, const XoValue& value) const;  // NotApplicable by default

private:
    std::wstring m_name;
    XoValueType m_type;
    XoRxClass* m_owner;
};

// Adds classes whose members an object shows beside those of its own class.
class XoRxFacetProvider {
public:
    virtual ~XoRxFacetProvider();  // leaves the query engine
    virtual void getFacets(const XoRxObject* object, std::vector<XoRxClass*>& facets) = 0;
};

class XoRxMemberQueryEngine {
public:
    static XoRxMemberQueryEngine* theEngine();

    bool addFacetProvider(XoRxFacetProvider* provider);     // false when it is there already
    bool removeFacetProvider(XoRxFacetProvider* provider);  // false when it is not there

    // The members of the object's class and its ancestors, nearest first, then those of each facet.
    std::vector<XoRxProperty*> members(const XoRxObject* object) const;
    // Without regard to case; null without one.
    XoRxProperty* find(const XoRxObject* object, const wchar_t* name) const;

private:
    std::vector<XoRxFacetProvider*> m_providers;
};
