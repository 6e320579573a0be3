// When reactors that answer a change with changes of their own must keep still.
#pragma once

class ZelDatabaseDataZelBase;

bool zelIsCurrentDocumentUndoing();  // undo or redo bring everything back by themselves
// The product's objects are being read, inserted, converted or repaired.
bool zelIsDrawingBusy(const ZelDatabaseDataZelBase& data);
