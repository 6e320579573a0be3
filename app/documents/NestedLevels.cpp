/*
 * Decides whether one level of a nested pick may be used, given a mode and whether the pick is
 * made in a project. Basic checks come first, then either the project rules or a comparison with
 * the level that the project library reports for the path.
 */
#include "app/documents/NestedLevels.h"

#include "app/subsystems/Schedule.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/xref/ExternalReferences.h"
#include "siblings/project/Project.h"
#include "util/files/DrawingFilesInUse.h"

namespace {

enum Mode { kWhereShown = 0, kWhereHeld = 1, kWritable = 2, kEverywhere = 3 };

struct Level {
    XoDbDatabase* database;
    bool isOwn;  // in the document's own drawing, not in a reference

    bool isWritable() const { return isOwn || !Zelu::isDrawingFileLocked(database); }
};

bool isProjectReference(XoDbDatabase* database) {
    constexpr int kKind = 2;
    std::wstring path;
    return xodbOriginalXrefFullPathFor(database, path) == Volo::ErrorStatus::Ok &&
           ZelProject::isProjectDrawing(path, kKind);
}

bool isEligibleInProject(const Level& level, int mode) {
    // In a project this mode refuses even the document's own drawing.
    if (mode == kWhereShown)
        return false;
    return level.isOwn || ((mode == kWritable || isProjectReference(level.database)) && level.isWritable());
}

}  // namespace

bool zelIsNestedLevelEligible(const XoApDocument* document, int mode, bool inProject, XoDbObjectId picked,
                              const XoDbObjectIdArray& containers, int level) {
    if (mode == kEverywhere)
        return true;
    const int itself = containers.length();
    if (!document || !document->database() || level < 0 || level > itself || picked.isNull())
        return false;
    // With two containers, levels 0 and 1 are the containers and level 2 is the picked object.
    XoDbDatabase* const database = (level == itself ? picked : containers[static_cast<size_t>(level)]).database();
    if (!database || xoapDocManager()->document(database) != document)
        return false;
    const Level place{database, database == document->database()};
    // A schedule tag can't be used itself, but its containers can.
    if (const XoDbOpened<XoDbObject> object(picked); object && level == itself && isScheduleTag(*object, false))
        return false;
    if (inProject)
        return isEligibleInProject(place, mode);

    const int held = ZelProject::levelInPath(document->database(), picked, containers);  // -1 if unknown
    if (level == 0)
        return held == -1 || held == 0 || mode > kWhereHeld;
    // Without a known level, only the mode kWritable admits references, and only unlocked ones.
    if (held == -1)
        return place.isOwn || (mode == kWritable && place.isWritable());
    if (mode == kWhereShown)
        return held == itself ? place.isOwn : held == 0;
    // With three containers and `held` 1, kWhereHeld admits level 1 but not 2 or 3; with `held` 3
    // it admits all of 1 to 3. Each must also be writable.
    return (mode == kWritable || held == itself || held == level) && place.isWritable();
}
