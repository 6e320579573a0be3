/*
 * Holds copies of layer states under a name and moves them between the drawing's records and its
 * layers. save writes the bytes made by Serialize under a key, and load finds the record and lets
 * Serialize fill the object. restore applies the states to the real layer table,
 * restoreToShadowTable to a shadow table, and both collect the missing reference layers before
 * they report them together.
 */
#include "layers/snapshots/SnapShot.h"

#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gs/Screen.h"
#include "layers/LayerTexts.h"
#include "layers/snapshots/DwgSnapshots.h"
#include "layers/snapshots/SnapshotKey.h"
#include "layers/states/ShadowLayerTable.h"
#include "layers/states/ThawedLayers.h"
#include "layers/storage/Archives.h"
#include "util/commands/Commands.h"
#include "util/commands/TaskDialogs.h"
#include "util/documents/DocLockWrite.h"
#include "util/text/TextConversion.h"

using Volo::ErrorStatus;
using Cache = ZelLayerDwgRecordCache;

XO_SERIAL_BODY(SnapShot, CObject, 2)

namespace {

// Collects the layers of external references that a drawing lacks.
class MissingReferenceLayers {
public:
    explicit MissingReferenceLayers(const XoDbDatabase& database) : m_database(database) {}

    // Returns whether the state's layer is one of them.
    bool note(const CLayerStateInfo& state) {
        const bool isMissing = state.isXrefDependent() && xodbLayerId(m_database, state.name().c_str()).isNull();
        // The count rises only for missing layers. With six of them, the first four are listed,
        // the fifth adds "..." and the sixth is only counted.
        if (isMissing && ++m_count <= kMostListed + 1)
            m_list += L"\n\t" + (m_count <= kMostListed ? state.name() : ZelRmCString(L"..."));
        return isMissing;
    }

    void report() const {
        if (m_count > 0)
            Zel::showFailure(zelText(ZelLayerText::kMissingReferenceLayers) + m_list);
    }

private:
    static constexpr int kMostListed = 4;
    const XoDbDatabase& m_database;
    std::wstring m_list;
    int m_count = 0;
};

bool confirmReplacing(const wchar_t* name) {
    const std::wstring question = xoFormat(zelText(ZelLayerText::kReplaceSnapshot), name);
    // Any answer other than Yes counts as a refusal.
    return Zelu::taskDialog(question.c_str(), Zelu::DialogStyle::kYesNo | Zelu::DialogStyle::kQuestion) ==
           static_cast<int>(WqButton::Yes);
}

}  // namespace

CLayerStateInfo* SnapShot::Iterator::next() {
    // A null snapshot behaves like an empty one. The returned state still belongs to the snapshot.
    return m_snapshot && m_index < m_snapshot->stateCount() ? &m_snapshot->stateAt(m_index++) : nullptr;
}

// The working database is looked up once, here, so a later change of it does not move the snapshot
// to another drawing.
SnapShot::SnapShot(XoDbDatabase* database) : m_database(database ? database : xodbWorkingDatabase()) {}

// Appends without looking for a state of the same layer.
void SnapShot::addState(const CLayerStateInfo& state) {
    auto copy = std::make_unique<CLayerStateInfo>(state);
    copy->attach(m_database, nullptr);  // The snapshot may outlive the original's shadow table.
    m_states.add(std::move(copy));
}

std::unique_ptr<CLayerStateInfo> SnapShot::removeState(const ZelRmCString& layerName) {
    for (int index = 0; index < stateCount(); ++index) {
        if (stateAt(index).name().equalsNoCase(layerName)) {
            // The state is moved out before its slot is removed, so the caller becomes its owner.
            // Only the first match is taken.
            std::unique_ptr<CLayerStateInfo> state = std::move(m_states[index]);
            m_states.removeAt(index);
            return state;
        }
    }
    return nullptr;
}

ErrorStatus SnapShot::save(bool ask) const {
    if (m_name.isEmpty())
        return ErrorStatus::NameNotFound;
    ZelLayerDwgSnapshots stored(m_database);
    const wchar_t* const existing = stored.find(m_name, true);
    if (existing && ask && !confirmReplacing(existing))
        return ErrorStatus::RefusedByUser;
    ZelRmCString guid;
    // With the old key the stored record is overwritten; a new name gets a key made from a new
    // GUID.
    const ZelRmCString key = existing ? stored.currentKey() : makeSnapshotKey(Zelu::newGuidString(guid));
    return Cache(m_database).setBinaryRecord(Cache::kSnapshotsDictionary, key, Zel::archiveBytes(*this));
}

bool SnapShot::load(const ZelRmCString& key, Cache* cache) {
    Cache direct(m_database);
    Cache& records = cache ? *cache : direct;
    auto record = records.openBinaryRecord(Cache::kSnapshotsDictionary, key);
    // A record without bytes is treated like a missing one: the snapshot stays as it is and the
    // call succeeds.
    if (!record || record->bytes().empty())
        return true;
    Zel::LoadingArchive archive(record->bytes());
    // Closed before the decoding starts, because a failure there removes this same record.
    record.close();
    try {
        Serialize(*archive);
        return true;
    } catch (const CArchiveException&) {
        // Only this handler removes the record; the more general one below must come second and
        // leaves it in place.
        records.removeRecord(Cache::kSnapshotsDictionary, key);
        return false;
    } catch (const CException&) {
        return false;
    }
}

bool SnapShot::loadByName(const ZelRmCString& name, Cache* cache) {
    ZelLayerDwgSnapshots stored(m_database, cache);
    // The search has to succeed first, since load returns true for a key that does not exist. Both
    // steps use the same cache, so the key fits the records.
    return stored.find(name, true) && load(stored.currentKey(), cache);
}

ErrorStatus SnapShot::restore() const {
    // The target is the working database, which may differ from the one the snapshot is saved in.
    XoDbDatabase* const database = xodbWorkingDatabase();
    if (!database)
        return ErrorStatus::NoDatabase;
    ZelDocLockWrite access(database);
    access.lock(true);  // The lock reports its own failure.
    XoDbOpened<XoDbSymbolTable> layers(database->tableId(XoDbTable::Layers));
    if (!layers)
        return layers.status();
    ZelThawedLayers thawed(database);
    MissingReferenceLayers missing(*database);
    for (const auto& state : m_states)
        if (!missing.note(*state))
            state->applyToLayerTable(*layers, &thawed);
    // The table is closed before the message appears.
    layers.close();
    missing.report();
    return ErrorStatus::Ok;
}

void SnapShot::restoreToShadowTable(ZelLayerShadowLayerTable& table, bool regenerate) const {
    MissingReferenceLayers missing(*table.database());
    for (const auto& state : m_states) {
        if (missing.note(*state))
            continue;
        if (!table.lookup(state->name()))
            table.put(std::make_unique<CLayerInfo>(*state));
        // Looked up again because the entry may have just been added. New and existing entries
        // both receive the state here.
        table.lookup(state->name())->assignState(*state);
    }
    missing.report();
    if (regenerate) {
        Zelu::sendCommandWithAllArgs(XoRb::Text, L"_.REGENALL", XoRb::None);
        xoedUpdateDisplay();
    }
}

void SnapShot::Serialize(CArchive& archive) {
    if (archive.isStoring()) {
        // The name must stay first, because ZelLayerDwgSnapshots reads only that much of a record.
        // The count tells the reader how many objects follow.
        archive << m_name << static_cast<int32_t>(stateCount());
        for (const auto& state : m_states)
            archive.writeObject(state.get());
        return;
    }
    Zel::schemaToRead(archive, classRecord);
    // Everything is read into local variables, so an exception halfway leaves the members
    // unchanged.
    ZelRmCString name;
    int32_t count = 0;
    archive >> name >> count;
    // A negative count would end the loop below at once and pass for an empty snapshot.
    if (count < 0)
        throw CArchiveException(CArchiveException::BadCount);
    CArray<std::unique_ptr<CLayerStateInfo>> states;
    while (states.getSize() < count) {
        const std::unique_ptr<CLayerStateInfo> state = archive.readObject<CLayerStateInfo>();
        if (!state)
            throw CArchiveException(CArchiveException::BadObject);
        state->attach(m_database, nullptr);
        states.add(std::make_unique<CLayerStateInfo>(*state));  // A derived class would be written with its own schema.
    }
    // Reached only when all states have been read.
    m_name = name;
    m_states = std::move(states);
}
