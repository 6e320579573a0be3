/*
 * Sets up the Pr family's value prompts and runs the two keyword prompts. A constructor hands
 * message and keywords to the base class, then writes the options into `m_input`, which a later
 * `go` uses to ask. Prompts with a default also append a blank to their message. Keyword and text
 * prompts have no `m_input`: they pass their settings to `zelAskKeyword` or `zelAskText` and keep
 * the answer in `inputText` or `m_value`.
 */
#include "ui/prompts/PrValues.h"

ZelUiPrAngle::ZelUiPrAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode)
    : ZelUiPrNumberFromPoint(message, keywords, mode) {}
ZelUiPrAngle::ZelUiPrAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                           const XoGePoint3d& basePoint)
    : ZelUiPrAngle(message, keywords, mode) {
    // Has to follow the delegated constructor, because `m_input` belongs to a base class and can't
    // be set in this class's initialiser list.
    setBasePoint(basePoint);
}

ZelUiPrAngleDef::ZelUiPrAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                 double defaultValue)
    : ZelUiPrAngle(message, keywords, mode), m_default(defaultValue) {
    // The overload with a base point delegates here, so this call runs once whichever constructor
    // is used.
    appendBlankToMessage();
}
ZelUiPrAngleDef::ZelUiPrAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                 const XoGePoint3d& basePoint, double defaultValue)
    : ZelUiPrAngleDef(message, keywords, mode, defaultValue) {
    setBasePoint(basePoint);
}

ZelUiPrCorner::ZelUiPrCorner(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& basePoint)
    : ZelUiPrBase(message, keywords) {
    // Written straight into the field. A corner prompt can't be constructed without a base point,
    // and it offers no switch to ignore it.
    m_input.basePoint = basePoint;
}

ZelUiPrDist::ZelUiPrDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode)
    : ZelUiPrNumberFromPoint(message, keywords, mode) {
    // The other distance constructors all come through here, so a different limit has to be given
    // with `setLimit` after construction.
    m_input.limit = 0;
}
ZelUiPrDist::ZelUiPrDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                         const XoGePoint3d& basePoint)
    : ZelUiPrDist(message, keywords, mode) {
    setBasePoint(basePoint);
}

ZelUiPrDistDef::ZelUiPrDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                               double defaultValue, const ZelRmCString& defaultText)
    : ZelUiPrDist(message, keywords, mode), m_defaultText(defaultText), m_default(defaultValue) {
    appendBlankToMessage();
}
ZelUiPrDistDef::ZelUiPrDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                               const XoGePoint3d& basePoint, double defaultValue, const ZelRmCString& defaultText)
    : ZelUiPrDistDef(message, keywords, mode, defaultValue, defaultText) {
    setBasePoint(basePoint);
}

ZelUiPrDouble::ZelUiPrDouble(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode)
    : ZelUiPrNumber(message, keywords, mode) {}
ZelUiPrDoubleDef::ZelUiPrDoubleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                   double defaultValue)
    : ZelUiPrDouble(message, keywords, mode), m_default(defaultValue) {
    appendBlankToMessage();
}

ZelUiPrInt::ZelUiPrInt(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode)
    : ZelUiPrBase(message, keywords) {
    m_input.mode = mode;
}
void ZelUiPrInt::setRange(int32_t minimum, int32_t maximum) {
    // Stores the bounds as given and leaves the mode alone; a mode that uses them must be set
    // separately.
    m_input.minimum = minimum;
    m_input.maximum = maximum;
}
ZelUiPrIntDef::ZelUiPrIntDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                             int32_t defaultValue)
    : ZelUiPrInt(message, keywords, mode), m_default(defaultValue) {
    appendBlankToMessage();
}

int ZelUiPrKeyWord::go() {
    ZelUiQuestion keywordQuestion = question();
    keywordQuestion.onEmpty = [] { return int{PromptResult::Empty}; };
    return zelAskKeyword(std::move(keywordQuestion), m_isNullAllowed);
}

ZelUiPrKeyWordDef::ZelUiPrKeyWordDef(const ZelRmCString& message, const ZelRmCString& keywords,
                                     const ZelRmCString& defaultKeyword, const ZelRmCString& defaultText)
    : ZelUiPrKeyWord(message, keywords), m_default(defaultKeyword), m_defaultText(defaultText) {
    appendBlankToMessage();
}
int ZelUiPrKeyWordDef::go() {
    ZelUiQuestion keywordQuestion = question();
    keywordQuestion.defaultText = m_defaultText;
    // Copies the default into `inputText`, so that `keyWordPicked` finds it just like a typed
    // keyword. With the default "Left", Enter leaves "Left" there and `go` returns Value.
    keywordQuestion.onEmpty = [this] {
        inputText = m_default;
        return int{PromptResult::Value};
    };
    // Passes true because Enter must get through for `onEmpty` to run. `setNullAllowed` therefore
    // makes no difference here.
    return zelAskKeyword(std::move(keywordQuestion), true);
}

ZelUiPrPoint::ZelUiPrPoint(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& basePoint)
    : ZelUiPrBase(message, keywords) {
    setBasePoint(basePoint);
}

ZelUiPrString::ZelUiPrString(const ZelRmCString& message, bool allowSpaces)
    : ZelUiPrBase(message), m_allowsSpaces(allowSpaces) {}
int ZelUiPrString::ask(const ZelRmCString* byDefault) {
    // The question is built just for its interruption setting, so that texts react to outside
    // changes as the family's other prompts do. A null `byDefault` means that there is no default.
    return zelAskText(message().c_str(), byDefault, m_allowsSpaces, question().interruption, m_value);
}
ZelUiPrStringDef::ZelUiPrStringDef(const ZelRmCString& message, const ZelRmCString& defaultText, bool allowSpaces)
    : ZelUiPrString(message, allowSpaces), m_default(defaultText) {
    appendBlankToMessage();
}
