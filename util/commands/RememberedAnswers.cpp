#include "util/commands/RememberedAnswers.h"

#include "system/ui/TaskDialog.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kGroupCaption = 12058;
constexpr Zelu::HideableNotice kFileNotices[] = {Zelu::kSavingToPrevious, Zelu::kPartiallyOpeningPrevious,
                                                 Zelu::kOpeningPrevious, Zelu::kPartiallyOpeningNewer,
                                                 Zelu::kOpeningNewer};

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

void Zelu::rememberAnswer(const HideableNotice& notice, int answer) {
    WqHideableDialogSettingsDictionary* const settings = WqTaskDialog::GetHideableDialogSettingsDictionary();
    if (!settings)
        return;
    settings->Describe({notice.key, zelText(kGroupCaption), zelText(notice.title)});
    settings->SetResult(notice.key, answer);
}

void Zelu::setShowMeAgainDialog(const ZelRmCString& key, int answer) {
    for (const HideableNotice& notice : kFileNotices)
        if (key == notice.key)
            rememberAnswer(notice, answer);
}

int Zelu::getShowMeAgainDialogResult(const ZelRmCString& key) {
    const WqHideableDialogSettingsDictionary* const settings = WqTaskDialog::GetHideableDialogSettingsDictionary();
    return settings ? settings->GetResult(key) : 0;
}

void Zelu::setShowVersionDialogs(bool show) {
    for (const HideableNotice& notice : kFileNotices)
        rememberAnswer(notice, show ? 0 : 1);
}
