// Opens, saves, closes and locks documents, and switches between them.
//
// Three things can differ: the *active* document, whose window the user sees, the *current* document, on which code
// works, and the *working database*. activateDocument sets all three, setCurDocument the last two, and
// setWorkingDatabase of the host services only the last.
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
    virtual void lockModeWillChange(XoApDocument*, int /*previousOwnMode*/, int /*ownMode*/, int /*mode*/,
                                    const wchar_t* /*globalName*/) {}
    virtual void lockModeChangeVetoed(XoApDocument*, const wchar_t* /*globalName*/) {}
    // The only notification that can be vetoed. The lock is then released, and a command does not start.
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
    bool recover = false;  // expect a damaged drawing
};

class XoApDocManager {
public:
    XoApDocManager();
    XoApDocManager(const XoApDocManager&) = delete;
    XoApDocManager& operator=(const XoApDocManager&) = delete;
    ~XoApDocManager();

    // Returns the document of a drawing; for an external reference, that of the drawing that contains it. Null if none.
    XoApDocument* document(XoDbDatabase* database) const;
    // Returns the document of a drawing, but null for an external reference. Use this to lock, activate or save a
    // drawing; document() could cause a reference to be written over the drawing that contains it.
    XoApDocument* ownDocument(XoDbDatabase* database) const;
    XoApDocument* curDocument() const { return m_current; }
    XoApDocument* activeDocument() const { return m_active; }
    std::vector<XoApDocument*> documents() const;  // in the order of opening
    bool isOpen(const XoApDocument* document) const;

    // Also locks the document unless the mode is XoApLock::None. Returns NullPointer for a document that was closed.
    Volo::ErrorStatus setCurDocument(XoApDocument* document, int lockMode = XoApLock::None, bool activate = false);
    Volo::ErrorStatus activateDocument(XoApDocument* document);
    // Calls can be nested. While activation is disabled, activateDocument returns NotUsableHere for another document.
    Volo::ErrorStatus setActivationEnabled(bool enabled);

    // Locks can be nested. Reactors can veto a lock with a global name; then releases it and returns LockVetoed. Both
    // return NullPointer for a document that was closed.
    Volo::ErrorStatus lockDocument(XoApDocument* document, int mode = XoApLock::Write,
                                   const wchar_t* globalName = nullptr, const wchar_t* localName = nullptr,
                                   bool prompt = true);
    Volo::ErrorStatus unlockDocument(XoApDocument* document);

    // Queues text as if it were typed in that document. It answers a waiting prompt, or else is run as commands when
    // the document is current and idle. Character 3 is Esc.
    Volo::ErrorStatus executeString(XoApDocument* document, const wchar_t* text, bool activate = true,
                                    bool wrapUp = false, bool echo = true);
    bool inputPending(XoApDocument* document) const;
    // Restarts the prompt or drag that is waiting in the document, if there is one.
    void modelessInterrupt(XoApDocument* document);
    bool isSettled() const { return m_unsettled == 0; }  // false while a drawing is being opened or closed

    Volo::ErrorStatus newDocument(bool metric = false, XoApDocument** made = nullptr);
    // The document keeps the file name as given. While it is open, nobody else can write to the file. Returns FileHeld
    // if the file is open elsewhere. A write-protected file is opened read-only, and so is one that can't be read
    // completely, such as a damaged drawing.
    Volo::ErrorStatus openDocument(const wchar_t* path, const XoApOpenRequest& request = {},
                                   XoApDocument** made = nullptr);
    // Returns EmptyPath while the document has no file yet, FileReadOnly if it was opened read-only, and FileChanged if
    // another program has changed the file since it was opened or saved, unless it is replaced even then.
    Volo::ErrorStatus saveDocument(XoApDocument* document, bool evenIfChanged = false);
    // The document gets the new name, except that a ".dxf" file is only a copy. Saving to a ".dxf" file prints what the
    // file can't contain. The document then stays modified, unless this is its own file and nothing was left out.
    // Returns FileHeld for the file of another open document or of a reference that the drawing shows. FileChanged is
    // only returned for the document's own file.
    Volo::ErrorStatus saveDocumentAs(XoApDocument* document, const wchar_t* path, bool evenIfChanged = false);
    // The document stays open if it can't be saved, or if a command is running in it (NotUsableHere).
    Volo::ErrorStatus closeDocument(XoApDocument* document, bool saveIt = false);

    void executeInApplicationContext(void (*function)(void*), void* data);  // calls it immediately
    void postToApplicationContext(std::function<void()> function);          // calls it when the command line is idle
    void suppressRecentFiles(bool on) { m_areRecentFilesSuppressed = on; }
    const std::vector<std::wstring>& recentFiles() const { return m_recentFiles; }

    void addReactor(XoApDocManagerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoApDocManagerReactor* reactor) { m_reactors.remove(reactor); }

private:
    XoApDocument& makeDocument(XoDbDatabase* database, std::wstring fileName, bool isNamed, bool isReadOnly);
    void activate(XoApDocument* document);
    void makeCurrent(XoApDocument* document);
    bool changeLock(XoApDocument& document, int previousMode, const std::wstring& globalName);
    // `held` is the open file at `path` if there is one. The drawing becomes its owner if it takes the new name.
    static Volo::ErrorStatus saveDrawingFile(XoApDocument& document, const wchar_t* path, XoFile& held);
    static Volo::ErrorStatus saveExchangeFile(XoApDocument& document, const wchar_t* path, XoFile& held,
                                              bool isOwnFile);
    static void takeFile(XoApDocument& document, const wchar_t* path, XoFile& held);
    static void unlockFile(XoApDocument& document);

    std::vector<std::unique_ptr<XoApDocument>> m_documents;
    XoApDocument *m_current = nullptr, *m_active = nullptr;
    int m_activationBlocks = 0, m_unsettled = 0, m_newDrawings = 0;
    bool m_areRecentFilesSuppressed = false;
    std::vector<std::wstring> m_recentFiles;
    XoReactorList<XoApDocManagerReactor> m_reactors;
};

XoApDocManager* xoapDocManager();     // null without a session
XoApDocument* xoapCurrentDocument();  // null without a session or an open drawing

bool xoediSetCurDocUndoEnable(bool on);  // for the current document; returns the previous state
bool xoedFiberWorld();                   // always false, since commands have threads and no fibers
