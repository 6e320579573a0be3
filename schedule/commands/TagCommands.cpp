// The commands that define tags and place them.
#include "schedule/commands/TagCommands.h"

#include "app/subsystems/Schedule.h"
#include "base/anchors/TagAnchor.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Append.h"
#include "base/properties/Tags.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/TransactionScope.h"
#include "host/db/tables/SymbolNames.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/commands/DataPrompts.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"
#include "util/transfer/XrefWriteLock.h"

using namespace ZelSchedule;
using Volo::ErrorStatus;

namespace {

// Runs the prompt, and then saves the external references that it has changed.
void withTagPrompt(const std::function<void(ZelUiPromptScheduleTagCreate&)>& run) {
    ZelXrefWriteLockSet locks;
    // The prompt holds a pointer to the locks, so they have to be declared first and outlive it.
    // They are saved after run has returned, when the prompt has made its changes.
    ZelUiPromptScheduleTagCreate prompt(&locks);
    run(prompt);
    locks.saveAndReleaseAll();
}

// Returns the stored settings of the tag. If it has none, they get its scale, and the drawing's for leaders.
std::optional<ZelTagSettings> settingsOf(XoDbObjectId tagId) {
    const XoDbOpened<ZelDbMvBlockRef> tag(tagId);
    if (!tag)
        return std::nullopt;
    ZelTagSettings settings;
    // KeyNotFound marks a tag without stored settings, and the fallback values are filled in for
    // that status alone.
    if (settings.read(*tag) == ErrorStatus::KeyNotFound) {
        settings.scale = tag->blockRefScale();
        settings.dimensionScale = Zel::dimensionScale(xodbWorkingDatabase());
    }
    return settings;
}

// A definition that already exists is returned as it is; emptying it is left to makeTagDefinition.
ErrorStatus findOrAddDefinition(const ZelRmCString& name, XoDbObjectId& id) {
    ZelDbMvBlockDefDictionary definitions(xodbWorkingDatabase());
    if (definitions.idOf(name.c_str(), id) == ErrorStatus::Ok)
        return ErrorStatus::Ok;
    auto definition = std::make_unique<ZelDbMvBlockDef>();
    const ErrorStatus status = definitions.add(name.c_str(), definition.get(), &id);
    // Once the dictionary has accepted the definition, the database owns it, so the pointer is
    // released and the object closed. If the dictionary refuses it, the unique_ptr deletes it.
    return status == ErrorStatus::Ok ? definition.release()->close() : status;
}

ErrorStatus placeFirstTag(XoDbObjectId definition, const ZelUiWshtTagWizardParams& answer) {
    auto tag = std::make_unique<ZelDbMvBlockRef>();
    tag->initFromDatabase(xodbWorkingDatabase());
    tag->setLocation(answer.point);
    // The status carries the first failure onward: the value is applied if the definition was
    // accepted, and the tag is appended if the value was too. Otherwise the tag is deleted without
    // having entered the drawing.
    ErrorStatus status = tag->setDefinition(definition);
    Zel::setUpNewEntity(*tag);
    if (status == ErrorStatus::Ok)
        status = ZelTagSettings{.valueC = answer.tagValue}.apply(*tag);
    return status == ErrorStatus::Ok ? Zel::appendToCurrentSpace(std::move(tag)) : status;
}

// Gives the placed tags of a definition the attributes of its new view blocks, with the values that they show.
ErrorStatus updateTags(XoDbObjectId definition) {
    XoDbObjectIdArray tags;
    // Without a relation graph the list stays empty and the function returns Ok.
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(definition.database()))
        graph->referringTo(definition, tags);
    for (const XoDbObjectId id : tags) {
        // Other kinds of objects can refer to the definition too, and erased ones may still be
        // listed; neither counts as a failure.
        if (id.isErased() || !id.isKindOf(ZelDbMvBlockRef::desc()))
            continue;
        // Tags on locked layers are opened as well, so that they do not keep the old attributes.
        XoDbOpened<ZelDbMvBlockRef> tag(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        ErrorStatus status = tag ? tag->updateFromDefinition() : tag.status();
        // refreshTag is given the id and not the open tag, so the write access has to end first.
        tag.close();
        if (status == ErrorStatus::Ok)
            status = Zel::refreshTag(id);
        // The first failure ends the loop and makes makeTagDefinition return null, with the tags
        // before it already updated.
        if (status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ZelRmCString freeTagName() {
    const ZelDbMvBlockDefDictionary definitions(xodbWorkingDatabase());
    // The test accepts a name that the dictionary does not have yet, so the wizard opens with a
    // name that would not replace a definition.
    return xodbNumberedName(zelText(NewTagName),
                            [&](const std::wstring& name) { return !definitions.has(name.c_str()); });
}

// Gives later tags the same size on paper as the one that is drawn now.
void keepSizeOnPaper(XoDbObjectId definitionId) {
    // Opens the definition for writing itself, so the caller must not hold it open. If it cannot
    // be opened, the unit length stays as it was.
    if (const XoDbOpened<ZelDbMvBlockDef> definition(definitionId, XoDb::OpenMode::ForWrite); definition)
        definition->setUnitLength(Zel::tagScale(definition->database(), Zel::kNoUnit));
}

}  // namespace

XoDbObjectId makeTagDefinition(XoDbObjectId block, const ZelRmCString& name) {
    // One set holds one view block, which shows the same block from the top and from the bottom.
    const ZelViewBlockSet set{Zel::mvBlockRepresentation(xodbWorkingDatabase(), ZelDbDispRepMvBlockRef::desc()),
                              {ZelViewBlock::seenFrom(block, {ZelViewBlock::kTop, ZelViewBlock::kBottom})}};
    XoDbObjectId id;
    if (findOrAddDefinition(name, id) != ErrorStatus::Ok)
        return {};
    // The new set is tried first, so that a block which is refused leaves the definition as it was.
    XoDbOpened<ZelDbMvBlockDef> definition(id, XoDb::OpenMode::ForWrite);
    // The chain stops at the first refusal. If the trial succeeds, the removal takes the trial set
    // away together with the old ones, and the last call puts it back as the only set.
    const bool isMade = definition && definition->setViewBlockSet(set) == ErrorStatus::Ok &&
                        definition->removeAllViewBlockSets() == ErrorStatus::Ok &&
                        definition->setViewBlockSet(set) == ErrorStatus::Ok;
    // The definition has to be closed before updateTags makes the placed tags read it again.
    definition.close();
    // Null also covers the case that a placed tag could not be updated, when the definition has
    // already changed. A caller that wants this undone needs a transaction around the call, as in
    // defineTag.
    return isMade && updateTags(id) == ErrorStatus::Ok ? id : XoDbObjectId();
}

void ZelUiCmdScheduleData::scheduleTag() {
    // std::function accepts the member function and calls it on the prompt that withTagPrompt
    // passes in.
    withTagPrompt(&ZelUiPromptScheduleTagCreate::runFromTool);
}

void ZelUiCmdScheduleData::applyTool() {
    withTagPrompt(&ZelUiPromptScheduleTagCreate::runFromToolOnSelection);
}

void ZelUiCmdScheduleData::addSelectedTag() {
    ZelUiPrEntitySetSingle selection(zelText(SelectTag));
    selection.addAllowedClass(ZelDbMvBlockRef::desc());
    if (selection.go() != PromptResult::Value)
        return;
    // An empty selection becomes a null id, for which settingsOf finds no tag, so it ends in the
    // same message as an unreadable one.
    const XoDbObjectId tag = selection.selectedIds().isEmpty() ? XoDbObjectId() : selection.selectedIds().front();
    const std::optional<ZelTagSettings> settings = settingsOf(tag);
    if (!settings)
        return zelPrintFailure(TagSettingsUnreadable);
    // Capturing by reference is fine here because withTagPrompt runs the function before it
    // returns.
    withTagPrompt([&](ZelUiPromptScheduleTagCreate& prompt) { prompt.runFromTag(tag, *settings); });
}

void ZelUiCmdScheduleData::defineTag() {
    ZelUiPrEntitySet selection(zelText(SelectTagLinework));
    if (selection.go() != PromptResult::Value)
        return;
    Zelu::setPickfirstIds(selection.selectedIds());  // the wizard works on the pickfirst set
    // Takes back what the wizard has made if the tag is refused.
    XoDbTransactionScope transaction(*xodbWorkingDatabase());
    ZelUiWshtTagWizardParams record(freeTagName());
    // The dialog writes its answers into the record. Success without a block is treated like a
    // cancel, since there is nothing to define a tag from.
    if (XoApHostDialogZelUiWshtTagWizard::instance()->showDialog(&record) != ErrorStatus::Ok || record.block.isNull())
        return;
    const XoDbObjectId definition = makeTagDefinition(record.block, record.name);
    if (definition.isNull()) {
        // The name may belong to an existing definition, so the abort also restores its view
        // blocks and the placed tags that were updated.
        transaction.abort();
        return zelPrintFailure(TagContainsItself, record.name);
    }
    // Needs the definition closed, which makeTagDefinition has seen to.
    keepSizeOnPaper(definition);
    const ErrorStatus status = placeFirstTag(definition, record);
    if (status == ErrorStatus::Ok)
        return transaction.end();
    // A failure to place the first tag takes back the definition as well, so no definition remains
    // without its tag.
    transaction.abort();
    zelBaseReportStatus(status);
}

void updateTagsOfAnchors(XoDbDatabase* db) {
    XoDbObjectIdArray anchors;
    // Without a controller for the drawing the list stays empty and nothing is updated.
    if (ZelUpdateController* const updates = zelBaseDeferredUpdates(zelBaseSession(), db))
        updates->objectsOfClass(ZelDbTagAnchor::desc(), anchors);
    for (const XoDbObjectId id : anchors) {
        XoDbOpened<ZelDbTagAnchor> anchor(id);
        // The owner of an anchor is its tag. An anchor that does not open gives a null id, and the
        // loop then passes over it.
        const XoDbObjectId tagId = anchor ? anchor->ownerId() : XoDbObjectId();
        // Closed before the tag is opened, so that the anchor is free while the tag updates itself
        // from it.
        anchor.close();
        if (const XoDbOpened<ZelDbMvBlockRef> tag(tagId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); tag)
            tag->updateFromAnchor(true);
    }
}
