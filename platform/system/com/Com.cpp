#include "system/com/Com.h"

namespace {

std::map<XoGuid, XoComMaker>& makers() {
    static std::map<XoGuid, XoComMaker> instance;
    return instance;
}

}  // namespace

void xoRegisterComClass(const XoGuid& classId, XoComMaker maker) {
    if (maker)
        makers()[classId] = maker;
    else
        makers().erase(classId);
}

size_t xoRemoveComClasses(const std::function<bool(XoComMaker)>& belongs) {
    return std::erase_if(makers(), [&](const auto& entry) { return belongs(entry.second); });
}

HRESULT CoCreateInstance(const XoGuid& classId, uint32_t, const XoGuid& iid, void** out) {
    if (!out)
        return E_POINTER;
    *out = nullptr;
    const auto maker = makers().find(classId);
    if (maker == makers().end())
        return REGDB_E_CLASSNOTREG;
    const XoComPtr<IUnknown> object(maker->second());
    return object ? object->QueryInterface(iid, out) : E_FAIL;
}
