// Writes and reads arcs, for objects that store them as geometry.
#pragma once

#include "host/db/filing/DwgFiler.h"
#include "host/ge/Curves3d.h"

Volo::ErrorStatus xodbWriteArc(XoDbDwgFiler& filer, const XoGeCircArc3d& arc);
// Returns DamagedDrawing and leaves `arc` unchanged if the data describes no arc.
Volo::ErrorStatus xodbReadArc(XoDbDwgFiler& filer, XoGeCircArc3d& arc);
