// A schedule tag is a multi-view block reference with a tag anchor. Each of its attributes whose tag reads
// "Definition:Property" shows that value of the tagged object, or "?" if the object has none. The texts are refilled
// whenever the anchor places the tag: when it is set, and after every change of the object or its data.
#pragma once

#include <optional>
#include <set>

#include "base/data/ObjectContainer.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class ZelDbAnchorableEntity;
class ZelStoredPath;

namespace Zel {

// Returns nothing for an object that is no anchored tag, and while the tagged object cannot be found.
std::optional<ZelObjectEntry> taggedObject(XoDbObjectId tag);

// Takes a tag that is open for write, and changes it only if a text differs. Keeps the texts while the object cannot be
// found, unless it or its reference was erased.
Volo::ErrorStatus refillTagTexts(ZelDbAnchorableEntity& tag, const ZelStoredPath& object);
Volo::ErrorStatus refreshTag(XoDbObjectId tag);  // does not wait for the end of the command

}  // namespace Zel

// The objects that have a tag of one definition. It asks the relation graph once.
class ZelTaggedObjects {
public:
    explicit ZelTaggedObjects(XoDbObjectId tagDefinition);
    bool entityIsTagged(const ZelObjectEntry& object) const { return m_objects.contains(object); }

private:
    std::set<ZelObjectEntry> m_objects;
};

namespace ZelScheduleDataUtils {

// Returns the names of the property set definitions that the attributes of a tag definition show, each once. They are
// spelled as in the tag's drawing if it has them.
ZelRmCStringArray getPropertySetDefsReferencedByTag(XoDbObjectId tagDefinition);

// Splits a selection. A tag whose object is nested in a block or an external reference is replaced by that object and
// its path, because the data of such an object is only found through the path. Everything else is a plain object.
struct WeededSelection {
    XoDbObjectIdArray plainObjects;
    std::vector<ZelObjectEntry> overrides;
};
WeededSelection weedOutOverrides(const XoDbObjectIdArray& selection);

// The objects of the drawing that store the property sets of a selection, each once: the selected objects, the objects
// of selected tags, and the holders of those that are nested.
struct PropertySetLocations {
    XoDbObjectIdArray locations;
    XoDbObjectIdArray locked, unsuitable, unreadable;  // selected objects that were left out

    bool hasLeftOut() const { return !locked.isEmpty() || !unsuitable.isEmpty() || !unreadable.isEmpty(); }
};
PropertySetLocations resolvePropertySetLocationsAndFilterLockedLayers(const XoDbObjectIdArray& selection);

}  // namespace ZelScheduleDataUtils
