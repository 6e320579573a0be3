// Automation interfaces: properties that are read and set by name or number, and notifications when one changes. With
// them a properties palette or a creation jig can edit an object whose class it doesn't know.
#pragma once

#include <optional>
#include <span>
#include <variant>
#include <vector>

#include "system/com/Com.h"

constexpr HRESULT DISP_E_MEMBERNOTFOUND = static_cast<HRESULT>(0x80020003),
                  DISP_E_TYPEMISMATCH = static_cast<HRESULT>(0x80020005),
                  DISP_E_UNKNOWNNAME = static_cast<HRESULT>(0x80020006),
                  E_ACCESSDENIED = static_cast<HRESULT>(0x80070005);  // a listener has forbidden the change

// The value of a property. Text, numbers and booleans are converted to each other where possible; true as a number is
// -1.
class XoVariant {
public:
    using Content = std::variant<std::monostate, int32_t, bool, double, std::wstring, XoComPtr<IUnknown>>;
    XoVariant() = default;
    XoVariant(int32_t number) : m_content(number) {}
    XoVariant(bool flag) : m_content(flag) {}
    XoVariant(double number) : m_content(number) {}
    XoVariant(std::wstring text) : m_content(std::move(text)) {}
    XoVariant(const wchar_t* text) : m_content(std::wstring(text ? text : L"")) {}
    XoVariant(XoComPtr<IUnknown> object) : m_content(std::move(object)) {}

    const Content& content() const { return m_content; }
    bool isEmpty() const { return m_content.index() == 0; }
    // Return nullopt if the value can't be converted. An empty value is converted to 0, false or an empty text.
    std::optional<int32_t> toInt() const;  // rounded
    std::optional<bool> toBool() const;    // any number but 0 is true; also accepts "True" and "False"
    std::optional<double> toReal() const;
    std::optional<std::wstring> toText() const;
    XoComPtr<IUnknown> toObject() const;  // null if the value is not an object

private:
    Content m_content;
};

// What a property holds, which says how its value is shown and typed.
enum class XoPropertyKind {
    Text,
    Number,
    Count,
    Length,
    Angle,      // a size, in radians
    Direction,  // the rotation of an object about its normal, in radians
    Point,      // "x,y,z" in world coordinates
    Choice,
    Flag
};

struct XoPropertyChoice {
    int32_t value;
    const wchar_t* name;  // capitals show how it can be shortened, as in a keyword
};

struct XoPropertyInfo {
    const wchar_t* name;
    int32_t id;
    XoPropertyKind kind;
    std::span<const XoPropertyChoice> choices;
};

class IDispatch : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{00020400-0000-0000-C000-000000000046}"};
    virtual std::vector<XoPropertyInfo> describe() const = 0;           // all properties, in the order shown
    virtual HRESULT idOfName(std::wstring_view name, int32_t& id) = 0;  // ignores case
    virtual HRESULT get(int32_t id, XoVariant& value) = 0;
    virtual HRESULT put(int32_t id, const XoVariant& value) = 0;
    virtual HRESULT putRef(int32_t id, const XoVariant& value) = 0;  // for values that are objects
};

class IPropertyNotifySink : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{9BFBBC02-EFF1-101A-84ED-00AA00341D07}"};
    virtual HRESULT OnChanged(int32_t id) = 0;
    virtual HRESULT OnRequestEdit(int32_t id) = 0;  // returns S_FALSE to forbid the change
};

// Listeners register here to be notified of changes.
class IConnectionPoint : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{B196B286-BAB4-101A-B69C-00AA00341D07}"};
    virtual HRESULT Advise(IUnknown* sink, uint32_t* cookie) = 0;  // cookies begin at 1
    virtual HRESULT Unadvise(uint32_t cookie) = 0;
};

class IConnectionPointContainer : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{B196B284-BAB4-101A-B69C-00AA00341D07}"};
    virtual HRESULT FindConnectionPoint(const XoGuid& iid, IConnectionPoint** out) = 0;
};

// The connection point whose listeners are notified of changed properties.
class XoPropertyNotifyPoint final : public XoComObject<IConnectionPoint> {
public:
    HRESULT Advise(IUnknown* sink, uint32_t* cookie) override;
    HRESULT Unadvise(uint32_t cookie) override;
    bool allowsEdit(int32_t id) const;
    void notifyChanged(int32_t id) const;

private:
    struct Listener {
        uint32_t cookie;
        XoComPtr<IPropertyNotifySink> sink;
    };
    std::vector<Listener> m_listeners;
    uint32_t m_lastCookie = 0;
};

// One property of a class of automation objects. Without `put` it is read-only.
template <class Object>
struct XoAutomationProperty {
    const wchar_t* name;
    int32_t id;
    HRESULT (*get)(const Object& object, XoVariant& value);
    HRESULT (*put)(Object& object, const XoVariant& value) = nullptr;
    XoPropertyKind kind = XoPropertyKind::Text;
    std::span<const XoPropertyChoice> choices{};
};

// Implements the automation interfaces for a wrapper class, which only has to supply its table of properties. Listeners
// are notified of every successful put(). They are not notified of changes that the object makes itself, since a jig
// that moves the object would otherwise interrupt itself.
//
//   class PolygonWrapper : public XoAutomationObject<PolygonWrapper, IZelPolygon, IVoloBaseObject2> {
//   public:
//       static std::span<const XoAutomationProperty<PolygonWrapper>> properties();
//   };
template <class Object, class Dispatch, class... Others>
class XoAutomationObject : public XoComObject<Dispatch, IConnectionPointContainer, Others...> {
public:
    std::vector<XoPropertyInfo> describe() const override;
    HRESULT idOfName(std::wstring_view name, int32_t& id) override;
    HRESULT get(int32_t id, XoVariant& value) override {
        const auto* const property = find(id);
        return property ? property->get(static_cast<const Object&>(*this), value) : DISP_E_MEMBERNOTFOUND;
    }
    HRESULT put(int32_t id, const XoVariant& value) override {
        const auto* const property = find(id);
        if (!property || !property->put)
            return DISP_E_MEMBERNOTFOUND;
        if (!m_notifyPoint->allowsEdit(id))
            return E_ACCESSDENIED;
        const HRESULT result = property->put(static_cast<Object&>(*this), value);
        if (result >= 0)
            m_notifyPoint->notifyChanged(id);
        return result;
    }
    HRESULT putRef(int32_t id, const XoVariant& value) override {
        return value.toObject() ? put(id, value) : DISP_E_TYPEMISMATCH;
    }
    HRESULT FindConnectionPoint(const XoGuid& iid, IConnectionPoint** out) override {
        if (!out)
            return E_POINTER;
        *out = iid == IPropertyNotifySink::kIid ? XoComPtr<XoPropertyNotifyPoint>(m_notifyPoint).detach() : nullptr;
        return *out ? S_OK : CONNECT_E_NOCONNECTION;
    }

private:
    const XoAutomationProperty<Object>* find(int32_t id) const {
        for (const auto& property : Object::properties()) {
            if (property.id == id)
                return &property;
        }
        return nullptr;
    }
    XoComPtr<XoPropertyNotifyPoint> m_notifyPoint = new XoPropertyNotifyPoint;
};

bool xoIsPropertyName(std::wstring_view a, std::wstring_view b);

template <class Object, class Dispatch, class... Others>
std::vector<XoPropertyInfo> XoAutomationObject<Object, Dispatch, Others...>::describe() const {
    std::vector<XoPropertyInfo> infos;
    for (const auto& property : Object::properties())
        infos.push_back({property.name, property.id, property.kind, property.choices});
    return infos;
}

template <class Object, class Dispatch, class... Others>
HRESULT XoAutomationObject<Object, Dispatch, Others...>::idOfName(std::wstring_view name, int32_t& id) {
    for (const auto& property : Object::properties()) {
        if (xoIsPropertyName(property.name, name)) {
            id = property.id;
            return S_OK;
        }
    }
    return DISP_E_UNKNOWNNAME;
}
