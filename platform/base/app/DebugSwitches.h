// Named switches that developers turn on to see more of what the product does. All are off at start.
#pragma once

#include "system/text/Text.h"

class ZelDebugSwitch {
public:
    ZelDebugSwitch(const wchar_t* name, const wchar_t* description, bool hidden = false, bool listed = true);
    ~ZelDebugSwitch();
    ZelDebugSwitch(const ZelDebugSwitch&) = delete;
    ZelDebugSwitch& operator=(const ZelDebugSwitch&) = delete;

    const wchar_t* name() const { return m_name; }
    const wchar_t* description() const { return m_description; }
    bool isOn() const { return m_on; }

    static bool set(const wchar_t* name, bool on);  // returns false if no loaded library has the switch
    static ZelRmCStringArray names();

private:
    const wchar_t *m_name, *m_description;
    bool m_hidden, m_listed, m_on = false;
};
