/*
 * Tells the user that a drawing comes from an older or newer version, and records which
 * applications have worked on a drawing. Each notice is a set of text numbers;
 * zelShowVersionNotice picks one and either prints it or shows it as a dialog.
 */
#include "app/reactors/VersionNotice.h"

#include "base/session/Session.h"
#include "host/ap/HostServices.h"
#include "host/db/DrawingHeader.h"
#include "host/ed/WinMsg.h"
#include "ui/cmd/dialogs/Warning.h"
#include "util/commands/Commands.h"
#include "util/commands/RememberedAnswers.h"
#include "util/text/CoreTexts.h"

namespace {

// The numbers of a notice's other texts; 0 means none.
struct Notice : Zelu::HideableNotice {
    int32_t explanation, text;
    int32_t scriptLine, link;
};
constexpr Notice kOlderPartial = {Zelu::kPartiallyOpeningPrevious, 12069, 12068, 0, 0};
constexpr Notice kOlder = {Zelu::kOpeningPrevious, 12065, 12064, 12066, 0};
constexpr Notice kNewerPartial = {Zelu::kPartiallyOpeningNewer, 12075, 12070, 0, 0};
constexpr Notice kNewer = {Zelu::kOpeningNewer, 12072, 12071, 0, 12074};

ZelRmCString text(int32_t number) {
    return number ? zelText(number) : ZelRmCString();
}

void print(const Notice& notice) {
    ZelRmCString line = text(notice.text) + L"\n\n" + text(notice.explanation) + L"\n";
    // Only kOlder has this line, and the dialog leaves it out.
    if (notice.scriptLine)
        line += text(notice.scriptLine) + L"\n";
    xoutPrint(line);
}

void show(const Notice& notice) {
    ZelUiDlgWarning warning(notice.key, text(notice.title), text(notice.explanation), text(notice.text),
                            text(Zelu::kDoNotShowAgain), {}, ZelUiDlgWarning::kClose);
    warning.setHelpLink(text(notice.link));
    warning.setTitle(text(Zelu::kVersionWindowTitle));
    warning.showNotice(VoloGetCurrentDwgView());
}

}  // namespace

void zelShowVersionNotice(const XoDbDatabase* db, int versionCode) {
    constexpr int kCurrent = ZelDatabaseDataZelBase::kCurrentVersion;
    if (versionCode == kCurrent || xodbHostApplicationServices()->isBackground())
        return;
    const ZelDatabaseDataZelBase* data = zelBaseDatabaseData(zelBaseSession(), db);
    // A drawing without session data counts as fully open.
    const bool isPartial = data && data->partialOpen;
    // A code of kCurrent - 1 in a partially opened drawing gives kOlderPartial.
    const Notice& notice =
        versionCode < kCurrent ? (isPartial ? kOlderPartial : kOlder) : (isPartial ? kNewerPartial : kNewer);
    // A dialog would hold up the script until somebody closes it.
    Zelu::isScriptRunning() ? print(notice) : show(notice);
}

void stampOwnerApplication(XoDbDatabase* db, const XoGuid& application) {
    XoGuid owner;
    xodbGetOwnerAppGuid(db, owner);
    // The first application becomes the owner and is not listed as a contributor too.
    if (owner == XoGuid()) {
        xodbSetOwnerAppGuid(db, application);
        return;
    }
    std::vector<XoGuid> contributors;
    xodbGetContributingApps(db, contributors);
    // Stamping again with the same application changes nothing, because owners and listed
    // contributors are skipped.
    if (owner != application && std::ranges::find(contributors, application) == contributors.end())
        xodbSetContributingApp(db, application);
}
