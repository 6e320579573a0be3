/*
 * Links the host's isolation commands to the state kept by the isolation module. One static
 * reactor per command passes the kept selection on at the start; at the end it recomputes the mode
 * variable and drops the selection. A further reactor on the editor recomputes the variable after
 * events that can change hidden objects without these commands. Attaching registers the addresses
 * of these static objects, so detaching has to happen before the module goes away.
 */
#include "tools/isolation/IsolationReactors.h"

#include <algorithm>
#include <string_view>

#include "host/db/Database.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Editor.h"
#include "host/ed/selection/Selection.h"
#include "tools/isolation/IsolationState.h"
#include "util/ClassAnnouncement.h"
#include "util/documents/LispSymbols.h"

ZEL_CORE_CLASS_BODY(ZelIsolationCommandReactorBase, XoEdCommandReactor, nullptr)
ZEL_CORE_CLASS_BODY(ZelIsolateCommandReactor, ZelIsolationCommandReactorBase, nullptr)
ZEL_CORE_CLASS_BODY(ZelHideCommandReactor, ZelIsolationCommandReactorBase, nullptr)
ZEL_CORE_CLASS_BODY(ZelUnIsolateCommandReactor, ZelIsolationCommandReactorBase, nullptr)

namespace {

// Computes the value afresh from the drawing instead of tracking changes, so a call at any time
// gives the current state.
void updateIsolateMode(XoDbDatabase* db) {
    if (db)
        Zelu::setRxVariable(L"ZELOBJECTISOLATEMODE", hasIsolatedObjects(db), db);  // A host may lack the variable.
}

// The lists of hidden objects are saved and follow undo, but the variable does neither. Other drawings bring hidden
// objects along.
class IsolateModeUpdater : public XoEditorReactor {
public:
    void drawingOpenEnded(const wchar_t*, XoDbDatabase* db) override { updateIsolateMode(db); }
    void commandEnded(const wchar_t* name) override {
        // The comparison is exact, so the names must be written in capitals as listed.
        constexpr std::wstring_view kCommands[] = {L"U", L"UNDO", L"REDO", L"MREDO", L"INSERT", L"XREF"};
        if (std::ranges::find(kCommands, std::wstring_view(name)) != std::end(kCommands))
            updateIsolateMode(xodbWorkingDatabase());
    }
};

IsolateModeUpdater modeUpdater;
ZelIsolateCommandReactor isolateReactor;
ZelHideCommandReactor hideReactor;
ZelUnIsolateCommandReactor unisolateReactor;
ZelIsolationCommandReactorBase* const kReactors[] = {&isolateReactor, &hideReactor, &unisolateReactor};

// Returns null without a command stack or for an unknown command; attachTo() and detachFrom()
// accept that.
XoEdCommand* commandOf(const ZelIsolationCommandReactorBase& reactor) {
    const XoEdCommandStack* const stack = xoedCommandStack();
    return stack ? stack->lookupGlobal(reactor.commandName().c_str()) : nullptr;
}

}  // namespace

void ZelIsolationCommandReactorBase::commandWillStart(XoEdCommand*) {
    // Makes the kept set both the gripped and the pickfirst set. Without a kept set, the current
    // selection is not touched.
    if (XoEdSetName kept; getIsolationSelection(kept))
        xoedSSSetFirst(&kept, &kept);
}

void ZelIsolationCommandReactorBase::commandEnded(XoEdCommand*) {
    updateIsolateMode(xodbWorkingDatabase());
    // Frees the set, so that the next command does not work on it again.
    setIsolationSelection({});
}

bool ZelIsolationCommandReactorBase::serves(const XoEdCommand* command) const {
    // Ignores case, so "IsolateObjects" also matches a command registered as "ISOLATEOBJECTS".
    return command && commandName().equalsNoCase(command->globalName());
}

void ZelIsolationCommandReactorBase::attachTo(XoEdCommand* command) {
    if (serves(command))
        command->addReactor(this);
}

void ZelIsolationCommandReactorBase::detachFrom(XoEdCommand* command) {
    if (serves(command))
        command->removeReactor(this);
}

void attachIsolationCommandReactors() {
    for (ZelIsolationCommandReactorBase* const reactor : kReactors)
        reactor->attachTo(commandOf(*reactor));
    if (XoEditor* const editor = xoedEditor())
        editor->addReactor(&modeUpdater);
}

void detachIsolationCommandReactors() {
    // Looks the commands up again instead of keeping pointers to them, so a command removed in the
    // meantime is skipped.
    for (ZelIsolationCommandReactorBase* const reactor : kReactors)
        reactor->detachFrom(commandOf(*reactor));
    if (XoEditor* const editor = xoedEditor())
        editor->removeReactor(&modeUpdater);
}
