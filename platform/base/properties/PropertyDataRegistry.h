// What other modules plug into the product's property data. Nothing is installed at the start.
#pragma once

#include <functional>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoDbObject;
class XoRxLibraryRange;

// Leads from an object to the objects that carry style-based property sets for it.
class ZelRelatedObjectHandler {
public:
    virtual ~ZelRelatedObjectHandler() = default;
    virtual XoArray<XoRxClass*> relatedClasses(const XoRxClass* objectClass) const = 0;
    virtual XoDbObjectIdArray relatedObjects(const XoDbObject& object) const = 0;
};

class ZelRelatedObjectProvider {
public:
    // Relates every product entity to its style.
    static std::unique_ptr<ZelRelatedObjectProvider> makeDefault();

    void addHandler(const XoRxClass* objectClass, std::unique_ptr<ZelRelatedObjectHandler> handler);
    XoArray<const ZelRelatedObjectHandler*> handlers(const XoRxClass* objectClass, bool withParentClasses) const;

    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many handlers those were

    XoArray<XoRxClass*> ownClasses;  // related classes that no handler reports

private:
    struct Entry {
        const XoRxClass* objectClass;
        std::unique_ptr<ZelRelatedObjectHandler> handler;
    };
    std::vector<Entry> m_entries;
};

struct ZelPropertyDataRegistry {
    static ZelPropertyDataRegistry& instance();

    void installDefault() { relatedObjects = ZelRelatedObjectProvider::makeDefault(); }

    std::unique_ptr<ZelRelatedObjectProvider> relatedObjects;
    bool hasExtensionProvider = false;  // a module shows the external data of objects
    // May change the list of entity classes that editors of definitions offer.
    std::function<void(XoArray<XoRxClass*>&)> amendEntityClasses;
};
