// Redraws the current view after changes for which the host doesn't do so: silhouettes depend on the view's direction,
// and annotative graphics on its scale.
//
//   before the change:  invalidater.arm(std::make_unique<ZelViewportInvalidaterStateViewChanged>());
//   after it:           invalidater.apply();
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"

class XoGsView;

// The state of the view before a change.
class ZelViewportInvalidaterState {
public:
    virtual ~ZelViewportInvalidaterState() = default;
    virtual bool needsInvalidation() = 0;  // compares with the present view
};

class ZelViewportInvalidaterStateViewChanged : public ZelViewportInvalidaterState {
public:
    ZelViewportInvalidaterStateViewChanged();
    bool needsInvalidation() override;

private:
    bool viewDirectionChanged() const;

    XoGeVector3d m_direction;
    XoDbObjectId m_displayConfiguration;
};

class ZelViewportInvalidaterStateCannoScaleChanged : public ZelViewportInvalidaterState {
public:
    bool needsInvalidation() override { return true; }
};

class ZelViewportInvalidater {
public:
    virtual ~ZelViewportInvalidater() = default;
    virtual XoGsView* currentView() const;
    void arm(std::unique_ptr<ZelViewportInvalidaterState> state) { m_state = std::move(state); }
    void apply();  // invalidates the view if the state requires it, then drops the state

private:
    std::unique_ptr<ZelViewportInvalidaterState> m_state;
};

// The 3D view of the current viewport; null if it shows a 2D wireframe.
XoGsView* zelCurrentGraphicsView();
