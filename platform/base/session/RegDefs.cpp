#include "base/session/RegDefs.h"

#include "base/app/Application.h"
#include "base/session/Session.h"
#include "base/units/Units.h"
#include "system/text/Format.h"

namespace {

std::optional<double> numberIn(const std::optional<ZelRmCString>& text) {
    if (!text)
        return std::nullopt;
    wchar_t* end = nullptr;
    const double value = std::wcstod(text->c_str(), &end);
    return end != text->c_str() && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

}  // namespace

ZelRegDefs::ZelRegDefs(const ZelAppVrk* app, const wchar_t* name) : m_app(app), m_name(name) {}

std::optional<ZelRmCString> ZelRegDefs::read(const wchar_t* key) const {
    return m_app ? m_app->userSettings()->findText(applicationSection().c_str(), key) : std::nullopt;
}

void ZelRegDefs::write(const wchar_t* key, const ZelRmCString& value) {
    if (m_app)
        m_app->userSettings()->setText(applicationSection().c_str(), key, value.c_str());
}

ZelRmCString ZelRegDefs::applicationSection() const {
    return m_app->name() + L"\\" + m_name;
}

bool ZelRegDefs::getFlag(const wchar_t* key, bool byDefault) const {
    return getInt(key, byDefault) != 0;
}
int32_t ZelRegDefs::getInt(const wchar_t* key, int32_t byDefault) const {
    const double value = getReal(key, byDefault);
    constexpr double kLowest = std::numeric_limits<int32_t>::min(), kHighest = std::numeric_limits<int32_t>::max();
    return static_cast<int32_t>(std::clamp(value, kLowest, kHighest));
}
double ZelRegDefs::getReal(const wchar_t* key, double byDefault) const {
    return numberIn(read(key)).value_or(byDefault);
}
double ZelRegDefs::getAngle(const wchar_t* key, double byDefault) const {
    return getReal(key, byDefault);
}
double ZelRegDefs::getLength(const wchar_t* key, double byDefault) const {
    return getReal(key, byDefault);
}
ZelRmCString ZelRegDefs::getText(const wchar_t* key, const wchar_t* byDefault) const {
    return read(key).value_or(ZelRmCString(byDefault));
}

void ZelRegDefs::setFlag(const wchar_t* key, bool value) {
    setInt(key, value);
}
void ZelRegDefs::setInt(const wchar_t* key, int32_t value) {
    write(key, xoFormat(L"%d", value));
}
void ZelRegDefs::setReal(const wchar_t* key, double value) {
    write(key, xoFormat(L"%.17g", value));
}
void ZelRegDefs::setAngle(const wchar_t* key, double value) {
    setReal(key, value);
}
void ZelRegDefs::setLength(const wchar_t* key, double value) {
    setReal(key, value);
}
void ZelRegDefs::setText(const wchar_t* key, const wchar_t* value) {
    write(key, ZelRmCString(value));
}

bool ZelRegDefs::isImperial() const {
    return Zel::isImperial(nullptr);
}

ZelRmCString ZelRegDefsUi::section() const {
    return xoFormat(L"%s|%s", m_app ? m_app->name() : ZelRmCString(), m_name);
}

bool ZelRegDefsUi::isImperial() const {
    return Zel::isImperial(m_database);
}

std::optional<ZelRmCString> ZelRegDefsUi::read(const wchar_t* key) const {
    ZelDatabaseDataZelBase* data = m_database ? zelBaseSession()->databaseData(m_database) : nullptr;
    if (!data)
        return ZelRegDefs::read(key);
    const ZelRmCString* value = data->setting(section(), key);
    return value ? std::optional(*value) : std::nullopt;
}

void ZelRegDefsUi::write(const wchar_t* key, const ZelRmCString& value) {
    if (ZelDatabaseDataZelBase* data = m_database ? zelBaseSession()->databaseData(m_database) : nullptr)
        data->setSetting(section(), key, value);
    else
        ZelRegDefs::write(key, value);
}
