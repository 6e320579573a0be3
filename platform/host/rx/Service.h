// Services that modules offer one another, and what keeps them loaded.
#pragma once

#include "host/rx/Dictionary.h"

class XoRxService : public XoRxObject {
    XO_CLASS(XoRxService)
public:
    void addDependency() { ++m_dependencies; }
    void removeDependency();  // never below none
    bool isUnloadable() const { return m_dependencies == 0; }

private:
    int m_dependencies = 0;
};

// "KernelServices" in the service dictionary.
class XoRxKernelServices : public XoRxService {
    XO_CLASS(XoRxKernelServices)
public:
    // Takes objects of that class alone and owns them. The caller owns the dictionary.
    XoRxDictionary* newDictionary(XoRxClass* elementClass) const;
};
