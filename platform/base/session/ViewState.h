// What the base library remembers about views and the user interface, and its progressive regeneration.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;
class XoGsView;
class ZelBaseSession;
class ZelUiState;

// Ok only for an object that is edited in place and has a frame of its own: the user's system stays otherwise.
Volo::ErrorStatus zelBaseObjectUcs(const XoDbObjectIdArray& ids, XoGeMatrix3d& matrix);
ZelUiState* zelBaseUiState(const XoDbDatabase* db);
void zelBaseResetUiState(ZelUiState* state);
// The state of the drawing's view as two values that only these three understand.
void zelBaseSaveViewState(ZelBaseSession* session, XoDbDatabase* db, void*& record, int64_t& serial);
void zelBaseRestoreViewState(ZelBaseSession* session, XoDbDatabase* saved, XoDbDatabase* db, void* record,
                             int64_t serial);
void zelBaseDiscardViewState(ZelBaseSession* session, XoDbDatabase* db, void* record, int64_t serial);
void zelBaseSetLastViewDirection(const XoGeVector3d& direction);  // for when no view answers any more
void zelBaseSetLastViewHeight(double height);
const XoGeVector3d& zelBaseLastViewDirection();
double zelBaseLastViewHeight();
int zelBaseVisualStyleKind(const XoGsView* view);  // a Zel::visualStyleKind

// A setting that lies in the drawing changed; "GROUP|NAME". Those on which pictures depend have the product's objects
// drawn again. The last two arguments have no effect.
void zelBaseNotifyDbVariable(XoDbDatabase* db, const wchar_t* name, int, bool);
const std::vector<std::wstring>& zelBaseDbVariableLog();

// Pieces of a regeneration that is spread over time.
void zelBaseQueueProgressiveUpdate(const XoDbObjectIdArray& ids);
void zelBaseProgressiveUpdateStep();
bool zelBaseProgressiveUpdatePending();

// Drawings that are open already for other reasons; it never has one.
bool zelBaseDrawingCache(const wchar_t* path, XoDbDatabase*& db, bool& flag);
