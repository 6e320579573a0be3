/*
 * Manages two tables for an owner object: records that pair a representation with display
 * properties, and materials by component number. The owner calls fileOut and fileIn when it is
 * filed and finishCopy after it has been copied. Copied records first refer to the source's
 * properties; takeOwnership then gives the owner its own copies, so that no two objects in a
 * drawing claim the same ones. Materials are only pointed to and are never cloned or erased here.
 */
#include "base/data/Appearance.h"

#include "base/data/DbObject.h"
#include "base/materials/MaterialDef.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

namespace {

ErrorStatus eraseOwned(XoDbObjectId id, const XoDbObject& owner) {
    if (id.isErased())
        return ErrorStatus::Ok;
    const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite);
    if (!object)
        return object.status();
    // Properties of another owner are left alone and reported as Ok. An owner that was copied
    // outside a drawing may still refer to those of its source, and erasing them would damage the
    // source.
    return object->ownerId() == owner.id() ? object->erase() : ErrorStatus::Ok;
}

// Leaves `id` alone if `owner` has the object already.
ErrorStatus replaceByOwnCopy(XoDbObjectId& id, XoDbObject& owner) {
    const XoDbOpened<XoDbObject> original(id);
    // An original that is open for write is taken to be in the middle of being copied along with
    // the owner, so its id is kept.
    const bool isBeingCopiedWithOwner = original.status() == ErrorStatus::OpenForWrite;
    if (isBeingCopiedWithOwner || (original && original->ownerId() == owner.id()))
        return ErrorStatus::Ok;
    // From here on, any return before addObject leaves a null id, which takeOwnership removes with
    // dropEmpty. Properties that cannot be opened or are in another drawing are thus dropped
    // without an error.
    id = {};
    if (!original || original->database() != owner.database())
        return ErrorStatus::Ok;
    std::unique_ptr<XoDbObject> copy(xoCast<XoDbObject>(original->clone()));
    const ErrorStatus status = owner.database()->addObject(copy.get(), owner.id(), id);
    if (status == ErrorStatus::Ok)
        copy.release()->close();
    return status;
}

void dropEmpty(XoArray<ZelDisplayPropsRecord>& records) {
    // A record without properties would still occupy its representation and make addDisplayRecord
    // return DuplicateKey.
    std::erase_if(records, [](const ZelDisplayPropsRecord& record) { return record.properties.isNull(); });
}

}  // namespace

// --- Display properties ---

XoDbObjectId ZelAppearance::displayPropsFor(XoDbObjectId representation) const {
    for (const ZelDisplayPropsRecord& record : m_records)
        if (!record.properties.isErased() && Zel::isSameRepresentation(record.representation, representation))
            return record.properties;
    return {};
}

ErrorStatus ZelAppearance::addDisplayRecord(const ZelDisplayPropsRecord& record) {
    if (record.representation.isNull() || record.properties.isNull())
        return ErrorStatus::NullObjectId;
    for (const ZelDisplayPropsRecord& other : m_records)
        if (other.representation == record.representation)
            return ErrorStatus::DuplicateKey;
    m_records.append(record);
    return ErrorStatus::Ok;
}

// --- Materials ---

XoDbObjectId ZelAppearance::material(int component) const {
    const auto found = m_materials.find(component);
    // An erased material is reported as none, but its entry stays in the map and counts again if
    // the erasure is undone.
    return found == m_materials.end() || found->second.isErased() ? XoDbObjectId() : found->second;
}

ErrorStatus ZelAppearance::assignMaterials(XoDbObject& owner, int componentCount, const XoArray<int>& components,
                                           const XoDbObjectIdArray& materials) {
    if (componentCount == 0)
        return ErrorStatus::NotApplicable;
    if (components.size() != materials.size())
        return ErrorStatus::InvalidInput;
    // Everything is checked before the first assignment, so a failure leaves m_materials
    // unchanged. With a componentCount of 3, components 1 to 3 pass, while 0 and 4 return
    // OutOfRange.
    for (size_t i = 0; i < components.size(); ++i) {
        if (components[i] < 1 || components[i] > componentCount)
            return ErrorStatus::OutOfRange;
        if (const ErrorStatus status = Zel::checkMaterial(materials[i], owner.database()); status != ErrorStatus::Ok)
            return status;
    }
    if (const ErrorStatus status = owner.assertWritable(); status != ErrorStatus::Ok)
        return status;
    // If a component is listed twice, its last material wins. Null ids are stored at first and
    // their entries removed below, which is how a component is cleared.
    for (size_t i = 0; i < components.size(); ++i)
        m_materials[components[i]] = materials[i];
    std::erase_if(m_materials, [](const auto& entry) { return entry.second.isNull(); });
    return ErrorStatus::Ok;
}

// --- For the owner ---

void ZelAppearance::relations(ZelRelations& out) const {
    for (const auto& [component, material] : m_materials)
        out.append({material, ZelRelationKind::Style});
}

ErrorStatus ZelAppearance::fileOut(XoDbDwgFiler* filer) const {
    // fileIn reads in exactly this order and with the same reference kinds, so a change to one
    // needs the same change in the other. The properties are written as owned, the representations
    // and materials as pointers.
    filer->writeCount(m_records.size());
    for (const ZelDisplayPropsRecord& record : m_records) {
        filer->writeHardPointerId(record.representation);
        filer->writeHardOwnerId(record.properties);
    }
    filer->writeCount(m_materials.size());
    for (const auto& [component, material] : m_materials) {
        filer->writeInt32(component);
        filer->writeHardPointerId(material);
    }
    return filer->status();
}

ErrorStatus ZelAppearance::fileIn(XoDbDwgFiler* filer) {
    size_t count = 0;
    filer->readCount(count);
    m_records.assign(count, {});
    for (ZelDisplayPropsRecord& record : m_records) {
        filer->readHardPointerId(record.representation);
        filer->readHardOwnerId(record.properties);
    }
    dropEmpty(m_records);

    count = 0;
    filer->readCount(count);
    m_materials.clear();
    for (size_t i = 0; i < count; ++i) {
        int32_t component = 0;
        // The component has to be read first, as it is the key under which the next id is stored.
        filer->readInt32(component);
        filer->readHardPointerId(m_materials[component]);
    }
    return filer->status();
}

ErrorStatus ZelAppearance::finishCopy(XoDbObject& owner, const ZelAppearance& source, const ZelAppearance& previous) {
    m_records = source.m_records;
    // An owner outside a drawing cannot own database objects yet, so it keeps the source's ids
    // until takeOwnership is called for it.
    if (!owner.isPersistent())
        return ErrorStatus::Ok;
    // Erases what the owner had before, except records that the new list contains with both ids
    // equal; these are still in use.
    for (const ZelDisplayPropsRecord& record : previous.m_records)
        if (!m_records.contains(record))
            if (const ErrorStatus status = eraseOwned(record.properties, owner); status != ErrorStatus::Ok)
                return status;
    return takeOwnership(owner);
}

ErrorStatus ZelAppearance::takeOwnership(XoDbObject& owner) {
    ErrorStatus status = ErrorStatus::Ok;
    // The copy is made for each record, even after a failure; the condition only makes sure that
    // the first failure is the one returned.
    for (ZelDisplayPropsRecord& record : m_records)
        if (const ErrorStatus copied = replaceByOwnCopy(record.properties, owner); status == ErrorStatus::Ok)
            status = copied;
    dropEmpty(m_records);
    return status;
}

bool Zel::isSameRepresentation(XoDbObjectId first, XoDbObjectId second) {
    // Ids of different drawings are never equal, so there the names of the two records are
    // compared, and both have to open.
    if (first.drawingNumber() == second.drawingNumber())
        return first == second;
    const XoDbOpened<ZelDbDictRecord> one(first), other(second);
    return one && other && one->objectName() == other->objectName();
}
