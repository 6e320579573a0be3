#include "base/properties/PropertyDataRegistry.h"

#include "base/entity/DbEntity.h"

namespace {

class StyleHandler final : public ZelRelatedObjectHandler {
public:
    XoArray<XoRxClass*> relatedClasses(const XoRxClass*) const override { return {ZelDbStyle::desc()}; }

    XoDbObjectIdArray relatedObjects(const XoDbObject& object) const override {
        const auto* const entity = xoCast<ZelDbEntity>(&object);
        const XoDbObjectId style = entity ? entity->styleId() : XoDbObjectId();
        return style.isNull() ? XoDbObjectIdArray() : XoDbObjectIdArray{style};
    }
};

}  // namespace

std::unique_ptr<ZelRelatedObjectProvider> ZelRelatedObjectProvider::makeDefault() {
    auto provider = std::make_unique<ZelRelatedObjectProvider>();
    provider->addHandler(ZelDbEntity::desc(), std::make_unique<StyleHandler>());
    return provider;
}

void ZelRelatedObjectProvider::addHandler(const XoRxClass* objectClass,
                                          std::unique_ptr<ZelRelatedObjectHandler> handler) {
    m_entries.push_back({objectClass, std::move(handler)});
}

XoArray<const ZelRelatedObjectHandler*> ZelRelatedObjectProvider::handlers(const XoRxClass* objectClass,
                                                                           bool withParentClasses) const {
    XoArray<const ZelRelatedObjectHandler*> found;
    for (const Entry& entry : m_entries)
        if (withParentClasses ? objectClass->isDerivedFrom(entry.objectClass) : objectClass == entry.objectClass)
            found.append(entry.handler.get());
    return found;
}

ZelPropertyDataRegistry& ZelPropertyDataRegistry::instance() {
    static ZelPropertyDataRegistry registry;
    return registry;
}
