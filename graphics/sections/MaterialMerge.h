// Unites the bodies of one material before a 2D section is drawn, so that no seam shows where they touch.
//
// The items are offered from the last to the first. The first one offered of a material receives the united body; the
// others are removed from the array.
#pragma once

#include <map>
#include <set>

#include "base/sections/SectionItem.h"
#include "host/rx/Class.h"

class ZelDbDispRep;
class ZelSectionMergeCommonMaterialMap;

class ZelSectionMergeCommonMaterialNode : public XoRxObject {
    XO_CLASS(ZelSectionMergeCommonMaterialNode)

public:
    explicit ZelSectionMergeCommonMaterialNode(const ZelSectionMergeCommonMaterialMap& owner) : m_owner(owner) {}

    void setFirstItem(ZelSectionItem& item) { m_firstItem = &item; }
    // Both take the body item at the index. If the bodies can't be united they return false and change nothing.
    bool merge(ZelSectionItems& items, size_t index);
    // Once the united body has more faces than the limit, sets it aside and starts a new one.
    bool mergeLimited(ZelSectionItems& items, size_t index);
    void finish();  // adds the bodies that were set aside, without uniting them

    static void matchBodyModes(ZelSolidBody& first, ZelSolidBody& second);

private:
    const ZelSectionMergeCommonMaterialMap& m_owner;
    ZelSectionItem* m_firstItem = nullptr;
    std::vector<ZelSolidBody> m_parkedBodies;
};

class ZelSectionMergeCommonMaterialMap {
public:
    int32_t faceCountLimit = 500;
    bool usesNewAlgorithm = true;  // the one that observes the limit

    // Offers the item at the index, and ignores it unless it is a body. The first item of a material whose hidden lines
    // show appends that material to `hiddenLineMaterials`.
    void addItem(const ZelDbDispRep& representation, ZelSectionItems& items, size_t index,
                 XoDbObjectIdArray& hiddenLineMaterials);
    ZelSectionMergeCommonMaterialNode* findNode(XoDbObjectId material, bool create);
    void finish();  // every node

private:
    std::map<XoDbObjectId, std::unique_ptr<ZelSectionMergeCommonMaterialNode>> m_nodes;
    std::set<XoDbObjectId> m_excluded;  // they don't merge, or a union has failed
};
