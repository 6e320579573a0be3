/*
 * Loads and stores the user's last export choices, one named value for each member. load starts
 * from the defaults of the struct and passes each of them as the fallback, so a value that was
 * never stored keeps its default. Both directions share the constants below, so a renamed one
 * loses the value stored under its former name.
 */
#include "export/ExportSettings.h"

#include "base/app/Application.h"
#include "base/app/Settings.h"

namespace {

constexpr const wchar_t* kSection = L"Export";
constexpr const wchar_t *kBindsXrefs = L"BindXrefs", *kBindsAsInsert = L"BindAsInsert", *kMaintain = L"Maintain",
                        *kVersion = L"Version", *kPrefix = L"Prefix", *kSuffix = L"Suffix";

}  // namespace

ZelExportSettings ZelExportSettings::load() {
    ZelExportSettings settings;
    if (const ZelRegistryInfo* const store = zelBaseAppSettings()) {
        settings.bindXrefs = store->getBool(kSection, kBindsXrefs, settings.bindXrefs);
        settings.bindsAsInsert = store->getBool(kSection, kBindsAsInsert, settings.bindsAsInsert);
        settings.maintain = store->getBool(kSection, kMaintain, settings.maintain);
        settings.version = store->getInt(kSection, kVersion, settings.version);
        // Only a text that is not found is replaced by the default. A prefix that is found empty
        // stays empty and does not turn back into "VOLO-".
        settings.prefix = store->findText(kSection, kPrefix).value_or(settings.prefix);
        settings.suffix = store->findText(kSection, kSuffix).value_or(settings.suffix);
    }
    return settings;
}

void ZelExportSettings::save() const {
    ZelRegistryInfo* const store = zelBaseAppSettings();
    // Without a store the choices are dropped silently, just as load then returns the defaults.
    if (!store)
        return;
    store->setBool(kSection, kBindsXrefs, bindXrefs);
    store->setBool(kSection, kBindsAsInsert, bindsAsInsert);
    store->setText(kSection, kPrefix, prefix.c_str());
    store->setText(kSection, kSuffix, suffix.c_str());
    store->setBool(kSection, kMaintain, maintain);
    store->setInt(kSection, kVersion, version);
}
