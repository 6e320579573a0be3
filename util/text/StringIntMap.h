// Called only by other modules.
#pragma once

#include "system/objects/Collections.h"

// Names that are each set or not. Lookup ignores case, but names keep their case. Names that differ only in case are
// stored separately, and a lookup finds the one that was added last.
class ZelStringIntMap : public CObject {
    XO_SERIAL(ZelStringIntMap)

public:
    void addName(const ZelRmCString& name) { store(name, 0); }
    void addNameUnset(const ZelRmCString& name) { store(name, 0); }
    void setName(const ZelRmCString& name) { store(name, 1); }
    bool isSet(const ZelRmCString& name) const;
    void remove(const ZelRmCString& name);
    void removeAll();

    // getNext returns false after the last name, and before startIteration has been called.
    void startIteration() { m_cursor = m_values.startPosition(); }
    bool getNext(ZelRmCString& name);

    void Serialize(CArchive& archive) override;

private:
    void store(const ZelRmCString& name, int32_t value);

    CMap<ZelRmCString, int32_t> m_values;
    CMapStringToString m_index;  // from upper case to the name that was added last
    POSITION m_cursor = kNoPosition;
};
