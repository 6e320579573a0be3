// Tells two optional modules of the host about the product's objects, whenever they come and go.
#pragma once

#include "host/rx/DynamicLinker.h"

class ZelRxDLinkerReactor : public XoRxDLinkerReactor {
    XO_CLASS(ZelRxDLinkerReactor)

public:
    void moduleWasLoaded(const wchar_t* path) override;
    void moduleWillBeUnloaded(const wchar_t* path) override;

    // Nothing while the counting module isn't loaded.
    static void registerFilterAndModeForCount();
    static void unregisterFilterAndModeForCount();
};
