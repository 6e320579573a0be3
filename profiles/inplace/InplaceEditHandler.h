// Starts or ends one in-place edit. Nothing of a running edit is kept in the handler, so each step uses a new one:
//
//   ZelUiInplaceEditorCommandHandler start(maskId, State::Start);
//   start.editData = std::make_unique<ZelDbMaskProfileEditor>();
//   start.execute();
//   ...
//   ZelUiInplaceEditorCommandHandler(maskId, State::Commit).execute();
//
// The command group that serves the editor's class does the second part when it is offered a ZelInplaceOperation.
// All steps return false if they fail.
#pragma once

#include <memory>

#include "base/inplace/InplaceEditor.h"

class CMenu;

class ZelUiInplaceEditorCommandHandler {
public:
    enum class State : int32_t { None = -1, Start = 0, Save = 1, Discard = 2, Commit = 3 };

    explicit ZelUiInplaceEditorCommandHandler(XoDbObjectId parent = {}, State initialState = State::None)
        : parentId(parent), state(initialState) {}
    virtual ~ZelUiInplaceEditorCommandHandler() = default;

    // Runs the step of `state`. With `endAfterSave`, Save and every other value commit; without it Save applies and
    // the others do nothing.
    bool execute();

    // Refuses while the drawing has another in-place edit or a long transaction.
    virtual bool attachEditData();
    // If the check-out fails the edit stays, and a discard removes it.
    virtual bool startEdit();
    virtual bool discardEdit();
    // If the editor cannot write its components back, this reports why and the edit goes on.
    virtual bool commitEdit();
    virtual bool applyEdit();  // without ending the edit

    // --- Hooks. Those named "before" can refuse the step; the return value of the others is that of the step. ---
    virtual bool onBeforeAttach() { return true; }
    virtual bool onBeforeStart() { return true; }
    virtual bool onBeforeEnd() { return true; }  // of a discard; also called when the editor cannot start
    virtual bool onAfterEnd() { return true; }   // of a discard; also called when startEdit has failed
    virtual bool onBeforeCommit() { return true; }
    virtual bool onAfterCommit() { return true; }
    virtual bool onBeforeFinish() { return true; }  // of a commit or an apply

    // For a menu item that starts an edit: removes it unless it is wanted, and greys it if no edit can start now.
    static void updateContextMenuItem(CMenu* menu, XoDbObjectId parent, bool isWanted, int32_t item);

    XoDbObjectId parentId;
    State state;
    std::unique_ptr<XoDbObject> commitData;        // passed to the editor's commit and apply
    std::unique_ptr<ZelDbInplaceEditor> editData;  // null once the drawing has taken it
    XoDbObjectId editorId;                         // set by every step
    bool endAfterSave = true;
    int32_t applyIndex = -1;
    int64_t callerWord = 0;  // for the caller's own use
    bool attachEditorMessages = true;
    bool switchUcs = true;  // a start takes the first component's frame as the UCS, and a commit restores the user's
    ZelInplacePickMode pickMode = ZelInplacePickMode::Components;
    bool useLongTransaction = true;  // else the application that listens for the start must show the components

private:
    bool start();
    bool findEditor();
    bool checkOut();
};

// Adds the representations that draw an in-place profile to all display sets of its drawing.
void addInplaceProfileDisplayReps(XoDbObjectId component);
