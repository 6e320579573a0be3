// Sorts the classes of drawing objects into the groups under which the user finds them. The category of a class is the
// name of its group.
#pragma once

#include "host/rx/Class.h"
#include "system/text/Text.h"

class ZelClassGroups {
public:
    static ZelClassGroups& instance();

    void add(const ZelRmCString& group, const wchar_t* className);  // does nothing if it is in one
    XoArray<XoRxClass*> classes(const ZelRmCString& group) const;   // those that are registered, in the order of adding
    ZelRmCStringArray groups() const;
    ZelRmCString categoryOf(const XoRxClass* record) const;  // empty for a class in no group

private:
    struct Entry {
        ZelRmCString group, className;
    };
    std::vector<Entry> m_entries;
};
