/*
 * Holds a write lock and an open undo mark from constructor to destructor. The shared set of
 * locked documents reveals a nested lock, which keeps m_lockedDocument null, so its destructor
 * returns at once and the outermost lock alone ends the mark and unlocks.
 */
#include "styles/DocumentLock.h"

#include <set>

#include "host/ap/Automation.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"

using Volo::ErrorStatus;

static std::set<const XoApDocument*> lockedDocuments;

ZelDiDocumentLock::ZelDiDocumentLock(const wchar_t* globalName, const wchar_t* localName, XoApDocument* document) {
    if (!document)
        m_status = ErrorStatus::NoCurrentDocument;
    if (!document || lockedDocuments.contains(document))
        return;
    constexpr bool kPrompt = false;
    m_status = xoapDocManager()->lockDocument(document, XoApLock::Write, globalName, localName, kPrompt);
    if (m_status != ErrorStatus::Ok)
        return;
    m_lockedDocument = document;
    m_drawingNumber = document->database()->number();
    lockedDocuments.insert(document);
    document->automation()->startUndoMark();
}

ZelDiDocumentLock::~ZelDiDocumentLock() {
    if (!m_lockedDocument)
        return;
    lockedDocuments.erase(m_lockedDocument);
    // The pointer is followed only once isOpen has accepted it. The number is compared as well,
    // since another document could have been opened at the same address.
    if (!xoapDocManager()->isOpen(m_lockedDocument) || m_lockedDocument->database()->number() != m_drawingNumber)
        return;
    m_lockedDocument->automation()->endUndoMark();
    xoapDocManager()->unlockDocument(m_lockedDocument);
}
