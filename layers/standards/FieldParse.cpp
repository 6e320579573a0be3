/*
 * Walks through a descriptive field's components in order and cuts one piece of text off the front
 * for each. A piece is checked against the tree of codes or the component's own rules, and an
 * optional component that does not fit yields its text to the next one. The constructors do all
 * the work; afterwards the object only holds the outcome.
 */
#include "layers/standards/FieldParse.h"

#include "layers/LayerTexts.h"
#include "layers/standards/StandardsList.h"

using namespace ZelLayerText;

ZelRmCString Zel::leadingPiece(std::wstring_view text, const XoZelUkLayerComponentField& component,
                               wchar_t nextDelimiter) {
    const std::wstring_view widest = text.substr(0, component.getStoredMaxWidth());
    const bool endsAtDelimiter = !component.isFixed() && nextDelimiter;
    // With width 8, text "-AB-C" and delimiter '-', the search from offset 1 finds 3 and the piece
    // is "-AB". If nothing is found, the whole width is taken.
    return ZelRmCString(endsAtDelimiter ? widest.substr(0, widest.find(nextDelimiter, 1)) : widest);
}

XoZelUkLayerFieldParse::XoZelUkLayerFieldParse(const XoZelUkLayerStandardsList* list, const ZelRmCString& text,
                                               const ZelRmCString& standardName, int fieldIndex,
                                               bool addsFirstDelimiter)
    : XoZelUkLayerFieldParse(list ? list->find(standardName) : nullptr, text, fieldIndex, addsFirstDelimiter) {}

XoZelUkLayerFieldParse::XoZelUkLayerFieldParse(const XoZelUkLayerStandard* standard, const ZelRmCString& text,
                                               int fieldIndex, bool addsFirstDelimiter) {
    const XoZelUkLayerDescriptiveField* const field = standard ? standard->getDescriptiveField(fieldIndex) : nullptr;
    if (!standard) {
        m_isMatched = text.isEmpty() || fail(kValueDoesNotFit);
    } else if (!field) {
        m_isMatched = fail(kNoSuchField);
    } else {
        const XoZelUkLayerComponentField* const first = standard->leadingComponent(*field);
        // The view passed on may refer to a temporary text. That lasts until parse() returns, and
        // the values are copies.
        m_isMatched = parse(*standard, addsFirstDelimiter && first ? first->normalizedText(text) : text, fieldIndex);
    }
}

// Returns false so that a condition can end in `|| fail(...)`, which sets the message only when
// the condition does not hold.
bool XoZelUkLayerFieldParse::fail(int32_t message) {
    m_message = message;
    return false;
}

bool XoZelUkLayerFieldParse::parse(const XoZelUkLayerStandard& standard, std::wstring_view rest, int fieldIndex) {
    const XoZelUkLayerDescriptiveField& field = *standard.getDescriptiveField(fieldIndex);
    for (int entry = 0; entry < field.getComponentCount(); ++entry) {
        const XoZelUkLayerComponentField* const component = standard.getComponentField(field.getComponentIndex(entry));
        if (!component)
            continue;
        if (rest.empty())
            return component->isOptional() || fail(kValueMissing);
        if (component->isFixed() && rest.size() < component->getStoredMaxWidth())
            return fail(kValueTooShort);

        // The piece is appended before it is checked because hasPath() needs the whole path down
        // to it.
        m_values.append(Zel::leadingPiece(rest, *component, standard.delimiterAfter(field, entry)));
        const bool fits = component->mustMatch() ? field.getDescription().hasPath(m_values, m_values.length() - 1)
                                                 : component->matches(m_values.back());
        if (!fits) {
            // A cleared value has length 0, so nothing is cut off below and the next component is
            // tried on the same text.
            m_values.back().clear();
            if (!component->isOptional())
                return fail(kValueNotAllowed);
            m_message = kValueDoesNotFit;
        }
        rest.remove_prefix(m_values.back().size());
    }
    // Text left after the last component means that the field does not fit.
    return rest.empty() || fail(kValueDoesNotFit);
}

ZelRmCString XoZelUkLayerFieldParse::getValue(int index) const {
    return index >= 0 && index < m_values.length() ? m_values[static_cast<size_t>(index)] : ZelRmCString();
}

ZelRmCString XoZelUkLayerFieldParse::getMessage() const {
    return m_message ? zelText(m_message) : ZelRmCString();
}
