#pragma once

#include <memory>

#include "host/ge/Matrix3d.h"
#include "host/rx/ResultBuffer.h"

class ZelGeProfile;

namespace Zelu {

// Lets the user drag a rectangle: a closed profile in the plane of his system, and the way from there to the world. An
// XoResult: Normal, or Cancel with both untouched.
int getRectangle(std::unique_ptr<ZelGeProfile>& profile, XoGeMatrix3d& planeToWorld);

}  // namespace Zelu
