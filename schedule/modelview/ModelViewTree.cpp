/*
 * Turns the content of blocks into tree nodes on demand. The first call of children() that can
 * read the block makes the leaves and containers, and sends each through addChild(), which passes
 * on the tree and makes the node's data objects. A child gets the data classes listed at that
 * moment, so the classes must be listed and the root set before the walk begins.
 */
#include "schedule/modelview/ModelViewTree.h"

#include <optional>

#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

namespace {

// Takes a block or a block reference. Returns nothing for any other object, and if the block cannot be read.
std::optional<XoDbObjectIdArray> contentsOf(XoDbObjectId id) {
    // A block reference leads to its block; an id that does not open as a reference is tried as
    // the block itself.
    const XoDbOpened<XoDbBlockReference> reference(id);
    const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : id);
    return block ? std::optional(block->entityIds()) : std::nullopt;
}

}  // namespace

ZelBldgModelViewNode::ZelBldgModelViewNode(ZelBldgModelViewNode* parent, XoDbObjectId object) : m_parent(parent) {
    setObjectId(object);  // a failure leaves the class null
}

ErrorStatus ZelBldgModelViewNode::setObjectId(XoDbObjectId object) {
    m_object = object;
    const XoDbOpened<XoDbObject> opened(object);
    if (opened)
        m_objectClass = opened->isA();
    return opened.status();
}

ZelBldgModelViewNodeData* ZelBldgModelViewNode::getData(const XoRxClass* dataClass) const {
    const auto found = m_data.find(dataClass);
    return found == m_data.end() ? nullptr : found->second.get();
}

void ZelBldgModelViewNode::setData(const XoRxClass* dataClass, ZelBldgModelViewNodeData* data) {
    // Resetting to the pointer already held would delete the object and leave the map pointing at
    // it.
    if (dataClass && getData(dataClass) != data)
        m_data[dataClass].reset(data);
}

const ZelBldgModelViewNodeContainer::Children& ZelBldgModelViewNodeContainer::children() {
    // The flag is set only after a successful read, so a block that could not be read is tried
    // again at the next call.
    const std::optional<XoDbObjectIdArray> ids = m_isExpanded || !objectClass() ? std::nullopt : contentsOf(objectId());
    if (!ids)
        return m_children;
    for (const XoDbObjectId id : *ids) {
        const XoDbOpened<XoDbEntity> entity(id);
        // A block with a line, a reference to a block of three entities and a reference to an
        // empty block gives two children: a leaf and a container.
        if (entity && !entity->isKindOf(XoDbBlockReference::desc()))
            addChild(std::make_unique<ZelBldgModelViewNodeEntity>(this, id));
        else if (const std::optional<XoDbObjectIdArray> contents = contentsOf(id); contents && !contents->isEmpty())
            addChild(std::make_unique<ZelBldgModelViewNodeContainer>(this, id));
    }
    m_isExpanded = true;
    return m_children;
}

void ZelBldgModelViewNodeContainer::addChild(std::unique_ptr<ZelBldgModelViewNode> child) {
    child->setTree(tree());
    for (const XoRxClass* const dataClass : tree() ? tree()->nodeDataClasses() : XoArray<XoRxClass*>()) {
        std::unique_ptr<XoRxObject> made(dataClass->create());
        // An object that is not node data stays with `made` and is deleted at the end of the pass.
        if (auto* const data = xoCast<ZelBldgModelViewNodeData>(made.get())) {
            data->setNode(child.get());
            child->setData(dataClass, static_cast<ZelBldgModelViewNodeData*>(made.release()));
        }
    }
    m_children.push_back(std::move(child));
}

void ZelBldgModelViewTree::setRoot(std::unique_ptr<ZelBldgModelViewNode> root) {
    m_root = std::move(root);
    if (m_root)
        m_root->setTree(this);
}

ErrorStatus ZelBldgModelViewTree::addNodeDataClass(XoRxClass* dataClass) {
    if (!dataClass)
        return ErrorStatus::InvalidInput;
    if (m_dataClasses.contains(dataClass))
        return ErrorStatus::DuplicateKey;
    m_dataClasses.append(dataClass);
    return ErrorStatus::Ok;
}

ErrorStatus ZelBldgModelViewTree::removeNodeDataClass(XoRxClass* dataClass) {
    if (!dataClass)
        return ErrorStatus::InvalidInput;
    // Nodes that exist already keep their data of this class.
    return m_dataClasses.remove(dataClass) ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

XoRxClass* ZelBldgModelViewTree::nodeDataClassAt(int index) const {
    return index >= 0 && index < nodeDataClassCount() ? m_dataClasses[static_cast<size_t>(index)] : nullptr;
}
