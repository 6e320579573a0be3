/*
 * Mirrors the drawing's layers as entries keyed by upper-case name, which are edited here and
 * written back later. Capturing fills the entries from the layer records, while m_keys remembers
 * under which name the entry of a layer was put, so that a layer renamed in the drawing is still
 * found. applyToDrawing marks the table busy, commits the entries through Committer, which sorts
 * out the renames, and then updates the current viewport. The freeze last read or written stays in
 * m_seenFreeze, against which followViewport detects a change.
 */
#include "layers/states/ShadowLayerTable.h"

#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolTables.h"
#include "layers/LayerTexts.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/ThawedLayers.h"
#include "util/commands/TaskDialogs.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;
using Layer = XoDbLayerTableRecord;

namespace {

void reportTakenName() {
    Zelu::taskDialog(zelText(ZelLayerText::kLayerExists).c_str(), Zelu::DialogStyle::kOk);
}

std::unordered_set<XoDbObjectId> setOf(const XoDbObjectIdArray& ids) {
    return {ids.begin(), ids.end()};
}

// Commits entries in an order in which their renames succeed. An entry that fails waits for its name, and is tried
// again as soon as another entry gives that name up. Entries that wait for each other in a ring are released by moving
// one of their layers to a temporary name.
class Committer {
public:
    Committer(XoDbSymbolTable& layers, const XoZelUkLayerStandardsList& standards)
        : m_layers(layers), m_standards(standards), m_thawed(layers.database()) {}

    void commit(CLayerInfo* entry) {
        // With A renamed to B and B to C, A fails first and waits under B. Once B has become C,
        // its former name brings A back into this loop for another try.
        while (entry) {
            // This and the next value must be read before the commit, which can change both.
            const ZelRmCString formerName = entry->nameInDrawing();
            const bool givesUpName = entry->isRenamed() && !entry->isNew();
            const ZelLayerCommit result = entry->commitToLayerTable(m_layers, &m_standards, &m_thawed);
            if (result == ZelLayerCommit::Failed) {
                m_waiting[entry->name()] = entry;
                return;
            }
            m_needsRegeneration = m_needsRegeneration || result == ZelLayerCommit::NeedsRegeneration;
            entry = givesUpName ? takeWaitingFor(formerName) : nullptr;
        }
    }

    void releaseRings() {
        // If A and B swap names, both are waiting. Moving B's layer aside frees the name B, so A's
        // entry is committed, and that frees the name A for B's entry. If the move fails, the ring
        // keeps waiting and counts as a failure.
        for (CLayerInfo* const entry : oneEntryOfEachRing())
            if (const ZelRmCString name = entry->nameInDrawing(); entry->moveLayerAside())
                commit(takeWaitingFor(name));
    }

    bool hasFailures() const { return !m_waiting.empty(); }
    bool needsRegeneration() const { return m_needsRegeneration; }

private:
    CLayerInfo* takeWaitingFor(const ZelRmCString& name) {
        // Extracting takes the entry off the list, so whatever is left there at the end has
        // failed.
        const auto waiting = m_waiting.extract(name);
        return waiting ? waiting.mapped() : nullptr;
    }

    // Returns the other entry that waits for the name which this entry would give up, or null.
    const CLayerInfo* blockedBy(const CLayerInfo& entry) const {
        const bool givesUpName = !entry.isNew() && entry.canBeRenamed();
        const auto waiting = givesUpName ? m_waiting.find(entry.nameInDrawing()) : m_waiting.end();
        // An entry that waits for its own present name is not blocked by another one, and must not
        // look like a ring.
        return waiting == m_waiting.end() || waiting->second == &entry ? nullptr : waiting->second;
    }

    std::vector<CLayerInfo*> oneEntryOfEachRing() const {
        std::vector<CLayerInfo*> found;
        std::unordered_set<const CLayerInfo*> seen;
        for (const auto& [name, first] : m_waiting) {
            if (seen.contains(first))
                continue;
            // A name has one holder and at most one entry that waits for it, so the links form
            // separate chains and rings. A walk that starts in a ring comes back to its start,
            // while one along a chain ends at null or at an entry seen earlier.
            const CLayerInfo* entry = first;
            while (entry && seen.insert(entry).second)
                entry = blockedBy(*entry);
            if (entry == first)
                found.push_back(first);
        }
        return found;
    }

    XoDbSymbolTable& m_layers;
    const XoZelUkLayerStandardsList& m_standards;
    // Shared by all commits, so the current space is walked once, when the committer is destroyed
    // at the end of commitEntries.
    ZelThawedLayers m_thawed;
    std::map<ZelRmCString, CLayerInfo*, XoLessNoCase> m_waiting;  // By the name that they want.
    bool m_needsRegeneration = false;
};

}  // namespace

CLayerInfo* ZelLayerShadowLayerTable::Iterator::next() {
    return m_position == kNoPosition ? nullptr : m_table->m_entries.next(m_position).second.get();
}

// --- Entries ---

void ZelLayerShadowLayerTable::clear() {
    m_entries.removeAll();
    m_keys.clear();
}

CLayerInfo* ZelLayerShadowLayerTable::lookup(const ZelRmCString& name) const {
    const std::unique_ptr<CLayerInfo>* const entry = m_entries.find(xoUpper(name));
    return entry ? entry->get() : nullptr;
}

// A key in m_keys can be out of date, because remove leaves it there. The id of the entry found is
// therefore compared with the layer asked for.
CLayerInfo* ZelLayerShadowLayerTable::entryOf(XoDbObjectId layer) const {
    const auto key = m_keys.find(layer);
    CLayerInfo* const entry = key == m_keys.end() ? nullptr : lookup(key->second);
    return entry && entry->layerId() == layer ? entry : nullptr;
}

// Files the entry under its present name and returns the one that stood there. A caller that
// ignores the result destroys that former entry.
std::unique_ptr<CLayerInfo> ZelLayerShadowLayerTable::put(std::unique_ptr<CLayerInfo> entry) {
    if (!entry)
        return nullptr;
    entry->attach(&m_database, this);
    const ZelRmCString key = xoUpper(entry->name());
    if (!entry->layerId().isNull()) {
        m_keys[entry->layerId()] = key;
    } else {
        // An entry without a layer must not take over the layer of another entry that is renamed.
        const XoDbObjectId namesake = xodbLayerId(m_database, entry->nameInDrawing().c_str());
        const CLayerInfo* const owner = entryOf(namesake);
        // Suppose layer A has an entry renamed to B, and an entry without a layer is put in as A.
        // The drawing still has a layer A, but it belongs to the entry under B, so the newcomer is
        // marked as new. An owner that stands under the same key is about to be replaced and does
        // not count.
        if (namesake.isNull() ? entry->isRenamed() : owner && owner != lookup(key))
            entry->setNew(true);
    }
    return std::exchange(m_entries[key], std::move(entry));
}

std::unique_ptr<CLayerInfo> ZelLayerShadowLayerTable::remove(const ZelRmCString& name) {
    const ZelRmCString key = xoUpper(name);
    std::unique_ptr<CLayerInfo> entry = std::move(m_entries[key]);
    m_entries.removeKey(key);
    return entry;
}

CLayerInfo* ZelLayerShadowLayerTable::addLayer(const ZelRmCString& name) {
    // Without this test, put would replace the existing entry.
    if (lookup(name)) {
        reportTakenName();
        return nullptr;
    }
    put(std::make_unique<CLayerInfo>(&m_database, name, this));
    return lookup(name);
}

bool ZelLayerShadowLayerTable::rename(const ZelRmCString& oldName, const ZelRmCString& newName) {
    CLayerInfo* const entry = lookup(oldName);
    // The entry itself does not count as a rival, so a change of letter case alone is allowed.
    const auto isTaken = [&](const ZelRmCString& name) { return lookup(name) && lookup(name) != entry; };
    if (isTaken(newName)) {
        reportTakenName();
        return false;
    }
    if (!entry)
        return false;
    // Only the layer state is copied, to restore the name and the look if the second test fails.
    const CLayerStateInfo before = *entry;
    if (!entry->rename(newName))
        return false;
    if (isTaken(entry->name())) {  // The entry has dropped a trailing delimiter.
        static_cast<CLayerStateInfo&>(*entry) = before;
        reportTakenName();
        return false;
    }
    // The entry still stands under its old key here. Moving it to the new one keeps the same
    // object, so pointers to it stay valid.
    put(remove(before.name()));
    return true;
}

// --- Reading the drawing ---

void ZelLayerShadowLayerTable::capture() {
    if (m_isBusy)
        return;
    auto former = std::move(m_entries);
    clear();
    // The layer table is not opened, because it is open for write while a new layer is being reported.
    m_database.forEachObject(Layer::desc(), [&](XoDbObjectId id) {
        const XoDbOpened<Layer> layer(id);
        if (!layer)
            return;
        // Former entries are matched by the name under which they stood, not by layer id. Those
        // that no layer claims are destroyed with the map on return.
        std::unique_ptr<CLayerInfo> entry = std::move(former[xoUpper(layer->name())]);
        if (entry)
            entry->recapture(*layer);
        put(entry ? std::move(entry) : std::make_unique<CLayerInfo>(&m_database, *layer, this));
    });
    // Needed after each capture, because reading a layer clears its freeze in the current
    // viewport.
    captureViewportFreeze();
}

void ZelLayerShadowLayerTable::rebuild() {
    if (m_isBusy)
        return;
    // With the entries gone, capture finds none to reuse and creates new objects for all layers.
    clear();
    capture();
}

void ZelLayerShadowLayerTable::captureLayer(const Layer& layer) {
    if (m_isBusy)
        return;
    // The search by id finds the entry even if the layer has just been renamed in the drawing. It
    // is taken out before the lookup by name, so anything displaced is a different entry.
    const CLayerInfo* const known = entryOf(layer.id());
    std::unique_ptr<CLayerInfo> entry = known ? remove(known->name()) : nullptr;
    const std::unique_ptr<CLayerInfo> displaced = remove(layer.name());
    if (entry)
        entry->recapture(layer);
    else
        entry = std::make_unique<CLayerInfo>(&m_database, layer, this);
    const XoDbOpened<XoDbViewport> viewport(xodbGetCurUserViewportId(&m_database));
    // If no viewport can be opened, as in model space, the flag is cleared.
    entry->setVpFrozen(viewport && viewport->isLayerFrozen(layer.id()));
    put(std::move(entry));

    // An entry with a pending rename to this layer's name gets back the name of its own layer.
    if (displaced && displaced->isRenamed())
        if (const XoDbOpened<Layer> other(displaced->layerId()); other)
            captureLayer(*other);
}

void ZelLayerShadowLayerTable::dropLayer(const Layer& layer) {
    const CLayerInfo* entry = entryOf(layer.id());
    // An entry without a layer goes too if it has the dropped layer's name. One that belongs to
    // another layer, and is only renamed to that name, stays.
    if (const CLayerInfo* const namesake = lookup(layer.name()); !entry && namesake && namesake->layerId().isNull())
        entry = namesake;
    if (entry && !m_isBusy)
        remove(entry->name());
}

void ZelLayerShadowLayerTable::captureStandards() {
    if (m_isBusy)
        return;
    for (const auto& [key, entry] : m_entries)
        if (const XoDbOpened<Layer> layer(entry->layerId()); layer)
            entry->captureStandard(*layer, m_standards);
}

ZelLayerShadowLayerTable::ViewportFreeze ZelLayerShadowLayerTable::currentViewportFreeze() const {
    const XoDbObjectId id = xodbGetCurUserViewportId(&m_database);
    if (const XoDbOpened<XoDbViewport> viewport(id); viewport)
        return {id, viewport->frozenLayers()};
    // Returning the last reading for the same viewport makes followViewport see no change. For a
    // different viewport the result is empty.
    return id == m_seenFreeze.viewport ? m_seenFreeze : ViewportFreeze();  // The viewport may be open for write.
}

void ZelLayerShadowLayerTable::followViewport() {
    // Rereading overwrites pending freeze edits, so it happens only after a real change.
    if (!m_isBusy && currentViewportFreeze() != m_seenFreeze)
        captureViewportFreeze();
}

void ZelLayerShadowLayerTable::captureViewportFreeze() {
    m_seenFreeze = currentViewportFreeze();
    const std::unordered_set<XoDbObjectId> frozen = setOf(m_seenFreeze.layers);
    // The test gives 1 or 0, which are kYes and kNo.
    for (const auto& [key, entry] : m_entries)
        entry->setVpFrozen(frozen.contains(entry->layerId()));
}

// --- Writing the drawing ---

bool ZelLayerShadowLayerTable::commitEntries(XoDbSymbolTable& layers) {
    const XoZelUkLayerStandardsList standards(&m_database);
    Committer committer(layers, standards);
    for (const auto& [key, entry] : m_entries)
        committer.commit(entry.get());
    // Rings can be told from plain chains only after each entry has had its first try.
    committer.releaseRings();
    // Commits can give entries a layer, so the keys are recorded again. Entries still without one
    // all land under the null id, which is then erased.
    for (const auto& [key, entry] : m_entries)
        m_keys[entry->layerId()] = key;
    m_keys.erase(XoDbObjectId());
    if (committer.hasFailures())
        Zelu::taskDialog(zelText(ZelLayerText::kLayersNotWritten).c_str(), Zelu::DialogStyle::kWarning);
    return committer.needsRegeneration();
}

bool ZelLayerShadowLayerTable::applyViewportFreeze() {
    const XoDbObjectId viewport = xodbGetCurUserViewportId(&m_database);
    if (viewport.isNull())
        return true;
    const std::unordered_set<XoDbObjectId> frozen = setOf(currentViewportFreeze().layers);
    XoDbObjectIdArray toFreeze, toThaw;
    for (const auto& [key, entry] : m_entries) {
        // Mixed and unset count as not frozen.
        const bool isFrozen = entry->flags().vpFrozen() == NodeState::kYes;
        // Only differences are sent. A layer that should be frozen and is not goes to toFreeze,
        // and the reverse goes to toThaw.
        if (!entry->layerId().isErased() && isFrozen != frozen.contains(entry->layerId()))
            (isFrozen ? toFreeze : toThaw).append(entry->layerId());
    }
    const auto change = [&](const XoDbObjectIdArray& layers, XoVpLayerOperation operation) {
        const ErrorStatus status = layers.isEmpty() ? ErrorStatus::Ok : xoedVPLayer(viewport, layers, operation);
        zelBaseReportStatus(status);
        return status == ErrorStatus::Ok;
    };
    // Thawing is skipped if freezing fails.
    return change(toFreeze, XoVpLayerOperation::Freeze) && change(toThaw, XoVpLayerOperation::Thaw);
}

bool ZelLayerShadowLayerTable::applyToDrawing() {
    const BusyScope busy(this);
    ZelDocLockWrite access(&m_database);
    access.lockAndSetCurrent(true);  // The lock reports its own failure.
    XoDbOpened<XoDbSymbolTable> layers(m_database.tableId(XoDbTable::Layers));
    zelBaseReportStatus(layers.status());
    if (!layers)
        return false;
    const bool needsRegeneration = commitEntries(*layers);
    // Closed here so that the following calls do not find the table still open.
    layers.close();
    applyCurDwgLayerTableChanges();
    // Must follow the commit, because a new layer has no id to freeze before that.
    const bool isFreezeApplied = applyViewportFreeze();
    // Otherwise followViewport would take the table's own change for one made elsewhere and read
    // it back.
    m_seenFreeze = currentViewportFreeze();
    return isFreezeApplied && needsRegeneration;
}
