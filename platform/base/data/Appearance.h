// What an entity or a style stores about its own appearance: display properties for single representations, which it
// owns, and the materials of its components, which it points to.
#pragma once

#include <map>

#include "base/relations/Relations.h"
#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;
class XoDbObject;

struct ZelDisplayPropsRecord {
    XoDbObjectId representation, properties;
    bool operator==(const ZelDisplayPropsRecord&) const = default;
};

class ZelAppearance {
public:
    // --- Display properties ---
    const XoArray<ZelDisplayPropsRecord>& displayRecords() const { return m_records; }
    // Returns null if there are none or they are erased. A representation of another drawing is matched by its name.
    XoDbObjectId displayPropsFor(XoDbObjectId representation) const;
    // Returns NullObjectId, or DuplicateKey if the representation already has a record.
    Volo::ErrorStatus addDisplayRecord(const ZelDisplayPropsRecord& record);
    bool removeDisplayRecord(const ZelDisplayPropsRecord& record) { return m_records.remove(record); }

    // --- Materials; components are numbered from 1 ---
    XoDbObjectId material(int component) const;  // null if the component has none
    // Assigns all of the materials or none. A null id clears a component. Returns NotApplicable if the owner has no
    // components, InvalidInput if the lists differ in length, OutOfRange, WrongClass or OtherDocument.
    Volo::ErrorStatus assignMaterials(XoDbObject& owner, int componentCount, const XoArray<int>& components,
                                      const XoDbObjectIdArray& materials);

    // --- For the owner ---
    void relations(ZelRelations& out) const;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);
    // Completes the owner's copyFrom; `previous` is the appearance that the owner had before. An owner outside a
    // drawing refers to the source's display properties until it is appended.
    Volo::ErrorStatus finishCopy(XoDbObject& owner, const ZelAppearance& source, const ZelAppearance& previous);
    // Replaces the display properties that belong to another object by copies that belong to `owner`.
    Volo::ErrorStatus takeOwnership(XoDbObject& owner);

private:
    XoArray<ZelDisplayPropsRecord> m_records;
    std::map<int32_t, XoDbObjectId> m_materials;
};

namespace Zel {
// Whether two ids name the same representation, or representations of the same name in two drawings.
bool isSameRepresentation(XoDbObjectId first, XoDbObjectId second);
}  // namespace Zel
