#pragma once

#include <memory>

#include "host/ge/Matrix3d.h"
#include "host/rx/ResultBuffer.h"

class ZelGeProfile;

namespace Zelu {

// Lets the user drag a rectangle. Returns XoResult::Normal with a closed profile in the UCS plane, or XoResult::Cancel
// with both outputs unchanged.
int getRectangle(std::unique_ptr<ZelGeProfile>& profile, XoGeMatrix3d& planeToWorld);

}  // namespace Zelu
