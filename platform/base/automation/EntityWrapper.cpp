// The wrapper of entities whose class has no wrapper of its own.
#include "base/automation/WrappedEntity.h"

namespace {

class EntityWrapper final : public ZelEntityWrapper<EntityWrapper, IDispatch, ZelDbEntity> {
public:
    static std::span<const XoAutomationProperty<EntityWrapper>> properties() { return commonProperties(); }
    HRESULT createObject(XoDbObjectId, const wchar_t*) override { return E_NOTIMPL; }
};

const ZelAutomationClass kEntityWrapperEntry(XoIds::kEntityWrapper,
                                             []() -> IUnknown* { return static_cast<IDispatch*>(new EntityWrapper); });

}  // namespace
