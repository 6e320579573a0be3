// The object to which editor reactors are added. It is in the system registry as "XoEditor" and as "XoRxEvent".
#pragma once

#include "host/ed/EditorReactors.h"

class XoRxEvent : public XoRxObject {
    XO_CLASS(XoRxEvent)
public:
    void addReactor(XoRxEventReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoRxEventReactor* reactor) { m_reactors.remove(reactor); }

protected:
    XoReactorList<XoRxEventReactor> m_reactors;
};

// Sends all notifications of the editor: first to the event log, then to the reactors in the order they were added.
class XoEditor : public XoRxEvent, public XoDbEventSink {
    XO_CLASS(XoEditor)
public:
    // Writes `line` to the log and calls every editor reactor. Returns true if one of them vetoed.
    template <class Call>
    bool notify(const std::wstring& line, Call call) {
        log(line);
        return notifyReactors(call);
    }
    template <class Call>
    bool notifyReactors(Call call) {
        return m_reactors.notifyVetoable([&](XoRxEventReactor& reactor) {
            if (auto* editorReactor = dynamic_cast<XoEditorReactor*>(&reactor))
                call(*editorReactor);
        });
    }

    // --- Notifications from the drawing database ---
    void databaseConstructed(XoDbDatabase*) override;
    void databaseToBeDestroyed(XoDbDatabase*) override;
    bool saveBegins(XoDbDatabase*, const wchar_t* file) override;
    void drawingRead(XoDbDatabase*) override;
    void dxfInCompleted(XoDbDatabase*) override;
    void deepCloneEnded(XoDbIdMapping&) override;
    void xrefAttachBegins(XoDbDatabase* destination, const wchar_t* file, XoDbDatabase* source) override;
    void xrefOtherAttach(XoDbDatabase* destination, XoDbDatabase* source) override;
    void xrefAttachAborted(XoDbDatabase* source) override;
    void xrefAttachEnded(XoDbDatabase* destination) override;
    void xrefSubcommand(XoDbXrefOperation, XoDbDatabase* host, XoDbXrefActivity, XoDbObjectId item,
                        const wchar_t* path) override;
    void xrefFileLockBegins() override;
    void layoutToBeSwitched(const wchar_t* oldName, const wchar_t* newName) override;
    void layoutSwitched(const wchar_t* newName) override;
    void spaceSwitched(XoDbDatabase*) override;
    void variableWillChange(XoDbDatabase*, const wchar_t* name) override;
    void variableChanged(XoDbDatabase*, const wchar_t* name, bool success) override;
    void viewChanged(XoDbDatabase*) override;

    // Called by the selection sets after a change of the pickfirst set.
    void pickfirstModified();

private:
    static void log(const std::wstring& line);
};

XoEditor* xoedEditor();  // Returns null if it has been removed from the system registry.
