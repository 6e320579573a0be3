// What the application needs of mask blocks. The subsystem defines these functions.
#pragma once

class ZelUiCmd;

ZelUiCmd* newMaskBlockCommands();
