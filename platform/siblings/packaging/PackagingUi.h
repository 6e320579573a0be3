// The host can package drawings together with the files that they need. This object gives access to the dialogs for
// that. It is created through XoIds::kPackagingUiClass.
#pragma once

#include "siblings/packaging/PackagingObjects.h"

constexpr uint32_t kXoAnyServer = 0x15;  // the context in which the packaging objects are made

class IPackagingUi : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingUi;

    // These register the callback if `isOn` is true, and otherwise remove it.
    virtual HRESULT setSetupDialogCallback(IUnknown* callback, bool isOn) = 0;
    virtual HRESULT setMainDialogCallback(IUnknown* callback, bool isOn) = 0;
    virtual HRESULT setCreationHandler(IUnknown* handler, bool isOn) = 0;
    // Returns the setup of the package that is being made. Fails if none is.
    virtual HRESULT currentSetup(IPackagingSetup** setup) = 0;
};
