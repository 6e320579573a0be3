// The commands and the context menu of layout curves.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelDbLayoutCurve;

class ZelUiCmdLayoutCurve : public ZelUiCmd {
public:
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    int showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
};

struct ZelLayoutCurveQuestions {
    bool asksForNodes = false;  // for a new curve, which has none yet
    bool usesDialog = false;    // what the dialog settles is not asked on the command line
};

// Asks for the layout mode and its values, and gives them to a curve that is in no drawing. Returns false if the user
// cancels or a value is refused; the curve may be half changed then.
bool modifyLayoutCurve(ZelDbLayoutCurve& curve, const ZelLayoutCurveQuestions& questions);
