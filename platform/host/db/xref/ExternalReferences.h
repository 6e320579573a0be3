// External references show other drawings inside a drawing. Each one is a block record with the path of a file, which
// is loaded as a separate XoDbDatabase. References attached to that file are loaded too, but its overlays are not.
// Without a drawing, these functions use the working one. They never print messages, whether `quiet` or not.
#pragma once

#include <optional>

#include "host/db/Database.h"
#include "host/db/xref/XrefGraph.h"

class XoDbBlockTableRecord;

// Creates the block record, if there is none, and a reference to it at the origin of the current space. The reference
// is scaled by the factor between the units of the two drawings. An empty block name means that of xoedXrefNameFor.
Volo::ErrorStatus xoedXrefAttach(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                                 XoDbDatabase* database = nullptr);
Volo::ErrorStatus xoedXrefOverlay(const wchar_t* path, const wchar_t* block, XoDbObjectId& reference,
                                  XoDbDatabase* database = nullptr);
// Returns the name of the block record that shows the file, or a free name for a new record. That is the name of the
// file, with a number if the drawing has another block of that name.
std::wstring xoedXrefNameFor(const std::wstring& path, const XoDbDatabase& database);
// Returns why attaching the file under that block name would fail, as far as that is known without reading it.
Volo::ErrorStatus xoedXrefCanAttach(const std::wstring& path, const std::wstring& block, const XoDbDatabase& database);
// Loads the references that are not loaded yet, except those that the user unloaded. Loaded ones are never read again,
// so this is always incremental.
Volo::ErrorStatus xoedXrefResolve(XoDbDatabase* database, bool incremental = false);
// Reads the file again, also that of a nested reference. The other operations return NotApplicable for these, since
// their records belong to another file.
Volo::ErrorStatus xoedXrefReload(const XoArray<std::wstring>& blocks, bool quiet = false,
                                 XoDbDatabase* database = nullptr);
Volo::ErrorStatus xodbReloadReference(XoDbObjectId block);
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

// Returns the name by which xoedXrefReload finds a loaded reference, also a nested one. It is part of the names of its
// layers, and differs from that of the block record if the drawing shows several files of that name.
std::wstring xodbLoadedReferenceName(const XoDbDatabase& reference);

// Returns whether the drawing shows the file as an external reference, directly or through another one. Replacing such
// a file loses what the reference shows.
bool xodbIsShownReference(const XoDbDatabase& drawing, std::wstring_view path);

// Returns the block records of all external references of the drawing.
XoDbObjectIdArray xodbReferenceBlocks(const XoDbDatabase& database);
// Returns the block records that show a loaded reference. They can be in several drawings.
XoDbObjectIdArray xodbBlocksShowing(const XoDbDatabase& reference);

// Returns the name that a block gets if it is made from this drawing file. Characters that names can't have are
// replaced.
std::wstring xodbReferenceNameFor(const std::wstring& path);

using XoDbReferencePaths = std::vector<std::pair<XoDbObjectId, std::wstring>>;  // by block record
// Returns the path that leads from the folder of the drawing to the file, so that a copy of both shows the copied file.
// Returns `path` if that is a full one.
std::wstring xodbReferencePath(std::wstring_view drawing, const std::wstring& path, const std::wstring& file);
// Returns the path by which the drawing `to` finds the file to which `path` leads from the drawing `from`.
std::wstring xodbMovedReferencePath(const std::wstring& path, std::wstring_view from, std::wstring_view to);
// Call this before the drawing `from` is written to the file `to`, or after references were copied from one to the
// other. Changes relative paths that would not lead to the same file from there. Returns the former paths of these
// records.
XoDbReferencePaths xodbKeepReferencesFound(const XoDbObjectIdArray& blocks, std::wstring_view from,
                                           std::wstring_view to);
// Call this after objects were copied between two drawings. The copied references lead to the same files as the
// originals, and are loaded.
void xodbAdoptReferences(const XoDbIdMapping& mapping);
// Detaches those of the external references that no block reference shows. Ignores other blocks.
void xodbDetachUnused(XoDbDatabase& drawing, const XoDbObjectIdArray& blocks);

// Keeps the references found while a drawing is saved to a file. Unless `keep` is called, the destructor restores the
// paths. Undo doesn't record this: U after saving must not bring back a path that no longer leads to the reference.
class XoDbReferencePathsForSave {
public:
    XoDbReferencePathsForSave(XoDbDatabase& drawing, std::wstring_view file);
    ~XoDbReferencePathsForSave();
    XoDbReferencePathsForSave(const XoDbReferencePathsForSave&) = delete;
    XoDbReferencePathsForSave& operator=(const XoDbReferencePathsForSave&) = delete;
    void keep() { m_former.clear(); }

private:
    XoDbDatabase& m_drawing;
    XoDbReferencePaths m_former;
    bool m_wasModified;
};

// Returns a check sum of the objects in the file of a loaded reference, and in those below it, as they were last read
// or saved. Only counts the classes that `counts` accepts. Copies of the files have the same sum. Returns nothing if
// one of them could not be loaded.
std::optional<uint64_t> xodbReferenceContentsSum(const XoDbDatabase& reference, bool (*counts)(const XoRxClass&));

// Returns the factor by which everything in the file of a reference must be scaled because its unit has changed since
// the reference was attached. It is part of the block transform of all references, so their own scale stays valid.
double xodbReferenceUnitFactor(const XoDbBlockTableRecord& block);

// A reference, possibly a nested one, that is not shown completely.
struct XoDbReferenceProblem {
    std::wstring name, path;
    Volo::ErrorStatus failure;  // why the file could not be loaded
    int damagedObjects = 0;     // if it was loaded
    bool operator==(const XoDbReferenceProblem&) const = default;
};
std::vector<XoDbReferenceProblem> xodbReferenceProblems(const XoDbDatabase& drawing);

// Finds files that are neither at the given path nor in the folder of the drawing. Returns an empty text if there is
// none.
using XoDbFileFinder = std::wstring (*)(const wchar_t* name);
void xodbSetFileFinder(XoDbFileFinder finder);  // null: the host's own again
