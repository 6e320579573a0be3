// The base of everything that can be drawn. Drawing calls setAttributes, then worldDraw, and if that returns false,
// viewportDraw for each viewport. XoGiDrawingPass does this for all displays of the host.
#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoDbExtents;
class XoGiViewportDraw;
class XoGiWorldDraw;
struct XoGiTraits;

// Flags that setAttributes returns.
namespace XoGiAttribute {
enum Flag : uint32_t {
    kNone = 0,
    kIsEntity = 1,
    kInvisible = 2,        // the drawable is not drawn
    kIsContainer = 4,      // a block reference, whose primitives belong to the objects in the block
    kViewIndependent = 8,  // viewportDraw draws the same in every view
};
}

class XoGiDrawable : public XoRxObject {
    XO_CLASS(XoGiDrawable)

public:
    virtual bool isPersistent() const;            // whether it is in a drawing
    virtual XoDbObjectId id() const;              // null if it is not in a drawing
    virtual int drawableType() const;             // 0 for geometry
    virtual bool bounds(XoDbExtents& box) const;  // false if the extents can only be found by drawing
    virtual bool rolloverHit() const;

    uint32_t setAttributes(XoGiTraits* traits) { return subSetAttributes(traits); }
    bool worldDraw(XoGiWorldDraw* context) { return subWorldDraw(context); }
    void viewportDraw(XoGiViewportDraw* context) { subViewportDraw(context); }
    uint32_t viewportDrawLogicalFlags(XoGiViewportDraw* context) { return subViewportDrawLogicalFlags(context); }

protected:
    virtual uint32_t subSetAttributes(XoGiTraits* traits);  // XoGiAttribute flags
    virtual bool subWorldDraw(XoGiWorldDraw* context);      // true if viewportDraw is not needed; false by default
    virtual void subViewportDraw(XoGiViewportDraw* context);
    virtual uint32_t subViewportDrawLogicalFlags(XoGiViewportDraw* context);
};
