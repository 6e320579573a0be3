// How documents create, read and save drawings without depending on the database.
#pragma once

#include <vector>

#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

class XoDatabaseFactory {
public:
    virtual ~XoDatabaseFactory();
    virtual XoDbDatabase* newDatabase(bool withContents, bool metric) = 0;  // for a document; the caller owns it
    // By the kind of the file: a drawing or an exchange file.
    virtual Volo::ErrorStatus read(XoDbDatabase* database, const wchar_t* file, bool readOnly) = 0;
    virtual Volo::ErrorStatus save(XoDbDatabase* database, const wchar_t* file) = 0;
    virtual std::vector<XoDbDatabase*> living() = 0;  // in order of making
};

XoDatabaseFactory* xorxDatabaseFactory();  // null until one is set
void xorxSetDatabaseFactory(XoDatabaseFactory* factory);
