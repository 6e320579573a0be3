// What the application needs of mask blocks. The subsystem defines these functions.
#pragma once

#include <memory>

class ZelUiCmd;

std::unique_ptr<ZelUiCmd> newMaskBlockCommands();
