#pragma once

class XoDbLongTransaction;

// Brings what a reference edit has copied to the unit of the drawing that it was copied into, or back again before it
// goes home. `factor` is how long a unit of the reference is there.
void zelChangeEditedSizes(const XoDbLongTransaction& transaction, double factor, bool isWayBack);
