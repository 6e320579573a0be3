// The table of dialogs that the companion implements. A file adds a row by defining a static object: the name of the
// dialog, its fields with their defaults, and a function that carries the answer into the record or the drawing.
//
//   ErrorStatus askForSketch(ZelUiDlgNapkinSketchParams& record, ZelDialogForm& form) {
//       if (!form.ask())
//           return ErrorStatus::RefusedByUser;
//       record.scale = form.real(L"scale");
//       return ErrorStatus::Ok;
//   }
//   const ZelDialogRow kSketch(L"ZelUiDlgNapkinSketch", {{L"scale", L"48", L"plot scale"}}, &askForSketch);
//
// A script fills the fields with "%answer ZelUiDlgNapkinSketch ok scale=20". StandardDialogs.h has the functions for
// definition dialogs and modify dialogs.
#pragma once

#include "companion/dialogs/DialogForm.h"
#include "host/ap/HostDialog.h"

class ZelDialogRow {
public:
    // The dialog returns InvalidInput if it is shown with a record of another class.
    template <class Record>
    ZelDialogRow(const wchar_t* name, ZelDialogFields fields, Volo::ErrorStatus (*show)(Record&, ZelDialogForm&))
        : ZelDialogRow(name, std::move(fields), Show([show](XoApHostDialogParams* given, ZelDialogForm& form) {
                           auto* const record = xoCast<Record>(given);
                           return record ? show(*record, form) : Volo::ErrorStatus::InvalidInput;
                       })) {}
    // For a dialog that is shown without a record.
    ZelDialogRow(const wchar_t* name, ZelDialogFields fields, Volo::ErrorStatus (*show)(ZelDialogForm&));
    // For a service that asks the user nothing.
    template <class Record>
    ZelDialogRow(const wchar_t* name, Volo::ErrorStatus (*serve)(Record&))
        : ZelDialogRow(name, {}, Show([serve](XoApHostDialogParams* given, ZelDialogForm&) {
                           auto* const record = xoCast<Record>(given);
                           return record ? serve(*record) : Volo::ErrorStatus::InvalidInput;
                       })) {}
    ~ZelDialogRow();
    ZelDialogRow(const ZelDialogRow&) = delete;
    ZelDialogRow& operator=(const ZelDialogRow&) = delete;

    // Makes all rows available as host dialogs, and withdraws them.
    static void registerAll();
    static void unregisterAll();
    static std::vector<std::wstring> describeAll();  // A line for each dialog that has fields, sorted by name.

private:
    using Show = std::function<Volo::ErrorStatus(XoApHostDialogParams*, ZelDialogForm&)>;
    ZelDialogRow(const wchar_t* name, ZelDialogFields fields, Show show);

    const wchar_t* m_name;
    ZelDialogFields m_fields;
    Show m_show;
};
