// Groups components of a layer standard under one name, such as "Discipline", and describes their codes.
//
// An "entry" is a place in this field's own list of components. A "position" is the index of a component in the
// standard.
#pragma once

#include "layers/standards/FieldDescription.h"

class XoZelUkLayerFieldParse;
class XoZelUkLayerStandard;

class XoZelUkLayerDescriptiveField : public CObject {
    XO_SERIAL(XoZelUkLayerDescriptiveField)

public:
    static constexpr int kMaxComponents = 31;
    static constexpr int kMaxPosition = 254;  // The record stores position + 1 in one byte.

    XoZelUkLayerDescriptiveField();

    const ZelRmCString& getName() const { return m_name; }
    void setName(const ZelRmCString& name) { m_name = name; }
    LayerFieldDescription& getDescription() { return m_root; }
    const LayerFieldDescription& getDescription() const { return m_root; }
    void clearDescriptions() { m_root.clear(); }

    int getComponentCount() const { return m_positions.length(); }
    int getComponentIndex(int entry) const;  // Returns the position, or 0 for an entry that does not exist.

    // Does nothing if the entry lies beyond the end or the list is full. With a default code the tree gets a new level,
    // which holds only that code.
    void insertComponentAt(int entry, int position, const wchar_t* defaultCode = nullptr);
    // Also removes the entry's level from the tree. The codes under `defaultCode`, or else under the first code, move
    // up.
    void removeComponentAt(int entry, const ZelRmCString& defaultCode);
    // These two follow the removal and the insertion of a component of the standard.
    void removeStandardComponent(int position, const ZelRmCString& defaultCode);
    void shiftComponentIndices(int position);

    // Returns the sum of the components' widths, with all delimiters but the first.
    uint32_t getTotalWidth(const XoZelUkLayerStandard& standard) const;

    // Follows at most `limit` of the texts, which are indexed by position, down the tree and returns the description of
    // the last code that was found.
    ZelRmCString lookupDescription(const ZelRmCStringArray& texts, int limit) const;
    // Like lookupDescription, but falls back on the field's name followed by its texts.
    ZelRmCString describe(const ZelRmCStringArray& texts, int limit) const;
    ZelRmCString lookupFieldDescription(const XoZelUkLayerFieldParse& parse, int limit) const;
    ZelRmCString describeField(const XoZelUkLayerFieldParse& parse, int limit) const;

    // Whether the text fits the leading components of this field. With `addsDelimiters` the text is given without the
    // delimiters of fixed-width components, and receives them on success.
    bool checkText(const XoZelUkLayerStandard& standard, ZelRmCString& text, bool addsDelimiters) const;

    void Serialize(CArchive& archive) override;

private:
    ZelRmCStringArray textsByEntry(const ZelRmCStringArray& textsByPosition) const;
    ZelRmCString lookUp(const ZelRmCStringArray& codes, int limit) const;
    ZelRmCString describeCodes(const ZelRmCStringArray& codes, int limit) const;

    ZelRmCString m_name;
    LayerFieldDescription m_root;
    XoArray<int> m_positions;
};
