/*
 * Turns each reported change of display properties into the smallest redraw that is sure to reach
 * their users. An entity's own properties redraw that entity, those of a named style redraw what
 * the relation graph finds, and the rest refresh everything through the display manager.
 */
#include "base/display/DisplayPropsWatcher.h"

#include "base/display/DisplayManager.h"
#include "base/display/DisplayProps.h"
#include "base/entity/DbEntity.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

// Entities that have no style use "Standard" without a relation to it.
bool isStandardStyle(const XoDbObject& properties) {
    // An owner that cannot be opened as a style counts as standard too, which leads to the full
    // refresh.
    const XoDbOpened<ZelDbStyle> style(properties.ownerId());
    return !style || style->objectName().equalsNoCase(Zel::kStandardName);
}

// Follows the relations from a material to the styles that use it, and from a style to its entities.
XoDbObjectIdArray usersOf(XoDbObjectId style, ZelRelationGraph& graph) {
    XoDbObjectIdArray found{style};
    std::unordered_set<XoDbObjectId> isFound{style};
    // The list grows while it is walked, hence the index. If material M is used by styles S and T,
    // and both by entity E, the result is M, S, T, E, with E only once.
    for (size_t i = 0; i < found.size(); ++i) {
        ZelRelations users;
        graph.relatedTo(found[i], users);
        for (const ZelRelation& user : users)
            if (user.kind == ZelRelationKind::Style && isFound.insert(user.id).second)
                found.append(user.id);
    }
    return found;
}

}  // namespace

ZelDisplayPropsWatcher::ZelDisplayPropsWatcher(XoDbDatabase& db) {
    // Registers this address, so the watcher must stay where it was constructed.
    db.addReactor(this);
}

void ZelDisplayPropsWatcher::queueUsers(XoDbDatabase* db, const XoDbObject& changed) {
    // Runs for every object changed in the drawing, so the unrelated ones are dropped first.
    if (!changed.isKindOf(ZelDbDispProps::desc()) || db->dbInstanceCount(ZelDbEntity::desc()) == 0)
        return;
    const XoDbObjectId owner = changed.ownerId();
    if (owner.isKindOf(ZelDbEntity::desc()))
        return xodbQueueForRegen({owner});
    ZelBaseSession* const session = zelBaseSession();
    if (ZelRelationGraph* graph = session->relationGraph(db); graph && !isStandardStyle(changed))
        xodbQueueForRegen(usersOf(owner, *graph));
    else if (ZelDisplayManager* manager = session->displayManager(db))
        manager->refresh();
}
