#pragma once

#include "export/ChangeTracker.h"
#include "export/ExportFiles.h"
#include "export/pass/Pass.h"

// Turns a drawing with product objects into a plain drawing that looks the same without the product. One exporter
// serves one export or one packaged drawing. The steps are the functions of the namespace ZelExport, which other
// modules may call as well; export/pass/Pass.h gives an overview.
class ZelObjectExploderImp {
public:
    static const wchar_t* defaultPrefix;

    struct Options : ZelExport::Options {
        Options() { prefix = defaultPrefix; }
        Options(const Options&) = default;
        Options& operator=(const Options& other);  // keeps thoroughRemoval

        bool thoroughRemoval =
            true;  // Replaces proxies, and erases the product's objects even if others refer to them.
    };

    Options& options() { return m_options; }
    void setUpOptions(XoDbDatabase* database, int version);  // does nothing for null

    // ---- exporting the current drawing, which stays as it is ----
    // Both return InvalidInput during a reference edit and if the user names no file. Cancelling the options is Ok.
    Volo::ErrorStatus exportToMorvaneCommandLine();
    // With `mayUseDialog` the variable FILEDIALOG decides how the file is asked for. An existing file is replaced.
    Volo::ErrorStatus exportToMorvane(int version, ZelExport::FileKind kind, bool mayUseDialog);
    // Nothing is written after a failure.
    Volo::ErrorStatus exportToMorvane_Guts(const XoTargetFile& target, int version, ZelExport::FileKind kind);

    // ---- exploding a drawing in place ----
    // Null means the current document's drawing. After a failure the drawing is partly exploded.
    Volo::ErrorStatus explodeDatabase(XoDbDatabase* database);
    // Sets up the options for a packaged drawing and reads its file as the source.
    Volo::ErrorStatus openSourceCopy(XoDbDatabase* database, int version);
    Volo::ErrorStatus explodeWithSourceCopy(XoDbDatabase* database);  // InvalidInput without a source

private:
    void loadSettings();
    void saveSettings(int version) const;
    Volo::ErrorStatus makeWorkingCopy(XoDbDatabase& source);
    Volo::ErrorStatus writeWorkingCopy(const XoTargetFile& target, int version, ZelExport::FileKind kind,
                                       const XoDbSummaryInfo& summary);
    Volo::ErrorStatus explodeAndCleanUp(ZelExport::Pass& pass, bool isInPlace);

    Options m_options;
    ZelDbChangeTracker m_tracker;
    ZelExport::Database m_sourceCopy, m_workingCopy;
    ZelExport::BlockNumbers m_blockNumbers;
};
