/*
 * Keeps the table of dialogs and connects it to the host and to scripts. Each row enters its own
 * address in a shared list when it is constructed and takes it out when destroyed. registerAll()
 * gives the host a function for each row then in the list, which runs the row's function through
 * ZelDialogForm::run(), so the static rows must exist before it is called. The same list feeds the
 * script subject "dialogs".
 */
#include "companion/dialogs/DialogRow.h"

#include "host/ed/script/ScriptEntries.h"

namespace {

std::vector<const ZelDialogRow*>& rows() {
    // A static inside the function is made on first use, so it is ready for the first row whatever
    // order the files' static objects are made in, and it outlives the rows, whose destructors use
    // it.
    static std::vector<const ZelDialogRow*> all;
    return all;
}

void listDialogs(const XoScriptArguments&, XoScriptLines& lines) {
    const std::vector<std::wstring> described = ZelDialogRow::describeAll();
    lines.insert(lines.end(), described.begin(), described.end());
}
const XoScriptSubject kDialogs(L"dialogs", L"The dialogs that %answer can fill, with their fields and defaults.",
                               &listDialogs);

}  // namespace

ZelDialogRow::ZelDialogRow(const wchar_t* name, ZelDialogFields fields, Show show)
    : m_name(name), m_fields(std::move(fields)), m_show(std::move(show)) {
    rows().push_back(this);
}

ZelDialogRow::ZelDialogRow(const wchar_t* name, ZelDialogFields fields, Volo::ErrorStatus (*show)(ZelDialogForm&))
    : ZelDialogRow(name, std::move(fields),
                   Show([show](XoApHostDialogParams*, ZelDialogForm& form) { return show(form); })) {}

ZelDialogRow::~ZelDialogRow() {
    std::erase(rows(), this);
}

void ZelDialogRow::registerAll() {
    for (const ZelDialogRow* row : rows())
        XoApHostDialogService::instance().add(row->m_name, [row](XoApHostDialogParams* record) {
            return ZelDialogForm::run(row->m_name, row->m_fields,
                                      [&](ZelDialogForm& form) { return row->m_show(record, form); });
        });
}

void ZelDialogRow::unregisterAll() {
    for (const ZelDialogRow* row : rows())
        XoApHostDialogService::instance().remove(row->m_name);
}

std::vector<std::wstring> ZelDialogRow::describeAll() {
    std::vector<std::wstring> lines;
    for (const ZelDialogRow* row : rows()) {
        std::wstring fields;
        for (const XoUiField& field : row->m_fields)
            fields += field.name != kZelOtherFields ? L" " + field.name + L"=" + field.defaultValue
                      : field.hint.empty()          ? L" NAME=VALUE..."
                                                    : L" " + field.hint + L"...";
        if (!fields.empty())
            lines.push_back(row->m_name + (L":" + fields));
    }
    std::sort(lines.begin(), lines.end());
    return lines;
}
