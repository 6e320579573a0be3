// Services that modules offer to other modules.
#pragma once

#include "host/rx/Dictionary.h"

class XoRxService : public XoRxObject {
    XO_CLASS(XoRxService)
public:
    // Count the users of the service. Its module can delete the service when there are none.
    void addDependency() { ++m_dependencies; }
    void removeDependency();  // does nothing if there are none
    bool isUnloadable() const { return m_dependencies == 0; }

private:
    int m_dependencies = 0;
};

// Registered as "KernelServices" in the service dictionary.
class XoRxKernelServices : public XoRxService {
    XO_CLASS(XoRxKernelServices)
public:
    // Returns a dictionary that accepts only objects of the given class and owns them. The caller owns the dictionary.
    XoRxDictionary* newDictionary(XoRxClass* elementClass) const;
};
