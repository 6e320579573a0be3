/*
 * Stores the hidden entities of a drawing as a chain of soft pointers in an Xrecord under the root
 * dictionary. Reading turns the chain into ids, and writing creates the record on first use and
 * replaces the whole chain. After a copy, both are combined to add the copies of listed entities
 * to the list of the target drawing.
 */
#include "host/db/objects/HiddenObjects.h"

#include <unordered_set>

#include "host/db/Database.h"
#include "host/db/ObjectAccess.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Xrecord.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

constexpr const wchar_t* kHiddenListKey = L"XODB_HIDDEN_OBJECTS";
constexpr int kSoftPointerCode = 330;

XoDbObjectId listId(const XoDbDatabase& drawing) {
    XoDbObjectId id;
    if (const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId()); root)
        root->find(kHiddenListKey, id);
    return id;
}

ErrorStatus makeList(const XoDbDatabase& drawing, XoDbObjectId& id) {
    const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId(), OpenMode::ForWrite);
    auto list = std::make_unique<XoDbXrecord>();
    // Once the dictionary has accepted the record, the pointer must be released and the record
    // closed. If adding fails, the pointer still owns the record and deletes it.
    const ErrorStatus status = root ? root->add(kHiddenListKey, list.get(), id) : root.status();
    return status == ErrorStatus::Ok ? list.release()->close() : status;
}

}  // namespace

XoDbObjectIdArray xodbHiddenObjects(const XoDbDatabase& drawing) {
    XoDbObjectIdArray ids;
    const XoDbOpened<XoDbXrecord> list(listId(drawing));
    // A drawing without a list gives an empty result, and items that no longer resolve to an id
    // are left out.
    for (const resbuf* item = list ? list->peek() : nullptr; item; item = item->next)
        if (XoDbObjectId id; xodbGetObjectId(id, item->name) == ErrorStatus::Ok)
            ids.append(id);
    return ids;
}

ErrorStatus xodbSetHiddenObjects(const XoDbDatabase& drawing, const XoDbObjectIdArray& ids) {
    XoDbObjectId id = listId(drawing);
    if (const ErrorStatus status = id.isNull() ? makeList(drawing, id) : ErrorStatus::Ok; status != ErrorStatus::Ok)
        return status;
    XoResbufPtr chain;
    // Goes backwards because each item is put in front of the chain. For the ids A, B, C the chain
    // grows as C, then B C, then A B C, which keeps their order.
    for (auto entity = ids.rbegin(); entity != ids.rend(); ++entity) {
        resbuf* const item = xoutNewRb(kSoftPointerCode);
        xodbGetEntityName(item->name, *entity);
        // The chain must be released before the reset, which would otherwise free the items that
        // the new one points to.
        item->next = chain.release();
        chain.reset(item);
    }
    const XoDbOpened<XoDbXrecord> list(id, OpenMode::ForWrite);
    return list ? list->setChain(chain.get()) : list.status();
}

void xodbListHiddenCopies(const XoDbObjectIdArray& originals, const XoDbObjectIdArray& copies) {
    std::vector<std::pair<XoDbObjectId, XoDbObjectId>> invisible;
    // The cheap test for visibility comes first, so that the lists aren't read if no copy is
    // invisible. There must be an original, possibly null, for each copy.
    for (size_t i = 0; i < copies.size(); ++i)
        if (const auto* const copy = XoDbObjectAccess::peek<XoDbEntity>(copies[i]);
            copy && !copy->isVisible() && !originals[i].isNull())
            invisible.emplace_back(originals[i], copies[i]);
    if (invisible.empty())
        return;
    // The drawings are taken from the first pair, so all pairs must come from one drawing and go
    // to one drawing.
    const XoDbDatabase &from = *invisible.front().first.database(), &to = *invisible.front().second.database();
    const XoDbObjectIdArray hidden = xodbHiddenObjects(from);
    const std::unordered_set<XoDbObjectId> isHidden(hidden.begin(), hidden.end());
    XoDbObjectIdArray listed = xodbHiddenObjects(to);
    const size_t before = listed.size();
    for (const auto& [original, copy] : invisible)
        if (isHidden.contains(original))
            listed.append(copy);
    // Without a new entry nothing is written, which also avoids creating an empty list in the
    // target.
    if (listed.size() > before)
        xodbSetHiddenObjects(to, listed);  // After a failure, the copies are hidden and nothing else is wrong.
}
