// Open drawings, their files, and what the user sees of them.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoApDocument;
class XoDbDatabase;

namespace Zelu {

// The document's file, else the one the database was read from. NoDatabase without a database.
Volo::ErrorStatus getDrawingFileName(XoDbDatabase* database, ZelRmCString& name);

// These answer null without one. Of two documents with the same file the writable one is found.
XoApDocument* findDocument(const ZelRmCString& fileName);
XoApDocument* findDocumentOfDatabase(const XoDbDatabase* database);
XoApDocument* activeDocument();

// The document that has the file open, with its database; else null and the file as a database that the caller deletes.
// That one is null when the file can't be read.
//   update          brings a drawing of an older product version up to date
//   shareMode       as readDwgFile takes it; 1 for all but 2, 3 and 4
//   readCompletely  so that the file is free again
XoApDocument* openDrawing(const ZelRmCString& fileName, XoDbDatabase*& database, bool update, int shareMode,
                          bool readCompletely);

bool isSamePath(const ZelRmCString& first, const ZelRmCString& second);  // without regard to case and detours
void makeFullPath(ZelRmCString& path);

// The one that the project picks from a list of candidates. NotApplicable for an empty list.
Volo::ErrorStatus chooseFromIds(XoDbObjectId byDefault, const XoDbObjectIdArray& ids, XoDbObjectId& chosen);

// Whether the current document shows a new drawing that doesn't come from an exchange file. False without a working
// database, or for a given one that has a file.
bool isNotDxfDocument(const XoDbDatabase* database = nullptr);

void getCurrentViewport(XoDbObjectId& viewport, int& number);    // null and its number on the model tab
XoGeVector3d& normalizedViewDirection(XoGeVector3d& direction);  // in the world
bool isRibbonOn();
void* queryGraphicsConfig();  // null: this host's graphics system has no configuration

}  // namespace Zelu
