// Loads or saves the values that a jig remembers in a drawing. The jig lists its keys once for both directions.
#pragma once

#include <map>

#include "base/session/RegDefs.h"
#include "base/units/Units.h"

class ZelJigSettings {
public:
    enum class Direction { Load, Save };
    using KnownValues = std::map<std::wstring, double>;

    // `known` holds what was last loaded or saved under each key. Saving writes only the values that differ from it.
    ZelJigSettings(XoDbDatabase* database, const wchar_t* toolName, Direction direction, KnownValues& known);

    void length(const wchar_t* key, double& value, Zel::RoundLength byDefault);
    void angle(const wchar_t* key, double& value, double byDefault);
    void integer(const wchar_t* key, int32_t& value, int32_t byDefault);
    void integerFlag(const wchar_t* key, bool& value);  // stored as 0 or 1; off by default
    void flag(const wchar_t* key, bool& value);         // off by default

private:
    bool loads() const { return m_direction == Direction::Load; }
    bool needsWriting(const wchar_t* key, double value);  // also records the value as known

    XoDbDatabase* m_database;
    ZelRegDefsUi m_store;
    Direction m_direction;
    KnownValues& m_known;
};
