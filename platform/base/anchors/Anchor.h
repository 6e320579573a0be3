// The base of the objects that tie an entity to another object, its host. An anchor belongs to one
// ZelDbAnchorableEntity, which follows the host at the end of each command that changed it.
#pragma once

#include "base/data/DbObject.h"

class ZelDbAnchorableEntity;
class ZelStreamVolo;

class ZelDbAnchor : public ZelDbObject {
    XO_CLASS(ZelDbAnchor)

public:
    virtual XoDbObjectId hostId() const { return m_host; }
    // Returns InvalidInput for the anchored entity itself and for a host that follows it.
    virtual Volo::ErrorStatus setHostId(XoDbObjectId host);
    bool referencesObject(XoDbObjectId id) const;  // as its host, or on the way to it
    // Returns false while the host is in another block than the entity. Its coordinates then have another meaning, so
    // the entity stays where it is.
    virtual bool isInSpaceOf(const ZelDbAnchorableEntity& entity) const { return areTogether(hostId(), entity); }
    virtual void initFromDatabase(XoDbDatabase*) {}  // takes the defaults that depend on the drawing
    virtual ZelRmCString describe() const = 0;       // one line for the user

    // Both are called while the anchor and the entity are writable.
    // Moves the entity to where the anchor says. Without a usable host the entity stays where it is, which is no error.
    virtual Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) = 0;
    // The reverse: changes the anchor so that it describes the entity's present place on the same host.
    virtual Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) = 0;
    virtual void hostReplaced() {}  // drops what was derived from the former host
    // Draws what the anchor adds to its entity, in the coordinates of the entity's block.
    virtual void draw(const ZelDbAnchorableEntity&, ZelStreamVolo&) const {}

    void relations(ZelRelations& out) const override;

protected:
    ZelRmCString hostHandle() const;  // for describe(); "(erased)" if the host is erased
    // Whether both are in the same block. Returns true if one of them is in none.
    static bool areTogether(XoDbObjectId host, const ZelDbAnchorableEntity& entity);

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_host;
};
