#include "base/properties/Tags.h"

#include <unordered_set>

#include "base/anchors/TagAnchor.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/data/Dictionaries.h"
#include "base/properties/PathSets.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/TagLooks.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kMissingValue = L"?";

std::optional<ZelPropertyName> propertyShownBy(const XoDbAttributeText& attribute) {
    const std::optional<ZelPropertyName> name = ZelPropertyName::parse(attribute.tag());
    return name && !name->definition.isEmpty() && !name->property.isEmpty() ? name : std::nullopt;
}

std::wstring presentText(const ZelDbMvBlockRef& tag, const XoDbAttribute& attribute,
                         const std::optional<ZelObjectEntry>& object) {
    const std::optional<ZelPropertyName> name = propertyShownBy(attribute);
    if (!name)
        return attribute.textString();
    if (!object || !object->isPresent())
        return kMissingValue;
    return ZelScheduleDataUtils::formattedValue(*object, *name, ZelOverrideTagLooks::of(tag)).value_or(kMissingValue);
}

// Returns null for a nested object that has no sets in the drawing of its outermost reference.
XoDbObjectId locationOf(const ZelObjectEntry& object) {
    return object.path.isEmpty() ? object.id : Zel::findPropertySetHolder(object);
}

}  // namespace

std::optional<ZelObjectEntry> Zel::taggedObject(XoDbObjectId tagId) {
    const XoDbOpened<ZelDbMvBlockRef> tag(tagId);
    if (!tag)
        return std::nullopt;
    const ZelOpenedAnchor<ZelDbTagAnchor> anchor(*tag);
    return anchor ? anchor->storedPath().resolve() : std::nullopt;
}

ErrorStatus Zel::refillTagTexts(ZelDbAnchorableEntity& entity, const ZelStoredPath& path) {
    auto* const tag = xoCast<ZelDbMvBlockRef>(&entity);
    const std::optional<ZelObjectEntry> object = path.resolve();
    if (!tag || (!object && !path.isGone()))
        return ErrorStatus::Ok;
    bool isStale = false;
    tag->forEachAttribute([&](const XoDbAttribute& attribute) {
        isStale = isStale || attribute.textString() != presentText(*tag, attribute, object);
    });
    const auto refill = [&](XoDbAttribute& attribute) {
        attribute.setTextString(presentText(*tag, attribute, object).c_str());
    };
    return isStale ? tag->changeAttributes(refill) : ErrorStatus::Ok;
}

ErrorStatus Zel::refreshTag(XoDbObjectId tagId) {
    ZelStoredPath object;
    if (const XoDbOpened<ZelDbMvBlockRef> tag(tagId); tag)
        if (const ZelOpenedAnchor<ZelDbTagAnchor> anchor(*tag); anchor)
            object = anchor->storedPath();
    if (object.isEmpty())
        return ErrorStatus::Ok;
    const XoDbOpened<ZelDbMvBlockRef> tag(tagId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    return tag ? refillTagTexts(*tag, object) : tag.status();
}

ZelTaggedObjects::ZelTaggedObjects(XoDbObjectId tagDefinition) {
    XoDbObjectIdArray tags;
    if (ZelRelationGraph* const graph =
            zelBaseSession() ? zelBaseSession()->relationGraph(tagDefinition.database()) : nullptr)
        graph->referringTo(tagDefinition, tags);
    for (const XoDbObjectId tag : tags)
        if (const std::optional<ZelObjectEntry> object = Zel::taggedObject(tag))
            m_objects.insert(*object);
}

ZelRmCStringArray ZelScheduleDataUtils::getPropertySetDefsReferencedByTag(XoDbObjectId tagDefinition) {
    XoDbObjectIdArray entities;
    if (const XoDbOpened<ZelDbMvBlockDef> definition(tagDefinition); definition)
        for (const XoDbObjectId block : definition->viewBlockIds())
            Zel::blockEntityIds(block, entities);
    const ZelDbPropertySetDefDictionary definitions(tagDefinition.database());
    ZelRmCStringArray names;
    for (const XoDbObjectId id : entities) {
        const XoDbOpened<XoDbAttributeDefinition> attribute(id);
        const std::optional<ZelPropertyName> shown = attribute ? propertyShownBy(*attribute) : std::nullopt;
        if (!shown)
            continue;
        const XoDbObjectId known = definitions.idOf(shown->definition.c_str());
        const ZelRmCString name = known.isNull() ? shown->definition : definitions.nameOf(known);
        if (!names.contains(name))
            names.append(name);
    }
    return names;
}

ZelScheduleDataUtils::WeededSelection ZelScheduleDataUtils::weedOutOverrides(const XoDbObjectIdArray& selection) {
    WeededSelection weeded;
    for (const XoDbObjectId id : selection) {
        if (const std::optional<ZelObjectEntry> object = Zel::taggedObject(id); object && !object->path.isEmpty())
            weeded.overrides.push_back(*object);
        else
            weeded.plainObjects.append(id);
    }
    return weeded;
}

ZelScheduleDataUtils::PropertySetLocations ZelScheduleDataUtils::resolvePropertySetLocationsAndFilterLockedLayers(
    const XoDbObjectIdArray& selection) {
    PropertySetLocations result;
    std::unordered_set<XoDbObjectId> listed;
    for (const XoDbObjectId id : selection) {
        const ZelObjectEntry object = Zel::taggedObject(id).value_or(ZelObjectEntry{id, {}});
        const XoDbObjectId location = locationOf(object);
        if (location.isNull())
            result.unsuitable.append(id);
        else if (!XoDbOpened<XoDbObject>(location))
            result.unreadable.append(id);
        else if (Zel::isLocked(object, false))
            result.locked.append(id);
        else if (listed.insert(location).second)
            result.locations.append(location);
    }
    return result;
}
