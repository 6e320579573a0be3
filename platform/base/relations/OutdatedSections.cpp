#include "base/relations/OutdatedSections.h"

#include "base/relations/RelationGraph.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/SectionSource.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

// Returns the changed objects and all block references that show one of them or a changed block, at any depth.
XoDbObjectIdArray withReferencesTo(const XoDbObjectIdArray& changed) {
    std::set<XoDbObjectId> blocks;
    for (const XoDbObjectId id : changed) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForRead, {.erased = true});
        blocks.insert(entity ? entity->ownerId() : id);
    }
    XoDbObjectIdArray affected = changed;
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

void setState(XoDbObjectId id, ZelDbSection2dResult::State state) {
    const XoDbOpened<ZelDbSection2dResult> result(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    if (result && result->outOfDateState() != state)
        result->setOutOfDateState(state);
}

}  // namespace

void Zel::markOutdatedSections(XoDbDatabase& db, const XoDbObjectIdArray& changed, ZelRelationGraph& graph) {
    if (changed.isEmpty() || db.dbInstanceCount(ZelDbSection2dResult::desc()) == 0)
        return;
    std::set<XoDbObjectId> sources;
    for (const XoDbObjectId id : withReferencesTo(changed)) {
        if (id.runtimeClass() && id.runtimeClass()->isDerivedFrom(ZelDbSectionSource::desc()))
            sources.insert(id);
        addRelatedTo(id, ZelRelationKind::SectionSource, graph, sources);
    }
    for (const XoDbObjectId source : sources) {
        std::set<XoDbObjectId> results;
        addRelatedTo(source, ZelRelationKind::ResultSource, graph, results);
        for (const XoDbObjectId result : results)
            setState(result, source.isErased() ? ZelDbSection2dResult::kSourceLost : ZelDbSection2dResult::kOutOfDate);
    }
}
