// Shows the properties of any product object whose own command group leaves that to another module. Its dialog is a
// modify dialog named "ZelUiObjectProperties".
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelCompanionPropertiesGroup : public ZelUiCmd {
public:
    ZelCompanionPropertiesGroup();  // Joins the command group manager for as long as it exists.
    ~ZelCompanionPropertiesGroup() override;

    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    int showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled) override;
};
