// Shows the content of a drawing as a tree, for other modules to walk: a container for each block or block reference,
// and a leaf for each other entity. Children are made when they are first asked for, and do not follow later changes.
//
//   ZelBldgModelViewTree tree;
//   tree.addNodeDataClass(ZelBldgModelViewNodeDataPropSets::desc());
//   tree.setRoot(std::make_unique<ZelBldgModelViewNodeContainer>(nullptr, db->modelSpaceId()));
#pragma once

#include <map>
#include <memory>

#include "schedule/modelview/NodeData.h"

class ZelBldgModelViewTree;

class ZelBldgModelViewNode {
public:
    ZelBldgModelViewNode() = default;
    ZelBldgModelViewNode(ZelBldgModelViewNode* parent, XoDbObjectId object);
    virtual ~ZelBldgModelViewNode() = default;

    ZelBldgModelViewNode* parent() const { return m_parent; }  // null for the root
    void setParent(ZelBldgModelViewNode* parent) { m_parent = parent; }
    ZelBldgModelViewTree* tree() const { return m_tree; }
    void setTree(ZelBldgModelViewTree* tree) { m_tree = tree; }

    XoDbObjectId objectId() const { return m_object; }
    XoRxClass* objectClass() const { return m_objectClass; }  // null if the object could not be opened
    Volo::ErrorStatus setObjectId(XoDbObjectId object);       // keeps the former class if the object cannot be opened

    ZelBldgModelViewNodeData* getData(const XoRxClass* dataClass) const;  // null if there is none
    // Takes the data over, and deletes other data of that class. Does nothing for a null class.
    void setData(const XoRxClass* dataClass, ZelBldgModelViewNodeData* data);

private:
    ZelBldgModelViewNode* m_parent = nullptr;
    XoRxClass* m_objectClass = nullptr;
    std::map<const XoRxClass*, std::unique_ptr<ZelBldgModelViewNodeData>> m_data;
    XoDbObjectId m_object;
    ZelBldgModelViewTree* m_tree = nullptr;
};

class ZelBldgModelViewNodeEntity : public ZelBldgModelViewNode {
public:
    using ZelBldgModelViewNode::ZelBldgModelViewNode;
};

class ZelBldgModelViewNodeContainer : public ZelBldgModelViewNode {
public:
    using ZelBldgModelViewNode::ZelBldgModelViewNode;
    using Children = std::vector<std::unique_ptr<ZelBldgModelViewNode>>;

    bool hasChildren() { return !children().empty(); }
    // In the order of the block. References to empty blocks are left out.
    const Children& children();

private:
    void addChild(std::unique_ptr<ZelBldgModelViewNode> child);

    bool m_isExpanded = false;
    Children m_children;
};

class ZelBldgModelViewTree {
public:
    virtual ~ZelBldgModelViewTree() = default;

    ZelBldgModelViewNode* root() const { return m_root.get(); }
    void setRoot(std::unique_ptr<ZelBldgModelViewNode> root);  // which gets this tree, but no node data

    // Every node made from now on gets one object of each listed class. Both return InvalidInput for null.
    Volo::ErrorStatus addNodeDataClass(XoRxClass* dataClass);     // DuplicateKey if it is listed
    Volo::ErrorStatus removeNodeDataClass(XoRxClass* dataClass);  // KeyNotFound if it is not
    XoRxClass* nodeDataClassAt(int index) const;                  // null outside the list
    int nodeDataClassCount() const { return m_dataClasses.length(); }
    const XoArray<XoRxClass*>& nodeDataClasses() const { return m_dataClasses; }

private:
    std::unique_ptr<ZelBldgModelViewNode> m_root;
    XoArray<XoRxClass*> m_dataClasses;
};
