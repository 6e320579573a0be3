// Writes profiles into drawings and reads them.
#pragma once

#include "base/geometry/Profile.h"
#include "host/db/filing/DwgFiler.h"

namespace Zel {

Volo::ErrorStatus writeProfile(XoDbDwgFiler& filer, const ZelGeProfile& profile);
// Returns DamagedDrawing for data that cannot form rings. An invalid shape, which may for example cross itself, is read
// as it was written.
Volo::ErrorStatus readProfile(XoDbDwgFiler& filer, std::shared_ptr<const ZelGeProfile>& profile);

}  // namespace Zel
