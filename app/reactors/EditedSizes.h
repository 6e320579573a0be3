// Keeps the real size of objects in a reference edit between drawings of different units.
#pragma once

class XoDbIdMapping;
class XoDbLongTransaction;

enum class ZelEditDirection { CheckOut, CheckIn };

// Scales the copies by the transaction's size factor into the destination's unit, or back into the origin's.
void scaleWorkSetForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction);
// The same for the copied definitions only.
void scaleDefinitionsForUnits(const XoDbLongTransaction& transaction, ZelEditDirection direction);
// Call this after a check-in has copied styles and definitions of the destination to the origin, which lacked them.
// Converts these copies to the unit of the origin.
void scaleAddedDefinitions(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
