// Balloon messages, and dialogs that the user has chosen not to see again.
#pragma once

#include "system/text/Text.h"

namespace Zelu {

// Passes the texts and the value to the module that shows balloons. Does nothing without that module.
void showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third);
void showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                     const ZelRmCString& fourth, const ZelRmCString& fifth);
void showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                     const ZelRmCString& fourth, const ZelRmCString& fifth, uint64_t value);

// Sets the answer that a dialog about file versions returns without being shown; 0 shows it again. Keys of other
// dialogs are ignored.
void setShowMeAgainDialog(const ZelRmCString& key, int answer);
int getShowMeAgainDialogResult(const ZelRmCString& key);
void setShowVersionDialogs(bool show);  // for all dialogs about file versions

}  // namespace Zelu
