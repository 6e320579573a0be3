// Keeps dimensions and leaders as they look while their reference is edited. They take sizes from a dimension style,
// which no transformation scales, and the two drawings can have different styles of the same name.
#pragma once

class XoDbIdMapping;
class XoDbLongTransaction;

// Call this when a check-out has placed the copies.
void keepDimensionsOfCopies(const XoDbLongTransaction& transaction);
// Call this when a check-in has copied objects to the drawing of the originals, or to a trial drawing.
void keepDimensionsOfOriginals(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
