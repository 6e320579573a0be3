// A graphics kernel of this library's own, for views that nobody sees.
#pragma once

#include "host/gs/GraphicsManager.h"

// Asks for 3D drawing, in the host's newer graphics system when the user and the host allow it.
class ZelGs3DDrawingKernelDescriptor : public XoGsKernelDescriptor {
public:
    explicit ZelGs3DDrawingKernelDescriptor(bool tryNewGraphics);
    bool IsNewGSAcquired() const { return m_isNewGraphics; }

private:
    bool m_isNewGraphics = false;
};

// Holds such a kernel for the length of a scope.
class ZelGsKernelHolder {
public:
    ZelGsKernelHolder();
    ~ZelGsKernelHolder();
    ZelGsKernelHolder(const ZelGsKernelHolder&) = delete;
    ZelGsKernelHolder& operator=(const ZelGsKernelHolder&) = delete;

    XoGsKernel* kernel() const { return m_kernel; }  // null when the host gives none

private:
    XoGsKernel* m_kernel;
};
