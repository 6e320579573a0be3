// Runtime properties: values of an object that can be read and set by name. The object's class defines them, and so do
// facets: further classes that other code adds to the object.
#pragma once

#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

// The value of a property. Holds either string type, since readers ask for a specific one.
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
    const T* as() const {  // null if it holds another type
        return std::get_if<T>(&m_holder);
    }
    const Holder& holder() const { return m_holder; }
    bool operator==(const XoValue&) const = default;

private:
    Holder m_holder;
};

// In the order of XoValue::Holder.
enum class XoValueType { None, Bool, Int32, Int64, Real, String, RmString, TextPointer, ObjectId };

class XoRxProperty : public XoRxObject {
    XO_CLASS(XoRxProperty)
public:
    XoRxProperty(const wchar_t* name, XoValueType type, XoRxClass* owner)
        : m_name(name), m_type(type), m_owner(owner) {}

    const wchar_t* name() const { return m_name.c_str(); }
    XoRxClass* ownerClass() const { return m_owner; }
    virtual Volo::ErrorStatus getValue(const XoRxObject* object, XoValue& value) const;  // NotApplicable by default
    virtual Volo::ErrorStatus setValue(XoRxObject* object, const XoValue& value) const;  // NotApplicable by default

private:
    std::wstring m_name;
    XoValueType m_type;
    XoRxClass* m_owner;
};

// Adds facets to objects: classes whose members an object has in addition to those of its own class.
class XoRxFacetProvider {
public:
    virtual ~XoRxFacetProvider();  // removes itself from the query engine
    virtual void getFacets(const XoRxObject* object, std::vector<XoRxClass*>& facets) = 0;
};

class XoRxLibraryRange;

class XoRxMemberQueryEngine {
public:
    static XoRxMemberQueryEngine* theEngine();

    bool addFacetProvider(XoRxFacetProvider* provider);     // false if it was added before
    bool removeFacetProvider(XoRxFacetProvider* provider);  // false if not found
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many providers those were

    // Returns the members of the object's class and its ancestors, nearest first, then those of each facet.
    std::vector<XoRxProperty*> members(const XoRxObject* object) const;
    // Ignores case. Returns null if not found.
    XoRxProperty* find(const XoRxObject* object, const wchar_t* name) const;

private:
    std::vector<XoRxFacetProvider*> m_providers;
};
