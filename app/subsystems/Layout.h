// What the application needs of layout curves and grids. The subsystem defines these functions.
#pragma once

class ZelUiCmd;

void addLayoutCurveGrips();
ZelUiCmd* newLayoutGrid2dCommands();
ZelUiCmd* newLayoutGrid3dCommands();
ZelUiCmd* newLayoutCurveCommands();
