/*
 * Defines the class bodies of the three reactor types and keeps a single list of annotation scale
 * reactors, which isn't tied to a drawing.
 */
#include "host/db/Reactors.h"

#include "host/db/DatabaseParts.h"

XO_HOST_CLASS_BODY(XoDbObjectReactor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbDatabaseReactor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbAnnotationScaleReactor, XoRxObject, nullptr, nullptr)

XoReactorList<XoDbAnnotationScaleReactor>& xodbAnnotationScaleReactors() {
    // Constructed on the first call, so it is ready whenever the first reactor is added.
    static XoReactorList<XoDbAnnotationScaleReactor> reactors;
    return reactors;
}

void xodbAddAnnotationScaleReactor(XoDbAnnotationScaleReactor* reactor) {
    xodbAnnotationScaleReactors().add(reactor);
}
void xodbRemoveAnnotationScaleReactor(XoDbAnnotationScaleReactor* reactor) {
    xodbAnnotationScaleReactors().remove(reactor);
}
