// The fields of one dialog while it is shown. They are filled by a script's "%answer", by the person at the terminal,
// or else keep their defaults.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "companion/dialogs/TypedValues.h"
#include "host/ed/input/GetInput.h"
#include "host/rx/ErrorStatus.h"
#include "system/ui/UiScript.h"

// Each field is {name, default, hint}; the last two may be left out. Names are compared without case.
using ZelDialogFields = std::vector<XoUiField>;

// A field of this name lets the dialog take any NAME=VALUE besides its own fields.
inline constexpr const wchar_t* kZelOtherFields = L"*";

class ZelDialogForm {
public:
    // Calls `show` with a new form. If `show` ends through refuse(), prints the reason and returns InvalidInput. But if
    // the refused value was typed at the terminal, asks for it again and calls `show` again with all answers.
    static Volo::ErrorStatus run(const wchar_t* dialog, const ZelDialogFields& fields,
                                 const std::function<Volo::ErrorStatus(ZelDialogForm&)>& show);

    // --- Before asking ---
    void setDefault(std::wstring_view field, const std::wstring& value);  // For defaults that depend on the record.
    void addText(const std::wstring& text);  // A line that the dialog shows, such as a prompt or the choices.

    // Returns false if the dialog is cancelled. A script that names an unknown field fails.
    bool ask();

    // --- After asking: a value that is malformed refuses the dialog ---
    bool has(std::wstring_view field) const;  // True if it was filled in rather than left alone.
    std::wstring text(std::wstring_view field) const;
    // The options are those of XoInit that a prompt for the value would have, such as NoZero.
    double real(std::wstring_view field, int options = 0) const;
    int32_t integer(std::wstring_view field, int options = 0) const;
    double angle(std::wstring_view field) const;                    // In radians.
    bool flag(std::wstring_view field) const;                       // Yes or no, on or off, 1 or 0.
    XoGePoint3d point(std::wstring_view field) const;               // Typed in the UCS, and returned in the world.
    std::vector<std::wstring> list(std::wstring_view field) const;  // Items separated by commas.
    // Returns the index of the value among `choices`.
    size_t choice(std::wstring_view field, std::initializer_list<std::wstring_view> choices) const;
    // Calls with each NAME and VALUE that was given through kZelOtherFields.
    void forOtherFields(const std::function<void(const std::wstring&, const std::wstring&)>& call) const;

    // These leave the dialog's function by an exception that run() catches; require() only if the status is not Ok.
    // What is refused is the value that was read last.
    [[noreturn]] void refuse(const std::wstring& reason) const;
    [[noreturn]] void refuseValue(std::wstring_view field, std::wstring_view reason) const;
    void require(Volo::ErrorStatus status) const;
    void require(Volo::ErrorStatus status, std::wstring_view field) const;  // for the status of setting its value

private:
    ZelDialogForm(const wchar_t* dialog, const ZelDialogFields& fields);
    const XoUiField* findField(std::wstring_view name) const;
    template <class Value>
    Value accept(std::wstring_view field, const std::optional<Value>& value, XoPropertyKind kind) const;

    XoUiQuestion m_question;
    XoUiAnswer m_answer;     // Before asking, what the user has typed before a refusal.
    std::wstring m_refused;  // The field to ask for again.
    mutable std::wstring m_lastRead;
};
