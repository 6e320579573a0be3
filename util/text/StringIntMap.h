#pragma once

#include "system/objects/Collections.h"

// Names that are set or not, found without case and kept as they were given. Names that differ only in case are kept
// side by side, and the later one answers for both.
class ZelStringIntMap : public CObject {
    XO_SERIAL(ZelStringIntMap)

public:
    void addName(const ZelRmCString& name) { store(name, 0); }
    void addNameUnset(const ZelRmCString& name) { store(name, 0); }
    void setName(const ZelRmCString& name) { store(name, 1); }
    bool isSet(const ZelRmCString& name) const;
    void remove(const ZelRmCString& name);
    void removeAll();

    // Gives each name once; false behind the last one, and before startIteration.
    void startIteration() { m_cursor = m_values.startPosition(); }
    bool getNext(ZelRmCString& name);

    void Serialize(CArchive& archive) override;

private:
    void store(const ZelRmCString& name, int32_t value);

    CMap<ZelRmCString, int32_t> m_values;
    CMapStringToString m_index;  // from the upper-case form to the name given last
    POSITION m_cursor = kNoPosition;
};
