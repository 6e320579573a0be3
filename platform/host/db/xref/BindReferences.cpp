#include "host/db/xref/BindReferences.h"

#include "host/db/ObjectAccess.h"
#include "host/db/OwnSymbolsScope.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/cloning/CloneTracker.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/xref/AlikeObjects.h"
#include "host/db/xref/DependentSymbols.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/db/xref/ReferenceFiles.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// ---- the symbols of a reference that is no longer shown ----

// Returns the factor that converts lengths from the unit of one drawing to that of the other; 1 if one has no unit.
double unitFactorBetween(const XoDbDatabase& from, const XoDbDatabase& to) {
    double factor = 1;
    xodbUnitsFactor(from.header().integer(XoDbSetting::InsertionUnits),
                    to.header().integer(XoDbSetting::InsertionUnits), factor);
    return factor;
}

constexpr XoDbTable kTablesWithSizes[] = {XoDbTable::TextStyles, XoDbTable::DimensionStyles};

bool canHaveSizes(XoDbTable kind) {
    return std::ranges::find(kTablesWithSizes, kind) != std::end(kTablesWithSizes);
}
bool isTextStyleWithoutSize(const XoDbObject& record) {
    const auto* style = xoCast<XoDbTextStyleTableRecord>(&record);
    return style && style->textSize() == 0;
}

// Returns whether the drawing's record can take the place of that of a reference, because nothing would look different.
bool canReplace(const XoDbObject& present, const XoDbObject& record, XoDbCompared compared,
                const XoDbCounterparts& counterparts) {
    const double factor = unitFactorBetween(*record.database(), *present.database());
    if (factor == 1 || isTextStyleWithoutSize(record))
        return xodbAreAlike(record, present, compared, counterparts);
    XoDbCloneTracker* const tracker = xodbCloneTracker();
    const std::unique_ptr<XoDbObject> scaled = tracker ? tracker->scaledCopy(record, factor) : nullptr;
    return scaled && xodbAreAlike(*scaled, present, XoDbCompared::Alone);
}

// Returns whether the record is the variant "Name$4", for example, of a dimension style for one kind of dimension.
bool isVariant(XoDbTable kind, const std::wstring& name) {
    return kind == XoDbTable::DimensionStyles && name.size() > 2 && name[name.size() - 2] == L'$';
}

// Returns whether both styles have the same variants. Other records have none.
bool haveSameVariants(const XoDbObject& a, const XoDbObject& b) {
    const auto *style = xoCast<XoDbDimensionStyleTableRecord>(&a), *other = xoCast<XoDbDimensionStyleTableRecord>(&b);
    using Kind = XoDbDimension::StyleKind;
    constexpr Kind kKinds[] = {Kind::kLinear, Kind::kAngular,  Kind::kDiametric,
                               Kind::kRadial, Kind::kOrdinate, Kind::kLeader};
    return !style || !other ||
           std::ranges::all_of(kKinds, [&](Kind kind) { return style->childData(kind) == other->childData(kind); });
}

// Returns the viewports of the drawing that freeze the layer.
XoDbObjectIdArray viewportsWithout(const XoDbDatabase& host, XoDbObjectId layer) {
    XoDbObjectIdArray viewports;
    for (const XoDbObjectId layout : xodbLayoutManager().layouts(&host))
        for (const XoDbObjectId id : XoDbObjectAccess::peek<XoDbLayout>(layout)->viewports())
            if (XoDbObjectAccess::peek<XoDbViewport>(id)->isLayerFrozen(layer))
                viewports.append(id);
    return viewports;
}

// Chooses the new names of bound symbols: "Ref_Name", or if they are merged "Name", unless the drawing has another
// symbol of that name. The styles that every drawing has, such as "Standard", are merged in any case, unless they
// differ. A symbol gets the same name each time.
class BoundNames {
public:
    enum class Mode { Prefixed, Merged };

    // `isInOtherUnit` says whether the sizes of the reference's styles have to be converted.
    BoundNames(XoDbDatabase& host, std::wstring referenceName, Mode mode, bool isInOtherUnit)
        : m_host(host), m_reference(std::move(referenceName)), m_mode(mode), m_isInOtherUnit(isInOtherUnit) {}

    std::wstring nameFor(XoDbTable kind, const std::wstring& name, const XoDbObject& record) {
        auto& known = m_names[{kind, xoUpper(name)}];
        if (known.empty())
            known = canMerge(kind, name, record) ? name : freeNameFor(kind, name);
        return known;
    }
    std::wstring freeNameFor(XoDbTable kind, const std::wstring& name) const {
        return xodbFreeRecordName(m_host, kind, m_reference + L"_" + name);
    }

    // The symbols of the reference and those by which the drawing has replaced them.
    void setCounterparts(XoDbCounterparts counterparts) { m_counterparts = std::move(counterparts); }
    const XoDbCounterparts& counterparts() const { return m_counterparts; }

private:
    bool canMerge(XoDbTable kind, const std::wstring& name, const XoDbObject& record) const {
        const auto* block = xoCast<XoDbBlockTableRecord>(&record);
        if (block && block->isFromOverlayReference())
            return false;  // It is going to be removed, even if the drawing itself shows the same file.
        const auto* present = XoDbObjectAccess::peek(xodbFindRecord(m_host, kind, name.c_str()));
        const bool hasOtherSizes = m_isInOtherUnit && canHaveSizes(kind) && !isTextStyleWithoutSize(record);
        const bool isStandard = static_cast<const XoDbSymbolTableRecord&>(record).isReserved();
        return (m_mode == Mode::Merged || isStandard) && !isVariant(kind, name) &&
               (!present || (!hasOtherSizes && canReplace(*present, record, XoDbCompared::Together, m_counterparts) &&
                             haveSameVariants(*present, record) &&
                             (kind != XoDbTable::Layers ||
                              viewportsWithout(m_host, present->id()) == viewportsWithout(m_host, record.id()))));
    }

    XoDbDatabase& m_host;
    std::wstring m_reference;
    Mode m_mode;
    bool m_isInOtherUnit;
    XoDbCounterparts m_counterparts;
    std::map<std::pair<XoDbTable, std::wstring>, std::wstring> m_names;
};

// The drawings that are shown as references, and the root drawing's records that stand for their symbols.
struct ShownDrawings {
    explicit ShownDrawings(const XoDbDatabase& host) {
        xodbForEachReference(host, [&](XoDbObjectId, const XoDbReferenceState& state) {
            if (!state.loaded || !drawings.insert(state.loaded->drawing.get()).second)
                return;
            for (const auto& [own, dependent] : state.loaded->drawing->parts().forwarded)
                symbols.insert(dependent);
        });
    }
    std::unordered_set<const XoDbDatabase*> drawings;
    std::unordered_set<XoDbObjectId> symbols;
};

struct Dependent {
    XoDbObjectId id;
    std::wstring name;  // after the bar
};

ErrorStatus releaseSymbols(const std::vector<Dependent>& dependents, XoDbDatabase& host, XoDbTable kind,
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
        const std::wstring bound = names.nameFor(kind, name, *opened);
        const bool isTaken = !xodbFindRecord(host, kind, bound.c_str()).isNull();
        if (unneeded.contains(id) && (isTaken || !keepsUnneeded))
            opened->erase();
        else
            xodbMakeSymbolOrdinary(*opened, isTaken ? names.freeNameFor(kind, name) : bound);
    }
    return ErrorStatus::Ok;
}

// Turns the "Ref|Name" records that objects of the drawing need into ordinary ones with the names of bound symbols, so
// that these objects keep their layers. The others are erased, unless `keepsUnneeded` is set and their new name is
// free. Records that another reference still uses stay as they are.
ErrorStatus releaseSymbols(XoDbDatabase& host, const std::wstring& prefix, BoundNames& names, bool keepsUnneeded) {
    const ShownDrawings shown(host);
    const std::wstring start = xoUpper(prefix) + L"|";
    // Layers need linetypes, and dimension styles need text styles, so they come first.
    for (const XoDbTable kind :
         {XoDbTable::Layers, XoDbTable::DimensionStyles, XoDbTable::Linetypes, XoDbTable::TextStyles}) {
        std::vector<Dependent> dependents;
        for (const XoDbObjectId id : XoDbObjectAccess::peek<XoDbSymbolTable>(host.tableId(kind))->records()) {
            const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
            if (record && !shown.symbols.contains(id) && xoUpper(record->name()).starts_with(start))
                dependents.push_back({id, std::wstring(record->name()).substr(start.size())});
        }
        if (const auto status = releaseSymbols(dependents, host, kind, names, keepsUnneeded); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

// Copies those of the reference's symbols that the drawing has not released to it, because the reference is still shown
// elsewhere and keeps its "Ref|Name" records, or because these were released when it was bound in another place. The
// copies look the same.
void copySymbols(const XoDbDatabase& reference, XoDbDatabase& host, BoundNames& names) {
    std::unordered_map<XoDbObjectId, XoDbObjectId> copies;
    XoDbCounterparts counterparts;
    const auto translate = [&](XoDbObjectId id) {
        const auto copy = copies.find(id);
        return copy == copies.end() ? id : copy->second;
    };
    for (const XoDbTable kind : xodbForwardedTables)
        for (const XoDbObjectId id : XoDbObjectAccess::peekOwn<XoDbSymbolTable>(reference.tableId(kind))->records()) {
            const auto known = reference.parts().forwarded.find(id);
            const auto* own = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id);
            if (!own || known == reference.parts().forwarded.end())
                continue;
            const auto* dependent = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(known->second);
            const std::wstring name = names.nameFor(kind, own->name(), dependent ? *dependent : *own);
            XoDbObjectId copy = xodbFindRecord(host, kind, name.c_str());
            if (dependent && copy.isNull()) {
                copy = xodbCopySymbol(*dependent, host, kind, name, translate);
                for (const XoDbObjectId viewport : viewportsWithout(host, dependent->id()))
                    if (const XoDbWriteScope<XoDbViewport> opened(viewport); opened)
                        opened->freezeLayersInViewport({copy});
            }
            if (!copy.isNull())
                copies[known->second] = counterparts[id] = copy;
        }
    names.setCounterparts(std::move(counterparts));
}

// Adds the text and dimension styles that the reference hands over to the mapping, so that their sizes are converted
// like those of the copied objects.
void addStyles(const XoDbDatabase& reference, const XoDbCounterparts& counterparts, XoDbIdMapping& mapping) {
    for (const auto& [own, bound] : counterparts) {
        const XoDbObjectId table = XoDbObjectAccess::peekOwn(own)->ownerId();
        if (std::ranges::any_of(kTablesWithSizes, [&](XoDbTable kind) { return reference.tableId(kind) == table; }))
            mapping.assign({.key = own, .value = bound});
    }
}

// ---- detach ----

ErrorStatus eraseWithReferences(XoDbObjectId block) {
    XoDbObjectIdArray references;
    XoDbObjectAccess::peek<XoDbBlockTableRecord>(block)->referenceIds(references);
    references.append(block);
    for (const XoDbObjectId id : references) {
        const XoDbWriteScope<XoDbObject> opened(id);
        const auto status = opened ? opened->erase() : opened.status();
        if (status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

// ---- bind ----

double unitFactorOf(XoDbObjectId reference) {
    return xodbReferenceUnitFactor(*XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(reference));
}

// Moves the factor between the unit of the file and that of the block record into the references, since it is applied
// only to external references.
ErrorStatus adoptUnitOfFile(XoDbObjectId id, const XoDbDatabase& file, double factor) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
    XoDbObjectIdArray references;
    if (factor != 1)
        block->referenceIds(references);
    for (const XoDbObjectId reference : references)
        if (const XoDbWriteScope<XoDbBlockReference> opened(reference); opened)
            if (const auto status = opened->setScaleFactors(opened->scaleFactors() * XoGeScale3d(factor));
                status != ErrorStatus::Ok)
                return status;
    const XoDbWriteScope<XoDbBlockTableRecord> opened(id);
    const auto status = opened ? opened->assertWritable() : opened.status();
    if (status != ErrorStatus::Ok)
        return status;
    opened->setOrigin(XoGePoint3d::kOrigin + opened->origin().asVector() / factor);
    opened->setInsertionUnits(file.header().integer(XoDbSetting::InsertionUnits));
    XoDbBlockAccess::setReference(*opened, XoDbBlockAccess::ReferenceKind::None, L"");
    return ErrorStatus::Ok;
}

ErrorStatus bindLoaded(XoDbDatabase& host, XoDbObjectId id, XoDbDatabase& reference, double unitFactor, bool isMerged);

// Handles the records of nested references that were copied. Those that are shown are bound too. Overlays are removed,
// since they were never visible here. One that is missing or unloaded stays a reference.
ErrorStatus bindNested(XoDbDatabase& host, XoDbDatabase& reference, const XoDbIdMapping& mapping, bool isMerged) {
    XoDbObjectIdArray kept;
    for (const XoDbIdPair& pair : mapping) {
        const auto* nested = pair.isCloned ? XoDbObjectAccess::peek<XoDbBlockTableRecord>(pair.value) : nullptr;
        if (!nested || !nested->isFromExternalReference())
            continue;
        const XoDbReferenceState state = reference.parts().references[pair.key];
        auto status = ErrorStatus::Ok;
        if (nested->isFromOverlayReference() || state.failure == ErrorStatus::BlockInsideItself)
            status = eraseWithReferences(pair.value);
        else if (state.loaded && state.loaded->damagedObjects > 0)
            status = ErrorStatus::DamagedDrawing;
        else if (state.loaded)
            status = bindLoaded(host, pair.value, *state.loaded->drawing, unitFactorOf(pair.key), isMerged);
        else
            kept.append(pair.value);
        if (status != ErrorStatus::Ok)
            return status;
    }
    xodbKeepReferencesFound(kept, reference.getFilename(), host.getFilename());
    return ErrorStatus::Ok;
}

// Binds the contents of the file to the block record. `unitFactor` is that of the reference which showed them so far.
ErrorStatus bindLoaded(XoDbDatabase& host, XoDbObjectId id, XoDbDatabase& reference, double unitFactor, bool isMerged) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
    const bool isInOtherUnit = unitFactorBetween(reference, host) != 1;
    BoundNames names(host, block->name(), isMerged ? BoundNames::Mode::Merged : BoundNames::Mode::Prefixed,
                     isInOtherUnit);
    if (const auto status = adoptUnitOfFile(id, reference, unitFactor); status != ErrorStatus::Ok)
        return status;
    host.parts().references.erase(id);
    if (!ShownDrawings(host).drawings.contains(&reference))
        if (const auto status = releaseSymbols(host, reference.parts().symbolPrefix, names, /*keepsUnneeded=*/true);
            status != ErrorStatus::Ok)
            return status;
    copySymbols(reference, host, names);

    XoDbCloneRequest request;
    request.source = &reference;
    request.target = &host;
    request.owner = id;
    request.rename = [&](const XoDbObject& object, const std::wstring& name) {
        const auto* record = xoCast<XoDbSymbolTableRecord>(&object);
        const auto* table = record ? XoDbObjectAccess::peekOwn<XoDbSymbolTable>(record->ownerId()) : nullptr;
        const bool isRenamed =
            table && table->kind() != XoDbTable::Applications && (!record->isReserved() || canHaveSizes(table->kind()));
        return isRenamed ? names.nameFor(table->kind(), name, object) : name;
    };
    request.renameTaken = [&](const XoDbObject& record, const XoDbObject& present, const std::wstring& name) {
        const XoDbCompared compared = isMerged ? XoDbCompared::Together : XoDbCompared::Alone;
        return xodbKeepsBoth(record, present, compared, names.counterparts()) ? block->name() + (L"_" + name)
                                                                              : std::wstring();
    };
    XoDbIdMapping mapping;
    mapping.setContext(isMerged ? XoDbIdMapping::kXrefInsert : XoDbIdMapping::kXrefBind);
    if (isInOtherUnit)
        addStyles(reference, names.counterparts(), mapping);
    auto status = ErrorStatus::Ok;
    {
        const XoDbOwnSymbolsScope ownSymbols(reference);
        status = xodbCloneModelSpace(request, mapping);
    }
    return status == ErrorStatus::Ok ? bindNested(host, reference, mapping, isMerged) : status;
}

}  // namespace

bool xodbKeepsBoth(const XoDbObject& record, const XoDbObject& present, XoDbCompared compared,
                   const XoDbCounterparts& counterparts) {
    XoDbCloneTracker* const tracker = xodbCloneTracker();
    return tracker && tracker->keepsBoth(record) && !canReplace(present, record, compared, counterparts);
}

ErrorStatus xodbDetachReference(XoDbDatabase& host, XoDbObjectId block) {
    std::set<std::wstring> prefixes{XoDbObjectAccess::peek<XoDbBlockTableRecord>(block)->name()};
    const ShownDrawings before(host);
    if (const auto status = eraseWithReferences(block); status != ErrorStatus::Ok)
        return status;
    xodbResolveReferences(host);
    const ShownDrawings after(host);
    for (const XoDbDatabase* drawing : before.drawings)
        if (!after.drawings.contains(drawing))
            prefixes.insert(drawing->parts().symbolPrefix);
    for (const std::wstring& prefix : prefixes) {
        BoundNames names(host, prefix, BoundNames::Mode::Prefixed, /*isInOtherUnit=*/false);
        if (const auto status = releaseSymbols(host, prefix, names, /*keepsUnneeded=*/false); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ErrorStatus xodbBindReference(XoDbDatabase& host, XoDbObjectId block, bool isMerged) {
    const XoDbReferenceState state = host.parts().references[block];
    if (!state.loaded)
        return state.failure == ErrorStatus::Ok ? ErrorStatus::NotApplicable : state.failure;
    if (state.loaded->damagedObjects > 0)
        return ErrorStatus::DamagedDrawing;  // They would be lost, even if the file is repaired later.
    const auto status = bindLoaded(host, block, *state.loaded->drawing, unitFactorOf(block), isMerged);
    if (status == ErrorStatus::Ok)
        xodbResolveReferences(host, {.onlyRemoved = true});
    return status;
}
