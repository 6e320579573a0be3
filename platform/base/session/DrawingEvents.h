// Notifies the base library of what happens to a drawing and its external references.
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Arrays.h"
#include "system/text/Text.h"

class XoDbDatabase;
class ZelDatabaseDataZelBase;
class ZelReferenceContextManager;

void zelBaseDatabaseConstructed(XoDbDatabase* db);
void zelBaseOpenedDrawing(XoDbDatabase* db, bool flag);  // its file was read
void zelBaseEndDrawingOpen(XoDbDatabase* db, bool flag);
void zelBaseRecoveryStarted(ZelDatabaseDataZelBase* data);
bool zelBaseIsRecovering(const ZelDatabaseDataZelBase* data);
void zelBaseAuditStarted(ZelDatabaseDataZelBase* data);
// The file that the drawing was opened from or saved to; false for a new one.
bool zelBaseDatabaseFileName(const XoDbDatabase* db, ZelRmCString& name);

class ZelDocumentNotifier {
public:
    virtual void databaseBecameCurrent(XoDbDatabase* db) = 0;  // also sets the annotation scale of waiting drawings
    virtual void databaseToBeDestroyed(XoDbDatabase* db) = 0;

protected:
    ~ZelDocumentNotifier() = default;
};
ZelDocumentNotifier* zelBaseDocumentNotifier();

// --- External references ---
// Objects of the host drawing that name something in these drawings follow at the next command's end.
void zelBaseReferencesAttached(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references, bool isOverlay);
void zelBaseReferencesReloaded(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references);
// The drawings of the listed reference blocks, each once; appended.
void zelBaseDatabasesOfItems(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases,
                             ZelReferenceContextManager* manager);
// The open drawings that show a block: its own, and for the block of a reference those that hold the reference.
XoArray<XoDbDatabase*> zelBaseDatabasesUsing(XoDbObjectId block);
