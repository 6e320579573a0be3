/*
 * Keeps one registry for the process, into which modules put what they add to property data. Its
 * provider holds handlers by object class: a caller asks for the handlers of a class and then
 * gives them an object to learn its related ones. What a given library has installed can be taken
 * out again.
 */
#include "base/properties/PropertyDataRegistry.h"

#include "base/entity/DbEntity.h"
#include "host/rx/LibraryRange.h"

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

// The provider is null until one is installed, so it is tested first. Two handlers and the
// function from one library give a count of 3.
const XoRxLeftoverCheck kForgetsHandlers(L"a property data handler", [](const XoRxLibraryRange& library) {
    ZelPropertyDataRegistry& registry = ZelPropertyDataRegistry::instance();
    size_t count = registry.relatedObjects ? registry.relatedObjects->removeThoseOf(library) : 0;
    if (registry.amendEntityClasses && library.contains(registry.amendEntityClasses)) {
        registry.amendEntityClasses = nullptr;
        ++count;
    }
    return count;
});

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

// Entries of ownClasses are erased too but are not in the returned count.
size_t ZelRelatedObjectProvider::removeThoseOf(const XoRxLibraryRange& library) {
    library.eraseFrom(ownClasses);
    return library.eraseFrom(m_entries, &Entry::handler);
}

// A handler for a base class also serves derived ones if withParentClasses is set; otherwise the
// class must match exactly. The provider still owns the handlers, so the pointers must not be kept
// past removeThoseOf.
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
