// Classes of drawing objects by the group under which the user finds them. A class's category is its group.
#pragma once

#include "host/rx/Class.h"
#include "system/text/Text.h"

class ZelClassGroups {
public:
    static ZelClassGroups& instance();

    void add(const ZelRmCString& group, const wchar_t* className);  // a class stands in one group, at its first place
    XoArray<XoRxClass*> classes(const ZelRmCString& group) const;   // in order of entry; only those that exist now
    ZelRmCStringArray groups() const;
    ZelRmCString categoryOf(const XoRxClass* record) const;  // empty without one

private:
    struct Entry {
        ZelRmCString group, className;
    };
    std::vector<Entry> m_entries;
};
