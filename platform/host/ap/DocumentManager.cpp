/*
 * Owns the open documents and carries each through its life: created around a database, activated,
 * locked, saved and finally destroyed. Opening and creating both go through makeDocument and then
 * activate, while saving goes through saveDocumentAs, which picks the file handle to write with
 * and hands over to the drawing or exchange variant. The steps share the document list, the active
 * and current pointers and two counters, one for blocked activation and one for unsettled work.
 * Reactors are told before and after most changes, so the order of assignments and notifications
 * is part of the behaviour that they rely on.
 */
#include "host/ap/DocumentManager.h"

#include "host/ap/EventLog.h"
#include "host/ap/HostServices.h"
#include "host/ap/LockFile.h"
#include "host/db/ChangeJournal.h"
#include "host/db/DatabaseParts.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/CommandThreads.h"
#include "host/ed/Editor.h"
#include "host/ed/HostLoop.h"
#include "host/ed/input/InputWait.h"
#include "host/rx/DatabaseFactory.h"
#include "host/rx/DynamicLinker.h"
#include "system/files/FileReplacement.h"
#include "system/files/Path.h"
#include "system/objects/FlagScope.h"
#include "system/process/Faults.h"
#include "system/process/Memory.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoApDocManagerReactor, XoRxObject, nullptr, nullptr)

namespace {

// Set by the constructor and cleared by the destructor, so the free functions below return null
// outside the lifetime of the manager.
XoApDocManager* theManager = nullptr;

constexpr size_t kRecentFiles = 9;
constexpr wchar_t kEscape = 3;  // in text for executeString

std::wstring nameOf(const XoApDocument* document) {
    return document ? XoPath::name(document->fileName()) : L"none";
}

// Ignores case, so "PLAN.DXF" counts as an exchange file too. Any other extension, or none, is
// treated as a drawing.
bool isExchangeFile(std::wstring_view path) {
    return xoEqualNoCase(XoPath::extension(path), L".dxf");
}

// Both paths are resolved through links first, so a link and its target count as one file and
// can't be saved over each other unnoticed.
bool isSameFile(std::wstring_view a, std::wstring_view b) {
    return XoPath::isSame(XoFile::linkTarget(a), XoFile::linkTarget(b));
}

// While a drawing is saved, it may replace the open file `held`, which afterwards holds the new file.
class ReplaceableFileScope {
public:
    // Swaps the handle the database reads from with `held`, and the destructor swaps them back, on
    // an early return as well. If the save has put a new file into the input slot, that swap is
    // what delivers it to `held`, so read `held` only after the scope has ended.
    ReplaceableFileScope(XoDbDatabase& drawing, XoFile& held) : m_used(drawing.parts().inputFile), m_held(held) {
        std::swap(m_used, m_held);
    }
    ReplaceableFileScope(const ReplaceableFileScope&) = delete;
    ReplaceableFileScope& operator=(const ReplaceableFileScope&) = delete;
    ~ReplaceableFileScope() { std::swap(m_used, m_held); }

private:
    // References and not copies: the database and the handle must both outlive the scope.
    XoFile &m_used, &m_held;
};

// Does nothing without an editor, so opening and creating drawings don't depend on one. `line` is
// the text that goes with the call.
template <class Call>
void notifyEditor(const std::wstring& line, Call call) {
    if (XoEditor* editor = xoedEditor())
        editor->notify(line, call);
}

void broadcast(XoAppMessage message) {
    if (XoRxDynamicLinker* linker = xorxDynamicLinker())
        linker->broadcast(message);
}

}  // namespace

XoApDocManager* xoapDocManager() {
    return theManager;
}
XoApDocument* xoapCurrentDocument() {
    return theManager ? theManager->curDocument() : nullptr;
}

// The linker must already exist here, whereas the destructor copes with its being gone.
XoApDocManager::XoApDocManager() {
    theManager = this;
    // Each open drawing is the current one while a module is notified of it.
    xorxDynamicLinker()->setDocumentVisitor([this](const std::function<void()>& visit) {
        // Kept because every visit goes through makeCurrent. Without the restore after the loop,
        // the last document visited would stay current.
        XoApDocument* const previous = m_current;
        for (XoApDocument* document : documents()) {
            makeCurrent(document);
            visit();
        }
        makeCurrent(previous);
    });
}

// The visitor captures `this`, so it has to be taken out of the linker before the manager goes
// away.
XoApDocManager::~XoApDocManager() {
    if (XoRxDynamicLinker* linker = xorxDynamicLinker())
        linker->setDocumentVisitor({});
    theManager = nullptr;
}

// ---- looking up and switching ----

XoApDocument* XoApDocManager::ownDocument(XoDbDatabase* database) const {
    for (const auto& document : m_documents)
        if (database && document->m_database == database)
            return document.get();
    return nullptr;
}

// Goes up to the root database first, which is how an external reference leads to the document
// that contains it. ownDocument compares the database as given and so finds nothing for a
// reference.
XoApDocument* XoApDocManager::document(XoDbDatabase* database) const {
    return database ? ownDocument(database->rootDatabase()) : nullptr;
}

// Returns a new list, so the caller's loop is not tied to iterators of m_documents.
std::vector<XoApDocument*> XoApDocManager::documents() const {
    std::vector<XoApDocument*> all;
    for (const auto& document : m_documents)
        all.push_back(document.get());
    return all;
}

// Compares addresses and never dereferences the argument, so it can be asked about a pointer whose
// document has been closed. Null gives false.
bool XoApDocManager::isOpen(const XoApDocument* document) const {
    return std::any_of(m_documents.begin(), m_documents.end(),
                       [&](const auto& held) { return held.get() == document; });
}

void XoApDocManager::makeCurrent(XoApDocument* document) {
    // Must be evaluated before m_current is overwritten, since it decides whether reactors are
    // told.
    const bool isOther = m_current != document;
    m_current = document;
    // Set even when the document is already current, because the working database can be changed
    // separately and is brought back in line here. Null clears it when no document is left.
    xodbHostApplicationServices()->setWorkingDatabase(document ? document->m_database : nullptr);
    if (!isOther || !document)
        return;
    xoapEventLog().add(L"documentBecameCurrent " + nameOf(document));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentBecameCurrent(document); });
}

// Activates, then locks, then makes current, and stops at the first failure. A failed lock
// therefore leaves an activation that has already happened in place. A null document is accepted
// without activation and leaves no document current.
ErrorStatus XoApDocManager::setCurDocument(XoApDocument* document, int lockMode, bool activateFirst) {
    if (const int fault = XoFaults::take(XoFaultyCall::SetCurrentDocument))
        return ErrorStatus(fault);
    if (document && !isOpen(document))
        return ErrorStatus::NullPointer;
    if (activateFirst) {
        const ErrorStatus status = activateDocument(document);
        if (status != ErrorStatus::Ok)
            return status;
    }
    if (document && lockMode != XoApLock::None) {
        // No global name is passed, so a veto by a reactor doesn't refuse this lock.
        const ErrorStatus status = lockDocument(document, lockMode);
        if (status != ErrorStatus::Ok)
            return status;
    }
    makeCurrent(document);
    return ErrorStatus::Ok;
}

ErrorStatus XoApDocManager::activateDocument(XoApDocument* document) {
    if (!document)
        return ErrorStatus::NullPointer;
    // Tested before the activation block: returning to the active document only makes it current
    // again, which is allowed even while activation is disabled.
    if (document == m_active) {
        makeCurrent(document);
        return ErrorStatus::Ok;
    }
    if (m_activationBlocks > 0)
        return ErrorStatus::NotUsableHere;
    activate(document);
    return ErrorStatus::Ok;
}

// Does the switch without looking at m_activationBlocks, so that opening, creating and closing
// work while activation is disabled. Null means that no document remains: the old one is still
// announced as deactivated, but nothing is announced as activated.
void XoApDocManager::activate(XoApDocument* document) {
    if (m_active) {
        xoapEventLog().add(L"documentToBeDeactivated " + nameOf(m_active));
        // m_active still points to the old document here and during the next notification. It
        // changes only after both have been sent.
        m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentToBeDeactivated(m_active); });
    }
    if (document) {
        xoapEventLog().add(L"documentToBeActivated " + nameOf(document));
        m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentToBeActivated(document); });
    }
    m_active = document;
    makeCurrent(document);
    if (!document)
        return;
    // The exchange marks the document and yields the former flag, so modules get LoadDocument once
    // per document, on its first activation. By then the document is current, and the modules can
    // work on it.
    if (!std::exchange(document->m_wasActivated, true))
        broadcast(XoAppMessage::LoadDocument);
    xoapEventLog().add(L"documentActivated " + nameOf(document));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentActivated(document); });
}

ErrorStatus XoApDocManager::setActivationEnabled(bool enabled) {
    // Counts nested calls: after two disabling calls the count is 2, and one enabling call leaves
    // 1, which still blocks. A surplus enabling call stays at 0 and so can't cancel a later
    // disabling one.
    m_activationBlocks = std::max(0, m_activationBlocks + (enabled ? -1 : 1));
    m_reactors.notify([](XoApDocManagerReactor& reactor) { reactor.activationModified(); });
    return ErrorStatus::Ok;
}

// ---- locks ----

// Notifies reactors that the lock mode has changed from `previousMode`. Returns whether one of them vetoed it.
bool XoApDocManager::changeLock(XoApDocument& document, int previousMode, const std::wstring& globalName) {
    const int mode = document.ownLockMode();
    xoapEventLog().add(xoFormat(L"lockModeChanged %s %d %d %d %s", nameOf(&document), previousMode, mode, mode,
                                globalName.empty() ? L"-" : globalName.c_str()));
    return m_reactors.notifyVetoable([&](XoApDocManagerReactor& reactor) {
        reactor.lockModeChanged(&document, previousMode, mode, mode, globalName.c_str());
    });
}

ErrorStatus XoApDocManager::lockDocument(XoApDocument* document, int mode, const wchar_t* globalName, const wchar_t*,
                                         bool) {
    if (!isOpen(document))
        return ErrorStatus::NullPointer;
    if (const int fault = XoFaults::take(XoFaultyCall::LockDocument))
        return ErrorStatus(fault);
    const std::wstring name = globalName ? globalName : L"";
    const int previous = document->ownLockMode();
    // A trial run: the lock is pushed only to learn which mode would result, then popped again.
    // Reactors of lockModeWillChange thus still find the document with its old locks.
    document->m_locks.push_back({mode, name});
    const int next = document->ownLockMode();
    document->m_locks.pop_back();

    xoapEventLog().add(xoFormat(L"lockModeWillChange %s %d %d", nameOf(document), previous, next));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) {
        reactor.lockModeWillChange(document, previous, next, next, name.c_str());
    });
    document->m_locks.push_back({mode, name});
    const bool wasVetoed = changeLock(*document, previous, name);
    // A veto counts only for a lock with a global name. A nameless lock stays in place whatever
    // the reactors answer.
    if (!wasVetoed || name.empty())
        return ErrorStatus::Ok;
    // Removes the topmost lock, so a reactor that locks the document during the notification must
    // have released that lock again by the time it returns.
    document->m_locks.pop_back();
    xoapEventLog().add(L"lockModeChangeVetoed " + nameOf(document));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.lockModeChangeVetoed(document, name.c_str()); });
    return ErrorStatus::LockVetoed;
}

ErrorStatus XoApDocManager::unlockDocument(XoApDocument* document) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // Destructors unlock documents.
    if (!isOpen(document))
        return ErrorStatus::NullPointer;
    if (const int fault = XoFaults::take(XoFaultyCall::UnlockDocument))
        return ErrorStatus(fault);
    if (document->m_locks.empty())
        return ErrorStatus::InvalidInput;
    const int previous = document->ownLockMode();
    // Moved out before the entry is popped, because reactors are told under which name the
    // released lock was taken. Locks are released in reverse order, the latest first.
    const std::wstring name = std::move(document->m_locks.back().name);
    document->m_locks.pop_back();
    changeLock(*document, previous, name);  // releasing a lock can't be vetoed
    return ErrorStatus::Ok;
}

// ---- input ----

ErrorStatus XoApDocManager::executeString(XoApDocument* document, const wchar_t* text, bool activateFirst, bool wrapUp,
                                          bool echo) {
    if (!document || !text)
        return ErrorStatus::NullPointer;
    XoInputSource* const input = xoedInputSource();
    if (!input)
        return ErrorStatus::NotUsableHere;
    // The result is not checked: if activation is disabled, the text is still sent to the
    // document.
    if (activateFirst)
        activateDocument(document);
    // A readable form for the event log only; the input source gets the text unchanged. Character
    // 3 followed by "LINE" and a line break is logged as ^CLINE\n on one line.
    std::wstring shown;
    for (const wchar_t* at = text; *at; ++at)
        shown += *at == L'\n' ? L"\\n" : *at == kEscape ? L"^C" : std::wstring(1, *at);
    xoapEventLog().add(xoFormat(L"executeString %s %d %d %s", nameOf(document), wrapUp, echo, shown));
    input->sendText(*document, text, echo);
    return ErrorStatus::Ok;
}

bool XoApDocManager::inputPending(XoApDocument* document) const {
    return document && xoedInputSource() && xoedInputSource()->hasPending(*document);
}

void XoApDocManager::modelessInterrupt(XoApDocument* document) {
    if (document && xoedInputSource())
        xoedInputSource()->interrupt(*document);
}

void XoApDocManager::executeInApplicationContext(void (*function)(void*), void* data) {
    if (function)
        function(data);
}

void XoApDocManager::postToApplicationContext(std::function<void()> function) {
    xoedHostLoop().post(std::move(function));  // without a wrapper, so that it is removed with its library
}

// ---- opening, saving, closing ----

XoApDocument& XoApDocManager::makeDocument(XoDbDatabase* database, std::wstring fileName, bool isNamed,
                                           bool isReadOnly) {
    m_documents.emplace_back(new XoApDocument(database, std::move(fileName), isNamed, isReadOnly));
    XoApDocument& document = *m_documents.back();
    xoapEventLog().add(L"documentCreateStarted " + nameOf(&document));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentCreateStarted(&document); });
    xoapEventLog().add(L"documentCreated " + nameOf(&document));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentCreated(&document); });
    return document;
}

ErrorStatus XoApDocManager::newDocument(bool metric, XoApDocument** made) {
    XoApDocument* document = nullptr;
    {
        // Keeps isSettled() false while the document is being set up. The block ends before
        // activate, so this count no longer applies when reactors hear of the activation.
        const XoCountScope unsettled(m_unsettled);
        notifyEditor(L"drawingOpenBegins", [](XoEditorReactor& r) { r.drawingOpenBegins(L""); });
        constexpr bool kWithContents = true, kIsNamed = false, kIsReadOnly = false;
        XoDbDatabase* const database = xorxDatabaseFactory()->newDatabase(kWithContents, metric);
        // Numbers are counted up and not reused: after Drawing1.dwg is closed, the next is still
        // Drawing2.dwg. The name is only a label, since with kIsNamed false saveDocument returns
        // EmptyPath.
        document = &makeDocument(database, xoFormat(L"Drawing%d.dwg", ++m_newDrawings), kIsNamed, kIsReadOnly);
        notifyEditor(L"initialOpenComplete", [&](XoEditorReactor& r) { r.initialOpenComplete(database); });
        notifyEditor(L"drawingOpenEnded", [&](XoEditorReactor& r) { r.drawingOpenEnded(L"", database); });
    }
    activate(document);
    document->clearDbmod();  // objects that modules add to every new drawing are not changes of the user
    if (made)
        *made = document;
    return ErrorStatus::Ok;
}

ErrorStatus XoApDocManager::openDocument(const wchar_t* path, const XoApOpenRequest& request, XoApDocument** made) {
    if (!path || !*path)
        return ErrorStatus::EmptyPath;
    if (!XoFile::exists(path) || XoFile::isFolder(path))
        return ErrorStatus::FileNotFound;
    XoFile held;  // Without it, the document is read-only. A backup must stay free for the next save of its drawing.
    // Only Busy ends the attempt. Any other failure, such as a write-protected file, leaves `held`
    // closed, and the document becomes read-only.
    if (!request.readOnly && !xodbIsBackup(path) &&
        held.open(path, XoFileMode::Update, XoFileShare::Reading) == XoFileStatus::Busy)
        return ErrorStatus::FileHeld;
    // Leftovers of an unfinished replacement are removed only once the file is held, so opening
    // read-only or opening a backup doesn't touch them.
    if (held.isOpen())
        XoFileReplacement::removeUnfinished(path);

    XoApDocument* document = nullptr;
    {
        const XoCountScope unsettled(m_unsettled);
        notifyEditor(L"drawingOpenBegins " + std::wstring(path),
                     [&](XoEditorReactor& r) { r.drawingOpenBegins(path); });
        constexpr bool kWithContents = false, kIsMetric = false, kIsNamed = true;
        const auto make = [] { return xorxDatabaseFactory()->newDatabase(kWithContents, kIsMetric); };
        // Owned here until the read has succeeded, so a failure deletes the database. After
        // release() it belongs to the document, and closeDocument deletes it.
        std::unique_ptr<XoDbDatabase> database(make());
        // The document keeps the file open, so the database doesn't have to.
        ErrorStatus status =
            request.recover ? ErrorStatus::DamagedDrawing : xorxDatabaseFactory()->read(database.get(), path);
        // Reached when the normal read reports damage, or directly when recovery was requested.
        // Exchange files are not recovered and end with DamagedDrawing.
        if (status == ErrorStatus::DamagedDrawing && !isExchangeFile(path)) {
            // Recovery starts with a new database, because the failed read may have left objects
            // in the first one.
            database.reset(make());
            status = database->recoverDwgFile(path);
            if (status == ErrorStatus::Ok)
                status = xoedXrefResolve(database.get());
        }
        if (status != ErrorStatus::Ok) {
            // Deleted before reactors hear that opening has ended, in step with the null database
            // they are given.
            database.reset();
            notifyEditor(L"drawingOpenEnded " + std::wstring(path),
                         [&](XoEditorReactor& r) { r.drawingOpenEnded(path, nullptr); });
            return status;
        }
        XoDbDatabase* const opened = database.release();
        // A partly read drawing must not be written over its complete file. Closing `held` makes
        // the document read-only through the !held.isOpen() argument below, and saveDocument then
        // returns FileReadOnly.
        const bool isPartlyRead = opened->parts().isPartlyRead;
        if (isPartlyRead)
            held.close();  // The file stays as it is.
        const bool isDrawing = !isExchangeFile(path);
        if (isDrawing)
            notifyEditor(L"drawingFileOpened " + std::wstring(path),
                         [&](XoEditorReactor& r) { r.drawingFileOpened(opened, path); });
        document = &makeDocument(opened, path, kIsNamed, !held.isOpen());
        document->m_isPartlyRead = isPartlyRead;
        // Moved only after makeDocument, whose read-only argument asks whether `held` is open.
        document->m_file = std::move(held);
        if (document->m_file.isOpen())
            xoapWriteLockFile(path);
        if (isDrawing)
            notifyEditor(L"initialOpenComplete", [&](XoEditorReactor& r) { r.initialOpenComplete(opened); });
        notifyEditor(L"drawingOpenEnded " + std::wstring(path),
                     [&](XoEditorReactor& r) { r.drawingOpenEnded(path, opened); });
    }
    if (!m_areRecentFilesSuppressed) {
        // Removing the path first keeps the list free of repeats: reopening one of nine entries
        // gives 8, then 9 again, and drops nothing. A new path makes 10, and the resize drops the
        // oldest. Paths are compared as exact text.
        std::erase(m_recentFiles, path);
        m_recentFiles.insert(m_recentFiles.begin(), path);
        m_recentFiles.resize(std::min(m_recentFiles.size(), kRecentFiles));
    }
    activate(document);
    if (made)
        *made = document;
    return ErrorStatus::Ok;
}

// The lock file exists only while the document holds its file, so nothing is removed for a
// read-only document.
void XoApDocManager::unlockFile(XoApDocument& document) {
    if (!document.m_file.isOpen())
        return;
    xoapRemoveLockFile(document.m_fileName);
    document.m_file.close();
}

ErrorStatus XoApDocManager::saveDocument(XoApDocument* document, bool evenIfChanged) {
    if (!document)
        return ErrorStatus::NullPointer;
    if (!document->m_isNamed)
        return ErrorStatus::EmptyPath;
    if (document->m_isReadOnly)
        return ErrorStatus::FileReadOnly;
    // Passes a copy of the name, because takeFile assigns to m_fileName while `path` is still in
    // use.
    return saveDocumentAs(document, std::wstring(document->m_fileName).c_str(), evenIfChanged);
}

ErrorStatus XoApDocManager::saveDocumentAs(XoApDocument* document, const wchar_t* path, bool evenIfChanged) {
    if (!document)
        return ErrorStatus::NullPointer;
    if (!path || !*path)
        return ErrorStatus::EmptyPath;
    // Comes before any file is touched, so a refusal leaves both the document and the files as
    // they were.
    if (!xoedEndWaitingPrompts(*document->m_database))
        return ErrorStatus::NotUsableHere;
    // An unnamed document never owns a file: a new Drawing1.dwg must not be taken for a file on
    // disk that happens to have that name.
    const bool isOwnFile = document->m_isNamed && isSameFile(document->m_fileName, path);
    // Another document on the same file blocks the save, with one exception: if the file is also
    // this document's own and the other has it read-only, the writer may go on saving.
    for (const auto& other : m_documents)
        if (other.get() != document && other->m_isNamed && isSameFile(other->m_fileName, path) &&
            !(isOwnFile && other->m_isReadOnly))
            return ErrorStatus::FileHeld;
    if (xodbIsShownReference(*document->m_database, path))
        return ErrorStatus::FileHeld;
    // Takes the file as it is now for the known one, so that changes made by another program no
    // longer stand in the way of replacing it.
    if (isOwnFile && evenIfChanged)
        document->m_database->parts().knownFile = XoDbKnownFile(path);
    // What another program has deleted or replaced is still open here, but no longer the file at `path`.
    if (isOwnFile && document->m_file.isOpen() && (evenIfChanged || !XoFile::exists(path)))
        document->m_file.open(path, XoFileMode::Update, XoFileShare::Reading);
    XoFile other;
    // The document's own handle is used where possible, since a second open for writing would meet
    // the first one. For another path, or an own file that isn't held, the local handle is used
    // and closes on return unless takeFile has moved it.
    XoFile& held = isOwnFile && document->m_file.isOpen() ? document->m_file : other;
    // A status other than Busy is accepted with `held` closed, which is the normal case for a file
    // that doesn't exist yet.
    if (!held.isOpen() && held.open(path, XoFileMode::Update, XoFileShare::Reading) == XoFileStatus::Busy)
        return ErrorStatus::FileHeld;
    return isExchangeFile(path) ? saveExchangeFile(*document, path, held, isOwnFile)
                                : saveDrawingFile(*document, path, held);
}

// Makes the file just written the document's own. The old lock file has to go first, while
// m_fileName still holds the old name, and the new one is written only after the name and handle
// have changed.
void XoApDocManager::takeFile(XoApDocument& document, const wchar_t* path, XoFile& held) {
    if (document.m_file.isOpen())
        xoapRemoveLockFile(document.m_fileName);
    // `held` can be document.m_file itself, when the same file is saved under another spelling of
    // its path. Moving it through a local variable works in both cases.
    XoFile file = std::move(held);
    if (!file.isOpen())  // There was no file of this name.
        file.open(path, XoFileMode::Update, XoFileShare::Reading);
    document.m_file = std::move(file);
    document.m_database->parts().knownFile = XoDbKnownFile(path);
    document.m_fileName = path;
    document.m_isNamed = true;
    // If the written file can't be held for further writing, the document becomes read-only, and
    // the next plain save returns FileReadOnly.
    document.m_isReadOnly = !document.m_file.isOpen();
    document.m_isPartlyRead = false;
    if (!document.m_isReadOnly)
        xoapWriteLockFile(path);
}

ErrorStatus XoApDocManager::saveDrawingFile(XoApDocument& document, const wchar_t* path, XoFile& held) {
    // Outlives the save and is kept only after success. The early return on failure leaves without
    // calling keep().
    XoDbReferencePathsForSave references(*document.m_database, path);
    {
        const ReplaceableFileScope scope(*document.m_database, held);
        if (const auto status = xorxDatabaseFactory()->save(document.m_database, path); status != ErrorStatus::Ok)
            return status;
    }
    // Determined before takeFile, which sets m_fileName to `path` and would make this false. The
    // references are resolved again further down on the strength of it.
    const bool hasNewName = document.m_fileName != path;
    {
        const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The file has been written.
        references.keep();
        // Skipped for a plain save, where `held` is the document's own handle and the name is
        // unchanged: the scope above has already put the new file into it. A new name, or an own
        // file that had to be opened separately, needs the full takeover.
        if (&held != &document.m_file || hasNewName)
            takeFile(document, path, held);
        document.m_database->setFilename(document.m_fileName.c_str());
    }
    if (hasNewName)
        xoedXrefResolve(document.m_database);  // Some can be shown now, such as the drawing under its former name.
    document.clearDbmod();
    return ErrorStatus::Ok;
}

ErrorStatus XoApDocManager::saveExchangeFile(XoApDocument& document, const wchar_t* path, XoFile& held,
                                             bool isOwnFile) {
    XoDbDxfReport report;
    {
        // Limited to this block and without keep(), unlike in saveDrawingFile, because the
        // document doesn't move to a new name here.
        const XoDbReferencePathsForSave references(*document.m_database, path);
        const ReplaceableFileScope scope(*document.m_database, held);
        if (const ErrorStatus status = xodbSaveDxf(*document.m_database, path, report); status != ErrorStatus::Ok)
            return status;
    }
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The file has been written.
    if (isOwnFile && !document.m_file.isOpen())
        takeFile(document, path, held);  // It was deleted, or the user has agreed to replace what is open read-only.
    // Both conditions are needed. A .dwg document exported to .dxf keeps its modified state
    // because the .dxf is only a copy, and a .dxf document keeps it if the report lists something
    // that was left out.
    if (isOwnFile && report.isEmpty())
        document.clearDbmod();
    if (document.isModified())
        xoutPrint(L"\nThe drawing itself is still unsaved: save it as a \".dwg\".");
    return ErrorStatus::Ok;
}

ErrorStatus XoApDocManager::closeDocument(XoApDocument* document, bool saveIt) {
    if (!document)
        return ErrorStatus::NullPointer;
    // Work in the document has to end before it is saved or taken apart. If it can't, nothing has
    // changed yet.
    if (!XoEdCommandThreads::instance().endWork(document))
        return ErrorStatus::NotUsableHere;
    if (saveIt) {
        const ErrorStatus status = saveDocument(document);
        if (status != ErrorStatus::Ok)
            return status;
    }
    const XoCountScope unsettled(m_unsettled);
    // Null if the closing document was current, so that its pointer isn't restored at the end. The
    // active document then becomes current instead.
    XoApDocument* const previous = m_current == document ? nullptr : m_current;
    // Modules handle UnloadDocument with the closing document current, as they do LoadDocument.
    makeCurrent(document);
    broadcast(XoAppMessage::UnloadDocument);
    if (m_active == document) {
        // The loop keeps the last match, so the most recently opened other document takes over: of
        // A, B and C, closing C activates B, and closing A activates C. If none is left, activate
        // gets null.
        XoApDocument* next = nullptr;
        for (const auto& other : m_documents)
            if (other.get() != document)
                next = other.get();
        activate(next);
    }
    xoapEventLog().add(L"documentToBeDestroyed " + nameOf(document));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentToBeDestroyed(document); });
    // Copied because documentDestroyed is sent after the document has been deleted and can only
    // pass on the name.
    const std::wstring fileName = document->m_fileName;
    unlockFile(*document);
    // Input, host loop and command runner are told while the document still exists, so they can
    // drop what they hold for it.
    if (XoInputSource* input = xoedInputSource())
        input->documentGone(*document);
    xoedHostLoop().documentGone(document);
    xoedCommandRunner().documentGone(document);
    // Moves m_current off the closing document before it is deleted.
    makeCurrent(previous ? previous : m_active);

    delete document->m_database;  // notifies its reactors, which can still find the document
    std::erase_if(m_documents, [&](const auto& held) { return held.get() == document; });
    xoapEventLog().add(L"documentDestroyed " + XoPath::name(fileName));
    m_reactors.notify([&](XoApDocManagerReactor& reactor) { reactor.documentDestroyed(fileName.c_str()); });
    return ErrorStatus::Ok;
}

// Returns false without a current document, which callers can't tell from a recording that was off
// before.
bool xoediSetCurDocUndoEnable(bool on) {
    XoApDocument* const document = xoapCurrentDocument();
    return document && document->database()->journal()->setRecording(on);
}

bool xoedFiberWorld() {
    return false;
}
