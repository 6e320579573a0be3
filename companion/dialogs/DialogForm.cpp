#include "companion/dialogs/DialogForm.h"

#include "host/ed/Ucs.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/UnitText.h"
#include "system/process/Output.h"
#include "system/ui/TaskDialog.h"

using Volo::ErrorStatus;

namespace {

struct Refusal {
    std::wstring reason;
};

}  // namespace

ZelDialogForm::ZelDialogForm(const wchar_t* dialog, const ZelDialogFields& fields) {
    m_question.kind = dialog;
    m_question.defaultButton = static_cast<int32_t>(WqButton::Ok);
    m_question.fields = fields;
    m_question.takesOtherFields =
        std::erase_if(m_question.fields, [](const XoUiField& field) { return field.name == kZelOtherFields; }) > 0;
}

ErrorStatus ZelDialogForm::run(const wchar_t* dialog, const ZelDialogFields& fields,
                               const std::function<ErrorStatus(ZelDialogForm&)>& show) {
    ZelDialogForm form(dialog, fields);
    try {
        return show(form);
    } catch (const Refusal& refusal) {
        xoutPrint(L"\n" + refusal.reason);
        return ErrorStatus::InvalidInput;
    }
}

const XoUiField* ZelDialogForm::findField(std::wstring_view name) const {
    for (const XoUiField& field : m_question.fields)
        if (xoEqualNoCase(field.name, name))
            return &field;
    return nullptr;
}

void ZelDialogForm::setDefault(std::wstring_view name, const std::wstring& value) {
    for (XoUiField& field : m_question.fields)
        if (xoEqualNoCase(field.name, name))
            field.defaultValue = value;
}

void ZelDialogForm::addText(const std::wstring& text) {
    m_question.texts.push_back(text);
}

bool ZelDialogForm::ask() {
    m_answer = XoUiScript::instance().ask(m_question);
    if (!m_question.takesOtherFields)
        for (const auto& [name, value] : otherFields())
            XoEdInputQueue::instance().reportMisuse(xoFormat(L"%s has no field %s", m_question.kind, name));
    return m_answer.button != static_cast<int32_t>(WqButton::Cancel);
}

bool ZelDialogForm::has(std::wstring_view field) const {
    return m_answer.fields.contains(field);
}

std::wstring ZelDialogForm::text(std::wstring_view name) const {
    const XoUiField* const field = findField(name);
    return field && !has(name) ? field->defaultValue : m_answer.field(name);
}

double ZelDialogForm::real(std::wstring_view field) const {
    double value = 0;
    if (!xodbDisToF(text(field), -1, value))
        refuseValue(field);
    return value;
}

int32_t ZelDialogForm::integer(std::wstring_view field) const {
    const double value = real(field);
    if (value != std::round(value) || std::abs(value) > std::numeric_limits<int32_t>::max())
        refuseValue(field);
    return static_cast<int32_t>(value);
}

bool ZelDialogForm::flag(std::wstring_view field) const {
    return choice(field, {L"no", L"yes", L"n", L"y", L"off", L"on", L"0", L"1", L"false", L"true"}) % 2 == 1;
}

XoGePoint3d ZelDialogForm::point(std::wstring_view field) const {
    XoGePoint3d value;
    bool hasZ = false;
    if (!xoedReadPoint(text(field), value, hasZ))
        refuseValue(field);
    return hasZ ? value : xoedUcsToWorld(value);
}

std::vector<std::wstring> ZelDialogForm::list(std::wstring_view field) const {
    const std::wstring all = text(field);
    std::vector<std::wstring> items;
    for (size_t start = 0; start < all.size();) {
        const size_t end = std::min(all.find(L',', start), all.size());
        if (std::wstring item = xoTrimmed(all.substr(start, end - start)); !item.empty())
            items.push_back(std::move(item));
        start = end + 1;
    }
    return items;
}

size_t ZelDialogForm::choice(std::wstring_view field, std::initializer_list<std::wstring_view> choices) const {
    const std::wstring value = text(field);
    const auto found = std::find_if(choices.begin(), choices.end(),
                                    [&](std::wstring_view candidate) { return xoEqualNoCase(candidate, value); });
    if (found == choices.end())
        refuseValue(field);
    return static_cast<size_t>(found - choices.begin());
}

std::vector<std::pair<std::wstring, std::wstring>> ZelDialogForm::otherFields() const {
    std::vector<std::pair<std::wstring, std::wstring>> others;
    for (const auto& [name, value] : m_answer.fields)
        if (!findField(name))
            others.emplace_back(name, value);
    return others;
}

void ZelDialogForm::refuse(const std::wstring& reason) const {
    throw Refusal{reason};
}

void ZelDialogForm::require(ErrorStatus status) const {
    if (status != ErrorStatus::Ok)
        refuse(voloErrorStatusText(status));
}

void ZelDialogForm::refuseValue(std::wstring_view field) const {
    refuse(xoFormat(L"\"%s\" is not a valid value for %s.", text(field), field));
}
