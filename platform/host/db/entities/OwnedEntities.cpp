/*
 * Keeps the entities that belong to an owner in one of two states: loose objects held by pointer
 * while the owner is outside a drawing, and ids once it is in one. append chooses the state, and
 * placeIn moves loose entities into the drawing after the owner has entered it. The first entity
 * placed also brings a sequence end. Copying always produces loose entities, which are placed
 * again later.
 */
#include "host/db/entities/OwnedEntities.h"

#include "host/db/Database.h"
#include "host/db/ObjectAccess.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbSequenceEnd, XoDbEntity, xorxMake<XoDbSequenceEnd>, L"SEQEND")

XoDbOwnedEntities::XoDbOwnedEntities() = default;
XoDbOwnedEntities::XoDbOwnedEntities(XoDbOwnedEntities&&) noexcept = default;
XoDbOwnedEntities& XoDbOwnedEntities::operator=(XoDbOwnedEntities&&) noexcept = default;
XoDbOwnedEntities::~XoDbOwnedEntities() = default;

XoDbObjectIdArray XoDbOwnedEntities::idsWithEnd() const {
    XoDbObjectIdArray ids = m_ids;
    if (!m_sequenceEnd.isNull())
        ids.append(m_sequenceEnd);
    return ids;
}

// When it fails, ownership stays with the caller. An entity that is already in a drawing is
// refused, since it has an owner there.
ErrorStatus XoDbOwnedEntities::append(XoDbEntity& owner, XoDbEntity* entity, XoDbObjectId* id) {
    if (!entity || entity->isPersistent())
        return ErrorStatus::InvalidInput;
    if (const auto status = owner.assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Outside a drawing there is no id yet, so `id` is left unchanged.
    if (!owner.isPersistent()) {
        m_loose.emplace_back(entity);
        return ErrorStatus::Ok;
    }
    XoDbObjectId placed;
    if (const auto status = owner.database()->addObject(entity, owner.id(), placed); status != ErrorStatus::Ok)
        return status;
    m_ids.append(placed);
    if (id)
        *id = placed;
    // Checked after each placed entity, but a sequence end that exists is kept, so a second one
    // isn't added.
    if (m_sequenceEnd.isNull())
        addSequenceEnd(owner);
    return ErrorStatus::Ok;
}

// The end takes its properties from the owner. The unique_ptr deletes it if the database refuses
// it; otherwise it is released and closed.
void XoDbOwnedEntities::addSequenceEnd(XoDbEntity& owner) {
    auto end = std::make_unique<XoDbSequenceEnd>();
    end->takeProperties(&owner);
    if (owner.database()->addObject(end.get(), owner.id(), m_sequenceEnd) == ErrorStatus::Ok)
        end.release()->close();
}

void XoDbOwnedEntities::placeIn(XoDbEntity& owner) {
    // m_loose is emptied before the loop because append can add to that same list. Entities that
    // can't be added are deleted with the temporary list.
    for (std::unique_ptr<XoDbEntity>& entity : std::exchange(m_loose, {})) {
        XoDbObjectId id;
        if (append(owner, entity.get(), &id) == ErrorStatus::Ok)
            entity.release()->close();
    }
}

void XoDbOwnedEntities::forEach(XoDb::OpenMode mode, const std::function<void(XoDbEntity&)>& call) const {
    for (const auto& entity : m_loose)
        call(*entity);
    for (const XoDbObjectId id : m_ids) {
        auto* entity = XoDbObjectAccess::peek<XoDbEntity>(id);
        if (!entity || entity->isErased() || !entity->subentityIds().isEmpty())
            continue;  // a damaged file can list a polyline among its own vertices
        // For reading, the object is used without being opened. For writing, it is open only
        // during the call.
        if (mode != XoDb::OpenMode::ForWrite)
            call(*entity);
        else if (const XoDbWriteAccess<XoDbEntity> opened(id); opened)
            call(*opened);
    }
}

// Copies are made before clear(), so `other` may be this same object. The sequence end isn't
// copied; placing the copies creates a new one.
void XoDbOwnedEntities::cloneFrom(const XoDbOwnedEntities& other) {
    std::vector<std::unique_ptr<XoDbEntity>> copies;
    other.forEach(XoDb::OpenMode::ForRead,
                  [&](XoDbEntity& entity) { copies.emplace_back(static_cast<XoDbEntity*>(entity.clone())); });
    clear();
    m_loose = std::move(copies);
}

// Copies first too, because erasing could otherwise destroy the source. m_sequenceEnd is kept, so
// placeIn reuses the existing end.
void XoDbOwnedEntities::replaceFrom(XoDbEntity& owner, const XoDbOwnedEntities& other) {
    XoDbOwnedEntities copies;
    copies.cloneFrom(other);
    forEach(XoDb::OpenMode::ForWrite, [&](XoDbEntity& entity) {
        if (entity.isPersistent())
            entity.erase();
    });
    m_ids.clear();
    m_loose = std::move(copies.m_loose);
    if (owner.isPersistent())
        placeIn(owner);
}

// Only forgets the ids; entities in a drawing are not erased. Loose ones are deleted.
void XoDbOwnedEntities::clear() {
    m_loose.clear();
    m_ids.clear();
    m_sequenceEnd = {};
}

ErrorStatus XoDbOwnedEntities::fileOut(XoDbDwgFiler* filer) const {
    filer->writeIds(XoDbReferenceKind::HardOwner, m_ids);
    return filer->writeHardOwnerId(m_sequenceEnd);
}
ErrorStatus XoDbOwnedEntities::fileIn(XoDbDwgFiler* filer) {
    filer->readIds(XoDbReferenceKind::HardOwner, m_ids);
    return filer->readHardOwnerId(m_sequenceEnd);
}
