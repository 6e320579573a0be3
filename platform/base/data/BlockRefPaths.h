// An object inside a block can have data that belongs only to one occurrence of it, seen through certain block
// references. A drawing lists these occurrences, here called places, in a container in its root dictionary.
#pragma once

#include <unordered_map>

#include "base/data/DbObject.h"
#include "base/data/StoredPath.h"

// One place: the path through block references to an object, and the object that holds the data for it. An entry never
// changes. It is ignored while its holder, or the reference that owns the holder, is erased.
class ZelDbBlockRefPath : public ZelDbObject {
    XO_CLASS(ZelDbBlockRefPath)

public:
    ZelDbBlockRefPath() = default;
    ZelDbBlockRefPath(ZelStoredPath place, XoDbObjectId holder) : m_place(std::move(place)), m_holder(holder) {}

    const ZelStoredPath& place() const { return m_place; }
    XoDbObjectId holder() const { return m_holder; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelStoredPath m_place;
    XoDbObjectId m_holder;
};

// An entry belongs to the container while the container is its owner and it is not erased. Because of this rule, undo
// needs no copy of the list, and adding or removing an entry takes constant time.
class ZelDbBlockRefPathContainer : public ZelDbObject {
    XO_CLASS(ZelDbBlockRefPathContainer)

public:
    // Keys in the root dictionary. While a block reference is edited, the container is stored under the second one.
    static constexpr const wchar_t* kKey = L"ZelDbBlockRefPathContainer";
    static constexpr const wchar_t* kSetAsideKey = L"ZelDbBlockRefPathContainer_REFEDIT";

    XoDbObjectIdArray entries() const;
    XoDbObjectId find(const ZelStoredPath& place) const;  // returns the entry, or null
    // Adds a new entry, or moves one from another container. The entry stays open for write.
    Volo::ErrorStatus add(ZelDbBlockRefPath* entry);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool holds(const ZelDbBlockRefPath& entry) const;

    XoDbObjectIdArray m_entries;  // all that were ever added
    // The first `m_indexed` entries, by the hash of their place. `find` adds the rest.
    mutable std::unordered_multimap<size_t, XoDbObjectId> m_byPlace;
    mutable size_t m_indexed = 0;
};
