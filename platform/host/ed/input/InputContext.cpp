/*
 * Passes calls on to the document's input-point manager and to a selection service. Adding or
 * removing a filter fails only for a null document or filter, so true does not prove that the list
 * changed.
 */
#include "host/ed/input/InputContext.h"

#include "host/ap/Document.h"
#include "host/ed/input/InputPoint.h"

bool addSSgetFilterInputContextReactor(XoApDocument* document, XoEdSSGetFilter* filter, int /*kinds*/) {
    if (!document || !filter)
        return false;
    document->inputPointManager()->addSelectionFilter(filter);
    return true;
}

bool removeSSgetFilterInputContextReactor(XoApDocument* document, XoEdSSGetFilter* filter) {
    if (!document || !filter)
        return false;
    document->inputPointManager()->removeSelectionFilter(filter);
    return true;
}

XoDbObjectId xoedGetSelectionServiceVportId(const XoEdSelectionService& service, int index) {
    return service.viewport(index);
}
