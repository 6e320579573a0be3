// Conversions between what automation clients pass and the objects of a drawing.
#pragma once

#include "host/ap/Automation.h"

namespace ZelVariantUtils {

// Returns E_POINTER for null, E_NOINTERFACE unless the object wraps a drawing object, and E_FAIL if that is in no
// drawing.
inline HRESULT getObjectId(IUnknown* object, XoDbObjectId& id) {
    if (!object)
        return E_POINTER;
    const auto wrapper = XoComPtr<IUnknown>(object).query<IVoloBaseObject>();
    return wrapper ? wrapper->objectId(id) : E_NOINTERFACE;
}

}  // namespace ZelVariantUtils
