// The host packages drawings together with the files they need. This is its object for the dialogs of that, made by
// XoIds::kPackagingUiClass.
#pragma once

#include "siblings/packaging/PackagingObjects.h"

constexpr uint32_t kXoAnyServer = 0x15;  // the context in which the packaging objects are made

class IPackagingUi : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingUi;

    // `isOn` registers the callback, else takes it away.
    virtual HRESULT setSetupDialogCallback(IUnknown* callback, bool isOn) = 0;
    virtual HRESULT setMainDialogCallback(IUnknown* callback, bool isOn) = 0;
    virtual HRESULT setCreationHandler(IUnknown* handler, bool isOn) = 0;
    // What the package under way is made with; fails while none is.
    virtual HRESULT currentSetup(IPackagingSetup** setup) = 0;
};
