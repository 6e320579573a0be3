// What the application needs of the general commands in ui/commands. The subsystem defines these functions.
#pragma once

#include <memory>

class ZelSpatialTreePointMonitor;
class ZelUiCmd;

std::shared_ptr<ZelSpatialTreePointMonitor> newSpatialTreeMonitor();
ZelUiCmd* newObjRelGraphCommands();
ZelUiCmd* newVersionInfoCommands();
ZelUiCmd* newCourtesyMessageCommands();
ZelUiCmd* newPurgeCommands();
ZelUiCmd* newHelpLinkCommands();
ZelUiCmd* newEntityCommands();
ZelUiCmd* newZelCoreCommands();
