/*
 * Finds, activates and opens drawings by name through the document manager. Activating and opening
 * both run as callbacks in the application context. openDocument tries activation first, so an
 * open drawing is not opened twice, while ensureDocumentOpen leaves an open drawing where it is,
 * without activating it.
 */
#include "graphics/compare/CompareDocuments.h"

#include "util/documents/Documents.h"

using Volo::ErrorStatus;

namespace {

// Returns after `work` has run, with its status.
ErrorStatus inApplicationContext(std::function<ErrorStatus()> work) {
    ErrorStatus status = ErrorStatus::NotDone;
    // The manager takes a captureless function and one data pointer, so the address of `call`
    // carries the captures. The cast in the callback relies on its exact type.
    std::function<void()> call = [&] { status = work(); };
    xoapDocManager()->executeInApplicationContext([](void* data) { (*static_cast<decltype(call)*>(data))(); }, &call);
    return status;
}

}  // namespace

ZelRmCString ZelVisualCompare::currentDrawingName() {
    const XoApDocument* const document = xoapCurrentDocument();
    return document ? document->fileName() : L"";
}

const wchar_t* ZelVisualCompare::compareCopySuffix() {
    return L".vcompare.dwg";
}

bool ZelVisualCompare::isCompareCopy(const ZelRmCString& name) {
    // Lower-casing lets "Plan.VCompare.DWG" count as a copy too.
    return xoLower(name).ends_with(compareCopySuffix());
}

bool ZelVisualCompare::activateDocument(const ZelRmCString& name) {
    XoApDocument* const document = Zelu::findDocument(name);
    if (document)
        inApplicationContext([document] { return xoapDocManager()->activateDocument(document); });
    return document != nullptr;
}

bool ZelVisualCompare::openDocument(const ZelRmCString& name, bool isReadOnly) {
    const auto open = [&] { return xoapDocManager()->openDocument(name.c_str(), {.readOnly = isReadOnly}); };
    return activateDocument(name) || inApplicationContext(open) == ErrorStatus::Ok;
}

void ZelVisualCompare::ensureDocumentOpen(const ZelRmCString& name, bool isReadOnly) {
    const XoApDocument* const active = Zelu::activeDocument();
    if (Zelu::findDocument(name) || (active && name == active->fileName()))
        return;
    // The suppression covers this one call and is lifted afterwards, so that later openings are
    // listed again.
    xoapDocManager()->suppressRecentFiles(true);
    openDocument(name, isReadOnly);
    xoapDocManager()->suppressRecentFiles(false);
}
