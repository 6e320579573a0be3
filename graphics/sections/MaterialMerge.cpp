/*
 * Gathers section bodies by material and unites those whose material allows it into one item each.
 * The map makes a node for the first body of such a material and hands later bodies to that node,
 * which removes them from the array once it has taken them. A material whose union fails is
 * excluded, and its remaining bodies stay separate items. The map's finish must follow the last
 * addItem, because until then the bodies that were set aside are in no item.
 */
#include "graphics/sections/MaterialMerge.h"

#include "base/materials/MaterialDisplayProps.h"
#include "host/db/Opened.h"
#include "util/ClassAnnouncement.h"

using Node = ZelSectionMergeCommonMaterialNode;

ZEL_CORE_CLASS_BODY(ZelSectionMergeCommonMaterialNode, XoRxObject, nullptr)

namespace {

ZelSolidBody& solidOf(ZelSectionItem& item) {
    return std::get<ZelSectionItem::Body>(item.graphics).solid;
}

// Neighbouring faces with different tags would stay two faces, and the seam between them would show.
ZelSolidBody withoutTags(const ZelSolidBody& solid) {
    const auto isTagged = [](const XoGePolyhedron::Face& face) {
        return face.tag() != 0 && face.tag() != Ostrel::kCutFaceTag;
    };
    const XoGePolyhedron& tagged = solid.facetBody().polyhedron();
    if (std::none_of(tagged.faces.begin(), tagged.faces.end(), isTagged))
        return solid;
    XoGePolyhedron shape = tagged;
    // The mask clears the tag together with every flag but the hidden one. Cut faces keep all
    // their flags.
    for (XoGePolyhedron::Face& face : shape.faces)
        if (isTagged(face))
            face.flags &= XoGePolyhedron::kHiddenFacet;
    ZelSolidBody untagged{Ostrel::Body(std::move(shape))};
    if (solid.isConverted())
        untagged.convert();
    return untagged;
}

}  // namespace

void Node::matchBodyModes(ZelSolidBody& first, ZelSolidBody& second) {
    if (first.isConverted() == second.isConverted())
        return;
    ZelSolidBody& plain = first.isConverted() ? second : first;
    plain.convert();
    plain.tidy();
}

bool Node::merge(ZelSectionItems& items, size_t index) {
    try {
        // The union works on copies, and both the first item and the array change only after unite
        // has returned, so an error code leaves them as they were.
        ZelSolidBody united = withoutTags(solidOf(*m_firstItem)), offered = withoutTags(solidOf(*items[index]));
        matchBodyModes(united, offered);
        solidOf(*m_firstItem) = united.unite(offered);
    } catch (const Ostrel::ErrorCode&) {
        return false;
    }
    items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
    return true;
}

bool Node::mergeLimited(ZelSectionItems& items, size_t index) {
    ZelSolidBody& united = solidOf(*m_firstItem);
    // The faces are counted before the union. With a limit of 500, a body of 500 faces still takes
    // the next one and may outgrow the limit, while one of 501 is parked and the offered body
    // starts a new union.
    if (united.isConverted() || united.facetBody().faceCount() <= m_owner.faceCountLimit)
        return merge(items, index);
    m_parkedBodies.push_back(std::exchange(united, solidOf(*items[index])));
    items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
    return true;
}

void Node::finish() {
    for (const ZelSolidBody& parked : std::exchange(m_parkedBodies, {}))
        solidOf(*m_firstItem).combine(parked);
}

void ZelSectionMergeCommonMaterialMap::addItem(const ZelDbDispRep& representation, ZelSectionItems& items, size_t index,
                                               XoDbObjectIdArray& hiddenLineMaterials) {
    ZelSectionItem& item = *items[index];
    const XoDbObjectId material = item.traits.material;
    if (!std::holds_alternative<ZelSectionItem::Body>(item.graphics) || m_excluded.contains(material))
        return;
    if (Node* node = findNode(material, false)) {
        if (!(usesNewAlgorithm ? node->mergeLimited(items, index) : node->merge(items, index)))
            m_excluded.insert(material);
        return;
    }
    const XoDbOpened<ZelMaterialDisplayProps> properties(Zel::materialDisplayProps(material, representation.id()));
    if (!properties)
        return;
    // The node keeps a plain pointer to this item. It outlasts later erasures because the array
    // holds pointers, so only these move.
    if (properties->mergeCommonMaterials())
        findNode(material, true)->setFirstItem(item);
    else
        m_excluded.insert(material);
    if (properties->showHidden())
        hiddenLineMaterials.append(material);
}

Node* ZelSectionMergeCommonMaterialMap::findNode(XoDbObjectId material, bool create) {
    if (const auto found = m_nodes.find(material); found != m_nodes.end())
        return found->second.get();
    return create ? m_nodes.emplace(material, std::make_unique<Node>(*this)).first->second.get() : nullptr;
}

void ZelSectionMergeCommonMaterialMap::finish() {
    for (const auto& [material, node] : m_nodes)
        node->finish();
}
