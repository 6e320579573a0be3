// Turns signals into flags, so that the program ends in order and removes its lock files.
#pragma once

namespace Signals {

// Hang-up, termination, a broken pipe and Ctrl-C then request a stop. If the program has not ended a few seconds later,
// it is killed.
void install();
bool isStopRequested();

// While this is on, Ctrl-C requests a cancel instead of a stop.
void setInterruptCancels(bool cancels);
bool takeCancel();  // Returns true once for each request.

// Returns true once after the process was suspended and continued.
bool takeContinued();

// Waits until the descriptor can be read. Returns false if one of the above requests is pending or arrives first.
bool waitForInput(int descriptor);

}  // namespace Signals
