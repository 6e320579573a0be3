// Access to a graphics kernel for views that are not shown on the screen.
#pragma once

#include "host/gs/GraphicsManager.h"

// Requests 3D drawing, with the host's newer graphics system if it is available and the user has not turned it off.
class ZelGs3DDrawingKernelDescriptor : public XoGsKernelDescriptor {
public:
    explicit ZelGs3DDrawingKernelDescriptor(bool tryNewGraphics);
    bool IsNewGSAcquired() const { return m_isNewGraphics; }

private:
    bool m_isNewGraphics = false;
};

// Acquires such a kernel for the length of a scope.
class ZelGsKernelHolder {
public:
    ZelGsKernelHolder();
    ~ZelGsKernelHolder();
    ZelGsKernelHolder(const ZelGsKernelHolder&) = delete;
    ZelGsKernelHolder& operator=(const ZelGsKernelHolder&) = delete;

    XoGsKernel* kernel() const { return m_kernel; }  // null if the host has none

private:
    XoGsKernel* m_kernel;
};
