/*
 * Runs the loops that ask for objects and hand each pick to placeTag: go for the command line,
 * placeTags for a tool or an existing tag. The fields of the prompt are the shared state. Stored
 * settings, keywords, the tool's dialog or a copied tag fill them, and the methods that make tags
 * read them, so they must be set before a loop starts. What the object prompt accepts depends on
 * the tag's property set definitions, so go builds it anew when a keyword has changed them. Both
 * loops add "Multiple" after a first tag in model space.
 */
#include "schedule/tags/TagCreatePrompt.h"

#include "app/documents/CoreDocumentData.h"
#include "base/app/Settings.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/selection/Selection.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/selection/SelectionSet.h"
#include "util/text/CoreTexts.h"

using namespace ZelTag;
using Prompt = ZelUiPromptScheduleTagCreate;
using Zelu::askChoice;
using Zelu::KeywordRow;

namespace {

// The handlers capture nothing, which lets them convert to plain function pointers and keeps the
// table constexpr.
struct LoopKeyword {
    KeywordRow keyword;
    void (*run)(Prompt&);
};
constexpr const wchar_t* kMultiple = L"Multiple";
// Serves both to offer the keywords and to run them, so a new row takes effect in both places.
// runKeywordTakenForLast has its own list of names and must be extended separately.
constexpr LoopKeyword kLoopKeywords[] = {
    {{L"Symbol", Keyword::kSymbol}, [](Prompt& prompt) { prompt.promptSymbol(); }},
    {{L"Leader", Keyword::kLeader}, [](Prompt& prompt) { prompt.promptLeaderType(); }},
    {{L"Dimstyle", Keyword::kDimstyle}, [](Prompt& prompt) { prompt.promptDimstyle(); }},
    {{kMultiple, Keyword::kMultiple}, [](Prompt& prompt) { prompt.tagMultiple(); }},
    {{L"Edit", Keyword::kEdit}, [](Prompt& prompt) { prompt.promptEditData(); }},
    {{L"Constrained", Keyword::kConstrained}, [](Prompt& prompt) { prompt.promptConstrained(); }},
    {{L"Rotation", Keyword::kRotation}, [](Prompt& prompt) { prompt.promptRotation(); }},
};

ZelKeywordArray loopKeywords(bool withMultiple) {
    ZelKeywordArray keywords(kZelCoreName);
    for (const auto& [keyword, run] : kLoopKeywords) {
        // A "Multiple" that is not offered is still handed over, but with both flags off.
        const bool isOffered = withMultiple || std::wstring_view(keyword.globalName) != kMultiple;
        keywords.addKeyword(keyword, isOffered, isOffered);
    }
    return keywords;
}

ZelRmCString messageWith(const ZelKeywordArray& keywords) {
    return xoFormat(zelText(PickObjectOrKeyword), keywords.displayList());
}

// Changes the message and the accepted keywords together, because the message lists what the user
// may type.
void offer(ZelUiPrNestedEntity& prompt, const ZelKeywordArray& keywords) {
    prompt.setMessage(messageWith(keywords).c_str());
    prompt.setKeywords(keywords.initGetString().c_str());
}

// "Multiple" is offered after the first tag, if that was placed in model space.
class MultipleOffer {
public:
    bool startsWithThisTag() {
        // The first call uses up the flag whatever the space is. If the first tag lands on a
        // sheet, a second one in model space still returns false. Callers must therefore ask only
        // after a tag has really been placed.
        return std::exchange(m_isFirstTag, false) && currentSpaceId() == xodbWorkingDatabase()->modelSpaceId();
    }

private:
    bool m_isFirstTag = true;
};

// Lets the host select its own "Last" and reads the one entity in the set. The id stays null if
// the set cannot be read or has no entity.
XoDbObjectId lastEntity() {
    XoEdSetName set{};
    XoDbEntityName name{};
    XoDbObjectId id;
    int32_t length = 0;
    xoedSSGet(L"_L", nullptr, set);
    if (xoedSSLength(set, length) != XoResult::Normal)
        zelPrint(ZelSelectionText::Unreadable);
    else if (xoedSSName(set, 0, name) == XoResult::Normal)
        xodbGetObjectId(id, name);
    // Every path has to come through here, since the set stays allocated in the host until it is
    // freed.
    xoedSSFree(set);
    return id;
}

// Without the test for an empty word, two empty words would count as having the same initial.
bool haveSameInitial(const ZelRmCString& first, const ZelRmCString& second) {
    return !first.isEmpty() && xoEqualNoCase(first.substr(0, 1), second.substr(0, 1));
}

}  // namespace

// --- The command-line loop ---

void Prompt::go(const ZelRmCString& folder, const ZelRmCString& library, const ZelRmCString& key,
                const XoGeScale3d& tagScale, double leaderScale, bool editsData, int32_t styleMode,
                int32_t rotationMode) {
    searchFolder = folder;
    symbolLibraryDrawing = library;
    layerKey = key;
    scale = tagScale;
    dimensionScale = leaderScale;
    editScheduleData = editsData;
    textStyleMode = styleMode;
    textRotationMode = rotationMode;
    // These two start afresh with each command; saveSettings does not store them.
    constrained = false;
    fixedRotation = true;
    // Has to follow the assignment of the library, from which a remembered symbol is imported if
    // the drawing lacks it.
    loadSettings();

    // Starting from Empty makes the question appear at least once, and it is repeated as long as
    // the named drawing is not found.
    int result = PromptResult::Empty;
    while (result == PromptResult::Empty)
        result = promptPropertyDataDrawing();
    ZelKeywordArray keywords = loopKeywords(false);
    std::unique_ptr<ZelUiPrNestedEntity> prompt;
    if (result != PromptResult::Value || !makeObjectPrompt(prompt, messageWith(keywords), keywords.initGetString()))
        return;

    MultipleOffer multiple;
    // Only a cancel, here or while placing, ends the command. An empty answer or a tag without a
    // definition leads back to the prompt, whereas placeTags stops at either.
    while ((result = prompt->go()) != PromptResult::Cancelled) {
        if (result == PromptResult::Keyword) {
            runKeyword(prompt->inputText);
            // A keyword can change which property sets the tag shows, and with them the classes
            // that may be picked.
            if (loadReferencedDefinitions())
                makeObjectPrompt(prompt, messageWith(keywords), keywords.initGetString());
        } else if (result == PromptResult::Value && !runKeywordTakenForLast(*prompt, keywords)) {
            const Placement placement = placeTag(*prompt);
            if (placement == kCancelled)
                return;
            // The longer list is also stored in the local variable, so that a prompt rebuilt after
            // a later keyword still offers "Multiple".
            if (placement == kPlaced && multiple.startsWithThisTag())
                offer(*prompt, keywords = loopKeywords(true));
        }
    }
}

void Prompt::runKeyword(const ZelRmCString& globalName) {
    for (const auto& [keyword, run] : kLoopKeywords)
        if (globalName == keyword.globalName)
            return run(*this);
}

// The host takes the initial of "Last" as a pick of the last entity at the origin, which hides a keyword with that
// initial. Returns true if the pick was such a letter.
bool Prompt::runKeywordTakenForLast(const ZelUiPrNestedEntity& pick, const ZelKeywordArray& keywords) {
    if (!Zel::ucsToWcs(pick.pickPoint()).isEqualTo(XoGePoint3d::kOrigin) || lastEntity() != pick.objectId())
        return false;
    // The first match wins, so this order decides between keywords that share an initial. If the
    // local words for "Last" and "Leader" both begin with L, that letter runs "Leader".
    for (const wchar_t* const name :
         {L"Leader", L"Symbol", L"Dimstyle", kMultiple, L"Edit", L"Constrained", L"Rotation"})
        if (int index = 0; keywords.findGlobal(name, index) &&
                           haveSameInitial(zelText(LastObjectWord), keywords.at(index)->localName())) {
            runKeyword(name);
            return true;
        }
    // True even without a matching keyword, so that the caller does not go on to tag the last
    // entity.
    zelPrint(LastNotAllowed);
    return true;
}

void Prompt::promptLeaderType() {
    constexpr KeywordRow kTypes[] = {
        {L"None", Keyword::kNone}, {L"STraight", Keyword::kStraight}, {L"SPline", Keyword::kSpline}};
    // The type also serves as a row number in kTypes, so the rows must keep the order of the type
    // values. An unknown stored value becomes kNone to give the question a valid default.
    if (leaderType != ZelLeaderType::kStraight && leaderType != ZelLeaderType::kSpline)
        leaderType = ZelLeaderType::kNone;
    const std::optional<int> choice = askChoice(AskLeaderType, kTypes, leaderType);
    leaderType = choice.value_or(leaderType);
    // Points left from an earlier leader would make makeTagOffsetRelative treat the next tag as
    // having one. A cancelled question gives no choice, which differs from kNone, and so keeps
    // them.
    if (choice == ZelLeaderType::kNone)
        leaderPoints.clear();
}

void Prompt::promptEditData() {
    constexpr KeywordRow kAnswers[] = {{L"Yes", Keyword::kYes}, {L"No", Keyword::kNo}};
    if (const std::optional<int> choice = askChoice(AskEditData, kAnswers, editScheduleData ? 0 : 1))
        editScheduleData = *choice == 0;
}

void Prompt::promptRotation() {
    constexpr KeywordRow kAnswers[] = {{L"None", Keyword::kNone}, {L"Object", Keyword::kObject}};
    // Row 0, "None", means a fixed rotation. "Object" clears the flag, and currentSettings then
    // writes the opposite value as rotatesWithObject.
    if (const std::optional<int> choice = askChoice(AskRotation, kAnswers, fixedRotation ? 0 : 1))
        fixedRotation = *choice == 0;
}

void Prompt::promptConstrained() {
    Zelu::getYesNo(zelText(AskConstrained).c_str(), constrained, true);  // cancelling keeps the value
}

// --- Settings that outlive the command ---

void Prompt::loadSettings() {
    if (const ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current()) {
        propertyDataDrawing = data->tagCreation.propertyDataDrawing;
        leaderType = data->tagCreation.leaderType;
        dimstyleName = data->tagCreation.dimstyleName;
        symbolName = data->tagCreation.symbolName;
        propertySetDefNames = data->tagCreation.propertySetDefNames;
    }
    // Cleared first, so that a remembered symbol found nowhere leaves no definition instead of an
    // outdated one.
    tagDefinitionId = {};
    if (!symbolName.isEmpty() && !findSymbolInDrawing(symbolName))
        importSymbolFromLibrary(symbolName);
    setDimstyleName(dimstyleName, true);
}

void Prompt::saveSettings() const {
    // The whole record is replaced, so a member not named here would go back to its default.
    if (ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current())
        data->tagCreation = {.propertyDataDrawing = propertyDataDrawing,
                             .symbolName = symbolName,
                             .leaderType = leaderType,
                             .dimstyleName = dimstyleName,
                             .propertySetDefNames = propertySetDefNames};
}

bool readDisplayEditScheduleDataDialog() {
    const std::unique_ptr<ZelRegistryInfo> settings(ZelRegistryInfo::create(true, L"ZEL", L"ZelDcArch80"));
    settings->setMode(1);
    return settings->getBool(L"Preferences\\ZelDcArch80", L"DisplayEditScheduleDataDialog", true);
}

// --- Runs from a tool or from a tag ---

bool Prompt::getToolValues() {
    ZelToolScheduleTagGetValueParams record(this);
    return XoApHostDialogZelToolScheduleTagGetValue::instance()->showDialog(&record) == Volo::ErrorStatus::Ok;
}

void Prompt::runFromTool() {
    // newTag passes this on as part of the layer choice for the tags.
    runByTool = true;
    if (getToolValues())
        toolWantsSelection ? tagSelection() : placeTags();
}

void Prompt::runFromToolOnSelection() {
    runByTool = true;
    if (getToolValues())
        tagSelection();
}

void Prompt::runFromTag(XoDbObjectId tag, const ZelTagSettings& settings) {
    runByTool = true;
    if (initFromTag(tag, settings))
        placeTags();
}

bool Prompt::initFromTag(XoDbObjectId tagId, const ZelTagSettings& settings) {
    editScheduleData = readDisplayEditScheduleDataDialog();
    // Emptied before the tag is opened, so that nothing from an earlier tag survives if this one
    // cannot be read.
    propertySetDefNames.clear();
    propertyValues.clear();
    if (const XoDbOpened<ZelDbMvBlockRef> tag(tagId); tag) {
        unitScaleFactor = tag->unitFactor();
        layerId = tag->layerId();
        sourceTagId = tagId;
        setSymbolName(ZelDbMvBlockDefDictionary(tag->database()).nameOf(tag->blockRefDefinitionId()), true);
        collectPropertyValues(tagId);
    }
    importMissingDefinitions();  // objects simply do not get those that stay missing

    constrained = settings.constrained;
    fixedRotation = !settings.rotatesWithObject;
    leaderType = settings.leaderType;
    // Without a leader the dimension style and the limit on points keep their present values, as
    // no leader will use them.
    if (leaderType != ZelLeaderType::kNone) {
        dimstyleName = settings.dimstyleName;
        setDimstyleName(dimstyleName, true);
        limitLeaderPoints = false;
        maxLeaderPoints = 0;
    }
    textStyleMode = settings.textStyleMode;
    textRotationMode = settings.textRotationMode;
    scale = settings.scale;
    dimensionScale = settings.dimensionScale;
    return true;
}

void Prompt::placeTags() {
    constexpr KeywordRow kOnlyMultiple[] = {{kMultiple, Keyword::kMultiple}};
    std::unique_ptr<ZelUiPrNestedEntity> prompt;
    if (!makeObjectPrompt(prompt, zelText(PickObject), {}))
        return;
    for (MultipleOffer multiple;;) {
        const int result = prompt->go();
        // No check of which keyword it was is needed: the prompt starts with none, and offer adds
        // just the one.
        if (result == PromptResult::Keyword)
            tagMultiple();
        else if (result != PromptResult::Value || placeTag(*prompt) != kPlaced)
            return;
        else if (multiple.startsWithThisTag())
            offer(*prompt, Zelu::keywordsOf(kOnlyMultiple));
    }
}
