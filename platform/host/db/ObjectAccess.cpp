#include "host/db/ObjectAccess.h"

#include "host/db/DatabaseParts.h"
#include "host/db/LayerReads.h"
#include "host/db/ObjectExtras.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/tables/SymbolTables.h"
#include "host/rx/CaughtException.h"

using Volo::ErrorStatus;
using Slot = XoDbObjectSlot;

namespace {

// During this scope reactors can open the object for read although it is open for write.
class NoticeScope {
public:
    explicit NoticeScope(Slot& slot) : m_slot(slot), m_wasNotifying(slot.has(Slot::kNotifying)) {
        m_slot.set(Slot::kNotifying);
    }
    ~NoticeScope() { m_slot.set(Slot::kNotifying, m_wasNotifying); }
    NoticeScope(const NoticeScope&) = delete;
    NoticeScope& operator=(const NoticeScope&) = delete;

private:
    Slot& m_slot;
    bool m_wasNotifying;
};

uint64_t openingCount = 0;

void noteRead(XoDbObjectId id, const Slot& slot) {
    if (XoDbLayerReads::isCollecting() && slot.record && slot.record->isDerivedFrom(XoDbLayerTableRecord::desc()))
        XoDbLayerReads::add(id);
}

bool isLocked(const XoDbObject& object) {
    const auto* entity = xoCast<XoDbEntity>(&object);
    return entity && entity->isOnLockedLayer();
}

}  // namespace

uint64_t xodbOpeningCount() {
    return openingCount;
}

Slot* XoDbObjectAccess::slotOf(XoDbObjectId id) {
    const XoDbDatabase* database = xodbDrawingByNumber(id.drawingNumber());
    return database ? database->objects().find(id.handle()) : nullptr;
}

XoDbObject* XoDbObjectAccess::peek(XoDbObjectId id) {
    const Slot* slot = slotOf(id);
    if (slot)
        noteRead(id, *slot);
    if (slot && slot->has(Slot::kForwarded)) {
        const XoDbDatabase::Parts& parts = id.database()->parts();
        const auto host = parts.isForwarding ? parts.forwarded.find(id) : parts.forwarded.end();
        if (host != parts.forwarded.end()) {
            noteRead(host->second, *slot);  // also if it is erased, since it can be restored
            if (!host->second.isErased())
                return peekOwn(host->second);
        }
    }
    return peekOwn(id);
}

XoDbObject* XoDbObjectAccess::peekOwn(XoDbObjectId id) {
    const XoDbDatabase* database = xodbDrawingByNumber(id.drawingNumber());
    Slot* slot = database ? database->objects().find(id.handle()) : nullptr;
    if (!slot)
        return nullptr;
    if (!slot->object && database->parts().stored) {
        if (XoDbObject* made = database->parts().stored->make(slot->storedBody, id))
            connectSlot(*made, *slot, id);
    }
    return slot->object;
}

void XoDbObjectAccess::connectSlot(XoDbObject& object, Slot& slot, XoDbObjectId id) {
    object.m_slot = &slot;
    object.m_id = id;
    slot.object = &object;
    slot.record = object.isA();
}

ErrorStatus XoDbObjectAccess::open(XoDbObject*& object, XoDbObjectId id, const XoRxClass* wanted, XoDb::OpenMode mode,
                                   bool openErased, bool evenOnLockedLayer, bool acceptProxy) {
    if (id.isNull())
        return ErrorStatus::NullObjectId;
    Slot* slot = slotOf(id);
    if (!slot)
        return ErrorStatus::NameNotFound;
    if (slot->has(Slot::kErased) && !openErased) {
        noteRead(id, *slot);
        return ErrorStatus::WasErased;
    }
    XoDbObject* found = peek(id);
    if (!found)
        return ErrorStatus::DamagedDrawing;
    slot = found->m_slot;
    if (!found->isKindOf(wanted)) {
        const XoDbProxyData* proxy = acceptProxy ? xodbProxyData(found) : nullptr;
        if (!proxy || !proxy->standsFor(wanted))
            return ErrorStatus::WrongClass;
    }
    if (mode == XoDb::OpenMode::ForRead) {
        if (slot->has(Slot::kWriting) && !slot->has(Slot::kNotifying))
            return ErrorStatus::OpenForWrite;
        ++slot->readers;
    } else {
        if (slot->has(Slot::kWriting))
            return ErrorStatus::OpenForWrite;
        if (slot->readers > 0)
            return ErrorStatus::OpenForReadElsewhere;
        if (!evenOnLockedLayer && isLocked(*found))
            return ErrorStatus::OnLockedLayer;
        slot->set(Slot::kWriting);
    }
    ++openingCount;
    object = found;
    return ErrorStatus::Ok;
}

void XoDbObjectAccess::notify(XoDbObject& object, Notice notice) {
    XoDbDatabase* database = xodbDrawingByNumber(object.m_id.drawingNumber());
    NoticeScope notifying(*object.m_slot);
    const bool isErased = object.m_slot->has(Slot::kErased);
    database->parts().reactors.notify([&](XoDbDatabaseReactor& reactor) {
        switch (notice) {
            case Notice::Appended:
                return reactor.objectAppended(database, &object);
            case Notice::UnAppended:
                return reactor.objectUnAppended(database, &object);
            case Notice::ReAppended:
                return reactor.objectReAppended(database, &object);
            case Notice::Erased:
                return reactor.objectErased(database, &object, isErased);
            case Notice::Modified:
                return reactor.objectModified(database, &object);
        }
    });
    if (!object.m_extras || notice == Notice::Appended)
        return;
    object.m_extras->reactors.notify([&](XoDbObjectReactor& reactor) {
        if (notice == Notice::Modified)
            reactor.modified(&object);
        else
            reactor.erased(&object, isErased);
    });
}

void XoDbObjectAccess::notifyGoodbye(XoDbObject& object) {
    if (object.m_extras)
        object.m_extras->reactors.notify([&](XoDbObjectReactor& reactor) { reactor.goodbye(&object); });
}

void XoDbObjectAccess::notifyChanges(XoDbObject& object) {
    Slot& slot = *object.m_slot;
    const bool wasErased = slot.has(Slot::kEraseChanged), wasModified = slot.has(Slot::kModified);
    slot.set(Slot::kEraseChanged | Slot::kModified | Slot::kOpenNotified, false);
    if (wasModified)
        if (const auto* entity = xoCast<XoDbEntity>(&object))
            object.database()->parts().blockReferences.update(*entity);
    if (wasErased)
        notify(object, Notice::Erased);
    if (wasModified) {
        notify(object, Notice::Modified);
        slot.set(Slot::kModifyNotified);
    }
}

ErrorStatus XoDbObjectAccess::close(XoDbObject& object, bool evenInTransaction) {
    Slot* slot = object.m_slot;
    if (!slot)
        return ErrorStatus::NotApplicable;
    const bool isHeld = slot->has(Slot::kInTransaction) && !evenInTransaction;
    if (slot->has(Slot::kWriting) && !(slot->has(Slot::kNotifying) && slot->readers > 0)) {
        if (isHeld)
            return ErrorStatus::NotApplicable;
        try {
            notifyChanges(object);
        } catch (...) {  // Destructors close objects.
            xorxBreakOffCommand();
        }
        slot->set(Slot::kWriting, false);
    } else {
        if (slot->readers <= (isHeld && !slot->has(Slot::kWriting) ? 1u : 0u))
            return ErrorStatus::NotApplicable;
        --slot->readers;
    }
    if (slot->readers == 0 && !slot->has(Slot::kWriting)) {
        slot->before.reset();
        slot->set(Slot::kNew | Slot::kModifyNotified, false);
    }
    if (object.m_extras && !object.m_extras->reactors.isEmpty()) {
        const XoDbObjectId id = object.m_id;
        object.m_extras->reactors.notify([&](XoDbObjectReactor& reactor) { reactor.objectClosed(id); });
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbObjectAccess::downgrade(XoDbObject& object) {
    Slot* slot = object.m_slot;
    if (!slot || !slot->has(Slot::kWriting) || slot->has(Slot::kNotifying))
        return ErrorStatus::NotOpenForWrite;
    notifyChanges(object);
    slot->set(Slot::kWriting, false);
    ++slot->readers;
    return ErrorStatus::Ok;
}

void XoDbObjectAccess::closeSilently(XoDbObject& object) {
    Slot& slot = *object.m_slot;
    slot.set(Slot::kWriting | Slot::kInTransaction | Slot::kNew | Slot::kOpenNotified | Slot::kModified |
                 Slot::kEraseChanged | Slot::kModifyNotified,
             false);
    slot.readers = 0;
    slot.before.reset();
}

ErrorStatus XoDbObjectAccess::place(XoDbDatabase& database, XoDbObject& object, XoDbObjectId owner) {
    Slot* const reserved = database.objects().findReserved(object.m_id.handle());
    const XoDbHandle handle = reserved ? object.m_id.handle() : database.objects().nextHandle();
    if (object.m_slot)
        return ErrorStatus::InvalidInput;
    if (!object.isA())
        return ErrorStatus::WrongClass;
    if (handle.value() >= xodbHandleLimit)
        return ErrorStatus::OutOfRange;
    // What can run out of memory comes first, so that the object is either added and recorded or neither.
    const XoDbObjectId id(database.number(), handle);
    int32_t& instances = database.parts().instances[object.isA()];
    ChangeJournal& journal = database.rootDatabase()->parts().journal;
    journal.makeRoom(id);
    Slot& slot = reserved ? *reserved : database.objects().add(handle);
    connectSlot(object, slot, id);
    slot.flags = Slot::kWriting | Slot::kNew;
    object.m_ownerId = owner;
    ++instances;
    journal.recordCreated(slot, id);
    database.setModified();
    return ErrorStatus::Ok;
}

void XoDbObjectAccess::announce(XoDbObject& object) {
    if (const auto* entity = xoCast<XoDbEntity>(&object))
        object.database()->parts().blockReferences.update(*entity);
    notify(object, Notice::Appended);
    object.subAppended();
}

XoDbImagePtr XoDbObjectAccess::stateOf(const XoDbObject& object) {
    return xodbImageOf(object, XoDbDwgFiler::kUndoFiler);
}

void XoDbObjectAccess::restoreState(XoDbObject& object, const XoDbObjectImage& state) {
    Slot& slot = *object.m_slot;
    slot.set(Slot::kRestoring);
    try {
        xodbReadImage(object, state, XoDbDwgFiler::kUndoFiler);
    } catch (...) {  // The others must still be restored.
        xorxBreakOffCommand();
    }
    slot.set(Slot::kRestoring, false);
    slot.set(Slot::kErased, state.isErased);
}

void XoDbObjectAccess::finishRestore(XoDbObject& object) {
    if (const auto* entity = xoCast<XoDbEntity>(&object))
        object.database()->parts().blockReferences.update(*entity);
    object.subRestored();
}

std::unique_ptr<XoDbObject> XoDbObjectAccess::exchange(Slot& slot, std::unique_ptr<XoDbObject> other) {
    XoDbObject* former = slot.object;
    const XoDbObjectId id = former->m_id;
    former->m_slot = nullptr;
    other->m_ownerId = former->m_ownerId;
    connectSlot(*other.release(), slot, id);
    return std::unique_ptr<XoDbObject>(former);
}

void XoDbObjectAccess::copyAttachedData(const XoDbObject& from, XoDbObject& to) {
    if (!from.m_extras && !to.m_extras)
        return;
    XoDbObjectImage image;
    XoDbImageWriter writer(image, XoDbDwgFiler::kCopyFiler);
    from.extras().data.fileOut(writer);
    XoDbImageReader reader(image, XoDbDwgFiler::kCopyFiler);
    to.extras().data.fileIn(reader);
    to.extras().persistentReactors = from.extras().persistentReactors;
}

// Erases the vertices, anchor and so on that belong to the object, but not what is attached to it.
static void eraseOwned(const XoDbObject& object) {
    XoDbIdCollector ids;
    object.dwgOut(&ids);
    ids.hardOwned.remove(object.extensionDictionaryId());
    for (const XoDbObjectId id : ids.hardOwned)
        if (const XoDbWriteScope<XoDbObject> owned(id); owned)
            owned->erase();
}

ErrorStatus XoDbObjectAccess::handOver(XoDbObjectId id, std::unique_ptr<XoDbEntity>& heir) {
    XoDbObject* former = nullptr;
    ErrorStatus status = open(former, id, XoDbEntity::desc(), XoDb::OpenMode::ForWrite, false, false, false);
    if (status != ErrorStatus::Ok)
        return status;
    status = former->assertWritable();
    if (status == ErrorStatus::Ok)
        status = former->subErase(true);
    if (status != ErrorStatus::Ok) {
        close(*former);
        return status;
    }
    eraseOwned(*former);
    copyAttachedData(*former, *heir);
    if (former->m_extras)
        heir->extras().extensionDictionary = former->m_extras->extensionDictionary;
    closeSilently(*former);

    Slot& slot = *former->m_slot;
    XoDbDatabase& drawing = *xodbDrawingByNumber(id.drawingNumber());
    drawing.rootDatabase()->parts().journal.recordReplaced(slot, id, exchange(slot, std::move(heir)));
    ++drawing.parts().instances[slot.record];
    slot.set(Slot::kWriting | Slot::kModified);
    slot.object->subAppended();
    return close(*slot.object);
}

void XoDbObjectAccess::destroy(XoDbObjectId id) {
    Slot* const slot = slotOf(id);
    if (!slot || !slot->object || !slot->has(Slot::kErased))
        return;
    notifyGoodbye(*slot->object);
    release(std::exchange(slot->object, nullptr));
}

void XoDbObjectAccess::release(XoDbObject* object) {
    if (object)
        object->m_slot = nullptr;
    delete object;
}
