// Maps the ids of copied objects to those of their copies.
#pragma once

#include <unordered_map>
#include <vector>

#include "host/db/ObjectId.h"

class XoDbDatabase;

struct XoDbIdPair {
    XoDbObjectId key, value;
    bool isCloned = true;    // false: mapped to an object that the target already had
    bool isPrimary = false;  // the caller asked for this object; others were copied along
    bool isOwnerTranslated = true;
};

class XoDbIdMapping {
public:
    enum Context : int {
        kCopy = 0,
        kXrefBind = 3,
        kInsert = 6,
        kXrefInsert = 9,
        kInsertCopy = 10,  // the source is preserved
        kWblock = 20,
        kBetweenDrawings = 21,
        kReferenceEdit = 22,
    };

    int context() const { return m_context; }
    XoDbDatabase* originDatabase() const { return m_origin; }
    XoDbDatabase* destinationDatabase() const { return m_destination; }
    // The block reference that is being exploded into the copies; null if they were made in another way.
    XoDbObjectId explodedReference() const { return m_explodedReference; }
    void setContext(int context) { m_context = context; }
    void setExplodedReference(XoDbObjectId reference) { m_explodedReference = reference; }
    void setDatabases(XoDbDatabase* origin, XoDbDatabase* destination) {
        m_origin = origin, m_destination = destination;
    }

    const XoDbIdPair* find(XoDbObjectId key) const;
    XoDbObjectId valueOf(XoDbObjectId key) const;  // null if there is none
    bool contains(XoDbObjectId key) const { return find(key) != nullptr; }
    void assign(const XoDbIdPair& pair);  // replaces a pair with the same key
    void remove(XoDbObjectId key);
    void clear();
    int length() const { return static_cast<int>(m_places.size()); }

    // Iterate over the pairs in order of insertion.
    auto begin() const { return m_pairs.begin(); }
    auto end() const { return m_pairs.end(); }

private:
    std::vector<XoDbIdPair> m_pairs;
    std::unordered_map<XoDbObjectId, size_t> m_places;
    XoDbDatabase *m_origin = nullptr, *m_destination = nullptr;
    int m_context = kCopy;
    XoDbObjectId m_explodedReference;
};
