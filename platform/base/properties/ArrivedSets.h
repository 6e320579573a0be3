// Property sets that came from another drawing, and whose definition was not copied because the present drawing has one
// of its name.
//
// The present definition gets the properties that it lacks, but only the sets that came have them. Objects that were in
// the drawing before, or are drawn in it later, are treated as if nothing had come. If the definition cannot get the
// properties, because it is locked or of another kind, the sets keep their own one under a free name, and the tags that
// came with them show that one.
//
// During an edit in place, the sets always use the definition of their name, since they return to the other drawing.
#pragma once

#include <map>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbIdMapping;

class ZelArrivedSets {
public:
    explicit ZelArrivedSets(const XoDbIdMapping& copies);
    void settle();

private:
    struct Arrived {
        XoDbObjectId original, copy;
    };
    struct Group {
        XoDbObjectId definition;  // the present one
        std::vector<Arrived> sets;
    };

    bool isBind() const;
    // Gives the objects sets of the present definition too, since tags of the drawing have shown their values through
    // it.
    void addSetsOf(const Group& group) const;
    XoDbObjectId chooseDefinition(XoDbObjectId source, const Group& group) const;
    void showInTags(const std::wstring& formerName, const std::wstring& name) const;
    Volo::ErrorStatus join(XoDbObjectId source, XoDbObjectId target, const std::vector<Arrived>& sets) const;

    const XoDbIdMapping& m_copies;
    const bool m_isEdit;
    std::map<XoDbObjectId, Group> m_groups;  // by the definition that the sets had
};
