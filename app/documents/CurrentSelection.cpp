/*
 * Takes the selection from the pickfirst set saved in the document's record during a grip edit,
 * and from the editor's current selection set at other times.
 */
#include "app/documents/CurrentSelection.h"

#include "app/documents/CoreDocumentData.h"
#include "host/db/Database.h"
#include "host/ed/selection/Selection.h"

using Volo::ErrorStatus;

ErrorStatus Zelu::getCurrentSelection(XoDbObjectIdArray& ids, XoDbDatabase* database) {
    const ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::ofDatabase(database);
    if (data && data->gripEditInProgress) {
        ids = data->pickfirstIds;
        return ErrorStatus::Ok;
    }
    return xodbWorkingDatabase() ? xoedGetCurrentSelectionSet(ids) : ErrorStatus::NoDatabase;
}
