/*
 * Keeps the export settings in the application's settings store. load() and save() share the
 * section and key names, so renaming one cuts users off from the value stored under it.
 */
#include "base/small/ExportSettings.h"

#include "base/app/Application.h"
#include "base/app/Settings.h"

namespace {

constexpr const wchar_t* kSection = L"Export";
constexpr const wchar_t *kBind = L"BindXrefs", *kInsert = L"BindAsInsert", *kMaintain = L"Maintain",
                        *kVersion = L"Version", *kPrefix = L"Prefix", *kSuffix = L"Suffix";

}  // namespace

ZelExportSettings ZelExportSettings::load() {
    ZelExportSettings settings;
    // Without a store, the caller gets the defaults of a new object. With one, each default is
    // passed along as the fallback for its own value.
    if (const ZelRegistryInfo* const store = zelBaseAppSettings()) {
        settings.bindXrefs = store->getBool(kSection, kBind, settings.bindXrefs);
        settings.bindsAsInsert = store->getBool(kSection, kInsert, settings.bindsAsInsert);
        settings.maintain = store->getBool(kSection, kMaintain, settings.maintain);
        settings.version = store->getInt(kSection, kVersion, settings.version);
        // Only an absent result falls back on the default. A text that is found replaces it, even
        // if it is empty.
        settings.prefix = store->findText(kSection, kPrefix).value_or(settings.prefix);
        settings.suffix = store->findText(kSection, kSuffix).value_or(settings.suffix);
    }
    return settings;
}

void ZelExportSettings::save() const {
    ZelRegistryInfo* const store = zelBaseAppSettings();
    if (!store)
        return;
    store->setBool(kSection, kBind, bindXrefs);
    store->setBool(kSection, kInsert, bindsAsInsert);
    store->setText(kSection, kPrefix, prefix.c_str());
    store->setText(kSection, kSuffix, suffix.c_str());
    store->setBool(kSection, kMaintain, maintain);
    store->setInt(kSection, kVersion, version);
}
