// Where an attribute of a multi-view block reference is drawn. Points and directions are in world coordinates, found
// with the matrix that draws the attribute, and directions have unit length.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "blocks/grips/MvBlockEditStates.h"
#include "host/ge/Matrix3d.h"
#include "system/text/Text.h"

class XoDbAttribute;
class ZelDbMvBlockRef;

struct ZelMvAttributeRecord {
    // Returns the attributes that are shown from that direction, under the drawing's attribute mode.
    static std::vector<ZelMvAttributeRecord> shownBy(const ZelDbMvBlockRef& reference, const XoGeVector3d& toViewer);
    static std::optional<ZelMvAttributeRecord> of(const ZelDbMvBlockRef& reference, const ZelMvAttributeKey& key);

    ZelMvAttributeKey key;
    ZelRmCString prompt;
    XoGeMatrix3d toWorld;
    XoGePoint3d referencePoint;                   // where the view block is inserted
    XoGePoint3d anchor;                           // the alignment point of justified text, else its position
    XoGeVector3d xDirection, yDirection, normal;  // of the text's plane, whatever its rotation
    XoGeVector3d along, up;                       // as the text reads
    double textScale = 1;                         // world length of one unit along the text
    double width = 0, height = 0;                 // of multi-line text, in world lengths
    int horizontalMode = 0, verticalMode = 0;
    bool isPositionLocked = false, isMultiLine = false;
    bool isTwoPointFit = false;  // aligned or fitted between two points, which set its rotation
};

// The nine points of a text's box that it can be justified to, numbered row by row from the top left.
namespace ZelJustification {

inline constexpr int kCount = 9;
using Points = std::array<XoGePoint3d, kCount>;

XoGePoint3d anchorOf(const XoDbAttribute& text);
int of(const XoDbAttribute& text);
// In the coordinates of the text's block; nothing for an empty text.
std::optional<Points> pointsOf(const XoDbAttribute& text);
// Without `keepsBox` the anchor stays and the text moves.
void apply(XoDbAttribute& text, int justification, bool keepsBox);

}  // namespace ZelJustification
