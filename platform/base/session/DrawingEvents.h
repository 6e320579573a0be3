// Notifies the base library of what happens to a drawing and its external references.
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Arrays.h"
#include "system/text/Text.h"

class XoDbDatabase;
class ZelDatabaseDataZelBase;
class ZelReferenceContextManager;

void zelBaseDatabaseConstructed(XoDbDatabase* db);
void zelBaseOpenedDrawing(XoDbDatabase* db, bool flag);  // after its file was read
// Updates what follows objects in external references, which can have changed. The user has changed nothing in the
// drawing, so this is no undo step. Call this after a drawing was opened, and after undo, which takes back the updates
// but not the changes of the references.
void zelBaseEndDrawingOpen(XoDbDatabase* db, bool flag);
void zelBaseRecoveryStarted(ZelDatabaseDataZelBase* data);
bool zelBaseIsRecovering(const ZelDatabaseDataZelBase* data);
void zelBaseAuditStarted(ZelDatabaseDataZelBase* data);
// Gets the file that the drawing was opened from or saved to. Returns false for a new drawing.
bool zelBaseDatabaseFileName(const XoDbDatabase* db, ZelRmCString& name);

class ZelDocumentNotifier {
public:
    virtual void databaseBecameCurrent(XoDbDatabase* db) = 0;  // also sets its annotation scale if that is pending
    virtual void databaseToBeDestroyed(XoDbDatabase* db) = 0;

protected:
    ~ZelDocumentNotifier() = default;
};
ZelDocumentNotifier* zelBaseDocumentNotifier();

// --- External references ---
// Objects of the host drawing that refer to objects in these drawings are updated at the end of the next command.
void zelBaseReferencesAttached(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references, bool isOverlay);
void zelBaseReferencesReloaded(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references);
// Does the same as zelBaseEndDrawingOpen in each drawing that `host` references, after those below it.
void zelBaseFollowWithinReferences(XoDbDatabase* host);
// Appends the drawings of the listed reference blocks, each once.
void zelBaseDatabasesOfItems(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases,
                             ZelReferenceContextManager* manager);
// Returns the open drawings that show a block: its own drawing and, if that is loaded as an external reference, the
// drawings that contain the reference.
XoArray<XoDbDatabase*> zelBaseDatabasesUsing(XoDbObjectId block);
