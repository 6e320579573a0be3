#include "companion/dialogs/DialogRow.h"

namespace {

std::vector<const ZelDialogRow*>& rows() {
    static std::vector<const ZelDialogRow*> all;
    return all;
}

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
