/*
 * Keeps one list of reactors for the whole program and puts each preview request to them.
 */
#include "host/ed/LivePreview.h"

static XoReactorList<XoEdLivePreviewReactor>& reactors() {
    static XoReactorList<XoEdLivePreviewReactor> list;
    return list;
}

void xoedAddLivePreviewReactor(XoEdLivePreviewReactor* reactor) {
    reactors().add(reactor);
}
void xoedRemoveLivePreviewReactor(XoEdLivePreviewReactor* reactor) {
    reactors().remove(reactor);
}

Volo::ErrorStatus xoedRequestLivePreview(XoEdLivePreviewContext* context, void* argument) {
    auto status = Volo::ErrorStatus::Ok;
    reactors().notify([&](XoEdLivePreviewReactor& reactor) {
        // Once a reactor has refused, later ones are skipped, so a later Ok can't overwrite the
        // refusal.
        if (status == Volo::ErrorStatus::Ok)
            status = reactor.previewRequest(context, argument);
    });
    return status;
}
