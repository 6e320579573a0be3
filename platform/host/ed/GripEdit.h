// Grips: the seam through which a module offers those of its objects, and the ones of plain host entities.
#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

class XoDbEntity;
class XoEdInputWait;
class XoGiViewportDraw;

// Found as a protocol extension of the entity's class. Grips are known by their index within the object.
class XoEdGripProvider : public XoRxObject {
    XO_CLASS(XoEdGripProvider)

public:
    // -1 when no grip lies within the aperture, a distance in drawing units.
    virtual int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) = 0;
    virtual void hover(XoDbObjectId object, int32_t index) = 0;  // -1: the cursor left
    // A button, or a drag to its end. The last one hot is the one clicked.
    virtual void click(XoDbObjectId object, const XoArray<int32_t>& hot, XoEdInputWait& wait) = 0;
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
    void click(XoDbObjectId object, const XoArray<int32_t>& hot, XoEdInputWait& wait) override;
};

// The provider for an object, found through its class. Null without one.
XoEdGripProvider* xoedGripProvider(XoDbObjectId object);
