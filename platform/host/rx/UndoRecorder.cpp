/*
 * Gives the interface's destructor a body; its other methods are pure virtual.
 */
#include "host/rx/UndoRecorder.h"

XoUndoRecorder::~XoUndoRecorder() = default;
