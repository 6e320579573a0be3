// Keeps the real size of objects in a reference edit between drawings of different units.
#pragma once

class XoDbLongTransaction;

enum class ZelEditDirection { CheckOut, CheckIn };

// Scales the copies by the transaction's size factor into the destination's unit, or back into the origin's.
void scaleWorkSetForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction);
// The same for the copied definitions only.
void scaleDefinitionsForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction);
