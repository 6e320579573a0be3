// Registers the product's classes with two optional modules of the host when these are loaded.
#pragma once

#include "host/rx/DynamicLinker.h"

class ZelRxDLinkerReactor : public XoRxDLinkerReactor {
    XO_CLASS(ZelRxDLinkerReactor)

public:
    void moduleWasLoaded(const wchar_t* path) override;
    void moduleWillBeUnloaded(const wchar_t* path) override;

    // Both do nothing if the counting module isn't loaded.
    static void registerFilterAndModeForCount();
    static void unregisterFilterAndModeForCount();
};
