// How facet bodies are stored in drawings.
#pragma once

#include "host/db/filing/DwgFiler.h"
#include "host/ge/Polyhedron.h"

Volo::ErrorStatus xodbWritePolyhedron(XoDbDwgFiler& filer, const XoGePolyhedron& body);
// Returns DamagedDrawing, and leaves `read` unchanged, for data that is no sound polyhedron.
Volo::ErrorStatus xodbReadPolyhedron(XoDbDwgFiler& filer, XoGePolyhedron& read);
