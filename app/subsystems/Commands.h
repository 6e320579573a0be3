// What the application needs of the general commands in ui/commands. The subsystem defines these functions.
#pragma once

#include <memory>

class ZelSpatialTreePointMonitor;
class ZelUiCmd;

std::shared_ptr<ZelSpatialTreePointMonitor> newSpatialTreeMonitor();
std::unique_ptr<ZelUiCmd> newObjRelGraphCommands();
std::unique_ptr<ZelUiCmd> newVersionInfoCommands();
std::unique_ptr<ZelUiCmd> newCourtesyMessageCommands();
std::unique_ptr<ZelUiCmd> newPurgeCommands();
std::unique_ptr<ZelUiCmd> newHelpLinkCommands();
std::unique_ptr<ZelUiCmd> newEntityCommands();
std::unique_ptr<ZelUiCmd> newZelCoreCommands();
