// For calls that act in the document of a drawing, whichever document is current.
#pragma once

#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"

namespace Zelu {

// Makes the user's document current again. If the caller was working in a side drawing, that stays the working
// database.
inline void returnToActiveDocument(const XoApDocument* previous, XoDbDatabase* working) {
    xoapDocManager()->setCurDocument(xoapDocManager()->activeDocument());
    if (!previous || previous->database() != working)
        xodbHostApplicationServices()->setWorkingDatabase(working);
}

// Runs `read` in the drawing's document, or in the current one if the drawing has none. Afterwards the user's document
// is the current one.
template <class Read>
Volo::ErrorStatus readInDocument(const XoDbDatabase* database, Read read) {
    XoApDocManager* const manager = xoapDocManager();
    XoApDocument* const document = manager ? manager->ownDocument(const_cast<XoDbDatabase*>(database)) : nullptr;
    if (!document || document == manager->curDocument())
        return read();
    XoDbDatabase* const working = xodbHostApplicationServices()->workingDatabase();
    const XoApDocument* const previous = manager->curDocument();
    const Volo::ErrorStatus switched = manager->setCurDocument(document);
    if (switched != Volo::ErrorStatus::Ok)
        return switched;
    const Volo::ErrorStatus status = read();
    returnToActiveDocument(previous, working);
    return status;
}

// Like readInDocument, with the document locked for writing. Returns InvalidInput if the drawing has no document.
template <class Write>
Volo::ErrorStatus writeInDocument(const XoDbDatabase* database, Write write) {
    XoApDocManager* const manager = xoapDocManager();
    XoApDocument* const document = manager ? manager->ownDocument(const_cast<XoDbDatabase*>(database)) : nullptr;
    if (!document)
        return Volo::ErrorStatus::InvalidInput;
    if (document == manager->curDocument())
        return write();
    XoDbDatabase* const working = xodbHostApplicationServices()->workingDatabase();
    const XoApDocument* const previous = manager->curDocument();
    const Volo::ErrorStatus switched = manager->setCurDocument(document, XoApLock::Write);
    if (switched != Volo::ErrorStatus::Ok)
        return switched;
    const Volo::ErrorStatus status = write();
    manager->unlockDocument(document);
    returnToActiveDocument(previous, working);
    return status;
}

}  // namespace Zelu
