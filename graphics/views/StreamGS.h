#pragma once

#include "base/display/StreamXoGi.h"

class XoGsView;
class ZelGsDrawable;

// The stream through which a ZelGsDrawable draws. It takes its visual style from the drawable's view.
class ZelStreamGS : public ZelStreamXoGi {
    XO_CLASS(ZelStreamGS)

public:
    ZelStreamGS() = default;
    ZelStreamGS(XoDbDatabase* database, ZelGsDrawable* owner) : ZelStreamXoGi(database, nullptr), m_owner(owner) {}

    void streamEntity(XoDbEntity* entity, bool flag = false) override;  // Leaves out attributes that the drawing hides.
    bool streamQuery4() const override { return false; }
    int regenType() const override;
    int visualStyleType() const override;
    bool styleQuery() const override;  // Returns whether the view's visual style shades objects.

private:
    const XoGsView* view() const;

    ZelGsDrawable* m_owner = nullptr;
};
