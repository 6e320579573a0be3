// Icons for numbered things of an object, such as its parts or states. The module that defines the object's class adds
// its own subclass as an extension:
//
//   ZelDbThing::desc()->addExtension(ZelIconQueryPE::desc(), &thingIcons);
#pragma once

#include "host/rx/Class.h"
#include "system/text/Text.h"

class XoDbObject;

class ZelIconQueryPE : public XoRxObject {
    XO_CLASS(ZelIconQueryPE)

public:
    // There are two sets of numbers. Both functions get the icon's number in the resources of a module, and return
    // false if there is no icon.
    virtual bool queryA(const XoDbObject&, int32_t /*number*/, int& /*iconId*/, ZelRmCString& /*module*/) const {
        return false;
    }
    virtual bool queryB(const XoDbObject&, int32_t /*number*/, int& /*iconId*/, ZelRmCString& /*module*/) const {
        return false;
    }
};
