// What the application needs of the export to plain drawings and packaging. The subsystem defines these functions.
#pragma once

#include <memory>

class ZelBundlorManager;
class ZelUiCmd;

// Adds the callbacks that export drawings during packaging, in the order in which they are called.
void addExportPackaging(ZelBundlorManager& manager);
void removeExportPackaging(ZelBundlorManager& manager);
void registerBundlorHandlers();
void unregisterBundlorHandlers();
std::unique_ptr<ZelUiCmd> newExportToMorvaneCommands();
