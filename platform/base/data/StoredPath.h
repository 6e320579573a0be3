// An object and the block references that lead to it, in a form that can be kept in a drawing.
//
// Ids of other drawings do not survive saving or reloading, so the steps inside external references are kept as handles
// and looked up again on every use. A step that cannot be found now is kept: its reference may only be unloaded.
#pragma once

#include <optional>

#include "base/data/ObjectContainer.h"
#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;
class XoDbIdMapping;

class ZelStoredPath {
public:
    ZelStoredPath() = default;
    // The references are listed outermost first. The first of them, or the object if there are none, must lie in the
    // drawing that stores the path.
    ZelStoredPath(const XoDbObjectIdArray& references, XoDbObjectId object);

    bool isEmpty() const { return m_steps.empty(); }
    // Returns nothing if a step cannot be found. Erased objects are found.
    std::optional<ZelObjectEntry> resolve() const;
    XoDbObjectId outermost() const;  // the first reference, or the object; always in the storing drawing
    bool entersExternalReference() const;

    // Turns the steps that a Bind has brought into the storing drawing into ids. Returns whether there were any.
    bool adoptBoundObjects(const XoDbIdMapping& mapping);

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

    size_t hash() const;
    bool operator==(const ZelStoredPath&) const = default;

private:
    struct Step {
        XoDbObjectId id;             // set in the storing drawing
        uint64_t foreignHandle = 0;  // set in all others
        bool operator==(const Step&) const = default;
    };
    std::vector<Step> m_steps;  // the references, then the object
};

// A second base class for product objects that store a path. The base library updates their paths after a Bind.
class ZelStoredPathOwner {
public:
    virtual const ZelStoredPath& storedPath() const = 0;
    virtual Volo::ErrorStatus setStoredPath(const ZelStoredPath& path) = 0;  // the object is open for write

protected:
    ~ZelStoredPathOwner() = default;
};
