/*
 * Builds the grips that edit the attributes of a multi-view block reference: buttons that switch
 * edit states, and grips that move, turn, widen or justify one attribute. Each attribute grip sets
 * itself up from a world-space record, which it keeps as it was at construction. Drags reach
 * moveObject as world offsets, and typed values come in through setter objects. Both end in
 * changeText, which finds the attribute again by the record's key and hands it to a small change
 * function. That function converts world values to the block's coordinates. Previews work on a
 * clone, so drawing leaves the reference unchanged.
 */
#include "blocks/grips/MvBlockAttributeGrips.h"

#include <cmath>

#include "base/blocks/MvBlockRef.h"
#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/grip/GripManager.h"
#include "base/grip/WinMessageHandler.h"
#include "blocks/grips/BlockGripTexts.h"
#include "blocks/grips/GripParts.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/constraints/ConstrainToCircle.h"
#include "grips/constraints/ConstrainToLinePiece.h"
#include "grips/dimensions/DimensionsAngle.h"
#include "grips/dimensions/DimensionsLength.h"
#include "host/db/Opened.h"
#include "host/ed/Variables.h"
#include "host/ed/input/UnitText.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using namespace ZelBlockGrips;
using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefBase, ZelGrip, xorxMake<ZelGripMvBlockRefBase>)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefEditAttributes, ZelGripMvBlockRefBase, xorxMake<ZelGripMvBlockRefEditAttributes>,
                    ZelClassIcon::EditAttributes)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefAttributeBase, ZelGripMvBlockRefBase, xorxMake<ZelGripMvBlockRefAttributeBase>)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefAttributeLocation, ZelGripMvBlockRefAttributeBase,
                    xorxMake<ZelGripMvBlockRefAttributeLocation>, ZelClassIcon::Attribute)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefAttributeRotation, ZelGripMvBlockRefAttributeBase,
                    xorxMake<ZelGripMvBlockRefAttributeRotation>, ZelClassIcon::Attribute)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefAttributeWidth, ZelGripMvBlockRefAttributeBase,
                    xorxMake<ZelGripMvBlockRefAttributeWidth>, ZelClassIcon::AttributeWidth)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefAttributeJustification, ZelGripMvBlockRefAttributeBase,
                    xorxMake<ZelGripMvBlockRefAttributeJustification>, ZelClassIcon::AttributeJustification)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefEditAttributeJustification, ZelGripMvBlockRefAttributeBase,
                    xorxMake<ZelGripMvBlockRefEditAttributeJustification>, ZelClassIcon::AttributeJustification)

namespace {

constexpr int32_t kEditAttributesVariant = 2;
constexpr double kRotationArm = 4;  // in grip sizes
constexpr int kPreviewColor = 254, kBoxColor = 4;

// Draws in the style of previews for as long as it lives.
class PreviewStyle {
public:
    PreviewStyle(ZelGrip& grip, ZelStreamVolo* stream, int color) : m_marker(&grip), m_stream(stream) {
        m_marker.pushStyle(stream);
        stream->pushColor(color);
    }
    // Pops in the reverse order of the pushes, so an instance must end before anything pushed
    // earlier on the stream is popped.
    ~PreviewStyle() {
        m_stream->popColor();
        m_marker.popStyle(m_stream);
    }

private:
    ZelGripAdditionalGraphicsLocationStandardMarker m_marker;
    ZelStreamVolo* m_stream;
};

// Only a positive status refuses the click. Zero and negative ones answer with a rebuild of the
// grips.
int32_t answerToSwitch(int32_t status) {
    return status > 0 ? ZelGrip::kRefused : ZelGrip::kRebuild;
}

bool isOrthoOn() {
    resbuf value;
    // A variable that cannot be read counts as ortho being off.
    return xoedGetVar(L"ORTHOMODE", &value) == XoResult::Normal && value.int16 == 1;
}

// Typed coordinates count from the insertion point of the view block.
void workInTextPlane(ZelGrip& grip, const ZelMvAttributeRecord& record) {
    // The origin is the insertion point dropped perpendicularly onto the text's plane. With normal
    // Z, an anchor at (5,5,3) and an insertion point at (1,1,0), it is (1,1,3), so the anchor
    // reads as 4,4 in this plane.
    const XoGePoint3d origin = record.anchor + (record.referencePoint - record.anchor).orthoProject(record.normal);
    grip.setWorkingPlane(
        ZelRefPtr<ZelWorkingPlane>(new ZelWorkingPlaneUCS(XoGePlane(origin, record.xDirection, record.yDirection))));
}

class ZelGripDimSetValueMvBlkRefAttrbLocationX : public AxisSetter {
public:
    using AxisSetter::AxisSetter;
};

class ZelGripDimSetValueMvBlkRefAttrbLocationY : public AxisSetter {
public:
    using AxisSetter::AxisSetter;
};

// Turns the text so that it runs in the direction, which is given in the world. With unequal scale factors, its angle
// in the view block differs from the one that the user sees.
ErrorStatus turnAlong(XoDbAttribute& text, const ZelMvAttributeRecord& record, const XoGeVector3d& direction) {
    // The projection removes what lies along the normal, so the angle is measured within the
    // text's plane. With scale factors 2 in X and 1 in Y, a world direction of (1,1) becomes
    // (0.5,1) here: 45 degrees on screen is stored as about 63.4.
    const XoGeVector3d inBlock = (record.toWorld.inverse() * direction).orthoProject(text.normal());
    // angleTo can return a full turn for a direction on the axis itself, and fmod folds that to 0.
    return text.setRotation(std::fmod(text.normal().perpVector().angleTo(inBlock, text.normal()), ZelGe::fullTurn));
}

// Takes a typed angle, counted from the record's X direction about its normal, the same zero that
// the angle dimension shows. It keeps a plain reference to the grip and reads the record at each
// call, so it must not outlive the grip.
class ZelGripDimSetValueMvBlkRefAttrbRotation : public ZelGripDimSetValue {
public:
    explicit ZelGripDimSetValueMvBlkRefAttrbRotation(ZelGripMvBlockRefAttributeBase& owner)
        : ZelGripDimSetValue(&owner), m_owner(owner) {}

    ErrorStatus setValue(XoDbEntity* object, double value) override {
        const ZelMvAttributeRecord& record = m_owner.record();
        return m_owner.changeText(object, [&](XoDbAttribute& text) {
            return turnAlong(text, record, record.xDirection.rotateBy(value, record.normal));
        });
    }

private:
    const ZelGripMvBlockRefAttributeBase& m_owner;
};

// Takes a typed width in world length and divides it by textScale, because the attribute stores
// its width in its block's units: 20 typed at scale 2 stores 10. Like the rotation setter, it must
// not outlive its grip.
class ZelGripDimSetValueMvBlockRefAttributeWidthNew : public ZelGripDimSetValue {
public:
    explicit ZelGripDimSetValueMvBlockRefAttributeWidthNew(ZelGripMvBlockRefAttributeBase& owner)
        : ZelGripDimSetValue(&owner), m_owner(owner) {}

    ErrorStatus setValue(XoDbEntity* object, double value) override {  // the attribute refuses a negative width
        return m_owner.changeText(
            object, [&](XoDbAttribute& text) { return text.setMultiLineWidth(value / m_owner.record().textScale); });
    }

private:
    const ZelGripMvBlockRefAttributeBase& m_owner;
};

}  // namespace

// --- The base classes ---

ZelGripMvBlockRefBase::ZelGripMvBlockRefBase(const ZelMvGripRequest& request)
    : ZelGrip(request.factory, &request.reference),
      m_scale(request.reference),
      m_isAnnotative(request.reference.isAnnotative()) {}

// An annotative reference matches at whatever scale is current. Otherwise the grip belongs to the
// scale it was made for, and changeText ignores the object once that has changed.
bool ZelGripMvBlockRefBase::matchesObject(const ZelDbMvBlockRef& reference) const {
    return m_isAnnotative || m_scale.isCurrentFor(reference);
}

void ZelGripMvBlockRefBase::viewportDraw(XoGiViewportDraw* context) {
    if (m_scale.isDrawnIn(*context))
        ZelGrip::viewportDraw(context);
}

void ZelGripMvBlockRefBase::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    ZelGrip::setGripStatus(object, status);
    m_scale.noteStatus(object, status);
}

// Starts with the reference's directions at the text's anchor. Derived constructors run afterwards
// and replace the point or directions where their grip sits elsewhere or follows the text.
ZelGripMvBlockRefAttributeBase::ZelGripMvBlockRefAttributeBase(const ZelMvGripRequest& request,
                                                               const ZelMvAttributeRecord& record, int32_t variant)
    : ZelGripMvBlockRefBase(request), m_record(record) {
    m_appearance = partAppearance(variant, request.reference.isAnnotative());
    placeGrip(*this, record.anchor, request.reference);
}

// Every change to the text by drag, typed value or click passes through here. An object that is
// not a multi-view block reference gives NullObject. A reference at another scale or without this
// attribute gives Ok with nothing changed, so such an object does not count as a failure.
ErrorStatus ZelGripMvBlockRefAttributeBase::changeText(XoDbEntity* object,
                                                       const std::function<ErrorStatus(XoDbAttribute&)>& change) const {
    auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    if (!reference)
        return ErrorStatus::NullObject;
    if (!matchesObject(*reference) || !reference->attribute(m_record.key.viewBlock, m_record.key.index))
        return ErrorStatus::Ok;
    // The attribute is known to exist by now, so null here means that it could not be had for
    // writing.
    XoDbAttribute* const text = reference->writableAttribute(m_record.key.viewBlock, m_record.key.index);
    return text ? change(*text) : ErrorStatus::NotOpenForWrite;
}

// Returns a clone that the caller owns and may alter freely for a preview, or null if the
// reference cannot be opened or no longer has the attribute.
std::unique_ptr<XoDbAttribute> ZelGripMvBlockRefAttributeBase::copyOfText() const {
    const XoDbOpened<ZelDbMvBlockRef> reference(objectId());
    const ZelMvBlockAttribute* const attribute =
        reference ? reference->attribute(m_record.key.viewBlock, m_record.key.index) : nullptr;
    return std::unique_ptr<XoDbAttribute>(attribute ? xoCast<XoDbAttribute>(attribute->text->clone()) : nullptr);
}

// --- Buttons ---

ZelGripMvBlockRefEditAttributes::ZelGripMvBlockRefEditAttributes(const ZelMvGripRequest& request, ZelGripButton form)
    : ZelGripMvBlockRefBase(request), m_form(form) {
    m_toolTip = zelText(form == ZelGripButton::Enter ? Text::kEditAttributes : Text::kExitEditAttributes);
    m_appearance = ZelGripData(kObjectShape, kPlainStyle, kEditAttributesVariant, kButtonFlags);
    if (request.reference.isAnnotative())
        m_appearance.flags |= ZelGripData::kAnnotative;
    placeGrip(*this, insertionPointOf(request.reference), request.reference);
    setGlyph(*this, ZelGripGlyph::Square, kButtonStyle);
    // Reads the Y direction that placeGrip has just set, so the order matters. The button ends up
    // below the insertion point as the reference is turned.
    standOff(*this, -yDirection());
}

// The exit form leaves the edit state altogether, unlike the justification button, which steps
// back to attribute editing.
int32_t ZelGripMvBlockRefEditAttributes::onClick() {
    return answerToSwitch(m_form == ZelGripButton::Enter ? enterEditState(new ZelEditStateGripEditAttribute)
                                                         : leaveEditState());
}

ZelGripMvBlockRefEditAttributeJustification::ZelGripMvBlockRefEditAttributeJustification(
    const ZelMvGripRequest& request, const ZelMvAttributeRecord& record, int32_t variant, ZelGripButton form)
    : ZelGripMvBlockRefAttributeBase(request, record, variant), m_form(form) {
    m_toolTip = zelText(form == ZelGripButton::Enter ? Text::kEditJustification : Text::kExitEditJustification);
    // Replaces the reference's directions with those of the text's plane, which can differ in
    // another view block.
    setXDirection(record.xDirection);
    setYDirection(record.yDirection);
    setGlyph(*this, ZelGripGlyph::Square, kButtonStyle);
    // Points diagonally up and back from the start of the text: for text that reads along (1,0)
    // with up (0,1), about (-0.71,0.71).
    standOff(*this, (record.up - record.along).normal());
}

// Justification editing is nested in attribute editing. Entering it passes the attribute's key, so
// the state applies to this text alone, and leaving it enters the attribute state again.
int32_t ZelGripMvBlockRefEditAttributeJustification::onClick() {
    if (m_form == ZelGripButton::Enter)
        return answerToSwitch(enterEditState(new ZelEditStateGripEditAttributeJustification(record().key)));
    return answerToSwitch(enterEditState(new ZelEditStateGripEditAttribute));
}

// --- Location ---

ZelGripMvBlockRefAttributeLocation::ZelGripMvBlockRefAttributeLocation(const ZelMvGripRequest& request,
                                                                       const ZelMvAttributeRecord& record,
                                                                       int32_t variant)
    : ZelGripMvBlockRefAttributeBase(request, record, variant) {
    m_toolTip = xoFormat(zelText(Text::kAttributeLocation), record.prompt);
    setGlyph(*this, ZelGripGlyph::Move);
    dragInPlane(*this, std::make_unique<ZelGripDimSetValueMvBlkRefAttrbLocationX>(this, record.xDirection),
                std::make_unique<ZelGripDimSetValueMvBlkRefAttrbLocationY>(this, record.yDirection),
                request.viewDirection);
    // Has to follow dragInPlane, which sets a working plane with its origin at the grip. The other
    // order would make typed coordinates count from the grip.
    workInTextPlane(*this, record);
}

ErrorStatus ZelGripMvBlockRefAttributeLocation::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    return changeText(object, [&](XoDbAttribute& text) {
        // The offset is a world vector, but the text lies in its block's coordinates. In a block
        // drawn at twice its size, a drag of 6 moves the text by 3.
        return text.transformBy(XoGeMatrix3d::translation(record().toWorld.inverse() * offset));
    });
}

void ZelGripMvBlockRefAttributeLocation::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    ZelGripMvBlockRefAttributeBase::draw(stream, kind, gripSize);
    drawAxes(*this, stream, kind, gripSize);
}

// --- Rotation ---

ZelGripMvBlockRefAttributeRotation::ZelGripMvBlockRefAttributeRotation(const ZelMvGripRequest& request,
                                                                       const ZelMvAttributeRecord& record,
                                                                       int32_t variant)
    : ZelGripMvBlockRefAttributeBase(request, record, variant) {
    m_toolTip = xoFormat(zelText(Text::kAttributeRotation), record.prompt);
    // Puts the grip on the line of the text, four grip sizes from the anchor: 2 units away for a
    // grip size of 0.5. onCircle takes its radius from this point, so it must be set before the
    // dimension is built below.
    setPoint(record.anchor + record.along * (kRotationArm * request.gripSize));
    setXDirection((record.along + record.up).normal());
    setYDirection((record.up - record.along).normal());
    setGlyph(*this, ZelGripGlyph::Move);
    setGlyphDirection(xDirection());
    workInTextPlane(*this, record);

    auto* const circle = new ZelGripConstrainToCircle(this, record.anchor, record.normal);
    setConstraint(ZelRefPtr<ZelGripConstraint>(circle));
    const double angle = record.xDirection.angleTo(record.along, record.normal);
    const ZelRefPtr<ZelGripDimSetValue> setter(new ZelGripDimSetValueMvBlkRefAttrbRotation(*this));
    // The arc runs from the X direction through half the angle to the grip. For text at 90
    // degrees, the middle point lies at 45. m_angle is kept so that moveObject can update the arc.
    m_angle = new ZelGripDimensionsAngle(this, setter, onCircle(0), onCircle(angle / 2), point(), record.anchor,
                                         record.normal, request.viewDirection, 0, 0,
                                         ZelGripDimensionsAngle::kEditable | ZelGripDimensionsAngle::kFocal);
    addDimensions(m_angle);
}

// Returns the point at that angle from the X direction, on the circle about the anchor that passes
// through the grip's point.
XoGePoint3d ZelGripMvBlockRefAttributeRotation::onCircle(double angle) const {
    return record().anchor + record().xDirection.rotateBy(angle, record().normal) * point().distanceTo(record().anchor);
}

// Only the direction from the anchor to the dragged point counts. With the anchor at (0,0), a base
// point of (4,0) and an offset of (-4,4), the arm is (0,4) and the text turns to 90 degrees. The
// angle is absolute, so repeating a call with the same offset gives the same result.
ErrorStatus ZelGripMvBlockRefAttributeRotation::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    const XoGeVector3d arm = basePoint() + offset - record().anchor;
    // A point on the anchor has no direction, so the text keeps its angle.
    if (arm.isZeroLength())
        return ErrorStatus::InvalidInput;
    const double shown = record().xDirection.angleTo(arm, record().normal);
    if (m_angle)
        m_angle->setPoints(onCircle(0), onCircle(shown / 2), onCircle(shown), record().anchor);
    return changeText(object, [&](XoDbAttribute& text) { return turnAlong(text, record(), arm); });
}

// With ortho the drag counts from the centre, so that the text snaps to the axes.
void ZelGripMvBlockRefAttributeRotation::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    ZelGripMvBlockRefAttributeBase::setGripStatus(object, status);
    // With the base point on the anchor, moveObject receives the arm itself as the offset. Ortho
    // is read only when the status changes, so switching it during a drag takes effect at the next
    // change. Any other status puts the base point back on the grip.
    setBasePoint(status == ZelGripStatus::Hot && isOrthoOn() ? record().anchor : point());
}

void ZelGripMvBlockRefAttributeRotation::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    ZelGripMvBlockRefAttributeBase::draw(stream, kind, gripSize);
    const XoGePoint3d& end = kind == ZelGripDrawKind::Dragged ? currentPoint() : point();
    // Leaves one grip size free at both ends of the line. At rest, with the grip size the grip was
    // built for, the arm of four sizes shows its middle two.
    const XoGeVector3d gap = (end - record().anchor).normal() * gripSize;
    const PreviewStyle style(*this, stream, kPreviewColor);
    stream->drawLineSegment(record().anchor + gap, end - gap);
}

// --- Width ---

ZelGripMvBlockRefAttributeWidth::ZelGripMvBlockRefAttributeWidth(const ZelMvGripRequest& request,
                                                                 const ZelMvAttributeRecord& record, int32_t variant,
                                                                 Side side)
    : ZelGripMvBlockRefAttributeBase(request, record, variant),
      m_draggedWidth(record.width / record.textScale),
      m_showsBox(xoCast<ZelEditStateGripEditAttributeJustification>(
          ZelGripManager::instance().editStates().state(objectId()))) {
    m_toolTip = xoFormat(zelText(Text::kAttributeWidth), record.prompt, xodbRToS(record.width));
    // The share of the text's height between the anchor and the top of its box. Text of height 6
    // anchored in the middle gets 0.5, which puts m_origin 3 above the anchor. The grip therefore
    // lies level with the top edge for these modes.
    const double belowTop = record.verticalMode == XoDbText::kTop          ? 0
                            : record.verticalMode == XoDbText::kTextMiddle ? 0.5
                                                                           : 1;
    const XoGeVector3d outward = side == Side::Right ? record.along : -record.along;
    m_origin = record.anchor + record.up * (record.height * belowTop);
    // m_origin is the point that stays put while the width changes. For a width of 10, centred
    // text has its edge 5 away from it, and other text 10 away.
    setPoint(m_origin + outward * (isCentred() ? record.width / 2 : record.width));
    setXDirection(outward);
    setYDirection(record.up);
    setGlyph(*this, ZelGripGlyph::Stretch);
    standOff(*this, outward);
    workInTextPlane(*this, record);
    setConstraint(ZelRefPtr<ZelGripConstraint>(new ZelGripConstrainToLineRay(this, m_origin, outward, record.normal)));

    // The dimension spans the whole width, also where the grip moves only half of it.
    const ZelRefPtr<ZelGripDimSetValue> setter(new ZelGripDimSetValueMvBlockRefAttributeWidthNew(*this));
    // Measured back from the grip by the full width: centred text of width 10 runs from -5 to 5
    // about m_origin.
    m_length = new ZelGripDimensionsLength(this, setter, point() - outward * record.width, point(), record.up,
                                           record.normal, request.viewDirection, 0, 0,
                                           ZelGripDimensionsLength::kEditable | ZelGripDimensionsLength::kFocal);
    m_length->setMeasureDirection(outward);
    addDimensions(m_length);
}

bool ZelGripMvBlockRefAttributeWidth::isCentred() const {
    return record().horizontalMode == XoDbText::kCenter;
}

// Expects the offset from the grip's original point and an object that still has its width from
// before the drag, since the growth is added to that width.
ErrorStatus ZelGripMvBlockRefAttributeWidth::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    const XoGePoint3d edge = point() + offset;
    // The far end is mirrored about m_origin for centred text, as both edges move: an edge at 6
    // gives a far end at -6. Otherwise the far end is m_origin itself.
    if (m_length)
        m_length->updatePoints(isCentred() ? m_origin - (edge - m_origin) : m_origin, edge);
    // Only the part of the offset along the outward direction counts. Dragging 3 outward on
    // centred text at scale 2 gives 3 * 2 / 2 = 3 units of the block.
    const double growth = offset.dotProduct(xDirection()) * (isCentred() ? 2 : 1) / record().textScale;
    return changeText(object, [&](XoDbAttribute& text) {
        // Dragging inward past zero stops at a width of 0. The value is kept for draw, which shows
        // the box at this width during the drag.
        m_draggedWidth = std::max(0.0, text.multiLineWidth() + growth);
        return text.setMultiLineWidth(m_draggedWidth);
    });
}

void ZelGripMvBlockRefAttributeWidth::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    ZelGripMvBlockRefAttributeBase::draw(stream, kind, gripSize);
    // Whether the box shows was settled in the constructor, from the edit state at that time. The
    // recorded width is in world length and goes back to the block's units, which drawBox expects.
    if (m_showsBox)
        drawBox(stream, record().width / record().textScale, kBoxColor);
    if (kind == ZelGripDrawKind::Dragged)
        drawBox(stream, m_draggedWidth, kPreviewColor);
}

// Takes the width in the block's units and lays out a clone with it, so the height of the box
// follows the new line breaks. Nothing is drawn if the attribute is gone, refuses the width or has
// no text box.
void ZelGripMvBlockRefAttributeWidth::drawBox(ZelStreamVolo* stream, double width, int color) {
    const std::unique_ptr<XoDbAttribute> text = copyOfText();
    XoGePoint3d corners[4];
    if (!text || text->setMultiLineWidth(width) != ErrorStatus::Ok || !text->makeMText()->textBox(corners))
        return;
    // The corners come in the block's coordinates, while this line is drawn in the world.
    for (XoGePoint3d& corner : corners)
        corner.transformBy(record().toWorld);
    const PreviewStyle style(*this, stream, color);
    stream->drawPolyline(corners, std::size(corners), true);
}

// --- Justification ---

ZelGripMvBlockRefAttributeJustification::ZelGripMvBlockRefAttributeJustification(const ZelMvGripRequest& request,
                                                                                 const ZelMvAttributeRecord& record,
                                                                                 int32_t variant, int justification,
                                                                                 const XoGePoint3d& point)
    : ZelGripMvBlockRefAttributeBase(request, record, variant), m_justification(justification) {
    // Relies on the nine names having consecutive numbers in the same row order as the
    // justifications: 12115 + 4 is 12119, the middle center.
    m_toolTip = xoFormat(zelText(Text::kJustification), zelText(Text::kTopLeft + justification));
    // Moves the grip from the anchor, where the base class put it, to its own point of the text
    // box.
    setPoint(point);
    setGlyph(*this, ZelGripGlyph::Square);
}

int32_t ZelGripMvBlockRefAttributeJustification::onClick() {
    const XoDbOpened<ZelDbMvBlockRef> reference(objectId(), XoDb::OpenMode::ForWrite);
    changeText(reference.get(), [&](XoDbAttribute& text) {  // a reference that cannot be changed stays as it is
        // With Ctrl held, the box stays in place and the anchor moves to the chosen point. Without
        // it, the anchor stays and the text shifts around it.
        ZelJustification::apply(text, m_justification, Zel::isKeyDownControl());
        return ErrorStatus::Ok;
    });
    // Justification decides where the other grips of the text lie, so they have to be built anew.
    return kRebuild;
}

void ZelGripMvBlockRefAttributeJustification::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    ZelGripMvBlockRefAttributeBase::draw(stream, kind, gripSize);
    // The clone is made only while the cursor is over the grip. In other states the null text ends
    // the method.
    const std::unique_ptr<XoDbAttribute> text = kind == ZelGripDrawKind::Hovered ? copyOfText() : nullptr;
    if (!text)
        return;
    // Previews a click without Ctrl, in which the anchor stays and the text moves.
    ZelJustification::apply(*text, m_justification, false);
    const std::unique_ptr<XoDbMText> preview = text->makeMText();
    preview->setColorIndex(kPreviewColor);
    const PreviewStyle style(*this, stream, kPreviewColor);
    // The preview text is in the block's coordinates, so the stream applies the matrix while it is
    // drawn. The transform is popped before the style, which ends with the scope.
    stream->pushModelTransform(record().toWorld);
    stream->streamEntity(preview.get());
    stream->popModelTransform();
}
