// Helpers for filing the section objects.
#pragma once

#include "host/db/filing/DwgFiler.h"
#include "host/gi/DrawContext.h"

namespace Zel {

Volo::ErrorStatus writeTraits(XoDbDwgFiler& filer, const XoGiTraits& traits);
Volo::ErrorStatus readTraits(XoDbDwgFiler& filer, XoGiTraits& traits);

// Writes the number of values and then calls `write` for each.
template <class Values, class Write>
Volo::ErrorStatus writeList(XoDbDwgFiler& filer, const Values& values, Write write) {
    // The count comes first because readList needs it to know how many values follow.
    filer.writeCount(values.size());
    for (const auto& value : values)
        write(value);
    return filer.status();
}

// Replaces the contents of `values`; a count of 0 leaves it empty.
template <class Values, class Read>
Volo::ErrorStatus readList(XoDbDwgFiler& filer, Values& values, Read read) {
    size_t count = 0;
    filer.readCount(count);
    values.clear();
    // The status is checked before each value, so a count larger than the data ends at the first
    // error the filer reports. The value being read at that moment stays in the list.
    for (size_t i = 0; i < count && filer.status() == Volo::ErrorStatus::Ok; ++i)
        read(values.emplace_back());
    return filer.status();
}

Volo::ErrorStatus writePoints(XoDbDwgFiler& filer, const std::vector<XoGePoint3d>& points);
Volo::ErrorStatus readPoints(XoDbDwgFiler& filer, std::vector<XoGePoint3d>& points);

}  // namespace Zel
