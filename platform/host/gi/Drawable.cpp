/*
 * Defaults for a drawable that belongs to no drawing, sets no attributes and draws nothing.
 * Because subWorldDraw returns false, a drawing pass goes on to subViewportDraw, which is empty
 * here. Derived classes override what they need.
 */
#include "host/gi/Drawable.h"

XO_HOST_CLASS_BODY(XoGiDrawable, XoRxObject, nullptr, nullptr)

bool XoGiDrawable::isPersistent() const {
    return false;
}

XoDbObjectId XoGiDrawable::id() const {
    return {};
}

int XoGiDrawable::drawableType() const {
    return 0;
}

bool XoGiDrawable::bounds(XoDbExtents&) const {
    return false;
}

bool XoGiDrawable::rolloverHit() const {
    return false;
}

uint32_t XoGiDrawable::subSetAttributes(XoGiTraits*) {
    return XoGiAttribute::kNone;
}

bool XoGiDrawable::subWorldDraw(XoGiWorldDraw*) {
    return false;
}

void XoGiDrawable::subViewportDraw(XoGiViewportDraw*) {}

uint32_t XoGiDrawable::subViewportDrawLogicalFlags(XoGiViewportDraw*) {
    return 0;
}
