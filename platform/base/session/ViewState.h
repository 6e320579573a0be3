// The state of views and of the user interface, as far as the base library keeps it, and progressive regeneration.
#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;
class XoGsView;
class ZelBaseSession;
class ZelUiState;

// Gets the frame of a component of an in-place edit, which becomes the UCS while the component is selected. Returns
// NotApplicable for any other selection, and for edits that do not switch the UCS.
Volo::ErrorStatus zelBaseObjectUcs(const XoDbObjectIdArray& ids, XoGeMatrix3d& matrix);
ZelUiState* zelBaseUiState(const XoDbDatabase* db);
void zelBaseResetUiState(ZelUiState* state);
// Save, restore and discard the state of a drawing's view. `record` and `serial` identify the saved state.
void zelBaseSaveViewState(ZelBaseSession* session, XoDbDatabase* db, void*& record, int64_t& serial);
void zelBaseRestoreViewState(ZelBaseSession* session, XoDbDatabase* saved, XoDbDatabase* db, void* record,
                             int64_t serial);
void zelBaseDiscardViewState(ZelBaseSession* session, XoDbDatabase* db, void* record, int64_t serial);
void zelBaseSetLastViewHeight(double height);  // used while no view is available
double zelBaseLastViewHeight();
int zelBaseVisualStyleKind(const XoGsView* view);  // see Zel::visualStyleKind

// Called when a setting of the drawing, "GROUP|NAME", has changed. If the product's graphics depend on it, they are
// queued for redrawing. Callers pass 0 and true, which are not used.
void zelBaseNotifyDbVariable(XoDbDatabase* db, const wchar_t* name, int, bool);

// Draws many outdated entities in small steps, so that the user can go on working. Starts the editor's timer, which
// calls the step function. Does nothing for a few entities or without an editor, since outdated entities are drawn
// anyway when a view is next used.
void zelBaseQueueProgressiveUpdate(const XoDbObjectIdArray& ids);
void zelBaseProgressiveUpdateStep();
bool zelBaseProgressiveUpdatePending();

// Looks for a drawing that is already in memory. Always returns false, because this library keeps no such cache.
bool zelBaseDrawingCache(const wchar_t* path, XoDbDatabase*& db, bool& flag);
