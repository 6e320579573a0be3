// Named dialogs that are implemented by other modules. A caller fills in a record, shows the dialog and reads the
// results from the record:
//
//   class XoApHostDialogZelUiDlgSymbolName : public XoApHostDialog { ... };     // the class's name is the dialog's
//   if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&record) == Volo::ErrorStatus::Ok) ...
#pragma once

#include <functional>
#include <map>
#include <string>

#include "host/rx/Class.h"

class XoRxLibraryRange;

class XoApHostDialogParams : public XoRxObject {
    XO_CLASS(XoApHostDialogParams)
};

class IXoApHostDialog {
public:
    virtual Volo::ErrorStatus showDialog(XoApHostDialogParams* record) = 0;
    virtual ~IXoApHostDialog() = default;
};

class XoApHostDialog : public IXoApHostDialog {
public:
    XoApHostDialog() = default;
    XoApHostDialog(const XoApHostDialog&) = delete;
    XoApHostDialog& operator=(const XoApHostDialog&) = delete;

    // Returns InvalidInput, without changing the record, if no module has registered the dialog. `record` can be null.
    Volo::ErrorStatus showDialog(XoApHostDialogParams* record) override;
    bool isAvailable() const;
    std::wstring name() const;  // the name of the class without "XoApHostDialog"
};

class XoApHostDialogService {
public:
    using Implementation = std::function<Volo::ErrorStatus(XoApHostDialogParams*)>;

    static XoApHostDialogService& instance();

    // After adding or removing a dialog, the caller must update the commands that need it.
    bool add(const std::wstring& dialog, Implementation implementation);  // false if it was registered before
    bool remove(const std::wstring& dialog);
    const Implementation* find(const std::wstring& dialog) const;  // null if not found

    // Removes the dialogs of a library that is being closed. Returns a line of text for each.
    std::vector<std::wstring> removeThoseOf(const XoRxLibraryRange& library);

private:
    std::map<std::wstring, Implementation> m_implementations;
};
