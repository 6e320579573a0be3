// The "Update" keyword, which brings references up to date with their definitions.
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/blocks/MvBlockRef.h"
#include "base/session/RegDefs.h"
#include "blocks/mvblock/MvBlockCommands.h"
#include "blocks/mvblock/MvBlockTexts.h"
#include "host/db/Opened.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using namespace ZelMvBlock;
using Volo::ErrorStatus;

namespace {

constexpr const wchar_t *kEffectsKey = L"AttributeTextStyleAndEffects", *kWidthKey = L"AttributeTextWidth";
constexpr const wchar_t *kEffectsKeyword = L"updatetextstyleEffects", *kWidthKeyword = L"updateattributeWidth";

void add(ZelKeywordArray& keywords, const wchar_t* globalName, const ZelKeywordTexts& texts) {
    keywords.addKeyword(texts.localName, globalName, texts.displayText);
}

}  // namespace

void ZelUiCmdMvBlockDef::runUpdate() {
    loadOrSaveUpdateSettings(true);
    printUpdateSettings();
    promptUpdate();
    loadOrSaveUpdateSettings(false);
}

void ZelUiCmdMvBlockDef::loadOrSaveUpdateSettings(bool load) {
    ZelRegDefs settings(zelCoreApp(), updateSettingsSection());
    if (load) {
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
    add(keywords, L"Settings", Keyword::kSettings);
    const ZelRmCString message = xoFormat(zelText(Text::kSelectToUpdate), keywords.displayList());
    for (;;) {
        ZelUiPrEntitySet prompt(message, keywords.initGetString());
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
    ZelKeywordArray keywords(kZelCoreName);
    add(keywords, kEffectsKeyword, Keyword::kUpdateEffects);
    add(keywords, kWidthKeyword, Keyword::kUpdateWidth);
    add(keywords, L"eXitoptions", Keyword::kExitOptions);
    const ZelRmCString message = xoFormat(zelText(Text::kSettingsKeywords), keywords.displayList());
    ZelUiPrKeyWord prompt(message, keywords.initGetString());
    prompt.setNullAllowed(true);
    while (prompt.go() == PromptResult::Value) {
        if (prompt.isKeyWordPicked(kEffectsKeyword))
            askUpdateTextStyleEffects();
        else if (prompt.isKeyWordPicked(kWidthKeyword))
            askUpdateAttributeWidth();
        else
            return printUpdateSettings();
    }
}

void ZelUiCmdMvBlockDef::askUpdateTextStyleEffects() {
    Zelu::getYesNo(zelText(Text::kAskUpdateEffects).c_str(), updateTextStyleEffects, updateTextStyleEffects);
}

void ZelUiCmdMvBlockDef::askUpdateAttributeWidth() {
    Zelu::getYesNo(zelText(Text::kAskUpdateWidth).c_str(), updateAttributeWidth, updateAttributeWidth);
}

void ZelUiCmdMvBlockDef::updateReferences(const XoDbObjectIdArray& ids) {
    const ZelAttributeUpdate update{.resetsStyleAndEffects = updateTextStyleEffects,
                                    .resetsWidth = updateAttributeWidth};
    int updated = 0, skipped = 0;
    for (const XoDbObjectId id : ids) {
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
