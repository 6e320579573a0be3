#pragma once

// Lets the running command fail because of an exception that can't go on, for instance out of a destructor. Call it
// only in a catch block.
void xorxBreakOffCommand();
