/*
 * Stores trees of classifications. A definition owns a flat list of nodes, and each node has a
 * name and the id of its parent, so the tree exists only through these ids. Nodes are added by
 * addClassification, which checks the name and the parent against the list first. Both classes
 * file their own data behind that of their base, and read it in the order in which it was written.
 */
#include "base/properties/Classifications.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbClassification, ZelDbObject, xorxMake<ZelDbClassification>, L"ZEL_CLASSIFICATION")
ZEL_DB_CLASS_BODY(ZelDbClassificationDef, ZelDbStyle, xorxMake<ZelDbClassificationDef>, L"ZEL_CLASSIFICATION_DEF")
ZEL_CLASS_BODY(ZelDbClassificationDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbClassificationDefDictionary>)

static constexpr int16_t kClassificationVersion = 1;

ZelRmCString ZelDbClassification::definitionName() const {
    const XoDbOpened<ZelDbClassificationDef> definition(definitionId());
    return definition ? definition->objectName() : ZelRmCString();
}

ErrorStatus ZelDbClassification::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    // The definition files the same version constant, so raising it concerns both classes.
    ZelClassVersion::write(filer, kClassificationVersion);
    filer->writeString(m_name);
    // A soft pointer, because the definition owns the node and the parent does not.
    return filer->writeSoftPointerId(m_parent);
}

ErrorStatus ZelDbClassification::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kClassificationVersion);
        status != ErrorStatus::Ok)
        return status;
    filer->readString(m_name);
    return filer->readSoftPointerId(m_parent);
}

// --- The definition ---

ZelDbClassificationDefDictionary::ZelDbClassificationDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbClassificationDef::kDictionary, ZelDbClassificationDef::desc(), db) {}

ErrorStatus ZelDbClassificationDef::addClassification(const ZelRmCString& name, XoDbObjectId parent, XoDbObjectId& id) {
    if (!database())
        return ErrorStatus::NoDatabase;
    // Since a parent must already be in the list, it stands there before its children.
    if (name.isEmpty() || !(parent.isNull() || m_nodes.contains(parent)))
        return ErrorStatus::InvalidInput;
    // Names are unique in the whole tree and not just under one parent, and case does not count:
    // Wall rules out wall.
    if (!find(name).isNull())
        return ErrorStatus::DuplicateKey;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    auto node = std::make_unique<ZelDbClassification>(name, parent);
    if (const ErrorStatus status = database()->addObject(node.get(), this->id(), id); status != ErrorStatus::Ok)
        return status;
    m_nodes.append(id);
    // The drawing owns the node once addObject has succeeded. Until then, the pointer deletes it
    // on an early return.
    return node.release()->close();
}

XoDbObjectId ZelDbClassificationDef::find(const ZelRmCString& name) const {
    for (const XoDbObjectId id : m_nodes)
        if (const XoDbOpened<ZelDbClassification> node(id); node && node->name().equalsNoCase(name))
            return id;
    return {};
}

ErrorStatus ZelDbClassificationDef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, kClassificationVersion);
    return filer->writeIds(XoDbReferenceKind::HardOwner, m_nodes);
}

ErrorStatus ZelDbClassificationDef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kClassificationVersion);
        status != ErrorStatus::Ok)
        return status;
    return filer->readIds(XoDbReferenceKind::HardOwner, m_nodes);
}
