/*
 * Runs the command-line dialogue that edits one multi-view block definition. Keyword menus lead
 * from edit through editGraphics to editViewBlocks, and the levels pass object ids to each other
 * rather than open objects. The set of view blocks for a display representation is copied out of
 * the definition, changed in memory and written back whole by store, so the copy that
 * editViewBlocks holds has to match what is stored. The choosers print lists, ask, and return a
 * null id or -1 when nothing was chosen, on which their callers leave without a change.
 */
#include "blocks/mvblock/ScrMvBlockDef.h"

#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "blocks/mvblock/MvBlockTexts.h"
#include "host/db/Opened.h"
#include "system/text/NameList.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
namespace Text = ZelMvBlock::Text;
namespace Word = ZelMvBlock::Keyword;

namespace {

// editViewDirections uses the position of the chosen row as an index into
// ZelViewBlock::directions, so the rows must stay in the order of the direction values. BOttom and
// BAck have two capitals because both begin with B.
constexpr Zelu::KeywordRow kDirections[ZelViewBlock::kDirectionCount] = {
    {L"Top", Word::kTop},   {L"BOttom", Word::kBottom}, {L"Front", Word::kFront}, {L"BAck", Word::kBack},
    {L"Left", Word::kLeft}, {L"Right", Word::kRight},   {L"Other", Word::kOther},
};

// --- Reading and storing ---

std::optional<ZelViewBlockSet> setOf(XoDbObjectId id, XoDbObjectId representation) {
    const XoDbOpened<ZelDbMvBlockDef> definition(id);
    // The pointer leads into the open definition, so the set is copied before the definition
    // closes on return. No value comes back both when the definition cannot be opened and when it
    // has no set for the representation.
    const ZelViewBlockSet* const set = definition ? definition->viewBlockSetFor(representation) : nullptr;
    return set ? std::optional(*set) : std::nullopt;
}

// Reports a failure.
bool store(XoDbObjectId id, const ZelViewBlockSet& set) {
    // The set carries the id of its representation, so no other key is needed. Callers use this
    // both to add a set and to write back a changed one.
    const XoDbOpened<ZelDbMvBlockDef> definition(id, OpenMode::ForWrite);
    const ErrorStatus status = definition ? definition->setViewBlockSet(set) : definition.status();
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

// Returns an empty name when the block cannot be opened. chooseViewBlock relies on that to leave
// such blocks out.
ZelRmCString blockName(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    return block ? ZelRmCString(block->name()) : ZelRmCString();
}

// --- Sets ---

void addSet(XoDbObjectId definition) {
    const XoDbObjectId representation = ZelUiScrMvBlockDef::chooseDisplayRep(definition);
    if (representation.isNull())
        return;
    // Checked first because storing here writes a set without view blocks, which must not take the
    // place of one that has some.
    if (setOf(definition, representation))
        zelPrint(Text::kSetExists);
    else if (store(definition, {representation}))
        zelPrint(Text::kSetAdded);
}

void removeSet(XoDbObjectId id) {
    const XoDbObjectId representation = ZelUiScrMvBlockDef::chooseDisplayRep(id);
    if (representation.isNull())
        return;
    // Opened only now, after the prompts of chooseDisplayRep have ended.
    const XoDbOpened<ZelDbMvBlockDef> definition(id, OpenMode::ForWrite);
    if (!definition)
        return zelBaseReportStatus(definition.status());
    zelPrint(definition->removeViewBlockSet(representation) == ErrorStatus::Ok ? Text::kSetRemoved : Text::kSetMissing);
}

void removeViewBlock(XoDbObjectId definition, ZelViewBlockSet& set) {
    const int index = ZelUiScrMvBlockDef::chooseViewBlock(Text::kViewBlockToRemove, set);
    if (index < 0)
        return;
    // The index is a position in this same set, and nothing changes the set between the choice and
    // the erasure.
    set.viewBlocks.erase(set.viewBlocks.begin() + index);
    if (store(definition, set))
        zelPrint(Text::kViewBlockRemoved);
}

// --- Names ---

struct NameQuestion {
    // What differs between asking for a block of the drawing and for a view block of a set: text
    // ids for the prompt, for the word that requests the list and for the complaint about an
    // unknown name, and the function that prints the list.
    int32_t message, listingWord, unknownName;
    void (*list)(const ZelStrObjIdList&);
};

// Asks until a name from the list is given. An empty answer or any result other than a value ends
// the loop with a null id, while asking for the list or typing an unknown name leads to another
// round.
XoDbObjectId askNameFrom(const ZelStrObjIdList& blocks, const NameQuestion& question) {
    const bool allowsExtendedNames = Zelu::extendedNamesAllowed();
    ZelUiPrString prompt(zelText(question.message), allowsExtendedNames);
    while (prompt.go() == PromptResult::Value && !prompt.value().isEmpty()) {
        // Without extended names the answer is upper-cased before it is compared with the listing
        // word and looked up.
        const ZelRmCString name = allowsExtendedNames ? prompt.value() : ZelRmCString(xoUpper(prompt.value()));
        // The listing word is tested before the names, so a block of the same name could not be
        // chosen by typing it.
        if (name == zelText(question.listingWord))
            question.list(blocks);
        else if (const XoDbObjectId id = blocks.find(name.c_str()); !id.isNull())
            return id;
        else
            zelPrint(question.unknownName, name);
    }
    return {};
}

void listNames(const ZelStrObjIdList& blocks, int32_t message, int32_t defaultPattern, int32_t header) {
    ZelUiPrStringDef prompt(zelText(message), zelText(defaultPattern), Zelu::extendedNamesAllowed());
    if (prompt.go() != PromptResult::Value)
        return;
    zelPrint(header);
    // The name list gets the user's pattern and a way to test whether a given name exists among
    // the blocks. The loop below then prints the matches in list order.
    const XoNameList wanted(prompt.value(), [&](const std::wstring& name) { return blocks.has(name); });
    for (int i = 0; i < blocks.length(); ++i)
        if (wanted.matches(blocks.nameAt(i)))
            xoutPrintf(L"\n  %s", blocks.nameAt(i));
}

void printDirections(const ZelViewBlock& viewBlock) {
    using enum ZelViewBlock::Direction;
    // Turns one direction into its on or off text. The seven results are handed over in the order
    // in which the message shows them.
    const auto shown = [&](int direction) {
        return zelText(viewBlock.directions[direction] ? Text::kDirectionOn : Text::kDirectionOff);
    };
    zelPrint(Text::kDirections, shown(kTop), shown(kBottom), shown(kFront), shown(kBack), shown(kLeft), shown(kRight),
             shown(kOther));
}

}  // namespace

ZelUiScrMvBlockDef::ZelUiScrMvBlockDef(XoDbDatabase* db)
    : ZelUiScrStyle(std::make_unique<ZelDbMvBlockDefDictionary>(db), false) {}

std::unique_ptr<ZelDbDefDictionary> ZelUiScrMvBlockDef::createDictionary(XoDbDatabase* db) const {
    return std::make_unique<ZelDbMvBlockDefDictionary>(db);
}

void ZelUiScrMvBlockDef::edit(XoDbObjectId definition) {
    // Opens the definition for writing only to learn whether that is possible, so that the user is
    // not led through menus whose changes could not be stored. The temporary closes it again at
    // the end of this statement, before the first prompt.
    if (const ErrorStatus status = XoDbOpened<ZelDbMvBlockDef>(definition, OpenMode::ForWrite).status();
        status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    const Keyword keywords[] = {{L"Name", Word::kName, [&] { editName(definition); }},
                                {L"Description", Word::kDescription, [&] { editDescription(definition); }},
                                {L"Graphics", Word::kGraphics, [&] { editGraphics(definition); }}};
    runKeywords(zelText(Text::kDefinitionKeywords), keywords);
}

void ZelUiScrMvBlockDef::editGraphics(XoDbObjectId definition) {
    // Modify also works for a representation that has no set yet, since editViewBlocks makes one.
    const Keyword keywords[] = {{L"Add", Word::kAddSet, [&] { addSet(definition); }},
                                {L"Modify", Word::kModifySet, [&] { editViewBlocks(definition); }},
                                {L"Remove", Word::kRemoveSet, [&] { removeSet(definition); }}};
    runKeywords(zelText(Text::kSetKeywords), keywords);
}

// --- Display representations ---

XoDbObjectId ZelUiScrMvBlockDef::chooseDisplayRep(XoDbObjectId definition) {
    // The representations come from the drawing that holds the definition, not from whichever
    // drawing is current.
    const XoDbObjectIdArray representations = Zel::mvBlockRepresentations(definition.database());
    if (representations.isEmpty()) {
        zelPrintFailure(Text::kNoRepresentations);
        return {};
    }
    zelPrint(Text::kRepresentationHeader);
    // A representation that cannot be opened is left out of the listing, but its number is not
    // given to the next one, so the printed numbers still match the array.
    for (int i = 0; i < representations.length(); ++i)
        if (const XoDbOpened<ZelDbDispRep> representation(representations[i]); representation)
            xoutPrintf(L"\n%-2ld.  %-20s %s", i + 1, representation->displayName(), representation->isA()->name());

    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword({L"Classname", Word::kClassName});
    const ZelRmCString message = xoFormat(zelText(Text::kRepresentationNumber), keywords.displayList());
    ZelUiPrInt prompt(message, keywords.initGetString(), PromptMode::InRange);
    // The range keeps the index below valid: with three representations 1 to 3 are accepted, and 3
    // picks representations[2].
    prompt.setRange(1, representations.length());
    const int result = prompt.go();
    // Classname is the only keyword, so there is no need to look at which one was given.
    if (result == PromptResult::Keyword)
        return chooseDisplayRepByClass(representations);
    return result == PromptResult::Value ? representations[prompt.value() - 1] : XoDbObjectId();
}

// Lets the user name the class instead of the number. The class is taken from the object id, so no
// representation has to be opened, and an unknown class name leads to another prompt.
XoDbObjectId ZelUiScrMvBlockDef::chooseDisplayRepByClass(const XoDbObjectIdArray& representations) {
    ZelStrObjIdList classes;
    for (const XoDbObjectId id : representations)
        classes.append(id.runtimeClass()->name(), id);
    ZelUiPrString prompt(zelText(Text::kRepresentationClass), false);
    while (prompt.go() == PromptResult::Value) {
        if (const XoDbObjectId id = classes.find(prompt.value().c_str()); !id.isNull())
            return id;
        zelPrint(Text::kUnknownClass, prompt.value());
    }
    return {};
}

// --- View blocks ---

void ZelUiScrMvBlockDef::editViewBlocks(XoDbObjectId definition) {
    const XoDbObjectId representation = chooseDisplayRep(definition);
    if (representation.isNull())
        return;
    // This copy lives as long as the menu below, and its three actions share it, so that each one
    // sees the changes of those before it.
    std::optional<ZelViewBlockSet> set = setOf(definition, representation);
    if (!set) {
        // A missing set is made and stored empty at once, so the user can go straight on to adding
        // view blocks.
        set = ZelViewBlockSet{representation};
        if (!store(definition, *set))
            return;
        zelPrint(Text::kSetMade);
    }
    const auto modify = [&] {
        if (const int index = chooseViewBlock(Text::kViewBlockToModify, *set); index >= 0)
            editViewDirections(definition, *set, index);
    };
    const Keyword keywords[] = {{L"Add", Word::kAddViewBlock, [&] { addViewBlock(definition, *set); }},
                                {L"Modify", Word::kModifyViewBlock, modify},
                                {L"Remove", Word::kRemoveViewBlock, [&] { removeViewBlock(definition, *set); }}};
    runKeywords(zelText(Text::kViewBlockKeywords), keywords);
}

void ZelUiScrMvBlockDef::addViewBlock(XoDbObjectId definition, ZelViewBlockSet& set) {
    const XoDbObjectId block = askBlockName(Text::kBlockToAdd, definition.database());
    if (block.isNull())
        return;
    // One block may occur only once in a set, because chooseViewBlock identifies a view block by
    // its block id and could not tell two entries apart.
    if (set.indexOf(block) >= 0)
        return zelPrint(Text::kViewBlockExists, blockName(block));
    set.viewBlocks.push_back({block});
    // Takes the new entry out again so that the copy matches the definition. Otherwise the next
    // successful store would write it after all.
    if (!store(definition, set))
        set.viewBlocks.pop_back();
}

void ZelUiScrMvBlockDef::editViewDirections(XoDbObjectId definition, ZelViewBlockSet& set, int index) {
    const ZelKeywordArray keywords = Zelu::keywordsOf(kDirections);
    // This reference stays valid through the loop because nothing in it adds or removes view
    // blocks.
    ZelViewBlock& viewBlock = set.viewBlocks[index];
    printDirections(viewBlock);
    while (const std::optional<int> direction = Zelu::askKeyword(zelText(Text::kDirectionKeywords), keywords)) {
        // Serves both as the default offered and as the place for the answer. If the question is
        // broken off, the function returns before the view block is changed.
        bool isSeen = viewBlock.directions[*direction];
        if (Zelu::getYesNo(zelText(Text::kAskDirection).c_str(), isSeen, isSeen) != PromptResult::Value)
            return;
        viewBlock.setSeenFrom(*direction, isSeen);
        if (!store(definition, set))
            return;
        printDirections(viewBlock);
    }
}

// Asks for a view block by the name of its block and returns its position in the set. Blocks
// without a readable name are left out of the list, so positions there can differ from those in
// the set. If the second of three is unreadable, the third is entry 1 in the list, but indexOf
// returns 2.
int ZelUiScrMvBlockDef::chooseViewBlock(int32_t message, const ZelViewBlockSet& set) {
    ZelStrObjIdList blocks;
    for (const ZelViewBlock& viewBlock : set.viewBlocks)
        if (const ZelRmCString name = blockName(viewBlock.blockId); !name.isEmpty())
            blocks.append(name, viewBlock.blockId);
    const XoDbObjectId chosen =
        askNameFrom(blocks, {message, Text::kListViewBlocks, Text::kUnknownViewBlock, &listViewBlockNames});
    return chosen.isNull() ? -1 : set.indexOf(chosen);
}

XoDbObjectId ZelUiScrMvBlockDef::askBlockName(int32_t message, XoDbDatabase* db) {
    ZelRmCStringArray names;
    Zel::blockNames(db, names, true);
    ZelStrObjIdList blocks;
    // The names are turned into ids here so that askNameFrom can return an id directly. A name
    // whose record is not found is left out.
    for (const ZelRmCString& name : names)
        if (XoDbObjectId id; Zel::findRecord(XoDbBlockTableRecord::desc(), name.c_str(), db, id) == ErrorStatus::Ok)
            blocks.append(name, id);
    // With nothing to choose from, the prompt is skipped and the failure is reported instead.
    if (!blocks.isEmpty())
        return askNameFrom(blocks, {message, Text::kListBlocks, Text::kUnknownBlock, &listBlockNames});
    zelPrintFailure(Text::kNoBlocks);
    return {};
}

// This and the next function have the signature that NameQuestion::list expects. They differ only
// in the texts they pass to listNames.
void ZelUiScrMvBlockDef::listBlockNames(const ZelStrObjIdList& blocks) {
    listNames(blocks, Text::kBlockPattern, Text::kAllBlocks, Text::kBlockHeader);
}

void ZelUiScrMvBlockDef::listViewBlockNames(const ZelStrObjIdList& blocks) {
    listNames(blocks, Text::kViewBlockPattern, Text::kAllViewBlocks, Text::kViewBlockHeader);
}
