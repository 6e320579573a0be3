// Regenerates the 2D sections that are out of date, in a drawing and in the drawings that it references.
// updateSectionsInDatabase, the entry, is declared in app/subsystems/Graphics.h.
#pragma once

#include <string>

#include "app/subsystems/Graphics.h"
#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

// Updates a referenced drawing after those that it references. A drawing with overlays, which are not loaded below a
// reference, is updated in its file; its name is then appended to `reloadList`. Others are updated in memory only.
void updateSectionsInXrefDatabase(XoDbDatabase* db, XoArray<std::wstring>& reloadList);
void updateSection2dResult(XoDbObjectId id);  // does nothing unless it is out of date

bool isSection2dResultOutOfDate(XoDbObjectId id);
bool isOverlayReference(XoDbObjectId id);
// Both append what they find in model space and on the sheets.
void collectOutOfDateSectionResults(XoDbDatabase* db, XoDbObjectIdArray& ids);
// Also finds the references to blocks that contain an overlay, at any depth.
Volo::ErrorStatus collectOverlayReferences(XoDbDatabase* db, XoDbObjectIdArray& ids);

// Notifies the building-systems module whether sections are being regenerated. Returns its former setting, or false if
// the module is not loaded.
bool setSectionElevationStatus(bool isRegenerating);
