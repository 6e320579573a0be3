// Lists of values that applications attach to objects, one list for each registered application. The application and
// the layers in a list are stored as ids of their records, so renaming them doesn't break the data.
#pragma once

#include <vector>

#include "host/db/filing/DwgFiler.h"
#include "host/rx/ResultBuffer.h"

class XoDbExtendedData {
public:
    bool isEmpty() const { return m_lists.empty(); }
    // See XoDbObject::extendedData and setExtendedData.
    resbuf* chain(const wchar_t* application) const;
    Volo::ErrorStatus set(XoDbDatabase* database, const resbuf* chain);

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    struct List {
        XoDbObjectId application;
        XoResbufPtr items;         // items with a layer name (1003) have an empty text
        XoDbObjectIdArray layers;  // the layers of those items, in order
    };
    std::vector<List> m_lists;
};

// Registers an application name in a drawing, by default the working one. Returns Ok if it is already registered.
Volo::ErrorStatus xodbRegApp(const wchar_t* name, XoDbDatabase* database = nullptr);
