/*
 * Looks after the files and drawing copies of an export. A target name is asked for until its
 * folder and the file itself pass their checks. Drawings are copied, saved and read back through
 * an owning pointer, which is null after a failure to save or read, so callers must look at the
 * status before they use it. The last function writes the finished drawing in the wanted version
 * and kind.
 */
#include "export/ExportFiles.h"

#include "base/units/DwgSetup.h"
#include "export/ExportTexts.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/FileDialog.h"
#include "host/ap/HostServices.h"
#include "host/db/EventSink.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/input/GetInput.h"
#include "system/files/File.h"
#include "system/files/Path.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/commands/TaskDialogs.h"

using Volo::ErrorStatus;
using namespace ZelExport;
namespace Text = ZelExportText;

namespace {

constexpr int kDxfOnlyVersion = 16;
constexpr int kDxfPrecision = 16;

const wchar_t* extensionOf(FileKind kind) {
    return kind == FileKind::Dwg ? L"dwg" : L"dxf";
}

std::wstring currentFileName() {
    const XoApDocument* const document = xoapCurrentDocument();
    return document ? document->fileName() : L"";
}

std::wstring currentTitle() {
    const XoApDocument* const document = xoapCurrentDocument();
    XoDbSummaryInfo summary;
    xodbGetSummaryInfo(document ? document->database() : nullptr, summary);  // Without a drawing there is no title.
    return summary.title.empty() ? zelText(Text::kUntitled) : summary.title;
}

// Returns nothing if the user cancels.
std::optional<std::wstring> askOnCommandLine(const std::wstring& proposal, bool isOlderForm) {
    const ZelRmCString message = zelText(Text::kAskFileName);
    if (isOlderForm) {
        ZelUiPromptStringDef prompt(message, proposal, true);
        return prompt.go() == PromptResult::Value ? std::optional<std::wstring>(prompt.value) : std::nullopt;
    }
    std::wstring answer;
    if (xoedGetString(true, xoFormat(L"\n%s<%s>: ", message + L' ', proposal).c_str(), answer) != XoResult::Normal)
        return {};
    // An empty answer accepts the proposal, which the prompt shows in angle brackets.
    return answer.empty() ? proposal : answer;
}

ErrorStatus askForName(std::wstring& name, const Options& options, const FileQuestion& question) {
    const std::wstring proposal = proposedFileName(options, question.kind);
    const std::wstring extension = extensionOf(question.kind);
    if (!options.commandLine) {
        ZelRmCString chosen;
        const ErrorStatus status = Zelu::getFileNavDialog(true, zelText(Text::kAskFileName).c_str(), proposal.c_str(),
                                                          extension.c_str(), chosen, false, false);
        name = chosen;
        return status;
    }
    std::optional<std::wstring> typed;
    // An answer without a file name in it brings the question back; a cancel ends the loop at
    // once.
    do {
        typed = askOnCommandLine(proposal, question.isOlderForm);
        if (!typed)
            return ErrorStatus::InvalidInput;
    } while (!xoapHasFileName(XoPath::typed(*typed)));
    // A bare name goes into the folder of the proposal, not into the current directory of the
    // process.
    name = XoPath::full(XoPath::joined(XoPath::folder(proposal), XoPath::typed(*typed)));
    // The kind of file decides the extension. For a Dwg, "plan.DWG" stays as typed because case is
    // ignored, and "plan" becomes "plan.dwg".
    if (!xoEqualNoCase(XoPath::extension(name), L'.' + extension))
        name = XoPath::withExtension(name, extension);
    return ErrorStatus::Ok;
}

bool canCreateFileIn(const std::wstring& folder) {
    std::wstring probe;
    // Making a file is the real test of the right to write. A folder in which the probe can't be
    // removed again counts as unusable too, since an export has to replace and delete files.
    return XoFile::makeTemp(folder, L"PLV", L".tmp", probe) == XoFileStatus::Ok &&
           XoFile::remove(probe) == XoFileStatus::Ok;
}

bool isFolderUsable(const std::wstring& name, bool isOlderForm) {
    std::wstring folder = XoPath::folder(XoPath::full(name));
    if (isOlderForm ? XoFile::isFolder(folder) : canCreateFileIn(folder))
        return true;
    // The check is done by now; the slashes are changed only for the message.
    std::ranges::replace(folder, L'/', L'\\');
    zelPrintFailure(Text::kFolderNotWritable, folder);
    return false;
}

// An open drawing denies writing, so this also keeps the export from replacing the user's own drawing.
bool isInUse(const std::wstring& name) {
    XoDbDatabase* const drawing = xodbWorkingDatabase();
    // Opening for update fails if the file is read-only or if another program holds it open in a
    // way that conflicts. The second test finds a file that the working drawing shows as a
    // reference, which may not be held open at all.
    return XoFile().open(name, XoFileMode::Update, XoFileShare::Reading) != XoFileStatus::Ok ||
           (drawing && xodbIsShownReference(*drawing, name));
}

bool mayWrite(const XoTargetFile& target, const Options& options, const FileQuestion& question) {
    if (target.isNew() || !XoFile::exists(target.path()))
        return true;
    // Comes before the overwrite question, so the user isn't asked about a file that couldn't be
    // replaced anyway.
    if (target.isTakenByOther() || isInUse(target.path())) {
        const std::wstring message = xoFormat(zelText(Text::kFileInUse), target.path());
        if (options.commandLine || question.isOlderForm)
            xoutReportFailure(message);
        else
            Zelu::taskDialog(xoTrimmed(message).c_str(), Zelu::DialogStyle::kWarning);
        return false;
    }
    bool isYes = false;
    // Only a clear yes allows the overwrite. Both no and cancel return false, which leads
    // getFilenameFromUser back to the question for a name.
    return !question.asksBeforeOverwrite ||
           (Zelu::getYesNo(zelText(Text::kAskOverwrite).c_str(), isYes) == PromptResult::Value && isYes);
}

ErrorStatus setUpReloaded(XoDbDatabase& drawing) {
    // The set-up runs only on resolved references. After a failure the caller gets the status, but
    // the drawing stays loaded.
    const ErrorStatus status = xoedXrefResolve(&drawing, true);
    if (status == ErrorStatus::Ok)
        Zel::setUpDatabase(&drawing);
    else
        zelPrintFailure(Text::kCopyNotResolved);
    return status;
}

}  // namespace

std::wstring ZelExport::proposedFileName(const Options& options, FileKind kind) {
    const std::wstring file = currentFileName();
    // A drawing without a file name uses its title instead, or the text for untitled drawings.
    // With the prefix "X-" and the suffix "-out", Plan.dwg proposes "X-Plan-out.dxf" for a Dxf.
    const std::wstring base = file.empty() ? currentTitle() : XoPath::withExtension(XoPath::name(file), L"");
    const std::wstring folder = file.empty() ? L"" : XoPath::folder(XoPath::full(file));
    return XoPath::joined(folder.empty() ? xodbHostApplicationServices()->documentsFolder() : folder,
                          options.prefix + base + options.suffix + L'.' + extensionOf(kind));
}

ErrorStatus ZelExport::getFilenameFromUser(std::optional<XoTargetFile>& target, const Options& options,
                                           const FileQuestion& question) {
    // Ends only with an accepted target or with the status of a question that failed or was
    // cancelled.
    for (;;) {
        std::wstring chosen;
        if (const ErrorStatus status = askForName(chosen, options, question); status != ErrorStatus::Ok)
            return status;
        // The folder is checked first, so no target object is made for an unusable one. The object
        // is built in the caller's optional, and a refused one must be reset so that the caller
        // never sees it.
        if (isFolderUsable(chosen, question.isOlderForm) && mayWrite(target.emplace(chosen), options, question))
            return ErrorStatus::Ok;
        target.reset();
    }
}

ErrorStatus ZelExport::getTempFileName(std::wstring& name, FileKind kind) {
    // The folder of the drawing is tried first and the temporary folder second. A drawing without
    // a file name has no folder, and the current directory takes its place.
    const std::wstring own = XoPath::folder(currentFileName());
    for (const std::wstring& folder :
         {own.empty() ? XoPath::full(L".") : own, xodbHostApplicationServices()->tempFolder()})
        if (XoFile::makeTemp(folder, L"Zel", std::wstring(L".") + extensionOf(kind), name) == XoFileStatus::Ok)
            return ErrorStatus::Ok;
    return ErrorStatus::InvalidInput;
}

// A temporary copy is saved without a backup and never opened as a document, so it is the only file of its name.
void ZelExport::removeTempFiles(const std::wstring& name) {
    // An empty name means that no temporary file was made. A failed removal is ignored.
    if (!name.empty())
        XoFile::remove(name);
}

ErrorStatus ZelExport::copyDrawing(XoDbDatabase& source, Database& copy) {
    XoDbDatabase* made = nullptr;
    const ErrorStatus status = source.wblock(made);
    zelBaseReportStatus(status);
    // Takes ownership of the new drawing and frees the one that `copy` held before.
    copy.reset(made);
    return status;
}

ErrorStatus ZelExport::readDrawing(const std::wstring& file, Database& database) {
    // Reading a file needs a database without default contents, because the file brings its own.
    database = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
    ErrorStatus status = database->readDwgFile(file.c_str());
    // Until closeInput has run, objects may still be waiting in the file, which stays open.
    // Afterwards the file can be replaced or deleted.
    if (status == ErrorStatus::Ok)
        status = database->closeInput();
    if (status != ErrorStatus::Ok)
        database.reset();
    return status;
}

ErrorStatus ZelExport::saveAndReload(Database& database, const std::wstring& file) {
    // Has to be read before the reset below frees the drawing. It is set again before
    // setUpReloaded, which resolves the references relative to it.
    const std::wstring ownName = database->getFilename();
    ErrorStatus status = database->saveAs(file.c_str());
    // Freed before the file is read, so the two drawings are never in memory together. The old one
    // is gone even if saving failed.
    database.reset();
    if (status == ErrorStatus::Ok)
        status = readDrawing(file, database);
    if (status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        return status;
    }
    database->setFilename(ownName.c_str());
    return setUpReloaded(*database);
}

ErrorStatus ZelExport::saveAndReload(Database& database) {
    Database reloaded;
    // Modules now store in the drawing what they keep in memory for it.
    ErrorStatus status = xodbEventSink()->saveBegins(database.get(), database->getFilename())
                             ? copyDrawing(*database, reloaded)
                             : ErrorStatus::InvalidInput;
    database = std::move(reloaded);  // before its objects are created, which can be millions
    // If saveBegins refused or the copy failed, the status keeps this from using a pointer that
    // may be null.
    if (status == ErrorStatus::Ok)
        status = database->closeInput();
    if (status == ErrorStatus::Ok)
        return setUpReloaded(*database);
    database.reset();
    return status;
}

ErrorStatus ZelExport::writeExportedDrawing(XoDbDatabase& database, int version, FileKind kind,
                                            const std::wstring& name) {
    // Each kind of file lacks one version: a Dwg can't have kDxfOnlyVersion, and a Dxf can't have
    // the oldest one.
    if (version == (kind == FileKind::Dwg ? kDxfOnlyVersion : int{XoDb::kOldestVersion}))
        return ErrorStatus::InvalidInput;
    // kDxfOnlyVersion isn't in kFileVersions, so it is tested separately. A number between the
    // listed ones, such as 24, is not found and falls back to the current version.
    const bool isOlder = version == kDxfOnlyVersion ||
                         (version < XoDb::kCurrentVersion && std::ranges::count(kFileVersions, version) > 0);
    const int written = isOlder ? version : int{XoDb::kCurrentVersion};
    // Needs a name, though nothing refers to it: a temporary would be destroyed before the writing
    // below begins.
    const XoDbReferencePathsForSave references(database, name);
    return kind == FileKind::Dwg ? database.saveAs(name.c_str(), /*backup=*/true, written)
                                 : database.dxfOut(name.c_str(), kDxfPrecision, written);
}
