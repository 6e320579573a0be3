/*
 * Registers the maker of polygon wrappers for automation clients; the wrapper gets its property
 * table, its entity and its behavior from the shared base and adds no properties.
 */
#include "base/automation/PolygonWrapper.h"

#include "base/automation/WrappedEntity.h"
#include "base/profiles/Polygon.h"

namespace {

class PolygonWrapper final : public ZelEntityWrapper<PolygonWrapper, IZelPolygon, ZelDbPolygon> {
public:
    static std::span<const XoAutomationProperty<PolygonWrapper>> properties() { return commonProperties(); }
};

const ZelAutomationClass kPolygonWrapperEntry(XoIds::kPolygonWrapper, []() -> IUnknown* {
    return static_cast<IZelPolygon*>(new PolygonWrapper);
});

}  // namespace
