#include "host/db/objects/HiddenObjects.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"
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
    const ErrorStatus status = root ? root->add(kHiddenListKey, list.get(), id) : root.status();
    return status == ErrorStatus::Ok ? list.release()->close() : status;
}

}  // namespace

XoDbObjectIdArray xodbHiddenObjects(const XoDbDatabase& drawing) {
    XoDbObjectIdArray ids;
    const XoDbOpened<XoDbXrecord> list(listId(drawing));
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
    for (auto entity = ids.rbegin(); entity != ids.rend(); ++entity) {
        resbuf* const item = xoutNewRb(kSoftPointerCode);
        xodbGetEntityName(item->name, *entity);
        item->next = chain.release();
        chain.reset(item);
    }
    const XoDbOpened<XoDbXrecord> list(id, OpenMode::ForWrite);
    return list ? list->setChain(chain.get()) : list.status();
}
