// While the user browses the possible values of a property, the host previews each one on the selected objects. A
// reactor can refuse the preview.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "host/rx/ReactorList.h"

class XoEdLivePreviewContext {
public:
    explicit XoEdLivePreviewContext(bool isOfCommand = false) : m_isOfCommand(isOfCommand) {}
    virtual ~XoEdLivePreviewContext() = default;
    // True if the running command requests the preview, and false if a palette does.
    virtual bool isOfCommand() const { return m_isOfCommand; }

private:
    bool m_isOfCommand;
};

class XoEdLivePreviewReactor : public XoListedReactor {
public:
    virtual ~XoEdLivePreviewReactor() = default;
    // Any status except Ok refuses the preview.
    virtual Volo::ErrorStatus previewRequest(XoEdLivePreviewContext*, void* /*argument*/) {
        return Volo::ErrorStatus::Ok;
    }
};

void xoedAddLivePreviewReactor(XoEdLivePreviewReactor* reactor);
void xoedRemoveLivePreviewReactor(XoEdLivePreviewReactor* reactor);
// Asks all reactors, and returns Ok or the status of the first refusal.
Volo::ErrorStatus xoedRequestLivePreview(XoEdLivePreviewContext* context, void* argument = nullptr);
