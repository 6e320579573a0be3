// Reactors on the host's three isolation commands. They hand the kept selection to the command when it starts, and set
// "ZELOBJECTISOLATEMODE" when it ends. While they are attached, the variable is also updated after undo, redo, open,
// INSERT and XREF.
#pragma once

#include "host/ed/EditorReactors.h"
#include "system/text/Text.h"

class ZelIsolationCommandReactorBase : public XoEdCommandReactor {
    XO_CLASS(ZelIsolationCommandReactorBase)

public:
    void commandWillStart(XoEdCommand* command) override;
    void commandEnded(XoEdCommand* command) override;

    virtual ZelRmCString commandName() const = 0;
    // Both do nothing for null, and for a command of another name.
    virtual void attachTo(XoEdCommand* command);
    virtual void detachFrom(XoEdCommand* command);

private:
    bool serves(const XoEdCommand* command) const;
};

class ZelIsolateCommandReactor : public ZelIsolationCommandReactorBase {
    XO_CLASS(ZelIsolateCommandReactor)

public:
    ZelRmCString commandName() const override { return L"IsolateObjects"; }
};

class ZelHideCommandReactor : public ZelIsolationCommandReactorBase {
    XO_CLASS(ZelHideCommandReactor)

public:
    ZelRmCString commandName() const override { return L"HideObjects"; }
};

class ZelUnIsolateCommandReactor : public ZelIsolationCommandReactorBase {
    XO_CLASS(ZelUnIsolateCommandReactor)

public:
    ZelRmCString commandName() const override { return L"UnIsolateObjects"; }
};

// Another module calls these; the companion does so when it is loaded and unloaded.
void attachIsolationCommandReactors();
void detachIsolationCommandReactors();
