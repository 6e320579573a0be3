/*
 * Gives the jig one call per value for both directions: loading fills the value from the store or
 * its default, saving takes the value as it stands, and needsWriting then decides whether the
 * store is changed.
 */
#include "layout/create/JigSettings.h"

#include "app/CoreApp.h"
#include "app/Entry.h"

ZelJigSettings::ZelJigSettings(XoDbDatabase* database, const wchar_t* toolName, Direction direction, KnownValues& known)
    : m_database(database), m_store(database, zelCoreApp(), toolName), m_direction(direction), m_known(known) {}

bool ZelJigSettings::needsWriting(const wchar_t* key, double value) {
    // The exchange must come first, so that loading records the value too. If 6 was loaded, saving
    // 6 writes nothing and saving 8 writes 8.
    return std::exchange(m_known[key], value) != value && !loads();
}

void ZelJigSettings::length(const wchar_t* key, double& value, Zel::RoundLength byDefault) {
    if (loads())
        value = m_store.getLength(key, byDefault.in(m_database));
    if (needsWriting(key, value))
        m_store.setLength(key, value);
}

void ZelJigSettings::angle(const wchar_t* key, double& value, double byDefault) {
    if (loads())
        value = m_store.getAngle(key, byDefault);
    if (needsWriting(key, value))
        m_store.setAngle(key, value);
}

void ZelJigSettings::integer(const wchar_t* key, int32_t& value, int32_t byDefault) {
    if (loads())
        value = m_store.getInt(key, byDefault);
    if (needsWriting(key, value))
        m_store.setInt(key, value);
}

void ZelJigSettings::integerFlag(const wchar_t* key, bool& value) {
    // Any stored number other than 0 reads as true.
    int32_t number = value;
    integer(key, number, 0);
    value = number != 0;
}

void ZelJigSettings::flag(const wchar_t* key, bool& value) {
    if (loads())
        value = m_store.getFlag(key, false);
    if (needsWriting(key, value))
        m_store.setFlag(key, value);
}
