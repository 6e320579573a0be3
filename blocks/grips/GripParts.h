// Helpers for the grips of multi-view blocks.
#pragma once

#include <memory>

#include "base/grip/Grip.h"

class XoDbDatabase;
class ZelDbMvBlockRef;

namespace ZelBlockGrips {

// The styles of glyphs, and the shapes and flags of a grip's appearance.
enum GlyphStyle : int32_t { kPlainStyle = 0, kButtonStyle = 2, kScaleStyle = 3 };
enum Shape : int32_t { kPartShape = 0, kObjectShape = 5 };
enum Flags : uint16_t { kDraggedFlags = 64, kButtonFlags = 106, kSharedFlag = 32 };

bool isInLayout(const XoDbDatabase* db);
// Returns the location at which the reference is drawn for the current annotation scale.
XoGePoint3d insertionPointOf(const ZelDbMvBlockRef& reference);
// Gives the grip the point, and the reference's X and Y axes as its directions.
void placeGrip(ZelGrip& grip, const XoGePoint3d& point, const ZelDbMvBlockRef& reference);
// `glyph` is a ZelGripGlyph.
void setGlyph(ZelGrip& grip, int32_t glyph, GlyphStyle style = kPlainStyle);
// Draws the grip's glyph beside its point, in that direction, because another grip has the same point.
void standOff(ZelGrip& grip, const XoGeVector3d& direction);
// The appearance of a grip that edits a part of a reference. The variant distinguishes the grips of one reference.
ZelGripData partAppearance(int32_t variant, bool isAnnotative);
void drawAxes(ZelGrip& grip, ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize);

// Moves the grip by a typed distance along a fixed axis.
class AxisSetter : public ZelGripDimSetValue {
public:
    AxisSetter(ZelGrip* grip, const XoGeVector3d& axis) : ZelGripDimSetValue(grip), m_axis(axis) {}

    const XoGeVector3d& axis() const { return m_axis; }
    Volo::ErrorStatus moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset) override;

private:
    XoGeVector3d m_axis;
};

// Keeps the grip in the plane through its point, with a coordinate that can be typed for each of the two axes.
void dragInPlane(ZelGrip& grip, std::unique_ptr<AxisSetter> xSetter, std::unique_ptr<AxisSetter> ySetter,
                 const XoGeVector3d& viewDirection);

}  // namespace ZelBlockGrips
