// The user's profiles. Each profile has its own settings.
#pragma once

#include <string>

#include "host/rx/ReactorList.h"

class XoApProfileManagerReactor : public XoListedReactor {
public:
    virtual ~XoApProfileManagerReactor();
    virtual void currentProfileChanged(const wchar_t* /*name*/) {}
};

class XoApProfileManager {
public:
    const wchar_t* current() const { return m_current.c_str(); }
    void setCurrent(const wchar_t* name);  // notifies reactors of a change; ignores an empty name

    void addReactor(XoApProfileManagerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoApProfileManagerReactor* reactor) { m_reactors.remove(reactor); }

private:
    std::wstring m_current = L"Default";
    XoReactorList<XoApProfileManagerReactor> m_reactors;
};

XoApProfileManager* xoapProfileManager();
