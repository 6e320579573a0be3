/*
 * Answers the host's dialog requests through XoUiScript. The host dialog service finds a function
 * by name in what registerCompanionDialogs added from kDialogs, and passes it a parameter record.
 * The functions that need data from the record cast it to the type they expect, return
 * InvalidInput if it is another type, and write their result back into it. Those that ask for a
 * name return RefusedByUser when the answer cannot be used.
 */
#include "companion/Dialogs.h"

#include "base/data/Dictionaries.h"
#include "system/ui/UiScript.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/dialogs/HostDialogs.h"

using Volo::ErrorStatus;

// A display that only keeps what it is told; the user cancels through XoUiScript's answer with button 2.
class ZelCompanionProgressWindow : public ZelUiProgressWindow {
public:
    void setTitle(const wchar_t* text) override { XoUiScript::instance().note(ZelRmCString(text)); }
    void setMessage(const wchar_t*) override {}
    void setPosition(int, int) override {}
    void setRange(int) override {}
    int cancelRequested() override {
        XoUiQuestion question;
        question.kind = L"ZelUiDlgProgressCancel";
        constexpr int kCancel = 2;
        // Once cancelled, the window stays cancelled. The flag is tested first, so after a cancel
        // no further question is asked; with the operands swapped, every call would ask again.
        m_wasCancelled = m_wasCancelled || XoUiScript::instance().ask(question).button == kCancel;
        return m_wasCancelled;
    }
    void finish(bool) override {}
    // Only reports the flag and asks nothing, unlike cancelRequested.
    bool wasCancelled() override { return m_wasCancelled; }
    void close() override {}
    void begin(int) override {}

private:
    bool m_wasCancelled = false;
};

namespace {

// What the user typed into a dialog; empty when it was cancelled.
ZelRmCString askName(const wchar_t* dialog, const ZelRmCString& prompt) {
    XoUiQuestion question;
    question.kind = dialog;
    question.texts = {prompt};
    return ZelRmCString(XoUiScript::instance().ask(question).field(L"name"));
}

bool isTaken(const ZelRmCStringArray* names, const ZelRmCString& name) {
    // A missing list means that no name is taken. Case is ignored, so an existing "Door" also
    // rules out "DOOR".
    return names && std::any_of(names->begin(), names->end(),
                                [&](const ZelRmCString& taken) { return taken.equalsNoCase(name); });
}

ErrorStatus askNewName(const wchar_t* dialog, const ZelRmCString& prompt, const ZelRmCStringArray* taken,
                       ZelRmCString& out) {
    // Asks once only: a name already taken ends the dialog like a cancel. `out` is written only on
    // success, so the record otherwise keeps its old name.
    const ZelRmCString name = askName(dialog, prompt);
    if (name.isEmpty() || isTaken(taken, name))
        return ErrorStatus::RefusedByUser;
    out = name;
    return ErrorStatus::Ok;
}

ErrorStatus symbolName(XoApHostDialogParams* record) {
    auto* fields = xoCast<ZelUiDlgSymbolNameParams>(record);
    return fields ? askNewName(L"ZelUiDlgSymbolName", fields->prompt, fields->takenNames, fields->newName)
                  : ErrorStatus::InvalidInput;
}

ErrorStatus maskName(XoApHostDialogParams* record) {
    auto* fields = xoCast<ZelUiDlgMaskBlockWSHTParams>(record);
    // The proposed name is passed as the prompt text, so the user sees it, but it is not used as
    // the answer if nothing is typed.
    return fields ? askNewName(L"ZelUiDlgMaskBlockWSHT", fields->proposedName, fields->takenNames, fields->name)
                  : ErrorStatus::InvalidInput;
}

// One of the definitions that exist.
ErrorStatus definition(XoApHostDialogParams* record) {
    auto* fields = xoCast<ZelUiDlgGenericDefIdParams>(record);
    if (!fields || !fields->definitions)
        return ErrorStatus::InvalidInput;
    // The typed name is looked up among the definitions. An unknown name gives a null id and is
    // treated as a refusal, without a second question.
    const XoDbObjectId id = fields->definitions->idOf(askName(L"ZelUiDlgGenericDefId", fields->prompt).c_str());
    if (id.isNull())
        return ErrorStatus::RefusedByUser;
    fields->setSelectedId(id);
    return ErrorStatus::Ok;
}

ErrorStatus massElementClass(XoApHostDialogParams* record) {
    auto* fields = xoCast<ZelDbMassElemParams>(record);
    if (!fields)
        return ErrorStatus::InvalidInput;
    // No question is asked here, as the answer is fixed. The class is found by its name at run
    // time.
    fields->massElementClass = xorxFindClass(L"ZelDbMassElem");
    return ErrorStatus::Ok;
}

// Goes on with the record as it is.
ErrorStatus generateSection(XoApHostDialogParams*) {
    return ErrorStatus::Ok;
}

// Asked a second time with the same record it only shows the window.
ErrorStatus progress(XoApHostDialogParams* record) {
    auto* fields = xoCast<ZelUiDlgProgressCancelParams>(record);
    if (!fields)
        return ErrorStatus::InvalidInput;
    if (!fields->progress) {
        // The record is told that it owns the window, because nothing here keeps a pointer to it
        // or deletes it. A window already in the record is left in place, along with its cancelled
        // state.
        fields->progress = new ZelCompanionProgressWindow;
        fields->ownsProgress = true;
    }
    return ErrorStatus::Ok;
}

// Registering and unregistering both walk this table, so a dialog added here is also removed
// again. The names must be exactly those under which the dialogs are requested.
constexpr struct {
    const wchar_t* name;
    ErrorStatus (*implementation)(XoApHostDialogParams*);
} kDialogs[] = {
    {L"ZelUiDlgSymbolName", &symbolName},           {L"ZelUiDlgMaskBlockWSHT", &maskName},
    {L"ZelUiDlgGenericDefId", &definition},         {L"ZelDbMassElem", &massElementClass},
    {L"ZelUiDlgGenerateSection", &generateSection}, {L"ZelUiDlgProgressCancel", &progress},
};

}  // namespace

void registerCompanionDialogs() {
    for (const auto& dialog : kDialogs)
        XoApHostDialogService::instance().add(dialog.name, dialog.implementation);
}

void unregisterCompanionDialogs() {
    for (const auto& dialog : kDialogs)
        XoApHostDialogService::instance().remove(dialog.name);
}
