// Gives out graphics kernels and views, and knows the 3D view of each viewport.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "host/gs/View.h"
#include "system/text/Arrays.h"

// The features that a kernel must have.
class XoGiKernelDescriptor : public XoArray<uint64_t> {
public:
    static constexpr uint64_t k3dDrawing = 0x1EBB363D22550AAA;      // every kernel has it
    static constexpr uint64_t kFast3dDrawing = 0x5B8EB9E5FD337A58;  // can be refused: see setFastGraphics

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

// A surface of pixels with the views shown on it.
class XoGsDevice {
public:
    void setSize(int width, int height);  // of the views on it too
    int width() const { return m_width; }
    int height() const { return m_height; }
    bool add(XoGsView* view);  // not owned; false when it is there already
    bool erase(XoGsView* view);
    void update();
    void invalidate();

private:
    int m_width = 1, m_height = 1;
    std::vector<XoGsView*> m_views;
};

class XoGsManager {
public:
    // Null for a feature that the host doesn't have or refuses. Each kernel must be released.
    XoGsKernel* acquireKernel(const XoGsKernelDescriptor& descriptor);
    void releaseKernel(XoGsKernel* kernel);
    int kernelCount() const { return static_cast<int>(m_kernels.size()); }
    void setFastGraphics(bool available) { m_hasFastGraphics = available; }

    std::unique_ptr<XoGsDevice> createDevice(XoGsKernel* kernel);  // null without a kernel
    // A view of its own, null without a kernel; it may outlive the kernel.
    XoGsView* createView(XoGsKernel* kernel, int viewportNumber = 0, XoDbObjectId viewport = {});
    void deleteView(XoGsView* view);

    // The 3D view of a viewport of the current drawing, as that viewport looks now; 0 for the current one. Null while
    // its visual style is 2D wireframe.
    XoGsView* currentView(int viewportNumber);
    void releaseViewOf(XoDbObjectId viewport) { m_viewportViews.erase(viewport); }  // made anew when asked for
    // False, the view unchanged, without such a viewport.
    bool setViewFromViewport(XoGsView* view, int viewportNumber);

private:
    std::vector<std::unique_ptr<XoGsKernel>> m_kernels;
    std::vector<std::unique_ptr<XoGsView>> m_ownViews;
    std::map<XoDbObjectId, std::unique_ptr<XoGsView>> m_viewportViews;
    bool m_hasFastGraphics = true;
};

XoGsManager* xogsGetManager();

// How far views of a viewport may go.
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
