// The command that rebuilds the connections between the walls of the working drawing.
#include "app/subsystems/Tools.h"
#include "base/relations/ConnectionGraph.h"
#include "host/db/Database.h"
#include "tools/references/ReferenceTexts.h"
#include "ui/cmd/CommandGroup.h"

namespace {

void rebuildConnectionGraph() {
    // A database can be without a connection graph, and the command then ends without a message.
    if (ZelConnectionGraph* const graph = ZelConnectionGraph::of(xodbWorkingDatabase()))
        graph->rebuild(false);
}

class ZelUiCmdConnectionGraph : public ZelUiCmd {
public:
    // Both parameters stay unused, because the group finds the host's command stack and its
    // application's name by itself.
    void registerCommands(XoEdCommandStack*, const wchar_t*) override {
        // The number selects the local name among the application's texts, so that name can differ
        // between languages while the global name stays fixed.
        addCommandByResourceId(L"ZelRebuildConnectionGraph", ZelEntRefText::Command::kRebuildConnections,
                               &rebuildConnectionGraph, XoEdCommandFlag::Modal);
    }
};

}  // namespace

std::unique_ptr<ZelUiCmd> newConnectionGraphCommands() {
    return std::make_unique<ZelUiCmdConnectionGraph>();
}
