// Keeps the real size of objects in a reference edit between drawings of different units.
#pragma once

class XoDbIdMapping;
class XoDbLongTransaction;

enum class ZelEditDirection { CheckOut, CheckIn };

// Scales the copies by the transaction's size factor into the destination's unit, or back into the origin's.
void scaleWorkSetForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction);
// Converts what a check-in has copied beside these, such as definitions that the drawing of the originals lacked, to
// the unit of that drawing.
void convertAddedCopies(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
