/*
 * Registers the filter with the current document and adjusts one bit of a system variable. The
 * destructor undoes both.
 */
#include "ui/prompts/RolloverReactor.h"

#include "host/ap/DocumentManager.h"
#include "util/documents/SysVarStack.h"

namespace {
constexpr const wchar_t* kPreview = L"PREVIEWFILTER";
constexpr int kLeavesOutLocked = 1;
}  // namespace

ZelEdRolloverReactor::ZelEdRolloverReactor(XoEdSSGetFilter* filter, bool leavesOutLocked)
    : m_document(xoapDocManager()->curDocument()), m_filter(filter) {
    addSSgetFilterInputContextReactor(m_document, m_filter);
    int preview = 0;
    if (Zelu::getSysVar(kPreview, preview) != Volo::ErrorStatus::Ok)
        return;
    // Only this bit changes: 4 becomes 5 to leave locked objects out, and 5 becomes 4 to include
    // them.
    const int wanted = leavesOutLocked ? preview | kLeavesOutLocked : preview & ~kLeavesOutLocked;
    if (wanted != preview) {
        m_savedPreview = preview;
        Zelu::setSysVar(kPreview, wanted);
    }
}

ZelEdRolloverReactor::~ZelEdRolloverReactor() {
    if (m_savedPreview)
        Zelu::setSysVar(kPreview, *m_savedPreview);
    // Once the document is closed, its pointer must not be used.
    if (xoapDocManager()->isOpen(m_document))
        removeSSgetFilterInputContextReactor(m_document, m_filter);
}
