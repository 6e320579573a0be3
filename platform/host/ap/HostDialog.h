// Named dialogs whose implementation another module registers. A caller fills a record, shows the dialog and reads the
// record's out fields:
//
//   class XoApHostDialogZelUiDlgSymbolName : public XoApHostDialog { ... };     // the name is the class's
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

    // InvalidInput, and the record untouched, when no module registered the dialog. `record` may be null.
    Volo::ErrorStatus showDialog(XoApHostDialogParams* record) override;
    bool isAvailable() const;
    std::wstring name() const;  // the class's name after "XoApHostDialog"
};

class XoApHostDialogService {
public:
    using Implementation = std::function<Volo::ErrorStatus(XoApHostDialogParams*)>;

    static XoApHostDialogService& instance();

    // Afterwards the caller has the commands registered, or taken out, that wait for the dialog.
    bool add(const std::wstring& dialog, Implementation implementation);  // false when it is registered already
    bool remove(const std::wstring& dialog);
    const Implementation* find(const std::wstring& dialog) const;  // null without one

    // Removes what lies in a library that is being closed; answers a line for each.
    std::vector<std::wstring> removeThoseOf(const XoRxLibraryRange& library);

private:
    std::map<std::wstring, Implementation> m_implementations;
};
