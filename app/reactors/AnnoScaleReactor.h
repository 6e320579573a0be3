// A drawing may have a display configuration for each annotation scale: a new scale brings its own.
#pragma once

#include "host/db/Reactors.h"

class ZelAnnoScaleReactor : public XoDbAnnotationScaleReactor {
    XO_CLASS(ZelAnnoScaleReactor)

public:
    bool isEnabled = true;
    void annotationScaleChanged(XoDbDatabase* db, XoDbViewport* viewport, const XoDbAnnotationScale* scale,
                                bool isInitializing) override;
};
