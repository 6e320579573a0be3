/*
 * Manages one dictionary of definitions through a loop of command-line keywords. A choice asks for
 * names or patterns, acts on the dictionary and returns to the loop, which ends when no keyword is
 * picked. Names go through one routine that repeats its question until the answer is acceptable,
 * so the later steps receive a usable key or the id of an existing definition. A flag set at
 * construction decides whether the user deals with the dictionary keys themselves or with separate
 * display names. Changing the content of a definition is left to the subclass.
 */
#include "ui/definitions/ScrStyle.h"

#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolNames.h"
#include "system/text/NameList.h"
#include "ui/definitions/DefinitionTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/transfer/WholeDrawings.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
namespace Text = ZelDefinitionText;

namespace {

// Offers `*` as the default. An empty optional means that the prompt gave no value, and both
// callers then stop.
std::optional<ZelRmCString> askPattern(int32_t message) {
    ZelUiPrStringDef prompt(zelText(message), L"*", Zelu::extendedNamesAllowed());
    return prompt.go() == PromptResult::Value ? std::optional(prompt.value()) : std::nullopt;
}

// Returns the name itself if it is free, otherwise the first free one of name00, name01 and so on.
ZelRmCString freeKey(const ZelDict& dictionary, const ZelRmCString& name) {
    // If DOOR and DOOR00 are taken, the loop tries DOOR, then DOOR00, and returns DOOR01. The
    // format sets a minimum of two digits, so after 99 it goes on with 100.
    ZelRmCString candidate = name;
    for (int number = 0; dictionary.has(candidate.c_str()); ++number)
        candidate = xoFormat(L"%s%02d", name, number);
    return candidate;
}

// Always returns false, so that a check can end in `|| refuse(...)` and both print the reason and
// fail.
bool refuse(int32_t message, const ZelRmCString& name) {
    zelPrint(message, name);
    return false;
}

}  // namespace

ZelUiScrStyle::ZelUiScrStyle(std::unique_ptr<ZelDbDefDictionary> dictionary, bool displayNames, const wchar_t* typeName)
    : m_dictionary(std::move(dictionary)),
      m_displayNames(displayNames),
      m_typeName(typeName ? ZelRmCString(typeName) : zelText(Text::kDefaultTypeName)) {
    // Opened once here. The other methods use the dictionary without opening it themselves.
    m_dictionary->open();
}

void ZelUiScrStyle::run() {
    // The actions capture `this` and the array is local. That is enough, because runKeywords
    // returns only after the last action has run.
    const Keyword keywords[] = {
        {L"New", Text::kNew, [this] { newDefinition(); }},    {L"Copy", Text::kCopy, [this] { copyDefinition(); }},
        {L"Edit", Text::kEdit, [this] { editDefinition(); }}, {L"Purge", Text::kPurge, [this] { purgeDefinitions(); }},
        {L"?", Text::kList, [this] { listDefinitions(); }},
    };
    runKeywords(m_typeName + L" %s", keywords);
}

void ZelUiScrStyle::runKeywords(const ZelRmCString& message, std::span<const Keyword> keywords) {
    // The list is built from the keywords in their order, so the picked index also finds the
    // action to run.
    const ZelKeywordArray list = Zelu::keywordsOf(keywords, &Keyword::keyword);
    // The loop tests whether there is an index, not its value, so index 0, the first keyword,
    // doesn't end it.
    while (const std::optional<int> picked = Zelu::askKeyword(message, list)) {
        keywords[static_cast<size_t>(*picked)].run();
        // Fetched anew after each action and checked for null, rather than kept from before the
        // loop.
        if (XoDbDatabase* const drawing = xodbWorkingDatabase())
            drawing->journal()->noteProgress();
    }
}

// --- Names ---

std::optional<ZelUiScrStyle::Name> ZelUiScrStyle::askName(const ZelRmCString& message, bool mustExist) const {
    const bool hasExtendedNames = Zelu::extendedNamesAllowed();
    ZelUiPrString prompt(message, hasExtendedNames);
    while (prompt.go() == PromptResult::Value) {
        // Only new names are trimmed; an existing one is looked up as typed.
        const ZelRmCString typed = mustExist ? prompt.value() : ZelRmCString(xoTrimmed(prompt.value()));
        // Without extended names, keys are in upper case: a new name typed as "door " is trimmed
        // to "door" and becomes the key DOOR.
        const ZelRmCString key = hasExtendedNames ? typed : ZelRmCString(xoUpper(typed));
        Name name{key, m_displayNames ? typed : key};
        // Tested before repairName, which may change the key. Listing doesn't end the loop, so the
        // same question follows.
        if (key.isEmpty() || key == zelText(Text::kList.localName))
            listDefinitions();
        else if (m_displayNames && repairName(name.key) != ErrorStatus::Ok)
            zelPrint(Text::kInvalidName, name.typed);
        else if (mustExist ? acceptsExistingName(name) : acceptsNewName(name))
            return name;
    }
    return std::nullopt;
}

// Fills in the id. With display names the key plays no part: the typed text is searched, which may
// lead to a further question. Any status but Ok refuses the name, and askName asks again.
bool ZelUiScrStyle::acceptsExistingName(Name& name) const {
    const ErrorStatus status =
        m_displayNames ? selectMatching(name.typed, name.id) : m_dictionary->idOf(name.key.c_str(), name.id);
    return status == ErrorStatus::Ok || refuse(Text::kUnknownName, name.typed);
}

bool ZelUiScrStyle::acceptsNewName(Name& name) const {
    if (m_displayNames) {
        // A clash of keys is resolved silently with a number, since the user doesn't work with
        // keys in this mode. A clash of display names is refused instead.
        name.key = freeKey(*m_dictionary, name.key);
        return !hasDisplayName(name.typed) || refuse(Text::kNameTaken, name.typed);
    }
    // Such a key skips both the symbol name check and the test for duplicates. Reading the first
    // character relies on askName having turned away empty keys.
    if (name.key[0] == L'*')
        return true;
    if (const std::wstring reason = xodbWhyNoSymbolName(name.key, Zelu::extendedNamesAllowed()); !reason.empty()) {
        xoutPrint(L"\n" + reason);
        return false;
    }
    return !m_dictionary->has(name.key.c_str()) || refuse(Text::kNameTaken, name.key);
}

ErrorStatus ZelUiScrStyle::selectMatching(const ZelRmCString& text, XoDbObjectId& id) const {
    XoDbObjectIdArray found;
    if (const ErrorStatus status = Zelu::findObjectsByName(*m_dictionary, text, found); status != ErrorStatus::Ok)
        return status;
    // Prepared in any case, but only asked if there are several matches.
    ZelUiPromptInt prompt(xoFormat(zelText(Text::kAskWhichOne), found.length()), {}, PromptMode::InRange);
    prompt.setRange(1, found.length());
    const bool isAmbiguous = found.length() > 1;
    for (int i = 0; isAmbiguous && i < found.length(); ++i) {
        // Opened inside the loop, so each definition is closed again before the question is asked.
        const XoDbOpened<ZelDbDictRecord> definition(found[i]);
        if (!definition)
            return ErrorStatus::InvalidInput;
        xoutPrintf(L"  %i.  %s(%s)\n", i + 1, definition->displayName(), definition->objectName());
    }
    if (isAmbiguous && prompt.go() != PromptResult::Value)
        return ErrorStatus::NullObjectId;
    // The user counts from 1 and the array from 0: answer 2 of 3 picks found[1]. A single match is
    // taken without asking.
    id = found[isAmbiguous ? prompt.value - 1 : 0];
    return ErrorStatus::Ok;
}

bool ZelUiScrStyle::hasDisplayName(const ZelRmCString& text) const {
    XoDbObjectIdArray found;
    return Zelu::findObjectsByName(*m_dictionary, text, found) == ErrorStatus::Ok;
}

// Changes the name only on success; if nothing usable is left of it, the caller's text stays as it
// was.
ErrorStatus ZelUiScrStyle::repairName(ZelRmCString& name) {
    const std::wstring repaired = repairSymbolName(name, false, Zelu::extendedNamesAllowed());
    if (repaired.empty())
        return ErrorStatus::InvalidInput;
    name = repaired;
    return ErrorStatus::Ok;
}

// Without display names there is nothing to store, which counts as success. Callers therefore
// needn't check the mode.
ErrorStatus ZelUiScrStyle::storeDisplayName(XoDbObjectId definition, const Name& name) const {
    if (!m_displayNames)
        return ErrorStatus::Ok;
    const XoDbOpened<ZelDbDictRecord> record(definition, OpenMode::ForWrite);
    return record ? record->setDisplayName(name.typed.c_str()) : record.status();
}

// --- The keywords ---

XoDbObjectId ZelUiScrStyle::newDefinition() {
    const auto name = askName(zelText(Text::kAskNewName), false);
    if (!name)
        return {};
    XoDbObjectId id;
    std::unique_ptr<ZelDbDictRecord> definition(m_dictionary->newEntry());
    // Set while the record is still outside the dictionary, so it needn't be opened for write as
    // in storeDisplayName.
    if (definition && m_displayNames)
        definition->setDisplayName(name->typed.c_str());
    // The dictionary gets a plain pointer while the unique_ptr keeps ownership. If adding fails,
    // the early return thus deletes the record.
    if (const auto status = m_dictionary->add(name->key.c_str(), definition.get(), &id); status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        zelPrint(Text::kNotCreated, name->key);
        return {};
    }
    // Once added, the record belongs to the database, so it must be closed and not deleted. This
    // has to happen before edit, which gets only the id and may need to open the record itself.
    definition.release()->close();
    zelPrint(Text::kCreated, name->key);
    edit(id);
    return id;
}

void ZelUiScrStyle::copyDefinition() {
    const auto source = askName(zelText(Text::kAskNameToCopy), true);
    // The second question is asked only if the first gave a source. A cancel at either one leaves
    // `name` empty.
    const auto name = source ? askName(zelText(Text::kAskNameOfCopy), false) : std::nullopt;
    if (!name)
        return;
    XoDbObjectId copy;
    ErrorStatus status = m_dictionary->copy(source->id, name->key.c_str(), copy);
    if (status == ErrorStatus::Ok)
        status = storeDisplayName(copy, *name);
    zelBaseReportStatus(status);
    zelPrint(status == ErrorStatus::Ok ? Text::kCopied : Text::kNotCopied, source->typed, name->typed);
}

void ZelUiScrStyle::editDefinition() {
    if (const auto name = askName(zelText(Text::kAskNameToEdit), true))
        edit(name->id);
}

void ZelUiScrStyle::purgeDefinitions() {
    XoDbObjectIdArray candidates;
    m_dictionary->ids(candidates);
    // Taken out before the other checks, so a protected standard definition can't be purged
    // whatever pattern the user enters.
    if (m_dictionary->protectsStandard())
        candidates.remove(m_dictionary->idOf(Zel::kStandardName));
    // Narrows the list in place. Doing so before the questions means that the user isn't asked for
    // a pattern when nothing can be purged.
    m_dictionary->purgeable(candidates);
    if (candidates.isEmpty())
        return zelPrint(Text::kNothingToPurge);
    const auto pattern = askPattern(Text::kAskPatternToPurge);
    bool verify = true;
    if (pattern && Zelu::getYesNo(zelText(Text::kAskWhetherToVerify).c_str(), verify, true) == PromptResult::Value)
        purgeMatching(candidates, *pattern, verify);
}

void ZelUiScrStyle::purgeMatching(const XoDbObjectIdArray& candidates, const ZelRmCString& pattern, bool verify) {
    ZelStrObjIdList entries;
    m_dictionary->fill(entries);
    const XoNameList wanted(pattern, [&](const std::wstring& name) { return entries.has(name); });
    for (const XoDbObjectId id : candidates) {
        // Read before the removal, because the question, the removal and the message all need it.
        // The pattern is matched against this key, even if display names are in use.
        const ZelRmCString name = m_dictionary->nameOf(id);
        bool isWanted = wanted.matches(name);
        const std::wstring question = xoFormat(zelText(Text::kConfirmPurge), name);
        // `isWanted` also receives the answer, with no as the default. Answering no skips this
        // definition, whereas a cancel ends the whole purge; what was removed earlier stays
        // removed.
        if (isWanted && verify && Zelu::getYesNo(question.c_str(), isWanted, false) != PromptResult::Value)
            return;
        if (!isWanted)
            continue;
        const ErrorStatus status = m_dictionary->remove(name.c_str());
        zelBaseReportStatus(status);
        // With verification the user has just confirmed this very name, so only an unverified
        // purge reports it.
        if (status == ErrorStatus::Ok && !verify)
            zelPrint(Text::kPurged, name);
    }
}

void ZelUiScrStyle::listDefinitions() const {
    const auto pattern = askPattern(Text::kAskPatternToList);
    if (!pattern)
        return;
    ZelStrObjIdList entries, shown;
    m_dictionary->fill(entries);
    for (ZelStrObjIdListIterator entry(entries); !entry.done(); entry.next()) {
        const XoDbOpened<ZelDbDictRecord> definition(entry.id());
        // A definition that can't be opened is still listed, under its key. The pattern below is
        // matched against these shown names.
        shown.append(m_displayNames && definition ? definition->displayName() : entry.name(), entry.id());
    }
    const XoNameList wanted(*pattern, [&](const std::wstring& name) { return shown.has(name); });
    std::wstring lines;
    for (ZelStrObjIdListIterator entry(shown); !entry.done(); entry.next())
        if (wanted.matches(entry.name()))
            lines += xoFormat(L"\n  %s", entry.name());
    zelPrint(lines.empty() ? Text::kNothingToList : Text::kListHeading);
    xoutPrint(lines);
}

// --- Steps for subclasses ---

ErrorStatus ZelUiScrStyle::editName(XoDbObjectId definition) {
    const ZelRmCString oldKey = m_dictionary->nameOf(definition);
    // An empty key means that the id isn't in this dictionary, so there is nothing to rename.
    if (oldKey.isEmpty()) {
        zelBaseReportStatus(ErrorStatus::KeyNotFound);
        return ErrorStatus::KeyNotFound;
    }
    const auto name = askName(zelText(Text::kAskOtherName), false);
    // The key is changed first, and the display name is stored only if that succeeded.
    if (!name || !m_dictionary->rename(oldKey.c_str(), name->key.c_str()))
        return ErrorStatus::InvalidInput;
    return storeDisplayName(definition, *name);
}

ErrorStatus ZelUiScrStyle::editDescription(XoDbObjectId definition) {
    // Not const, because it is closed by hand: the prompt takes the old description as its
    // default, then the record is let go before the user answers. It is opened for write only
    // afterwards.
    XoDbOpened<ZelDbDictRecord> before(definition);
    if (!before)
        return before.status();
    const ZelRmCString message = zelText(Text::kAskDescription) + L" ";
    ZelUiPromptStringDef prompt(message, before->description(), true);
    before.close();
    if (prompt.go() != PromptResult::Value)
        return ErrorStatus::InvalidInput;
    const XoDbOpened<ZelDbDictRecord> record(definition, OpenMode::ForWrite);
    return record ? record->setDescription(prompt.value.c_str()) : record.status();
}
