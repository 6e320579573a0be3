// Lists of values that applications hang on objects, one a registered application. They are held by the id of the
// application's record and layer names by that of the layer, so both follow renames.
#pragma once

#include <vector>

#include "host/db/filing/DwgFiler.h"
#include "host/rx/ResultBuffer.h"

class XoDbExtendedData {
public:
    bool isEmpty() const { return m_lists.empty(); }
    // As XoDbObject::extendedData and setExtendedData.
    resbuf* chain(const wchar_t* application) const;
    Volo::ErrorStatus set(XoDbDatabase* database, const resbuf* chain);

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    struct List {
        XoDbObjectId application;
        XoResbufPtr items;         // layer names empty
        XoDbObjectIdArray layers;  // in the order of the 1003 items
    };
    std::vector<List> m_lists;
};

// Registers an application name with a drawing, by default the working one; Ok also when it is there already.
Volo::ErrorStatus xodbRegApp(const wchar_t* name, XoDbDatabase* database = nullptr);
