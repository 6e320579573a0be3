#include "ui/cmd/keywords/KeywordCommands.h"

#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

void zelRunKeywordCommands(int32_t message, std::span<const ZelKeywordCommand> commands) {
    ZelKeywordArray keywords(kZelCoreName);
    for (const ZelKeywordCommand& command : commands) {
        ZelKeywordArray::HostDialogList dialogs;
        if (command.dialog)
            dialogs.add(command.dialog());
        keywords.addKeyword(command.texts.localName, command.globalName, command.texts.displayText, command.isListed,
                            true, dialogs);
    }
    const std::wstring text = xoFormat(zelText(message), keywords.displayList());
    ZelUiPrKeyWord prompt(text, keywords.initGetString());
    prompt.setNullAllowed(true);
    for (int picked = 0; prompt.go() == PromptResult::Value && keywords.findGlobal(prompt.keyWordPicked(), picked);) {
        const ZelKeywordCommand& command = commands[static_cast<size_t>(picked)];
        command.run();
        if (command.endsCommand)
            return;
    }
}
