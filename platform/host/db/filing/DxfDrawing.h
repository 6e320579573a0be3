// The ".dxf" form: pairs of group code and value, each on a line of its own. DxfWriter.cpp says what is written.
#pragma once

#include <string>

#include "host/db/Database.h"

Volo::ErrorStatus xodbWriteDxf(XoDbDatabase& database, int precision, int version, std::string& text);
// Into a drawing with default contents. What it doesn't know is skipped and counted.
Volo::ErrorStatus xodbReadDxf(XoDbDatabase& database, std::string_view text, int* skippedObjects = nullptr);
