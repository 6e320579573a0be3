// Which classes of objects a prompt takes.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

class ZelUiClassFilter {
public:
    // `exactly`: without the classes derived from it. InvalidInput for null, DuplicateKey for a class listed already.
    Volo::ErrorStatus add(XoRxClass* objectClass, bool exactly = false);
    void clear() { m_entries.clear(); }
    bool remove(const XoRxClass* objectClass);  // false when it wasn't listed
    bool isEmpty() const { return m_entries.empty(); }

    bool takes(const XoRxClass* objectClass) const;  // an empty filter takes everything
    bool takes(XoDbObjectId id) const { return takes(id.runtimeClass()); }
    bool names(const XoRxClass* objectClass) const;  // lists it, or a class below it
    XoArray<XoRxClass*> classes() const;             // as they were added
    // All classes that it takes, as far as they are known now; none for an empty one.
    XoArray<XoRxClass*> expanded() const;
    ZelRmCString text() const;  // as the user knows them: "Line, Circle"

private:
    struct Entry {
        XoRxClass* objectClass;
        bool exactly;
    };
    std::vector<Entry> m_entries;
};
