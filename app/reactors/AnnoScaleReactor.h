// Switches to the display configuration that the drawing assigns to its new annotation scale, if there is one.
#pragma once

#include "host/db/Reactors.h"

class ZelAnnoScaleReactor : public XoDbAnnotationScaleReactor {
    XO_CLASS(ZelAnnoScaleReactor)

public:
    bool isEnabled = true;
    void annotationScaleChanged(XoDbDatabase* db, XoDbViewport* viewport, const XoDbAnnotationScale* scale,
                                bool isInitializing) override;
};
