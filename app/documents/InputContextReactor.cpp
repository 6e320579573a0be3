/*
 * Notes how a document's prompts were answered. The last selection and an "Undo" at a point prompt
 * stay in this object; the choice of the object keyword during a UCS command goes into the
 * document's record as ucsKeywordPicked.
 */
#include "app/documents/InputContextReactor.h"

#include "app/documents/CoreDocumentData.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/ap/Document.h"
#include "host/ed/input/InputPoint.h"
#include "host/rx/ResultBuffer.h"

static bool isKeyword(int status, const wchar_t* keyword, std::wstring_view expected) {
    return status == XoResult::Keyword && keyword && keyword == expected;
}

ZelEdInputContextReactor::ZelEdInputContextReactor(XoApDocument* document) : m_document(document) {
    document->inputPointManager()->addInputContextReactor(this);
}

void ZelEdInputContextReactor::endPoint(int status, const XoGePoint3d&, const wchar_t* keyword) {
    // Each point prompt overwrites the answer, so picking a point after "Undo" resets it.
    m_wasUndoPicked = isKeyword(status, keyword, L"Undo");
}

void ZelEdInputContextReactor::beginKeyword(const wchar_t*) {
    // Forgets the previous answer, so that only the latest keyword prompt counts.
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(m_document))
        data->ucsKeywordPicked = false;
}

void ZelEdInputContextReactor::endKeyword(int status, const wchar_t* keyword) {
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(m_document);
    if (data && data->ucsInProgress && isKeyword(status, keyword, Zel::kUcsObjectKeyword))
        data->ucsKeywordPicked = true;
}

void ZelEdInputContextReactor::endSelection(int, const XoDbObjectIdArray& ids) {
    m_lastSelection = ids;
}

void ZelEdInputContextReactor::beginQuiescent() {
    // There may be no deferred updates for the drawing.
    if (ZelUpdateController* updates = zelBaseDeferredUpdates(zelBaseSession(), m_document->database()))
        updates->editorIdle();
}
