// The default annotation scale of new drawings. Code that creates a drawing calls ZelCoreServices::addPendingDatabase;
// the base library has the scale applied once the drawing is current.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/AnnotationScales.h"
#include "system/text/Format.h"
#include "util/documents/Documents.h"

// The user's setting wins; the application's default settings only supply its fallback. The result
// is empty if the base application or either settings object is missing.
ZelRmCString ZelCoreApp::defaultAnnotationScaleName(const XoDbDatabase* db) const {
    const ZelAppVrk* base = zelBaseFindApp(L"ZelBase80");
    if (!base || !base->defaultSettings() || !base->userSettings())
        return {};
    base->userSettings()->setMode(1);
    constexpr const wchar_t* kKey = L"DefaultScaleName";
    // A null database counts as metric, as does a Measurement value other than 0.
    const bool isImperial = db && db->header().integer(XoDbSetting::Measurement) == 0;
    const wchar_t* const system = isImperial ? L"Imperial" : L"Metric";
    const wchar_t* const usual = isImperial ? L"1/8\" = 1'-0\"" : L"1:100";
    // For a metric drawing this reads Defaults\DwgSetup\Metric and falls back to 1:100.
    const ZelRmCString common =
        base->defaultSettings()->getText(xoFormat(L"Defaults\\DwgSetup\\%s", system).c_str(), kKey, usual);
    return base->userSettings()->getText(xoFormat(L"Defaults\\%s\\DwgSetup\\%s", base->name(), system).c_str(), kKey,
                                         common.c_str());
}

void ZelCoreApp::applyDefaultAnnotationScale(XoDbDatabase* db) {
    ZelCoreServices* services = zelCoreServices();
    if (!services || !services->isPendingDatabase(db))
        return;
    // Removed before the checks below, so a database that they turn away is not tried again.
    services->removePendingDatabase(db);
    if (!Zelu::isNotDxfDocument(db))
        return;
    const XoDbObjectContextCollection* scales = xodbAnnotationScales(db);
    const ZelRmCString name = defaultAnnotationScaleName(db);
    // If no scale of that name is found, the drawing keeps its current one.
    if (const XoDbOpened<XoDbAnnotationScale> scale(scales->find(name.c_str())); scale)
        db->setCannoscale(scale.get());
}
