// The collections that XoDiManager hands out. They are never destroyed before the process ends, so modules can keep
// pointers to them.
#include <map>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/Reactors.h"
#include "host/db/objects/Dictionary.h"
#include "host/di/DataItems.h"
#include "host/ed/Editor.h"
#include "host/ed/WinMsg.h"
#include "host/ed/selection/Selection.h"

namespace {

// Has no copy of the selection: the ids are taken from the pickfirst set of the current document
// whenever items are requested.
class SelectedItems : public XoDiObservableCollection {
public:
    // Reported as a rebuild, because without the former selection there is nothing to compare
    // with.
    void notifyChanged() {
        m_reactors.notify([](XoDiCollectionReactor& reactor) { reactor.collectionChanged(); });
        m_reactors.notify([](XoDiCollectionReactor& reactor) { reactor.updateEnded(true); });
    }

private:
    XoDbObjectIdArray objectIds() const override {
        XoDbObjectIdArray ids;
        for (const XoEdSelected& selected : XoEdSelectionSets::instance().pickfirst(xoapCurrentDocument()))
            ids.append(selected.entity);
        return ids;
    }
};

class DictionaryItems : public XoDiObservableCollection {
public:
    explicit DictionaryItems(std::wstring key) : m_key(std::move(key)) {}

    // Goes through the list, which holds one tracker at most. Null means that the tracker was
    // destroyed and the collection is no longer published.
    XoDiCurrencyTracker* currencyTracker() override {
        XoDiCurrencyTracker* found = nullptr;
        m_tracker.notify([&](XoDiCurrencyTracker& tracker) { found = &tracker; });
        return found;
    }
    // Following at once takes the present entries as the starting point, so update() reports only
    // what changes from here on. Callers make sure that no other tracker is present.
    void setTracker(XoDiCurrencyTracker* tracker) {
        m_tracker.add(tracker);
        follow(xodbWorkingDatabase());
    }

    // Notifies the reactors of what has changed since the last call.
    void update() {
        if (m_tracker.isEmpty())
            return;
        // A copy, since follow() fills m_entries anew.
        const Entries previous = m_entries;
        // Also true after the followed drawing was destroyed and another one is current, because
        // goodbye() sets the pointer to null.
        const bool isOtherDrawing = xodbWorkingDatabase() != m_watcher.drawing;
        if (isOtherDrawing || m_watcher.hasChanged) {
            const bool wasModified = std::exchange(m_watcher.wasRecordModified, false);
            follow(xodbWorkingDatabase());
            notifyChanges(previous, isOtherDrawing, wasModified);
        }
        // Done at each update, even if nothing has changed, and after the notifications, so the
        // tracker sees the present entries.
        if (XoDiCurrencyTracker* tracker = currencyTracker(); tracker && isActive())
            tracker->refresh();
    }

private:
    using Entries = std::map<XoDbObjectId, std::wstring>;

    // Only sets flags, since the drawing may be in the middle of a change.
    struct Watcher : XoDbDatabaseReactor {
        void note(const XoDbObject& object) {
            // Without the check for null, objects without an owner would count as records while
            // the dictionary doesn't exist.
            const bool isRecord = !dictionary.isNull() && object.ownerId() == dictionary;
            wasRecordModified |= isRecord;
            // A change of any dictionary counts, as the followed one may have been created, erased
            // or replaced. If it was an unrelated one, notifyChanges() finds equal entries and
            // stays silent.
            hasChanged |= isRecord || object.isKindOf(XoDbDictionary::desc());
        }
        void objectAppended(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
        void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
        void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
        void objectModified(XoDbDatabase*, const XoDbObject* object) override { note(*object); }
        void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { note(*object); }
        // The pointer is cleared so that follow() doesn't try to remove the reactor from a
        // destroyed drawing.
        void goodbye(XoDbDatabase*) override { drawing = nullptr, hasChanged = true; }

        XoDbDatabase* drawing = nullptr;
        XoDbObjectId dictionary;
        bool hasChanged = false, wasRecordModified = false;
    };

    // Null if there is no working drawing, its root dictionary can't be opened, or it has no entry
    // of that name.
    XoDbObjectId dictionaryId() const {
        XoDbObjectId id;
        if (XoDbDatabase* drawing = xodbWorkingDatabase())
            if (const XoDbOpened<XoDbDictionary> root(drawing->rootDictionaryId()); root)
                root->find(m_key.c_str(), id);
        return id;
    }

    template <class Visit>
    void forEachEntry(Visit visit) const {
        // Declared before the iterator, so the dictionary is closed only after the iterator is
        // gone. If it can't be opened, nothing is visited.
        const XoDbOpened<XoDbDictionary> dictionary(dictionaryId());
        const std::unique_ptr<XoDbDictionaryIterator> entries(dictionary ? dictionary->newIterator() : nullptr);
        for (; entries && !entries->done(); entries->next())
            visit(entries->objectId(), entries->name());
    }

    XoDbObjectIdArray objectIds() const override {
        XoDbObjectIdArray ids;
        forEachEntry([&](XoDbObjectId id, const wchar_t*) { ids.append(id); });
        return ids;
    }

    // `drawing` must be the working one, since the dictionary and its entries are looked up there.
    // The reactor is removed first, so following the same drawing again doesn't attach it twice.
    void follow(XoDbDatabase* drawing) {
        if (m_watcher.drawing)
            m_watcher.drawing->removeReactor(&m_watcher);
        if (drawing)
            drawing->addReactor(&m_watcher);
        m_watcher.drawing = drawing;
        m_watcher.dictionary = dictionaryId();
        m_watcher.hasChanged = false;
        m_entries.clear();
        forEachEntry([&](XoDbObjectId id, const wchar_t* name) { m_entries[id] = name; });
    }

    // For example, entries {1: A} that become {1: A, 2: B} send itemsAdded, collectionChanged and
    // updateEnded(true). Renaming A sends only the last two. If a record was modified but the
    // entries are equal, itemModified and updateEnded(false) follow. For another drawing,
    // additions and removals aren't reported, as the entries have nothing in common.
    void notifyChanges(const Entries& previous, bool isOtherDrawing, bool wasRecordModified) {
        const auto hasMore = [](const Entries& some, const Entries& others) {
            return std::any_of(some.begin(), some.end(), [&](const auto& one) { return !others.contains(one.first); });
        };
        const bool isRebuilt = isOtherDrawing || m_entries != previous;
        if (!isRebuilt && !wasRecordModified)
            return;
        if (!isOtherDrawing && hasMore(m_entries, previous))
            m_reactors.notify([](XoDiCollectionReactor& reactor) { reactor.itemsAdded(); });
        if (!isOtherDrawing && hasMore(previous, m_entries))
            m_reactors.notify([](XoDiCollectionReactor& reactor) { reactor.itemsRemoved(); });
        if (isRebuilt)
            m_reactors.notify([](XoDiCollectionReactor& reactor) { reactor.collectionChanged(); });
        else
            m_reactors.notify([](XoDiCollectionReactor& reactor) { reactor.itemModified(); });
        m_reactors.notify([&](XoDiCollectionReactor& reactor) { reactor.updateEnded(isRebuilt); });
    }

    std::wstring m_key;
    XoReactorList<XoDiCurrencyTracker> m_tracker;  // at most one, which leaves the list when it is destroyed
    Watcher m_watcher;
    Entries m_entries;  // as the reactors know them
};

class KnownCollections {
public:
    static KnownCollections& instance() {
        static KnownCollections collections;
        // Repeated at each access, since the editor or the document manager may not have existed
        // at the first one.
        collections.attachToHost();
        return collections;
    }

    SelectedItems selected;
    // Entries are never removed, so a collection outlives its tracker and is used again when a new
    // tracker comes for the same name.
    std::map<std::wstring, std::unique_ptr<DictionaryItems>> dictionaries;

private:
    struct SelectionWatcher : XoEditorReactor {
        void pickfirstModified() override { instance().selected.notifyChanged(); }
    };
    struct DocumentWatcher : XoApDocManagerReactor {
        // The selection belongs to a document, so it changes with the active one. The dictionaries
        // are updated at once instead of at the next idle time.
        void documentActivated(XoApDocument*) override {
            instance().selected.notifyChanged();
            updateDictionaries();
        }
    };

    static void updateDictionaries() {
        // Reactors called from here may publish further collections, because inserting into a
        // std::map keeps its iterators valid.
        for (const auto& [name, collection] : instance().dictionaries)
            collection->update();
    }

    // Attaching twice is harmless.
    void attachToHost() {
        if (!xoapDocManager() || !xoedEditor())
            return;
        xoedEditor()->addReactor(&m_selectionWatcher);
        xoapDocManager()->addReactor(&m_documentWatcher);
        xoedRegisterOnIdleWinMsg(&updateDictionaries);
    }

    SelectionWatcher m_selectionWatcher;
    DocumentWatcher m_documentWatcher;
};

}  // namespace

// `name` must not be null. A dictionary without a living tracker counts as unknown, although its
// collection still exists.
XoDiObservableCollection* XoDiManager::getKnownCollection(const wchar_t* name) {
    KnownCollections& known = KnownCollections::instance();
    if (name == std::wstring_view(kSelectedItems))
        return &known.selected;
    const auto found = known.dictionaries.find(name);
    return found != known.dictionaries.end() && found->second->currencyTracker() ? found->second.get() : nullptr;
}

XoDiCollection* XoDiManager::getKnownCollection(const wchar_t* name, XoDiCurrencyTracker* tracker) {
    // What is already published comes first: a second tracker for the same name is ignored while
    // the first one lives, and so is one for the selected items. With a null tracker this is a
    // mere lookup.
    if (XoDiCollection* existing = getKnownCollection(name); existing || !tracker)
        return existing;
    std::unique_ptr<DictionaryItems>& collection = KnownCollections::instance().dictionaries[name];
    if (!collection)
        collection = std::make_unique<DictionaryItems>(name);
    collection->setTracker(tracker);
    return collection.get();
}
