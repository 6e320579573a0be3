// Two classes that don't belong to the host: an object with an id of each kind, and an entity.
#pragma once

#include <gtest/gtest.h>

#include "host/db/ChangeJournal.h"
#include "host/db/ExtendedData.h"
#include "host/db/Opened.h"
#include "host/db/Reactors.h"
#include "host/db/TransactionManager.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

class SampleObject : public XoDbObject {
    XO_CLASS(SampleObject)

public:
    XoDbObjectId hardOwned, softOwned, hardPointer, softPointer;
    int number = 0;
    ErrorStatus setNumber(int value) { return assign(number, value); }

protected:
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    ErrorStatus fileIn(XoDbDwgFiler* filer) override;
};

class SampleEntity : public XoDbEntity {
    XO_CLASS(SampleEntity)

public:
    double size = 0;
    ErrorStatus setSize(double value) { return assign(size, value); }

protected:
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    ErrorStatus fileIn(XoDbDwgFiler* filer) override;
};

void registerSamples();

// These add a new object to the drawing and close it.
template <class T>
XoDbObjectId addEntry(XoDbDatabase& drawing, const wchar_t* key, T* object) {
    XoDbObjectId id;
    const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId(), OpenMode::ForWrite);
    EXPECT_EQ(root->add(key, object, id), ErrorStatus::Ok);
    object->close();
    return id;
}
XoDbObjectId addEntity(XoDbDatabase& drawing, XoDbEntity* entity, XoDbObjectId block = {});
XoDbObjectId addBlock(XoDbDatabase& drawing, const wchar_t* name);
