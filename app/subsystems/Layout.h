// What the application needs of layout curves and grids. The subsystem defines these functions.
#pragma once

#include <memory>

class ZelUiCmd;

void addLayoutCurveGrips();
std::unique_ptr<ZelUiCmd> newLayoutGrid2dCommands();
std::unique_ptr<ZelUiCmd> newLayoutGrid3dCommands();
std::unique_ptr<ZelUiCmd> newLayoutCurveCommands();
