// The ".dwg" form: see DrawingFile.cpp for the bytes.
#pragma once

#include <memory>
#include <string>

#include "host/db/Database.h"

// Everything reachable by ownership from the root of the drawing, as the bytes of a file. NameNotAllowedInVersion.
Volo::ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, std::string& bytes);
// Into an empty drawing. Objects are made at their first use, from `bytes`, which the drawing then holds.
Volo::ErrorStatus xodbReadDrawing(XoDbDatabase& database, std::shared_ptr<const std::string> bytes,
                                  int* droppedObjects = nullptr);
bool xodbIsDrawing(std::string_view start);  // by its first bytes
