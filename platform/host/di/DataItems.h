// Named collections of objects that the host publishes to palettes. An item shows the runtime members of its object
// (host/rx/Properties.h).
#pragma once

#include <memory>
#include <unordered_map>

#include "host/rx/Properties.h"
#include "host/rx/ReactorList.h"

class XoDiMemberIterator {
public:
    explicit XoDiMemberIterator(std::vector<XoRxProperty*> members) : m_members(std::move(members)) {}
    bool done() const { return m_index >= m_members.size(); }
    void next() { ++m_index; }
    XoRxProperty* current() const { return m_members[m_index]; }

private:
    std::vector<XoRxProperty*> m_members;
    size_t m_index = 0;
};

// An item stays valid for as long as its object is in the collection.
class XoDiDynamicObject {
public:
    explicit XoDiDynamicObject(XoDbObjectId id) : m_id(id) {}

    XoDbObjectId objectId() const { return m_id; }
    std::unique_ptr<XoDiMemberIterator> newMemberIterator() const;  // empty if the object cannot be opened
    Volo::ErrorStatus getValue(const XoRxProperty& member, XoValue& value) const;

private:
    XoDbObjectId m_id;
};

class XoDiCurrencyTrackerReactor : public XoListedReactor {
public:
    virtual void currentChanged() = 0;
};

// Decides which item of a collection is the current one. The host calls `refresh` while it is idle.
class XoDiCurrencyTracker : public XoListedReactor {
public:
    ~XoDiCurrencyTracker() override;
    virtual XoDiDynamicObject* current() = 0;  // null if there is none
    virtual void setCurrent(XoDiDynamicObject* item) = 0;
    virtual void refresh() = 0;
    virtual void addReactor(XoDiCurrencyTrackerReactor* reactor) = 0;
    virtual void removeReactor(XoDiCurrencyTrackerReactor* reactor) = 0;
};

class XoDiCollectionReactor : public XoListedReactor {
public:
    ~XoDiCollectionReactor() override;
    virtual void itemsAdded() {}
    virtual void itemsRemoved() {}
    virtual void collectionChanged() {}  // follows the first two, and is also sent after a rebuild
    virtual void itemModified() {}
    virtual void updateEnded(bool /*wasRebuilt*/) {}
};

class XoDiCollection : public XoRxObject {
    XO_CLASS(XoDiCollection)

public:
    virtual XoArray<XoDiDynamicObject*> getItems() = 0;
    virtual XoDiCurrencyTracker* currencyTracker() { return nullptr; }
};

class XoDiObservableCollection : public XoDiCollection {
    XO_CLASS(XoDiObservableCollection)

public:
    void addReactor(XoDiCollectionReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoDiCollectionReactor* reactor) { m_reactors.remove(reactor); }
    bool isActive() const;  // false while no drawing is open

    XoArray<XoDiDynamicObject*> getItems() override;

protected:
    virtual XoDbObjectIdArray objectIds() const = 0;

    XoReactorList<XoDiCollectionReactor> m_reactors;

private:
    std::unordered_map<XoDbObjectId, std::unique_ptr<XoDiDynamicObject>> m_items;
};

class XoDiManager {
public:
    static constexpr const wchar_t* kSelectedItems = L"XODI_DATAITEM_SELECTED_ITEMS";  // the pickfirst set

    // Returns null for an unknown name.
    static XoDiObservableCollection* getKnownCollection(const wchar_t* name);
    // Publishes a collection of the records in the working drawing's dictionary `name`. It is known for as
    // long as the tracker lives. Its reactors are notified when another document is activated, and of changes to the
    // dictionary when the host is next idle.
    static XoDiCollection* getKnownCollection(const wchar_t* name, XoDiCurrencyTracker* tracker);
};
