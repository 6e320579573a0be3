/*
 * Implements the grips that move a multi-view block reference, its representation at one
 * annotation scale, or one of its view blocks. A location grip remembers the scale that was
 * current when it was made. That scale decides whether a drag changes the reference and, together
 * with the last status, whether the grip is drawn in a viewport; the select grip makes a similar
 * test before it offers a grip. The view block grip is bound to no scale and adds drags to the
 * offset stored for its block. Its edit modes depend on whether the view is along the normal of
 * the user coordinate system.
 */
#include "blocks/grips/MvBlockRefGrips.h"

#include "base/blocks/MvBlockRef.h"
#include "base/display/StreamVolo.h"
#include "base/units/Ucs.h"
#include "blocks/grips/BlockGripTexts.h"
#include "blocks/grips/GripParts.h"
#include "blocks/grips/MvBlockAttributeGrips.h"
#include "grips/GripEditModeSwitch.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/constraints/ConstrainToSpacePlaneLineLine.h"
#include "grips/dimensions/DimensionsPosition.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using namespace ZelBlockGrips;
using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefLocation, ZelGripLocation, xorxMake<ZelGripMvBlockRefLocation>,
                    ZelClassIcon::BlockLocation)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefScaleRepLocation, ZelGripMvBlockRefLocation,
                    xorxMake<ZelGripMvBlockRefScaleRepLocation>, ZelClassIcon::BlockLocation)
ZEL_CORE_CLASS_BODY(ZelGripMvBlockRefViewblockOffset, ZelGrip, xorxMake<ZelGripMvBlockRefViewblockOffset>,
                    ZelClassIcon::BlockOffset)
ZEL_CORE_CLASS_BODY(ZelGripAdditionalGraphicsMvBlockRefLocation, ZelGripAdditionalGraphics,
                    xorxMake<ZelGripAdditionalGraphicsMvBlockRefLocation>)

namespace {

constexpr uint16_t kAnnotativeFlags = uint16_t{kDraggedFlags} | ZelGripData::kAnnotative;
// Different numbers keep the appearances of the two location grips apart, although the rest of
// their data is the same.
constexpr int32_t kLocationVariant = 1, kScaleLocationVariant = 2;
constexpr double kAxisHalfLength = 10;

// Returns the scale of the layout's viewport that is being drawn, or nothing outside such a viewport.
std::optional<XoDbObjectId> viewportScale(const XoGiViewportDraw* context) {
    // An empty result means that there is no layout viewport to compare with. A null id inside the
    // result is a different case: there is such a viewport, but it has no annotation scale.
    const XoDbOpened<XoDbViewport> viewport(context ? context->viewportId() : XoDbObjectId());
    return viewport && isInLayout(viewport->database()) ? std::optional(viewport->annotationScaleId()) : std::nullopt;
}

// The X and Y setters add nothing to AxisSetter except a type of their own for each axis.
class ZelGripDimSetValueMvBlkRefViewBlockOffsetX : public AxisSetter {
public:
    using AxisSetter::AxisSetter;
};

class ZelGripDimSetValueMvBlkRefViewBlockOffsetY : public AxisSetter {
public:
    using AxisSetter::AxisSetter;
};

// Unlike the other two, this one accepts only values above zero.
class ZelGripDimSetValueMvBlkRefViewBlockOffsetZ : public AxisSetter {
public:
    using AxisSetter::AxisSetter;

    ErrorStatus moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset) override {
        return value > 0 ? AxisSetter::moveByValue(object, value, offset) : ErrorStatus::InvalidInput;
    }
};

enum Axis : int { kX, kY, kZ, kAxisCount };

// Reads the directions of the grip, so those must be set first. Z is the cross product of X and Y
// and thus follows the user coordinate system that they came from.
std::unique_ptr<AxisSetter> offsetSetter(ZelGrip& grip, int axis) {
    const XoGeVector3d &x = grip.xDirection(), &y = grip.yDirection();
    if (axis == kX)
        return std::make_unique<ZelGripDimSetValueMvBlkRefViewBlockOffsetX>(&grip, x);
    if (axis == kY)
        return std::make_unique<ZelGripDimSetValueMvBlkRefViewBlockOffsetY>(&grip, y);
    return std::make_unique<ZelGripDimSetValueMvBlkRefViewBlockOffsetZ>(&grip, x.crossProduct(y));
}

}  // namespace

// --- Annotation scales ---

ZelGripScaleBinding::ZelGripScaleBinding(const ZelDbMvBlockRef& reference) : m_scale(reference.currentScaleId()) {}

bool ZelGripScaleBinding::isCurrentFor(const ZelDbMvBlockRef& reference) const {
    return reference.currentScaleId() == m_scale;
}

void ZelGripScaleBinding::noteStatus(const XoDbEntity* object, ZelGripStatus status) {
    const auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    // Only the plain Shown status can hide a grip, and only if its scale is not the current one. A
    // grip made for scale B is hidden while A is current, and appears again as soon as it gets
    // another status.
    m_isShown = status != ZelGripStatus::Shown || !reference || isCurrentFor(*reference);
}

bool ZelGripScaleBinding::isDrawnIn(const XoGiViewportDraw& context) const {
    // A grip without a scale passes in every viewport. Outside a layout viewport value_or supplies
    // the grip's own scale, so the comparison holds. In a viewport at scale B a grip for A is left
    // out, and so it is in a viewport with a null scale.
    return m_isShown && (m_scale.isNull() || viewportScale(&context).value_or(m_scale) == m_scale);
}

bool ZelDbMvBlockRefSelectGrip::isOffered(XoDbEntity* entity, XoGiViewportDraw* context, XoRxObject* grip) {
    const auto* const reference = xoCast<ZelDbMvBlockRef>(entity);
    // The viewport is looked up for annotative references only. For the others, and outside layout
    // viewports, any grip of the reference is offered.
    const auto shown = reference && reference->isAnnotative() ? viewportScale(context) : std::nullopt;
    if (!shown)
        return reference != nullptr;
    // The two location grips and the attribute grips have no common base that knows the scale, so
    // each family needs its own cast. A grip of neither family is not offered here, and a viewport
    // with a null scale offers none.
    if (const auto* const location = xoCast<ZelGripMvBlockRefLocation>(grip))
        return !shown->isNull() && location->scaleId() == *shown;
    const auto* const part = xoCast<ZelGripMvBlockRefBase>(grip);
    return part && !shown->isNull() && part->scaleId() == *shown;
}

// --- Locations ---

ZelGripMvBlockRefLocation::ZelGripMvBlockRefLocation(ZelGripFactory* factory, ZelDbMvBlockRef& reference)
    : ZelGripLocation(factory, &reference), m_scale(reference) {}

ErrorStatus ZelGripMvBlockRefLocation::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    if (!reference)
        return ErrorStatus::NullObject;
    // If the grips of two scales receive the same drag of 5, only the one whose scale is current
    // acts, so the reference moves by 5 and not by 10. The other reports Ok because being passed
    // over is no failure.
    return m_scale.isCurrentFor(*reference) ? move(*reference, offset) : ErrorStatus::Ok;
}

// moveObject has already dealt with zero offsets, wrong objects and other scales. The grip for a
// scale replaces this step alone and keeps those checks.
ErrorStatus ZelGripMvBlockRefLocation::move(ZelDbMvBlockRef& reference, const XoGeVector3d& offset) const {
    return reference.setLocation(reference.location() + offset);
}

void ZelGripMvBlockRefLocation::viewportDraw(XoGiViewportDraw* context) {
    if (m_scale.isDrawnIn(*context))
        ZelGripLocation::viewportDraw(context);
}

void ZelGripMvBlockRefLocation::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    ZelGripLocation::setGripStatus(object, status);
    // The scale binding needs each status as it arrives, because viewportDraw later relies on the
    // result of the latest one.
    m_scale.noteStatus(object, status);
}

const ZelGripData& ZelGripMvBlockRefLocation::appearance() {
    // One object serves all grips of the class, so it must hold nothing that differs from grip to
    // grip.
    static const ZelGripData shared(kObjectShape, kPlainStyle, kLocationVariant, kAnnotativeFlags);
    return shared;
}

ZelGripMvBlockRefScaleRepLocation::ZelGripMvBlockRefScaleRepLocation(ZelGripFactory* factory,
                                                                     ZelDbMvBlockRef& reference)
    : ZelGripMvBlockRefLocation(factory, reference) {
    setGlyph(*this, ZelGripGlyph::Move, kScaleStyle);
    // Both location grips are placed at the insertion point. This one stands off along the
    // reference's own Y axis, turned into world coordinates, so that it follows the rotation of
    // the reference.
    standOff(*this, reference.localToWorld() * XoGeVector3d::kYAxis);
}

ErrorStatus ZelGripMvBlockRefScaleRepLocation::move(ZelDbMvBlockRef& reference, const XoGeVector3d& offset) const {
    // Changes the offset of the current scale and leaves the location of the reference alone.
    // moveObject has made sure that the current scale is the one of this grip; without a scale
    // there is nothing to change.
    return scaleId().isNull() ? ErrorStatus::Ok : reference.setScaleOffset(reference.scaleOffset() + offset);
}

const wchar_t* ZelGripMvBlockRefScaleRepLocation::toolTip() {
    static const ZelRmCString tip = zelText(Text::kScaleLocation);
    return tip.c_str();
}

const ZelGripData& ZelGripMvBlockRefScaleRepLocation::appearance() {
    static const ZelGripData shared(kObjectShape, kPlainStyle, kScaleLocationVariant, kAnnotativeFlags);
    return shared;
}

// --- View block offsets ---

ZelGripMvBlockRefViewblockOffset::ZelGripMvBlockRefViewblockOffset(ZelGripFactory* factory, ZelDbMvBlockRef& reference,
                                                                   XoDbObjectId viewBlock, int32_t variant,
                                                                   const XoGeVector3d& viewDirection)
    : ZelGrip(factory, &reference), m_viewBlock(viewBlock), m_appearance(partAppearance(variant, false)) {
    // If the block cannot be opened, the tool tip is left as it was.
    if (const XoDbOpened<XoDbBlockTableRecord> block(viewBlock); block)
        m_toolTip = xoFormat(zelText(Text::kViewBlockOffset), block->name());
    // The grip sits where the view block is displaced to: an insertion point at (10, 0, 0) and an
    // offset of (0, 5, 0) put it at (10, 5, 0).
    placeGrip(*this, insertionPointOf(reference) + reference.viewBlockOffset(viewBlock), reference);
    // Both directions must be set before the edit modes are made, since offsetSetter takes its
    // axes from them.
    setXDirection(Zel::ucsToWcs(XoGeVector3d::kXAxis, reference.database()));
    setYDirection(Zel::ucsToWcs(XoGeVector3d::kYAxis, reference.database()));
    setGlyph(*this, ZelGripGlyph::Move);
    setGlyphDirection(XoGeVector3d::kXAxis);
    // Seen along the normal, a shift in Z would not be visible, so the drag is limited to X and Y.
    // Any other view gets the three modes in space.
    if (viewDirection.isParallelTo(Zel::ucsNormal(reference.database())))
        dragInPlane(*this, offsetSetter(*this, kX), offsetSetter(*this, kY), viewDirection);
    else
        addSpaceModes(viewDirection);
}

// The modes differ in the axis that the first typed value belongs to.
void ZelGripMvBlockRefViewblockOffset::addSpaceModes(const XoGeVector3d& viewDirection) {
    // The texts are picked by mode number, so their order must match the rotation of the axes
    // below: XY, YZ, ZX.
    constexpr int32_t kNames[] = {Text::kOffsetModeXY, Text::kOffsetModeYZ, Text::kOffsetModeZX};
    constexpr int32_t kDescriptions[] = {Text::kOffsetDescriptionXY, Text::kOffsetDescriptionYZ,
                                         Text::kOffsetDescriptionZX};

    setEditModeSwitch(new ZelGripEditModeSwitch(this));
    for (int number = 0; number < kAxisCount; ++number) {
        XoGeVector3d axes[kAxisCount];
        ZelRefPtr<ZelGripDimSetValue> setters[kAxisCount];
        for (int i = 0; i < kAxisCount; ++i) {
            // Rotates the axes by the mode number. Mode 0 has X, Y, Z, mode 1 has Y, Z, X and mode
            // 2 has Z, X, Y; in mode 2 the second axis is (2 + 1) % 3 = 0, which is X. In each
            // order the third axis is the cross product of the first two.
            std::unique_ptr<AxisSetter> setter = offsetSetter(*this, (number + i) % kAxisCount);
            // The axis is read first because the release on the next line leaves setter empty.
            axes[i] = setter->axis();
            setters[i].reset(setter.release());
        }
        auto mode = std::make_unique<ZelGripEditMode>();
        mode->setName(zelText(kNames[number]));
        mode->setDescription(zelText(kDescriptions[number]));
        mode->setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(new ZelWorkingPlaneUCS(XoGePlane(point(), axes[0], axes[1]))));
        // The constraint must be in place before the value setters are made, as they are given a
        // pointer to it.
        mode->setConstraint(
            ZelRefPtr<ZelGripConstraint>(new ZelGripConstrainToSpacePlaneLineLine(this, axes[0], axes[1], axes[2])));
        mode->addDimensions(new ZelGripDimensionsPosition(this, setters[0], setters[1], setters[2], point(), axes[0],
                                                          axes[1], axes[2], viewDirection, 0, 0));
        mode->setValueSetters(
            ZelRefPtr<ZelGripDimSetValueSet>(new ZelGripDimSetValueSet(this, mode->constraint().get())));
        // The dimensions and the value set share the same setter objects, under the same
        // positions, so the first typed value goes to the first axis of the mode.
        for (int i = 0; i < kAxisCount; ++i)
            mode->valueSetters()->add(i, setters[i]);
        editModeSwitch()->takeMode(number, std::move(mode));
    }
}

ErrorStatus ZelGripMvBlockRefViewblockOffset::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    // The view block may have lost its reference since the grip was made, so this is checked again
    // for each move.
    if (!reference || !reference->viewBlockRef(m_viewBlock))
        return ErrorStatus::InvalidInput;
    // The drag is added to the stored offset: (1, 0, 0) moved by (2, 0, 0) becomes (3, 0, 0). The
    // location of the reference does not change.
    return reference->setViewBlockOffset(m_viewBlock, reference->viewBlockOffset(m_viewBlock) + offset);
}

void ZelGripMvBlockRefViewblockOffset::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    ZelGrip::draw(stream, kind, gripSize);
    drawAxes(*this, stream, kind, gripSize);
}

// --- The axes of a reference ---

ErrorStatus ZelGripAdditionalGraphicsMvBlockRefLocation::update(XoDbEntity* object) {
    const auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    if (!reference)
        return ErrorStatus::NullObject;
    // Keeps the origin and axes for draw, which has no access to the reference. update must
    // therefore run after each change; if it fails with NullObject, the earlier values remain.
    reference->localToWorld().getCoordSystem(m_location, m_axes[0], m_axes[1], m_axes[2]);
    return ZelGripAdditionalGraphics::update(object);
}

void ZelGripAdditionalGraphicsMvBlockRefLocation::draw(XoDbObjectId, ZelStreamVolo* stream) {
    beginDraw(stream, false);
    // Each line runs through the location to both sides. The axes are not normalized, so a unit
    // axis gives a line of 20 units, and an axis of length 2 one of 40.
    for (const XoGeVector3d& axis : m_axes)
        stream->drawLineSegment(m_location - axis * kAxisHalfLength, m_location + axis * kAxisHalfLength);
    endDraw(stream);
}
