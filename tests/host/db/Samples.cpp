/*
 * Provides two sample classes for tests and helpers that put objects into a drawing. Each class
 * stores the data of its base class first and its own fields after it, so fileOut and fileIn must
 * handle the same fields in the same order. The helpers append a new object to an opened owner,
 * close it and return its id.
 */
#include "Samples.h"

XO_CLASS_BODY(SampleObject, XoDbObject, &xorxMake<SampleObject>)
XO_CLASS_BODY(SampleEntity, XoDbEntity, &xorxMake<SampleEntity>)

void registerSamples() {
    SampleObject::rxInit();
    SampleEntity::rxInit();
}

ErrorStatus SampleObject::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeInt32(number);
    filer->writeHardOwnerId(hardOwned);
    filer->writeSoftOwnerId(softOwned);
    filer->writeHardPointerId(hardPointer);
    return filer->writeSoftPointerId(softPointer);
}
ErrorStatus SampleObject::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readInt32(number);
    filer->readHardOwnerId(hardOwned);
    filer->readSoftOwnerId(softOwned);
    filer->readHardPointerId(hardPointer);
    return filer->readSoftPointerId(softPointer);
}

ErrorStatus SampleEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    return filer->writeDouble(size);
}
ErrorStatus SampleEntity::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    return filer->readDouble(size);
}

XoDbObjectId addEntity(XoDbDatabase& drawing, XoDbEntity* entity, XoDbObjectId block) {
    XoDbObjectId id;
    // A null block stands for model space.
    const XoDbOpened<XoDbBlockTableRecord> owner(block.isNull() ? drawing.modelSpaceId() : block, OpenMode::ForWrite);
    EXPECT_EQ(owner->append(entity, id), ErrorStatus::Ok);
    // The entity was handed over to the drawing; from here on it is reached through its id.
    entity->close();
    return id;
}

XoDbObjectId addBlock(XoDbDatabase& drawing, const wchar_t* name) {
    const XoDbOpened<XoDbSymbolTable> blocks(drawing.tableId(XoDbTable::Blocks), OpenMode::ForWrite);
    auto* block = new XoDbBlockTableRecord;
    // The name is set before adding, because the table finds its records by name.
    block->setName(name);
    XoDbObjectId id;
    EXPECT_EQ(blocks->add(block, id), ErrorStatus::Ok);
    block->close();
    return id;
}
