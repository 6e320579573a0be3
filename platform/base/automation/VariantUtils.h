// Converts automation values to the objects of a drawing.
#pragma once

#include "host/ap/Automation.h"

namespace ZelVariantUtils {

// Returns E_POINTER for null, E_NOINTERFACE if `object` is not the wrapper of a drawing object, and E_FAIL if the
// wrapped object is not in a drawing yet.
inline HRESULT getObjectId(IUnknown* object, XoDbObjectId& id) {
    if (!object)
        return E_POINTER;
    const auto wrapper = XoComPtr<IUnknown>(object).query<IVoloBaseObject>();
    return wrapper ? wrapper->objectId(id) : E_NOINTERFACE;
}

}  // namespace ZelVariantUtils
