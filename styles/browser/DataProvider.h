// Lists the styles of a library file without reading the drawing. The module that manages style libraries implements
// it and hands it out through IZelDiStyleLibraryManager.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

struct ZelDictionaryDataItem {
    ZelRmCString name, description;
    bool operator==(const ZelDictionaryDataItem&) const = default;
};

class ZelDictionaryDataProvider {
public:
    virtual Volo::ErrorStatus getItems(XoArray<ZelDictionaryDataItem>& items) = 0;
    virtual void setItems(const XoArray<ZelDictionaryDataItem>& items) = 0;  // what was read from the drawing itself

protected:
    ~ZelDictionaryDataProvider() = default;
};
