// Balloons, and dialogs that the user asked not to see again.
#pragma once

#include "system/text/Text.h"

namespace Zelu {

// What the texts and the number mean lies with the module that shows balloons; without it nothing appears.
void showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third);
void showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                     const ZelRmCString& fourth, const ZelRmCString& fifth);
void showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                     const ZelRmCString& fourth, const ZelRmCString& fifth, uint64_t value);

// The answer that one of the dialogs about file versions gives without being shown; 0 shows it. Other keys are ignored.
void setShowMeAgainDialog(const ZelRmCString& key, int answer);
int getShowMeAgainDialogResult(const ZelRmCString& key);
void setShowVersionDialogs(bool show);  // all of them

}  // namespace Zelu
