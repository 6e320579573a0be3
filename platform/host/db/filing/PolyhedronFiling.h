// Writes and reads the bodies of facet entities.
#pragma once

#include "host/db/filing/DwgFiler.h"
#include "host/ge/Polyhedron.h"

Volo::ErrorStatus xodbWritePolyhedron(XoDbDwgFiler& filer, const XoGePolyhedron& body);
// Returns DamagedDrawing and leaves `read` unchanged if the data is not a valid polyhedron.
Volo::ErrorStatus xodbReadPolyhedron(XoDbDwgFiler& filer, XoGePolyhedron& read);
