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

// A notice that the user can choose not to see again: the key of the remembered answer, and the number of its title.
struct HideableNotice {
    const wchar_t* key;
    int32_t title;
};
constexpr HideableNotice kOpeningPrevious{L"ZelUiBase.PreviousVersionOpen", 11944};
constexpr HideableNotice kOpeningNewer{L"ZelUiBase.NewerVersionOpen", 11945};
constexpr HideableNotice kSavingToPrevious{L"ZelUiBase.SavingToPreviousVersion", 11946};
constexpr HideableNotice kPartiallyOpeningPrevious{L"ZelUiBase.PreviousVersionPartialOpen", 12067};
constexpr HideableNotice kPartiallyOpeningNewer{L"ZelUiBase.NewerVersionPartialOpen", 12073};
constexpr HideableNotice kMixedVersion{L"ZelUiBase.MixedVersion", 12107};  // shown when objects are copied
enum : int32_t { kVersionWindowTitle = 12088, kDoNotShowAgain = 12091 };   // texts that these notices share
void rememberAnswer(const HideableNotice& notice, int answer);             // 0 shows it again

// Sets the answer that a dialog about file versions returns without being shown; 0 shows it again. Keys of other
// dialogs are ignored.
void setShowMeAgainDialog(const ZelRmCString& key, int answer);
int getShowMeAgainDialogResult(const ZelRmCString& key);
void setShowVersionDialogs(bool show);  // for all dialogs about file versions

}  // namespace Zelu
