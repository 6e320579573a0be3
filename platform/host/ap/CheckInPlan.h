#pragma once

#include <unordered_set>

#include "host/db/cloning/TrialCopies.h"

class XoDbBlockTableRecord;

// What a check-in copies back: edited copies into their originals, and new objects into the origin block. Blocks,
// styles and definitions that the new objects need are added, unless the target has them already, perhaps with a number
// from an earlier check-in. Others of the same name stay as they are, and the new objects don't turn into those.
class XoApCheckInPlan {
public:
    // `convertAdded` converts what is added to the unit of the target.
    XoApCheckInPlan(XoDbDatabase* source, XoDbDatabase* target, XoDbTrialCopies::Finish convertAdded);
    XoApCheckInPlan(const XoApCheckInPlan&) = delete;

    // Adds a record that came along with the edited objects. Of blocks, the contents are edited objects themselves.
    void addRecord(XoDbObjectId copy, XoDbObjectId original, XoDbIdMapping& mapping);
    // Lets the copies go on pointing to definitions that both drawings have. What an object needs is found by name when
    // it is copied, but what it only points to, such as the materials of a section, is not.
    void mapPointers(XoDbIdMapping& mapping);

    // `secondary` has the contents of copied blocks, which are not transformed, and `definitions` those that were
    // changed.
    XoDbCloneRequest primary, secondary, definitions;
    XoDbObjectIdArray copies;  // to be erased afterwards; copied blocks are only erased if nothing uses them
    std::unordered_set<XoDbObjectId> changed;  // by the user; the originals of the other copies stay as they are

private:
    XoDbObjectId sameInTarget(XoDbObjectId id);  // the definition of the same name if it is the same; else null
    bool isSame(const XoDbObject& record, const XoDbObject& present);
    std::wstring blockNameInTarget(const XoDbBlockTableRecord& block, const std::wstring& name);

    XoDbTrialCopies m_trial;  // The target can have another unit, so the records themselves can't be compared.
};

// Returns whether the object is a table record, or an entry of a dictionary that is no extension dictionary.
bool xoapIsNamedRecord(XoDbObjectId id);
// Returns whether copies in another drawing always use the definition that this one has under the same name.
bool xoapIsFoundByName(XoDbObjectId id);
