/*
 * Gives tests a fresh drawing and short ways to fill it. The constructor makes it the working
 * drawing and the destructor withdraws it, so only one should exist at a time. Additions open
 * their container for writing, hand the object over and give back its id.
 */
#pragma once

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"

// A new drawing, which is the working drawing as long as it exists.
class Drawing {
public:
    Drawing() {
        // The classes have to be registered before a database is made from them.
        xorxRegisterHostClasses();
        database = std::make_unique<XoDbDatabase>();
        xodbSetWorkingDatabase(database.get());
    }
    // Runs before the member is destroyed, so the working database doesn't point to a deleted one.
    ~Drawing() { xodbSetWorkingDatabase(nullptr); }

    XoDbObjectId space() const { return database->modelSpaceId(); }

    // Adds an entity to a block, by default to model space.
    template <class T>
    XoDbObjectId add(std::unique_ptr<T> entity, XoDbObjectId blockId = {}) {
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> block(blockId.isNull() ? space() : blockId, XoDb::OpenMode::ForWrite);
        entity->setDatabaseDefaults(database.get());
        // On success the block owns the entity, so the pointer lets go and only closes it. On
        // failure the entity is deleted here and the id stays null.
        if (block->append(entity.get(), id) == Volo::ErrorStatus::Ok)
            entity.release()->close();
        return id;
    }
    template <class T, class... Args>
    XoDbObjectId make(Args&&... args) {
        return add(std::make_unique<T>(std::forward<Args>(args)...));
    }

    XoDbObjectId addBlock(const wchar_t* name) {
        return addRecord(std::make_unique<XoDbBlockTableRecord>(), XoDbTable::Blocks, name);
    }
    XoDbObjectId addLayer(const wchar_t* name) {
        return addRecord(std::make_unique<XoDbLayerTableRecord>(), XoDbTable::Layers, name);
    }

    std::unique_ptr<XoDbDatabase> database;

private:
    template <class T>
    XoDbObjectId addRecord(std::unique_ptr<T> record, XoDbTable kind, const wchar_t* name) {
        XoDbObjectId id;
        const XoDbOpened<XoDbSymbolTable> table(database->tableId(kind), XoDb::OpenMode::ForWrite);
        // The name is set first, since the table files the record under it.
        record->setName(name);
        if (table->add(record.get(), id) == Volo::ErrorStatus::Ok)
            record.release()->close();
        return id;
    }
};
