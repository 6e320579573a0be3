// The engine behind Subtract, Crop, Obscure, Merge, Trim and Divide. It cuts targets with a boundary or a line, and
// replaces them by the pieces that the operation keeps. The first piece keeps the id of the target, and all pieces keep
// the data that is attached to it. Hatches and product entities take the new shape instead. What a cut leaves whole
// stays unchanged; a merge also takes in shapes that the boundary does not meet.
#pragma once

#include "ui/cmd/DraftingToolRequests.h"

class XoDbEntity;

// The two requests of a division keep one side of the line each. Linework that lies on the line itself belongs to only
// one of them: to the one with the linework before or after it, or else to the first.
enum class ZelLineworkHalf : uint8_t { None, First, Second };

// Asks for a rectangle if the request has no boundary. Only Done changes the drawing.
//
// A target is left unchanged if it is locked, is tilted against the boundary, has no linework, or cannot take the
// result. Such targets are appended to `skipped`; a block reference is appended if nothing inside it could be cut. The
// boundary is then kept even if it was to be erased, because the skipped targets may have been meant to take it up.
ZelLineworkResult lineworkOperation(const ZelUiDraftingToolCmdParams* request, XoDbObjectIdArray* skipped = nullptr,
                                    ZelLineworkHalf half = ZelLineworkHalf::None);

// Returns true if the line does not divide the target, which can be a block reference. Returns false if nothing in the
// target can be cut.
bool isOnOneSide(XoDbObjectId target, const XoGeLine2d& line, const XoGeMatrix3d& planeToWorld);

// Adds each segment of `shape` that lies inside `boundary` as a hidden curve, transformed by `profileTransform` and
// then by `plane`, and clears the keep flags of the boundary. Returns false if the two share no area or a curve cannot
// be added. A hatch gets no hidden curves and returns true.
bool hideInsideProfile(const XoDbEntity& source, const ZelGeProfile& shape, ZelGeProfile& boundary,
                       const XoGeMatrix3d& profileTransform, const XoGeMatrix3d& plane, XoDbObjectId owner,
                       XoDbObjectIdArray& newPieces);

// Returns true if a ring of one profile touches a ring of the other.
bool hasProfileOverlap(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol = XoGeContext::gTol);

// Returns true if the XY planes of the two frames are parallel. `isSameSense` is then false if one is the mirror image
// of the other.
bool comparePlaneMatrices(const XoGeMatrix3d& a, const XoGeMatrix3d& b, bool& isSameSense);
