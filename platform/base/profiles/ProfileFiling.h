// How profiles lie in drawings.
#pragma once

#include "base/geometry/Profile.h"
#include "host/db/filing/DwgFiler.h"

namespace Zel {

Volo::ErrorStatus writeProfile(XoDbDwgFiler& filer, const ZelGeProfile& profile);
// DamagedDrawing for what no profile can be. A shape that isn't valid is read as it was written.
Volo::ErrorStatus readProfile(XoDbDwgFiler& filer, std::shared_ptr<const ZelGeProfile>& profile);

}  // namespace Zel
