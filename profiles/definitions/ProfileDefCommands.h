// The commands on profile definitions: the named shapes of a drawing.
#pragma once

#include <optional>

#include "base/geometry/Profile.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/definitions/ScrStyle.h"

// The base of the command groups whose definitions are profile definitions.
class ZelUiCmdProfileDefBase : public ZelUiCmd {
public:
    int setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly) override;
};

class ZelUiCmdProfileDef : public ZelUiCmdProfileDefBase {
public:
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;

    static void profile();  // offers the next two as keywords
    static void profileAsPolyline();
    static void profileDefine();
    static void profileDefineCmdLine();

    // Lets the user choose a definition of the working drawing in a dialog. Returns null after a cancel, and with a
    // message if there is none.
    static XoDbObjectId chooseDefinition();

    struct Placement {
        ZelGeProfile profile;  // with the definition's insertion point at the origin
        XoGeMatrix3d toWorld;  // the axes of the UCS, at the point that the user gave
    };
    // Asks for a definition and for the point at which to place it.
    static std::optional<Placement> askForPlacement();
};

class ZelUiScrProfileDef : public ZelUiScrStyle {
public:
    ZelUiScrProfileDef();  // for the working drawing
    void edit(XoDbObjectId definition) override;
    std::unique_ptr<ZelDbDefDictionary> createDictionary(XoDbDatabase* db) const override;
};
