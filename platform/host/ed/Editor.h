// The editor object that reactors are added to. It stands in the system registry as "XoEditor" and as "XoRxEvent".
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

// Every notice of the editor goes through here: into the event log first, then to the reactors in order of adding.
class XoEditor : public XoRxEvent, public XoDbEventSink {
    XO_CLASS(XoEditor)
public:
    // Writes `line` to the log and calls every editor reactor. True when one vetoed.
    template <class Call>
    bool notify(const std::wstring& line, Call call) {
        log(line);
        return tell(call);
    }
    template <class Call>
    bool tell(Call call) {
        return m_reactors.notifyVetoable([&](XoRxEventReactor& reactor) {
            if (auto* editorReactor = dynamic_cast<XoEditorReactor*>(&reactor))
                call(*editorReactor);
        });
    }

    // What the drawing database tells.
    void databaseConstructed(XoDbDatabase*) override;
    void databaseToBeDestroyed(XoDbDatabase*) override;
    bool saveBegins(XoDbDatabase*, const wchar_t* file) override;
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
    void variableWillChange(XoDbDatabase*, const wchar_t* name) override;
    void variableChanged(XoDbDatabase*, const wchar_t* name, bool success) override;
    void viewChanged(XoDbDatabase*) override;

    // The selection sets' part: tells that the pickfirst set changed.
    void pickfirstModified();

private:
    static void log(const std::wstring& line);
};

XoEditor* xoedEditor();  // null when it was taken out of the system registry
