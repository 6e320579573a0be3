#include "ui/cmd/keywords/KeywordCommands.h"

#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "ui/prompts/KeywordChoice.h"

void zelRunKeywordCommands(int32_t message, std::span<const ZelKeywordCommand> commands) {
    ZelKeywordArray keywords(kZelCoreName);
    for (const ZelKeywordCommand& command : commands) {
        ZelKeywordArray::HostDialogList dialogs;
        if (command.dialog)
            dialogs.add(command.dialog());
        keywords.addKeyword(command.keyword, command.isListed, true, dialogs);
    }
    while (const std::optional<int> picked = Zelu::askKeyword(zelText(message), keywords)) {
        const ZelKeywordCommand& command = commands[static_cast<size_t>(*picked)];
        command.run();
        if (XoDbDatabase* const drawing = xodbWorkingDatabase())
            drawing->journal()->noteProgress();
        if (command.endsCommand)
            return;
    }
}
