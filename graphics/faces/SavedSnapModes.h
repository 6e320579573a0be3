#pragma once

#include "util/documents/HostValues.h"
#include "util/documents/SysVarStack.h"

// Switches object snaps off while a face is picked, since they would pull the cursor's point off the face.
class ZelSavedSnapModes {
public:
    void saveAndClear() {
        Zelu::getSysVar(kVariable, m_modes);  // If it cannot be read, the earlier value is kept.
        set(0);
    }
    void restore() const { set(m_modes); }

private:
    static constexpr const wchar_t* kVariable = L"OSMODE";

    static void set(int modes) {
        const resbuf value = Zelu::toBuffer(modes);
        ZelSysVarStack::setVar(kVariable, &value);  // Prints a failure itself.
    }

    int m_modes = 0;
};
