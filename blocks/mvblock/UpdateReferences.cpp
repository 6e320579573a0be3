// The "Update" keyword, which brings references up to date with their definitions.
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/blocks/MvBlockRef.h"
#include "base/session/RegDefs.h"
#include "blocks/mvblock/MvBlockCommands.h"
#include "blocks/mvblock/MvBlockTexts.h"
#include "host/db/Opened.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using namespace ZelMvBlock;
using Volo::ErrorStatus;

namespace {

// Loading and saving both use these names. Changing one would leave a choice the user has already
// stored unread.
constexpr const wchar_t *kEffectsKey = L"AttributeTextStyleAndEffects", *kWidthKey = L"AttributeTextWidth";

}  // namespace

// The settings are loaded before anything is shown and saved after the prompt, however it ends. A
// setting changed before the selection is cancelled is therefore still kept.
void ZelUiCmdMvBlockDef::runUpdate() {
    loadOrSaveUpdateSettings(true);
    printUpdateSettings();
    promptUpdate();
    loadOrSaveUpdateSettings(false);
}

void ZelUiCmdMvBlockDef::loadOrSaveUpdateSettings(bool load) {
    ZelRegDefs settings(zelCoreApp(), updateSettingsSection());
    if (load) {
        // The current value is passed as the default, so a setting that was never stored keeps the
        // value it has.
        updateTextStyleEffects = settings.getFlag(kEffectsKey, updateTextStyleEffects);
        updateAttributeWidth = settings.getFlag(kWidthKey, updateAttributeWidth);
    } else {
        settings.setFlag(kEffectsKey, updateTextStyleEffects);
        settings.setFlag(kWidthKey, updateAttributeWidth);
    }
}

void ZelUiCmdMvBlockDef::printUpdateSettings() {
    const auto textOf = [](bool isOn) { return zelText(isOn ? Text::kSettingOn : Text::kSettingOff); };
    zelPrint(Text::kUpdateSettings, textOf(updateTextStyleEffects), textOf(updateAttributeWidth));
}

void ZelUiCmdMvBlockDef::promptUpdate() {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword({L"Settings", Keyword::kSettings});
    const ZelRmCString message = xoFormat(zelText(Text::kSelectToUpdate), keywords.displayList());
    // A keyword opens the settings and then asks for the selection again, and so does a selection
    // without any ids. Only an empty answer, a cancel or a finished update leaves the loop.
    for (;;) {
        ZelUiPrEntitySet prompt(message, keywords.initGetString());
        // Limits the selection to multi-view block references that are not locked, so
        // updateReferences gets no entities of other classes.
        prompt.addAllowedClass(ZelDbMvBlockRef::desc());
        prompt.setRejectLocked(true);
        const int result = prompt.go();
        if (result == PromptResult::Empty || result == PromptResult::Cancelled)
            return;
        if (result == PromptResult::Keyword)
            promptUpdateSettings();
        else if (!prompt.selectedIds().isEmpty())
            return updateReferences(prompt.selectedIds());
    }
}

void ZelUiCmdMvBlockDef::promptUpdateSettings() {
    // The values match the positions of the first two rows of kChoices, so both lists must be kept
    // in the same order. The third row needs no value because the last branch handles it.
    enum Choice : int { kEffects, kWidth };
    constexpr Zelu::KeywordRow kChoices[] = {{L"updatetextstyleEffects", Keyword::kUpdateEffects},
                                             {L"updateattributeWidth", Keyword::kUpdateWidth},
                                             {L"eXitoptions", Keyword::kExitOptions}};
    const ZelKeywordArray keywords = Zelu::keywordsOf(kChoices);
    while (const std::optional<int> picked = Zelu::askKeyword(zelText(Text::kSettingsKeywords), keywords)) {
        if (picked == kEffects)
            askUpdateTextStyleEffects();
        else if (picked == kWidth)
            askUpdateAttributeWidth();
        else
            return printUpdateSettings();
    }
}

void ZelUiCmdMvBlockDef::askUpdateTextStyleEffects() {
    // The setting is both the default offered and the place for the answer. It is not written to
    // storage here, since runUpdate does that at the end.
    Zelu::getYesNo(zelText(Text::kAskUpdateEffects).c_str(), updateTextStyleEffects, updateTextStyleEffects);
}

void ZelUiCmdMvBlockDef::askUpdateAttributeWidth() {
    Zelu::getYesNo(zelText(Text::kAskUpdateWidth).c_str(), updateAttributeWidth, updateAttributeWidth);
}

void ZelUiCmdMvBlockDef::updateReferences(const XoDbObjectIdArray& ids) {
    // Both settings are read once, so all references in this run are treated alike.
    const ZelAttributeUpdate update{.resetsStyleAndEffects = updateTextStyleEffects,
                                    .resetsWidth = updateAttributeWidth};
    int updated = 0, skipped = 0;
    for (const XoDbObjectId id : ids) {
        // Each reference is opened on its own and closed before the next one. One that cannot be
        // opened supplies its open status instead and does not stop the others.
        const XoDbOpened<ZelDbMvBlockRef> reference(id, XoDb::OpenMode::ForWrite);
        const ErrorStatus status = reference ? reference->updateFromDefinition(update) : reference.status();
        if (status == ErrorStatus::Ok)
            ++updated;
        else if (status == ErrorStatus::NotApplicable)
            ++skipped;
        else
            zelBaseReportStatus(status);
    }
    if (skipped > 0)
        zelPrint(Text::kUpdatedAndSkipped, updated, skipped);
    else
        zelPrint(Text::kUpdated, updated);
}
