// Ties a schedule tag to the object whose data it shows. The tag's `follow` is called when that object changes.
#pragma once

#include "base/anchors/ObjectAnchor.h"

class ZelDbTagAnchor : public ZelDbPathAnchor {
    XO_CLASS(ZelDbTagAnchor)

public:
    // Returns InvalidInput for an object that is no entity. The path lists block references, outermost first.
    Volo::ErrorStatus attachTo(XoDbObjectId object, const XoDbObjectIdArray& path = {}) {
        return setHostObjectPath(object, path);
    }

    // Refills the texts of the tag (see properties/Tags.h).
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;
    bool isInSpaceOf(const ZelDbAnchorableEntity&) const override { return true; }  // the texts are filled in any case
    void relations(ZelRelations& out) const override;  // TaggedObject as well as AnchorHost

protected:
    void bringAlong(const ZelDbAnchorableEntity& tag, const XoGeMatrix3d& before,
                    const XoGeMatrix3d& hostMotion) override;  // the tag's leaders
};

// The tag stays where it is when the object moves.
class ZelDbFreeTagAnchor : public ZelDbTagAnchor {
    XO_CLASS(ZelDbFreeTagAnchor)

public:
    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;
};

// The tag moves with the object, and turns with it unless its rotation is fixed. A tag on a sheet follows what the
// viewport shows of the motion.
class ZelDbConstrainedTagAnchor : public ZelDbTagAnchor {
    XO_CLASS(ZelDbConstrainedTagAnchor)

public:
    Volo::ErrorStatus setFixedRotation(bool isFixed) { return assign(m_hasFixedRotation, isFixed); }
    Volo::ErrorStatus setViewport(XoDbObjectId viewport) { return assign(m_viewport, std::optional(viewport)); }

    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;

protected:
    XoGeMatrix3d motionOf(const XoGeMatrix3d& hostBefore, const XoGeMatrix3d& hostNow) const override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    bool m_hasFixedRotation = false;
    std::optional<XoDbObjectId> m_viewport;  // of a tag on a sheet; the id is null once the viewport is gone
};
