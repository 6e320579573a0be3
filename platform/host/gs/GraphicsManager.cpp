/*
 * Passes size, update and invalidate calls from a device on to its views, and keeps the kernels
 * and views that a manager hands out as plain pointers. Views made with createView last until
 * deleteView, while the view of a viewport is made on first request, brought up to date on each
 * further one and kept under the viewport's id. The manager and the view limits are function-local
 * statics, so the whole process shares them.
 */
#include "host/gs/GraphicsManager.h"

#include "host/db/Database.h"
#include "host/gs/ViewState.h"

// Sizes below 1 are raised to 1, so setSize(0, 600) gives the views 1 by 600 pixels.
void XoGsDevice::setSize(int width, int height) {
    m_width = std::max(1, width), m_height = std::max(1, height);
    for (auto* view : m_views)
        view->setViewport(m_width, m_height);
}

bool XoGsDevice::add(XoGsView* view) {
    if (!view || std::find(m_views.begin(), m_views.end(), view) != m_views.end())
        return false;
    // The view takes the device's size now, because setSize reaches just the views that are in the
    // list when it is called.
    view->setViewport(m_width, m_height);
    m_views.push_back(view);
    return true;
}

// The device holds plain pointers, so a view has to be erased here before it is deleted.
bool XoGsDevice::erase(XoGsView* view) {
    return std::erase(m_views, view) > 0;
}

void XoGsDevice::update() {
    for (auto* view : m_views)
        view->update();
}

void XoGsDevice::invalidate() {
    for (auto* view : m_views)
        view->invalidate();
}

XoGsKernel* XoGsManager::acquireKernel(const XoGsKernelDescriptor& descriptor) {
    // A single feature that isn't offered refuses the whole request before a kernel is created. An
    // empty descriptor is accepted.
    for (const uint64_t feature : descriptor) {
        const bool isKnown = feature == XoGiKernelDescriptor::k3dDrawing ||
                             (feature == XoGiKernelDescriptor::kFast3dDrawing && m_hasFastGraphics);
        if (!isKnown)
            return nullptr;
    }
    auto& kernel = m_kernels.emplace_back(std::make_unique<XoGsKernel>());
    kernel->m_features = descriptor;
    return kernel.get();
}

void XoGsManager::releaseKernel(XoGsKernel* kernel) {
    std::erase_if(m_kernels, [kernel](const auto& own) { return own.get() == kernel; });
}

XoGsView* XoGsManager::createView(XoGsKernel* kernel, int viewportNumber, XoDbObjectId viewport) {
    if (!kernel)
        return nullptr;
    auto& view = m_ownViews.emplace_back(std::make_unique<XoGsView>());
    view->setViewportIdentity(viewportNumber, viewport);
    return view.get();
}

void XoGsManager::deleteView(XoGsView* view) {
    std::erase_if(m_ownViews, [view](const auto& own) { return own.get() == view; });
}

static bool showViewport(XoGsView& view, const XoGsViewState& state) {
    const auto target = state.centrePoint();
    // Keeps the eye off the target if the direction has no length.
    const double distance = std::max(state.direction.length(), XoGeContext::gTol.equalPoint);
    const double height = state.heightInPixels > 0 ? state.heightInPixels : XoGsViewState::screenSize().y;
    // The pixel width follows from the aspect ratio: 600 pixels of height for a field of 20 by 10
    // give 1200 by 600.
    view.setViewport(static_cast<int>(height * state.width / state.height), static_cast<int>(height));
    view.setVisualStyle(state.visualStyleId);
    return view.setView(target + state.viewDirection() * distance, target, state.upVector(), state.width, state.height,
                        state.isPerspective ? XoGsView::kPerspective : XoGsView::kParallel);
}

XoGsView* XoGsManager::currentView(int viewportNumber) {
    XoGsViewState state;
    if (!XoGsViewState::readNumber(xodbWorkingDatabase(), viewportNumber, state) ||
        state.visualStyle().type() == XoGiVisualStyle::k2dWireframe)
        return nullptr;
    std::erase_if(m_viewportViews, [](const auto& entry) { return !entry.first.isValid(); });  // of closed drawings
    auto& view = m_viewportViews[state.viewportId];
    if (!view)
        view = std::make_unique<XoGsView>();
    view->setViewportIdentity(state.viewportNumber, state.viewportId);
    showViewport(*view, state);
    return view.get();
}

bool XoGsManager::setViewFromViewport(XoGsView* view, int viewportNumber) {
    XoGsViewState state;
    return view && XoGsViewState::readNumber(xodbWorkingDatabase(), viewportNumber, state) &&
           showViewport(*view, state);
}

XoGsManager* xogsGetManager() {
    static XoGsManager manager;
    return &manager;
}

static std::map<int, XoGs2dViewLimits::Limits>& limitsByViewport() {
    static std::map<int, XoGs2dViewLimits::Limits> limits;
    return limits;
}

bool XoGs2dViewLimits::test(const XoGePoint3d& target, double fieldHeight) const {
    const auto found = limitsByViewport().find(m_viewportNumber);
    const Limits limits = found == limitsByViewport().end() ? Limits() : found->second;
    // The largest absolute coordinate decides: for a target of (3, -8, 5) it is 8.
    const double farthest = std::max({std::abs(target.x), std::abs(target.y), std::abs(target.z)});
    return farthest <= limits.farthestTarget && fieldHeight >= limits.smallestHeight &&
           fieldHeight <= limits.largestHeight;
}

void XoGs2dViewLimits::setLimits(int viewportNumber, const Limits& limits) {
    limitsByViewport()[viewportNumber] = limits;
}
