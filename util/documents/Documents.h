// Helpers for open drawings, their files and their views.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoApDocument;
class XoDbDatabase;

namespace Zelu {

// Gets the file of the drawing's document or, without a document, the file it was read from. Returns NoDatabase for
// null.
Volo::ErrorStatus getDrawingFileName(XoDbDatabase* database, ZelRmCString& name);

// These return null if there is none. If two documents have the same file, the writable one is returned.
XoApDocument* findDocument(const ZelRmCString& fileName);
XoApDocument* findDocumentOfDatabase(const XoDbDatabase* database);
XoApDocument* activeDocument();

// If a document has the file open, returns it and its database. Otherwise returns null and reads the file into a
// database that the caller must delete; it is null if the file can't be read.
//   update          updates a drawing that another product version saved
//   shareMode       as for readDwgFile; values other than 2, 3 and 4 mean 1
//   readCompletely  reads everything now, so that the file is closed again
XoApDocument* openDrawing(const ZelRmCString& fileName, XoDbDatabase*& database, bool update, int shareMode,
                          bool readCompletely);

bool isSamePath(const ZelRmCString& first, const ZelRmCString& second);  // ignores case and "." or ".." in the paths
void makeFullPath(ZelRmCString& path);

// Lets the project choose one of the ids; `byDefault` is used if it prefers none. Returns NotApplicable for an empty
// list.
Volo::ErrorStatus chooseFromIds(XoDbObjectId byDefault, const XoDbObjectIdArray& ids, XoDbObjectId& chosen);

// Whether the drawing has not been saved yet and the current document was not opened from a ".dxf" file. Null means the
// working database; returns false if there is none.
bool isNotDxfDocument(const XoDbDatabase* database = nullptr);

void getCurrentViewport(XoDbObjectId& viewport, int& number);    // on the model tab, the id is null
XoGeVector3d& normalizedViewDirection(XoGeVector3d& direction);  // in world coordinates
bool isRibbonOn();
void* queryGraphicsConfig();  // null: this host's graphics system has no configuration

}  // namespace Zelu
