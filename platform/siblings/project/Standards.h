// The standards of the current project: drawings whose styles the project's drawings are meant to use. The module that
// manages projects sets them; at the start there is no project.
#pragma once

#include <optional>

#include "host/rx/ReactorList.h"
#include "system/text/Text.h"

struct ZelProjectStandardDrawing {
    ZelRmCString path;
    ZelRmCStringArray styleClasses;  // the names of the classes for which it is a standard
};

struct ZelProjectStandards {
    bool isConfigured = false;  // the project has been set up for standards
    bool areApplied = true;     // false while they are switched off
    XoArray<ZelProjectStandardDrawing> drawings{};
};

class ZelProjectUtilsReactor : public XoListedReactor {
public:
    ~ZelProjectUtilsReactor() override;  // unregisters itself
    virtual void currentProjectChanged() {}
    virtual void standardsChanged() {}
};

namespace ZelProject {

const ZelProjectStandards* currentStandards();  // null without a current project
void setCurrentProject(std::optional<ZelProjectStandards> standards);
bool setStandards(const ZelProjectStandards& standards);  // false without a current project
void addReactor(ZelProjectUtilsReactor* reactor);

}  // namespace ZelProject
