/*
 * Reads and writes settings as text, either in the user settings of an application or in the data
 * of one drawing. The typed getters and setters go through the virtual read() and write(), so
 * overriding those two changes where the values are stored. Getters of numbers return the default
 * if the entry is missing or holds no usable number. Lengths need more care, since the unit can
 * change between writing and reading: user settings store a unit code beside the number, while a
 * drawing's data stores the bare number in that drawing's settings unit.
 */
#include "base/session/RegDefs.h"

#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/session/Session.h"
#include "base/units/Units.h"
#include "host/db/Database.h"
#include "system/text/Format.h"

namespace {

std::optional<double> numberIn(const std::optional<ZelRmCString>& text) {
    if (!text)
        return std::nullopt;
    wchar_t* end = nullptr;
    const double value = std::wcstod(text->c_str(), &end);
    // Text without a leading number counts as missing, and so do infinite and NaN values. Text
    // after the number is ignored, so "2.5 4" gives 2.5.
    return end != text->c_str() && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

int workingUnit() {
    const XoDbDatabase* const db = xodbWorkingDatabase();
    return db ? zelBaseUnitCode(db) : Zel::kNoUnit;
}

// A length is stored as its number and the code of its unit. Earlier versions stored only the number.
std::optional<double> lengthIn(const std::optional<ZelRmCString>& text) {
    const std::optional<double> number = numberIn(text);
    const size_t blank = text ? text->find(L' ') : std::wstring::npos;
    if (!number || blank == std::wstring::npos)
        return number;
    // The code after the blank is the unit to convert from, and the working unit is the one to
    // convert to: "2.5 4" means 2.5 in the unit with code 4.
    return Zel::convertUnits(*number, static_cast<int>(std::wcstol(text->c_str() + blank, nullptr, 10)), workingUnit());
}

ZelRmCString textOfLength(double value) {
    // Seventeen significant digits bring back the same double when the text is read.
    return xoFormat(L"%.17g %d", value, workingUnit());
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
    // Needs an application, so read() and write() test m_app before they call this.
    return m_app->name() + L"\\" + m_name;
}

bool ZelRegDefs::getFlag(const wchar_t* key, bool byDefault) const {
    // Goes through getInt(), which cuts off fractions, so a stored 0.5 counts as false.
    return getInt(key, byDefault) != 0;
}
int32_t ZelRegDefs::getInt(const wchar_t* key, int32_t byDefault) const {
    const double value = getReal(key, byDefault);
    constexpr double kLowest = std::numeric_limits<int32_t>::min(), kHighest = std::numeric_limits<int32_t>::max();
    // Clamping comes first because converting a double outside the range of int32_t is undefined.
    // A stored 3000000000 gives 2147483647, and 2.9 gives 2.
    return static_cast<int32_t>(std::clamp(value, kLowest, kHighest));
}
double ZelRegDefs::getReal(const wchar_t* key, double byDefault) const {
    return numberIn(read(key)).value_or(byDefault);
}
double ZelRegDefs::getAngle(const wchar_t* key, double byDefault) const {
    return getReal(key, byDefault);
}
double ZelRegDefs::getLength(const wchar_t* key, double byDefault) const {
    return lengthIn(read(key)).value_or(byDefault);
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
    write(key, textOfLength(value));
}
void ZelRegDefs::setText(const wchar_t* key, const wchar_t* value) {
    write(key, ZelRmCString(value));
}

ZelRmCString ZelRegDefsUi::section() const {
    // Without an application the part before the bar is empty.
    return xoFormat(L"%s|%s", m_app ? m_app->name() : ZelRmCString(), m_name);
}

double ZelRegDefsUi::getLength(const wchar_t* key, double byDefault) const {
    ZelDatabaseDataZelBase* data = m_database ? zelBaseSession()->databaseData(m_database) : nullptr;
    // Without drawing data the text has the form with a unit code, which the base class can read.
    if (!data)
        return ZelRegDefs::getLength(key, byDefault);
    const std::optional<double> stored = numberIn(read(key));
    // The number carries no unit code here, so setLength() must convert the opposite way, from the
    // drawing's unit to its settings unit.
    return stored ? Zel::convertUnits(*stored, data->settingsUnit(), zelBaseUnitCode(m_database)) : byDefault;
}

void ZelRegDefsUi::setLength(const wchar_t* key, double value) {
    ZelDatabaseDataZelBase* data = m_database ? zelBaseSession()->databaseData(m_database) : nullptr;
    if (data)
        setReal(key, Zel::convertUnits(value, zelBaseUnitCode(m_database), data->settingsUnit()));
    else
        ZelRegDefs::setLength(key, value);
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

double Zel::readLength(const ZelRegistryInfo& settings, const wchar_t* section, const wchar_t* key, double byDefault) {
    return lengthIn(settings.findText(section, key)).value_or(byDefault);
}

void Zel::writeLength(ZelRegistryInfo& settings, const wchar_t* section, const wchar_t* key, double value) {
    settings.setText(section, key, textOfLength(value).c_str());
}
