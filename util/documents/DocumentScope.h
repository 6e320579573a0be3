// For calls that act in the document of a drawing, whichever document is current.
#pragma once

#include "host/ap/DocumentManager.h"

namespace Zelu {

// Runs `read` in the drawing's document, or in the current one if the drawing has none. Afterwards the user's document
// is the current one.
template <class Read>
Volo::ErrorStatus readInDocument(const XoDbDatabase* database, Read read) {
    XoApDocManager* const manager = xoapDocManager();
    XoApDocument* const document = manager ? manager->ownDocument(const_cast<XoDbDatabase*>(database)) : nullptr;
    if (!document || document == manager->curDocument())
        return read();
    const Volo::ErrorStatus switched = manager->setCurDocument(document);
    if (switched != Volo::ErrorStatus::Ok)
        return switched;
    const Volo::ErrorStatus status = read();
    manager->setCurDocument(manager->activeDocument());
    return status;
}

// The same with the document locked for writing. InvalidInput for a drawing without a document.
template <class Write>
Volo::ErrorStatus writeInDocument(const XoDbDatabase* database, Write write) {
    XoApDocManager* const manager = xoapDocManager();
    XoApDocument* const document = manager ? manager->ownDocument(const_cast<XoDbDatabase*>(database)) : nullptr;
    if (!document)
        return Volo::ErrorStatus::InvalidInput;
    if (document == manager->curDocument())
        return write();
    const Volo::ErrorStatus switched = manager->setCurDocument(document, XoApLock::Write);
    if (switched != Volo::ErrorStatus::Ok)
        return switched;
    const Volo::ErrorStatus status = write();
    manager->unlockDocument(document);
    manager->setCurDocument(manager->activeDocument());
    return status;
}

}  // namespace Zelu
