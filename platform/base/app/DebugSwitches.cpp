/*
 * Each switch enters a shared list while it is constructed and leaves it when destroyed, so set
 * and names reach just the switches that exist.
 */
#include "base/app/DebugSwitches.h"

namespace {

// The list is function-local because static switches in other files may be constructed before the
// statics of this one.
std::vector<ZelDebugSwitch*>& switches() {
    static std::vector<ZelDebugSwitch*> all;
    return all;
}

}  // namespace

ZelDebugSwitch::ZelDebugSwitch(const wchar_t* name, const wchar_t* description, bool hidden, bool listed)
    : m_name(name), m_description(description), m_hidden(hidden), m_listed(listed) {
    switches().push_back(this);
}

ZelDebugSwitch::~ZelDebugSwitch() {
    std::erase(switches(), this);
}

bool ZelDebugSwitch::set(const wchar_t* name, bool on) {
    for (ZelDebugSwitch* one : switches())
        if (xoEqualNoCase(one->m_name, name)) {
            one->m_on = on;
            return true;
        }
    return false;
}

// Hidden and unlisted switches are left out here, but set still finds them.
ZelRmCStringArray ZelDebugSwitch::names() {
    ZelRmCStringArray names;
    for (const ZelDebugSwitch* one : switches())
        if (one->m_listed && !one->m_hidden)
            names.append(one->m_name);
    return names;
}
