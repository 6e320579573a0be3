// Classifications sort objects and styles into trees of named kinds, such as "Wall > Exterior > Curtain".
#pragma once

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

// The classifications of an object or a style, or those that a property set definition asks for.
class ZelClassificationArray : public XoDbObjectIdArray {
public:
    ZelClassificationArray() = default;
    explicit ZelClassificationArray(const XoDbObjectIdArray& ids) : XoDbObjectIdArray(ids) {}

    // The order does not matter, and a missing list equals an empty one.
    static bool differs(const ZelClassificationArray* first, const ZelClassificationArray* second);
    // Returns the classifications of the same names in another drawing. Those that it lacks are left out.
    ZelClassificationArray counterpartsIn(XoDbDatabase* drawing) const;

    // Owners keep a list behind a shared pointer that is null while the list is empty.
    using Shared = std::shared_ptr<const ZelClassificationArray>;
    static Shared share(const XoDbObjectIdArray& ids);
    static Volo::ErrorStatus fileOut(XoDbDwgFiler& filer, const Shared& list);
    static Volo::ErrorStatus fileIn(XoDbDwgFiler& filer, Shared& list);
};
