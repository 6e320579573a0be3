#pragma once

#include <optional>

#include "layers/standards/LayerStandard.h"

class XoZelUkLayerStandardsList;

// Splits a layer name into the texts of a standard's ordered components. Of the ways to leave out optional components,
// the one that keeps the earlier components wins. Of "Reference|Name" only the name is parsed.
//
// The standard must outlive the parse.
class XoZelUkLayerNameParse {
public:
    static constexpr int kMaxComponents = 32;  // No name matches a standard with more ordered components.

    // Every name matches a standard that does not exist.
    XoZelUkLayerNameParse(const XoZelUkLayerStandardsList* list, const ZelRmCString& layerName,
                          const ZelRmCString& standardName);
    XoZelUkLayerNameParse(const XoZelUkLayerStandard* standard, const ZelRmCString& layerName);

    bool isMatched() const { return m_isMatched; }
    // Whether the name ends with a component that is nothing but its delimiter.
    bool isDelimiterOnly() const { return m_isDelimiterOnly; }
    // Returns the number of components found if none had to be skipped, and otherwise the number of all components.
    int getCount() const { return m_count; }

    // These are indexed like the ordered components and are empty for one that was left out. A value includes its
    // delimiter.
    ZelRmCString getValue(int index) const;
    ZelRmCString getName(int index) const;
    // Returns the values indexed by the components' positions in the standard.
    ZelRmCStringArray valuesByPosition() const;

    // Finds the first descriptive field that lists the component; null and -1 if there is none.
    void findFieldOfComponent(const XoZelUkLayerComponentField* component, const XoZelUkLayerDescriptiveField*& field,
                              int& index) const;

private:
    bool wasFound(int index) const;

    const XoZelUkLayerStandard* m_standard;
    XoZelUkLayerStandard::Components m_components;
    std::vector<std::optional<ZelRmCString>> m_values;
    int m_count = 0;
    bool m_isMatched = false, m_isDelimiterOnly = false;
};
