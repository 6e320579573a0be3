/*
 * Sets up the placing of masks, and a variant that ties the placed masks to nodes of a host. The
 * variant's doDrag asks for the host before the ordinary drag starts and keeps its id in
 * m_nodeHostId. The shared anchor() reads that id, first for the mask being dragged and then for a
 * committed copy. A null id makes anchor() return early, so placing without a host takes the same
 * path.
 */
#include "blocks/masks/PromptMaskCreate.h"

#include "base/anchors/NodeAnchor.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/layout/Hosts.h"
#include "base/units/Ucs.h"
#include "blocks/create/BlockCreateTexts.h"
#include "host/db/Opened.h"
#include "ui/prompts/PrEntity.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

ZelUiPromptMaskCreate::ZelUiPromptMaskCreate()
    : ZelUiPromptGenericBlockCreateEx({.dictionaryKey = ZelDbMaskBlockDef::kDictionary,
                                       .definitionClass = &ZelDbMaskBlockDef::desc,
                                       .toolName = L"MaskBlockAdd",
                                       .matchMessage = ZelBlockCreateText::kPickMaskToMatch}) {}

void ZelUiPromptGenericBlockAnchorCreateEx::doDrag() {
    if (askForHost())
        ZelUiPromptMaskCreate::doDrag();
}

bool ZelUiPromptGenericBlockAnchorCreateEx::askForHost() {
    ZelUiPrEntity prompt(zelText(ZelBlockCreateText::kPickNodeHost), keywords().initGetString());
    prompt.addAllowedClass(ZelDbNodeHost::desc());
    prompt.setNullAllowed(true);
    int result = prompt.go();
    // A keyword does not end the question. Those up to kRotation are run, others are passed over,
    // and the prompt is shown again.
    for (; result == PromptResult::Keyword; result = prompt.go())
        if (int keyword = 0; keywords().findGlobal(prompt.input(), keyword) && keyword <= kRotation)
            runKeyword(keyword);
    if (const auto mask = object(); mask && result == PromptResult::Value) {
        m_nodeHostId = prompt.objectId();
        anchor(*mask, Zel::ucsToWcs(prompt.pickPoint()));  // so that it snaps to the nodes while it is dragged
    }
    return result != PromptResult::Cancelled;
}

void ZelUiPromptGenericBlockAnchorCreateEx::onCommitted(XoDbObjectId copy) {
    // Opened for writing because setAnchor changes the copy.
    if (const XoDbOpened<ZelDbBlockRef> mask(copy, XoDb::OpenMode::ForWrite); mask)
        anchor(*mask, insertionPoint());
}

// The mask keeps its rotation, and from now on turns with its host.
void ZelUiPromptGenericBlockAnchorCreateEx::anchor(ZelDbBlockRef& mask, const XoGePoint3d& point) const {
    const XoDbOpened<ZelDbNodeHost> host(m_nodeHostId);
    // Covers both a null id and a host that cannot be opened.
    if (!host)
        return;
    auto anchor = std::make_unique<ZelDbNodeAnchor>();
    anchor->setHost(m_nodeHostId);
    anchor->setHostIndex(host->nodeAt(point));
    anchor->setUseHostNormal(true);
    // The rotation must be read before setAnchor, which takes over the anchor and leaves this
    // pointer null.
    anchor->takeRotationOf(mask);
    zelBaseReportStatus(mask.setAnchor(std::move(anchor)));
}
