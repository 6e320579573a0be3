#include "ui/cmd/MenuRows.h"

#include "ui/cmd/CommandGroup.h"

bool zelSendMenuCommand(ZelUiCmd& group, std::span<const ZelMenuRow> rows, int32_t item) {
    for (const ZelMenuRow& row : rows)
        if (row.item == item)
            return group.sendCommand(row.commandText, row.wrapsUpInactive);
    return false;
}
