// Keeps the user interface responsive while many objects are redrawn: the base library redraws them in slices, one on
// each tick of a timer.
#pragma once

#include "host/ed/EditorReactors.h"

class CWnd;

// Starts or restarts the timer and returns its id. The timer stops after the last slice.
uintptr_t zelStartProgressiveUpdate(CWnd* view);
void zelStopProgressiveUpdate();  // in all documents

// Notifies the base library while a drawing is exported to a format for which objects are drawn differently.
class ZelCommandStackReactorProgressiveUpdate : public XoEdCommandStackReactor {
    XO_CLASS(ZelCommandStackReactorProgressiveUpdate)

public:
    void commandWillStart(XoEdCommand* command) override;
    void commandEnded(XoEdCommand* command) override;
};
