// Drawings shown inside another one. A reference is a block record with the path as attached and a drawing of its own;
// each file is loaded once for a root drawing. Nested attachments are loaded with it, its overlays are not. Without a
// drawing these act on the working one.
#pragma once

#include "host/db/Database.h"
#include "host/db/xref/XrefGraph.h"

// Makes the block record, if need be, and a reference to it at the origin of the current space, scaled by the factor
// between the units of both drawings. An empty block name means that of the file.
Volo::ErrorStatus xoedXrefAttach(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                                 XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefOverlay(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                                  XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefResolve(XoDbDatabase* database, bool incremental = false);  // loads what is not loaded
Volo::ErrorStatus xoedXrefReload(const XoArray<std::wstring>& blocks, bool quiet = false,
                                 XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefUnload(const wchar_t* block, bool quiet = false, XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefDetach(const wchar_t* block, bool quiet = false, XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefSetPath(const wchar_t* block, const wchar_t* path, bool quiet = false,
                                  XoDbDatabase* database = nullptr);
// Makes the contents the drawing's own; references to the block live on. With `insert` symbols merge by name, else they
// become "Ref_Name".
Volo::ErrorStatus xoedXrefBind(const wchar_t* block, bool insert, bool quiet = false, XoDbDatabase* database = nullptr);

Volo::ErrorStatus xoedGetCurDwgXrefGraph(XoDbXrefGraph& graph, bool includeGhosts = true);
Volo::ErrorStatus xoedGetCurDwgXrefGraph(XoDbDatabase* database, XoDbXrefGraph& graph, bool includeGhosts = true);

// The file that a reference's drawing was loaded from; NotApplicable for other drawings.
Volo::ErrorStatus xodbOriginalXrefFullPathFor(XoDbDatabase* database, std::wstring& path);

// The records of a drawing that stand for other drawings, live ones in order.
XoDbObjectIdArray xodbReferenceBlocks(const XoDbDatabase& database);

// Looks for files that are neither where they are named nor beside the drawing; answers an empty text for none.
using XoDbFileFinder = std::wstring (*)(const wchar_t* name);
void xodbSetFileFinder(XoDbFileFinder finder);
