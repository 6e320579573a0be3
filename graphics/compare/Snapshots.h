// Records drawings as snapshots, and compares the current drawing with a ".vif" file.
#pragma once

#include "graphics/compare/VisualFile.h"

namespace ZelVisualCompare {

// Appends the entities of model space, or of the paper layout shown last.
void collectSpaceEntities(XoDbObjectIdArray& ids, bool isPaperSpace, const XoDbDatabase* database);
// Leaves the twist alone. Returns InvalidInput if the size of the view cannot be read.
Volo::ErrorStatus currentCamera(ZelVisualCamera& camera);
// Merges colinear lines if the user's preference says so. Does nothing for a null database.
void recordDatabase(const XoDbDatabase* database, bool isPaperSpace, ZelVisualFile& snapshot);

// Both work on the model space of the working drawing.
Volo::ErrorStatus recordToFile(const wchar_t* path);
// Fills the map of `result`, with the file as the baseline, and can draw the differences until the next redraw. Returns
// the status of reading the file; one that cannot be read is compared as an empty snapshot.
Volo::ErrorStatus compareWithFile(ZelVisualFile& result, const wchar_t* path, bool drawsDifferences);
// Writes the records as a ".csv" file that is named after the working drawing.
Volo::ErrorStatus writeReport(const ZelVisualFile& result);

// The ".vif" file that is named after a drawing. With `askIfMissing` the user picks another one if it does not exist;
// the path is empty if that is cancelled.
void snapshotFileName(const ZelRmCString& drawingName, ZelRmCString& path, bool askIfMissing);
void currentSnapshotFileName(ZelRmCString& path, bool askIfMissing);
// Shows an Open or a Save dialog for ".vif" files. Returns false, with `path` unchanged, if it is cancelled.
bool browseSnapshotFile(bool isForOpening, ZelRmCString& path, const wchar_t* title = nullptr);

}  // namespace ZelVisualCompare
