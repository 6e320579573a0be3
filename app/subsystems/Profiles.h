// What the application needs of polygons, profiles and in-place editing. The subsystem defines these functions.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"

class XoApDocument;
class XoDbDatabase;
class XoEdSSGetFilter;
class ZelDocumentDataZelCore;
class ZelUiCmd;

void addPolygonGrips();
void addInPlaceProfileGrips();
std::unique_ptr<ZelUiCmd> newPolygonCommands();
std::unique_ptr<ZelUiCmd> newProfileDefCommands();
std::unique_ptr<ZelUiCmd> newEditInPlaceProfileCommands();
std::shared_ptr<XoEdSSGetFilter> newInPlaceEditSelectionReactor(XoApDocument* document);
bool isEditInViewEndingCommand(const wchar_t* command);

// These two restore what belongs to an edit in place or in a view after an undo has touched it.
void beginInplaceEdit(XoDbDatabase* db, ZelDocumentDataZelCore& data);
void attachEditInViewMessage(XoDbDatabase* db);

// These three select the intended object of an in-place edit and return true if that changed the selection.
bool redirectPickfirstToFirstComponent(const XoDbObjectIdArray& picked);
bool redirectPickfirstToEditObject(const XoDbObjectIdArray& picked);

// For two or more objects.
bool redirectPickfirstSetToComponent(const XoDbObjectIdArray& picked);
