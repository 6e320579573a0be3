/*
 * Passes entities on to the base stream, except attributes that the drawing hides, and takes the
 * visual style from the view of the owning drawable. The view is asked for at each query, so a
 * later setView takes effect without telling the stream. Without an owner or a view, the style
 * type comes from the base class and styleQuery returns false.
 */
#include "graphics/views/StreamGS.h"

#include "graphics/views/GsDrawable.h"
#include "host/db/Database.h"
#include "host/db/entities/Attribute.h"
#include "host/gs/View.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamGS, ZelStreamXoGi, xorxMake<ZelStreamGS>)

static bool isHiddenAttribute(const XoDbEntity* entity) {
    enum AttributeMode { kNone = 0, kVisibleOnes = 1 };
    const auto* attribute = xoCast<XoDbAttribute>(entity);
    // An attribute outside a drawing has no setting to follow and is shown.
    if (!attribute || !attribute->database())
        return false;
    const int mode = attribute->database()->header().integer(XoDbSetting::AttributeMode);
    // With any other mode even invisible attributes are shown.
    return mode == kNone || (mode == kVisibleOnes && attribute->isInvisible());
}

void ZelStreamGS::streamEntity(XoDbEntity* entity, bool flag) {
    if (!isHiddenAttribute(entity))
        ZelStreamXoGi::streamEntity(entity, flag);
}

const XoGsView* ZelStreamGS::view() const {
    return m_owner ? m_owner->view() : nullptr;
}

int ZelStreamGS::regenType() const {
    return shadedDisplay() == 1 ? kXoGiRender : kXoGiStandardDisplay;
}

int ZelStreamGS::visualStyleType() const {
    XoGiVisualStyle style;
    return view() && view()->visualStyle(style) ? Zel::visualStyleKind(style) : ZelStreamXoGi::visualStyleType();
}

bool ZelStreamGS::styleQuery() const {
    XoGiVisualStyle style;
    return view() && view()->visualStyle(style) && style.isShaded();
}
