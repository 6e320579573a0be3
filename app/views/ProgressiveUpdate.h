// Keeps the user interface responsive while many objects are drawn anew: a timer has the base library draw one slice
// after the other.
#pragma once

#include "host/ed/EditorReactors.h"

class CWnd;

// Starts the timer, or starts it over, and answers its id. It ends with the last slice.
uintptr_t zelStartProgressiveUpdate(CWnd* view);
void zelStopProgressiveUpdate();  // in all documents

// Tells the base library while drawings are put out in a format that wants everything drawn in another way.
class ZelCommandStackReactorProgressiveUpdate : public XoEdCommandStackReactor {
    XO_CLASS(ZelCommandStackReactorProgressiveUpdate)

public:
    void commandWillStart(XoEdCommand* command) override;
    void commandEnded(XoEdCommand* command) override;
};
