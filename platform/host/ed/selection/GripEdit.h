// Grips of selected objects: the interface through which a module provides grips for its own classes, and the grips of
// the host's entities.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ed/input/GivenMove.h"
#include "host/ge/Plane.h"
#include "host/rx/Class.h"

class XoApDocument;
class XoDbEntity;
class XoEdInputWait;
class XoGiViewportDraw;

int xoedGripSize();  // In pixels; a setting of the user.

// Provides the grips of a class of entities. Register it as a protocol extension of the class. A grip is identified by
// its index within the object.
class XoEdGripProvider : public XoRxObject {
    XO_CLASS(XoEdGripProvider)

public:
    // Returns -1 if no grip is within the aperture, a distance in drawing units.
    virtual int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) = 0;
    virtual void hover(XoDbObjectId object, int32_t index) = 0;  // -1 means that the cursor has left the grip.
    // Handles a click on a grip: runs the action of a button, or drags the grip until the user is done. The clicked
    // grip is the last one in `hot`. Returns how far a drag has moved it. While a drag waits, its rules have the plane
    // of the grip.
    virtual std::optional<XoEdGivenMove> click(XoDbObjectId object, const XoArray<int32_t>& hot,
                                               XoEdInputWait& wait) = 0;
    // Moves hot grips together with a grip that was dragged on another object.
    virtual void follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoEdGivenMove& move) = 0;
};

// Decides whether a grip is offered in a viewport. Register it as a protocol extension of the entity's class. Without
// one, all grips are offered.
class XoDbSelectGrip : public XoRxObject {
    XO_CLASS(XoDbSelectGrip)

public:
    virtual bool isOffered(XoDbEntity* entity, XoGiViewportDraw* context, XoRxObject* grip) = 0;
};

// The provider for XoDbEntity. It drags the entity's own grip points without constraints.
class XoEdPlainGrips : public XoEdGripProvider {
    XO_CLASS(XoEdPlainGrips)

public:
    int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) override;
    void hover(XoDbObjectId object, int32_t index) override;
    std::optional<XoEdGivenMove> click(XoDbObjectId object, const XoArray<int32_t>& hot, XoEdInputWait& wait) override;
    void follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoEdGivenMove& move) override;
};

// Returns how far a given move takes grips of an entity that has no other provider. Those that cannot leave the plane
// of the entity, such as the corners of a polyline, are moved in it.
XoGeVector3d xoedMoveOfPlainGrips(const XoDbEntity& entity, const XoArray<int32_t>& hot, const XoEdGivenMove& move);

// The plane through the point that is parallel to the UCS, in which grips without a plane of their own are dragged.
XoGePlane xoedPlaneOfGrip(const XoGePoint3d& point);

// Handles the cursor over the grips of the selected objects.
class XoEdGrips {
public:
    static XoEdGrips& instance();

    void hover(XoApDocument& document, const XoGePoint3d& point);
    // Clicks the grip at the point. If `object` is null, it can belong to any object in the grip set. If `adding` is
    // true, the grip only becomes hot, and moves along with the grip that is clicked next. Returns false if no grip is
    // there.
    bool click(XoApDocument& document, XoDbObjectId object, const XoGePoint3d& point, bool adding = false);
    void leave();  // The cursor has left, or the objects are no longer selected.
    bool areSeveralDragged() const { return m_draggedCount > 1; }

private:
    struct Grip {
        XoDbObjectId object;
        int32_t index = -1;
    };
    Grip find(const XoApDocument& document, XoDbObjectId object, const XoGePoint3d& point) const;

    Grip m_hovered;
    std::vector<Grip> m_hot;
    size_t m_draggedCount = 0;
};

// Returns the provider of the object's class, or null.
XoEdGripProvider* xoedGripProvider(XoDbObjectId object);
