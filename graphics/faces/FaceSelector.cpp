/*
 * Runs the prompt that collects faces. go() creates the monitor, which tracks the face under the
 * cursor during each prompt, and askForFace stores a copy of its highlight with the entity. Object
 * snaps are off from before the first prompt until the loop ends.
 */
#include "graphics/faces/FaceSelector.h"

#include "base/units/Ucs.h"
#include "host/gs/Screen.h"
#include "ui/prompts/PromptValues.h"
#include "util/text/CoreTexts.h"

namespace {
constexpr int32_t kSelectFaceText = 24027;
}

ZelUiFaceSelector::ZelUiFaceSelector() : message(zelText(kSelectFaceText)) {}

void ZelUiFaceSelector::createMonitor() {
    deleteMonitor();
    m_monitor = std::make_unique<ZelFaceSelectionMonitor>(this);
}

// Returns false if the user cancels.
bool ZelUiFaceSelector::askForFace() {
    beforePrompt();
    ZelUiPromptPoint prompt(message);
    const int result = prompt.go();
    if (result == PromptResult::Value && m_monitor->highlight())
        m_chosenFaces.push_back({*m_monitor->highlight(), m_monitor->entity()});
    return result == PromptResult::Value || result == PromptResult::Empty;
}

void ZelUiFaceSelector::go() {
    createMonitor();
    // A derived createMonitor may leave no monitor.
    if (!m_monitor)
        return;
    m_monitor->setEdgeMode(edgeMode);
    m_monitor->saveAndClearSnapModes();
    // Clearing between prompts keeps a point picked off any face from adding the previous face
    // again.
    while (askForFace() && Zel::isKeyDownControl())
        m_monitor->clear();
    m_monitor->restoreSnapModes();
}

void ZelUiFaceSelector::drawChosenOutlines(int color) {
    for (const ZelSelectedFaceInfo& face : m_chosenFaces) {
        // The profile is flat, so its points get Z = 0 in the face's frame before they are taken
        // to the UCS.
        const XoGeMatrix3d toUcs = Zel::worldToUcsMatrix() * face.frame;
        const auto inUcs = [&](const XoGePoint2d& point) { return toUcs * XoGePoint3d(point.x, point.y, 0); };
        for (int ring = 0; ring < face.profile.ringCount(); ++ring)
            for (const ZelGeSegment& segment : face.profile.ringAt(ring)->segments())
                xoedGrDraw(inUcs(segment.start()), inUcs(segment.end()), color, color != 0);
    }
}
