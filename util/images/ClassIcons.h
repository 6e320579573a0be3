// Icons of runtime classes and product objects. The caller owns what it gets.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/windows/Images.h"

class XoRxClass;
class ZelDbEntity;
class ZelDbObject;

namespace Zelu {

// InvalidInput when there is none: `icon` is then the family's common icon, or null without that.
Volo::ErrorStatus classIcon(const XoRxClass* objectClass, std::unique_ptr<XoIcon>& icon);
Volo::ErrorStatus productObjectIcon(const ZelDbObject* object, std::unique_ptr<XoIcon>& icon);
Volo::ErrorStatus productEntityIcon(const ZelDbEntity* entity, std::unique_ptr<XoIcon>& icon);
// By number, -1 for none, and the name of the resource module.
Volo::ErrorStatus loadIcon(int32_t number, const wchar_t* moduleName, std::unique_ptr<XoIcon>& icon);

std::unique_ptr<XoIcon> classIconOrDefault(const XoRxClass* objectClass);  // null for null
std::unique_ptr<XoIcon> objectIcon(XoDbObjectId id);                       // of its class

}  // namespace Zelu
