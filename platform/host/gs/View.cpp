/*
 * Holds a camera and a list of drawables, and records what the drawables draw as a picture. The
 * camera is an eye, a target, an up vector and a field size; the matrices are computed from these
 * on demand. Changing the list or calling invalidate() marks the picture as out of date, while
 * moving the camera doesn't. Nothing is redrawn until update() is called. All views are registered
 * in a shared list so that the drawables of a library can be removed from every one of them.
 */
#include "host/gs/View.h"

#include "host/db/Database.h"
#include "host/gi/Drawable.h"
#include "host/gs/ViewState.h"
#include "host/rx/LibraryRange.h"
#include "system/objects/FlagScope.h"

// Never destroyed, because views of other libraries can outlive this library's statics.
static std::vector<XoGsView*>& allViews() {
    static auto* views = new std::vector<XoGsView*>;
    return *views;
}

static const XoRxLeftoverCheck kForgetsDrawables(L"a drawable in a view", &XoGsView::removeThoseOf);

XoGsView::XoGsView() : m_picture(std::make_unique<XoGiRecorder>()) {
    allViews().push_back(this);
}

XoGsView::~XoGsView() {
    std::erase(allViews(), this);
}

static bool isFinite(const XoGePoint3d& p) {
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
}

bool XoGsView::setView(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& upVector,
                       double fieldWidth, double fieldHeight, Projection projection) {
    // Points from the target to the eye. All checks come before the first assignment, so a refused
    // call leaves the view as it was. The negated comparisons also refuse NaN.
    const auto sight = position - target;
    if (!isFinite(position) || !isFinite(target) || sight.lengthSqrd() == 0 || !(fieldWidth > 0) ||
        !(fieldHeight > 0) || !std::isfinite(fieldWidth) || !std::isfinite(fieldHeight))
        return false;
    // Only the part perpendicular to the sight is kept: with the sight (0,0,1), an up vector of
    // (0,1,1) becomes (0,1,0). If it is parallel to the sight, nothing is left and some
    // perpendicular vector takes its place.
    const auto up = upVector.orthoProject(sight);
    m_position = position, m_target = target;
    m_up = up.isZeroLength() || !isFinite({up.x, up.y, up.z}) ? sight.crossProduct(sight.perpVector()).normal()
                                                              : up.normal();
    m_fieldWidth = fieldWidth, m_fieldHeight = fieldHeight;
    m_isPerspective = projection == kPerspective;
    return true;
}

void XoGsView::setViewport(int widthInPixels, int heightInPixels) {
    // At least one pixel, because update() divides by the height.
    m_pixelWidth = std::max(1, widthInPixels), m_pixelHeight = std::max(1, heightInPixels);
}

XoGeVector3d XoGsView::rightVector() const {
    return m_up.crossProduct(m_position - m_target).normal();
}

void XoGsView::dolly(const XoGeVector3d& inViewCoordinates) {
    // Turns the move from view axes to world axes. Eye and target get the same move, so the line
    // of sight and the up vector stay perpendicular.
    const auto move = viewingMatrix().inverse() * inViewCoordinates;
    m_position += move, m_target += move;
}

void XoGsView::zoom(double factor) {
    // A factor of 2 halves the field, which doubles the size of things in the picture. Zero,
    // negative and non-finite factors are ignored.
    if (factor > 0 && std::isfinite(factor)) {
        m_fieldWidth /= factor;
        m_fieldHeight /= factor;
    }
}

void XoGsView::orbit(double x, double y) {
    auto sight = (m_position - m_target).rotateBy(x, m_up);
    // Must be computed after the first rotation, since the second one turns about the new right
    // axis. The sight and the up vector then turn by the same angle, which keeps them
    // perpendicular; the distance to the target doesn't change.
    const auto right = m_up.crossProduct(sight).normal();
    sight = sight.rotateBy(-y, right);
    m_up = m_up.rotateBy(-y, right);
    m_position = m_target + sight;
}

void XoGsView::roll(double angle) {
    m_up = m_up.rotateBy(angle, m_target - m_position);
}

XoGeMatrix3d XoGsView::viewingMatrix() const {
    // The coordinate system maps view to world, so its inverse is needed.
    return XoGeMatrix3d().setCoordSystem(m_target, rightVector(), m_up, (m_position - m_target).normal()).inverse();
}

XoGeMatrix3d XoGsView::projectionMatrix() const {
    XoGeMatrix3d matrix = XoGeMatrix3d::scaling(XoGeScale3d(2 / m_fieldWidth, 2 / m_fieldHeight, 2 / m_fieldHeight));
    // Makes w = 1 - z / distance. Things in the plane of the target keep their size, and those
    // halfway to the eye have w = 0.5 and look twice as large.
    if (m_isPerspective)
        matrix(3, 2) = -1 / m_position.distanceTo(m_target);
    return matrix;
}

XoGeMatrix3d XoGsView::screenMatrix() const {
    // Maps -1 to 0 and 1 to the full size: with 800 pixels, x runs from 0 to 800.
    const XoGeScale3d half(m_pixelWidth / 2.0, m_pixelHeight / 2.0, m_pixelHeight / 2.0);
    return XoGeMatrix3d::translation({half.sx, half.sy, 0}) * XoGeMatrix3d::scaling(half);
}

XoGeMatrix3d XoGsView::worldToDeviceMatrix() const {
    return screenMatrix() * projectionMatrix() * viewingMatrix();
}

bool XoGsView::add(XoGiDrawable* drawable, XoGsModel*) {
    if (!drawable || std::find(m_drawables.begin(), m_drawables.end(), drawable) != m_drawables.end())
        return false;
    m_drawables.push_back(drawable);
    invalidate();
    return true;
}

bool XoGsView::erase(XoGiDrawable* drawable) {
    const bool wasThere = std::erase(m_drawables, drawable) > 0;
    if (wasThere)
        invalidate();
    return wasThere;
}

void XoGsView::eraseAll() {
    m_drawables.clear();
    invalidate();
}

size_t XoGsView::removeThoseOf(const XoRxLibraryRange& library) {
    size_t count = 0;
    for (XoGsView* const view : allViews())
        if (const size_t removed = library.eraseFrom(view->m_drawables)) {
            view->invalidate();
            count += removed;
        }
    return count;
}

void XoGsView::update() {
    const XoFlagScope updating(m_isUpdating);
    // A drawable that calls update() while it is being drawn ends up here, which prevents endless
    // recursion.
    if (updating.wasSet())
        return;
    // Recorded separately and swapped in at the end, so lastPicture() returns the previous picture
    // while the drawables draw.
    auto picture = std::make_unique<XoGiRecorder>(xodbWorkingDatabase());
    XoGiViewInfo info;
    info.number = m_viewportNumber, info.viewport = m_viewportId;
    info.direction = (m_position - m_target).normal();
    info.pixelSize = m_fieldHeight / m_pixelHeight;
    info.view = this;
    picture->setView(info);
    picture->setHonourLayers(true);
    for (size_t i = 0; i < m_drawables.size(); ++i)  // drawables can be erased while they draw
        picture->draw(m_drawables[i]);
    m_picture = std::move(picture);
    m_isValid = true;
    ++m_updateCount;
}

void XoGsView::invalidate() {
    m_isValid = false;
    ++m_invalidateCount;
}

bool XoGsView::visualStyle(XoGiVisualStyle& style) const {
    return xogsReadVisualStyle(m_visualStyleId, style);
}

void XoGsView::setVisualStyle(XoDbObjectId id) {
    m_visualStyleId = id;
}

void XoGsView::setViewportIdentity(int number, XoDbObjectId id) {
    m_viewportNumber = number, m_viewportId = id;
}
