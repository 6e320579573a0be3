// How tags show the values of a property.
//
// A tag shows them in the type and format that the property has in its drawing. A tag that came from another drawing,
// where the property had another type or format, goes on showing them as it did there. When the property gets another
// type or format afterwards, or the format is edited, all tags show the values in those.
#pragma once

#include "base/data/Override.h"
#include "base/properties/PropertySetDef.h"
#include "base/properties/ScheduleDataFormat.h"

class XoDbIdMapping;
class ZelDbEntity;
class ZelDbMvBlockRef;
struct ZelObjectEntry;

struct ZelPropertyLook {
    ZelPropertyType type = ZelPropertyType::Text;
    std::optional<ZelScheduleDataFormatValues> format = {};

    ZelPropertyLook() = default;
    explicit ZelPropertyLook(const ZelPropertyDef& property);
    ZelRmCString textOf(const ZelVariant& value) const;
    bool operator==(const ZelPropertyLook&) const = default;
};

// Keeps the looks of a tag that came from another drawing.
class ZelOverrideTagLooks : public ZelOverride {
    XO_CLASS(ZelOverrideTagLooks)

public:
    struct Kept {
        ZelRmCString property = {};  // as the tag names it
        ZelPropertyLook look = {};
        ZelPropertyLook replaced = {};  // that of the drawing's own property; once this has another, `look` is not used

        bool operator==(const Kept&) const = default;
    };
    std::vector<Kept> looks;

    static const ZelOverrideTagLooks* of(const ZelDbEntity& tag);  // null if it has none
    const Kept* find(const ZelPropertyName& name) const;           // null if there is none

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
};

namespace Zel {

// Lets the tags among the copies show what their originals show in the other drawing.
void keepLooksOfCopiedTags(const XoDbIdMapping& copies);
// Lets a tag go on showing the values of an object in an external reference that is about to be bound.
void keepLooksOf(XoDbObjectId tag, const ZelObjectEntry& object);
// Lets a tag that is open for write show values like another tag of the drawing.
void copyLooks(XoDbObjectId source, ZelDbMvBlockRef& tag);

}  // namespace Zel
