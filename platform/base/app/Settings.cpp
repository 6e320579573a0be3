#include "base/app/Settings.h"

#include "host/ap/ProfileManager.h"
#include "system/text/Format.h"

const ZelRmCString& getZelRegPath() {
    static const ZelRmCString path(L"Software\\Brennix\\Zel");
    return path;
}

ZelRegistryInfo::ZelRegistryInfo(bool user, const wchar_t* root, const wchar_t* module)
    : m_isUser(user), m_root(root), m_module(module) {
    if (m_root.find(L'\\') == std::wstring::npos)
        m_root = getZelRegPath();
}

ZelRegistryInfo* ZelRegistryInfo::create(bool user, const wchar_t* root, const wchar_t* module) {
    return new ZelRegistryInfo(user, root, module);
}

ZelRmCString ZelRegistryInfo::path(const wchar_t* section) const {
    return m_isUser ? m_root + L"\\Profiles\\" + xoapProfileManager()->current() + L"\\" + section
                    : m_root + L"\\" + section;
}

XoRegKey ZelRegistryInfo::open(const wchar_t* section) const {
    return m_isOn ? XoRegKey::open(m_isUser ? XoRegRoot::User : XoRegRoot::Machine, path(section)) : XoRegKey();
}

XoRegKey ZelRegistryInfo::make(const wchar_t* section) const {
    return m_isOn && m_isUser ? XoRegKey::make(XoRegRoot::User, path(section)) : XoRegKey();
}

bool ZelRegistryInfo::getBool(const wchar_t* section, const wchar_t* key, bool byDefault) const {
    return getInt(section, key, byDefault) != 0;
}

int32_t ZelRegistryInfo::getInt(const wchar_t* section, const wchar_t* key, int32_t byDefault) const {
    return open(section).readInt(key).value_or(byDefault);
}

double ZelRegistryInfo::getReal(const wchar_t* section, const wchar_t* key, double byDefault) const {
    const auto text = open(section).readText(key);
    if (!text)
        return byDefault;
    wchar_t* end = nullptr;
    const double value = std::wcstod(text->c_str(), &end);
    return end != text->c_str() && std::isfinite(value) ? value : byDefault;
}

ZelRmCString ZelRegistryInfo::getText(const wchar_t* section, const wchar_t* key, const wchar_t* byDefault) const {
    return findText(section, key).value_or(ZelRmCString(byDefault));
}

std::optional<ZelRmCString> ZelRegistryInfo::findText(const wchar_t* section, const wchar_t* key) const {
    const auto text = open(section).readText(key);
    return text ? std::optional<ZelRmCString>(*text) : std::nullopt;
}

void ZelRegistryInfo::setBool(const wchar_t* section, const wchar_t* key, bool value) {
    setInt(section, key, value);
}
void ZelRegistryInfo::setInt(const wchar_t* section, const wchar_t* key, int32_t value) {
    make(section).writeInt(key, value);
}
void ZelRegistryInfo::setReal(const wchar_t* section, const wchar_t* key, double value) {
    make(section).writeText(key, xoFormat(L"%.17g", value));
}
void ZelRegistryInfo::setText(const wchar_t* section, const wchar_t* key, const wchar_t* value) {
    make(section).writeText(key, ZelRmCString(value));
}

XoRegKey ZelRegistryInfoDesktop::getAppRegistryKey(uint32_t access) const {
    return XoRegKey::open(XoRegRoot::User, root() + L"\\" + module(), access);
}
