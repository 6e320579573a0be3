/*
 * Settles whether the fast or the ordinary 3D drawing requirement is asked for by acquiring a
 * kernel on trial, and holds a kernel for the length of a scope.
 */
#include "app/views/KernelDescriptor.h"

#include "host/ed/Variables.h"

static bool hasFastGraphics() {
    XoGsKernelDescriptor wanted;
    wanted.addRequirement(XoGiKernelDescriptor::kFast3dDrawing);
    XoGsKernel* const kernel = xogsGetManager()->acquireKernel(wanted);
    // Only whether a kernel came back matters, so the trial kernel is returned at once.
    if (kernel)
        xogsGetManager()->releaseKernel(kernel);
    return kernel != nullptr;
}

// The tests stop at the first that fails: with FASTSHADEDMODE at 0, no trial kernel is acquired.
ZelGs3DDrawingKernelDescriptor::ZelGs3DDrawingKernelDescriptor(bool tryNewGraphics)
    : m_isNewGraphics(tryNewGraphics && XoRxVariablesDictionary::theDictionary()->getInt16(L"FASTSHADEDMODE", 1) != 0 &&
                      hasFastGraphics()) {
    addRequirement(m_isNewGraphics ? kFast3dDrawing : k3dDrawing);
}

ZelGsKernelHolder::ZelGsKernelHolder()
    : m_kernel(xogsGetManager()->acquireKernel(ZelGs3DDrawingKernelDescriptor(true))) {}

ZelGsKernelHolder::~ZelGsKernelHolder() {
    if (m_kernel)
        xogsGetManager()->releaseKernel(m_kernel);
}
