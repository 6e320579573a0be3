// Icons of runtime classes and product objects. The caller owns the returned icons.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/windows/Images.h"

class XoDbObject;
class XoRxClass;
class ZelDbEntity;
class ZelDbObject;

namespace Zelu {

// These return InvalidInput if the class or object has no icon. `icon` is then a common default icon, or null if that
// isn't available.
Volo::ErrorStatus classIcon(const XoRxClass* objectClass, std::unique_ptr<XoIcon>& icon);
Volo::ErrorStatus productObjectIcon(const ZelDbObject* object, std::unique_ptr<XoIcon>& icon);
Volo::ErrorStatus productEntityIcon(const ZelDbEntity* entity, std::unique_ptr<XoIcon>& icon);
// The icons for numbered things of an object: see base/app/IconQueries.h.
Volo::ErrorStatus iconFromQueryA(const XoDbObject* object, int32_t number, std::unique_ptr<XoIcon>& icon);
Volo::ErrorStatus iconFromQueryB(const XoDbObject* object, int32_t number, std::unique_ptr<XoIcon>& icon);
// Loads an icon by its number in the named resource module. -1 means that there is no icon.
Volo::ErrorStatus loadIcon(int32_t number, const wchar_t* moduleName, std::unique_ptr<XoIcon>& icon);

std::unique_ptr<XoIcon> classIconOrDefault(const XoRxClass* objectClass);  // null for null
std::unique_ptr<XoIcon> objectIcon(XoDbObjectId id);                       // of its class

}  // namespace Zelu
