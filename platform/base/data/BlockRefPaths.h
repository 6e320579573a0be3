// Objects that carry data only where they are seen through certain block references. A drawing notes these places in
// one container of its root dictionary.
#pragma once

#include <unordered_map>

#include "base/data/DbObject.h"

// The way through block references of a drawing to an object, and the holder of what the object has there.
class ZelDbBlockRefPath : public ZelDbObject {
    XO_CLASS(ZelDbBlockRefPath)

public:
    ZelDbBlockRefPath() = default;
    ZelDbBlockRefPath(const XoDbObjectIdArray& references, XoDbObjectId object, XoDbObjectId holder)
        : m_references(references), m_object(object), m_holder(holder) {}

    const XoDbObjectIdArray& references() const { return m_references; }  // outermost first
    XoDbObjectId object() const { return m_object; }
    XoDbObjectId holder() const { return m_holder; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_references;
    XoDbObjectId m_object, m_holder;
};

class ZelDbBlockRefPathContainer : public ZelDbObject {
    XO_CLASS(ZelDbBlockRefPathContainer)

public:
    static constexpr const wchar_t* kKey = L"ZelDbBlockRefPathContainer";  // in the root dictionary

    XoDbObjectIdArray entries() const;
    // The entry for that place; null without one.
    XoDbObjectId find(const XoDbObjectIdArray& references, XoDbObjectId object) const;
    // Takes a new entry, or one that another container removed. The entry is left open for write.
    Volo::ErrorStatus add(ZelDbBlockRefPath* entry);
    Volo::ErrorStatus remove(XoDbObjectId entry);  // which lives on without an owner; KeyNotFound

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    struct Entry {
        XoDbObjectId object, path;
    };
    std::vector<Entry> m_entries;
    std::unordered_multimap<XoDbObjectId, XoDbObjectId> m_byObject;
};
