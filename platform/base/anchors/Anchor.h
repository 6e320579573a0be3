// The base of the objects that tie an entity to another object, its host. An anchor belongs to one
// ZelDbAnchorableEntity, which follows the host at the end of each command that changed it.
#pragma once

#include "base/data/DbObject.h"

class ZelDbAnchorableEntity;

class ZelDbAnchor : public ZelDbObject {
    XO_CLASS(ZelDbAnchor)

public:
    XoDbObjectId hostId() const { return m_host; }
    virtual Volo::ErrorStatus setHostId(XoDbObjectId host);
    virtual ZelRmCString describe() const = 0;  // one line for the user

    // Both are called while the anchor and the entity are writable.
    // Moves the entity to where the anchor says. Without a usable host the entity stays where it is, which is no error.
    virtual Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) = 0;
    // The reverse: changes the anchor so that it describes the entity's present place on the same host.
    virtual Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) = 0;
    virtual void hostReplaced() {}  // drops what was derived from the former host

    void relations(ZelRelations& out) const override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_host;
};
