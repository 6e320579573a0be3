#include "system/com/Automation.h"

#include "system/text/Format.h"

namespace {

std::optional<double> readReal(const std::wstring& text) {
    const std::string trimmed = xoToUtf8(xoTrimmed(text));
    char* end = nullptr;
    const double number = std::strtod(trimmed.c_str(), &end);
    return !trimmed.empty() && *end == '\0' && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

}  // namespace

std::optional<double> XoVariant::toReal() const {
    struct Converter {
        std::optional<double> operator()(std::monostate) const { return 0.0; }
        std::optional<double> operator()(int32_t number) const { return number; }
        std::optional<double> operator()(bool flag) const { return flag ? -1.0 : 0.0; }
        std::optional<double> operator()(double number) const { return number; }
        std::optional<double> operator()(const std::wstring& text) const { return readReal(text); }
        std::optional<double> operator()(const XoComPtr<IUnknown>&) const { return std::nullopt; }
    };
    return std::visit(Converter(), m_content);
}

std::optional<int32_t> XoVariant::toInt() const {
    const std::optional<double> number = toReal();
    if (!number || !(std::abs(*number) < 2147483647.5))
        return std::nullopt;
    const double rounded = std::nearbyint(*number);
    return rounded > 2147483647.0 ? std::nullopt : std::optional(static_cast<int32_t>(rounded));
}

std::optional<bool> XoVariant::toBool() const {
    if (const auto* const text = std::get_if<std::wstring>(&m_content)) {
        if (xoEqualNoCase(*text, L"True") || xoEqualNoCase(*text, L"False"))
            return xoEqualNoCase(*text, L"True");
    }
    const std::optional<double> number = toReal();
    return number ? std::optional(*number != 0) : std::nullopt;
}

std::optional<std::wstring> XoVariant::toText() const {
    struct Converter {
        std::optional<std::wstring> operator()(std::monostate) const { return L""; }
        std::optional<std::wstring> operator()(int32_t number) const { return std::to_wstring(number); }
        std::optional<std::wstring> operator()(bool flag) const { return flag ? L"True" : L"False"; }
        std::optional<std::wstring> operator()(double number) const { return xoFormat(L"%.15g", number); }
        std::optional<std::wstring> operator()(const std::wstring& text) const { return text; }
        std::optional<std::wstring> operator()(const XoComPtr<IUnknown>&) const { return std::nullopt; }
    };
    return std::visit(Converter(), m_content);
}

XoComPtr<IUnknown> XoVariant::toObject() const {
    const auto* const object = std::get_if<XoComPtr<IUnknown>>(&m_content);
    return object ? *object : XoComPtr<IUnknown>();
}

HRESULT XoPropertyNotifyPoint::Advise(IUnknown* sink, uint32_t* cookie) {
    if (!sink || !cookie)
        return E_POINTER;
    XoComPtr<IPropertyNotifySink> listener = XoComPtr<IUnknown>(sink).query<IPropertyNotifySink>();
    if (!listener)
        return E_NOINTERFACE;
    m_listeners.push_back({++m_lastCookie, std::move(listener)});
    *cookie = m_lastCookie;
    return S_OK;
}

HRESULT XoPropertyNotifyPoint::Unadvise(uint32_t cookie) {
    return std::erase_if(m_listeners, [&](const Listener& listener) { return listener.cookie == cookie; })
               ? S_OK
               : CONNECT_E_NOCONNECTION;
}

bool XoPropertyNotifyPoint::allowsEdit(int32_t id) const {
    const std::vector<Listener> listeners = m_listeners;  // a listener may remove itself
    return std::none_of(listeners.begin(), listeners.end(),
                        [&](const Listener& listener) { return listener.sink->OnRequestEdit(id) == S_FALSE; });
}

void XoPropertyNotifyPoint::notifyChanged(int32_t id) const {
    const std::vector<Listener> listeners = m_listeners;
    for (const Listener& listener : listeners)
        listener.sink->OnChanged(id);
}

bool xoIsPropertyName(std::wstring_view a, std::wstring_view b) {
    return xoEqualNoCase(a, b);
}
