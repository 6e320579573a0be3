// The ".dwg" form: see DrawingFile.cpp for the bytes.
#pragma once

#include <memory>
#include <string>

#include "host/db/Database.h"

// Everything reachable by ownership from the root of the drawing, as the bytes of a file. NameNotAllowedInVersion for
// long or blank-holding names in the oldest version.
Volo::ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, std::string& bytes);
// Into an empty drawing; a failure leaves it empty. Objects are made at their first use, from `bytes`, which the
// drawing holds until then.
Volo::ErrorStatus xodbReadDrawing(XoDbDatabase& database, std::shared_ptr<const std::string> bytes);
// Makes all objects not made yet and lets the bytes go. DamagedDrawing when some can't be made; with `dropped` these
// count as erased and are counted.
Volo::ErrorStatus xodbMakeStoredObjects(XoDbDatabase& database, int* dropped = nullptr);
