// Commands that create, open, save and close drawings. Changing the current drawing waits until the command has ended;
// otherwise reactors would be notified of its end in the wrong drawing. Commands that wait in drawings to be closed are
// cancelled, so that no state is saved which they would have taken back.
#include "system/files/File.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/FileDialog.h"
#include "host/ap/HostServices.h"
#include "host/ap/HostSession.h"
#include "host/db/DatabaseParts.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/DependentSymbols.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandThreads.h"
#include "host/ed/HostLoop.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "system/files/Path.h"
#include "system/files/TargetFile.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"

namespace {

// A dot can also be part of the name, as in "plan 1.5".
std::wstring newDrawingFileName(const std::wstring& typed) {
    return XoPath::typed(typed, {L".dwg", L".dxf"});
}

// Returns none if the user cancels. An Enter that means No fails a script, which may have meant it for something else.
std::optional<bool> askYesNo(const std::wstring& question, bool isYesDefault) {
    xoedInitGet(0, L"Yes No");
    std::wstring answer;
    const int result =
        xoedGetKword((question + (isYesDefault ? L" [Yes/No] <Yes>: " : L" [Yes/No] <No>: ")).c_str(), answer);
    if (result == XoResult::None) {
        if (!isYesDefault)
            xoutNoteFailure(L"Enter was taken for No: " + xoTrimmed(question));
        return isYesDefault;
    }
    return result == XoResult::Normal ? std::optional(answer == L"Yes") : std::nullopt;
}

// Uses the file dialog if a script has an answer for it, and otherwise asks on the command line.
std::wstring askForFile(const wchar_t* title, int dialogFlags) {
    const bool isNew = (dialogFlags & XoFileDialog::Save) != 0;
    const auto completed = [&](const std::wstring& typed) {
        return isNew ? newDrawingFileName(typed) : xoedDrawingFileName(typed);
    };
    std::wstring path;
    const bool usesDialog = XoRxVariablesDictionary::theDictionary()->getInt16(L"FILEDIALOG", 1) != 0 &&
                            XoUiScript::instance().expects(XoUiScript::kFileDialog);
    if (usesDialog) {
        resbuf* answer = nullptr;
        const int result = xoedGetFileNavDialog(title, L"", L"dwg", L"", dialogFlags, answer);
        return result == XoResult::Normal ? completed(XoResbufPtr(answer)->text) : L"";
    }
    do {
        if (!XoEdAsk::forName(xoFormat(L"\n%s, name of the file: ", title).c_str(), path))
            return {};
        path = completed(path);
    } while (isNew && !xoapHasFileName(path));
    return path;
}

const wchar_t* causeOfFailedSave(Volo::ErrorStatus status) {
    switch (status) {
        case Volo::ErrorStatus::FileNotFound:
            return L"Its folder does not exist";
        case Volo::ErrorStatus::FileChanged:
            return L"Another program has changed it since it was opened";
        case Volo::ErrorStatus::InvalidInput:
            return L"A module refused it";
        case Volo::ErrorStatus::NotUsableHere:
            return L"A command is still running in it";
        case Volo::ErrorStatus::AlreadyInState:
            return L"A \".dxf\" file cannot hold an edit in place. End the edit first, or save as \".dwg\"";
        default:
            return voloErrorStatusText(status);
    }
}

// Prints why a save failed, and returns true if it did not.
bool reportSave(const std::wstring& path, Volo::ErrorStatus status) {
    if (status != Volo::ErrorStatus::Ok)
        xoutReportFailure(xoFormat(L"\nCannot save %s: %s", path, causeOfFailedSave(status)));
    return status == Volo::ErrorStatus::Ok;
}

// Returns true if the name is free, or if the user agrees to replace the file.
bool mayBeWritten(const XoTargetFile& target) {
    return target.isNew() || !XoFile::exists(target.path()) ||
           askYesNo(xoFormat(L"\n%s exists already. Replace it?", target.path()), false).value_or(false);
}

// The same for what others have saved under that name while a question waited.
bool mayReplaceNewer(const XoTargetFile& target) {
    if (!target.isChanged() ||
        xoedMayReplaceChanges(
            xoFormat(L"Another drawing has been saved as %s in the meantime. Replace it?", target.path())))
        return true;
    xoutReportFailure(
        xoFormat(L"\nCannot save %s: Another drawing has been saved under this name in the meantime", target.path()));
    return false;
}

bool mayReplaceChanged(const std::wstring& path) {
    return xoedMayReplaceChanges(xoFormat(L"Another program has changed %s since it was opened. Replace it?", path));
}

bool saveUnderNewName(XoApDocument& document) {
    const std::wstring path = askForFile(L"Save Drawing As", XoFileDialog::Save);
    if (path.empty())
        return false;
    const bool isOwnName = document.isNamed() && xoEqualNoCase(path, document.fileName()) && !document.isReadOnly();
    std::optional<XoTargetFile> target;
    if (!isOwnName && !(mayBeWritten(target.emplace(path)) && mayReplaceNewer(*target)))
        return false;
    Volo::ErrorStatus status = xoapDocManager()->saveDocumentAs(&document, path.c_str());
    if (status == Volo::ErrorStatus::FileChanged && mayReplaceChanged(path))
        status = xoapDocManager()->saveDocumentAs(&document, path.c_str(), true);
    return reportSave(path, status);
}

bool save(XoApDocument& document) {
    if (!document.isNamed())
        return saveUnderNewName(document);
    Volo::ErrorStatus status = xoapDocManager()->saveDocument(&document);
    if (status == Volo::ErrorStatus::FileChanged && mayReplaceChanged(document.fileName()))
        status = xoapDocManager()->saveDocument(&document, true);
    const bool isBackup = xodbIsBackup(document.fileName());
    if (status != Volo::ErrorStatus::FileReadOnly || !(document.isPartlyRead() || isBackup))
        return reportSave(document.fileName(), status);
    xoutReportFailure(xoFormat(L"\nCannot save %s: It is open read-only. SAVEAS can %s", document.fileName(),
                               isBackup ? L"store it under another name" : L"replace it"));
    return false;
}

// Asks about the unsaved changes of drawings that are going to be closed.
class Closing {
public:
    // Null means all drawings, also those that are opened later.
    explicit Closing(XoApDocument* document) : m_document(document) {}

    std::vector<XoApDocument*> documents() const {
        std::vector<XoApDocument*> all = xoapDocManager()->documents();
        if (m_document)
            std::erase_if(all, [&](const XoApDocument* document) { return document != m_document; });
        return all;
    }

    // Returns false if the drawings must stay open. The user can work in them while a question waits, so the last round
    // is one without questions.
    bool settle() {
        for (bool hasAsked = true; hasAsked;) {
            hasAsked = false;
            for (XoApDocument* const document : documents()) {
                if (!xoapDocManager()->isOpen(document))
                    continue;  // It was closed while a question waited.
                XoEdCommandThreads::instance().endWork(document);
                const bool mustStay = xoedMustCloseReference(*document);
                hasAsked |= document->isModified();
                if (mustStay || !settleChanges(*document)) {
                    keepChanges();
                    return false;
                }
            }
        }
        return true;
    }

private:
    bool settleChanges(XoApDocument& document) {
        if (!document.isModified())
            return true;
        const auto wantsSave = askYesNo(xoFormat(L"\nSave the changes to %s?", document.fileName()), true);
        if (!wantsSave || !xoapDocManager()->isOpen(&document))
            return wantsSave.has_value();
        if (*wantsSave)
            return save(document) && !document.isModified();  // Saving as ".dxf" can leave it modified.
        document.pushDbmod();
        document.clearDbmod();  // Only later changes are asked about again.
        m_discarded.push_back(&document);
        return true;
    }

    void keepChanges() {
        for (XoApDocument* const document : std::exchange(m_discarded, {}))
            if (xoapDocManager()->isOpen(document))
                document->popDbmod();
    }

    XoApDocument* m_document;
    std::vector<XoApDocument*> m_discarded;  // The user does not want to save their changes.
};

XoApDocument* current() {
    return xoapDocManager()->curDocument();
}

// Asks in the running command, which can have its answers from code, and calls `act` after it has ended.
void settleAndClose(XoApDocument* document, void (*act)(const Closing& closing)) {
    Closing closing(document);
    if (!closing.settle())
        return;
    xoapDocManager()->postToApplicationContext([closing, act]() mutable {
        if (closing.settle())
            act(closing);
    });
}

void closeDocuments(const Closing& closing) {
    for (XoApDocument* const document : closing.documents())
        xoedReport(xoapDocManager()->closeDocument(document));
}

void newDrawing() {
    const bool metric = XoRxVariablesDictionary::theDictionary()->getInt16(L"MEASUREINIT") != 0;
    xoapDocManager()->postToApplicationContext([metric] { xoedReport(xoapDocManager()->newDocument(metric)); });
}

void openDrawing() {
    const std::wstring path = askForFile(L"Open Drawing", 0);
    if (!path.empty())
        xoapDocManager()->postToApplicationContext([path] { xoapHostSession()->openDocument(path.c_str()); });
}

void closeDrawing() {
    if (XoApDocument* const document = current())
        settleAndClose(document, &closeDocuments);
}
void closeAll() {
    settleAndClose(nullptr, &closeDocuments);
}
void quit() {
    settleAndClose(nullptr, [](const Closing&) { xoedHostLoop().requestQuit(); });
}

// A viewport shows the model on a sheet, so the model of another drawing can't have one.
void leaveOutViewports(XoDbObjectIdArray& ids) {
    const auto count =
        std::erase_if(ids, [](XoDbObjectId id) { return static_cast<bool>(XoDbOpened<XoDbViewport>(id)); });
    if (count > 0)
        xoutPrintf(L"\nLeft out: viewports (%d).", static_cast<int>(count));
}

// Objects lie above those that are copied before them.
void sortByDrawOrder(XoDbObjectIdArray& ids) {
    const std::unordered_set<XoDbObjectId> selected(ids.begin(), ids.end());
    XoDbObjectIdArray sorted = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(currentSpaceId()));
    std::erase_if(sorted, [&](XoDbObjectId id) { return !selected.contains(id); });
    if (sorted.length() == ids.length())
        ids = sorted;
}

// Writes the drawing in the format that the extension of the file names, and keeps a backup of what it replaces.
Volo::ErrorStatus writeFile(XoDbDatabase& drawing, const std::wstring& path) {
    if (!xoEqualNoCase(XoPath::extension(path), L".dxf"))
        return drawing.saveAs(path.c_str(), /*backup=*/true);
    XoDbDxfReport report;
    return xodbSaveDxf(drawing, path.c_str(), report);
}

// Copies the selected objects to a new drawing file.
void writeBlock() {
    const std::wstring path = askForFile(L"Write Block", XoFileDialog::Save);
    XoGePoint3d base;
    XoDbObjectIdArray ids;
    if (path.empty())
        return;
    if (xodbIsShownReference(*current()->database(), path)) {
        reportSave(path, Volo::ErrorStatus::FileHeld);
        return;
    }
    const XoTargetFile target(path);
    if (!mayBeWritten(target))
        return;
    const int result = xoedGetPoint(nullptr, L"\nSpecify insertion base point <0,0,0>: ", base);
    if ((result != XoResult::Normal && result != XoResult::None) || !XoEdAsk::forObjects(ids))
        return;
    leaveOutViewports(ids);
    if (ids.isEmpty())
        return xoutReportFailure(L"\nThere is nothing to write.");
    sortByDrawOrder(ids);
    XoDbDatabase* written = nullptr;
    Volo::ErrorStatus status = current()->database()->wblock(written, ids, xoedUcsToWorld(base));
    const std::unique_ptr<XoDbDatabase> owned(written);
    if (status == Volo::ErrorStatus::Ok) {
        if (!xoedTakeTarget(target, *written))
            return;
        xodbCopyDependentSymbols(*current()->database(), *written);
        const XoDbReferencePathsForSave references(*written, path);
        status = writeFile(*written, path);
    }
    reportSave(path, status);
}

constexpr XoEdHostCommand kFileCommands[] = {
    {L"NEW", XoEdCommandFlag::Modal, &newDrawing},
    {L"OPEN", XoEdCommandFlag::Modal, &openDrawing},
    {L"CLOSE", XoEdCommandFlag::Modal, &closeDrawing},
    {L"CLOSEALL", XoEdCommandFlag::Modal, &closeAll},
    {L"QUIT", XoEdCommandFlag::Modal, &quit},
    {L"QSAVE", XoEdCommandFlag::Modal, [] { save(*current()); }},
    {L"SAVE", XoEdCommandFlag::Modal, [] { saveUnderNewName(*current()); }},
    {L"SAVEAS", XoEdCommandFlag::Modal, [] { saveUnderNewName(*current()); }},
    {L"WBLOCK", XoEdCommandFlag::Modal, &writeBlock},
};

}  // namespace

bool xoedTakeTarget(const XoTargetFile& target, XoDbDatabase& drawing) {
    // A drawing can replace a file that it holds itself.
    const XoFileStatus status = drawing.parts().inputFile.open(target.path(), XoFileMode::Update, XoFileShare::Reading);
    return status == XoFileStatus::Busy ? reportSave(target.path(), Volo::ErrorStatus::FileHeld)
                                        : mayReplaceNewer(target);
}

// A file that has exactly the typed name is used if there is none with the extension ".dwg".
std::wstring xoedDrawingFileName(const std::wstring& typed) {
    const std::wstring usual = newDrawingFileName(typed);
    return xoapFindFile(usual).empty() && !xoapFindFile(typed).empty() ? typed : usual;
}

constinit const XoEdHostCommands xoedFileCommands = kFileCommands;
