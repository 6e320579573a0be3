// The edits that are running in a drawing, and the commands that may not run meanwhile. The answers about edits in
// place and in a view come from base/inplace.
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
// Whether the edit wants to be asked about a command. Kinds: 0 its picks are filtered, 1 it would leave the drawing or
// edit elsewhere, 2 it would take the edited objects apart.
bool zelBaseInPlaceEditClaimsCommand(const XoDbDatabase* db, const wchar_t* name, int32_t& kind);
// A selection with a component of the edit, or with the edited object.
bool zelBaseInPlaceEditRejectsSelection(const XoDbObjectIdArray& ids, bool& rejected);
bool zelBaseProductCommandsBarred(const XoDbDatabase* db);
void zelBaseBarredCommandNotice();
bool zelBaseIsTrimCommand(const XoDbDatabase* db, const wchar_t* name);
void zelBaseAddTrimCommand(const wchar_t* name);
