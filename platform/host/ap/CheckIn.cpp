#include "host/ap/CheckIn.h"

#include <exception>

#include "host/db/AllOrNothing.h"
#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/Opened.h"
#include "host/db/OwnSymbolsScope.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/DrawingSections.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/db/xref/ReferenceFiles.h"
#include "system/files/Path.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;

void xoapAddError(XoDbObjectId id, XoDbIdMapping& errors) {
    errors.assign({.key = id, .value = {}, .isCloned = false, .isPrimary = true, .isOwnerTranslated = false});
}

void xoapEraseObject(XoDbObjectId id, bool isErased) {
    if (const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite, {.erased = true, .onLockedLayer = true});
        object)
        object->erase(isErased);
}

XoApLongTransactionManager::CheckIn::CheckIn(XoDbLongTransaction& edit, XoDbIdMapping& errors)
    : m_edit(edit),
      m_origin(*edit.originBlock().database()),
      m_file(XoApHeldFile::of(edit.id(), std::make_unique<XoApHeldFile>(*edit.database()))),
      m_errors(errors),
      m_plan(edit.database(), &m_origin, [this](const XoDbIdMapping& copies) { convertAdded(copies); }) {
    m_mapping.setContext(XoDbIdMapping::kReferenceEdit);
}

void XoApLongTransactionManager::CheckIn::notify(const std::function<void(XoApLongTransactionReactor&)>& call) const {
    std::exception_ptr failure;
    reactors().notify([&](XoApLongTransactionReactor& reactor) {
        try {
            call(reactor);
        } catch (...) {
            failure = std::current_exception();
        }
    });
    if (failure)
        std::rethrow_exception(failure);
}

void XoApLongTransactionManager::CheckIn::convertAdded(const XoDbIdMapping& copies) {
    notify([&](XoApLongTransactionReactor& reactor) { reactor.convertAdded(m_edit, copies); });
}

ErrorStatus XoApLongTransactionManager::CheckIn::lockFile(bool evenIfChanged) {
    if (!isExternal())
        return ErrorStatus::Ok;
    if (m_edit.isOutdated() && !evenIfChanged)
        return ErrorStatus::FileChanged;
    return m_file.lock(m_edit.reference(), evenIfChanged);
}

// An object that uses a changed definition has not changed itself if the check-in writes this definition, or if the
// file has one of that name.
void XoApLongTransactionManager::CheckIn::begin() {
    std::unordered_set<XoDbObjectId> cameAlong;
    for (const auto& [copy, original] : m_edit.m_records)
        cameAlong.insert(copy);
    m_plan.changed = m_edit.states().changedSince(
        m_edit.m_states, [&](XoDbObjectId id) { return cameAlong.contains(id) || xoapIsFoundByName(id); });
    notify([&](XoApLongTransactionReactor& reactor) { reactor.beginCheckIn(m_edit); });
}

ErrorStatus XoApLongTransactionManager::CheckIn::changeOriginals() {
    for (const auto& [copy, original] : m_edit.m_records)
        if (const XoDbObjectId present = m_edit.present(original); !present.isNull())
            m_plan.addRecord(copy, present, m_mapping);
    m_plan.primary.owner = m_edit.originBlock();
    m_plan.primary.transform = m_edit.placement().inverse();
    return xodbAllOrNothing(m_origin, [&] {
        if (const auto failed = copyToOrigin(); failed != ErrorStatus::Ok)
            return failed;
        if (isExternal())
            xodbResolveReferences(*m_origin.rootDatabase());  // the file can have new layers and styles
        convertAdded(m_mapping);
        notify([&](XoApLongTransactionReactor& reactor) { reactor.originalsChanged(m_edit); });
        const auto status = isExternal() ? m_file.save(m_edit.reference()) : ErrorStatus::Ok;
        if (status == ErrorStatus::Ok)
            noteSaved();
        return status;
    });
}

// If the check-in is undone or breaks off later, the next one must write the same objects again.
void XoApLongTransactionManager::CheckIn::noteSaved() {
    if (!isExternal())
        return;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The file has been written.
    m_edit.m_states.forget(m_plan.changed);
    for (const XoDbCloneRequest* request : {&m_plan.secondary, &m_plan.primary})
        m_edit.noteSaved(request->ids, m_mapping);
    m_edit.notePlacesOfErased();
}

void XoApLongTransactionManager::CheckIn::eraseCopies() const {
    for (const XoDbObjectId id : m_plan.copies)
        xoapEraseObject(id);
}

// ---- the copying ----

ErrorStatus XoApLongTransactionManager::CheckIn::copyToOrigin() {
    {
        const XoDbOwnSymbolsScope ownSymbols(m_origin);
        sortMembers();
        eraseAndRestoreOriginals();
        m_plan.mapPointers(m_mapping);
        if (isExternal())
            reserveHandles();
        if (const auto failed = copyObjects(); failed != ErrorStatus::Ok)
            return failed;
    }
    if (const auto failed = copyDrawOrder(); failed != ErrorStatus::Ok)
        return failed;
    xodbAdoptReferences(m_mapping);
    return isExternal() && putsFileIntoItself() ? ErrorStatus::BlockInsideItself : ErrorStatus::Ok;
}

// Decides for each object of the edit whether it is new, or what becomes of its original.
void XoApLongTransactionManager::CheckIn::sortMembers() {
    const bool takesNew = m_edit.originBlock() != m_edit.destinationBlock();
    std::unordered_map<XoDbObjectId, XoDbObjectId> saved = m_edit.savedOriginals();
    for (const XoDbLongTransaction::Member& member : m_edit.workSet({.removed = true, .secondary = true})) {
        const auto known = saved.extract(member.id);
        const XoDbObjectId original = known ? known.mapped() : member.origin;
        const bool hasOriginal = !original.isNull() && original != member.id;
        const bool isNew = original.isNull() && !member.isRemoved && takesNew;
        XoDbCloneRequest& request = member.isSecondary ? m_plan.secondary : m_plan.primary;
        if ((hasOriginal || isNew) && !member.isSecondary && !member.isRemoved)
            m_plan.copies.push_back(member.id);
        if (hasOriginal && member.isRemoved) {
            m_removed.push_back(original);
        } else if (hasOriginal && !original.isErased() && !m_plan.changed.contains(member.id)) {
            m_mapping.assign({.key = member.id, .value = original, .isCloned = false});
        } else if (hasOriginal) {
            if (original.isErased())
                m_restored.push_back(original);
            request.ids.push_back(member.id);
            request.inPlace[member.id] = original;
        } else if (isNew) {
            request.ids.push_back(member.id);
        }
    }
    for (const auto& [copy, original] : saved)  // undo has removed the copy
        m_removed.push_back(original);
}

void XoApLongTransactionManager::CheckIn::eraseAndRestoreOriginals() {
    for (const XoDbObjectId id : m_removed)
        xoapEraseObject(id);
    for (const XoDbObjectId id : m_restored)
        xoapEraseObject(id, false);
}

// Makes sure that no other object ever gets the handles of the new objects, by which a later check-in finds them again.
// Others can be drawing in an earlier state of the file, where their objects get the next handles.
void XoApLongTransactionManager::CheckIn::reserveHandles() {
    constexpr uint64_t kHandlesOfOthers = 1 << 20;
    bool hasNew = false;
    uint32_t sum = 0;  // differs from that of others who edit this reference at the same time
    for (const XoDbCloneRequest* request : {&m_plan.secondary, &m_plan.primary})
        for (const XoDbObjectId id : request->ids)
            if (!request->inPlace.contains(id)) {
                const XoDbImagePtr image = xodbImageOf(*XoDbObjectAccess::peek(id), XoDbDwgFiler::kFileFiler);
                sum = sum * 31 + xodbCheckSum(image->bytes);
                hasNew = true;
            }
    const uint64_t first = m_origin.objects().nextHandle().value() + kHandlesOfOthers + sum % kHandlesOfOthers;
    if (hasNew && first < xodbHandleLimit / 2)
        m_origin.objects().skipHandlesTo(XoDbHandle(first));
}

ErrorStatus XoApLongTransactionManager::CheckIn::copyObjects() {
    auto status = ErrorStatus::Ok;
    for (const XoDbCloneRequest* request : {&m_plan.definitions, &m_plan.secondary, &m_plan.primary})
        if (const auto failed = request->ids.empty() ? ErrorStatus::Ok : xodbClone(*request, m_mapping);
            failed != ErrorStatus::Ok) {
            status = failed;
            for (const XoDbObjectId id : request->ids)
                if (!m_mapping.contains(id))
                    xoapAddError(id, m_errors);
        }
    return status;
}

// ---- the draw order ----

namespace {

// The originals and the new objects, each list from bottom to top as their copies lie in the edit.
struct EditedOrder {
    XoDbObjectIdArray bottom, top;                                // those that the user has moved there
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> atPlace;  // of an original, also if this one is erased
    XoDbObjectIdArray added;
    std::unordered_set<XoDbObjectId> all;
};

XoDbObjectIdArray movedToTop(const XoDbBlockTableRecord& block) {
    const XoDbSortentsTable* const table = xodbDrawOrderTable(block);
    return table ? table->movedToTop() : XoDbObjectIdArray();
}

// The check-out puts the copies above the other objects of the destination. So those that lie below one of these have
// been moved to the bottom, unless it was moved to the top.
EditedOrder orderInEdit(const XoDbLongTransaction& edit, const XoApCheckInPlan& plan, const XoDbIdMapping& mapping) {
    const auto* const destination = XoDbObjectAccess::peek<XoDbBlockTableRecord>(edit.destinationBlock());
    const XoDbObjectIdArray top = movedToTop(*destination), ids = xodbDrawOrder(*destination);
    const std::unordered_set<XoDbObjectId> isTop(top.begin(), top.end());
    const auto endOfBottom = std::find_if(ids.rbegin(), ids.rend(), [&](XoDbObjectId id) {
                                 return edit.isFromBefore(id) && !isTop.contains(id);
                             }).base();
    EditedOrder order;
    for (auto id = ids.begin(); id != ids.end(); ++id) {
        const XoDbIdPair* const pair = mapping.find(*id);
        const XoDbObject* const object = pair ? XoDbObjectAccess::peek(pair->value) : nullptr;
        if (!object || object->isErased() || object->ownerId() != edit.originBlock())
            continue;
        const bool isNew = pair->isCloned && !plan.primary.inPlace.contains(*id);
        const XoDbObjectId place = isNew ? edit.placeTakenBy(*id) : pair->value;
        XoDbObjectIdArray& list = isTop.contains(*id) ? order.top
                                  : id < endOfBottom  ? order.bottom
                                  : place.isNull()    ? order.added
                                                      : order.atPlace[place];
        list.push_back(pair->value);
        order.all.insert(pair->value);
    }
    return order;
}

}  // namespace

// Gives the originals and the new objects the draw order that they would have if the origin block had been changed
// itself. Erased originals keep their places too, since undo and another check-in can restore them.
ErrorStatus XoApLongTransactionManager::CheckIn::copyDrawOrder() {
    if (m_edit.originBlock() == m_edit.destinationBlock())
        return ErrorStatus::Ok;
    const EditedOrder edited = orderInEdit(m_edit, m_plan, m_mapping);
    const XoDbOpened<XoDbBlockTableRecord> block(m_edit.originBlock(), XoDb::OpenMode::ForWrite);
    if (!block)
        return block.status();
    const XoDbObjectIdArray present = xodbDrawOrder(*block, /*skipErased=*/false), formerTop = movedToTop(*block);
    const std::unordered_set<XoDbObjectId> wasTop(formerTop.begin(), formerTop.end());
    XoDbObjectIdArray order = edited.bottom, top;
    if (const auto lowest = edited.atPlace.find(block->id()); lowest != edited.atPlace.end())
        order.append(lowest->second);
    for (const XoDbObjectId id : present) {
        const size_t first = order.size();
        if (!edited.all.contains(id))
            order.push_back(id);
        if (const auto found = edited.atPlace.find(id); found != edited.atPlace.end())
            order.append(found->second);
        if (wasTop.contains(id))
            top.insert(top.end(), order.begin() + static_cast<ptrdiff_t>(first), order.end());
    }
    order.append(edited.added);
    order.append(edited.top);
    top.append(edited.top);
    if (order == present && top == formerTop)
        return ErrorStatus::Ok;
    XoDbSortentsTable* table = nullptr;
    ErrorStatus status = block->openDrawOrder(table, XoDb::OpenMode::ForWrite, true);
    if (status != ErrorStatus::Ok)
        return status;
    status = table->setOrder(order);
    if (status == ErrorStatus::Ok)
        status = table->moveToTop(top);
    table->close();
    return status;
}

// Returns whether a new object of the reference shows the file of the reference.
bool XoApLongTransactionManager::CheckIn::putsFileIntoItself() const {
    const std::wstring file = m_origin.getFilename();
    return std::ranges::any_of(m_mapping, [&](const XoDbIdPair& pair) {
        const bool isNew =
            pair.isCloned && !m_plan.primary.inPlace.contains(pair.key) && !m_plan.secondary.inPlace.contains(pair.key);
        const auto* entity = isNew ? XoDbObjectAccess::peek<XoDbEntity>(pair.value) : nullptr;
        const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(entity ? entity->shownBlockId() : pair.value);
        return isNew && block && block->isFromExternalReference() &&
               XoPath::isSame(xodbFindReferenceFile(file, block->pathName()), file);
    });
}
