// The open documents: which is the user's, which is the one that code works on, who may change what.
//
// Three things that differ: the *active* document (the user's window), the *current* one (code's) and the *working
// database*. Activating sets all three, setCurDocument the last two, setWorkingDatabase of the host services the last.
#pragma once

#include <functional>

#include "host/ap/Document.h"
#include "host/rx/Class.h"
#include "host/rx/ReactorList.h"

class XoApDocManagerReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoApDocManagerReactor)
public:
    virtual void documentCreateStarted(XoApDocument*) {}
    virtual void documentCreated(XoApDocument*) {}
    virtual void documentToBeDestroyed(XoApDocument*) {}
    virtual void documentDestroyed(const wchar_t* /*fileName*/) {}
    virtual void documentCreateCancelled(XoApDocument*) {}
    virtual void lockModeWillChange(XoApDocument*, int /*previousOwnMode*/, int /*ownMode*/, int /*mode*/,
                                    const wchar_t* /*globalName*/) {}
    virtual void lockModeChangeVetoed(XoApDocument*, const wchar_t* /*globalName*/) {}
    // The one notice that can be vetoed: the lock is then given back, and a command does not start.
    virtual void lockModeChanged(XoApDocument*, int /*previousOwnMode*/, int /*ownMode*/, int /*mode*/,
                                 const wchar_t* /*globalName*/) {}
    virtual void documentBecameCurrent(XoApDocument*) {}
    virtual void documentToBeActivated(XoApDocument*) {}
    virtual void documentToBeDeactivated(XoApDocument*) {}
    virtual void activationModified() {}
    virtual void documentActivated(XoApDocument*) {}
};

struct XoApOpenRequest {
    bool readOnly = false;
    bool recover = false;  // a damaged drawing: read what can be read
};

class XoApDocManager {
public:
    XoApDocManager();
    XoApDocManager(const XoApDocManager&) = delete;
    XoApDocManager& operator=(const XoApDocManager&) = delete;
    ~XoApDocManager();

    // For a loaded external reference the host drawing's document; null without one.
    XoApDocument* document(XoDbDatabase* database) const;
    // Only a document whose own drawing it is. For locking, switching to and naming the file of a drawing: with the
    // other look-up a reference would be written over its host.
    XoApDocument* ownDocument(XoDbDatabase* database) const;
    XoApDocument* curDocument() const { return m_current; }
    XoApDocument* activeDocument() const { return m_active; }
    std::vector<XoApDocument*> documents() const;  // in order of opening
    bool isOpen(const XoApDocument* document) const;

    // With a lock mode other than XoApLock::None it also locks. NullPointer for a document that was closed.
    Volo::ErrorStatus setCurDocument(XoApDocument* document, int lockMode = XoApLock::None, bool activate = false);
    Volo::ErrorStatus activateDocument(XoApDocument* document);
    // Counted; while it is off, activateDocument answers NotUsableHere. Always Ok.
    Volo::ErrorStatus setActivationEnabled(bool enabled);

    // Locks nest. Without names it is never vetoed; with names a veto gives the lock back and answers LockVetoed.
    Volo::ErrorStatus lockDocument(XoApDocument* document, int mode = XoApLock::Write,
                                   const wchar_t* globalName = nullptr, const wchar_t* localName = nullptr,
                                   bool prompt = true);
    Volo::ErrorStatus unlockDocument(XoApDocument* document);

    // Queues text as if typed in that document: the answer of a question that waits there, else commands for when the
    // document is current and idle. Character 3 is Esc.
    Volo::ErrorStatus executeString(XoApDocument* document, const wchar_t* text, bool activate = true,
                                    bool wrapUp = false, bool echo = true);
    bool inputPending(XoApDocument* document) const;
    // The question or drag that waits in the document starts over; without one nothing happens.
    void modelessInterrupt(XoApDocument* document);
    bool isSettled() const { return m_unsettled == 0; }  // false while a drawing is being opened or closed

    Volo::ErrorStatus newDocument(bool metric = false, XoApDocument** made = nullptr);
    // The file name is kept as it is given. While the document lives nobody else can write to the file: FileHeld when
    // another one holds it already. A file that may not be written is opened read-only.
    Volo::ErrorStatus openDocument(const wchar_t* path, const XoApOpenRequest& request = {},
                                   XoApDocument** made = nullptr);
    // Returns EmptyPath while the document has no file yet, and FileReadOnly if it was opened read-only.
    Volo::ErrorStatus saveDocument(XoApDocument* document);
    // The document takes the new name, unless that is a ".dxf", which only receives a copy. Saving to a ".dxf" prints
    // what is given up, and leaves the document modified unless it is its own file and holds everything.
    Volo::ErrorStatus saveDocumentAs(XoApDocument* document, const wchar_t* path);
    int failedSaves() const { return m_failedSaves; }  // In this session.
    // The document stays when it cannot be saved, or while something runs in it (NotUsableHere).
    Volo::ErrorStatus closeDocument(XoApDocument* document, bool saveIt = false);

    bool isApplicationContext() const { return m_applicationContext > 0; }
    void executeInApplicationContext(void (*function)(void*), void* data);  // at once
    void postToApplicationContext(std::function<void()> function);          // when the command line is idle
    void suppressRecentFiles(bool on) { m_areRecentFilesSuppressed = on; }
    const std::vector<std::wstring>& recentFiles() const { return m_recentFiles; }

    void addReactor(XoApDocManagerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoApDocManagerReactor* reactor) { m_reactors.remove(reactor); }

private:
    XoApDocument& makeDocument(XoDbDatabase* database, std::wstring fileName, bool isNamed, bool isReadOnly);
    void activate(XoApDocument* document);
    void makeCurrent(XoApDocument* document);
    bool changeLock(XoApDocument& document, int previousMode, const std::wstring& globalName);
    Volo::ErrorStatus saveDrawingFile(XoApDocument& document, const wchar_t* path);
    Volo::ErrorStatus saveExchangeFile(XoApDocument& document, const wchar_t* path, bool isOwnFile);
    Volo::ErrorStatus countIfFailed(Volo::ErrorStatus status);
    Volo::ErrorStatus hold(XoApDocument& document);  // its file, against other writers
    void release(XoApDocument& document);

    std::vector<std::unique_ptr<XoApDocument>> m_documents;
    XoApDocument *m_current = nullptr, *m_active = nullptr;
    int m_activationBlocks = 0, m_unsettled = 0, m_applicationContext = 0, m_newDrawings = 0, m_failedSaves = 0;
    bool m_areRecentFilesSuppressed = false;
    std::vector<std::wstring> m_recentFiles;
    XoReactorList<XoApDocManagerReactor> m_reactors;
};

XoApDocManager* xoapDocManager();     // null while no session runs
XoApDocument* xoapCurrentDocument();  // null without a session or an open drawing

bool xoediSetCurDocUndoEnable(bool on);  // undo recording of the current document; answers the former state
bool xoedFiberWorld();                   // false: commands are plain nested calls
