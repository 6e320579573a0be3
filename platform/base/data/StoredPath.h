// An object and the block references that lead to it, in a form that can be stored in a drawing.
//
// Ids of objects in other drawings become invalid when those are saved or reloaded. The steps inside external
// references are therefore stored as handles and looked up on every use. A step that cannot be found is kept, because
// its reference can be loaded again.
#pragma once

#include <optional>

#include "base/data/ObjectContainer.h"
#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;
class XoDbIdMapping;

class ZelStoredPath {
public:
    ZelStoredPath() = default;
    // The references are listed outermost first. The first of them, or the object if there are none, must be in the
    // drawing that stores the path.
    ZelStoredPath(const XoDbObjectIdArray& references, XoDbObjectId object);

    bool isEmpty() const { return m_steps.empty(); }
    // Returns nullopt if a step cannot be found. Erased objects count as found.
    std::optional<ZelObjectEntry> resolve() const { return resolve(nullptr); }
    XoDbObjectId outermost() const;  // the first reference, or the object if there are none
    bool hasReferences() const { return m_steps.size() > 1; }
    bool entersExternalReference() const;
    // Whether the object or a reference on the way to it was erased, in the storing drawing or in a file that is
    // loaded. Returns false if that is unknown, because the file is not loaded or a block shows other objects than
    // before.
    bool isGone() const;

    // Binding an external reference copies its objects into the storing drawing. This function replaces the handles of
    // such objects by the ids of the copies. Returns whether there were any.
    bool adoptBoundObjects(const XoDbIdMapping& mapping);
    // Until then, returns the objects to which the path led before, in the external reference.
    std::optional<ZelObjectEntry> resolveOriginals(const XoDbIdMapping& mapping) const { return resolve(&mapping); }
    // Exploding a block reference copies what it shows to where it is. This function makes a path through that
    // reference lead to the copy. Returns false for other paths, and if the next step was not copied as a whole.
    bool adoptPieces(const XoDbIdMapping& mapping);
    // A block reference that gets a definition of its own shows copies. This function makes a path through it lead to
    // the copy. Returns false for other paths.
    bool adoptCopies(XoDbObjectId reference, const XoDbIdMapping& mapping);

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

    size_t hash() const;
    bool operator==(const ZelStoredPath&) const = default;

private:
    struct Step {
        XoDbObjectId id;             // set if the object is in the storing drawing
        uint64_t foreignHandle = 0;  // set if it is in another drawing
        bool operator==(const Step&) const = default;
    };
    std::optional<ZelObjectEntry> resolve(const XoDbIdMapping* binding) const;

    std::vector<Step> m_steps;  // the references, followed by the object
};

// A second base class for product objects that store a path. The base library updates their paths after an external
// reference was bound.
class ZelStoredPathOwner {
public:
    virtual const ZelStoredPath& storedPath() const = 0;
    virtual Volo::ErrorStatus setStoredPath(const ZelStoredPath& path) = 0;  // the object must be open for write
    // Leads to the working copy while the object is edited in place, and is empty otherwise. What hangs on the object
    // follows that copy if `follows` is set, but shows the data that belongs to the stored path. Through other
    // references to the same block, nothing follows the copy before the edit ends.
    const ZelStoredPath& workingPath() const { return m_workingPath; }
    virtual Volo::ErrorStatus setWorkingPath(const ZelStoredPath& path, bool follows) = 0;

    // The working path, or the stored one if there is none. In a drawing without the edit, a working path leads
    // nowhere.
    const ZelStoredPath& presentPath() const { return m_workingPath.resolve() ? m_workingPath : storedPath(); }
    Volo::ErrorStatus setPresentPath(const ZelStoredPath& path) {
        return m_workingPath.resolve() ? setWorkingPath(path, m_followsCopy) : setStoredPath(path);
    }

protected:
    ~ZelStoredPathOwner() = default;
    const ZelStoredPath& followedPath() const { return m_followsCopy ? presentPath() : storedPath(); }

    bool m_followsCopy = false;
    ZelStoredPath m_workingPath;
};
