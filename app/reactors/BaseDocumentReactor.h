// Creates and deletes the data of documents, saves and restores their dialogs and views when the user switches between
// them, and vetoes commands that must not start.
#pragma once

#include "host/ap/DocumentManager.h"

class ZelBaseDocumentReactor : public XoApDocManagerReactor {
    XO_CLASS(ZelBaseDocumentReactor)

public:
    void documentCreated(XoApDocument* document) override;
    void documentToBeDestroyed(XoApDocument* document) override;
    void lockModeWillChange(XoApDocument* document, int previousOwnMode, int ownMode, int mode,
                            const wchar_t* globalName) override;
    // Vetoes commands that must not run during an in-place edit, and product commands in drawings that bar them.
    void lockModeChanged(XoApDocument* document, int previousOwnMode, int ownMode, int mode,
                         const wchar_t* globalName) override;
    void documentBecameCurrent(XoApDocument* document) override;
    void documentToBeActivated(XoApDocument* document) override;
    void documentToBeDeactivated(XoApDocument* document) override;
    void documentActivated(XoApDocument* document) override;
};
