/*
 * Runs a sequence of prompts with two pointers: goCurrent makes m_next the current field and runs
 * it, and handleResult turns its status into the following m_next, until that is null. Successors
 * come from three maps and a list of keywords; after a value, the order of m_fields is the
 * fallback. The jig callbacks hand the current field to the field hooks. A list of recently used
 * indices, which the subclass owns, helps to choose between two candidates.
 */
#include "ui/prompts/jigs/Sheet.h"

#include "base/app/Settings.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kUnknownResult = 11870;

// Tells a field without an entry, which gets `otherwise`, from one whose entry is null, which ends
// the sheet. A lookup with operator[] would merge the two cases.
ZelUiPrompt* successor(const std::map<const ZelUiPrompt*, ZelUiPrompt*>& table, const ZelUiPrompt* field,
                       ZelUiPrompt* otherwise) {
    const auto found = table.find(field);
    return found == table.end() ? otherwise : found->second;
}

}  // namespace

ZelUiPromptSheet::~ZelUiPromptSheet() {
    // The derived part is already destroyed here, so notify and onEnd are the versions of this
    // class. A subclass that needs its own must call endIfActive in its own destructor.
    endIfActive();
}

int ZelUiPromptSheet::run() {
    // This stays the result if the loop isn't entered, as in a sheet without fields.
    m_lastStatus = PromptResult::Value;
    begin();
    while (m_next)
        goCurrent();
    end();
    return m_lastStatus;
}

int ZelUiPromptSheet::begin() {
    m_isActive = true;
    // Set before notify and onBegin, so that both can start at another field with setNext.
    m_next = nextInOrder(nullptr);
    notify(Begins);
    return onBegin();
}

void ZelUiPromptSheet::end() {
    m_isActive = false;
    notify(Ends);
    onEnd();
}

void ZelUiPromptSheet::endIfActive() {
    if (m_isActive)
        end();
}

int ZelUiPromptSheet::goCurrent() {
    setCurrent(m_next);
    onFieldBegin(m_current);
    notify(FieldBegins);
    // A null field, possible if goCurrent is called after the last one, counts as cancelled. The
    // hooks then get null too.
    m_lastStatus = m_current ? m_current->run() : int{PromptResult::Cancelled};
    handleResult(m_lastStatus);
    return m_lastStatus;
}

void ZelUiPromptSheet::handleResult(int result) {
    switch (result) {
        case PromptResult::Value:
            // With the fields A, B and C and no successors set, A leads to B, and C to null,
            // because there is no index 3.
            m_next = successor(m_afterValue, m_current, nextInOrder(m_current));
            notify(Value);
            onValue(m_current);
            break;
        case PromptResult::Cancelled:
            m_next = successor(m_afterCancel, m_current, nullptr);
            notify(Cancel);
            onCancel(m_current);
            break;
        case PromptResult::Empty:
            m_next = successor(m_afterEmpty, m_current, nullptr);
            notify(Empty);
            onNone(m_current);
            break;
        case PromptResult::Keyword:
            m_next = afterKeyword();
            notify(Keyword);
            onKeyword(m_current);
            break;
        default:
            // m_next isn't touched, so the loop asks the same field again unless a hook has
            // changed it.
            zelPrint(kUnknownResult);
    }
}

ZelUiPrompt* ZelUiPromptSheet::afterKeyword() const {
    // The first match in the order of addKeyword wins, so a keyword without an owner hides a later
    // one with the same token that is bound to a field.
    for (const SheetKeyword& keyword : m_keywords)
        if ((!keyword.owner || keyword.owner == m_current) && m_current && keyword.token == m_current->inputText)
            return keyword.target;
    return m_current;
}

void ZelUiPromptSheet::addPrompt(ZelUiPrompt* field) {
    m_fields.push_back(field);
}
void ZelUiPromptSheet::addPrompt(ZelUiPrompt* field, ZelUiPrompt* afterValue, ZelUiPrompt* afterCancel) {
    addPrompt(field);
    m_afterValue[field] = afterValue;
    m_afterCancel[field] = afterCancel;
}
void ZelUiPromptSheet::addPrompt(ZelUiPrompt* field, ZelUiPrompt* afterValue, ZelUiPrompt* afterCancel,
                                 ZelUiPrompt* afterEmpty) {
    addPrompt(field, afterValue, afterCancel);
    m_afterEmpty[field] = afterEmpty;
}
void ZelUiPromptSheet::addKeyword(const wchar_t* keyword, ZelUiPrompt* owner, ZelUiPrompt* target) {
    m_keywords.push_back({ZelUiPromptImp::keywordToken(keyword), owner, target});
}

int ZelUiPromptSheet::indexOf(const ZelUiPrompt* field) const {
    const auto found = std::find(m_fields.begin(), m_fields.end(), field);
    return field && found != m_fields.end() ? static_cast<int>(found - m_fields.begin()) : -1;
}
ZelUiPrompt* ZelUiPromptSheet::nextInOrder(const ZelUiPrompt* field) const {
    const auto next = static_cast<size_t>(indexOf(field) + 1);
    return next < m_fields.size() ? m_fields[next] : nullptr;
}

void ZelUiPromptSheet::setCurrent(ZelUiPrompt* field) {
    m_current = field;
    const int position = indexOf(field);
    std::vector<uint16_t>* const memory = position >= 0 ? promptMemoryMRU() : nullptr;
    if (!memory)
        return;
    const auto index = static_cast<uint16_t>(position);
    // Removing the old entry first keeps an index from appearing twice: [0, 2, 1] becomes [0, 1,
    // 2] when field 2 is used.
    memory->erase(std::remove(memory->begin(), memory->end(), index), memory->end());
    memory->push_back(index);
}

void ZelUiPromptSheet::setNextFocusLRU(ZelUiPrompt* candidate) {
    // setCurrent has put the current field at the end of the memory, so it would win against any
    // other field. The message doesn't stop the comparison.
    if (candidate && candidate == m_current)
        xoutPrint(L"\ncurrent focus not allowed for setNextFocusLRU");  // a mistake of the subclass
    preferMoreRecent(m_next, candidate);
}

bool ZelUiPromptSheet::preferMoreRecent(ZelUiPrompt*& field, ZelUiPrompt* other) const {
    const std::vector<uint16_t>* const memory = const_cast<ZelUiPromptSheet*>(this)->promptMemoryMRU();
    const int present = indexOf(field), wanted = indexOf(other);
    if (!memory || wanted < 0)
        return false;
    // Seen from the end, the first index that belongs to either field is the more recent one. With
    // the memory [1, 0, 2], field 1 present and field 0 wanted, the search skips 2, finds 0 and
    // replaces the field. A null `field` has the index -1, which matches nothing, so a remembered
    // `other` wins.
    const auto latest = std::find_if(memory->rbegin(), memory->rend(),
                                     [&](uint16_t index) { return index == present || index == wanted; });
    if (latest == memory->rend() || *latest == present)
        return false;
    field = other;
    return true;
}

double ZelUiPromptSheet::readSetting(const wchar_t* key, double byDefault) {
    ZelRegistryInfo* store = nullptr;
    ZelRmCString section;
    settingsStore(store, section);
    return store && !section.isEmpty() ? store->getReal(section.c_str(), key, byDefault) : byDefault;
}
int32_t ZelUiPromptSheet::readSetting(const wchar_t* key, int32_t byDefault) {
    // A double holds every int32_t exactly, so the detour loses nothing.
    return static_cast<int32_t>(readSetting(key, static_cast<double>(byDefault)));  // as they are written
}
void ZelUiPromptSheet::writeSetting(const wchar_t* key, double value) {
    ZelRegistryInfo* store = nullptr;
    ZelRmCString section;
    settingsStore(store, section);
    if (store && !section.isEmpty())
        store->setReal(section.c_str(), key, value);
}
void ZelUiPromptSheet::writeSetting(const wchar_t* key, int32_t value) {
    writeSetting(key, static_cast<double>(value));
}

int ZelUiPromptSheet::jigSampler(int32_t& isRefused) {
    notify(Sample);
    return fieldSampler(m_current, isRefused);
}
int ZelUiPromptSheet::jigUpdate() {
    notify(Update);
    return fieldUpdate(m_current);
}
int ZelUiPromptSheet::jigDraw(ZelStreamVolo& stream) {
    notify(Draw);
    return fieldDraw(m_current, stream);
}

int ZelUiPromptSheet::fieldSampler(ZelUiPrompt*, int32_t&) {
    return 0;
}
int ZelUiPromptSheet::fieldUpdate(ZelUiPrompt*) {
    return 0;
}
int ZelUiPromptSheet::fieldDraw(ZelUiPrompt*, ZelStreamVolo&) {
    return 0;
}
int ZelUiPromptSheet::onBegin() {
    return 0;
}
int ZelUiPromptSheet::onEnd() {
    return 0;
}
int ZelUiPromptSheet::onFieldBegin(ZelUiPrompt*) {
    return 0;
}
int ZelUiPromptSheet::onValue(ZelUiPrompt*) {
    return 0;
}
int ZelUiPromptSheet::onCancel(ZelUiPrompt*) {
    return 0;
}
int ZelUiPromptSheet::onNone(ZelUiPrompt*) {
    return 0;
}
int ZelUiPromptSheet::onKeyword(ZelUiPrompt*) {
    return 0;
}
void ZelUiPromptSheet::notify(int32_t) {}
std::vector<uint16_t>* ZelUiPromptSheet::promptMemoryMRU() {
    return nullptr;
}
void ZelUiPromptSheet::settingsStore(ZelRegistryInfo*& store, ZelRmCString&) {
    store = nullptr;
}
