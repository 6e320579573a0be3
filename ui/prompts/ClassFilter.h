// The classes of objects that a prompt accepts.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

class ZelUiClassFilter {
public:
    // Includes derived classes unless `exactly` is set. Returns InvalidInput for null and DuplicateKey for a class that
    // is already listed.
    Volo::ErrorStatus add(XoRxClass* objectClass, bool exactly = false);
    void clear() { m_entries.clear(); }
    bool remove(const XoRxClass* objectClass);  // false if it wasn't listed
    bool isEmpty() const { return m_entries.empty(); }

    bool takes(const XoRxClass* objectClass) const;  // an empty filter accepts everything
    bool takes(XoDbObjectId id) const { return takes(id.runtimeClass()); }
    bool names(const XoRxClass* objectClass) const;  // whether the filter lists this class or one derived from it
    XoArray<XoRxClass*> classes() const;             // in the order of adding
    // Returns all classes currently registered that the filter accepts, or none if the filter is empty.
    XoArray<XoRxClass*> expanded() const;
    ZelRmCString text() const;  // the names that users see, such as "Line, Circle"

private:
    struct Entry {
        XoRxClass* objectClass;
        bool exactly;
    };
    std::vector<Entry> m_entries;
};
