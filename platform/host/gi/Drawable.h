// The base of everything that can be drawn. Who draws asks in this order: setAttributes; worldDraw; and when that
// answers false, viewportDraw once for each viewport. XoGiDrawingPass does so for every display of the host.
#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoDbExtents;
class XoGiViewportDraw;
class XoGiWorldDraw;
struct XoGiTraits;

// What setAttributes tells about the drawable.
namespace XoGiAttribute {
enum Flag : uint32_t {
    kNone = 0,
    kIsEntity = 1,
    kInvisible = 2,        // nothing of it is drawn
    kIsContainer = 4,      // a block reference: what it draws belongs to the objects inside
    kViewIndependent = 8,  // viewportDraw gives the same in every view
};
}

class XoGiDrawable : public XoRxObject {
    XO_CLASS(XoGiDrawable)

public:
    virtual bool isPersistent() const;            // lives in a drawing
    virtual XoDbObjectId id() const;              // null unless it does
    virtual int drawableType() const;             // 0 geometry
    virtual bool bounds(XoDbExtents& box) const;  // false: not known without drawing
    virtual bool rolloverHit() const;

    uint32_t setAttributes(XoGiTraits* traits) { return subSetAttributes(traits); }
    bool worldDraw(XoGiWorldDraw* context) { return subWorldDraw(context); }
    void viewportDraw(XoGiViewportDraw* context) { subViewportDraw(context); }
    uint32_t viewportDrawLogicalFlags(XoGiViewportDraw* context) { return subViewportDrawLogicalFlags(context); }

protected:
    virtual uint32_t subSetAttributes(XoGiTraits* traits);  // XoGiAttribute flags
    virtual bool subWorldDraw(XoGiWorldDraw* context);      // true: that was all; false by default
    virtual void subViewportDraw(XoGiViewportDraw* context);
    virtual uint32_t subViewportDrawLogicalFlags(XoGiViewportDraw* context);
};
