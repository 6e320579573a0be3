// Edits the objects of a block definition or an external reference in place: it checks them out into another block,
// where the user can change them, and back in.
#pragma once

#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/rx/ReactorList.h"

class XoApDocument;

class XoApLongTransactionReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoApLongTransactionReactor)

public:
    // Appends the objects of the same block that follow the listed ones.
    virtual void addFollowers(XoDbLongTransaction&, XoDbObjectIdArray& /*ids*/) {}
    virtual void beginCheckOut(XoDbLongTransaction&, XoDbObjectIdArray& /*originIds, can be extended*/) {}
    virtual void endCheckOut(XoDbLongTransaction&) {}
    virtual void beginCheckIn(XoDbLongTransaction&) {}
    // `copies` has what a check-in has copied to the drawing of the originals, or to an empty one to find out what that
    // drawing has already. Converts definitions and other sizes that are still in the destination's unit, and all else
    // that depends on the destination.
    virtual void convertAdded(XoDbLongTransaction&, const XoDbIdMapping& /*copies*/) {}
    // The originals have taken over the edit. If they are in an external reference, its file is saved next, and the
    // check-in can still fail.
    virtual void originalsChanged(XoDbLongTransaction&) {}
    virtual void endCheckIn(XoDbLongTransaction&) {}
    virtual void checkInFailed(XoDbLongTransaction&) {}  // Called in place of endCheckIn; the edit continues.
    virtual void abortLongTransaction(XoDbLongTransaction&) {}
};

class XoApLongTransactionManager {
public:
    // Begins an edit of `ids` in the destination block. Objects of block definitions and other drawings are copied
    // there. Objects that have no block as their owner, as those of an in-place editor, are moved there. Objects on a
    // layout of this drawing stay where they are. `errors` receives the objects that can't be edited. Returns
    // AlreadyInState if all of them, or others of the same external reference, are being edited already.
    // `throughReference` is the block reference that shows the objects; if null, the first one.
    Volo::ErrorStatus checkOut(XoDbObjectId& transaction, XoDbObjectIdArray& ids, XoDbObjectId destinationBlock,
                               XoDbIdMapping& errors, XoDbObjectId throughReference = {});
    // Ends an edit. Copies are written back to their originals and then erased, unless `keepObjects` is set. Objects
    // that were not copied are never erased. After a failure, such as a full disk, the edit continues and the originals
    // are unchanged. Returns FileChanged if others have changed the file of the reference since the edit began, unless
    // `evenIfChanged` is set. The edit then replaces their changes.
    Volo::ErrorStatus checkIn(XoDbObjectId transaction, XoDbIdMapping& errors, bool keepObjects = false,
                              bool evenIfChanged = false);
    Volo::ErrorStatus abort(XoDbObjectId transaction);

    XoDbObjectId current(const XoApDocument* document) const;  // null if there is none
    XoDbObjectId current(const XoDbDatabase* database) const;
    void addReactor(XoApLongTransactionReactor* reactor);
    void removeReactor(XoApLongTransactionReactor* reactor);

private:
    class CheckOut;
    class CheckIn;
    static XoReactorList<XoApLongTransactionReactor>& reactors();
    static XoDbObjectIdArray recordsThatCameAlong(const XoDbLongTransaction& edit);
};
XoApLongTransactionManager* xoapLongTransactionManagerPtr();
