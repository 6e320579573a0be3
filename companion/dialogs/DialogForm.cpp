/*
 * Carries one dialog from question to typed values. run() builds a form for each round and hands
 * it to the dialog's function, which may adjust defaults and texts, then calls ask(), then reads
 * fields. The readers fetch text through text() and parse it through ZelTyped; a bad value ends in
 * refuse(), which throws back to run(). There m_lastRead tells which field was at fault, and the
 * answers given so far are carried into the next form so that just that field is asked again.
 */
#include "companion/dialogs/DialogForm.h"

#include "host/ed/input/InputQueue.h"
#include "host/ed/input/InputText.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/text/Format.h"
#include "system/ui/TaskDialog.h"

using Volo::ErrorStatus;

namespace {

// Thrown by refuse() and caught in run(); it unwinds the dialog's function, so whatever that
// function holds must clean up in destructors.
struct Refusal {
    std::wstring reason;
};

}  // namespace

ZelDialogForm::ZelDialogForm(const wchar_t* dialog, const ZelDialogFields& fields) {
    m_question.kind = dialog;
    m_question.defaultButton = static_cast<int32_t>(WqButton::Ok);
    m_question.fields = fields;
    // The "*" entry is a marker, not a field to fill in, so it is taken out of the list. Its hint,
    // or NAME=VALUE if that is empty, goes into otherFields, which must not be empty here because
    // ask() takes an empty one to mean that unknown names are errors.
    std::erase_if(m_question.fields, [this](const XoUiField& field) {
        if (field.name != kZelOtherFields)
            return false;
        m_question.otherFields = field.hint.empty() ? L"NAME=VALUE" : field.hint;
        return true;
    });
}

ErrorStatus ZelDialogForm::run(const wchar_t* dialog, const ZelDialogFields& fields,
                               const std::function<ErrorStatus(ZelDialogForm&)>& show) {
    // These two outlive the form of each round. If name=A and scale=x were typed and "scale" is
    // refused, the next form starts with both answers and m_refused set to "scale"; ask() then
    // keeps name=A and asks for the scale.
    XoUiValues typed;
    std::wstring refused;
    for (;;) {
        ZelDialogForm form(dialog, fields);
        form.m_answer.fields = typed;
        form.m_refused = refused;
        try {
            // `show` starts from the beginning in each round, and nothing here undoes what it did
            // before refusing. It must take back its own partial changes, as zelChangeWhole does.
            return show(form);
        } catch (const Refusal& refusal) {
            // Asking again needs a person who typed the answer and a field that was read.
            // Otherwise the refusal is final and is reported as a failure.
            if (!form.m_answer.isTyped || form.m_lastRead.empty()) {
                xoutReportFailure(L"\n" + refusal.reason);
                return ErrorStatus::InvalidInput;
            }
            xoutPrint(L"\n" + refusal.reason);
            refused = form.m_lastRead;
            typed = form.m_answer.fields;
        }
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
    XoUiQuestion question = m_question;
    // A repeated round shows just the refused field, without the texts. If the refused name is
    // none of the dialog's own fields, no field is left, and otherFields stays so that the
    // NAME=VALUE pair can be typed again.
    if (!m_refused.empty()) {
        question.texts.clear();
        std::erase_if(question.fields,
                      [this](const XoUiField& field) { return !xoEqualNoCase(field.name, m_refused); });
        if (!question.fields.empty())
            question.otherFields.clear();
    }
    // Earlier answers are kept except the refused one. If the user now leaves that field alone,
    // has() is false and text() gives the default instead of the refused text.
    XoUiValues values;
    for (const auto& [name, text] : m_answer.fields)
        if (!xoEqualNoCase(name, m_refused))
            values[name] = text;
    m_answer = XoUiScript::instance().ask(question);
    // New answers are merged last, so they win over earlier ones of the same name.
    for (const auto& [name, text] : m_answer.fields)
        values[name] = text;
    m_answer.fields = std::move(values);
    // This tests m_question, not the local copy, whose otherFields may have been cleared above for
    // a repeated round.
    if (m_question.otherFields.empty())
        forOtherFields([this](const std::wstring& name, const std::wstring&) {
            XoEdInputQueue::instance().reportMisuse(xoFormat(L"%s has no field %s", m_question.kind, name));
        });
    return m_answer.button != static_cast<int32_t>(WqButton::Cancel);
}

bool ZelDialogForm::has(std::wstring_view field) const {
    return m_answer.fields.contains(field);
}

std::wstring ZelDialogForm::text(std::wstring_view name) const {
    // Noted before anything is parsed, so a refusal that follows points to this field. The typed
    // readers all come through here, which is why m_lastRead is mutable.
    m_lastRead = name;
    const XoUiField* const field = findField(name);
    // The default stands in for a field that was not answered; a field answered with empty text
    // does not get it.
    return field && !has(name) ? field->defaultValue : m_answer.field(name);
}

double ZelDialogForm::real(std::wstring_view field, int options) const {
    const double value = accept(field, ZelTyped::number(text(field)), XoPropertyKind::Number);
    // The options are checked after parsing: with NoZero, "0" is a number and is refused here
    // rather than in accept().
    if (const wchar_t* const reason = xoedWhyForbidden(value, options))
        refuseValue(field, reason);
    return value;
}

double ZelDialogForm::angle(std::wstring_view field) const {
    return accept(field, ZelTyped::angle(text(field)), XoPropertyKind::Angle);
}

int32_t ZelDialogForm::integer(std::wstring_view field, int options) const {
    const int32_t value = accept(field, ZelTyped::integer(text(field)), XoPropertyKind::Count);
    if (const wchar_t* const reason = xoedWhyForbidden(value, options))
        refuseValue(field, reason);
    return value;
}

bool ZelDialogForm::flag(std::wstring_view field) const {
    return accept(field, ZelTyped::flag(text(field)), XoPropertyKind::Flag);
}

XoGePoint3d ZelDialogForm::point(std::wstring_view field) const {
    return accept(field, ZelTyped::point(text(field)), XoPropertyKind::Point);
}

std::vector<std::wstring> ZelDialogForm::list(std::wstring_view field) const {
    const std::wstring all = text(field);
    std::vector<std::wstring> items;
    // For "a, ,b" the pieces are "a", a blank that is dropped, and "b". The last piece has no
    // comma, so min() turns npos into the size 5, and start becomes 6, which ends the loop.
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
    if (found != choices.end())
        return static_cast<size_t>(found - choices.begin());
    // refuseValue() does not return, so no value is needed after it.
    refuseValue(field, ZelTyped::complaint(std::vector<std::wstring>(choices.begin(), choices.end())));
}

void ZelDialogForm::forOtherFields(const std::function<void(const std::wstring&, const std::wstring&)>& call) const {
    for (const auto& [name, value] : m_answer.fields)
        if (!findField(name)) {
            // Set before the call, so that a refuse() inside the callback makes run() ask for this
            // property again.
            m_lastRead = name;
            call(name, value);
        }
}

void ZelDialogForm::refuse(const std::wstring& reason) const {
    throw Refusal{reason};
}

void ZelDialogForm::require(ErrorStatus status) const {
    if (status != ErrorStatus::Ok)
        refuse(voloErrorStatusText(status));
}

void ZelDialogForm::require(ErrorStatus status, std::wstring_view field) const {
    if (status != ErrorStatus::Ok)
        refuseValue(field, ZelTyped::reasonFor(status));
}

void ZelDialogForm::refuseValue(std::wstring_view field, std::wstring_view reason) const {
    // text() also makes `field` the last one read, so the next round asks for the field named here
    // even if another was read after it.
    refuse(ZelTyped::refusal(field, text(field), reason));
}

template <class Value>
Value ZelDialogForm::accept(std::wstring_view field, const std::optional<Value>& value, XoPropertyKind kind) const {
    if (!value)
        refuseValue(field, ZelTyped::complaint(kind));
    return *value;
}
