#pragma once

#include "base/app/Application.h"

// Calls the function with each application that is loaded now, even if the function loads or unloads others.
template <class Call>
void notifyApplications(Call call) {
    XoArray<ZelAppVrk*> applications;
    zelBaseLoadedApplications(applications);
    for (ZelAppVrk* application : applications)
        call(*application);
}
