// Anchors whose host is a whole object, which may lie inside block references and external references.
#pragma once

#include <optional>

#include "base/anchors/Anchor.h"
#include "base/data/StoredPath.h"

class XoDbEntity;

// Finds the host through its path and can carry the entity along with it.
//
// To carry the entity, the anchor remembers the frames that the host and the entity had when it last placed the entity.
// It then gives the entity the same motion as the host has made since, unless the entity has already made it.
class ZelDbPathAnchor : public ZelDbAnchor, public ZelStoredPathOwner {
    XO_CLASS(ZelDbPathAnchor)

public:
    // Both return InvalidInput for a host that is no entity, or that follows the anchored entity.
    Volo::ErrorStatus setHostObject(XoDbObjectId host) { return setHostObjectPath(host, {}); }
    Volo::ErrorStatus setHostObjectPath(XoDbObjectId host, const XoDbObjectIdArray& path);  // outermost first
    // The host and its path. The id is null while a step cannot be found, as in an unloaded reference.
    ZelObjectEntry hostObject() const { return followedPath().resolve().value_or(ZelObjectEntry{}); }
    XoDbObjectId hostId() const override { return hostObject().id; }
    Volo::ErrorStatus setHostId(XoDbObjectId host) override { return setHostObject(host); }
    bool isInSpaceOf(const ZelDbAnchorableEntity& entity) const override;  // the host, or the reference that shows it

    // The host's frame in world coordinates at the time of attaching. Without it the host's present frame is taken.
    Volo::ErrorStatus setHostTransform(const XoGeMatrix3d& hostFrame);

    Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;
    void relations(ZelRelations& out) const override;  // the host and every reference on the way to it
    // Takes the present places of the host and the entity as the start of the next motion.
    Volo::ErrorStatus forgetMotion();
    bool knowsPlaces(const ZelDbAnchorableEntity& entity) const;  // whether neither has moved since
    Volo::ErrorStatus bothMoved(const XoGeMatrix3d& motion);      // Keeps what they have moved since they were placed.
    const ZelStoredPath& storedPath() const override { return m_path; }
    Volo::ErrorStatus setStoredPath(const ZelStoredPath& path) override { return assign(m_path, path); }
    Volo::ErrorStatus setWorkingPath(const ZelStoredPath& path, bool follows) override;

protected:
    enum class Motion { Whole, LocationOnly };
    Volo::ErrorStatus carry(ZelDbAnchorableEntity& entity, Motion motion);
    // Returns the motion that the entity has to follow: by default, that of the host between these frames.
    virtual XoGeMatrix3d motionOf(const XoGeMatrix3d& hostBefore, const XoGeMatrix3d& hostNow) const {
        return hostNow * hostBefore.inverse();
    }
    // Called when the host or the entity has moved, for what goes along with them. `before` is the entity's former
    // frame.
    virtual void bringAlong(const ZelDbAnchorableEntity&, const XoGeMatrix3d& /*before*/,
                            const XoGeMatrix3d& /*hostMotion*/) {}
    Volo::ErrorStatus rememberPlaces(const ZelDbAnchorableEntity& entity);  // without bringing anything along
    ZelRmCString hostText() const;

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::optional<XoGeMatrix3d> presentHostFrame() const;
    bool knows(const XoGeMatrix3d& hostFrame, const XoGeMatrix3d& entityFrame) const;
    Volo::ErrorStatus remember(const XoGeMatrix3d& hostFrame, const XoGeMatrix3d& entityFrame);

    ZelStoredPath m_path;
    std::optional<XoGeMatrix3d> m_hostFrame, m_entityFrame;  // with axes of unit length
};

// The entity moves and turns with its host.
class ZelDbObjectAnchor : public ZelDbPathAnchor {
    XO_CLASS(ZelDbObjectAnchor)

public:
    ZelRmCString describe() const override { return hostText(); }
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override { return carry(entity, Motion::Whole); }
};

// The object anchor of older drawings. It also lists objects that must be drawn again when it is released.
class ZelDbRelatedAnchor : public ZelDbPathAnchor {
    XO_CLASS(ZelDbRelatedAnchor)

public:
    const XoDbObjectIdArray& relatedObjects() const { return m_related; }
    Volo::ErrorStatus setRelatedObjects(const XoDbObjectIdArray& ids) { return assign(m_related, ids); }

    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override { return carry(entity, Motion::Whole); }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_related;
};

namespace Zel {

// Replaces a ZelDbRelatedAnchor by a ZelDbObjectAnchor to the same host. Returns false if its entity cannot be changed.
bool convertToAssociativeAnchor(XoDbObjectId anchor);
// Lets a path anchor remember where its host and its entity are, after both were scaled or copied together. What it
// remembered before doesn't count as a motion. Does nothing for other objects.
void settleAnchor(XoDbObjectId anchor);
// Does this for a copy in another drawing. There, an external reference with the host may not be loaded yet. The anchor
// then remembers what the original does, at the place of the copy.
void settleCopiedAnchor(XoDbObjectId original, XoDbObjectId copy);
// Call this after objects were copied in a drawing in which something is edited in place. If the host was copied too,
// the copy of the anchor shows its data.
void adoptCopiedHost(XoDbObjectId original, XoDbObjectId copy);

}  // namespace Zel
