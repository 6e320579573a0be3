/*
 * Decides which objects go along when parts of a drawing are copied, and how records are treated
 * that meet others in the target. `prepare` and `add` collect ids, `roots` hands them out for one
 * drawing at a time, and they stay registered until `reset`, which also clears the flag. The other
 * methods here use no stored state: they answer a question about one record or extend a list of
 * entities.
 */
#include "base/data/CopyContext.h"

#include "base/blocks/MvBlockDef.h"
#include "base/display/DisplayManager.h"
#include "base/display/Masking.h"
#include "base/entity/DbEntity.h"
#include "base/relations/Relations.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"

ZelCopyContext::~ZelCopyContext() {
    // Another context may have registered itself since, and its registration must outlast this
    // one.
    if (xodbCloneTracker() == this)
        xodbSetCloneTracker(nullptr);
}

void ZelCopyContext::reset() {
    m_ids.clear();
    m_flag = false;
}

void ZelCopyContext::prepare(const XoDbObjectIdArray& ids, const XoRxClass*, uint32_t, bool) {
    add(ids);
}

void ZelCopyContext::add(const XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : ids)
        if (!id.isNull() && !m_ids.contains(id))
            m_ids.append(id);
}

void ZelCopyContext::roots(XoDbDatabase* database, XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : m_ids)
        if (id.database() == database)
            ids.append(id);
}

static void addMasks(const ZelDbEntity& entity, XoDbObjectIdArray& ids) {
    ZelRelations relations;
    for (int i = 0; i < entity.overrideCount(); ++i)
        if (const auto* const masking = xoCast<ZelMaskingOverride>(entity.overrideAt(i)); masking)
            masking->relations(relations);
    for (const ZelRelation& relation : relations)
        ids.append(relation.id);
}

// An entity in another block could only be copied to a wrong place.
void ZelCopyContext::addNeeded(XoDbObjectIdArray& entities) {
    // Mirrors the list for quick lookup. An entity is appended only once, so the loop also ends
    // when two entities need each other.
    std::unordered_set<XoDbObjectId> all(entities.begin(), entities.end());
    for (size_t i = 0; i < entities.size(); ++i) {  // what is needed can need others
        XoDbObjectIdArray needed;
        const XoDbOpened<ZelDbEntity> entity(entities[i]);
        if (entity) {
            entity->neededEntities(needed);
            addMasks(*entity, needed);
        }
        // If the entity could not be opened, `needed` is empty, so `entity` is not dereferenced in
        // this loop.
        for (const XoDbObjectId id : needed)
            if (const XoDbOpened<XoDbEntity> other(id); other && other->ownerId() == entity->ownerId())
                if (all.insert(id).second)
                    entities.append(id);
    }
}

// The display sets of a drawing name its representations, so all of them are created together.
bool ZelCopyContext::createStandard(const XoDbObject& record, XoDbDatabase& target) {
    const bool isForDisplay = record.isKindOf(ZelDbDispRep::desc()) || record.isKindOf(ZelDbDispRepSet::desc()) ||
                              record.isKindOf(ZelDbDispRepConfig::desc());
    // For a record of another kind the manager stays null and the answer is false.
    ZelDisplayManager* const manager = isForDisplay ? zelBaseSession()->displayManager(&target) : nullptr;
    return manager && !manager->currentConfiguration().isNull();
}

// A multi-view block keeps its attributes by the ids of the blocks, which must be those of its definition.
XoDbCloneTracker::Pairs ZelCopyContext::blocksShownAlike(const XoDbObject& record, const XoDbObject& present) {
    const auto *definition = xoCast<ZelDbMvBlockDef>(&record), *other = xoCast<ZelDbMvBlockDef>(&present);
    return definition && other ? definition->blocksShownAlike(*other) : Pairs();
}

bool ZelCopyContext::keepsBoth(const XoDbObject& record) {
    const auto* const style = xoCast<ZelDbStyle>(&record);
    return style && !style->isFoundByName();
}

std::unique_ptr<XoDbObject> ZelCopyContext::scaledCopy(const XoDbObject& record, double factor) {
    const auto* const style = xoCast<ZelDbStyle>(&record);
    std::unique_ptr<ZelDbStyle> copy(style ? static_cast<ZelDbStyle*>(style->clone()) : nullptr);
    // The default `transformWithSizes` changes nothing and returns Ok, so a style class without
    // its own version yields an unscaled copy. If scaling fails, the copy is deleted and the
    // result is null.
    const bool isScaled = copy && copy->transformWithSizes(XoGeMatrix3d::scaling(factor)) == Volo::ErrorStatus::Ok;
    return isScaled ? std::move(copy) : nullptr;
}
