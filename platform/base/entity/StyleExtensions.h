// Protocol extensions through which the style browser reads and sets a style on any object. The base library attaches
// ZelDbEntityStyleEx to ZelDbEntity; the building-systems modules attach the other two to their classes.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class IVoloBaseObject2;
class XoDbObject;

class ZelDbEntityStyleExBase : public XoRxObject {
    XO_CLASS(ZelDbEntityStyleExBase)

public:
    virtual Volo::ErrorStatus getStyleId(const XoDbObject& object, XoDbObjectId& style) const = 0;
    // The object must be open for write. Returns NotApplicable if it cannot have the style.
    virtual Volo::ErrorStatus setStyleId(XoDbObject& object, XoDbObjectId style) const = 0;
    virtual Volo::ErrorStatus checkStyle(const XoDbObject& object, XoDbObjectId style) const = 0;  // Ok if allowed
};

// Allows the styles that are stored in the entity's own style dictionary, in the entity's own drawing.
class ZelDbEntityStyleEx : public ZelDbEntityStyleExBase {
    XO_CLASS(ZelDbEntityStyleEx)

public:
    static void attachToEntities();
    static void detachFromEntities();

    Volo::ErrorStatus getStyleId(const XoDbObject& object, XoDbObjectId& style) const override;
    Volo::ErrorStatus setStyleId(XoDbObject& object, XoDbObjectId style) const override;
    Volo::ErrorStatus checkStyle(const XoDbObject& object, XoDbObjectId style) const override;
};

class ZelDbEntitySystemDefEx : public ZelDbEntityStyleExBase {
    XO_CLASS(ZelDbEntitySystemDefEx)
};

class ZelDbEntityRoutingPrefEx : public ZelDbEntityStyleExBase {
    XO_CLASS(ZelDbEntityRoutingPrefEx)

public:
    virtual Volo::ErrorStatus setOnCreatingObject(IVoloBaseObject2& wrapper, XoDbObjectId preference) const = 0;
};
