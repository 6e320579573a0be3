/*
 * Carries a section request from the user's choices to a stored 2D or 3D result. The entry points
 * build a request, let a section source fill a ZelSectionCollection, and move that collection into
 * the step that stores it. Collecting depends on an order: the request's objects and display set
 * go into the source first, pending updates are settled next, and then the source is opened again
 * and read. A 2D collection is drawn into a stream from which the result is built, while 3D items
 * have their ids fitted to the database and are stored directly. A progress window may be passed
 * through all of this, and it also brings back the user's cancel.
 */
#include "graphics/sections/GenerateSection.h"

#include "base/data/Append.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/relations/Updates.h"
#include "base/sections/Section2dStyle.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "graphics/sections/GenerateSectionPrompter.h"
#include "graphics/sections/ItemFixUps.h"
#include "graphics/sections/SectionLinework.h"
#include "graphics/sections/SectionTexts.h"
#include "host/db/Opened.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using Request = ZelUiDlgGenerateSectionParams;
namespace Text = ZelSectionText;

namespace {

// Upper ends of the progress range that collectAll sets. In generateSection a 2D run goes on using
// the same window for drawing, while a 3D run closes it after collecting.
constexpr int kPositionsOf2d = 300, kPositionsOf3d = 100;

// Shows the progress window for the length of a scope. There is none if no module implements it.
class ProgressScope {
public:
    // Calls showDialog twice with the same record. The first call may put a window into it; if
    // none arrives, m_window stays null and the other methods do nothing. The title is set between
    // the calls, so the window has it by the time it is shown.
    explicit ProgressScope(const wchar_t* title) {
        XoApHostDialog& dialog = *XoApHostDialogZelUiDlgProgressCancel::instance();
        dialog.showDialog(&m_record);  // creates the window
        m_window = m_record.progress;
        if (!m_window)
            return;
        m_window->begin();
        if (title)
            m_window->setTitle(title);
        dialog.showDialog(&m_record);  // shows it
    }
    ~ProgressScope() { close(); }
    ProgressScope(const ProgressScope&) = delete;
    ProgressScope& operator=(const ProgressScope&) = delete;

    ZelUiProgressWindow* window() const { return m_window; }
    // Needs the window, so it answers false once close() has run. Ask before closing.
    bool wasCancelled() const { return m_window && m_window->wasCancelled(); }
    // Empties m_window before closing, so an explicit close() followed by the destructor closes
    // the window once.
    void close() {
        if (ZelUiProgressWindow* window = std::exchange(m_window, nullptr))
            window->close();
    }

private:
    ZelUiDlgProgressCancelParams m_record;
    ZelUiProgressWindow* m_window = nullptr;
};

struct StyleSettings {
    std::vector<XoCmColor> hiddenLineColors;
    bool showsHidden = false, keepsObjectProperties = false;
};

// A style that can't be opened, such as a null id, gives the defaults: no hidden lines, no hidden
// line colors and no kept object properties.
StyleSettings settingsOf(XoDbObjectId styleId) {
    const XoDbOpened<ZelDbSection2dStyle> style(styleId);
    if (!style)
        return {};
    StyleSettings settings{{}, style->showsHidden(), style->keepsObjectProperties()};
    for (const ZelDbSection2dStyle::Component& component : style->components())
        if (component.flags & ZelDbSection2dStyle::Component::kHiddenLines)
            settings.hiddenLineColors.push_back(component.keyColor);
    return settings;
}

// Takes the collection by value and uses it up in two steps: the items are moved into the drawing,
// the surfaces later into the build. If there is no stream or the drawing fails, this function
// builds nothing.
void store2d(const Request& request, XoDbObjectId sourceId, ZelSectionCollection collection, const wchar_t* layerKey,
             ZelUiProgressWindow* window, XoDbObjectId& resultId, XoGeBox2d& extents, bool keepsLastPicture = false) {
    const StyleSettings style = settingsOf(request.styleId);
    XoGeVector3d offset;
    const auto stream =
        createSectionStream(sourceId, offset, collection.items, style.hiddenLineColors, style.showsHidden);
    if (!stream)
        return;
    // The surfaces go in by address because they are still needed for the build below; moving them
    // here would leave the build without any.
    if (drawSectionItems(*stream, std::move(collection.items), window, &collection.surfaces,
                         collection.surfaceTransform, request.displaySetId, style.keepsObjectProperties)) {
        ZelSection2dBuild build{sourceId, layerKey, offset.length(), std::move(collection.surfaces),
                                collection.zoneCount};
        build.keepsLastPicture = keepsLastPicture;
        zelBaseReportStatus(buildSection2dResult(*stream, request, std::move(build), resultId, extents));
    }
    // Reached whether or not the drawing succeeded, so the stream is given back on both paths. The
    // early return above has no stream to release.
    releaseSectionStream(*stream);
}

// The ids in the items are fitted to the source's database before either branch stores them. The
// class, the layer key and the insertion point matter for a new result only; a replaced one is
// found by request.resultId.
void store3d(const Request& request, XoDbObjectId sourceId, ZelSectionItems items, XoRxClass* resultClass,
             const wchar_t* layerKey) {
    fixItemsForDatabase(sourceId.database(), items);
    zelBaseReportStatus(
        request.mode == ZelSectionMode::kReplace
            ? replaceSection3dResult(std::move(items), sourceId, request.resultId)
            : createSection3dResult(std::move(items), sourceId, resultClass, layerKey, request.insertionPoint));
}

// Stops at the first failing step and returns its status, so the display set is not touched if one
// of the object lists was refused. The write access ends with this function, before collectFrom
// opens the source for reading.
ErrorStatus storeInSource(const Request& request, XoDbObjectId sourceId) {
    const XoDbOpened<ZelDbSectionSource> source(sourceId, XoDb::OpenMode::ForWrite);
    ErrorStatus status = source ? source->setIncludedObjects(request.includedObjects) : source.status();
    if (status == ErrorStatus::Ok)
        status = source->setExcludedObjects(request.excludedObjects);
    return status == ErrorStatus::Ok ? source->setDisplaySetId(request.displaySetId) : status;
}

// Otherwise the changes made so far would flag the fresh result as out of date when the command ends.
void settlePendingChanges(XoDbDatabase* database) {
    if (ZelUpdateController* updates = zelBaseSession()->updates(database))
        updates->commandFinished();
}

// Expects collection.is2d to be set already, since the source is told by it what to collect. The
// items, the surfaces and their transform are filled in place.
ErrorStatus collectFrom(XoDbObjectId sourceId, ZelSectionCollection& collection, ZelUiProgressWindow* window,
                        bool& isCancelled) {
    const XoDbOpened<ZelDbSectionSource> source(sourceId);
    if (!source)
        return source.status();
    collection.zoneCount = source->zoneCount();
    // The return value tells the source whether to stop. Nothing sets isCancelled back to false,
    // so after one cancel each further call answers true as well.
    const auto progress = [&](int position) {
        sectionProgressCallback(position, &isCancelled, window);
        return isCancelled;
    };
    return source->collect(collection.items, collection.is2d, progress, &collection.surfaces,
                           collection.surfaceTransform);
}

void dropDefinitionPoints(ZelSectionItems& items) {
    const XoDbObjectId layer =
        xodbWorkingDatabase() ? xodbLayerId(*xodbWorkingDatabase(), L"Defpoints") : XoDbObjectId();
    // The null test matters: without a working database or such a layer, the id is null, and items
    // that have no layer would compare equal to it and be dropped.
    std::erase_if(items, [&](const auto& item) { return !layer.isNull() && item->traits.layer == layer; });
}

// Returns whether there was a 2D result that is now erased.
bool eraseReplacedResult(const Request& request) {
    if (request.mode != ZelSectionMode::kReplace)
        return false;
    // An id that doesn't open as a 2D result counts as no result, and the caller then prints the
    // plain message.
    const XoDbOpened<ZelDbSection2dResult> result(request.resultId, XoDb::OpenMode::ForWrite);
    if (!result)
        return false;
    const ErrorStatus status = result->erase();
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

// Returns false after a failure or a cancel, which was reported.
bool collectAll(const Request& request, XoDbObjectId sourceId, ZelSectionCollection& collection,
                ZelUiProgressWindow* window) {
    // Comes first because the progress range below and collectFrom both depend on it.
    collection.is2d = request.kind == ZelSectionKind::k2d;
    if (window) {
        window->setMessage(zelText(Text::kCollecting).c_str());
        window->setRange(collection.is2d ? kPositionsOf2d : kPositionsOf3d);
    }
    bool isCancelled = false;
    ErrorStatus status = storeInSource(request, sourceId);
    if (status == ErrorStatus::Ok) {
        // Has to stand between storing and collecting: the source was just changed, and the result
        // does not exist yet.
        settlePendingChanges(sourceId.database());
        status = collectFrom(sourceId, collection, window, isCancelled);
    }
    // Applies to 3D alone; a 2D collection keeps its items on that layer.
    if (status == ErrorStatus::Ok && !collection.is2d)
        dropDefinitionPoints(collection.items);
    // This status has a message of its own, which is printed even after a cancel. Other statuses
    // are passed on unless the user cancelled, so stopping on purpose brings up no error message.
    if (status == ErrorStatus::FileNotFound)
        zelPrintFailure(Text::kReferenceNotLoaded);
    else if (!isCancelled)
        zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

}  // namespace

// Calls collectAll directly instead of collectSectionItems, because the latter erases a replaced
// 2D result and prints a message when there are no items.
void refreshSection2dResult(XoDbObjectId resultId) {
    Request request(/*dialog=*/false, /*commandLine=*/false);
    XoDbObjectId sourceId;
    fillGenerateSectionParams(request, sourceId, resultId);
    // The request goes through the dialog service even though its dialog flag is false; a status
    // other than Ok ends the refresh before the source is touched.
    if (XoApHostDialogZelUiDlgGenerateSection::instance()->showDialog(&request) != ErrorStatus::Ok)
        return;
    const ProgressScope progress(L"");
    ZelSectionCollection collection;
    XoGeBox2d extents;
    if (collectAll(request, sourceId, collection, progress.window()) && !collection.items.empty())
        store2d(request, sourceId, std::move(collection), nullptr, progress.window(), resultId, extents,
                /*keepsLastPicture=*/true);
}

void generateSection(XoDbObjectId& sourceId, XoDbObjectId resultId, XoRxClass* class3d, const wchar_t* layerKey3d,
                     const wchar_t* layerKey2d, bool dialog, const wchar_t* progressTitle, bool commandLine) {
    Request request(dialog, commandLine);
    fillGenerateSectionParams(request, sourceId, resultId);
    // The order counts: the command-line stage may turn the dialog off or on in the request, and
    // the dialog service reads the request after that. If the first stage is refused, the second
    // is not called.
    if (!ZelGenerateSectionPrompter(&request).run() ||
        XoApHostDialogZelUiDlgGenerateSection::instance()->showDialog(&request) != ErrorStatus::Ok)
        return;

    // Opened after the questions, so it doesn't cover them. The text made by zelText lives until
    // the constructor has returned, which is as long as the title is used.
    ProgressScope progress(progressTitle ? progressTitle : zelText(Text::kProgressTitle).c_str());
    ZelSectionCollection collection;
    if (!collectSectionItems(request, sourceId, collection, progress.window()))
        return;
    if (collection.is2d) {
        XoGeBox2d extents;
        store2d(request, sourceId, std::move(collection), layerKey2d, progress.window(), resultId, extents);
    } else {
        // The window has no further use in this branch, as store3d doesn't take one. The
        // destructor's later close() finds nothing to do.
        progress.close();
        store3d(request, sourceId, std::move(collection.items), class3d, layerKey3d);
    }
}

// Skips both the prompter and the dialog service, so whatever the request needs beyond its
// defaults has to be set here.
void generateElevation(XoDbObjectId sourceId, const XoDbObjectIdArray& objects, XoDbObjectId displaySetId,
                       XoDbObjectId styleId, XoDbObjectId& resultId, XoGeBox2d& extents, bool& wasCancelled,
                       const wchar_t* progressTitle) {
    Request request(/*dialog=*/false, /*commandLine=*/false);
    request.mode = ZelSectionMode::kNew;
    request.styleId = styleId;
    request.displaySetId = displaySetId;
    request.includedObjects = objects;
    request.sourceObjects = sectionSourceObjects(sourceId);

    const ProgressScope progress(progressTitle);
    ZelSectionCollection collection;
    if (collectSectionItems(request, sourceId, collection, progress.window()))
        store2d(request, sourceId, std::move(collection), L"ELEV", progress.window(), resultId, extents);
    // Read while the scope still holds the window, and after store2d, so that a cancel during
    // drawing counts too. Without a window it is false.
    wasCancelled = progress.wasCancelled();
}

// A successful run without items still returns false, so callers can go straight on to storing
// when they get true.
bool collectSectionItems(const Request& request, XoDbObjectId sourceId, ZelSectionCollection& collection,
                         ZelUiProgressWindow* window) {
    if (!collectAll(request, sourceId, collection, window))
        return false;
    if (!collection.items.empty())
        return true;
    // The erasing happens inside this condition and also picks the message. With kNew nothing is
    // erased and kNothingToSection is printed; with kReplace and a 2D result that could be erased
    // it is kFormerSectionErased.
    zelPrintFailure(eraseReplacedResult(request) ? Text::kFormerSectionErased : Text::kNothingToSection);
    return false;
}

// Only ever raises the flag, so the caller must start it at false, as collectAll does. The flag
// may be null; the window is then still finished as cancelled.
void sectionProgressCallback(int position, bool* isCancelled, ZelUiProgressWindow* window) {
    if (!window)
        return;
    window->setPosition(position);
    if (!window->cancelRequested())
        return;
    if (isCancelled)
        *isCancelled = true;
    window->finish(true);
}

ErrorStatus createSection3dResult(ZelSectionItems items, XoDbObjectId sourceId, XoRxClass* resultClass,
                                  const wchar_t* layerKey, const XoGePoint3d& insertionPoint) {
    // Checked before anything is created, so a wrong class leaves the database as it was.
    if (resultClass && !resultClass->isDerivedFrom(ZelDbSection3dResult::desc()))
        return ErrorStatus::WrongClass;
    std::unique_ptr<ZelDbSection3dResult> result(resultClass ? xoCast<ZelDbSection3dResult>(resultClass->create())
                                                             : new ZelDbSection3dResult);
    if (!result)
        return ErrorStatus::WrongClass;
    XoDbDatabase* database = sourceId.database();
    result->setDatabaseDefaults(database);
    if (layerKey)
        Zel::applyLayerKey(*result, layerKey, database);  // on failure it stays on the current layer
    result->setItems(std::move(items));
    result->setSourceId(sourceId);
    // With an insertion point of (10, 5, 0) and a source at (4, 5, 0) the result moves by (6, 0,
    // 0). If the source can't be opened, the result is still added, but without being moved.
    if (const XoDbOpened<ZelDbSectionSource> source(sourceId); source)
        result->transformBy(XoGeMatrix3d::translation(insertionPoint - source->location()));
    return Zel::appendToCurrentSpace(std::move(result), nullptr, database);
}

// Changes the existing object, so its id stays valid for whatever refers to it. No layer, class or
// position is applied here, and the source is set only once the items were accepted.
ErrorStatus replaceSection3dResult(ZelSectionItems items, XoDbObjectId sourceId, XoDbObjectId resultId) {
    const XoDbOpened<ZelDbSection3dResult> result(resultId, XoDb::OpenMode::ForWrite);
    const ErrorStatus status = result ? result->setItems(std::move(items)) : result.status();
    return status == ErrorStatus::Ok ? result->setSourceId(sourceId) : status;
}

void deleteSectionItems(ZelSectionItems& items) {
    items.clear();
}
