// The list behind a file's styles and a source's files. It is loaded on first use and brought up to date by `flush`.
#pragma once

#include <map>
#include <utility>

#include "styles/browser/StyleBase.h"

template <class Item, class Key>
class ZelDiImpStyleArrayBase : public ZelDiImpStyleBase {
public:
    enum Flag : uint32_t {
        kChanged = 1,  // the next flush merges the current keys into the list
        kReload = 2,   // the next flush loads the whole list again
    };

    using ZelDiImpStyleBase::ZelDiImpStyleBase;

    virtual void flush() {
        const bool mustReload = takeFlag(kReload), hasChanged = takeFlag(kChanged);
        if (m_isLoaded && mustReload) {
            dropItems();
            items();
        } else if (m_isLoaded && hasChanged) {
            merge();
        }
    }

    // Deletes the items; the next use loads them again.
    void dropItems() {
        m_isLoaded = false;
        setItems({});
    }

protected:
    // Items are shared only so that a walk can keep them alive while a listener causes the list to be dropped.
    using Owned = std::vector<std::shared_ptr<Item>>;

    const XoArray<Item*>& items() {
        if (!std::exchange(m_isLoaded, true))
            loadAll();
        return m_items;
    }
    const Owned& loadedItems() const { return m_owned; }
    void appendItem(std::shared_ptr<Item> item) {
        m_items.append(item.get());
        m_owned.push_back(std::move(item));
    }

    virtual void loadAll() = 0;  // calls appendItem
    virtual std::unique_ptr<Item> createItem(const Key& key) = 0;
    virtual Key keyOf(const Item& item) const = 0;
    virtual std::vector<Key> allKeys() const = 0;
    virtual void notifyItemsChanged(const XoArray<Item*>& added, const XoArray<Item*>& removed) = 0;

private:
    void setItems(const Owned& items) {
        m_items.clear();
        m_owned.clear();
        for (const auto& item : items)
            appendItem(item);
    }

    // Kept items come first and added ones after them, both in the order of the new keys.
    void merge() {
        const std::vector<Key> keys = allKeys();
        takeFlag(kChanged);  // reading the keys has set it again
        std::map<Key, std::shared_ptr<Item>> unmatched;
        for (const auto& item : m_owned)
            unmatched[keyOf(*item)] = item;

        Owned kept, made;
        XoArray<Item*> added, removed;
        for (const Key& key : keys) {
            if (const auto match = unmatched.find(key); match != unmatched.end())
                kept.push_back(unmatched.extract(match).mapped());
            else
                added.append(made.emplace_back(createItem(key)).get());
        }
        for (const auto& [key, item] : unmatched)
            removed.append(item.get());
        if (added.isEmpty() && removed.isEmpty())
            return;

        notifyItemsChanged(added, removed);
        kept.insert(kept.end(), made.begin(), made.end());
        if (m_isLoaded)
            setItems(kept);
    }

    XoArray<Item*> m_items;
    Owned m_owned;
    bool m_isLoaded = false;
};
