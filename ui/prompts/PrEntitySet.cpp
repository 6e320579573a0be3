/*
 * Asks for a set of entities and leaves the ids of the accepted ones in `m_selectedIds`. Each `go`
 * here calls `begin`, tries the objects that were selected before the command, and only if none is
 * taken runs a selection through `m_selection`. The allowed classes work twice: as a filter list
 * for the host and as a test for the earlier selection. While a selection runs, the prompt is the
 * current keyword listener, and its `onKeyword` either ends the selection or lets it continue.
 */
#include "ui/prompts/PrEntitySet.h"

#include "base/app/Decorators.h"
#include "base/data/Access.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kLayerHeading = 11716, kListHeading = 11776, kLockedRule = 11777, kClassHeading = 11774,
                  kAllClasses = 11775;
constexpr int32_t kTooMany = 11930, kFilterKeyword = 12039;
constexpr int32_t kOneDroppedByLayer = 11918, kManyDroppedByLayer = 11919;

// Turns "Select lines" into a new line with "Select lines: ". Empty text stays empty, which
// `select` passes on as a null pointer.
std::wstring asPrompt(const ZelRmCString& text) {
    return text.isEmpty() ? std::wstring() : L"\n" + text + L": ";
}

// `ZelUiPrEntitySetKw::onKeyword` compares with exactly this spelling, capitals included.
constexpr const wchar_t* kListKeyword = L"FIlter";
// Local name, underscore, global name. Here both are the same, so the keyword isn't translated.
constexpr const wchar_t* kListKeywords = L"FIlter _ FIlter";

// Takes over `filter` and returns it with a layer condition added. An empty pattern or "*"
// excludes nothing, so then no condition is added, and a null filter stays null.
XoResbufPtr withLayers(XoResbufPtr filter, const ZelRmCString& pattern) {
    constexpr int kLayer = 8;
    if (pattern.isEmpty() || pattern == L"*")
        return filter;
    XoResbufPtr layers(xoutBuildList(kLayer, pattern));
    if (!filter)
        return layers;
    // The condition goes behind the closing "or>" of the class group. Conditions at the top level
    // must all be met, so the pattern then restricts every class in the group.
    resbuf* last = filter.get();
    while (last->next)
        last = last->next;
    // From here on the chain owns the layer item, so `layers` has to let go of it or it would be
    // freed twice.
    last->next = layers.release();
    return filter;
}

void listLayers(const ZelRmCString& pattern) {
    zelPrint(kLayerHeading);
    // The pattern can hold several layers separated by commas: "A*,B" is printed as two lines.
    std::wistringstream parts(pattern);
    for (std::wstring part; std::getline(parts, part, L',');)
        xoutPrintf(L"\n    %s", part);
    xoutPrint(L"\n");
}

}  // namespace

// Null if no selection is running, and also if the current listener is another kind of object.
ZelUiPrEntitySet* ZelUiPrEntitySet::currentPrompt() {
    return dynamic_cast<ZelUiPrEntitySet*>(ZelUiKeywordListener::current());
}

// Stores the keyword before ending the selection, because `go` recognizes this case by a non-empty
// `inputText`.
resbuf* ZelUiPrEntitySet::onKeyword(const wchar_t* keyword) {
    inputText = keyword;
    return endOfSelection();
}

ErrorStatus ZelUiPrEntitySet::set(bool& option, bool on) {
    option = on;
    return ErrorStatus::Ok;
}

ErrorStatus ZelUiPrEntitySet::addAllowedClass(XoRxClass* objectClass, bool exactly) {
    return m_allowedClasses.add(objectClass, exactly);
}
// Tests the list that `begin` expanded, not `m_allowedClasses`. A class that is added later has no
// effect until the next `begin`.
bool ZelUiPrEntitySet::isClassAllowed(const XoRxClass* objectClass) const {
    return m_expandedClasses.isEmpty() || m_expandedClasses.contains(const_cast<XoRxClass*>(objectClass));
}

ErrorStatus ZelUiPrEntitySet::addLayers(const XoDbObjectIdArray* layers, bool keeps, bool withReferences) {
    // Null changes nothing, not even the two flags.
    if (!layers)
        return ErrorStatus::Ok;
    ErrorStatus status = ErrorStatus::Ok;
    for (XoDbObjectId layer : *layers)
        if (m_layers.contains(layer))
            status = ErrorStatus::DuplicateKey;
        else
            m_layers.append(layer);
    // The flags hold for the whole list, so the last call also decides about layers from earlier
    // calls.
    m_keepsLayers = keeps;
    m_countsReferenceLayers = withReferences;
    return status;
}

void ZelUiPrEntitySet::clearPickfirst() const {
    if (!m_keepsPickfirst)
        xoedSSSetFirst(nullptr, nullptr);
}

ErrorStatus ZelUiPrEntitySet::addObjects(const XoDbObjectIdArray& ids) {
    ErrorStatus status = ErrorStatus::Ok;
    for (XoDbObjectId id : ids)
        status = m_selection.addInitial(id);
    return status;
}

// Builds the host's filter as a linked list, or returns null if all classes are allowed. For two
// classes with the DXF names LINE and CIRCLE the list is -4 "<or", 0 "LINE", 0 "CIRCLE", -4 "or>".
XoResbufPtr ZelUiPrEntitySet::buildFilter() const {
    constexpr int kOperator = -4, kType = 0;
    if (m_expandedClasses.isEmpty())
        return nullptr;
    XoResbufPtr filter(xoutNewRb(kOperator));
    resbuf* last = filter.get();
    last->text = L"<or";
    // `last` is the tail of the list, and each call links one item behind it. `filter` keeps
    // owning the head and, through it, the whole chain.
    const auto add = [&last](int type, const wchar_t* text) {
        last = last->next = xoutNewRb(type);
        last->text = text;
    };
    for (const XoRxClass* objectClass : m_expandedClasses)
        if (*objectClass->dxfName())
            add(kType, objectClass->dxfName());
    add(kOperator, L"or>");
    return filter;
}

void ZelUiPrEntitySet::listClasses() const {
    zelPrint(kListHeading);
    zelPrint(kLockedRule, zelText(m_rejectsLocked ? ZelSharedText::kYes : ZelSharedText::kNo));
    zelPrint(kClassHeading);
    if (m_expandedClasses.isEmpty())
        zelPrint(kAllClasses);
    for (const XoRxClass* objectClass : m_expandedClasses)
        xoutPrintf(L"\n    %-31s  (%s)", Zel::displayName(objectClass), objectClass->name());
    xoutPrint(L"\n");
}

// Has to come first in `go`. A keyword left in `inputText` from an earlier run would make a later
// failed selection look like one that was ended by a keyword. Expanding the classes again picks up
// those registered since the last run.
void ZelUiPrEntitySet::begin() {
    inputText.clear();
    m_selectedIds.clear();
    m_expandedClasses = m_allowedClasses.expanded();
}

// Leaves `maximum` at its default of any number; callers that have a limit set it themselves. The
// rules refer to this prompt, so they mustn't outlive it.
ZelPickfirstRules ZelUiPrEntitySet::pickfirstRules() const {
    return {.isIgnored = m_ignoresPickfirst,
            .isKept = m_keepsPickfirst,
            .rejectsLocked = m_rejectsLocked,
            .isWorkSetOnly = m_isWorkSetOnly,
            .takesClass = [this](const XoRxClass* objectClass) { return isClassAllowed(objectClass); }};
}

// True means that the earlier selection already answers the prompt, and `go` then returns without
// asking.
bool ZelUiPrEntitySet::takePickfirst(bool single) {
    ZelPickfirstRules rules = pickfirstRules();
    rules.maximum = single ? 1 : -1;
    return zelTakePickfirst(rules, m_selectedIds);
}

ZelVoloSelSet::Status ZelUiPrEntitySet::select(const std::wstring& keywords, const ZelRmCString& addPrompt,
                                               const ZelRmCString& removePrompt, bool hasPrompts) {
    const XoResbufPtr filter = buildFilter();
    // The callback is a static function that finds the prompt through the current listener, so
    // this has to be in place until the selection returns. Leaving the scope gives an outer
    // selection its listener back.
    const Scope listening(this);
    m_selection.setKeywordCallback(keywords.c_str(), &callback);
    m_selection.setOptionL(m_rejectsLocked);
    m_selection.setOptionC(m_optionC);
    m_selection.setOptionP(m_optionP);
    if (!hasPrompts)
        return m_selection.select(filter.get());
    // These strings must outlive the call below, which gets pointers into them.
    const std::wstring add = asPrompt(addPrompt), remove = asPrompt(removePrompt);
    return m_selection.selectWithPrompts(add.empty() ? nullptr : add.c_str(), remove.empty() ? nullptr : remove.c_str(),
                                         filter.get());
}

ZelVoloSelSet::Status ZelUiPrEntitySet::selectWithMessage(const std::wstring& keywords) {
    const ZelRmCString text = message();
    // The message serves as the prompt for adding, and the one for removing stays empty. Without a
    // message, the selection runs without prompts of its own.
    return select(keywords, text, {}, !text.isEmpty());
}

void ZelUiPrEntitySet::takeSelected() {
    m_selectedIds.clear();
    m_selection.objectIds(m_selectedIds);  // reports failures itself
}

void ZelUiPrEntitySet::filterByLayers() {
    if (m_layers.isEmpty())
        return;
    // Only the lengths before and after are compared for the message: 5 ids that shrink to 3 are
    // reported as 2 dropped.
    const int before = m_selectedIds.length();
    Zel::filterByLayers(m_selectedIds, m_layers, m_keepsLayers, m_countsReferenceLayers);
    const int dropped = before - m_selectedIds.length();
    if (dropped > 0)
        zelPrint(dropped == 1 ? kOneDroppedByLayer : kManyDroppedByLayer, dropped);
}

int ZelUiPrEntitySet::go() {
    begin();
    if (takePickfirst(false))
        return PromptResult::Value;
    m_selection.setOptionR(m_isWorkSetOnly);
    m_selection.setEmptyIsNone(false);  // so that a selection ended by a keyword returns Error
    // `inputText` is passed by reference, so the keyword that `onKeyword` stores during the
    // selection is seen here, in whichever order the two arguments are evaluated.
    if (const int answer = zelSelectionAnswer(selectWithMessage(keywords()), inputText); answer != PromptResult::Value)
        return answer;
    takeSelected();
    filterByLayers();
    // The layers may have dropped everything that was selected, so a successful selection can
    // still end as Empty.
    return m_selectedIds.isEmpty() ? PromptResult::Empty : PromptResult::Value;
}

void ZelUiPrEntitySetLayerWildcard::setLayerPattern(const wchar_t* pattern) {
    // Null and empty become "*", which `withLayers` treats as no restriction.
    m_layerPattern = pattern && *pattern ? pattern : L"*";
}
XoResbufPtr ZelUiPrEntitySetLayerWildcard::buildFilter() const {
    return withLayers(ZelUiPrEntitySet::buildFilter(), m_layerPattern);
}
void ZelUiPrEntitySetLayerWildcard::listClasses() const {
    ZelUiPrEntitySet::listClasses();
    listLayers(m_layerPattern);
}

XoResbufPtr ZelUiPrEntitySetSingleLayerWildcard::buildFilter() const {
    return withLayers(ZelUiPrEntitySet::buildFilter(), m_layerPattern);
}
void ZelUiPrEntitySetSingleLayerWildcard::listClasses() const {
    ZelUiPrEntitySet::listClasses();
    listLayers(m_layerPattern);
}

ZelUiPrEntitySetSingle::ZelUiPrEntitySetSingle(const ZelRmCString& message) : ZelUiPrEntitySet(message) {
    m_selection.setEverythingOption(true);
    m_selection.setSingle(true);
}

int ZelUiPrEntitySetSingle::go() {
    begin();
    if (takePickfirst(true))
        return PromptResult::Value;
    // Same form as `kListKeywords`, but with a translated local name before the underscore.
    const std::wstring keywords = zelText(kFilterKeyword) + L" _ " + kListKeyword;
    ZelVoloSelSet::Status status;
    // Asks again after an empty answer or an interruption, unless the matching option lets the
    // caller have it.
    do
        status = selectWithMessage(keywords);
    while ((status == ZelVoloSelSet::None && !m_isNoneAllowed) ||
           (status == ZelVoloSelSet::Modeless && !returnOnModeless));
    // Passes no keyword, so a failed selection gives Empty and never Keyword.
    if (const int answer = zelSelectionAnswer(status, {}); answer != PromptResult::Value)
        return answer;
    takeSelected();
    return m_selectedIds.isEmpty() ? PromptResult::Cancelled : PromptResult::Value;
}

// The first prompt is stored twice, as the message and as `m_addPrompt`. `go` shows only the
// latter, so a later `setMessage` doesn't change what the selection asks.
ZelUiPrEntitySetKw::ZelUiPrEntitySetKw(const ZelRmCString& addPrompt, const ZelRmCString& removePrompt,
                                       const ZelRmCString& keywords)
    : ZelUiPrEntitySet(addPrompt, keywords), m_addPrompt(addPrompt), m_removePrompt(removePrompt) {}

int ZelUiPrEntitySetKw::go() {
    begin();
    m_isKeywordTyped = false;
    m_isFromPickfirst = takePickfirst(false);
    if (m_isFromPickfirst)
        return PromptResult::Value;
    // The test keeps a second `go` on the same prompt from adding the item again. The item has to
    // be there before `keywords()` is read for the selection.
    if (imp().menu().findItem(kListKeyword) < 0)
        imp().menu().addItem(kListKeyword, kListKeyword, ZelUiMenu::NotListed);
    const ZelVoloSelSet::Status status = select(keywords(), m_addPrompt, m_removePrompt, true);
    // Has to be tested before the status, because a selection that is ended by a keyword fails and
    // would otherwise count as cancelled.
    if (m_isKeywordTyped)
        return PromptResult::Keyword;
    // None isn't a failure here: `begin` has emptied the ids, so the last line returns Empty.
    // Other statuses, including Error, count as cancelled, unlike in `zelSelectionAnswer`.
    if (status == ZelVoloSelSet::Normal)
        takeSelected();
    else if (status != ZelVoloSelSet::None)
        return PromptResult::Cancelled;
    return m_selectedIds.isEmpty() ? PromptResult::Empty : PromptResult::Value;
}

resbuf* ZelUiPrEntitySetKw::onKeyword(const wchar_t* keyword) {
    // This keyword only prints the rules, and null lets the selection continue. Others end it and
    // are reported by `go`.
    if (std::wstring_view(keyword) == kListKeyword) {
        listClasses();
        return nullptr;
    }
    m_isKeywordTyped = true;
    return ZelUiPrEntitySet::onKeyword(keyword);
}

// Ends the selection with text that isn't a keyword. The text is left in `inputText`, but the flag
// stays off, so `go` doesn't return Keyword.
resbuf* ZelUiPrEntitySetKw::textCallback(const wchar_t* text) {
    auto* const prompt = dynamic_cast<ZelUiPrEntitySetKw*>(currentPrompt());
    if (!prompt)
        return nullptr;
    prompt->inputText = text;
    prompt->m_isKeywordTyped = false;
    return endOfSelection();
}

// Null keeps both the old prompt and the mode; any other text also switches to adding.
void ZelUiPrEntitySetKw::setAddPrompt(const wchar_t* text) {
    if (!text)
        return;
    m_addPrompt = text;
    setMode(Adding);
}
void ZelUiPrEntitySetKw::setRemovePrompt(const wchar_t* text) {
    if (!text)
        return;
    m_removePrompt = text;
    setMode(Removing);
}
ZelRmCString ZelUiPrEntitySetKw::promptText(int32_t which) {
    return which == Adding ? m_addPrompt : which == Removing ? m_removePrompt : message();
}
// Replaces a text without changing the mode, unlike `setAddPrompt` and `setRemovePrompt`. Any
// other value of `which` means the message.
void ZelUiPrEntitySetKw::setPromptText(const wchar_t* text, int32_t which) {
    if (which == Adding)
        m_addPrompt = text;
    else if (which == Removing)
        m_removePrompt = text;
    else
        setMessage(text);
}

bool ZelUiPrVariableEntitySet::takePickfirst(bool single) {
    ZelPickfirstRules rules = pickfirstRules();
    rules.maximum = maximum(single);
    // Objects outside the work set are accepted from the earlier selection, whatever the option
    // says.
    rules.isWorkSetOnly = false;
    return zelTakePickfirst(rules, m_selectedIds);
}

int ZelUiPrVariableEntitySet::go() {
    begin();
    if (takePickfirst(false))
        return PromptResult::Value;
    // Passes no keyword, because `onKeyword` of this class never ends the selection.
    if (const int answer = zelSelectionAnswer(selectWithMessage(kListKeywords), {}); answer != PromptResult::Value)
        return answer;
    takeSelected();
    return checkSelection(false) ? PromptResult::Value : PromptResult::Cancelled;
}

bool ZelUiPrVariableEntitySet::checkSelection(bool single) {
    // Counts before the layers are applied: with a maximum of 2, picking 3 objects fails even if
    // the layers would have dropped one of them. A negative maximum means no limit.
    if (maximum(single) >= 0 && m_selectedIds.length() > maximum(single)) {
        xoutPrint(L"\n");
        zelPrintFailure(kTooMany);
        return false;
    }
    filterByLayers();
    return !m_selectedIds.isEmpty();
}

// Whatever keyword arrives prints the rules, since `go` offers just the one for listing them.
resbuf* ZelUiPrVariableEntitySet::onKeyword(const wchar_t*) {
    listClasses();
    return nullptr;
}
