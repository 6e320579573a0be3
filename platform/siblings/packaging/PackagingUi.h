// The host packages drawings together with the files they need. This is its object for the dialogs of that, made by
// XoIds::kPackagingUiClass. It isn't there yet: making it fails.
#pragma once

#include "system/com/Com.h"
#include "system/com/Identifiers.h"

class IPackagingUi : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPackagingUi;

    // `isOn` registers the callback, else takes it away.
    virtual HRESULT setSetupDialogCallback(IUnknown* callback, bool isOn) = 0;
    virtual HRESULT setMainDialogCallback(IUnknown* callback, bool isOn) = 0;
    virtual HRESULT setCreationHandler(IUnknown* handler, bool isOn) = 0;
    // What the package under way is made with; fails while none is.
    virtual HRESULT currentSetup(IUnknown** setup) = 0;
};
