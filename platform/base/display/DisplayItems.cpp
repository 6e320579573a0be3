/*
 * Lists the parts that an object shows in a viewport and finds one by its marker. The view of the
 * viewport leads to a display set, the set to the representations for the object's class, and
 * these supply the items. The context owns the items and collects them once per viewport, so later
 * changes to the view do not show up in it.
 */
#include "base/display/DisplayItems.h"

#include "base/app/Decorators.h"
#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/gs/ViewState.h"

ZEL_CLASS_BODY(ZelDispItem, XoRxObject, xorxMake<ZelDispItem>)
ZEL_CLASS_BODY(ZelDispItemTyped, ZelDispItem, xorxMake<ZelDispItemTyped>)
ZEL_CLASS_BODY(ZelDispItemSkip, ZelDispItem, xorxMake<ZelDispItemSkip>)

void ZelDispItem::draw(ZelStreamVolo& stream) const {
    // An item made without a function draws nothing; calling an empty std::function would throw.
    if (m_graphics)
        m_graphics(stream);
}

ZelMarkerContext::ZelMarkerContext(const ZelDbEntity& entity) : m_entity(entity) {}

ZelMarkerContext::~ZelMarkerContext() = default;

std::vector<ZelDispItem*> ZelMarkerContext::items(XoDbObjectId viewport) const {
    // An entry that exists is used even if it is empty, so a viewport without a display set is not
    // searched again.
    const auto [found, isNew] = m_itemsOfViewport.try_emplace(viewport);
    if (isNew) {
        ZelStreamVolo stream(m_entity.database());
        XoGsViewState view;
        if (XoGsViewState::read(viewport, view))
            stream.setView(viewport, view.viewDirection());
        if (const XoDbOpened<ZelDbDispRepSet> set(Zel::displaySetId(stream)); set)
            for (const XoDbObjectId id : set->repIdsFor(m_entity.isA()))
                if (const XoDbOpened<ZelDbDispRep> representation(id); representation)
                    representation->collectItems(m_entity, found->second);
    }
    // The pointers stay the property of the context and must not be used after it is gone.
    std::vector<ZelDispItem*> result;
    for (const auto& item : found->second)
        result.push_back(item.get());
    return result;
}

ZelDispItem* ZelMarkerContext::itemAt(int64_t marker) const {
    for (auto* item : items())
        if (item->marker() == marker)
            return item;
    return nullptr;
}

bool Zel::translateMarker(XoDbObjectId, int64_t, int64_t&) {
    return false;
}
