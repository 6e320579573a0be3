/*
 * Supplies a tree node's description and property sets from the database object behind it. Both
 * kinds of data depend on setNode(). The description is read afresh at each call, whereas the
 * property sets are located once, when the node is set, and then served from the map.
 */
#include "schedule/modelview/NodeData.h"

#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/db/Opened.h"
#include "schedule/modelview/ModelViewTree.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelBldgModelViewNodeData, XoRxObject, nullptr)
ZEL_CORE_CLASS_BODY(ZelBldgModelViewNodeDataDescription, ZelBldgModelViewNodeData,
                    xorxMake<ZelBldgModelViewNodeDataDescription>)
ZEL_CORE_CLASS_BODY(ZelBldgModelViewNodeDataPropSets, ZelBldgModelViewNodeData,
                    xorxMake<ZelBldgModelViewNodeDataPropSets>)

ErrorStatus ZelBldgModelViewNodeDataDescription::getDescription(ZelRmCString& text) const {
    if (!node())
        return ErrorStatus::NotAttached;
    const XoDbOpened<XoDbObject> object(node()->objectId());
    if (!object)
        return object.status();
    const auto* const entity = xoCast<ZelDbEntity>(object.get());
    const auto* const record = xoCast<ZelDbDictRecord>(object.get());
    text = entity ? entity->description() : record ? record->description() : ZelRmCString();
    if (text.isEmpty())
        text = Zel::handleText(object->id());
    return ErrorStatus::Ok;
}

void ZelBldgModelViewNodeDataPropSets::setNode(ZelBldgModelViewNode* node) {
    ZelBldgModelViewNodeData::setNode(node);
    if (!node)
        return;
    XoDbObjectIdArray path;
    // The path runs from the outermost reference inwards and leaves out both the root and the node
    // itself. For root R, containers A and B and a node in B, it is A, B.
    for (const ZelBldgModelViewNode* above = node->parent(); above && above->parent(); above = above->parent())
        path.insert(path.begin(), above->objectId());
    ZelScheduleDataUtils::clear(m_located);
    ZelScheduleDataUtils::locatePropertySets(node->objectId(), path, m_located);
}

const ZelLocatedPropertySets& ZelBldgModelViewNodeDataPropSets::locatedFor(const ZelRmCString& definitionName) const {
    // Static, because the function returns a reference that must outlive the call.
    static const ZelLocatedPropertySets kNone{};
    const auto found = m_located.find(definitionName);
    return found == m_located.end() ? kNone : found->second;
}
