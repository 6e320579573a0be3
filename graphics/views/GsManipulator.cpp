/*
 * Turns mouse drags and picks into camera changes that are applied alike to two views. Most
 * methods work out a new target, field size or angle from the second view and then write it to
 * both through changeBoth or setBoth. Zooms and pans first test the proposed state against the 2D
 * limits. Only zoomTowardTarget calls update() itself; after the other methods the caller does so.
 * Pixel rows count from the top, so fromBottom flips them and upward movement becomes positive.
 */
#include "graphics/views/GsManipulator.h"

#include "base/app/VariableNames.h"
#include "base/geometry/Constants.h"
#include "graphics/bitmap/ViewSettings.h"
#include "graphics/views/GuardedUpdates.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

constexpr double kTrackballShare = 0.4;  // Its radius, of the view's shorter side.
constexpr double kMarginInPixels = 3;
constexpr double kStandardLens = 50;  // Millimetres.

// From the target to the eye, in the order of StandardView.
constexpr XoGeVector3d kStandardDirections[] = {{0, 0, 1}, {0, 0, -1},  {-1, 0, 0}, {1, 0, 0}, {0, -1, 0},
                                                {0, 1, 0}, {-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};

int currentViewportNumber() {
    int number = 0;
    Zelu::getSysVar(Zel::Variable::kViewportNumber, number);  // Without a document it stays 0.
    return number;
}

XoGsView::Projection projection(bool isPerspective) {
    return isPerspective ? XoGsView::kPerspective : XoGsView::kParallel;
}

}  // namespace

ZelGsManipulator::ZelGsManipulator(XoGsView& first, XoGsView& second, int32_t width, int32_t height,
                                   const XoDbExtents& extents, bool enforcesLimits)
    : m_first(first),
      m_second(second),
      m_extents(extents),
      m_limits(currentViewportNumber()),
      m_width(width),
      m_height(height),
      m_enforcesLimits(enforcesLimits) {}

// Both references may name the same view. Without the test, relative changes such as a zoom or an
// orbit would then be applied twice.
template <class Change>
void ZelGsManipulator::changeBoth(Change change) {
    change(m_first);
    if (&m_second != &m_first)
        change(m_second);
}

// Takes copies, because callers pass members of the views that are being changed.
void ZelGsManipulator::setBoth(XoGePoint3d eye, XoGePoint3d target, XoGeVector3d up, double fieldWidth,
                               double fieldHeight) {
    const XoGsView::Projection kind = projection(m_second.isPerspective());
    changeBoth([&](XoGsView& view) { view.setView(eye, target, up, fieldWidth, fieldHeight, kind); });
}

void ZelGsManipulator::update() {
    zelUpdateView(&m_first);
}

// Tests the state that a change would lead to, before either view is touched. The flag is set even
// if limits are not enforced, and stays set until zoomExtents clears it.
bool ZelGsManipulator::isWithinLimits(const XoGePoint3d& target, double fieldHeight) {
    const bool isWithin = m_limits.test(target, fieldHeight);
    m_isLimitReached = m_isLimitReached || !isWithin;
    return isWithin || !m_enforcesLimits;
}

ErrorStatus ZelGsManipulator::setUpFromViewVariables() {
    ZelViewSettings current;
    if (const ErrorStatus status = ZelViewSettings::readCurrent(current); status != ErrorStatus::Ok)
        return status;
    // Drawing units per pixel of the current viewport. If 300 units fill 600 pixels, this is 0.5,
    // and a manipulator 800 pixels wide gets a field 400 units wide, so objects keep their size on
    // the screen.
    const double pixelSize = current.data.height / current.heightInPixels;
    const XoGePoint3d target = m_extents.centre();
    // Keeps the first view's direction and distance and only shifts them to the new target. It
    // must be computed before changeBoth alters that view.
    const XoGePoint3d eye = target + (m_first.position() - m_first.target());
    changeBoth([&](XoGsView& view) {
        view.setView(eye, target, current.up, m_width * pixelSize, m_height * pixelSize,
                     projection(current.data.isPerspective));
    });
    return ErrorStatus::Ok;
}

// --- Zooming and panning ---

void ZelGsManipulator::zoom(double factor) {
    // Zooming by 2 halves the field height, so the limits are tested with the divided height.
    if (isWithinLimits(m_second.target(), m_second.fieldHeight() / factor))
        changeBoth([factor](XoGsView& view) { view.zoom(factor); });
}

// In a view 600 pixels high, a drag of 300 upwards gives 300 / 300 + 1 = 2, and the same drag
// downwards gives 1 / 2. Using the reciprocal lets an opposite drag of equal length undo the
// first.
double ZelGsManipulator::dragFactor(CPoint start, CPoint end) const {
    const double rise = fromBottom(end).y - fromBottom(start).y;
    const double factor = std::abs(rise) / (m_height / 2) + 1;
    return rise < 0 ? 1 / factor : factor;
}

void ZelGsManipulator::zoomByDrag(CPoint start, CPoint end) {
    if (start.y != end.y)
        zoom(dragFactor(start, end));
}

void ZelGsManipulator::zoomTowardTarget(CPoint start, CPoint end) {
    const double factor = dragFactor(start, end);
    const XoGePoint3d target = m_second.target();
    if (start.y == end.y || !isWithinLimits(target, m_second.fieldHeight() / factor))
        return;
    // The eye's distance and the field shrink by the same factor: at factor 2, an eye 10 units
    // from the target moves to 5 units.
    setBoth(target + (m_second.position() - target) / factor, target, m_second.upVector(),
            m_second.fieldWidth() / factor, m_second.fieldHeight() / factor);
    update();
}

// Returns the world point at the target's depth that shows at this offset from the target.
XoGePoint3d ZelGsManipulator::besideTarget(const XoGeVector2d& pixels) const {
    const XoGeMatrix3d pixelsToView = (m_second.screenMatrix() * m_second.projectionMatrix()).inverse();
    // Only x and y are added to the middle of the screen. Its depth is kept, which is what holds
    // the result at the target's depth.
    const XoGePoint3d middle = m_second.screenMatrix() * XoGePoint3d::kOrigin;
    return m_second.viewingMatrix().inverse() * (pixelsToView * (middle + XoGeVector3d(pixels.x, pixels.y, 0)));
}

void ZelGsManipulator::moveAndZoom(const XoGeVector2d& pixels, double factor) {
    const XoGePoint3d newTarget = besideTarget(pixels);
    if (!isWithinLimits(newTarget, m_second.fieldHeight() / factor))
        return;
    // The move is turned into view coordinates for dolly(). It is computed once, up front, because
    // the second view's matrix and target change while the views are being moved.
    const XoGeVector3d move = m_second.viewingMatrix() * (newTarget - m_second.target());
    changeBoth([&](XoGsView& view) {
        view.dolly(move);
        view.zoom(factor);
    });
}

void ZelGsManipulator::pan(CPoint start, CPoint end) {
    // The target moves against the drag, so that the drawing follows the cursor: a drag of 10
    // pixels to the right gives an offset of -10.
    moveAndZoom(fromBottom(start) - fromBottom(end), 1);
}

// A parallel view moves sideways to the centre; a perspective one turns towards it.
void ZelGsManipulator::zoomOnto(const XoGePoint2d& center, double factor) {
    const XoGeVector2d offset = center - (m_second.screenMatrix() * XoGePoint3d::kOrigin).convert2d();
    if (!m_second.isPerspective())
        return moveAndZoom(offset, factor);
    const XoGePoint3d eye = m_second.position();
    // The eye stays where it is. The new target lies on the line from the eye through the chosen
    // point, at the old distance.
    setBoth(eye, eye + (besideTarget(offset) - eye).normal() * eye.distanceTo(m_second.target()), m_second.upVector(),
            m_second.fieldWidth() / factor, m_second.fieldHeight() / factor);
}

void ZelGsManipulator::zoomWindow(CPoint corner, CPoint oppositeCorner) {
    if (corner == oppositeCorner)
        return;
    const XoGeVector2d diagonal = fromBottom(oppositeCorner) - fromBottom(corner);
    const double width = std::abs(diagonal.x), height = std::abs(diagonal.y);
    // Adding half the diagonal finds the window's middle whichever corner the drag began at. The
    // corners differ, so the longer side, by which the size is divided, is at least one pixel.
    zoomOnto(fromBottom(corner) + diagonal / 2, width <= height ? m_height / height : m_width / width);
}

void ZelGsManipulator::recenter(CPoint center) {
    zoomOnto(fromBottom(center), 1);
}

void ZelGsManipulator::zoomExtents(int32_t topRow, int32_t bottomRow) {
    if (topRow == bottomRow || m_extents.isEmpty())
        return;
    XoDbExtents inView = m_extents;
    // Measured along the view's own axes, so that x and y of the size are what is seen across and
    // upwards.
    inView.transformBy(m_second.viewingMatrix());
    const XoGeVector3d size = inView.size();
    const double aspect = m_width > 0 && m_height > 0 ? m_width / m_height : 1;
    // Converts the pixel margin to drawing units through the field height that the box needs
    // without it. For a box of 100 by 100, an aspect of 2 and rows 300 and 0, the margin is
    // max(50, 100) * 3 / 300 = 1, so the field becomes 102 high and 204 wide.
    const double margin = std::max(size.x / aspect, size.y) * kMarginInPixels / std::abs(double(topRow) - bottomRow);
    const double fieldHeight = std::max((size.x + 2 * margin) / aspect, size.y + 2 * margin);

    XoGeVector3d sight = m_second.position() - m_second.target();
    // In a parallel view the distance does not affect the size. The eye is put where the standard
    // lens would show the same field: hypot(aspect, 1) * fieldHeight is the field's diagonal, for
    // example 5 for a field of 4 by 3. A perspective view keeps its distance.
    if (!m_second.isPerspective())
        sight = sight.normal() * (std::hypot(aspect, 1) * fieldHeight * kStandardLens / kZelFilmDiagonal);
    setBoth(m_extents.centre() + sight, m_extents.centre(), m_second.upVector(), fieldHeight * aspect, fieldHeight);
    m_isLimitReached = false;
}

// --- Turning ---

void ZelGsManipulator::setStandardView(StandardView view) {
    // The corner directions have length sqrt(3). Unless they were normalised, the eye would move
    // away by that factor.
    m_standardDirection = kStandardDirections[static_cast<size_t>(view)].normal();
    const XoGePoint3d target = m_second.target();
    setBoth(target + m_standardDirection * target.distanceTo(m_second.position()), target,
            ZelViewSettings::upVectorOf(m_standardDirection), m_second.fieldWidth(), m_second.fieldHeight());
    // Comes after the turn, because zoomExtents measures the box along the new line of sight. With
    // empty extents the view is turned but not zoomed.
    zoomExtents(static_cast<int32_t>(m_height) - 1, 0);
}

// Maps a pixel to a point on a unit ball in front of the view's middle, which itself gives (0, 0,
// 1). An 800 by 600 view has a radius of 240 pixels. Pixels outside the ball would have a negative
// square of the depth, so it is cut to 0 and the point lands on the rim.
XoGeVector3d ZelGsManipulator::onTrackball(CPoint pixel) const {
    const double radius = std::min(m_width, m_height) * kTrackballShare;
    const XoGeVector2d flat = (fromBottom(pixel) - XoGePoint2d(m_width / 2, m_height / 2)) / radius;
    return XoGeVector3d(flat.x, flat.y, std::sqrt(std::max(0.0, 1 - flat.lengthSqrd()))).normal();
}

// Turns the view until the ball's axis of rotation points up, orbits about it, and turns the view back.
void ZelGsManipulator::rollTrackball(CPoint start, CPoint end) {
    const XoGeVector3d axis = onTrackball(start).crossProduct(onTrackball(end));
    // Both points are unit vectors, so the length of their cross product is the sine of the angle
    // between them.
    const double sine = axis.length();
    // Equal or opposite points define no axis. Written as a negation, the test also stops on a
    // NaN.
    if (!(sine > 0))
        return;
    // A level drag from the middle to the right has the axis (0, sine, 0), which gives a roll of 0
    // and a tilt of 90 + 90 = 180 degrees.
    const double roll = std::atan2(axis.x, axis.y);
    // Rounding can push the quotient slightly past 1, where acos would return NaN. The sine is
    // capped below for the same reason.
    const double tilt = std::acos(std::clamp(axis.z / sine, -1.0, 1.0)) + ZelGe::quarterTurn;
    changeBoth([&](XoGsView& view) {
        view.roll(roll);
        view.orbit(0, tilt);
        view.orbit(std::asin(std::min(1.0, sine)), 0);
        // The tilt and the roll are undone in reverse order, so that only the turn about the
        // ball's axis remains.
        view.orbit(0, -tilt);
        view.roll(-roll);
    });
}

void ZelGsManipulator::orbit(CPoint start, CPoint end, double pixelsPerQuarterTurn, OrbitMode mode) {
    if (mode == OrbitMode::Trackball)
        return rollTrackball(start, end);
    if (mode == OrbitMode::None || pixelsPerQuarterTurn == 0)
        return;
    // With 200 pixels for a quarter turn, a drag of 100 turns by 45 degrees. The horizontal part
    // turns about the vertical axis, and the vertical part about the horizontal one.
    const XoGeVector2d angles = (fromBottom(start) - fromBottom(end)) * (ZelGe::quarterTurn / pixelsPerQuarterTurn);
    changeBoth([&](XoGsView& view) {
        view.orbit(mode == OrbitMode::AboutVertical ? angles.x : 0, mode == OrbitMode::AboutHorizontal ? angles.y : 0);
    });
}
