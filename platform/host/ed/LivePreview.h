// While the user looks through the values of a property the host shows the selected objects with each of them, unless
// somebody objects.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "host/rx/ReactorList.h"

class XoEdLivePreviewContext {
public:
    explicit XoEdLivePreviewContext(bool isOfCommand = false) : m_isOfCommand(isOfCommand) {}
    virtual ~XoEdLivePreviewContext() = default;
    virtual bool isOfCommand() const { return m_isOfCommand; }  // the running command asks for it, not a palette

private:
    bool m_isOfCommand;
};

class XoEdLivePreviewReactor : public XoListedReactor {
public:
    virtual ~XoEdLivePreviewReactor() = default;
    // Anything but Ok refuses the preview.
    virtual Volo::ErrorStatus previewRequest(XoEdLivePreviewContext*, void* /*argument*/) {
        return Volo::ErrorStatus::Ok;
    }
};

void xoedAddLivePreviewReactor(XoEdLivePreviewReactor* reactor);
void xoedRemoveLivePreviewReactor(XoEdLivePreviewReactor* reactor);
// Asks everybody: Ok, or the first refusal.
Volo::ErrorStatus xoedRequestLivePreview(XoEdLivePreviewContext* context, void* argument = nullptr);
