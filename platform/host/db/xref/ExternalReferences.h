// External references show other drawings inside a drawing. Each one is a block record with the path of a file, which
// is loaded as a separate XoDbDatabase. References attached to that file are loaded too, but its overlays are not.
// Without a drawing, these functions use the working one. They never print messages, whether `quiet` or not.
#pragma once

#include "host/db/Database.h"
#include "host/db/xref/XrefGraph.h"

// Creates the block record, if there is none, and a reference to it at the origin of the current space. The reference
// is scaled by the factor between the units of the two drawings. An empty block name means the name of the file.
Volo::ErrorStatus xoedXrefAttach(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                                 XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefOverlay(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                                  XoDbDatabase* database = nullptr);
// Loads the references that are not loaded yet, except those that the user unloaded. Loaded ones are never read again,
// so this is always incremental.
Volo::ErrorStatus xoedXrefResolve(XoDbDatabase* database, bool incremental = false);
Volo::ErrorStatus xoedXrefReload(const XoArray<std::wstring>& blocks, bool quiet = false,
                                 XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefUnload(const wchar_t* block, XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefDetach(const wchar_t* block, XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefSetPath(const wchar_t* block, const wchar_t* path, XoDbDatabase* database = nullptr);
// Copies the contents of the file into the block, which is an ordinary block afterwards. With `insert`, symbols keep
// their names and existing ones are used; otherwise they are renamed to "Ref_Name".
Volo::ErrorStatus xoedXrefBind(const wchar_t* block, bool insert, bool quiet = false, XoDbDatabase* database = nullptr);

Volo::ErrorStatus xoedGetCurDwgXrefGraph(XoDbXrefGraph& graph, bool includeGhosts = true);
Volo::ErrorStatus xoedGetCurDwgXrefGraph(XoDbDatabase* database, XoDbXrefGraph& graph, bool includeGhosts = true);

// Returns the file from which a reference was loaded, or NotApplicable for a drawing that is not a loaded reference.
Volo::ErrorStatus xodbOriginalXrefFullPathFor(XoDbDatabase* database, std::wstring& path);

// Returns whether the drawing shows the file as an external reference, directly or through another one. Replacing such
// a file loses what the reference shows.
bool xodbIsShownReference(XoDbDatabase& drawing, std::wstring_view path);

// Returns the block records of all external references of the drawing.
XoDbObjectIdArray xodbReferenceBlocks(const XoDbDatabase& database);

// Call this before a drawing in the folder `from` is written to the folder `to`, or inserted into a drawing there.
// Replaces relative paths of references by full ones if they would not lead to the same file from the new folder.
void xodbKeepReferencesFound(XoDbDatabase& drawing, std::wstring_view from, std::wstring_view to);

// Finds files that are neither at the given path nor in the folder of the drawing. Returns an empty text if there is
// none.
using XoDbFileFinder = std::wstring (*)(const wchar_t* name);
void xodbSetFileFinder(XoDbFileFinder finder);
