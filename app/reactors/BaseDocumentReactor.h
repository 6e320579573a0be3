// Follows the documents: their packets come and go with them, their dialogs and views are put away with them, and some
// commands may not start in them.
#pragma once

#include "host/ap/DocumentManager.h"

class ZelBaseDocumentReactor : public XoApDocManagerReactor {
    XO_CLASS(ZelBaseDocumentReactor)

public:
    void documentCreated(XoApDocument* document) override;
    void documentToBeDestroyed(XoApDocument* document) override;
    void lockModeWillChange(XoApDocument* document, int previousOwnMode, int ownMode, int mode,
                            const wchar_t* globalName) override;
    // Vetoes a command that must not run while something is edited in place, or in a drawing that bars the product's.
    void lockModeChanged(XoApDocument* document, int previousOwnMode, int ownMode, int mode,
                         const wchar_t* globalName) override;
    void documentBecameCurrent(XoApDocument* document) override;
    void documentToBeActivated(XoApDocument* document) override;
    void documentToBeDeactivated(XoApDocument* document) override;
    void documentActivated(XoApDocument* document) override;
};
