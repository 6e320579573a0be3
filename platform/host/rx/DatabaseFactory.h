// Lets documents create, read and save drawings without depending on `host/db`.
#pragma once

#include <vector>

#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

class XoDatabaseFactory {
public:
    virtual ~XoDatabaseFactory();
    virtual XoDbDatabase* newDatabase(bool withContents, bool metric) = 0;  // the caller owns it
    // Reads a drawing or an exchange file, whichever `file` is.
    virtual Volo::ErrorStatus read(XoDbDatabase* database, const wchar_t* file) = 0;
    virtual Volo::ErrorStatus save(XoDbDatabase* database, const wchar_t* file) = 0;
    virtual std::vector<XoDbDatabase*> living() = 0;  // all databases that exist, oldest first
};

XoDatabaseFactory* xorxDatabaseFactory();  // null until one is set
void xorxSetDatabaseFactory(XoDatabaseFactory* factory);
