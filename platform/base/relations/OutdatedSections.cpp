#include "base/relations/OutdatedSections.h"

#include "base/data/Dictionaries.h"
#include "base/display/DisplayProps.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/SectionCollector.h"
#include "base/sections/SectionSource.h"
#include "base/sections/ShownFiles.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

// Returns the changed objects, the users of changed definitions and display properties, and all block references that
// show one of these objects or a changed block, at any depth.
XoDbObjectIdArray withUsers(const XoDbObjectIdArray& changed, ZelRelationGraph& graph) {
    const auto blockOf = [](XoDbObjectId id) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForRead, {.erased = true});
        return entity ? entity->ownerId() : id;
    };
    XoDbObjectIdArray affected = changed;
    for (const XoDbObjectId id : changed)
        if (const XoDbOpened<ZelDbDispProps> properties(id); properties)
            affected.append(properties->ownerId());
    std::unordered_set<XoDbObjectId> looks(affected.begin(), affected.end());
    for (const XoDbObjectId id : changed)
        looks.insert(blockOf(id));
    graph.usersOfLooks(std::move(looks), affected);
    std::set<XoDbObjectId> blocks;
    for (const XoDbObjectId id : affected)
        blocks.insert(blockOf(id));
    for (const XoDbObjectId id : blocks)
        if (const XoDbOpened<XoDbBlockTableRecord> block(id); block && !block->isLayout()) {
            XoDbObjectIdArray references;
            block->referenceIds(references, false);
            affected.append(references);
        }
    return affected;
}

void addRelatedTo(XoDbObjectId id, ZelRelationKind kind, ZelRelationGraph& graph, std::set<XoDbObjectId>& related) {
    ZelRelations relations;
    graph.relatedTo(id, relations);
    for (const ZelRelation& relation : relations)
        if (relation.kind == kind)
            related.insert(relation.id);
}

// Returns whether the state is another one now.
bool setState(XoDbObjectId id, ZelDbSection2dResult::State state) {
    const XoDbOpened<ZelDbSection2dResult> result(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    return result && result->outOfDateState() != state && result->setOutOfDateState(state) == Volo::ErrorStatus::Ok;
}

void noteFiles(XoDbObjectId id, const ZelShownFiles& present) {
    const XoDbOpened<ZelDbSection2dResult> result(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    if (result)
        result->noteFiles(present);
}

// Returns whether a section was current until now.
bool mark(const XoDbObjectIdArray& changed, ZelRelationGraph& graph) {
    bool isAnyMarked = false;
    std::set<XoDbObjectId> sources;
    XoDbObjectIdArray shown;
    for (const XoDbObjectId id : changed) {
        const XoRxClass* const changedClass = id.runtimeClass();
        if (changedClass && changedClass->isDerivedFrom(ZelDbSectionSource::desc()))
            sources.insert(id);
        if (ZelSectionCollector::canShow(changedClass))
            shown.append(id);
    }
    for (const XoDbObjectId id : withUsers(shown, graph))
        addRelatedTo(id, ZelRelationKind::SectionSource, graph, sources);
    for (const XoDbObjectId source : sources) {
        std::set<XoDbObjectId> results;
        addRelatedTo(source, ZelRelationKind::ResultSource, graph, results);
        for (const XoDbObjectId result : results)
            isAnyMarked |= setState(
                result, source.isErased() ? ZelDbSection2dResult::kSourceLost : ZelDbSection2dResult::kOutOfDate);
    }
    return isAnyMarked;
}

// The next update turns a section round that was mirrored together with its line, but not one that was mirrored alone.
// Only the end of the command shows which of the two happened.
void followMirroring(const XoDbObjectIdArray& changed) {
    for (const XoDbObjectId id : changed) {
        if (!id.isKindOf(ZelDbSection2dResult::desc()))
            continue;
        if (const XoDbOpened<ZelDbSection2dResult> result(id); !result || !result->isNewlyMirrored())
            continue;
        const XoDbOpened<ZelDbSection2dResult> result(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        if (const XoDbOpened<ZelDbSectionSource> source(result ? result->sourceId() : XoDbObjectId()); source)
            result->followMirroring(*source);
    }
}

// Returns whether the object is part of a loaded external reference, or the block record that shows one.
bool isInReference(XoDbObjectId id, const XoDbDatabase& db) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    return id.database() != &db || (block && block->referenceDatabase());
}

}  // namespace

void Zel::markSectionsOfChangedFiles(XoDbDatabase& db) {
    if (db.dbInstanceCount(ZelDbSection2dResult::desc()) == 0)
        return;
    const Unrecorded unrecorded(&db);
    const ZelShownFiles present(&db);
    db.forEachObject(ZelDbSection2dResult::desc(), [&](XoDbObjectId id) {
        XoDbOpened<ZelDbSection2dResult> result(id);
        if (!result || result->outOfDateState() != ZelDbSection2dResult::kCurrent)
            return;
        const auto files = result->files(present);
        result.close();
        if (files == ZelDbSection2dResult::Files::Changed)
            setState(id, ZelDbSection2dResult::kOutOfDate);
        else if (files == ZelDbSection2dResult::Files::Unknown)
            noteFiles(id, present);  // so that the next change is noticed
    });
}

void Zel::markOutdatedSections(XoDbDatabase& db, const XoDbObjectIdArray& changed, ZelRelationGraph& graph) {
    if (changed.isEmpty() || db.dbInstanceCount(ZelDbSection2dResult::desc()) == 0)
        return;
    XoDbObjectIdArray own, inReferences;
    for (const XoDbObjectId id : changed)
        (isInReference(id, db) ? inReferences : own).append(id);
    followMirroring(own);
    mark(own, graph);
    bool isAnyMarked = false;
    {
        const Unrecorded unrecorded(&db);  // undo doesn't take back the changes of references
        isAnyMarked = mark(inReferences, graph);
    }
    if (isAnyMarked)
        db.setModified();
}
