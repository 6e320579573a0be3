/*
 * Reads flags of the current document or of a drawing to recognize changes that are no ordinary
 * edits.
 */
#include "app/reactors/QuietTimes.h"

#include "app/documents/CoreDocumentData.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"

bool zelIsCurrentDocumentUndoing() {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    // Without a current document the answer is false.
    return data && (data->isUndoing() || data->redoInProgress);
}

bool zelIsDrawingBusy(const ZelDatabaseDataZelBase& data) {
    return data.inserting || data.underConversion || zelBaseIsRecovering(&data);
}
