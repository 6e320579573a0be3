/*
 * Keeps each node's children twice: in a list that holds them in order of addition, and in an
 * index from the upper-case code to the list position. Adding, removing and unlinking must change
 * both, or a lookup would follow a dead iterator. Records are written and read by recursion
 * through the same tree, and the depth is checked on entry to each level.
 */
#include "layers/standards/FieldDescription.h"

#include "layers/storage/Archives.h"

XO_SERIAL_BODY(LayerFieldDescription, CObject, 2)

namespace {

constexpr int32_t kNoChild = 0, kSchemaWithoutFlag = 1, kSchemaWithFlag = 2;

// Bounds the recursion in both directions. The root has depth 0, so depth 31 still passes and 32
// throws.
void checkDepth(int depth) {
    if (depth > LayerFieldDescription::kMaxDepth)
        throw CArchiveException(CArchiveException::TooDeep);
}

}  // namespace

const wchar_t* LayerFieldDescription::Iterator::next() {
    const bool isAtEnd = m_next == m_node.children().end();
    // The node is taken before the cursor moves on, so currentChild() belongs to the code just
    // returned. At the end the cursor stays put, and further calls return null again.
    m_current = isAtEnd ? nullptr : m_next->node.get();
    return isAtEnd ? nullptr : (m_next++)->code.c_str();
}

LayerFieldDescription* LayerFieldDescription::addChild(const ZelRmCString& code, const ZelRmCString& text) {
    auto node = std::make_unique<LayerFieldDescription>();
    node->setText(text);
    LayerFieldDescription* const added = node.get();
    setChild(code, std::move(node));
    return added;
}

// A null node is ignored and leaves an existing child alone. A replacement keeps the old place in
// the list but takes the new spelling: "-a" followed by "-A" leaves one child, "-A".
void LayerFieldDescription::setChild(const ZelRmCString& code, std::unique_ptr<LayerFieldDescription> node) {
    if (!node)
        return;
    const auto [entry, isNew] = m_index.try_emplace(xoUpper(code));
    if (isNew)
        entry->second = m_children.emplace(m_children.end());
    *entry->second = {code, std::move(node)};
}

LayerFieldDescription* LayerFieldDescription::findChild(const ZelRmCString& code) const {
    const auto entry = m_index.find(xoUpper(code));
    return entry == m_index.end() ? nullptr : entry->second->node.get();
}

// Running out of codes before `depth` counts as a failure, while a depth of -1 succeeds without
// looking at a code.
bool LayerFieldDescription::hasPath(const ZelRmCStringArray& codes, int depth) const {
    const LayerFieldDescription* node = this;
    for (int level = 0; node && level <= depth; ++level) {
        const bool hasCode = level < codes.length() && !codes[static_cast<size_t>(level)].isEmpty();
        node = hasCode ? node->findChild(codes[static_cast<size_t>(level)]) : nullptr;
    }
    return node != nullptr;
}

std::unique_ptr<LayerFieldDescription> LayerFieldDescription::removeChild(const ZelRmCString& code) {
    const auto entry = m_index.find(xoUpper(code));
    if (entry == m_index.end())
        return nullptr;
    // The node is moved out before its list entry is destroyed. The index entry goes last because
    // it holds the list position.
    std::unique_ptr<LayerFieldDescription> node = std::move(entry->second->node);
    m_children.erase(entry->second);
    m_index.erase(entry);
    return node;
}

std::unique_ptr<LayerFieldDescription> LayerFieldDescription::removeChildNode(const LayerFieldDescription* node) {
    for (const Child& child : m_children)
        if (child.node.get() == node)
            return removeChild(child.code);
    return nullptr;
}

LayerFieldDescription::Children LayerFieldDescription::unlinkChildren() {
    // The index must go too, since its iterators would point into the list that the caller now
    // owns.
    m_index.clear();
    return std::exchange(m_children, Children());
}

void LayerFieldDescription::clear() {
    m_text.clear();
    unlinkChildren();
}

std::unique_ptr<LayerFieldDescription> LayerFieldDescription::clone() const {
    auto copy = std::make_unique<LayerFieldDescription>();
    copy->m_text = m_text;
    for (const Child& child : m_children) {
        std::unique_ptr<LayerFieldDescription> node = child.node->clone();
        // clone() leaves the flag of its result cleared, so the parent restores it for each child.
        node->m_flag = child.node->m_flag;
        copy->setChild(child.code, std::move(node));
    }
    return copy;
}

// The schema decides only whether this node's own flag is written; children are always written
// with theirs.
void LayerFieldDescription::writeRecord(CArchive& archive, int schema, int depth) const {
    checkDepth(depth);
    archive << m_text;
    archive.writeCount(m_children.size());
    for (const Child& child : m_children) {
        archive << child.code << kSchemaWithFlag;
        child.node->writeRecord(archive, kSchemaWithFlag, depth + 1);
    }
    if (schema >= kSchemaWithFlag)
        Zel::writeFlag(archive, m_flag);
}

void LayerFieldDescription::readRecord(CArchive& archive, int schema, int depth) {
    checkDepth(depth);
    // This is thrown before clear(), so the node keeps its contents.
    if (schema > classRecord.schema())
        throw ZelNewerSchemaException();
    clear();
    archive >> m_text;
    for (size_t left = archive.readCount(sizeof(int32_t)); left > 0; --left) {
        ZelRmCString code;
        int32_t childSchema = kNoChild;
        archive >> code >> childSchema;
        // For kNoChild no record follows, and the code just read is dropped. If a code occurs
        // twice, the later child replaces the earlier.
        if (childSchema != kNoChild)
            addChild(code, {})->readRecord(archive, childSchema, depth + 1);
    }
    m_flag = schema >= kSchemaWithFlag && Zel::readFlag(archive);
}

void LayerFieldDescription::Serialize(CArchive& archive) {
    if (archive.isStoring())
        writeRecord(archive, classRecord.schema(), 0);
    else
        readRecord(archive, Zel::schemaToRead(archive, classRecord), 0);
}

void LayerFieldDescription::serializeAsRoot(CArchive& archive) {
    if (archive.isStoring())
        writeRecord(archive, kSchemaWithoutFlag, 0);
    else
        readRecord(archive, kSchemaWithoutFlag, 0);
}
