// Property sets that an object has only where it is seen through certain block references.
//
// They are stored on a holder, which the outermost of these references owns. Two insertions of one block thus keep
// their own values, and an external reference gets values without any change to its file. The drawing's
// ZelDbBlockRefPathContainer finds the holder of a place.
#pragma once

#include "base/data/DbObject.h"
#include "base/data/StoredPath.h"
#include "base/properties/PropertySetDef.h"

class ZelDbPropertySetHolder : public ZelDbObject, public ZelStoredPathOwner {
    XO_CLASS(ZelDbPropertySetHolder)

public:
    ZelDbPropertySetHolder() = default;
    explicit ZelDbPropertySetHolder(ZelStoredPath place) : m_place(std::move(place)) {}

    const ZelStoredPath& storedPath() const override { return m_place; }
    Volo::ErrorStatus setStoredPath(const ZelStoredPath& place) override;  // also updates the drawing's container
    Volo::ErrorStatus setWorkingPath(const ZelStoredPath& path, bool) override { return assign(m_workingPath, path); }
    Volo::ErrorStatus enterIntoContainer() const;      // for a holder that is a new copy
    void relations(ZelRelations& out) const override;  // the references in the working path

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelStoredPath m_place;
};

// A place is an object with a path that is not empty. Its sets are stored in the drawing of the path's first reference,
// which must also hold the definition. They can be changed while that reference lies on a locked layer.
namespace Zel {

XoDbObjectId findPropertySetHolder(const ZelObjectEntry& place);                     // null if there is none
XoDbObjectIdArray propertySetHoldersOf(XoDbObjectId reference);                      // the holders that it owns
XoDbObjectIdArray propertySetsAt(const ZelObjectEntry& place);                       // also takes an empty path
XoDbObjectId findPropertySet(const ZelObjectEntry& place, XoDbObjectId definition);  // null if there is none

struct SetProperty {
    XoDbObjectId set;  // null if there is none
    uint32_t property = 0;
};
// Returns the outermost set of that definition name which has a value of the property, beginning with a level of the
// object's path (see LocatedPropertySets.h). Names are compared without case.
SetProperty findProperty(const ZelObjectEntry& object, const ZelPropertyName& name, int firstLevel = 0);

// Returns DuplicateKey if the place has such a set.
Volo::ErrorStatus addPropertySet(const ZelObjectEntry& place, XoDbObjectId definition, XoDbObjectId* set = nullptr);
// Gives copies of the holder's sets to another place, or to an object itself if there are no references. Sets of
// the same definitions there take the values. The object need not be loaded.
Volo::ErrorStatus copyPropertySets(XoDbObjectId holder, const ZelStoredPath& place);
// Erases the holder with its last set. Returns KeyNotFound if the place has no such set.
Volo::ErrorStatus removePropertySet(const ZelObjectEntry& place, XoDbObjectId definition);

}  // namespace Zel
