// Grips: the seam through which a module offers those of its objects, and the ones of plain host entities.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class XoApDocument;
class XoDbEntity;
class XoEdInputWait;
class XoGiViewportDraw;

int xoedGripSize();  // pixels, as the user set it

// Found as a protocol extension of the entity's class. Grips are known by their index within the object.
class XoEdGripProvider : public XoRxObject {
    XO_CLASS(XoEdGripProvider)

public:
    // -1 when no grip lies within the aperture, a distance in drawing units.
    virtual int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) = 0;
    virtual void hover(XoDbObjectId object, int32_t index) = 0;  // -1: the cursor left
    // A button, or a drag to its end; the last one hot is the one clicked. Answers by how much a finished drag moved
    // it.
    virtual std::optional<XoGeVector3d> click(XoDbObjectId object, const XoArray<int32_t>& hot,
                                              XoEdInputWait& wait) = 0;
    // Hot grips of other objects go along.
    virtual void follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoGeVector3d& offset) = 0;
};

// Decides per viewport whether a grip of a class is offered. An extension like the provider; without one all are.
class XoDbSelectGrip : public XoRxObject {
    XO_CLASS(XoDbSelectGrip)

public:
    virtual bool isOffered(XoDbEntity* entity, XoGiViewportDraw* context, XoRxObject* grip) = 0;
};

// Drags the grip points that an entity itself answers, without any constraint. The provider of XoDbEntity.
class XoEdPlainGrips : public XoEdGripProvider {
    XO_CLASS(XoEdPlainGrips)

public:
    int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) override;
    void hover(XoDbObjectId object, int32_t index) override;
    std::optional<XoGeVector3d> click(XoDbObjectId object, const XoArray<int32_t>& hot, XoEdInputWait& wait) override;
    void follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoGeVector3d& offset) override;
};

// The grips of the selected objects, as the cursor meets them.
class XoEdGrips {
public:
    static XoEdGrips& instance();

    void hover(XoApDocument& document, const XoGePoint3d& point);
    // False when no grip lies there; `object` null: of any object in the grip set. With `adding` it only becomes hot,
    // and goes along with the one clicked next.
    bool click(XoApDocument& document, XoDbObjectId object, const XoGePoint3d& point, bool adding = false);
    void leave();  // the cursor, or the objects are no longer selected

private:
    struct Grip {
        XoDbObjectId object;
        int32_t index = -1;
    };
    Grip find(const XoApDocument& document, XoDbObjectId object, const XoGePoint3d& point) const;

    Grip m_hovered;
    std::vector<Grip> m_hot;
};

// The provider for an object, found through its class. Null without one.
XoEdGripProvider* xoedGripProvider(XoDbObjectId object);
