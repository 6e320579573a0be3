// Classifications sort objects and styles into trees of named kinds, such as "Wall > Exterior > Curtain".
#pragma once

#include "base/data/ClassificationArray.h"
#include "base/data/Dictionaries.h"

// One node of a tree. It is owned by its definition.
class ZelDbClassification : public ZelDbObject {
    XO_CLASS(ZelDbClassification)

public:
    ZelDbClassification() = default;
    ZelDbClassification(const ZelRmCString& name, XoDbObjectId parent) : m_name(name), m_parent(parent) {}

    const ZelRmCString& name() const { return m_name; }
    XoDbObjectId parent() const { return m_parent; }  // null at the top of the tree
    XoDbObjectId definitionId() const { return ownerId(); }
    ZelRmCString definitionName() const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelRmCString m_name;
    XoDbObjectId m_parent;
};

class ZelDbClassificationDef : public ZelDbStyle {
    XO_CLASS(ZelDbClassificationDef)

public:
    bool isFoundByName() const override { return true; }
    static constexpr const wchar_t* kDictionary = L"ZEL_CLASSIFICATION_DEFS";

    // The definition must be in a drawing. Returns DuplicateKey for a name in use, and InvalidInput for an empty name
    // or a parent that is neither null nor a node of this tree.
    Volo::ErrorStatus addClassification(const ZelRmCString& name, XoDbObjectId parent, XoDbObjectId& id);
    XoDbObjectId find(const ZelRmCString& name) const;  // null if the tree has no such node
    const XoDbObjectIdArray& nodes() const { return m_nodes; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_nodes;
};

class ZelDbClassificationDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbClassificationDefDictionary)

public:
    explicit ZelDbClassificationDefDictionary(XoDbDatabase* db = nullptr);
};
