// Locks a document for writing under a command name, for the length of a scope. What is changed meanwhile is one undo
// step. A lock inside another one on the same document does nothing. The document can be closed meanwhile.
#pragma once

#include <cstdint>

#include "host/rx/ErrorStatus.h"

class XoApDocument;

class ZelDiDocumentLock {
public:
    ZelDiDocumentLock(const wchar_t* globalName, const wchar_t* localName, XoApDocument* document);
    ~ZelDiDocumentLock();
    ZelDiDocumentLock(const ZelDiDocumentLock&) = delete;
    ZelDiDocumentLock& operator=(const ZelDiDocumentLock&) = delete;

    // NoCurrentDocument for a null document, or the host's refusal.
    Volo::ErrorStatus status() const { return m_status; }

private:
    XoApDocument* m_lockedDocument = nullptr;  // null unless this is the outermost lock
    uint32_t m_drawingNumber = 0;              // shows whether the document is still open
    Volo::ErrorStatus m_status = Volo::ErrorStatus::Ok;
};
