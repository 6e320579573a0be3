#include "util/commands/RememberedAnswers.h"

#include "system/ui/TaskDialog.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/text/CoreTexts.h"

namespace {

enum Caption : int32_t {
    kOpeningPrevious = 11944,
    kOpeningNewer = 11945,
    kSavingToPrevious = 11946,
    kGroupCaption = 12058,
    kPartiallyOpeningPrevious = 12067,
    kPartiallyOpeningNewer = 12073
};
struct VersionDialog {
    const wchar_t* key;
    int32_t caption;
};
constexpr VersionDialog kVersionDialogs[] = {
    {L"ZelUiBase.SavingToPreviousVersion", kSavingToPrevious},
    {L"ZelUiBase.PreviousVersionPartialOpen", kPartiallyOpeningPrevious},
    {L"ZelUiBase.PreviousVersionOpen", kOpeningPrevious},
    {L"ZelUiBase.NewerVersionPartialOpen", kPartiallyOpeningNewer},
    {L"ZelUiBase.NewerVersionOpen", kOpeningNewer},
};

template <class Record>
void showBalloon(Record& record, std::initializer_list<ZelRmCString> texts) {
    std::copy(texts.begin(), texts.end(), std::begin(record.texts));
    XoApHostDialogZelUiShowInforBalloon::instance()->showDialog(&record);
}

}  // namespace

void Zelu::showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third) {
    ZelUiShowInforBalloonParams record;
    showBalloon(record, {first, second, third});
}
void Zelu::showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                           const ZelRmCString& fourth, const ZelRmCString& fifth) {
    ZelUiShowInforBalloonParams2 record;
    showBalloon(record, {first, second, third, fourth, fifth});
}
void Zelu::showInfoBalloon(const ZelRmCString& first, const ZelRmCString& second, const ZelRmCString& third,
                           const ZelRmCString& fourth, const ZelRmCString& fifth, uint64_t value) {
    ZelUiShowInforBalloonParams2Ex record;
    record.value = value;
    showBalloon(record, {first, second, third, fourth, fifth});
}

void Zelu::setShowMeAgainDialog(const ZelRmCString& key, int answer) {
    const auto dialog = std::find_if(std::begin(kVersionDialogs), std::end(kVersionDialogs),
                                     [&key](const VersionDialog& d) { return key == d.key; });
    WqHideableDialogSettingsDictionary* const settings = WqTaskDialog::GetHideableDialogSettingsDictionary();
    if (dialog == std::end(kVersionDialogs) || !settings)
        return;
    settings->Describe({key, zelText(kGroupCaption), zelText(dialog->caption)});
    settings->SetResult(key, answer);
}

int Zelu::getShowMeAgainDialogResult(const ZelRmCString& key) {
    const WqHideableDialogSettingsDictionary* const settings = WqTaskDialog::GetHideableDialogSettingsDictionary();
    return settings ? settings->GetResult(key) : 0;
}

void Zelu::setShowVersionDialogs(bool show) {
    for (const VersionDialog& dialog : kVersionDialogs)
        setShowMeAgainDialog(dialog.key, show ? 0 : 1);
}
