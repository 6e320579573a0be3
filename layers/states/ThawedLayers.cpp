/*
 * Queues the entities that lie on the collected layers when the collector is destroyed, and does
 * nothing if no layer was added or the current space cannot be opened.
 */
#include "layers/states/ThawedLayers.h"

#include "base/data/Access.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"

ZelThawedLayers::~ZelThawedLayers() {
    XoDbBlockTableRecord* space = nullptr;
    if (m_layers.empty() || Zel::openCurrentSpace(space, XoDb::OpenMode::ForRead, m_database) != Volo::ErrorStatus::Ok)
        return;
    XoDbObjectIdArray entities;
    Zel::blockEntityIds(space->id(), entities);
    space->close();
    // Entities that cannot be opened are left out.
    std::erase_if(entities, [&](XoDbObjectId id) {
        const XoDbOpened<XoDbEntity> entity(id);
        return !entity || !m_layers.contains(entity->layerId());
    });
    xodbQueueForRegen(entities);
}
