#include "layers/standards/DescriptiveField.h"

#include "layers/LayerTexts.h"
#include "layers/standards/FieldParse.h"
#include "layers/standards/LayerStandard.h"
#include "layers/storage/Archives.h"

XO_SERIAL_BODY(XoZelUkLayerDescriptiveField, CObject, 1)

namespace {

template <class Change>
void forEachNodeAtDepth(LayerFieldDescription& node, int depth, const Change& change) {
    if (depth == 0)
        return change(node);
    for (const LayerFieldDescription::Child& child : node.children())
        forEachNodeAtDepth(*child.node, depth - 1, change);
}

void insertLevelBelow(LayerFieldDescription& node, const ZelRmCString& code) {
    std::unique_ptr<LayerFieldDescription> level = node.clone();
    node.unlinkChildren();
    node.setChild(code, std::move(level));
}

void removeLevelBelow(LayerFieldDescription& node, const ZelRmCString& keptCode) {
    const LayerFieldDescription::Children level = node.unlinkChildren();
    if (level.empty())
        return;
    const auto found = std::ranges::find(level, keptCode, &LayerFieldDescription::Child::code);
    const LayerFieldDescription& kept = *(found == level.end() ? level.front() : *found).node;
    for (const LayerFieldDescription::Child& child : kept.children())
        node.setChild(child.code, child.node->clone());
}

}  // namespace

XoZelUkLayerDescriptiveField::XoZelUkLayerDescriptiveField() : m_name(zelText(ZelLayerText::kNewFieldName)) {}

int XoZelUkLayerDescriptiveField::getComponentIndex(int entry) const {
    return entry >= 0 && entry < getComponentCount() ? m_positions[static_cast<size_t>(entry)] : 0;
}

void XoZelUkLayerDescriptiveField::insertComponentAt(int entry, int position, const wchar_t* defaultCode) {
    if (entry < 0 || entry > getComponentCount() || getComponentCount() >= kMaxComponents || position < 0 ||
        position > kMaxPosition)
        return;
    m_positions.insert(m_positions.begin() + entry, position);
    if (defaultCode)
        forEachNodeAtDepth(m_root, entry, [&](LayerFieldDescription& node) { insertLevelBelow(node, defaultCode); });
}

void XoZelUkLayerDescriptiveField::removeComponentAt(int entry, const ZelRmCString& defaultCode) {
    if (entry < 0 || entry >= getComponentCount())
        return;
    forEachNodeAtDepth(m_root, entry, [&](LayerFieldDescription& node) { removeLevelBelow(node, defaultCode); });
    m_positions.removeAt(entry);
}

void XoZelUkLayerDescriptiveField::removeStandardComponent(int position, const ZelRmCString& defaultCode) {
    while (m_positions.contains(position))
        removeComponentAt(m_positions.find(position), defaultCode);
    for (int& listed : m_positions)
        if (listed > position)
            --listed;
}

void XoZelUkLayerDescriptiveField::shiftComponentIndices(int position) {
    for (int& listed : m_positions)
        if (listed >= position)
            ++listed;
}

uint32_t XoZelUkLayerDescriptiveField::getTotalWidth(const XoZelUkLayerStandard& standard) const {
    uint32_t width = 0;
    for (int entry = 0; entry < getComponentCount(); ++entry)
        if (const XoZelUkLayerComponentField* const component = standard.getComponentField(getComponentIndex(entry)))
            width += entry == 0 ? component->getMaxWidth() : component->getStoredMaxWidth();
    return width;
}

ZelRmCStringArray XoZelUkLayerDescriptiveField::textsByEntry(const ZelRmCStringArray& textsByPosition) const {
    ZelRmCStringArray texts;
    for (const int position : m_positions)
        texts.append(position < textsByPosition.length() ? textsByPosition[static_cast<size_t>(position)]
                                                         : ZelRmCString());
    return texts;
}

ZelRmCString XoZelUkLayerDescriptiveField::lookUp(const ZelRmCStringArray& codes, int limit) const {
    const LayerFieldDescription* node = &m_root;
    for (int entry = 0; entry < std::min(codes.length(), limit); ++entry) {
        const LayerFieldDescription* const child = node->findChild(codes[static_cast<size_t>(entry)]);
        if (!child)
            break;
        node = child;
    }
    return node->getText();
}

ZelRmCString XoZelUkLayerDescriptiveField::describeCodes(const ZelRmCStringArray& codes, int limit) const {
    if (ZelRmCString known = lookUp(codes, limit); !known.isEmpty())
        return known;
    std::wstring joined;
    for (const ZelRmCString& code : codes)
        joined += code;
    return joined.empty() ? std::wstring() : m_name + L" " + joined;
}

ZelRmCString XoZelUkLayerDescriptiveField::lookupDescription(const ZelRmCStringArray& texts, int limit) const {
    return lookUp(textsByEntry(texts), limit);
}

ZelRmCString XoZelUkLayerDescriptiveField::describe(const ZelRmCStringArray& texts, int limit) const {
    return describeCodes(textsByEntry(texts), limit);
}

ZelRmCString XoZelUkLayerDescriptiveField::lookupFieldDescription(const XoZelUkLayerFieldParse& parse,
                                                                  int limit) const {
    return lookUp(parse.values(), limit);
}

ZelRmCString XoZelUkLayerDescriptiveField::describeField(const XoZelUkLayerFieldParse& parse, int limit) const {
    return describeCodes(parse.values(), limit);
}

bool XoZelUkLayerDescriptiveField::checkText(const XoZelUkLayerStandard& standard, ZelRmCString& text,
                                             bool addsDelimiters) const {
    std::wstring rest = text, checked;
    for (int entry = 0; entry < getComponentCount() && !rest.empty(); ++entry) {
        const XoZelUkLayerComponentField* const component = standard.getComponentField(getComponentIndex(entry));
        if (!component)
            continue;
        if (addsDelimiters && component->isFixed() && component->getDelimiter())
            rest.insert(0, 1, component->getDelimiter());
        const ZelRmCString piece = Zel::leadingPiece(rest, *component, standard.delimiterAfter(*this, entry));
        if (!component->matches(piece))
            return false;
        checked += piece;
        rest.erase(0, piece.size());
    }
    if (rest.empty())
        text = checked;
    return rest.empty();
}

void XoZelUkLayerDescriptiveField::Serialize(CArchive& archive) {
    std::array<uint8_t, kMaxComponents + 1> stored = {};  // Positions counted from 1, ended by 0.
    if (archive.isStoring()) {
        std::ranges::transform(m_positions, stored.begin(), [](int position) { return uint8_t(position + 1); });
        archive << m_name;
        archive.write(stored.data(), stored.size());
    } else {
        Zel::schemaToRead(archive, classRecord);
        archive >> m_name;
        archive.read(stored.data(), stored.size());
        m_positions.clear();
        for (size_t entry = 0; entry < kMaxComponents && stored[entry] != 0; ++entry)
            m_positions.append(stored[entry] - 1);
    }
    m_root.serializeAsRoot(archive);
}
