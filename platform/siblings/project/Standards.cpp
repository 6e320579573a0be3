#include "siblings/project/Standards.h"

namespace {

std::optional<ZelProjectStandards> current;
XoReactorList<ZelProjectUtilsReactor> reactors;

}  // namespace

ZelProjectUtilsReactor::~ZelProjectUtilsReactor() = default;

const ZelProjectStandards* ZelProject::currentStandards() {
    return current ? &*current : nullptr;
}

void ZelProject::setCurrentProject(std::optional<ZelProjectStandards> standards) {
    current = std::move(standards);
    reactors.notify([](ZelProjectUtilsReactor& reactor) { reactor.currentProjectChanged(); });
}

bool ZelProject::setStandards(const ZelProjectStandards& standards) {
    if (!current)
        return false;
    current = standards;
    reactors.notify([](ZelProjectUtilsReactor& reactor) { reactor.standardsChanged(); });
    return true;
}

void ZelProject::addReactor(ZelProjectUtilsReactor* reactor) {
    reactors.add(reactor);
}
