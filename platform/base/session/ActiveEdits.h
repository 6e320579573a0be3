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
namespace ZelInPlaceClaim {
enum : int32_t {
    kFiltersPicks = 0,   // the command runs, but its picks are filtered
    kLeavesDrawing = 1,  // the command would leave the drawing or start another edit
    kTakesApart = 2      // the command would take the edited objects apart
};
}  // namespace ZelInPlaceClaim

// Returns whether a running in-place edit restricts the command. `kind` gets a ZelInPlaceClaim.
bool zelBaseInPlaceEditClaimsCommand(const XoDbDatabase* db, const wchar_t* name, int32_t& kind);
// Returns whether the selection contains a component of an in-place edit or an edited object, also in `rejected`.
bool zelBaseInPlaceEditRejectsSelection(const XoDbObjectIdArray& ids, bool& rejected);
bool zelBaseProductCommandsBarred(const XoDbDatabase* db);
void zelBaseBarredCommandNotice();
bool zelBaseIsTrimCommand(const XoDbDatabase* db, const wchar_t* name);
void zelBaseAddTrimCommand(const wchar_t* name);
