/*
 * Asks for the export options on the command line. askForOptions shows one list of keywords in a
 * loop, turns the picked keyword into an Option by its index, and lets change ask the question
 * that belongs to it. The answers go straight into the caller's Options and version, so each new
 * round and listSettings see them at once. The lists depend on order: a keyword's position is used
 * as an enum value, a bind type or an index into kFileVersions.
 */
#include "export/ExportPrompts.h"

#include "export/ExportTexts.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"

using namespace ZelExport;
namespace Text = ZelExportText;

namespace {

// A list of keywords and the message that shows it.
struct Choice {
    int32_t message, localNames;
    const wchar_t* globalNames;
    int32_t displayTexts;

    ZelKeywordArray keywords() const {
        ZelKeywordArray list(kZelCoreName);
        list.addKeywords(localNames, globalNames, displayTexts);
        return list;
    }
};

// The order must match the global names in kOptions, because askForOptions casts the index of a
// keyword to an Option. "Maintain" has index 3 there, which is Option::Maintain.
enum class Option : int { Format, Bind, Type, Maintain, Prefix, Suffix, List };
constexpr Choice kOptions{Text::kAskOption, Text::kOptionNames, L"Format/Bind/Type/Maintain/Prefix/Suffix/?",
                          Text::kOptionTexts};
// askBindType stores the index of the answer as the bind type itself, so the positions of these
// names have to agree with the value of kInsert.
constexpr Choice kBindTypes{Text::kAskBindType, Text::kBindTypeNames, L"Bind/Insert", Text::kBindTypeTexts};
// The order must match kFileVersions, since the index goes both ways: indexOfVersion finds the
// default answer, and change reads the chosen version back.
constexpr Choice kVersions{Text::kAskVersion, Text::kVersionNames, L"r14/2000/2004/2007/2010/2013/2018",
                           Text::kVersionTexts};

// An unknown version counts as the newest.
int indexOfVersion(int version) {
    // The search leaves out the last entry, so a miss ends at that entry and not one past it. The
    // result is therefore a valid index in each case.
    return static_cast<int>(std::find(std::begin(kFileVersions), std::end(kFileVersions) - 1, version) - kFileVersions);
}

// Returns one of the names in a text that separates them by "/".
std::wstring nameAt(int32_t text, int index) {
    // The added "/" ends the last name too. For "A/B" and index 1, "A/B/" is cut to "B/", which
    // gives "B". An index past the last name gives an empty text.
    std::wstring names = zelText(text) + L'/';
    for (; index > 0; --index)
        names.erase(0, names.find(L'/') + 1);
    return names.substr(0, names.find(L'/'));
}

// Returns the index of the chosen keyword, or nothing without an answer.
std::optional<int> choose(const Choice& choice, int current) {
    ZelKeywordArray keywords = choice.keywords();
    // The current index is offered as the default answer, so a list too short to hold it is not
    // shown, and the caller keeps its value.
    if (current >= keywords.count())
        return {};
    return Zelu::askChoice(choice.message, std::move(keywords), current, Zelu::ListedKeywords::All);
}

bool askSwitch(int32_t message, bool& value) {
    // The present value doubles as the default answer. The result tells whether there was an
    // answer, not which one.
    return Zelu::getYesNo(zelText(message).c_str(), value, value) == PromptResult::Value;
}

void askAffix(int32_t message, ZelRmCString& affix) {
    ZelUiPrStringDef prompt(zelText(message), affix, true);
    // A single "." clears the affix. Without an answer it stays as it was.
    if (prompt.go() == PromptResult::Value)
        affix = prompt.value() == L"." ? ZelRmCString() : prompt.value();
}

// Returns false if a question for yes or no was not answered.
bool change(Option option, Options& options, int& version) {
    switch (option) {
        case Option::Format:
            // The condition tests the optional, not the number in it, so index 0, the oldest
            // format, counts as an answer.
            if (const std::optional<int> index = choose(kVersions, indexOfVersion(version)))
                version = kFileVersions[*index];
            break;
        case Option::Bind:
            return askSwitch(Text::kAskBind, options.bindXrefs);
        case Option::Type:
            askBindType(options);
            break;
        case Option::Maintain:
            return askSwitch(Text::kAskMaintain, options.maintain);
        case Option::Prefix:
            askAffix(Text::kAskPrefix, options.prefix);
            break;
        case Option::Suffix:
            askAffix(Text::kAskSuffix, options.suffix);
            break;
        case Option::List:
            listSettings(options, version);
            break;
    }
    // Leaving the question for the version, the bind type or an affix also ends here, so the user
    // just returns to the list of options.
    return true;
}

}  // namespace

bool ZelExport::refEditActive() {
    const XoApLongTransactionManager* const manager = xoapLongTransactionManagerPtr();
    const XoApDocument* const document = xoapCurrentDocument();
    // Without a manager or a document no reference edit can be under way, so the callers go on and
    // nothing is printed.
    if (!manager || !document || manager->current(document).isNull())
        return false;
    zelPrintFailure(Text::kReferenceEditActive);
    return true;
}

void ZelExport::listSettings(const Options& options, int version) {
    // The comparison serves as the index: 0 takes the first listed bind type, 1 the second.
    zelPrint(Text::kSettings, nameAt(Text::kVersionNames, indexOfVersion(version)),
             zelText(options.bindXrefs ? Text::kYes : Text::kNo),
             nameAt(Text::kListedBindTypes, options.bindType == kInsert), options.prefix, options.suffix);
}

void ZelExport::askBindType(Options& options) {
    options.bindType = choose(kBindTypes, options.bindType == kInsert).value_or(options.bindType);
}

bool ZelExport::askForOptions(Options& options, int& version) {
    const ZelKeywordArray keywords = kOptions.keywords();
    for (;;) {
        ZelUiPrKeyWord prompt(xoFormat(zelText(kOptions.message), keywords.displayList()), keywords.initGetString());
        // Pressing Enter then comes back as Empty, which is the one result below that ends the
        // questions with true. A cancelled prompt or a keyword that is not in the list gives
        // false.
        prompt.setNullAllowed(true);
        const int result = prompt.go();
        int index = 0;
        if (result != PromptResult::Value || !keywords.findGlobal(prompt.keyWordPicked(), index))
            return result == PromptResult::Empty;
        // An unanswered question for yes or no ends the loop as Enter would, with the changes made
        // so far.
        if (!change(static_cast<Option>(index), options, version))
            return true;
    }
}
