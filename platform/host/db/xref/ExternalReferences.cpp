/*
 * Attaches, reloads, unloads, binds and detaches drawings that are shown inside another drawing,
 * and answers queries about them. Operations on existing references turn names into block records
 * and go through `operate`, which reports to the event sink, limits what can be done to nested
 * references and stops at the first failure; attaching has its own sequence. What a reference
 * currently shows is not in its record but in the `references` map of the database that owns the
 * record. Attaching, reloading and unloading therefore change the record first and call
 * `xodbResolveReferences` afterwards.
 */
#include "host/db/xref/ExternalReferences.h"

#include <filesystem>

#include "host/db/AllOrNothing.h"
#include "host/db/ChangeJournal.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/xref/BindReferences.h"
#include "host/db/xref/ReferenceFiles.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;
using Activity = XoDbXrefActivity;
using Operation = XoDbXrefOperation;

namespace {

// Returns a copy, so a caller can keep it while references are resolved again. A null database or
// a block without an entry gives a default state, which callers read as neither loaded nor failed.
XoDbReferenceState stateOf(XoDbObjectId block) {
    const XoDbDatabase* host = block.database();
    if (!host)
        return {};
    const auto& references = host->parts().references;
    const auto at = references.find(block);
    return at == references.end() ? XoDbReferenceState() : at->second;
}

// Finds the record of an external reference by name, in the drawing or in one of its references. Nested references are
// also found by the name that is part of their layers' names, which has a number if other files have the same name.
XoDbObjectId findReference(const XoDbDatabase& drawing, const wchar_t* name) {
    // A record of the drawing itself wins over nested ones. An ordinary block of that name doesn't
    // end the search, since a nested reference can still have it.
    const XoDbObjectId own = xodbFindRecord(drawing, XoDbTable::Blocks, name);
    if (const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(own);
        block && block->isFromExternalReference())
        return own;
    // The first match of each kind is kept. The prefix of the layer names is preferred because it
    // tells files of the same name apart, while several records in different files can share a
    // record name. A reference that isn't loaded has no prefix and is only found by its record.
    XoDbObjectId byLayers, byRecord;
    xodbForEachReference(drawing, [&](XoDbObjectId id, const XoDbReferenceState& state) {
        if (byLayers.isNull() && state.loaded && xoEqualNoCase(state.loaded->drawing->parts().symbolPrefix, name))
            byLayers = id;
        if (byRecord.isNull() && xoEqualNoCase(XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id)->name(), name))
            byRecord = id;
    });
    return byLayers.isNull() ? byRecord : byLayers;
}

bool isUnloaded(XoDbObjectId id) {
    const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
    return block && XoDbBlockAccess::isUnloaded(*block);
}

// Returns whether the reference and all that it contains are loaded.
bool isShownCompletely(XoDbObjectId id) {
    const XoDbReferenceState state = stateOf(id);
    bool isComplete = state.loaded != nullptr;
    if (isComplete)
        xodbForEachReference(*state.loaded->drawing, [&](XoDbObjectId, const XoDbReferenceState& nested) {
            // Tests the failure and not `loaded`, so a nested reference that is not loaded, but
            // without an error, doesn't make the result false.
            isComplete &= nested.failure == ErrorStatus::Ok;
        });
    return isComplete;
}

// Runs an operation on existing references. Notifies the editor when it starts and when it ends or is aborted.
template <class Work>
ErrorStatus operate(Operation operation, XoDbDatabase& drawing, const XoDbObjectIdArray& blocks, Work work) {
    // Both overloads end up here. The blocks are handled in order and nothing done for earlier
    // ones is taken back: if the second of three fails, the first stays changed, the third is not
    // touched, and the editor gets Aborted instead of Ends and no request to regenerate.
    XoDbEventSink& sink = *xodbEventSink();
    sink.xrefSubcommand(operation, &drawing, Activity::Starts, {}, nullptr);
    auto status = ErrorStatus::Ok;
    for (const XoDbObjectId id : blocks) {
        // The record of a nested reference belongs to another file. Only what it shows can be loaded again.
        const bool isNested = id.database() != drawing.rootDatabase();
        // Reloading clears the unloaded mark, which for a nested reference would mean writing to a
        // record in another file. Nested references are therefore reloaded only if that mark isn't
        // set.
        const bool isRefused = isNested && (operation != Operation::Reload || isUnloaded(id));
        // The null test must come first, because `work` gets the database of the id by reference.
        status = id.isNull() ? ErrorStatus::KeyNotFound
                 : isRefused ? ErrorStatus::NotApplicable
                             : work(*id.database(), id);
        if (status != ErrorStatus::Ok)
            break;
    }
    sink.xrefSubcommand(operation, &drawing, status == ErrorStatus::Ok ? Activity::Ends : Activity::Aborted, {},
                        nullptr);
    if (status == ErrorStatus::Ok)
        sink.regenerationAsked(&drawing);
    return status;
}

// Looks up all names before the first block is changed. A name that isn't found becomes a null id,
// which the other overload reports as KeyNotFound when its turn comes.
template <class Work>
ErrorStatus operate(Operation operation, XoDbDatabase* database, const XoArray<std::wstring>& blocks, Work work) {
    XoDbDatabase* const drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    XoDbObjectIdArray ids;
    for (const std::wstring& name : blocks)
        ids.append(findReference(*drawing, name.c_str()));
    return operate(operation, *drawing, ids, work);
}

// Stores in the record whether the reference should be loaded together with the drawing.
ErrorStatus markUnloaded(XoDbObjectId id, bool unloads) {
    // Without this early return, reloading would open the record for writing each time, even that
    // of a nested reference, whose mark is already clear when `operate` lets it through.
    if (isUnloaded(id) == unloads)
        return ErrorStatus::Ok;
    const XoDbWriteScope<XoDbBlockTableRecord> block(id);
    const auto status = block ? block->assertWritable() : block.status();
    if (status == ErrorStatus::Ok)
        XoDbBlockAccess::setUnloaded(*block, unloads);
    return status;
}

// Finds the file from the path in the record, clears the unloaded mark, reads the file again and
// then resolves from the root, since the file can be shown in several places below it. Failures
// return without ItemDone; `operate` then sends Aborted.
ErrorStatus reloadOne(XoDbDatabase& host, XoDbObjectId id) {
    XoDbEventSink& sink = *xodbEventSink();
    XoDbDatabase& root = *host.rootDatabase();
    sink.xrefSubcommand(Operation::Reload, &root, Activity::Item, id, nullptr);
    const std::wstring file =
        xodbFindReferenceFile(host.getFilename(), XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id)->pathName());
    if (file.empty())
        return ErrorStatus::FileNotFound;
    // Like the search for the file, this comes before `markUnloaded`, so that a file that is
    // missing or would contain itself leaves the record as it was.
    if (xodbIsShownThrough(host, file))
        return ErrorStatus::BlockInsideItself;
    if (const auto status = markUnloaded(id, false); status != ErrorStatus::Ok)
        return status;
    std::vector<std::unique_ptr<XoDbDatabase>> former;  // until the editor has been notified
    if (const auto status = xodbReloadReferenceFile(root, file, former); status != ErrorStatus::Ok)
        return status;
    xodbResolveReferences(root, {.retriesFailed = true});
    // The state must be read after resolving, as the database that was shown before has been
    // replaced. If nothing is loaded now, there is no drawing to report.
    if (const XoDbReferenceState state = stateOf(id); state.loaded)
        sink.xrefOtherAttach(&root, state.loaded->drawing.get());
    sink.xrefSubcommand(Operation::Reload, &root, Activity::ItemDone, id, nullptr);
    return ErrorStatus::Ok;
}

// ---- attach ----

ErrorStatus makeReferenceRecord(XoDbDatabase& drawing, const std::wstring& name, const wchar_t* path, bool isOverlay,
                                const XoDbDatabase& source, XoDbObjectId& id) {
    const XoDbWriteScope<XoDbSymbolTable> blocks(drawing.tableId(XoDbTable::Blocks));
    if (!blocks)
        return blocks.status();
    auto record = std::make_unique<XoDbBlockTableRecord>();
    if (const auto status = record->setName(name.c_str()); status != ErrorStatus::Ok)
        return status;
    using Kind = XoDbBlockAccess::ReferenceKind;
    XoDbBlockAccess::setReference(*record, isOverlay ? Kind::Overlay : Kind::Attached, path);
    // The base point and the units are those of the file at this moment. `xodbReferenceUnitFactor`
    // later compares the stored units with the current ones of the file, so they must not be
    // updated when the file changes.
    record->setOrigin(source.header().point(XoDbSetting::InsertionBase));
    record->setInsertionUnits(source.header().integer(XoDbSetting::InsertionUnits));
    // The record is released only after it was added. On failure the unique_ptr still owns it and
    // deletes it.
    const auto status = blocks->add(record.get(), id);
    return status == ErrorStatus::Ok ? record.release()->close() : status;
}

ErrorStatus appendReference(XoDbDatabase& drawing, XoDbObjectId block, XoDbObjectId& id) {
    auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(), block);
    reference->setDatabaseDefaults(&drawing);
    double factor = 1;  // that between the record and the file is part of the block transform
    // Uses the units stored in the record, not those of the file now, since the block transform
    // already covers the difference between these two. Using the units of the file would apply a
    // later change twice.
    if (xodbUnitsFactor(XoDbObjectAccess::peek<XoDbBlockTableRecord>(block)->insertionUnits(),
                        drawing.header().integer(XoDbSetting::InsertionUnits), factor))
        reference->setScaleFactors(XoGeScale3d(factor));
    const XoDbWriteScope<XoDbBlockTableRecord> space(currentSpaceId(&drawing));
    const auto status = space ? space->append(reference.get(), id) : space.status();
    // As with the block record, ownership is given up only if the space took the reference.
    return status == ErrorStatus::Ok ? reference.release()->close() : status;
}

// Returns whether the block is an external reference to the file at `path`.
bool isReferenceTo(const XoDbBlockTableRecord& block, const std::wstring& path) {
    const std::wstring drawing = block.database()->getFilename();
    const std::wstring file = xodbFindReferenceFile(drawing, path);
    // Compares the files behind symbolic links, so two different paths to one file count as the
    // same. This needs the disk, so it is a lambda that runs only if the texts of the paths
    // differ.
    const auto isSameFile = [&] {
        const std::wstring shown = xodbFindReferenceFile(drawing, block.pathName());
        // A file that isn't found gives an empty text. Without this test, two missing files would
        // be taken for the same one.
        return !file.empty() && XoPath::isSame(XoFile::linkTarget(shown), XoFile::linkTarget(file));
    };
    return block.isFromExternalReference() && (xoEqualNoCase(block.pathName(), path) || isSameFile());
}

// Returns why the file can't be attached under the block name, without reading it.
ErrorStatus reasonNotToAttach(const XoDbDatabase& drawing, const std::wstring& path, const std::wstring& blockName) {
    // The name is judged before the file: a block that has the name but is not a reference to this
    // file gives DuplicateRecordName even if the file is missing. A block that already refers to
    // the file is no obstacle, as `attach` uses it again.
    const std::wstring file = xodbFindReferenceFile(drawing.getFilename(), path);
    const auto* present =
        XoDbObjectAccess::peek<XoDbBlockTableRecord>(xodbFindRecord(drawing, XoDbTable::Blocks, blockName.c_str()));
    if (present && !isReferenceTo(*present, path))
        return ErrorStatus::DuplicateRecordName;
    if (file.empty())
        return ErrorStatus::FileNotFound;
    // While a file is edited, new objects are going to be saved in it.
    const bool isInsideItself = xodbIsShownThrough(drawing, file) || xodbIsBeingEdited(*drawing.rootDatabase(), file);
    return isInsideItself ? ErrorStatus::BlockInsideItself : ErrorStatus::Ok;
}

// Checks what is possible without reading, loads the file, finds or makes the record, resolves,
// and finally places a block reference in the current space. A missing database or path returns
// before Starts is sent, so the editor hears nothing of it; after that, each failure goes through
// `fail`.
ErrorStatus attach(const wchar_t* path, const wchar_t* blockName, XoDbObjectId& reference, XoDbDatabase* database,
                   bool isOverlay) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    if (!path || !*path)
        return ErrorStatus::EmptyPath;
    const std::wstring name = blockName && *blockName ? std::wstring(blockName) : xoedXrefNameFor(path, *drawing);
    XoDbEventSink& sink = *xodbEventSink();
    const auto operation = isOverlay ? Operation::Overlay : Operation::Attach;
    sink.xrefSubcommand(operation, drawing, Activity::Starts, {}, path);
    // Closes the sequence that Starts has opened. `source` is null as long as no file has been
    // loaded.
    const auto fail = [&](ErrorStatus status, XoDbDatabase* source) {
        sink.xrefSubcommand(operation, drawing, Activity::Aborted, {}, path);
        sink.xrefAttachAborted(source);
        return status;
    };

    auto status = reasonNotToAttach(*drawing, path, name);
    if (status != ErrorStatus::Ok)
        return fail(status, nullptr);
    // Files are loaded for the root drawing, but the path is searched from the drawing that gets
    // the reference, which is where a relative path starts.
    const XoDbLoadedReference* loaded =
        xodbLoadReferenceFile(*drawing->rootDatabase(), xodbFindReferenceFile(drawing->getFilename(), path), status);
    if (!loaded)
        return fail(status, nullptr);
    XoDbDatabase* source = loaded->drawing.get();
    sink.xrefAttachBegins(drawing, path, source);
    sink.xrefOtherAttach(drawing, source);
    // A record found here refers to the same file, or `reasonNotToAttach` would have returned
    // DuplicateRecordName. It keeps its kind: `isOverlay` only matters for a new record.
    XoDbObjectId block = xodbFindRecord(*drawing, XoDbTable::Blocks, name.c_str());
    if (block.isNull())
        if (const auto failed = makeReferenceRecord(*drawing, name, path, isOverlay, *source, block);
            failed != ErrorStatus::Ok)
            return fail(failed, source);
    // An existing record can carry the mark from an earlier unload, and would then stay empty when
    // references are resolved.
    if (const auto failed = markUnloaded(block, false); failed != ErrorStatus::Ok)
        return fail(failed, source);
    xodbResolveReferences(*drawing->rootDatabase(), {.retriesFailed = true});
    if (const auto failed = appendReference(*drawing, block, reference); failed != ErrorStatus::Ok)
        return fail(failed, source);
    sink.xrefSubcommand(operation, drawing, Activity::ItemDone, block, path);
    sink.xrefSubcommand(operation, drawing, Activity::Ends, {}, path);
    sink.xrefAttachEnded(drawing);
    return ErrorStatus::Ok;
}

}  // namespace

void xodbReleaseReferences(XoDbDatabase& database) {
    database.parts().references.clear();
    // Moves the files out before they are destroyed at the end of the function, so that code run
    // by their destructors finds an empty `loadedFiles` and not one that is being taken apart. The
    // states go first because they refer to these files.
    const auto loaded = std::exchange(database.parts().loadedFiles, {});
}

// Resolving is costly, so it is done only if one of the restored records can affect a reference.
void xodbReferencesRestored(XoDbDatabase& root, const XoDbObjectIdArray& restored) {
    const bool concernsReferences = std::ranges::any_of(restored, [&](XoDbObjectId id) {
        const auto* record = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
        // The record can have been a reference before the undo or be one now. The first test sees
        // what it is now, the second finds a state left from before, as when undoing turns a
        // reference into an ordinary block.
        if (const auto* block = xoCast<XoDbBlockTableRecord>(record))
            return block->isFromExternalReference() || id.database()->parts().references.contains(id);
        // Other symbols matter if they depend on a reference or lie in a database other than the
        // root. An id without a record gives null here and doesn't count.
        return record && (record->isDependent() || id.database() != &root);
    });
    if (concernsReferences)
        xodbResolveReferences(root, {.isUndoing = true});
}

bool xodbIsShownReference(const XoDbDatabase& drawing, std::wstring_view path) {
    const std::wstring target = XoFile::linkTarget(path);
    bool isShown = false;
    xodbForEachReference(drawing, [&](XoDbObjectId, const XoDbReferenceState& state) {
        // Both sides are followed through symbolic links, so another name for the file is
        // recognised. References that aren't loaded don't count.
        isShown |= state.loaded && XoPath::isSame(XoFile::linkTarget(state.loaded->path), target);
    });
    return isShown;
}

XoDbObjectIdArray xodbReferenceBlocks(const XoDbDatabase& database) {
    XoDbObjectIdArray ids;
    for (const XoDbObjectId id :
         XoDbObjectAccess::peekOwn<XoDbSymbolTable>(database.tableId(XoDbTable::Blocks))->records())
        if (const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
            block && block->isFromExternalReference())
            ids.push_back(id);
    return ids;
}

XoDbObjectIdArray xodbBlocksShowing(const XoDbDatabase& reference) {
    // Works on a copy, since `shownBy` can contain erased records and must keep them: undoing can
    // bring them back.
    XoDbObjectIdArray blocks = reference.parts().shownBy;
    std::erase_if(blocks, [](XoDbObjectId id) { return id.isErased(); });
    return blocks;
}

std::wstring xodbReferenceNameFor(const std::wstring& path) {
    return repairSymbolName(XoPath::withExtension(XoPath::name(path), L""));
}

// ---- paths ----

static void setPath(XoDbObjectId id, const std::wstring& path) {
    if (const XoDbWriteScope<XoDbBlockTableRecord> block(id); block)
        block->setPathName(path.c_str());
}

// Prefers the path as written from the folder of the drawing, if it leads to the file. For a
// drawing /a/Plan.dwg, the path refs/Site.dwg and the file /a/refs/Site.dwg, the result stays
// refs/Site.dwg. If the file was found at /lib/Site.dwg instead, the result is ../lib/Site.dwg.
std::wstring xodbReferencePath(std::wstring_view drawing, const std::wstring& path, const std::wstring& file) {
    if (XoPath::isAbsolute(path))
        return path;
    const std::wstring folder = XoPath::folder(drawing), direct = XoPath::joined(folder, path);
    std::error_code error;  // Compares on the disk, since symbolic links can give a folder several names.
    // With an error code, `equivalent` returns false for a missing file and throws nothing, so the
    // path is then made from `file`.
    const bool isDirect = std::filesystem::equivalent(XoPath::real(direct), XoPath::real(file), error);
    return XoPath::relative(folder, isDirect ? direct : file);
}

// With the path Site.dwg, a move from /a/Plan.dwg to /b/Plan.dwg gives ../a/Site.dwg, even if /b
// has another Site.dwg. Within one folder a relative path leads to the same place, so it is
// returned without a search.
std::wstring xodbMovedReferencePath(const std::wstring& path, std::wstring_view from, std::wstring_view to) {
    if (XoPath::isSame(XoPath::folder(from), XoPath::folder(to)))
        return path;
    std::wstring file = xodbFindReferenceFile(from, path);
    if (file.empty())
        file = XoPath::joined(XoPath::folder(from), path);  // it may be found there later
    return xodbReferencePath(to, path, file);
}

XoDbReferencePaths xodbKeepReferencesFound(const XoDbObjectIdArray& blocks, std::wstring_view from,
                                           std::wstring_view to) {
    XoDbReferencePaths former;
    for (const XoDbObjectId id : blocks) {
        // Must be a copy and not a view of the record, because it is stored as the former path
        // after `setPath` has replaced the text.
        const std::wstring path = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id)->pathName();
        const std::wstring kept = xodbMovedReferencePath(path, from, to);
        if (kept == path)
            continue;
        former.emplace_back(id, path);
        setPath(id, kept);
    }
    return former;
}

void xodbAdoptReferences(const XoDbIdMapping& mapping) {
    XoDbObjectIdArray copied;
    for (const XoDbIdPair& pair : mapping) {
        // Pairs that weren't cloned stand for objects that the destination already had. Their
        // paths already start from the destination and must not be converted.
        const auto* block = pair.isCloned ? XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(pair.value) : nullptr;
        if (block && block->isFromExternalReference())
            copied.append(pair.value);
    }
    if (copied.isEmpty())
        return;
    // Has to come before resolving, which would otherwise look for relative paths from the wrong
    // folder. The former paths are dropped, as copies have nothing to go back to.
    xodbKeepReferencesFound(copied, mapping.originDatabase()->getFilename(),
                            mapping.destinationDatabase()->getFilename());
    xodbResolveReferences(*mapping.destinationDatabase()->rootDatabase());
}

void xodbDetachUnused(XoDbDatabase& drawing, const XoDbObjectIdArray& blocks) {
    for (const XoDbObjectId id : blocks) {
        const auto* block = id.isErased() ? nullptr : XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
        XoDbObjectIdArray references;
        if (!block || !block->isFromExternalReference())
            continue;
        // A block that still has references is kept. This is asked for each block at its turn, so
        // the answer includes the effect of earlier detachments.
        block->referenceIds(references);
        if (references.isEmpty())
            xodbDetachReference(drawing, id);  // a failure leaves a record that the user can detach
    }
}

// Must be created while the drawing still has its old file name, since the paths are converted
// from there. The modified flag is read before the paths change, because changing a record can set
// it.
XoDbReferencePathsForSave::XoDbReferencePathsForSave(XoDbDatabase& drawing, std::wstring_view file)
    : m_drawing(drawing), m_wasModified(drawing.isModified()) {
    const XoUnrecorded unrecorded(*drawing.journal());
    m_former = xodbKeepReferencesFound(xodbReferenceBlocks(drawing), drawing.getFilename(), file);
}

XoDbReferencePathsForSave::~XoDbReferencePathsForSave() {
    // Empty if `keep` was called or no path had to change. The modified flag is then left as
    // saving has set it.
    if (m_former.empty())
        return;
    const XoUnrecorded unrecorded(*m_drawing.journal());
    for (const auto& [id, path] : m_former)
        setPath(id, path);
    // Comes last, since restoring the paths can set the flag again.
    m_drawing.setModified(m_wasModified);
}

std::optional<uint64_t> xodbReferenceContentsSum(const XoDbDatabase& reference, bool (*counts)(const XoRxClass&)) {
    // A set, so that a file shown in several places is counted once. Its order depends on
    // addresses, which does no harm because the sums are only added, and unsigned overflow wraps.
    std::set<const XoDbDatabase*> files{&reference};
    bool isAnyMissing = false;
    xodbForEachReference(reference, [&](XoDbObjectId, const XoDbReferenceState& state) {
        // A reference that was refused because it would contain itself doesn't make the sum
        // unavailable, and neither does one that is merely not loaded.
        isAnyMissing |= state.failure != ErrorStatus::Ok && state.failure != ErrorStatus::BlockInsideItself;
        if (state.loaded)
            files.insert(state.loaded->drawing.get());
    });
    constexpr uint64_t kUnitWeight = 0x9E3779B97F4A7C15;
    uint64_t total = 0;
    for (const XoDbDatabase* file : files) {
        // Makes the sum depend on the units too, as a change of units alone changes what is shown.
        // Going from unit value 1 to 2 moves the total by one whole `kUnitWeight`, not by a mere
        // 1.
        total += static_cast<uint64_t>(file->header().integer(XoDbSetting::InsertionUnits)) * kUnitWeight;
        // Classes that aren't registered are skipped, as `counts` needs a class to judge.
        for (const auto& [name, sum] : file->parts().contentsSums)
            if (const XoRxClass* const kind = xorxFindClass(name.c_str()); kind && counts(*kind))
                total += sum;
    }
    return isAnyMissing ? std::nullopt : std::optional(total);
}

// If a file was in millimetres when attached and is in metres now, the factor is 1000. In a
// drawing in metres, `appendReference` uses 0.001 for the same record, so together the contents
// appear at scale 1. Without a loaded file the factor is 1.
double xodbReferenceUnitFactor(const XoDbBlockTableRecord& block) {
    const XoDbReferenceState state = block.isFromExternalReference() ? stateOf(block.id()) : XoDbReferenceState();
    double factor = 1;
    if (state.loaded)
        xodbUnitsFactor(state.loaded->drawing->header().integer(XoDbSetting::InsertionUnits), block.insertionUnits(),
                        factor);
    return factor;
}

// ---- queries ----

int XoDbBlockTableRecord::referenceStatus() const {
    if (!isFromExternalReference() || !database())
        return kNoReference;
    // The order of the tests matters: no failure means "not loaded" only once `loaded` is known to
    // be null. Failures other than a missing file, such as BlockInsideItself, give kRefused.
    const XoDbReferenceState state = stateOf(id());
    return state.loaded                                 ? kResolved
           : state.failure == ErrorStatus::Ok           ? kNotLoaded
           : state.failure == ErrorStatus::FileNotFound ? kFileNotFound
                                                        : kRefused;
}

XoDbDatabase* XoDbBlockTableRecord::referenceDatabase(bool load) const {
    if (!isFromExternalReference() || !database())
        return nullptr;
    // Resolves from the root, so this can load other references as well, and tries files again
    // that failed before. The state must be read again afterwards. The result can still be null,
    // and the caller doesn't own the database.
    if (load && !stateOf(id()).loaded)
        xodbResolveReferences(*database()->rootDatabase(), {.retriesFailed = true});
    const XoDbReferenceState state = stateOf(id());
    return state.loaded ? state.loaded->drawing.get() : nullptr;
}

std::vector<XoDbReferenceProblem> xodbReferenceProblems(const XoDbDatabase& drawing) {
    std::vector<XoDbReferenceProblem> problems;
    xodbForEachReference(drawing, [&](XoDbObjectId id, const XoDbReferenceState& state) {
        const bool isMissing = state.failure != ErrorStatus::Ok && state.failure != ErrorStatus::BlockInsideItself;
        const int damagedObjects = state.loaded ? state.loaded->damagedObjects : 0;
        const XoDbReferenceProblem problem{XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id)->name(), state.path,
                                           state.failure, damagedObjects};
        // Compares name, path, failure and damage together. A file reached twice by records of the
        // same name is listed once, while records with different names each get an entry.
        const bool isKnown = std::ranges::find(problems, problem) != problems.end();  // shown more than once
        if ((isMissing || damagedObjects > 0) && !isKnown)
            problems.push_back(problem);
    });
    return problems;
}

// `exchange` returns the former value: if symbols were forwarding, they stop and the result is Ok;
// if not, nothing changes and it is AlreadyInState. A drawing without a root is not a loaded
// reference.
ErrorStatus XoDbDatabase::restoreOriginalXrefSymbols() {
    if (!parts().root)
        return ErrorStatus::NotApplicable;
    return std::exchange(parts().isForwarding, false) ? ErrorStatus::Ok : ErrorStatus::AlreadyInState;
}
// The counterpart, with the results swapped: a former value of true means that forwarding was
// already on.
ErrorStatus XoDbDatabase::restoreForwardingXrefSymbols() {
    if (!parts().root)
        return ErrorStatus::NotApplicable;
    return std::exchange(parts().isForwarding, true) ? ErrorStatus::AlreadyInState : ErrorStatus::Ok;
}

ErrorStatus xodbOriginalXrefFullPathFor(XoDbDatabase* database, std::wstring& path) {
    if (!database)
        return ErrorStatus::NoDatabase;
    if (!database->parts().root)
        return ErrorStatus::NotApplicable;
    path = database->getFilename();
    return ErrorStatus::Ok;
}

std::wstring xodbLoadedReferenceName(const XoDbDatabase& reference) {
    return reference.parts().symbolPrefix;
}

// ---- the operations ----

ErrorStatus xoedXrefAttach(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference, XoDbDatabase* database) {
    return attach(path, block, reference, database, false);
}
ErrorStatus xoedXrefOverlay(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                            XoDbDatabase* database) {
    return attach(path, block, reference, database, true);
}
std::wstring xoedXrefNameFor(const std::wstring& path, const XoDbDatabase& database) {
    const std::wstring name = xodbReferenceNameFor(path);
    for (const XoDbObjectId id : xodbReferenceBlocks(database)) {
        // For Site.dwg, a reference named Site2 that shows this file is found by its prefix and
        // used again, even if Site is an ordinary block. The name is compared first because
        // `isReferenceTo` may have to search the disk.
        const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
        // A block that got the path later keeps its own name, and is not used.
        if (xoUpper(block->name()).starts_with(xoUpper(name)) && isReferenceTo(*block, path))
            return block->name();
    }
    return xodbFreeRecordName(database, XoDbTable::Blocks, name);
}
ErrorStatus xoedXrefCanAttach(const std::wstring& path, const std::wstring& block, const XoDbDatabase& database) {
    return reasonNotToAttach(database, path, block);
}

ErrorStatus xoedXrefResolve(XoDbDatabase* database, bool) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    xodbResolveReferences(*drawing->rootDatabase(), {.retriesFailed = true});
    return ErrorStatus::Ok;
}

ErrorStatus xoedXrefReload(const XoArray<std::wstring>& blocks, bool, XoDbDatabase* database) {
    return operate(Operation::Reload, database, blocks, &reloadOne);
}

ErrorStatus xodbReloadReference(XoDbObjectId block) {
    XoDbDatabase* const host = block.database();
    // Passes the root and not the host, so that `operate` recognises a nested reference as such
    // and the editor is notified about the outermost drawing.
    return host ? operate(Operation::Reload, *host->rootDatabase(), XoDbObjectIdArray{block}, &reloadOne)
                : ErrorStatus::NoDatabase;
}

ErrorStatus xoedXrefUnload(const wchar_t* block, XoDbDatabase* database) {
    return operate(Operation::Unload, database, {block ? block : L""}, [](XoDbDatabase& host, XoDbObjectId id) {
        xodbEventSink()->xrefSubcommand(Operation::Unload, &host, Activity::Item, id, nullptr);
        const auto status = markUnloaded(id, true);
        // Resolving after the mark was set makes what is shown agree with it. Files that failed
        // earlier are not tried again here.
        if (status == ErrorStatus::Ok)
            xodbResolveReferences(host);
        return status;
    });
}

ErrorStatus xoedXrefDetach(const wchar_t* block, XoDbDatabase* database) {
    return operate(Operation::Detach, database, {block ? block : L""}, [](XoDbDatabase& host, XoDbObjectId id) {
        xodbEventSink()->xrefSubcommand(Operation::Detach, &host, Activity::Item, id, nullptr);
        return xodbAllOrNothing(host, [&] { return xodbDetachReference(host, id); });
    });
}

ErrorStatus xoedXrefSetPath(const wchar_t* block, const wchar_t* path, XoDbDatabase* database) {
    if (!path || !*path)
        return ErrorStatus::EmptyPath;
    return operate(Operation::Path, database, {block ? block : L""}, [&](XoDbDatabase& host, XoDbObjectId id) {
        xodbEventSink()->xrefSubcommand(Operation::Path, &host, Activity::Item, id, path);
        // Both steps share one `xodbAllOrNothing`, since the path has already changed when the
        // reload can still fail. The reload also clears the unloaded mark, so setting a path loads
        // the reference.
        return xodbAllOrNothing(host, [&] {
            XoDbWriteScope<XoDbBlockTableRecord> record(id);
            const auto status = record ? record->setPathName(path) : record.status();
            // Has to be closed before `reloadOne`, which reads the same record and may open it for
            // writing itself.
            record.close();
            return status == ErrorStatus::Ok ? reloadOne(host, id) : status;
        });
    });
}

ErrorStatus xoedXrefBind(const wchar_t* block, bool insert, bool, XoDbDatabase* database) {
    return operate(Operation::Bind, database, {block ? block : L""}, [&](XoDbDatabase& host, XoDbObjectId id) {
        return xodbAllOrNothing(host, [&] {
            // Binding copies the contents of the file, so an unloaded reference has to be loaded
            // first. Resolving would skip it as long as it is marked.
            if (const auto status = markUnloaded(id, false); status != ErrorStatus::Ok)
                return status;
            // Also tries nested references again that failed earlier, as their contents are needed
            // too. If nothing failed, the files are used as they are.
            if (!isShownCompletely(id))
                xodbResolveReferences(host, {.retriesFailed = true});
            xodbEventSink()->xrefSubcommand(Operation::Bind, &host, Activity::Item, id, nullptr);
            return xodbBindReference(host, id, insert);
        });
    });
}
