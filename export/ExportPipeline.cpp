// The way from the user's request to the written file. Every change happens in a copy of the drawing.
#include "app/ExplodeTypeScope.h"
#include "app/subsystems/Graphics.h"
#include "base/app/Messages.h"
#include "base/app/VariableNames.h"
#include "export/ExportPrompts.h"
#include "export/ExportSettings.h"
#include "export/ModelSpaceSwitcher.h"
#include "export/ObjectExploderImp.h"
#include "host/db/objects/Layout.h"
#include "host/ed/commands/HostCommands.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;
using namespace ZelExport;

namespace {

// Saving drops what nothing owns, and reading lets every object set itself up as in a freshly opened drawing.
constexpr int kCleaningRounds = 2;

void makePreview(XoDbDatabase& database) {
    int wantsPreview = 0;
    if (Zelu::getSysVar(L"RASTERPREVIEW", wantsPreview) != ErrorStatus::Ok || wantsPreview < 1)
        return;
    xodbMakeDrawingPreviewParams record;
    record.database = &database;
    record.flag = true;
    XoApHostDialogxodbMakeDrawingPreview::instance()->showDialog(&record);  // The file is usable without a preview.
}

}  // namespace

void ZelObjectExploderImp::loadSettings() {
    const ZelExportSettings settings = ZelExportSettings::load();
    m_options.bindXrefs = settings.bindXrefs;
    m_options.bindType = settings.bindsAsInsert ? kInsert : kBind;
    m_options.prefix = settings.prefix;
    m_options.suffix = settings.suffix;
    m_options.maintain = settings.maintain;
}

void ZelObjectExploderImp::saveSettings(int version) const {
    ZelExportSettings{.bindXrefs = m_options.bindXrefs,
                      .bindsAsInsert = m_options.bindType == kInsert,
                      .maintain = m_options.maintain,
                      .version = version,
                      .prefix = m_options.prefix,
                      .suffix = m_options.suffix}
        .save();
}

ErrorStatus ZelObjectExploderImp::exportToMorvaneCommandLine() {
    if (refEditActive())
        return ErrorStatus::InvalidInput;
    m_options.commandLine = true;
    loadSettings();
    int version = ZelExportSettings::load().version;
    listSettings(m_options, version);
    if (!askForOptions(m_options, version))
        return ErrorStatus::Ok;
    std::optional<XoTargetFile> target;
    if (const ErrorStatus status = getFilenameFromUser(target, m_options, {.asksBeforeOverwrite = true});
        status != ErrorStatus::Ok)
        return status;
    saveSettings(version);
    return exportToMorvane_Guts(*target, version, FileKind::Dwg);
}

ErrorStatus ZelObjectExploderImp::exportToMorvane(int version, FileKind kind, bool mayUseDialog) {
    if (refEditActive())
        return ErrorStatus::InvalidInput;
    int usesDialog = 0;
    if (mayUseDialog)
        if (const ErrorStatus status = Zelu::getSysVar(Zel::Variable::kFileDialog, usesDialog, xodbWorkingDatabase());
            status != ErrorStatus::Ok) {
            zelBaseReportStatus(status);
            return status;
        }
    m_options.commandLine = usesDialog == 0;
    loadSettings();
    std::optional<XoTargetFile> target;
    const ErrorStatus status = getFilenameFromUser(target, m_options, {.kind = kind});
    return status == ErrorStatus::Ok ? exportToMorvane_Guts(*target, version, kind) : status;
}

ErrorStatus ZelObjectExploderImp::exportToMorvane_Guts(const XoTargetFile& target, int version, FileKind kind) {
    const ZelExplodeTypeScope explodeType(kExportingCopy);
    const ZelModelSpaceSwitcher switcher;
    XoDbDatabase* const source = xodbWorkingDatabase();
    m_tracker.setSource(source);
    XoDbSummaryInfo summary;
    ErrorStatus status = xodbGetSummaryInfo(source, summary);
    if (status == ErrorStatus::Ok)
        status = makeWorkingCopy(*source);
    if (status != ErrorStatus::Ok)
        return status;
    setUpOptions(m_workingCopy.get(), version);
    m_tracker.setDestination(m_workingCopy.get());
    status = explodeDatabase(m_workingCopy.get());
    if (status == ErrorStatus::Ok && m_options.bindXrefs)
        xoedReportReferenceProblems(*m_workingCopy);  // What is missing stays a reference.
    if (switcher.hasLeftSheet())
        enterPaperSpace(m_workingCopy.get());  // The copy was made inside the viewport.
    return status == ErrorStatus::Ok ? writeWorkingCopy(target, version, kind, summary) : status;
}

ErrorStatus ZelObjectExploderImp::makeWorkingCopy(XoDbDatabase& source) {
    ErrorStatus status = copyDrawing(source, m_workingCopy);
    for (int round = 0; round < kCleaningRounds && status == ErrorStatus::Ok; ++round)
        status = saveAndReload(m_workingCopy);
    if (status == ErrorStatus::Ok)
        bringUpToDate(*m_workingCopy);
    return status;
}

// A fresh copy has none of the data that the product keeps in memory for a drawing and would store on saving.
ErrorStatus ZelObjectExploderImp::writeWorkingCopy(const XoTargetFile& target, int version, FileKind kind,
                                                   const XoDbSummaryInfo& summary) {
    Database plain;
    if (const ErrorStatus status = copyDrawing(*m_workingCopy, plain); status != ErrorStatus::Ok)
        return status;
    // There can be millions of lines, so no more than one copy of them is kept while the file is written.
    m_tracker.setDestination(nullptr);
    m_workingCopy.reset();
    plain->closeInput();  // An object that can't be read makes the writing fail.
    if (!xoedTakeTarget(target, *plain))
        return ErrorStatus::FileChanged;
    makePreview(*plain);
    ErrorStatus status = xodbPutSummaryInfo(plain.get(), summary);
    if (status == ErrorStatus::Ok)
        status = writeExportedDrawing(*plain, version, kind, target.path());
    zelBaseReportStatus(status);
    return status;
}
