/*
 * Keeps two yes-or-no preferences in file-wide records that pair a settings key with a cached
 * value. Reads take the user's setting with the default settings as fallback, while a change can
 * update the cache, the stored setting or both. The public read and set functions only pick the
 * record. The cache holds false until a reload or a change with updateCopy sets it.
 */
#include "app/DialogPositions.h"

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "system/text/Format.h"

namespace {

struct Preference {
    const wchar_t* key;
    bool copy;
};
Preference commonPosition = {L"UseCommonPositionForSimilarDialogs", false};
Preference commonViewerPosition = {L"UseCommonViewerPositionForSimilarDialogs", false};

// True is both the answer without an application and the last fallback, when neither settings
// object has the key.
bool read(const Preference& preference) {
    const ZelAppVrk* base = zelBaseFindApp(L"ZelBase80");
    if (!zelCoreApp() || !base)
        return true;
    const bool common = base->defaultSettings()->getBool(zelPreferencesSection(), preference.key, true);
    base->userSettings()->setMode(1);
    return base->userSettings()->getBool(zelAppPreferencesSection().c_str(), preference.key, common);
}

// The cache and the stored setting change independently: with write false, a new value lasts only
// until the next reload.
void change(Preference& preference, bool value, bool updateCopy, bool write) {
    if (updateCopy)
        preference.copy = value;
    const ZelAppVrk* base = zelBaseFindApp(L"ZelBase80");
    if (write && zelCoreApp() && base) {
        base->userSettings()->setMode(1);
        base->userSettings()->setBool(zelAppPreferencesSection().c_str(), preference.key, value);
    }
}

}  // namespace

const wchar_t* zelPreferencesSection() {
    return L"Preferences";
}
ZelRmCString zelAppPreferencesSection() {
    return zelCoreApp() ? ZelRmCString(xoFormat(L"%s\\%s", zelPreferencesSection(), zelCoreAppName())) : ZelRmCString();
}
const wchar_t* zelCommonPositionKey() {
    return commonPosition.key;
}
const wchar_t* zelCommonViewerPositionKey() {
    return commonViewerPosition.key;
}

bool zelUseCommonPosition(bool reread) {
    return reread ? read(commonPosition) : commonPosition.copy;
}
bool zelUseCommonViewerPosition(bool reread) {
    return reread ? read(commonViewerPosition) : commonViewerPosition.copy;
}
void zelSetUseCommonPosition(bool value, bool updateCopy, bool write) {
    change(commonPosition, value, updateCopy, write);
}
void zelSetUseCommonViewerPosition(bool value, bool updateCopy, bool write) {
    change(commonViewerPosition, value, updateCopy, write);
}

void readDialogPositions() {
    commonPosition.copy = read(commonPosition);
    commonViewerPosition.copy = read(commonViewerPosition);
}
