// The additional data that the nodes of a building model view can have.
#pragma once

#include "base/properties/LocatedPropertySets.h"
#include "host/rx/Class.h"

class ZelBldgModelViewNode;

class ZelBldgModelViewNodeData : public XoRxObject {
    XO_CLASS(ZelBldgModelViewNodeData)

public:
    virtual void setNode(ZelBldgModelViewNode* node) { m_node = node; }
    ZelBldgModelViewNode* node() const { return m_node; }

private:
    ZelBldgModelViewNode* m_node = nullptr;
};

class ZelBldgModelViewNodeDataDescription : public ZelBldgModelViewNodeData {
    XO_CLASS(ZelBldgModelViewNodeDataDescription)

public:
    // The description of a product entity or record, else the object's handle. Returns NotAttached without a node.
    virtual Volo::ErrorStatus getDescription(ZelRmCString& text) const;
};

// The property sets that the node's object has through the block references above it.
class ZelBldgModelViewNodeDataPropSets : public ZelBldgModelViewNodeData {
    XO_CLASS(ZelBldgModelViewNodeDataPropSets)

public:
    void setNode(ZelBldgModelViewNode* node) override;  // locates the sets

    bool hasPropertySets() const { return !m_located.empty(); }
    const ZelLocatedPropertySets& locatedFor(const ZelRmCString& definitionName) const;  // empty for an unknown name
    const ZelLocatedPropertySetMap& locatedMap() const { return m_located; }

private:
    ZelLocatedPropertySetMap m_located;
};
