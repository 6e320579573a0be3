// The exporter's options and its explode pass. ExportPipeline.cpp has the way from the user's request to the file.
#include "export/ObjectExploderImp.h"

#include "app/Entry.h"
#include "base/purge/ProductClasses.h"
#include "base/units/DwgSetup.h"
#include "export/ExportTexts.h"
#include "export/pass/BlockReferences.h"
#include "export/pass/CleanUp.h"
#include "export/pass/ObjectExplode.h"
#include "export/pass/Proxies.h"
#include "export/pass/SymbolNames.h"
#include "export/pass/ViewportBlocks.h"
#include "export/pass/Xrefs.h"
#include "host/ap/DocumentManager.h"
#include "host/db/xref/ExternalReferences.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;
using namespace ZelExport;

const wchar_t* ZelObjectExploderImp::defaultPrefix = L"VOLO-";

namespace {

// Prepares the viewport blocks first and explodes the block references only if that worked.
ErrorStatus explodeProductObjects(Pass& pass) {
    if (const ErrorStatus status = prepareViewportBlocks(pass); status != ErrorStatus::Ok)
        return status;
    // Needs a name, because a temporary would end before the explode on the next line begins.
    const StoppedScheduleTables tables(pass.database);
    return explodeBlockReferences(pass);
}

}  // namespace

ZelObjectExploderImp::Options& ZelObjectExploderImp::Options::operator=(const Options& other) {
    // Assigns the base part only. The copy constructor, in contrast, takes over thoroughRemoval as
    // well.
    ZelExport::Options::operator=(other);
    return *this;
}

void ZelObjectExploderImp::setUpOptions(XoDbDatabase* database, int version) {
    if (database)
        ZelExport::setUpOptions(m_options, *database, version);
}

// Runs the whole explode: lock the document, bind references, unlock layers, replace proxies, then
// explode and clean up in bulk. A step that fails returns its status at once and undoes nothing.
ErrorStatus ZelObjectExploderImp::explodeDatabase(XoDbDatabase* database) {
    ZelDocLockWrite access(database);
    if (const ErrorStatus status = access.lockAndSetCurrent(true); status != ErrorStatus::Ok)
        return status;
    // Looked up after the lock call above, which may have changed the current document.
    if (!database && xoapCurrentDocument())
        database = xoapCurrentDocument()->database();
    if (!database)
        return ErrorStatus::NoDatabase;

    // Decides two things: in place, external references are not bound here, and
    // stripProductExtendedData later gets false.
    const bool isInPlace = activeExplodeType() == kExplodingInPlace;
    if (m_options.hasResolvedXrefs && !isInPlace)
        if (const ErrorStatus status = bindXrefs(*database, collectTopLevelXrefs(*database), m_options);
            !mayContinueAfterBinding(status))
            return status;
    // Comes after the binding, which can bring in further layers, and lasts until the bulk run has
    // ended.
    const UnlockedLayers unlocked(*database);
    Pass pass{*database, m_options, m_blockNumbers};
    if (m_options.thoroughRemoval)
        explodeProxies(pass);
    return runInBulk(*database, [&] { return explodeAndCleanUp(pass, isInPlace); });
}

// Shortening follows the explode, so that it also meets the names of blocks made there. The last
// three steps are reached only after a successful clean-up.
ErrorStatus ZelObjectExploderImp::explodeAndCleanUp(Pass& pass, bool isInPlace) {
    XoDbDatabase& database = pass.database;
    if (const ErrorStatus status = explodeProductObjects(pass); !succeeded(status, ZelExportText::kExplodeFailed))
        return status;
    if (m_options.shortNames)
        if (const ErrorStatus status = shortenSymbolNames(database, m_options);
            !succeeded(status, ZelExportText::kShorteningFailed))
            return status;
    const CleanUpRules rules{.verbose = m_options.verbose, .erasesAllObjects = m_options.thoroughRemoval};
    if (const ErrorStatus status = cleanUp(database, rules); !succeeded(status, ZelExportText::kCleanUpFailed))
        return status;
    Zel::forgetProductClasses(database);
    stripProductExtendedData(database, !isInPlace);
    clearViewportDisplayConfigurations(database);
    return ErrorStatus::Ok;
}

// Reads the source from the file that the database names, so it holds the drawing as last saved,
// without later changes in memory.
ErrorStatus ZelObjectExploderImp::openSourceCopy(XoDbDatabase* database, int version) {
    // The tracker is cleared before the copy it refers to is destroyed. Clearing both first also
    // keeps a failed call from leaving an earlier source behind.
    m_tracker = {};
    m_sourceCopy.reset();
    setUpOptions(database, version);
    ErrorStatus status = database ? readDrawing(database->getFilename(), m_sourceCopy) : ErrorStatus::NoDatabase;
    if (status == ErrorStatus::Ok)
        status = xoedXrefResolve(m_sourceCopy.get(), true);
    if (status != ErrorStatus::Ok) {
        // Without a copy, explodeWithSourceCopy answers InvalidInput, so a source with unresolved
        // references is not used.
        m_sourceCopy.reset();
        zelBaseReportStatus(status);
        return status;
    }
    Zel::setUpDatabase(m_sourceCopy.get());
    // The tracker gets a plain pointer, while m_sourceCopy stays the owner and has to live as long
    // as the tracker uses it.
    m_tracker.setSource(m_sourceCopy.get());
    m_tracker.setDestination(database);
    return ErrorStatus::Ok;
}

ErrorStatus ZelObjectExploderImp::explodeWithSourceCopy(XoDbDatabase* database) {
    if (!m_sourceCopy)
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = explodeDatabase(database);
    // The source serves one explode, whether that succeeds or not. A second call needs
    // openSourceCopy again.
    m_tracker = {};
    m_sourceCopy.reset();
    return status;
}
