/*
 * Finds out what stands in the way of writing a drawing's file, and whether one drawing refers to
 * another. The obstacle checks run in a fixed order and the first hit is reported; opening the
 * file and searching the open drawings come last. The reference search goes from drawing to
 * drawing by recursion and shares one set of visited drawings.
 */
#include "util/files/DrawingFilesInUse.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/files/Path.h"
#include "util/files/FileName.h"

namespace {

using Zelu::FileObstacle;

bool isRefused(XoFileStatus status) {
    return status == XoFileStatus::Denied || status == XoFileStatus::Busy;
}

// Opening with full sharing tests plain access; a failure other than a refusal means Inaccessible.
// In the second attempt, such a failure counts as None.
FileObstacle findObstacleInFile(const ZelRmCString& path) {
    XoFile file;
    const XoFileStatus access = file.open(path, XoFileMode::Read, XoFileShare::Everything);
    if (access != XoFileStatus::Ok)
        return isRefused(access) ? FileObstacle::Busy : FileObstacle::Inaccessible;
    file.close();
    // This is refused if another program is writing the file.
    return isRefused(file.open(path, XoFileMode::Read, XoFileShare::Reading)) ? FileObstacle::Busy : FileObstacle::None;
}

FileObstacle findObstacle(XoDbDatabase* database) {
    XoApDocManager* const manager = xoapDocManager();
    const XoApDocument* const own = manager ? manager->ownDocument(database) : nullptr;
    const ZelRmCString path = own ? own->fileName() : database->getFilename();
    if (path.empty())  // never saved
        return FileObstacle::None;

    // The lock file is looked for even if the drawing itself doesn't exist: for
    // C:\plans\house.dwg, it is C:\plans\house.dwk.
    ZelFileName file(path);
    file.setExtension(L"dwk");
    if (file.exists())
        return FileObstacle::LockFile;
    file.setPath(path);
    if (!file.exists())
        return FileObstacle::None;
    if (XoFile::isReadOnly(file.fullPath()))
        return FileObstacle::ReadOnly;
    // Without a manager there are no open documents to search, and the file isn't test-opened
    // either.
    if (!manager || manager->document(database))
        return FileObstacle::None;
    const FileObstacle obstacle = findObstacleInFile(file.fullPath());
    if (obstacle != FileObstacle::None)
        return obstacle;
    for (const XoApDocument* document : manager->documents()) {
        if (Zelu::isReferencedByDrawing(path, database, document->database()))
            return FileObstacle::Referenced;
    }
    return FileObstacle::None;
}

// Returns the file from which a reference was loaded, or the attached path if it isn't loaded.
ZelRmCString fileOf(const XoDbXrefGraphNode& node) {
    std::wstring path;
    if (node.database() && xodbOriginalXrefFullPathFor(node.database(), path) == Volo::ErrorStatus::Ok)
        return path;
    const XoDbOpened<XoDbBlockTableRecord> block(node.btrId());
    return block ? block->pathName() : L"";
}

// References can be circular, so each drawing is searched only once.
bool isReferenced(const ZelRmCString& fileName, const XoDbDatabase* wanted, XoDbDatabase* drawing,
                  std::set<const XoDbDatabase*>& searched) {
    // The drawing is marked as searched before its graph is read. If A refers to B and B to A, the
    // search goes from A to B and stops on its return to A. A null drawing ends it too, so callers
    // needn't check.
    XoDbXrefGraph graph;
    if (!drawing || !searched.insert(drawing).second ||
        xoedGetCurDwgXrefGraph(drawing, graph, false) != Volo::ErrorStatus::Ok)
        return false;
    for (int i = 0; i < graph.numNodes(); ++i) {
        const XoDbXrefGraphNode& node = *graph.xrefNode(i);
        // A match by database needs no file, while the comparison below also finds a copy loaded
        // separately from the same file.
        if (wanted && node.database() == wanted)
            return true;
        if (!node.btrId().isNull() && Zelu::isSameDrawingFile(fileOf(node), fileName))
            return true;
        // Deeper references are followed through the graph of the drawing that holds them.
        if ((node.flags() & XoDbXrefGraphNode::kFirstLevel) &&
            isReferenced(fileName, wanted, node.database(), searched))
            return true;
    }
    return false;
}

}  // namespace

// A null database counts as free, and reason is then set to None as well.
bool Zelu::isDrawingFileLocked(XoDbDatabase* database, FileObstacle* reason) {
    const FileObstacle obstacle = database ? findObstacle(database) : FileObstacle::None;
    if (reason)
        *reason = obstacle;
    return obstacle != FileObstacle::None;
}

// Both paths go through the host's search: house.dwg matches C:\plans\house.dwg if the host finds
// it there. The files' facts are read only if the paths agree.
bool Zelu::isSameDrawingFile(const ZelRmCString& first, const ZelRmCString& second) {
    const ZelRmCString firstPath = ZelFileName(first).fullPath(), secondPath = ZelFileName(second).fullPath();
    XoFileFacts a, b;
    return XoPath::isSame(firstPath, secondPath) && XoFile::facts(firstPath, a) == XoFileStatus::Ok &&
           XoFile::facts(secondPath, b) == XoFileStatus::Ok && a.size == b.size && a.created == b.created &&
           a.accessed == b.accessed && a.written == b.written;
}

bool Zelu::isReferencedByDrawing(const ZelRmCString& fileName, const XoDbDatabase* database, XoDbDatabase* drawing) {
    std::set<const XoDbDatabase*> searched;
    return isReferenced(fileName, database, drawing, searched);
}
