// Creates graphics kernels, devices and views, and has the 3D view of each viewport.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "host/gs/View.h"
#include "system/text/Arrays.h"

// The features that a kernel must have.
class XoGiKernelDescriptor : public XoArray<uint64_t> {
public:
    static constexpr uint64_t k3dDrawing = 0x1EBB363D22550AAA;      // always available
    static constexpr uint64_t kFast3dDrawing = 0x5B8EB9E5FD337A58;  // can be unavailable, see setFastGraphics

    virtual ~XoGiKernelDescriptor() = default;
    void addRequirement(uint64_t feature) { append(feature); }
};
class XoGsKernelDescriptor : public XoGiKernelDescriptor {};

class XoGsKernel {
public:
    const XoArray<uint64_t>& features() const { return m_features; }

private:
    friend class XoGsManager;
    XoArray<uint64_t> m_features;
};

// An area of pixels that shows views.
class XoGsDevice {
public:
    void setSize(int width, int height);  // also resizes its views
    int width() const { return m_width; }
    int height() const { return m_height; }
    bool add(XoGsView* view);  // not owned; false if it was added before
    bool erase(XoGsView* view);
    void update();
    void invalidate();

private:
    int m_width = 1, m_height = 1;
    std::vector<XoGsView*> m_views;
};

class XoGsManager {
public:
    // Returns null if a required feature is unknown or not available. Each kernel must be released.
    XoGsKernel* acquireKernel(const XoGsKernelDescriptor& descriptor);
    void releaseKernel(XoGsKernel* kernel);
    int kernelCount() const { return static_cast<int>(m_kernels.size()); }
    void setFastGraphics(bool available) { m_hasFastGraphics = available; }

    // Creates a view that is independent of the drawing's viewports. Returns null without a kernel. The view can
    // outlive the kernel.
    XoGsView* createView(XoGsKernel* kernel, int viewportNumber = 0, XoDbObjectId viewport = {});
    void deleteView(XoGsView* view);

    // Returns the 3D view of a viewport of the current drawing, updated to what the viewport shows now. 0 is the
    // current viewport. Returns null if the visual style is 2D wireframe.
    XoGsView* currentView(int viewportNumber);
    void releaseViewOf(XoDbObjectId viewport) { m_viewportViews.erase(viewport); }  // created again when needed
    // Returns false, without changing the view, if there is no such viewport.
    bool setViewFromViewport(XoGsView* view, int viewportNumber);

private:
    std::vector<std::unique_ptr<XoGsKernel>> m_kernels;
    std::vector<std::unique_ptr<XoGsView>> m_ownViews;
    std::map<XoDbObjectId, std::unique_ptr<XoGsView>> m_viewportViews;
    bool m_hasFastGraphics = true;
};

XoGsManager* xogsGetManager();

// The limits for the target and the height of a viewport's views.
class XoGs2dViewLimits {
public:
    struct Limits {
        double farthestTarget = 1e15;  // from the world origin, along each axis
        double smallestHeight = 1e-10, largestHeight = 1e15;
    };
    explicit XoGs2dViewLimits(int viewportNumber) : m_viewportNumber(viewportNumber) {}
    bool test(const XoGePoint3d& target, double fieldHeight) const;

    static void setLimits(int viewportNumber, const Limits& limits);

private:
    int m_viewportNumber;
};
