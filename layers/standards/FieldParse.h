#pragma once

#include "system/text/Text.h"

class XoZelUkLayerComponentField;
class XoZelUkLayerStandard;
class XoZelUkLayerStandardsList;

// Splits the text of one descriptive field into the texts of its components, or says why the text does not fit.
class XoZelUkLayerFieldParse {
public:
    // With `addsFirstDelimiter` the text may lack its leading delimiter. Without a standard only an empty text fits.
    XoZelUkLayerFieldParse(const XoZelUkLayerStandardsList* list, const ZelRmCString& text,
                           const ZelRmCString& standardName, int fieldIndex, bool addsFirstDelimiter);
    XoZelUkLayerFieldParse(const XoZelUkLayerStandard* standard, const ZelRmCString& text, int fieldIndex,
                           bool addsFirstDelimiter);

    bool isMatched() const { return m_isMatched; }
    const ZelRmCStringArray& values() const { return m_values; }
    ZelRmCString getValue(int index) const;  // Returns an empty text for a component without a value.
    // There may be a message even though the text matched, because an optional component was passed over.
    ZelRmCString getMessage() const;

private:
    bool parse(const XoZelUkLayerStandard& standard, std::wstring_view rest, int fieldIndex);
    bool fail(int32_t message);

    ZelRmCStringArray m_values;
    int32_t m_message = 0;
    bool m_isMatched = false;
};

namespace Zel {

// Returns the start of the text that belongs to the component: at most its stored width. A component of variable width
// also ends before `nextDelimiter`, which is not looked for in the first character.
ZelRmCString leadingPiece(std::wstring_view text, const XoZelUkLayerComponentField& component, wchar_t nextDelimiter);

}  // namespace Zel
