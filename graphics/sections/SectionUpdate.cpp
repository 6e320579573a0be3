/*
 * Updates flagged 2D section results in a drawing and in the drawings below it, deepest references
 * first. The entry functions lock the drawing with undo recording off, let relations follow
 * changed reference contents, and then send a ReferenceUpdater through the reference graph. With a
 * reload list, the updater may rewrite a reference's file through a separate copy and list its
 * name; otherwise, or if that fails, it changes the loaded reference in memory. The copy is
 * brought up to date by the same functions but without a reload list, so updating one file never
 * leads to rewriting another. Listed references are reloaded at the very end, once no database
 * pointer from the walk is needed.
 */
#include "graphics/sections/SectionUpdate.h"

#include <functional>
#include <list>

#include "app/documents/CoreDatabaseData.h"
#include "base/relations/OutdatedSections.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/SectionSource.h"
#include "base/sections/ShownFiles.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "graphics/sections/GenerateSection.h"
#include "graphics/sections/SectionTexts.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/OwnSymbolsScope.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/db/xref/ShownChanges.h"
#include "host/rx/DynamicLinker.h"
#include "system/process/Failures.h"
#include "util/documents/DocLockWrite.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

// Compares the class pointers directly, so objects of derived classes are not found. The predicate
// runs only after the class has matched. A null database gives Ok and leaves the list as it was.
ErrorStatus collectInLayouts(XoDbDatabase* db, const XoRxClass* exactClass,
                             const std::function<bool(XoDbObjectId)>& isWanted, XoDbObjectIdArray& ids) {
    if (!db)
        return ErrorStatus::Ok;
    const XoDbOpened<XoDbSymbolTable> blocks(db->tableId(XoDbTable::Blocks));
    if (!blocks)
        return blocks.status();
    for (const XoDbObjectId blockId : blocks->records())
        if (const XoDbOpened<XoDbBlockTableRecord> block(blockId); block && block->isLayout())
            for (const XoDbObjectId id : block->entityIds())
                if (id.runtimeClass() == exactClass && isWanted(id))
                    ids.append(id);
    return ErrorStatus::Ok;
}

// Returns the results that can be updated, also those that have become out of date while the drawing was closed. Those
// on locked layers stay as they are.
XoDbObjectIdArray outOfDateResultsOf(XoDbDatabase* db) {
    XoDbObjectIdArray results;
    ZelRelationGraph* graph = zelBaseSession()->relationGraph(db);
    // The candidates come from the relation graph here, whereas collectOutOfDateSectionResults
    // searches the layouts.
    if (graph && db->dbInstanceCount(ZelDbSection2dResult::desc()) > 0)
        graph->objectsOfClass(ZelDbSection2dResult::desc(), results);
    if (results.isEmpty())
        return results;
    const ZelShownFiles present(db);
    // A result can be outdated by its flag or by changed files. Both tests need a result that
    // opens, so isOnLockedLayer is not reached for one that doesn't.
    std::erase_if(results, [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbSection2dResult> result(id);
        const bool isOutdated = isSection2dResultOutOfDate(id) ||
                                (result && result->files(present) == ZelDbSection2dResult::Files::Changed);
        return !isOutdated || result->isOnLockedLayer();
    });
    return results;
}

// Results that were chosen because of changed files must be flagged before this call, since
// updateSection2dResult skips what has no flag.
void updateAll(const XoDbObjectIdArray& results) {
    for (const XoDbObjectId id : results)
        updateSection2dResult(id);
}

// Returns false if the loaded drawing must be updated instead: the file has no overlays, or can't be read or saved.
bool updateFile(const std::wstring& path, bool& isReloadDue) {
    XoDbDatabase copy({.defaultContents = false, .withoutDocument = true});
    XoDbObjectIdArray overlays, results;
    if (copy.readDwgFile(path.c_str()) != ErrorStatus::Ok || copy.closeInput() != ErrorStatus::Ok ||
        collectOverlayReferences(&copy, overlays) != ErrorStatus::Ok || overlays.isEmpty())
        return false;
    // Without its references the copy can't be regenerated, so the file is left alone. The
    // caller's isReloadDue keeps its value here, as it does when the file has no outdated results.
    if (xoedXrefResolve(&copy, true) != ErrorStatus::Ok)
        return true;
    Zel::setUpDatabase(&copy);
    bringUpToDate(copy);
    collectOutOfDateSectionResults(&copy, results);
    if (results.isEmpty())
        return true;
    // Raised here but never cleared, because the caller may already have set it for results that
    // are out of date in the loaded drawing.
    isReloadDue = true;
    updateAll(results);
    // A result that is still flagged was not regenerated. If that holds for all of them, there is
    // nothing new to write; if one of three succeeded, the file is saved.
    if (std::all_of(results.begin(), results.end(), isSection2dResultOutOfDate))
        return true;
    const ErrorStatus status = copy.saveAs(path.c_str(), /*backup=*/true);
    // After a failed save the function returns false, and the caller falls back to updating the
    // loaded drawing in memory.
    if (status != ErrorStatus::Ok)
        xoutReportFailure(xoFormat(zelText(ZelSectionText::kReferenceNotSaved), path, voloErrorStatusText(status)));
    return status == ErrorStatus::Ok;
}

// Returns the reference and those below it.
std::vector<XoDbDatabase*> withReferencesOf(XoDbDatabase& reference) {
    XoDbXrefGraph graph;
    xoedGetCurDwgXrefGraph(&reference, graph, /*includeGhosts=*/false);  // empty if it has no references
    std::vector<XoDbDatabase*> drawings{&reference};
    // Node 0 stands for the reference itself, which the list already holds.
    for (int i = 1; i < graph.numNodes(); ++i)
        drawings.push_back(graph.xrefNode(i)->database());
    return drawings;
}

// Within its scope, a reference and those below it have their own layers. What the drawing that shows them has frozen
// or locked must not change their sections.
class OwnLayersScope {
public:
    explicit OwnLayersScope(XoDbDatabase& reference) {
        for (XoDbDatabase* drawing : withReferencesOf(reference))
            m_scopes.emplace_back(*drawing);
    }

private:
    // A list builds each scope in place and never moves it, so the scopes stay at their addresses
    // until the whole list is destroyed.
    std::list<XoDbOwnSymbolsScope> m_scopes;
};

// Takes a snapshot that pairs each drawing's number with its savedEditsInPlace, for comparison
// with a stored one. Drawings without this data are left out.
ZelDatabaseDataZelCore::Contents contentsOf(XoDbDatabase& drawing) {
    ZelDatabaseDataZelCore::Contents contents;
    for (XoDbDatabase* shown : withReferencesOf(drawing))
        if (const ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(shown))
            contents.emplace(shown->modelSpaceId().drawingNumber(), data->savedEditsInPlace);
    return contents;
}

// Returns whether the reference shows something else than at the last call for it.
bool hasOtherContents(XoDbDatabase& reference) {
    ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(&reference);
    const ZelDatabaseDataZelCore::Contents contents = contentsOf(reference);
    // Asking also stores the new snapshot, so a second call without a change in between returns
    // false. Without data there is nothing to compare, and the answer is false.
    return data && std::exchange(data->upToDateContents, contents) != contents;
}

// Updates what follows others in the references, unless all of them are as at the last call.
void followNewContents(XoDbDatabase& host) {
    ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(&host);
    const ZelDatabaseDataZelCore::Contents contents = contentsOf(host);
    // Tests for inclusion, not equality, so a reference that has merely gone away triggers
    // nothing. If the former snapshot held A and B, then A alone is included in it, but A and C,
    // or A with a new edit value, is not. The new snapshot is stored in each case.
    if (data && !std::ranges::includes(std::exchange(data->upToDateContents, contents), contents))
        zelBaseFollowWithinReferences(&host);
}

// Updates results in a reference, but not in its file. They stay flagged as out of date, as in the file, so that they
// are updated again when the drawing shows something else.
void updateInMemory(XoDbDatabase& reference, const XoDbObjectIdArray& results) {
    const auto flag = [&] {
        for (const XoDbObjectId id : results)
            if (const XoDbOpened<ZelDbSection2dResult> result(id, XoDb::OpenMode::ForWrite); result)
                result->setOutOfDateState(ZelDbSection2dResult::kOutOfDate);
    };
    xodbChangeForShowing(reference, [&] {
        flag();  // those that are current in the file
        // Needs the flags set just before, because unflagged results are skipped. They are set
        // again afterwards, since an update may clear them.
        updateAll(results);
        flag();
    });
}

bool isOnlyOverlaid(const XoDbDatabase& reference) {
    // Also true if no block shows the reference, which is then skipped. A block that can't be
    // opened counts as not overlaid, so its reference is still updated.
    return std::ranges::all_of(xodbBlocksShowing(reference), [](XoDbObjectId id) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        return block && block->isFromOverlayReference();
    });
}

bool showsOneOf(XoDbObjectId resultId, const XoDbObjectIdArray& references) {
    // A result or source that can't be opened counts as showing none of them. Testing the directly
    // included objects is enough, because the list passed in also holds references to blocks with
    // an overlay deeper inside.
    const XoDbOpened<ZelDbSection2dResult> result(resultId);
    const XoDbOpened<ZelDbSectionSource> source(result ? result->sourceId() : XoDbObjectId());
    return source && std::ranges::any_of(source->includedObjects(),
                                         [&](XoDbObjectId shown) { return references.contains(shown); });
}

// Walks the references depth first, each drawing once. Leaves out overlays, which are shown as they were saved.
class ReferenceUpdater {
public:
    // Without a reload list, no file is changed.
    explicit ReferenceUpdater(XoArray<std::wstring>* reloadList) : m_reloadList(reloadList) {}

    void updateReferencesOf(XoDbDatabase* db) {
        // Marked before its references are walked, so that circular references end here instead of
        // recursing forever.
        m_visited.insert(db);
        XoDbXrefGraph graph;
        const XoDbXrefGraphNode* node = xoedGetCurDwgXrefGraph(db, graph, /*includeGhosts=*/false) == ErrorStatus::Ok
                                            ? graph.xrefNode(db)
                                            : nullptr;
        for (int i = 0; node && i < node->numOut(); ++i)
            update(node->out(i)->database());
    }

    void update(XoDbDatabase* reference) {
        if (!reference || m_visited.contains(reference) || isOnlyOverlaid(*reference))
            return;
        // Those below come first, because sections in this drawing may show them.
        updateReferencesOf(reference);
        // hasOtherContents stands first in its condition so that the snapshot is refreshed
        // whenever the drawing has results, whatever the other tests say. With a reload list the
        // work goes on even if nothing has changed.
        if (reference->dbInstanceCount(ZelDbSection2dResult::desc()) == 0 ||
            (!hasOtherContents(*reference) && !xodbMustRenewShownChanges(*reference) && !m_reloadList))
            return;
        // Earlier in-memory updates must be undone before the results are judged, and the
        // reference's own layers must be in force by then too, since results on locked layers are
        // dropped. The layer scope lasts until the updates below are done.
        xodbTakeBackShownChanges(*reference);
        const OwnLayersScope ownLayers(*reference);
        XoDbObjectIdArray results = outOfDateResultsOf(reference), overlays;
        // If the overlays can't be collected, the drawing is treated as having some, so that its
        // file is tried.
        const bool hasOverlays =
            collectOverlayReferences(reference, overlays) != ErrorStatus::Ok || !overlays.isEmpty();
        // Only the file shows whether a section through an overlay is out of date.
        bool isReloadDue = !results.isEmpty();
        std::wstring path;
        // The order matters: updateFile may raise isReloadDue, which is tested after it. If it is
        // still false then, `results` is empty and the in-memory update below has nothing to
        // regenerate.
        if (m_reloadList && (hasOverlays || isReloadDue) &&
            xodbOriginalXrefFullPathFor(reference, path) == ErrorStatus::Ok && updateFile(path, isReloadDue) &&
            isReloadDue) {
            m_reloadList->append(xodbLoadedReferenceName(*reference));
            return;
        }
        // Overlays are not loaded below a reference, so regenerating these sections in memory
        // would miss them. They keep their saved state when files must not be changed.
        if (!m_reloadList)
            std::erase_if(results, [&](XoDbObjectId id) { return showsOneOf(id, overlays); });
        updateInMemory(*reference, results);
    }

private:
    XoArray<std::wstring>* m_reloadList;
    std::set<const XoDbDatabase*> m_visited;
};

}  // namespace

void updateSectionsInDatabase(XoDbDatabase* db, bool isReference) {
    if (!db)
        return;
    XoDbDatabase* const root = db->rootDatabase();  // reloading may destroy `db`
    const XoUnrecorded undoOff(*root->journal());
    ZelDocLockWrite access(root);
    if (access.lock(false) != ErrorStatus::Ok)
        return;
    // Must come before the walk, so that what follows others in the references is current when
    // sections are judged.
    followNewContents(*root);
    XoArray<std::wstring> reloadList;
    if (isReference) {
        updateSectionsInXrefDatabase(db, reloadList);
    } else {
        ReferenceUpdater(&reloadList).updateReferencesOf(db);
        // updateAll looks at the flag alone, so sections whose files have changed are marked
        // first.
        Zel::markSectionsOfChangedFiles(*db);
        updateAll(outOfDateResultsOf(db));
    }
    // Reloading one name at a time lets a failure be reported without stopping the others.
    for (const std::wstring& block : reloadList)
        zelBaseReportStatus(xoedXrefReload({block}, /*quiet=*/true, root));
}

void updateSectionsInXrefDatabase(XoDbDatabase* db, XoArray<std::wstring>& reloadList) {
    ReferenceUpdater(&reloadList).update(db);
}

void bringReferencesUpToDate(XoDbDatabase& host) {
    const XoUnrecorded undoOff(*host.journal());
    ZelDocLockWrite access(&host);
    if (access.lock(false) != ErrorStatus::Ok)
        return;
    followNewContents(host);
    // The null list keeps the walk from writing files.
    ReferenceUpdater(nullptr).updateReferencesOf(&host);
}

void bringUpToDate(XoDbDatabase& drawing) {
    bringReferencesUpToDate(drawing);
    zelBaseEndDrawingOpen(&drawing, false);
    // This marks sections but does not regenerate them. updateFile collects and updates them
    // afterwards.
    Zel::markSectionsOfChangedFiles(drawing);
}

void updateSection2dResult(XoDbObjectId id) {
    if (!isSection2dResultOutOfDate(id))
        return;
    // Restores the former setting instead of false, so that a caller that had already switched it
    // on keeps it on.
    const bool formerStatus = setSectionElevationStatus(true);
    refreshSection2dResult(id);
    setSectionElevationStatus(formerStatus);
}

bool isSection2dResultOutOfDate(XoDbObjectId id) {
    const XoDbOpened<ZelDbSection2dResult> result(id);
    return result && result->outOfDateState() == ZelDbSection2dResult::kOutOfDate;
}

bool isOverlayReference(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockReference> reference(id);
    const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
    return block && block->isFromOverlayReference();
}

void collectOutOfDateSectionResults(XoDbDatabase* db, XoDbObjectIdArray& ids) {
    collectInLayouts(db, ZelDbSection2dResult::desc(), &isSection2dResultOutOfDate, ids);
}

ErrorStatus collectOverlayReferences(XoDbDatabase* db, XoDbObjectIdArray& ids) {
    // Holds references to blocks that have an overlay at some depth inside. If block B contains an
    // overlay and is inserted on a sheet, the reference to B is found through this set, while the
    // overlay's own references are recognized by isOverlayReference.
    std::set<XoDbObjectId> containers;
    for (const XoDbObjectId blockId : db ? xodbReferenceBlocks(*db) : XoDbObjectIdArray()) {
        XoDbObjectIdArray references;
        if (const XoDbOpened<XoDbBlockTableRecord> block(blockId); block && block->isFromOverlayReference())
            block->referenceIds(references, /*directOnly=*/false);
        containers.insert(references.begin(), references.end());
    }
    const auto showsOverlay = [&](XoDbObjectId id) { return isOverlayReference(id) || containers.contains(id); };
    return collectInLayouts(db, XoDbBlockReference::desc(), showsOverlay, ids);
}

// The function is looked up each time, because its module can be unloaded.
bool setSectionElevationStatus(bool isRegenerating) {
    const XoRxDynamicLinker* linker = xorxDynamicLinker();
    void* const function = linker ? linker->symbol(L"VunBldSrv.vrk", "vunSetSectionElevationStatus") : nullptr;
    // The cast states the signature that the exported function must have; nothing checks it when
    // the module changes.
    return function && reinterpret_cast<bool (*)(bool)>(function)(isRegenerating);
}
