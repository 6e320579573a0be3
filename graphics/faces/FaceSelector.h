// Asks the user to pick faces of solid objects. While Ctrl is held, the prompt repeats for further faces.
#pragma once

#include "graphics/faces/FaceSelectionMonitor.h"

struct ZelSelectedFaceInfo : ZelFaceOutline {
    XoDbObjectId entity;
};

class ZelUiFaceSelector {
public:
    ZelUiFaceSelector();
    virtual ~ZelUiFaceSelector() = default;
    ZelUiFaceSelector(const ZelUiFaceSelector&) = delete;
    ZelUiFaceSelector& operator=(const ZelUiFaceSelector&) = delete;

    // Appends to the chosen faces, which stay if the user cancels. The monitor keeps running until it is deleted.
    virtual void go();
    const std::vector<ZelSelectedFaceInfo>& chosenFaces() const { return m_chosenFaces; }  // In the order of picking.

    virtual void createMonitor();  // Replaces the present one.
    void deleteMonitor() { m_monitor.reset(); }
    ZelFaceSelectionMonitor* monitor() const { return m_monitor.get(); }
    virtual void drawChosenOutlines(int color);  // As screen vectors. Colour 0 erases them.

    // Hooks for derived selectors.
    virtual bool acceptEntity(XoDbObjectId) { return true; }
    virtual void beforePrompt() {}

    ZelRmCString message;
    bool edgeMode = false;  // See ZelFaceSelectionMonitor::setEdgeMode.

protected:
    std::unique_ptr<ZelFaceSelectionMonitor> m_monitor;

private:
    bool askForFace();

    std::vector<ZelSelectedFaceInfo> m_chosenFaces;
};
