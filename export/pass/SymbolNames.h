// Short names, as the oldest file version needs them.
#pragma once

#include "export/ExportOptions.h"

namespace ZelExport {

// Cuts each name to the length. One that then equals an earlier one, without regard to case, ends in "~1", "~2"...
// Names that were equal before stay equal.
std::vector<std::wstring> fitSharedNames(const std::vector<std::wstring>& names, int length);

// Removes the blanks from the names of all table records and fits them. The names of an external reference's symbols
// ("Ref|Name") are left alone.
Volo::ErrorStatus shortenSymbolNames(XoDbDatabase& database, const Options& options);

}  // namespace ZelExport
