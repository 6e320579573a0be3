// Queries about the edits that are running in a drawing and about the commands that must not run meanwhile. The
// functions for in-place edits and edits in a view are defined in base/inplace.
#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"

class XoDbDatabase;
class ZelDbInplaceEditor;

ZelDbInplaceEditor* zelBaseActiveEdit(const XoDbDatabase* db);  // null without one
bool zelBaseActiveEditBlocksSave(const ZelDbInplaceEditor* edit);
bool zelBaseInPlaceEditActive(const XoDbDatabase* db);
bool zelBaseEditInViewActive(const XoDbDatabase* db);
bool zelBaseLiveSectionEditActive(const XoDbDatabase* db);
// Returns whether a running in-place edit restricts the command. `kind` is 0 if only the picks of the command are
// filtered, 1 if it would leave the drawing or start another edit, and 2 if it would take the edited objects apart.
bool zelBaseInPlaceEditClaimsCommand(const XoDbDatabase* db, const wchar_t* name, int32_t& kind);
// Returns whether the selection contains a component of an in-place edit or an edited object, also in `rejected`.
bool zelBaseInPlaceEditRejectsSelection(const XoDbObjectIdArray& ids, bool& rejected);
bool zelBaseProductCommandsBarred(const XoDbDatabase* db);
void zelBaseBarredCommandNotice();
bool zelBaseIsTrimCommand(const XoDbDatabase* db, const wchar_t* name);
void zelBaseAddTrimCommand(const wchar_t* name);
