// The graphics of grips, their constraints and their dimensions.
#include <numbers>

#include "base/display/StreamXoGi.h"
#include "base/grip/GripDrag.h"
#include "base/grip/GripGraphics.h"
#include "base/grip/GripManager.h"
#include "host/ed/Variables.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/ViewState.h"

// The glyph is a regular polygon whose corners lie on a circle of diameter gripSize * m_scale. For
// m_kind from 0 upwards, the remainder gives 3 to 8 corners: kind 1 has 4, and so has kind 7.
void ZelGripDisplay::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    const double half = gripSize * m_scale / 2;
    const XoGeVector3d along =
        (m_grip->glyphDirection().isZeroLength() ? XoGeVector3d::kXAxis : m_grip->glyphDirection()).normal();
    const XoGeVector3d up = XoGeVector3d::kZAxis.crossProduct(along).normal();
    // The cross product is zero when the glyph points along Z, so any perpendicular vector then
    // spans the polygon's plane.
    const XoGeVector3d across = up.isZeroLength() ? along.perpVector() : up;
    const int corners = 3 + m_kind % 6;
    std::vector<XoGePoint3d> outline;
    for (int i = 0; i < corners; ++i) {
        // The half step makes an edge, not a corner, face the glyph direction: with 4 corners the
        // angles are 45, 135, 225 and 315 degrees.
        const double angle = 2 * std::numbers::pi * (i + 0.5) / corners;
        outline.push_back(m_grip->glyphCentre(gripSize) + along * (half * std::cos(angle)) +
                          across * (half * std::sin(angle)));
    }
    const ZelGripManager& manager = ZelGripManager::instance();
    // Any kind other than Shown and Hovered takes the hot colour, a dragged grip included.
    stream->pushColor(kind == ZelGripDrawKind::Shown     ? XoCmColor::kWhite
                      : kind == ZelGripDrawKind::Hovered ? manager.hoverColor()
                                                         : manager.hotColor());
    stream->drawPolygon(outline.data(), nullptr, corners);
    stream->popColor();
}

void ZelGrip::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    if (m_display)
        m_display->draw(stream, kind, gripSize);
}

void ZelGrip::viewportDraw(XoGiViewportDraw* context) {
    ZelStreamXoGi stream(context->database(), context);
    // The grip size counts pixels. Multiplied by this viewport's pixel size it becomes a drawing
    // length, so the grip looks equally large at any zoom.
    const double size = xoedGripSize() * context->pixelSize();
    draw(&stream, static_cast<ZelGripDrawKind>(m_status), size);
    if (m_additionalGraphics && m_additionalGraphics->drawsFor(static_cast<int32_t>(m_status)))
        m_additionalGraphics->draw(m_objectId, &stream);
}

void ZelGripAdditionalGraphics::beginDraw(ZelStreamVolo* stream, bool) {
    // Stays in force until endDraw() pops it, so the two calls must come in pairs.
    stream->pushLineweight(0);
}
void ZelGripAdditionalGraphics::endDraw(ZelStreamVolo* stream) {
    stream->popLineweight();
}

void ZelGripDrag::drawFeedback() {
    const XoGsViewState view = XoGsViewState::current(m_object.database());
    // Each call starts with an empty recorder, so the feedback of the previous call is replaced,
    // not added to.
    m_shown.feedback = std::make_shared<XoGiRecorder>(m_object.database());
    m_shown.feedback->setView(view.viewInfo());
    ZelStreamXoGi stream(m_object.database(), m_shown.feedback.get());
    if (m_grip.constraint())
        m_grip.constraint()->drawFeedback(&stream);
    for (ZelGripDimensions* const set : m_grip.dimensions()) {
        if (!set->isInactive())
            set->drawFeedback(&stream);
    }
    constexpr auto kind = ZelGripDrawKind::Dragged;
    if (ZelGripAdditionalGraphics* const graphics = m_grip.additionalGraphics();
        graphics && graphics->drawsFor(static_cast<int32_t>(kind)))
        graphics->draw(m_object, &stream);
    m_grip.draw(&stream, kind, xoedGripSize() * view.pixelSize());
}
