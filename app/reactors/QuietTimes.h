// Conditions under which reactors must not respond to a change with further changes.
#pragma once

class ZelDatabaseDataZelBase;

bool zelIsCurrentDocumentUndoing();  // undo and redo restore all dependent objects
// Whether the drawing's objects are being read, inserted, converted or recovered.
bool zelIsDrawingBusy(const ZelDatabaseDataZelBase& data);
