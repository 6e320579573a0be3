/*
 * Keeps a draw order as two lists of moved entities, and builds the full order from them and the
 * block's own list whenever it is asked for. Entities in neither list lie between the two, in the
 * order in which the block holds them. The methods that change the order first check that the ids
 * belong to the block, then call assertWritable(), and only then touch the lists. The free
 * functions find a block's table, fall back to the block's plain order without one, and give
 * replaced entities their places through setOrder() and moveToTop().
 */
#include "host/db/objects/SortentsTable.h"

#include "host/db/ObjectAccess.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbSortentsTable, XoDbObject, &xorxMake<XoDbSortentsTable>, L"SORTENTSTABLE")

ErrorStatus XoDbSortentsTable::setBlockId(XoDbObjectId block) {
    return assign(m_block, block);
}

// An id that yields no object counts as foreign, so one such id makes the whole call fail before
// anything changes. An empty list passes.
bool XoDbSortentsTable::ownsAll(const XoDbObjectIdArray& ids) const {
    return std::ranges::all_of(ids, [this](XoDbObjectId id) {
        const XoDbObject* const entity = XoDbObjectAccess::peek(id);
        return entity && entity->ownerId() == m_block;
    });
}

ErrorStatus XoDbSortentsTable::move(const XoDbObjectIdArray& ids, bool toTop) {
    if (!ownsAll(ids))
        return ErrorStatus::InvalidInput;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const std::unordered_set<XoDbObjectId> moved(ids.begin(), ids.end());
    XoDbObjectIdArray full;
    // Taken before the lists lose the moved entities, since afterwards these would count as
    // unmoved. The caller's order has no effect: with A below C, moveToTop({C, A}) still appends
    // A, then C. Erased entities are included so that they move along.
    getFullDrawOrder(full, /*skipErased=*/false);
    std::erase_if(m_bottom, [&](XoDbObjectId id) { return moved.contains(id); });
    std::erase_if(m_top, [&](XoDbObjectId id) { return moved.contains(id); });
    XoDbObjectIdArray inOrder;
    for (const XoDbObjectId id : full)
        if (moved.contains(id))
            inOrder.push_back(id);
    if (toTop)
        m_top.append(inOrder);
    else
        m_bottom.insert(m_bottom.begin(), inOrder.begin(), inOrder.end());
    return ErrorStatus::Ok;
}

ErrorStatus XoDbSortentsTable::moveToTop(const XoDbObjectIdArray& ids) {
    return move(ids, true);
}
ErrorStatus XoDbSortentsTable::moveToBottom(const XoDbObjectIdArray& ids) {
    return move(ids, false);
}

ErrorStatus XoDbSortentsTable::setOrder(const XoDbObjectIdArray& ids) {
    if (!ownsAll(ids))
        return ErrorStatus::InvalidInput;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const std::unordered_set<XoDbObjectId> ordered(ids.begin(), ids.end());
    std::erase_if(m_bottom, [&](XoDbObjectId id) { return ordered.contains(id); });
    std::erase_if(m_top, [&](XoDbObjectId id) { return ordered.contains(id); });
    // Unlike in move(), the caller's order counts here. The entities have left m_top too, so one
    // that must stay above later entities has to be moved to the top again afterwards.
    m_bottom.insert(m_bottom.begin(), ids.begin(), ids.end());
    return ErrorStatus::Ok;
}

ErrorStatus XoDbSortentsTable::insertAbove(XoDbObjectId lower, const XoDbObjectIdArray& ids) {
    if (!ownsAll(ids))
        return ErrorStatus::InvalidInput;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    XoDbObjectIdArray& list = m_top.contains(lower) ? m_top : m_bottom;
    if (!list.contains(lower)) {
        // To have a place there, it needs all that lies below it. The list gets all older entities, since finding one
        // there takes much less time than making the list again for the next.
        XoDbObjectIdArray full;
        getFullDrawOrder(full, /*skipErased=*/false);
        // Stops before the first new entity, so `ids` must not be empty. With m_bottom {C} and a
        // block of A, B, C, N, putting N above A gives the full order C, A, B, N, then the list C,
        // A, B, and finally C, A, N, B.
        list.assign(full.begin(), std::ranges::find(full, ids.front()));
    }
    list.insert(list.begin() + (list.find(lower) + 1), ids.begin(), ids.end());
    return ErrorStatus::Ok;
}

ErrorStatus XoDbSortentsTable::getFullDrawOrder(XoDbObjectIdArray& ids, bool skipErased) const {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_block);
    if (!block)
        return ErrorStatus::NameNotFound;
    XoDbObjectIdArray moved = m_bottom, others;
    moved.append(m_top);
    // Maps each moved id to its index in `moved`. If an id is listed twice, emplace keeps the
    // first place, so it appears only once in the result.
    std::unordered_map<XoDbObjectId, size_t> places(moved.size());
    for (size_t i = 0; i < moved.size(); ++i)
        places.emplace(moved[i], i);
    std::vector<bool> isWanted(moved.size());
    // Listed entities that the block doesn't return here, such as erased ones with skipErased, are
    // never marked and so drop out. With m_bottom {C}, m_top {A} and a block of A, B, C, D, the
    // result is C, B, D, A.
    for (const XoDbObjectId id : block->entityIds(skipErased)) {
        if (const auto place = places.find(id); place != places.end())
            isWanted[place->second] = true;
        else
            others.push_back(id);
    }
    const auto addWanted = [&](size_t from, size_t end) {
        for (size_t i = from; i < end; ++i)
            if (isWanted[i])
                ids.push_back(moved[i]);
    };
    ids.clear();
    ids.reserve(moved.size() + others.size());
    addWanted(0, m_bottom.size());
    ids.append(others);
    addWanted(m_bottom.size(), moved.size());
    return ErrorStatus::Ok;
}

ErrorStatus XoDbSortentsTable::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeSoftPointerId(m_block);
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_bottom);
    return filer->writeIds(XoDbReferenceKind::SoftPointer, m_top);
}
ErrorStatus XoDbSortentsTable::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readSoftPointerId(m_block);
    filer->readIds(XoDbReferenceKind::SoftPointer, m_bottom);
    return filer->readIds(XoDbReferenceKind::SoftPointer, m_top);
}

// Looks in shownBlock(), so an external reference with a loaded drawing uses the table of that
// drawing's model space.
const XoDbSortentsTable* xodbDrawOrderTable(const XoDbBlockTableRecord& block) {
    XoDbObjectId id;
    if (const auto* const dictionary =
            XoDbObjectAccess::peek<XoDbDictionary>(block.shownBlock().extensionDictionaryId()))
        dictionary->find(kXoDbSortentsKey, id);
    const auto* const table = XoDbObjectAccess::peek<XoDbSortentsTable>(id);
    return table && !table->isErased() ? table : nullptr;
}

XoDbObjectIdArray xodbDrawOrder(const XoDbBlockTableRecord& block, bool skipErased) {
    const XoDbSortentsTable* const table = xodbDrawOrderTable(block);
    XoDbObjectIdArray ids;
    const bool isOrdered = table && table->getFullDrawOrder(ids, skipErased) == ErrorStatus::Ok;
    return isOrdered ? ids : block.entityIds(skipErased);
}

ErrorStatus xodbTakePlacesOfOrigins(XoDbObjectId id, const XoDbObjectIdArray& former, const XoDbOrigins& origins,
                                    const std::function<bool(XoDbObjectId)>& isLeftOut) {
    xodbTakeDrawOrderInEdits(origins);
    const auto originOf = [&](XoDbObjectId entity) {
        const auto origin = origins.find(entity);
        return origin == origins.end() ? entity : origin->second;
    };
    std::unordered_map<XoDbObjectId, size_t> places;
    for (size_t i = 0; i < former.size(); ++i)
        places.emplace(former[i], i);
    const auto placeOf = [&](XoDbObjectId entity) {  // The first piece can have kept the id, and lies below the others.
        const XoDbObjectId origin = originOf(entity);
        const auto place = places.find(origin);
        // Entities without a former place share the highest key and stay on top. With `former` A,
        // B, C and two pieces made from B, the keys are A (0, false), B (1, false), both pieces
        // (1, true) and C (2, false).
        return place == places.end() ? std::pair(former.size(), false) : std::pair(place->second, origin != entity);
    };
    const XoDbOpened<XoDbBlockTableRecord> block(id, XoDb::OpenMode::ForWrite);
    if (!block)
        return block.status();
    // Erased origins keep their places for when undo restores them.
    XoDbObjectIdArray entities = xodbDrawOrder(*block, /*skipErased=*/false);
    std::erase_if(entities, [&](XoDbObjectId entity) { return entity.isErased() && !places.contains(entity); });
    if (isLeftOut)
        std::erase_if(entities, isLeftOut);
    const XoDbSortentsTable* const present = xodbDrawOrderTable(*block);
    const XoDbObjectIdArray movedToTop = present ? present->movedToTop() : XoDbObjectIdArray();
    const std::unordered_set<XoDbObjectId> formerTop(movedToTop.begin(), movedToTop.end());
    const auto belongsToTop = [&](XoDbObjectId entity) { return formerTop.contains(originOf(entity)); };
    // If the order already fits and the pieces of top entities are in the top list themselves,
    // nothing is stored and no table is made.
    if (std::ranges::is_sorted(entities, {}, placeOf) && std::ranges::all_of(entities, [&](XoDbObjectId entity) {
            return belongsToTop(entity) == formerTop.contains(entity);
        }))
        return ErrorStatus::Ok;
    // Pieces of the same origin have equal keys. Only a stable sort keeps their order among each
    // other.
    std::ranges::stable_sort(entities, {}, placeOf);
    XoDbObjectIdArray top = entities;
    std::erase_if(top, [&](XoDbObjectId entity) { return !belongsToTop(entity); });
    XoDbSortentsTable* table = nullptr;
    ErrorStatus status = block->openDrawOrder(table, XoDb::OpenMode::ForWrite, true);
    if (status != ErrorStatus::Ok)
        return status;
    status = table->setOrder(entities);
    // setOrder() has taken these entities out of m_top. Without this step, they would no longer
    // stay above entities added later.
    if (status == ErrorStatus::Ok && !top.isEmpty())
        status = table->moveToTop(top);
    table->close();
    return status;
}
