/*
 * Gives palettes access to drawing objects through items that store only an id and open the object
 * when members are listed or a value is read.
 */
#include "host/di/DataItems.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"

XO_HOST_CLASS_BODY(XoDiCollection, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDiObservableCollection, XoDiCollection, nullptr, nullptr)

XoDiCurrencyTracker::~XoDiCurrencyTracker() = default;
XoDiCollectionReactor::~XoDiCollectionReactor() = default;

std::unique_ptr<XoDiMemberIterator> XoDiDynamicObject::newMemberIterator() const {
    const XoDbOpened<XoDbObject> object(m_id);
    return std::make_unique<XoDiMemberIterator>(XoRxMemberQueryEngine::theEngine()->members(object.get()));
}

Volo::ErrorStatus XoDiDynamicObject::getValue(const XoRxProperty& member, XoValue& value) const {
    const XoDbOpened<XoDbObject> object(m_id);
    return object ? member.getValue(object.get(), value) : object.status();
}

bool XoDiObservableCollection::isActive() const {
    return xoapCurrentDocument() != nullptr;
}

// Takes over the items of the previous call for ids that are still there, so their pointers stay
// valid. Items whose ids are gone are destroyed on return. An id that occurs twice yields the same
// item twice.
XoArray<XoDiDynamicObject*> XoDiObservableCollection::getItems() {
    auto previous = std::exchange(m_items, {});
    XoArray<XoDiDynamicObject*> items;
    for (const XoDbObjectId id : objectIds()) {
        std::unique_ptr<XoDiDynamicObject>& item = m_items[id];
        if (!item)
            item = previous[id] ? std::move(previous[id]) : std::make_unique<XoDiDynamicObject>(id);
        items.append(item.get());
    }
    return items;
}
