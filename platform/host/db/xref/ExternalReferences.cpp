// Each drawing stores the loaded files of its references in XoDbDatabase::Parts::references. Within a root drawing,
// records that show the same file share it. A file is refused if it is the drawing itself or one of the drawings that
// loaded it, so references can't be circular.
//
// For each layer, linetype, text style and dimension style of a loaded reference, the root drawing has a record
// "Ref|Name". Opening the reference's own record returns this one, so its colour, visibility and so on apply wherever
// the reference is drawn.
#include "host/db/xref/ExternalReferences.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/cloning/CloneTracker.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/SymbolNames.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;
using Activity = XoDbXrefActivity;
using Operation = XoDbXrefOperation;
using Loaded = std::shared_ptr<XoDbLoadedReference>;

namespace {

XoDbFileFinder installedFinder = nullptr;

constexpr XoDbTable kMirrored[] = {XoDbTable::Linetypes, XoDbTable::TextStyles, XoDbTable::Layers,
                                   XoDbTable::DimensionStyles};

// ---- finding and loading files ----

// `folder` is that of the drawing with the reference.
std::wstring findFile(std::wstring_view folder, const std::wstring& path) {
    for (const std::wstring& candidate :
         {path, XoPath::joined(folder, path), XoPath::joined(folder, XoPath::name(path))})
        if (XoFile::exists(candidate) && !XoFile::isFolder(candidate))
            return XoPath::full(candidate);
    const std::wstring found = installedFinder ? installedFinder(path.c_str()) : std::wstring();
    return found.empty() && installedFinder ? installedFinder(XoPath::name(path).c_str()) : found;
}

// Calls with the block record and the state of every loaded reference of a drawing, including nested ones.
template <class Call>
void forEachLoaded(XoDbDatabase& drawing, Call call) {
    for (auto& [block, state] : drawing.parts().references)
        if (state.loaded) {
            call(block, state);
            if (state.loaded->drawing->xrefBlockId() == block)  // visits a shared one only once
                forEachLoaded(*state.loaded->drawing, call);
        }
}

void resolveBelow(XoDbDatabase& drawing, bool withOverlays);

// Returns whether the file is the drawing itself or one through which the drawing is shown.
bool isShownThrough(const XoDbDatabase& host, const std::wstring& file) {
    for (const XoDbDatabase* above = &host; above; above = above->parts().loader)
        if (XoPath::isSame(above->getFilename(), file))
            return true;
    return false;
}

// Returns why a reference to the path could not be loaded.
ErrorStatus causeOf(int referenceStatus, const XoDbDatabase& host, const std::wstring& path) {
    if (referenceStatus == XoDbBlockTableRecord::kFileNotFound)
        return ErrorStatus::FileNotFound;
    const std::wstring found = findFile(XoPath::folder(host.getFilename()), path);
    return isShownThrough(host, found) ? ErrorStatus::BlockInsideItself : ErrorStatus::DamagedDrawing;
}

// Loads the file for a reference in `host`, or returns the file that is already loaded for another record. `status`
// receives a ReferenceStatus.
Loaded loadFile(XoDbDatabase& host, const std::wstring& path, int& status, bool evenIfLoaded) {
    const std::wstring found = findFile(XoPath::folder(host.getFilename()), path);
    status = XoDbBlockTableRecord::kFileNotFound;
    if (found.empty())
        return nullptr;
    status = XoDbBlockTableRecord::kRefused;
    if (isShownThrough(host, found))
        return nullptr;
    Loaded loaded;
    if (!evenIfLoaded)
        forEachLoaded(*host.rootDatabase(), [&](XoDbObjectId, const XoDbReferenceState& state) {
            if (XoPath::isSame(state.loaded->path, found))
                loaded = state.loaded;
        });
    if (!loaded) {
        loaded = std::make_shared<XoDbLoadedReference>();
        loaded->path = found;
        XoFile::facts(found, loaded->facts);
        loaded->drawing =
            std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
        if (loaded->drawing->readDwgFile(found.c_str()) != ErrorStatus::Ok)
            return nullptr;
    }
    status = XoDbBlockTableRecord::kResolved;
    return loaded;
}

// ---- symbols ----

// Adds a copy of a reference's symbol to the root drawing. The linetype of a layer must have been copied before.
template <class Translate>
XoDbObjectId addDependent(XoDbDatabase& root, XoDbTable kind, const XoDbSymbolTableRecord& own,
                          const std::wstring& name, Translate translate) {
    std::unique_ptr<XoDbSymbolTableRecord> record(static_cast<XoDbSymbolTableRecord*>(own.isA()->create()));
    XoDbObjectImage state = *xodbImageOf(own, XoDbDwgFiler::kDrawingFiler);
    xodbTranslateIds(state, [&](XoDbObjectId id, XoDbReferenceKind) { return translate(id); });
    if (xodbReadImage(*record, state, XoDbDwgFiler::kDrawingFiler) != ErrorStatus::Ok)
        return {};
    XoDbBlockAccess::setNameUnchecked(*record, name);
    const XoDbWriteScope<XoDbSymbolTable> table(root.tableId(kind));
    XoDbObjectId id;
    if (table && table->add(record.get(), id) == ErrorStatus::Ok)
        record.release()->close();
    return id;
}

void forwardSymbols(XoDbDatabase& reference, const std::wstring& referenceName) {
    XoDbDatabase& root = *reference.rootDatabase();
    auto& forwarded = reference.parts().forwarded;
    forwarded.clear();
    root.pushDbmod();  // loading a reference doesn't modify the drawing
    for (const XoDbTable kind : kMirrored) {
        const auto* table = XoDbObjectAccess::peekOwn<XoDbSymbolTable>(reference.tableId(kind));
        for (const XoDbObjectId id : table->records()) {
            const auto* own = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
            if (!own || own->isReserved() || own->isDependent())
                continue;
            const std::wstring name = referenceName + L"|" + own->name();
            XoDbObjectId host = xodbFindRecord(root, kind, name.c_str());
            if (host.isNull())
                host = addDependent(root, kind, *own, name, [&](XoDbObjectId pointed) {
                    if (const auto known = forwarded.find(pointed); known != forwarded.end())
                        return known->second;
                    const auto* record = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(pointed);
                    return record && record->isReserved() ? xodbFindRecord(root, XoDbTable::Linetypes, record->name())
                                                          : XoDbObjectId();
                });
            if (host.isNull())
                continue;
            forwarded[id] = host;
            XoDbObjectAccess::slotOf(id)->set(XoDbObjectSlot::kForwarded);
        }
    }
    root.popDbmod();
}

// ---- records ----

// Connects a loaded drawing with a block record. The first record that is not erased becomes the drawing's
// referenceBlock.
void connect(XoDbDatabase& host, XoDbObjectId block, const std::wstring& name, const Loaded& loaded) {
    host.parts().references[block] = {loaded, XoDbBlockTableRecord::kResolved};
    XoDbDatabase& drawing = *loaded->drawing;
    if (drawing.parts().loader && !drawing.parts().referenceBlock.isErased())
        return;
    drawing.parts().loader = &host;
    drawing.parts().referenceBlock = block;
    forwardSymbols(drawing, name);
    resolveBelow(drawing, false);
}

void load(XoDbDatabase& host, XoDbObjectId id, bool evenIfLoaded = false) {
    const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
    int status = XoDbBlockTableRecord::kNotLoaded;
    if (const Loaded loaded = loadFile(host, block->pathName(), status, evenIfLoaded))
        connect(host, id, block->name(), loaded);
    else
        host.parts().references[id] = {nullptr, status};
}

void resolveBelow(XoDbDatabase& drawing, bool withOverlays) {
    for (const XoDbObjectId id : xodbReferenceBlocks(drawing)) {
        const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
        const bool isWanted =
            !XoDbBlockAccess::isUnloaded(*block) && (withOverlays || !block->isFromOverlayReference());
        if (isWanted && !drawing.parts().references[id].loaded)
            load(drawing, id);
    }
}

// Removes a loaded drawing from its referenceBlock. If another record shows the same drawing, that one takes its place.
void reassign(const Loaded& loaded, XoDbDatabase& root) {
    XoDbDatabase::Parts& parts = loaded->drawing->parts();
    parts.loader = nullptr;
    parts.referenceBlock = {};
    forEachLoaded(root, [&](XoDbObjectId block, const XoDbReferenceState& state) {
        if (state.loaded == loaded && !parts.loader) {
            parts.loader = block.database();
            parts.referenceBlock = block;
        }
    });
}

void unload(XoDbDatabase& host, XoDbObjectId block, int status) {
    const Loaded loaded = std::exchange(host.parts().references[block], {nullptr, status}).loaded;
    if (loaded && loaded->drawing->xrefBlockId() == block)
        reassign(loaded, *host.rootDatabase());
}

// Finds the record of an external reference by name, in the drawing or in one of its references.
XoDbObjectId findReference(XoDbDatabase& drawing, const wchar_t* name) {
    const auto in = [&](XoDbDatabase& where) {
        const XoDbObjectId id = xodbFindRecord(where, XoDbTable::Blocks, name);
        const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
        return block && block->isFromExternalReference() ? id : XoDbObjectId();
    };
    XoDbObjectId found = in(drawing);
    forEachLoaded(drawing, [&](XoDbObjectId, const XoDbReferenceState& state) {
        if (found.isNull())
            found = in(*state.loaded->drawing);
    });
    return found;
}

// Runs an operation on existing references. Notifies the editor when it starts and when it ends or is aborted.
template <class Work>
ErrorStatus operate(Operation operation, XoDbDatabase* database, const XoArray<std::wstring>& blocks, Work work) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    XoDbEventSink& sink = *xodbEventSink();
    sink.xrefSubcommand(operation, drawing, Activity::Starts, {}, nullptr);
    auto status = ErrorStatus::Ok;
    for (const std::wstring& name : blocks) {
        const XoDbObjectId id = findReference(*drawing, name.c_str());
        status = id.isNull() ? ErrorStatus::KeyNotFound : work(*id.database(), id);
        if (status != ErrorStatus::Ok)
            break;
    }
    sink.xrefSubcommand(operation, drawing, status == ErrorStatus::Ok ? Activity::Ends : Activity::Aborted, {},
                        nullptr);
    if (status == ErrorStatus::Ok)
        sink.regenerationAsked(drawing);
    return status;
}

// Stores in the record whether the reference should be loaded together with the drawing.
ErrorStatus markUnloaded(XoDbObjectId id, bool isUnloaded) {
    if (XoDbBlockAccess::isUnloaded(*XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id)) == isUnloaded)
        return ErrorStatus::Ok;
    const XoDbWriteScope<XoDbBlockTableRecord> block(id);
    const auto status = block ? block->assertWritable() : block.status();
    if (status == ErrorStatus::Ok)
        XoDbBlockAccess::setUnloaded(*block, isUnloaded);
    return status;
}

ErrorStatus reloadOne(XoDbDatabase& host, XoDbObjectId id) {
    XoDbEventSink& sink = *xodbEventSink();
    sink.xrefSubcommand(Operation::Reload, &host, Activity::Item, id, nullptr);
    if (const auto status = markUnloaded(id, false); status != ErrorStatus::Ok)
        return status;
    // The old drawing stays loaded until the new one is. Then all records that show the file switch to the new one.
    const XoDbReferenceState former = host.parts().references[id];
    XoDbObjectIdArray sharing;
    if (former.loaded)
        forEachLoaded(*host.rootDatabase(), [&](XoDbObjectId other, const XoDbReferenceState& state) {
            if (state.loaded == former.loaded && other != id)
                sharing.push_back(other);
        });
    load(host, id, true);
    XoDbReferenceState& state = host.parts().references[id];
    if (const int status = state.status; status != XoDbBlockTableRecord::kResolved) {
        if (former.loaded)
            state = former;
        return causeOf(status, host, XoDbObjectAccess::peek<XoDbBlockTableRecord>(id)->pathName());
    }
    for (const XoDbObjectId other : sharing)
        other.database()->parts().references[other] = state;
    sink.xrefOtherAttach(&host, state.loaded->drawing.get());
    sink.xrefSubcommand(Operation::Reload, &host, Activity::ItemDone, id, nullptr);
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
    record->setOrigin(source.header().point(XoDbSetting::InsertionBase));
    record->setInsertionUnits(source.header().integer(XoDbSetting::InsertionUnits));
    const auto status = blocks->add(record.get(), id);
    return status == ErrorStatus::Ok ? record.release()->close() : status;
}

ErrorStatus appendReference(XoDbDatabase& drawing, XoDbObjectId block, const XoDbDatabase& source, XoDbObjectId& id) {
    auto reference = std::make_unique<XoDbBlockReference>(XoGePoint3d(), block);
    reference->setDatabaseDefaults(&drawing);
    double factor = 1;
    if (xodbUnitsFactor(source.header().integer(XoDbSetting::InsertionUnits),
                        drawing.header().integer(XoDbSetting::InsertionUnits), factor))
        reference->setScaleFactors(XoGeScale3d(factor));
    const XoDbWriteScope<XoDbBlockTableRecord> space(currentSpaceId(&drawing));
    const auto status = space ? space->append(reference.get(), id) : space.status();
    return status == ErrorStatus::Ok ? reference.release()->close() : status;
}

ErrorStatus attach(const wchar_t* path, const wchar_t* blockName, XoDbObjectId& reference, XoDbDatabase* database,
                   bool isOverlay) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    if (!path || !*path)
        return ErrorStatus::EmptyPath;
    const std::wstring name = blockName && *blockName
                                  ? std::wstring(blockName)
                                  : repairSymbolName(XoPath::withExtension(XoPath::name(path), L""));
    XoDbEventSink& sink = *xodbEventSink();
    const auto operation = isOverlay ? Operation::Overlay : Operation::Attach;
    sink.xrefSubcommand(operation, drawing, Activity::Starts, {}, path);
    const auto fail = [&](ErrorStatus status, XoDbDatabase* source) {
        sink.xrefSubcommand(operation, drawing, Activity::Aborted, {}, path);
        sink.xrefAttachAborted(source);
        return status;
    };

    XoDbObjectId block = xodbFindRecord(*drawing, XoDbTable::Blocks, name.c_str());
    const auto* present = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    if (present && (!present->isFromExternalReference() || !xoEqualNoCase(present->pathName(), path)))
        return fail(ErrorStatus::DuplicateRecordName, nullptr);
    int status = XoDbBlockTableRecord::kNotLoaded;
    const Loaded loaded = loadFile(*drawing, path, status, false);
    if (!loaded)
        return fail(causeOf(status, *drawing, path), nullptr);
    XoDbDatabase* source = loaded->drawing.get();
    sink.xrefAttachBegins(drawing, path, source);
    sink.xrefOtherAttach(drawing, source);
    if (block.isNull())
        if (const auto failed = makeReferenceRecord(*drawing, name, path, isOverlay, *source, block);
            failed != ErrorStatus::Ok)
            return fail(failed, source);
    if (const auto failed = markUnloaded(block, false); failed != ErrorStatus::Ok)
        return fail(failed, source);
    connect(*drawing, block, name, loaded);
    if (const auto failed = appendReference(*drawing, block, *source, reference); failed != ErrorStatus::Ok)
        return fail(failed, source);
    sink.xrefSubcommand(operation, drawing, Activity::ItemDone, block, path);
    sink.xrefSubcommand(operation, drawing, Activity::Ends, {}, path);
    sink.xrefAttachEnded(drawing);
    return ErrorStatus::Ok;
}

// ---- detach and bind ----

struct Dependent {
    XoDbObjectId id;
    std::wstring name;  // after the bar
};

// Returns the "Ref|Name" records of a reference.
std::vector<Dependent> dependentsOf(const std::wstring& referenceName, XoDbDatabase& root, XoDbTable kind) {
    const std::wstring start = xoUpper(referenceName) + L"|";
    std::vector<Dependent> dependents;
    for (const XoDbObjectId id : XoDbObjectAccess::peek<XoDbSymbolTable>(root.tableId(kind))->records()) {
        const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
        if (record && xoUpper(record->name()).starts_with(start))
            dependents.push_back({id, std::wstring(record->name()).substr(start.size())});
    }
    return dependents;
}

// Runs `work` in a transaction, so that the drawing doesn't change if it fails.
template <class Work>
ErrorStatus allOrNothing(XoDbDatabase& host, Work work) {
    XoDbTransactionManager& transactions = *host.transactionManager();
    auto status = transactions.start();
    if (status != ErrorStatus::Ok)
        return status;
    status = work();
    if (status == ErrorStatus::Ok)
        transactions.end();
    else
        transactions.abort();
    return status;
}

// Chooses the new names of bound symbols: "Ref_Name", or "Name" if they are merged. A symbol gets the same name each
// time.
class BoundNames {
public:
    BoundNames(XoDbDatabase& host, std::wstring referenceName, bool isMerged)
        : m_host(host), m_reference(std::move(referenceName)), m_isMerged(isMerged) {}

    std::wstring nameFor(XoDbTable kind, const std::wstring& name) {
        if (m_isMerged)
            return name;
        auto& known = m_names[{kind, xoUpper(name)}];
        if (known.empty())
            known = freeNameFor(kind, name);
        return known;
    }
    std::wstring freeNameFor(XoDbTable kind, const std::wstring& name) const {
        return xodbFreeRecordName(m_host, kind, m_reference + L"_" + name);
    }

private:
    XoDbDatabase& m_host;
    std::wstring m_reference;
    bool m_isMerged;
    std::map<std::pair<XoDbTable, std::wstring>, std::wstring> m_names;
};

ErrorStatus releaseDependents(const std::vector<Dependent>& dependents, XoDbDatabase& host, XoDbTable kind,
                              BoundNames& names, bool keepsUnneeded) {
    std::unordered_set<XoDbObjectId> unneeded;
    for (const Dependent& dependent : dependents)
        unneeded.insert(dependent.id);
    if (const auto status = dependents.empty() ? ErrorStatus::Ok : xodbRemoveNeeded(host, unneeded);
        status != ErrorStatus::Ok)
        return status;
    for (const auto& [id, name] : dependents) {
        const XoDbWriteScope<XoDbSymbolTableRecord> opened(id);
        const auto status = opened ? opened->assertWritable() : opened.status();
        if (status != ErrorStatus::Ok)
            return status;
        const std::wstring bound = names.nameFor(kind, name);
        const bool isTaken = !xodbFindRecord(host, kind, bound.c_str()).isNull();
        if (unneeded.contains(id) && (isTaken || !keepsUnneeded))
            opened->erase();
        else
            XoDbBlockAccess::setNameUnchecked(*opened, isTaken ? names.freeNameFor(kind, name) : bound);
    }
    return ErrorStatus::Ok;
}

// Turns the "Ref|Name" records that objects of the drawing need into ordinary ones with the names of bound symbols, so
// that these objects keep their layers. The others are erased, unless `keepsUnneeded` is set and their new name is
// free.
ErrorStatus releaseDependents(XoDbDatabase& host, const std::wstring& symbolsOf, BoundNames& names,
                              bool keepsUnneeded) {
    // Layers need linetypes, and dimension styles need text styles, so they come first.
    for (const XoDbTable kind :
         {XoDbTable::Layers, XoDbTable::DimensionStyles, XoDbTable::Linetypes, XoDbTable::TextStyles})
        if (const auto status =
                releaseDependents(dependentsOf(symbolsOf, host, kind), host, kind, names, keepsUnneeded);
            status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

// `symbolsOf` is the name before the bar in the reference's "Ref|Name" records. It can differ from the name of the
// block record if the reference was nested in one that is being bound.
ErrorStatus detachOne(XoDbDatabase& host, XoDbObjectId id, const std::wstring& symbolsOf) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
    XoDbObjectIdArray references;
    block->referenceIds(references);
    for (const XoDbObjectId reference : references) {
        const XoDbWriteScope<XoDbEntity> opened(reference);
        if (!opened)
            return opened.status();
        opened->erase();
    }
    BoundNames names(host, block->name(), /*isMerged=*/false);
    if (const auto status = releaseDependents(host, symbolsOf, names, /*keepsUnneeded=*/false);
        status != ErrorStatus::Ok)
        return status;
    // The reference's drawing stays loaded, since undo can restore the record.
    const XoDbWriteScope<XoDbBlockTableRecord> opened(id);
    return opened ? opened->erase() : opened.status();
}

ErrorStatus bindOne(XoDbDatabase& host, XoDbObjectId id, const std::wstring& symbolsOf, bool isMerged);

// Handles the records of nested references that were copied. Attached ones are bound too. Overlays are removed, since
// they were never visible here.
ErrorStatus bindNested(XoDbDatabase& host, XoDbDatabase& reference, const XoDbIdMapping& mapping, bool isMerged) {
    for (const XoDbIdPair& pair : mapping) {
        const auto* nested = pair.isCloned ? XoDbObjectAccess::peek<XoDbBlockTableRecord>(pair.value) : nullptr;
        if (!nested || !nested->isFromExternalReference())
            continue;
        const Loaded loaded = reference.parts().references[pair.key].loaded;
        const std::wstring itsSymbols = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(pair.key)->name();
        if (!loaded || nested->isFromOverlayReference()) {
            if (const auto status = detachOne(host, pair.value, itsSymbols); status != ErrorStatus::Ok)
                return status;
            continue;
        }
        host.parts().references[pair.value] = {loaded, XoDbBlockTableRecord::kResolved};
        if (const auto status = bindOne(host, pair.value, itsSymbols, isMerged); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

// Returns whether two records of different drawings have the same values and refer to nothing but their owners.
bool areInterchangeable(const XoDbObject& a, const XoDbObject& b) {
    XoDbObjectImage images[2];
    for (const auto& [object, image] : {std::pair(&a, &images[0]), std::pair(&b, &images[1])}) {
        XoDbImageWriter filer(*image, XoDbDwgFiler::kDrawingFiler);
        if (object->dwgOut(&filer) != ErrorStatus::Ok ||
            !std::all_of(image->ids.begin() + 1, image->ids.end(), [](XoDbObjectId id) { return id.isNull(); }))
            return false;
    }
    return a.isA() == b.isA() && images[0].bytes == images[1].bytes;
}

ErrorStatus bindOne(XoDbDatabase& host, XoDbObjectId id, const std::wstring& symbolsOf, bool isMerged) {
    auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
    XoDbDatabase* reference = block->referenceDatabase(true);
    if (!reference)
        return ErrorStatus::NotApplicable;
    if (&host != host.rootDatabase())
        return ErrorStatus::NotApplicable;  // nested references are bound with their parent
    BoundNames names(host, block->name(), isMerged);
    if (const auto status = releaseDependents(host, symbolsOf, names, /*keepsUnneeded=*/true);
        status != ErrorStatus::Ok)
        return status;

    const bool wasForwarding = reference->restoreOriginalXrefSymbols() == ErrorStatus::Ok;
    XoDbCloneRequest request;
    request.source = reference;
    request.target = &host;
    request.ids = XoDbObjectAccess::peek<XoDbBlockTableRecord>(reference->modelSpaceId())->entityIds();
    request.owner = id;
    request.rename = [&](const XoDbObject& object, const std::wstring& name) {
        const auto* record = xoCast<XoDbSymbolTableRecord>(&object);
        const auto* table = record ? XoDbObjectAccess::peekOwn<XoDbSymbolTable>(record->ownerId()) : nullptr;
        const bool isRenamed = table && !record->isReserved() && table->kind() != XoDbTable::Applications;
        return isRenamed ? names.nameFor(table->kind(), name) : name;
    };
    request.renameTaken = [&](const XoDbObject& record, const XoDbObject& present, const std::wstring& name) {
        XoDbCloneTracker* const tracker = isMerged ? nullptr : xodbCloneTracker();
        const bool keepsBoth = tracker && tracker->keepsBoth(record) && !areInterchangeable(record, present);
        return keepsBoth ? block->name() + (L"_" + name) : std::wstring();
    };
    {
        const XoDbWriteScope<XoDbBlockTableRecord> opened(id);
        if (!opened || opened->assertWritable() != ErrorStatus::Ok)
            return ErrorStatus::NotDone;
        XoDbBlockAccess::setReference(*opened, XoDbBlockAccess::ReferenceKind::None, L"");
    }
    XoDbIdMapping mapping;
    mapping.setContext(isMerged ? XoDbIdMapping::kXrefInsert : XoDbIdMapping::kXrefBind);
    const auto status = xodbClone(request, mapping);
    if (wasForwarding)
        reference->restoreForwardingXrefSymbols();
    return status == ErrorStatus::Ok ? bindNested(host, *reference, mapping, isMerged) : status;
}

}  // namespace

void xodbReleaseReferences(XoDbDatabase& database) {
    XoDbDatabase& root = *database.rootDatabase();
    const auto references = std::exchange(database.parts().references, {});
    for (const auto& [block, state] : references)
        if (state.loaded && state.loaded->drawing->parts().loader == &database)
            reassign(state.loaded, root);
}

bool xodbIsShownReference(XoDbDatabase& drawing, std::wstring_view path) {
    const std::wstring target = XoFile::linkTarget(path);
    bool isShown = false;
    forEachLoaded(drawing, [&](XoDbObjectId, const XoDbReferenceState& state) {
        isShown = isShown || XoPath::isSame(XoFile::linkTarget(state.loaded->path), target);
    });
    return isShown;
}

void xodbReferenceRestored(const XoDbBlockTableRecord& block) {
    XoDbDatabase& host = *block.database();
    if (block.isErased() || !block.isFromExternalReference())
        return;
    const XoDbReferenceState state = host.parts().references[block.id()];
    if (XoDbBlockAccess::isUnloaded(block))
        unload(host, block.id(), XoDbBlockTableRecord::kNotLoaded);
    else if (state.loaded)
        connect(host, block.id(), block.name(), state.loaded);
    else if (state.status == XoDbBlockTableRecord::kNotLoaded)
        load(host, block.id());
}

void xodbSetFileFinder(XoDbFileFinder finder) {
    installedFinder = finder;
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

void xodbKeepReferencesFound(XoDbDatabase& drawing, std::wstring_view from, std::wstring_view to) {
    for (const XoDbObjectId id : xodbReferenceBlocks(drawing)) {
        const std::wstring path = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id)->pathName();
        const std::wstring found = XoPath::isAbsolute(path) ? std::wstring() : findFile(from, path);
        if (found.empty() || XoPath::isSame(found, XoPath::joined(to, path)))
            continue;
        if (const XoDbWriteScope<XoDbBlockTableRecord> block(id); block)
            block->setPathName(found.c_str());
    }
}

// ---- queries ----

int XoDbBlockTableRecord::referenceStatus() const {
    if (!isFromExternalReference() || !database())
        return kNoReference;
    const auto& references = database()->parts().references;
    const auto at = references.find(id());
    return at == references.end() ? kNotLoaded : at->second.status;
}

XoDbDatabase* XoDbBlockTableRecord::referenceDatabase(bool load) const {
    if (!isFromExternalReference() || !database())
        return nullptr;
    auto& references = database()->parts().references;
    auto at = references.find(id());
    if (load && (at == references.end() || !at->second.loaded)) {
        ::load(*database(), id());
        at = references.find(id());
    }
    return at == references.end() || !at->second.loaded ? nullptr : at->second.loaded->drawing.get();
}

ErrorStatus XoDbDatabase::restoreOriginalXrefSymbols() {
    if (!parts().loader)
        return ErrorStatus::NotApplicable;
    return std::exchange(parts().isForwarding, false) ? ErrorStatus::Ok : ErrorStatus::AlreadyInState;
}
ErrorStatus XoDbDatabase::restoreForwardingXrefSymbols() {
    if (!parts().loader)
        return ErrorStatus::NotApplicable;
    return std::exchange(parts().isForwarding, true) ? ErrorStatus::AlreadyInState : ErrorStatus::Ok;
}

ErrorStatus xodbOriginalXrefFullPathFor(XoDbDatabase* database, std::wstring& path) {
    if (!database)
        return ErrorStatus::NoDatabase;
    if (!database->parts().loader)
        return ErrorStatus::NotApplicable;
    path = database->getFilename();
    return ErrorStatus::Ok;
}

// ---- the operations ----

ErrorStatus xoedXrefAttach(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference, XoDbDatabase* database) {
    return attach(path, block, reference, database, false);
}
ErrorStatus xoedXrefOverlay(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                            XoDbDatabase* database) {
    return attach(path, block, reference, database, true);
}

ErrorStatus xoedXrefResolve(XoDbDatabase* database, bool) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    resolveBelow(*drawing, drawing->rootDatabase() == drawing);
    return ErrorStatus::Ok;
}

ErrorStatus xoedXrefReload(const XoArray<std::wstring>& blocks, bool, XoDbDatabase* database) {
    return operate(Operation::Reload, database, blocks, &reloadOne);
}

ErrorStatus xoedXrefUnload(const wchar_t* block, XoDbDatabase* database) {
    return operate(Operation::Unload, database, {block ? block : L""}, [](XoDbDatabase& host, XoDbObjectId id) {
        xodbEventSink()->xrefSubcommand(Operation::Unload, &host, Activity::Item, id, nullptr);
        const auto status = markUnloaded(id, true);
        if (status == ErrorStatus::Ok)
            unload(host, id, XoDbBlockTableRecord::kNotLoaded);
        return status;
    });
}

ErrorStatus xoedXrefDetach(const wchar_t* block, XoDbDatabase* database) {
    return operate(Operation::Detach, database, {block ? block : L""}, [](XoDbDatabase& host, XoDbObjectId id) {
        if (&host != host.rootDatabase())
            return ErrorStatus::NotApplicable;
        xodbEventSink()->xrefSubcommand(Operation::Detach, &host, Activity::Item, id, nullptr);
        const std::wstring name = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id)->name();
        return allOrNothing(host, [&] { return detachOne(host, id, name); });
    });
}

ErrorStatus xoedXrefSetPath(const wchar_t* block, const wchar_t* path, XoDbDatabase* database) {
    if (!path || !*path)
        return ErrorStatus::EmptyPath;
    return operate(Operation::Path, database, {block ? block : L""}, [&](XoDbDatabase& host, XoDbObjectId id) {
        const auto setPath = [id](const std::wstring& to) {
            const XoDbWriteScope<XoDbBlockTableRecord> block(id);
            return block ? block->setPathName(to.c_str()) : block.status();
        };
        const std::wstring former = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id)->pathName();
        auto status = setPath(path);
        if (status == ErrorStatus::Ok)
            status = reloadOne(host, id);
        if (status != ErrorStatus::Ok)
            setPath(former);
        return status;
    });
}

ErrorStatus xoedXrefBind(const wchar_t* block, bool insert, bool, XoDbDatabase* database) {
    return operate(Operation::Bind, database, {block ? block : L""}, [&](XoDbDatabase& host, XoDbObjectId id) {
        xodbEventSink()->xrefSubcommand(Operation::Bind, &host, Activity::Item, id, nullptr);
        const std::wstring name = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id)->name();
        return allOrNothing(host, [&] { return bindOne(host, id, name, insert); });
    });
}
