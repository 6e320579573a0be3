/*
 * Gathers the files that offer styles from the content library, the project standards and the
 * other open drawings. The first two only supply paths through collectPaths(); the shared
 * loadAll() and allKeys() turn these into files and keys. Open drawings override loadAll()
 * instead, since their files are made from documents. Flushing goes from the source down to each
 * file.
 */
#include "styles/browser/StyleSource.h"

#include "host/ap/DocumentManager.h"
#include "siblings/project/Standards.h"
#include "styles/browser/BrowserTexts.h"
#include "styles/browser/StyleFile.h"
#include "ui/styles/StyleHelper.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using ZelBrowser::Text;

// The host is kept by reference and passed on to each file, so it must outlive the source and its
// files.
ZelDiImpStyleSource::ZelDiImpStyleSource(const IZelDiStyleSourceHost& host, ZelRmCString displayName)
    : ZelDiImpStyleArrayBase(host.styleData()), m_host(host), m_displayName(std::move(displayName)) {}

void ZelDiImpStyleSource::flush() {
    ZelDiImpStyleArrayBase::flush();
    // Flushing a file can call listeners, so the loop runs over a local list that stays the same
    // whatever they do to the source. It is taken after the base flush, to include the changes
    // made there.
    const Owned files = loadedItems();
    for (const auto& file : files)
        file->imp().flush();
}

std::unique_ptr<ZelDiStyleFile> ZelDiImpStyleSource::createFileForDocument(XoApDocument& document) const {
    return std::make_unique<ZelDiStyleFile>(std::make_unique<ZelDiImpStyleFile>(m_host, document));
}

std::unique_ptr<ZelDiStyleFile> ZelDiImpStyleSource::createFileForPath(const ZelRmCString& path) const {
    constexpr bool kCreate = false;
    IZelDiStyleLibraryManager* const libraries = ZelStyleHelper::theHelper().styleLibraryManager();
    ZelDictionaryDataProvider* const provider =
        libraries ? libraries->dataProvider(path.c_str(), m_host.contextKey().c_str(), kCreate) : nullptr;
    // With a provider the styles can be listed without reading the drawing. Otherwise a plain file
    // is made, which reads the drawing when it loads and then fills a provider itself.
    if (provider)
        return std::make_unique<ZelDiStyleFile>(std::make_unique<ZelDiImpStyleDictionaryData>(m_host, path, *provider));
    return std::make_unique<ZelDiStyleFile>(std::make_unique<ZelDiImpStyleFile>(m_host, path));
}

void ZelDiImpStyleSource::loadAll() {
    for (const std::wstring& path : allKeys())
        appendItem(createItem(path));
}

std::unique_ptr<ZelDiStyleFile> ZelDiImpStyleSource::createItem(const std::wstring& path) {
    return createFileForPath(path.c_str());
}

std::vector<std::wstring> ZelDiImpStyleSource::allKeys() const {
    ZelRmCStringArray paths;
    // A failure counts as having no files, so callers can't tell it from an empty source.
    if (collectPaths(paths) != ErrorStatus::Ok)
        return {};
    return {paths.begin(), paths.end()};
}

void ZelDiImpStyleSource::notifyItemsChanged(const XoArray<ZelDiStyleFile*>& added,
                                             const XoArray<ZelDiStyleFile*>& removed) {
    m_listeners.notify([&](ZelDiStyleSourceReactor& listener) { listener.filesChanged(added, removed); });
}

// --- Content library ---

ZelDiImpContentLibraryFiles::ZelDiImpContentLibraryFiles(const IZelDiStyleSourceHost& host)
    : ZelDiImpStyleSource(host, zelText(Text::ContentLibrary)) {}

ErrorStatus ZelDiImpContentLibraryFiles::collectPaths(ZelRmCStringArray& paths) const {
    return m_host.contentLibraryFolders(paths);
}

// --- Project standards ---

ZelDiImpProjectStandardFiles::ZelDiImpProjectStandardFiles(const IZelDiStyleSourceHost& host)
    : ZelDiImpStyleSource(host, zelText(Text::ProjectStandards)) {}

bool ZelDiImpProjectStandardFiles::isAvailable() const {
    // Does not look at areApplied, so the source can be available and still have no files.
    return ZelProject::currentStandards() && ZelProject::currentStandards()->isConfigured;
}

ErrorStatus ZelDiImpProjectStandardFiles::collectPaths(ZelRmCStringArray& paths) const {
    paths.clear();
    const ZelProjectStandards* const standards = ZelProject::currentStandards();
    if (!standards)
        return ErrorStatus::NoDictionary;
    // Standards that are configured but not applied give Ok with no paths, whereas a project
    // without standards gives NoDictionary. A drawing is offered only if it lists the class of
    // this context's styles.
    if (standards->isConfigured && standards->areApplied)
        for (const ZelProjectStandardDrawing& drawing : standards->drawings)
            if (drawing.styleClasses.contains(data().styleClass()->name()))
                paths.append(drawing.path);
    return ErrorStatus::Ok;
}

void ZelDiImpProjectStandardFiles::flush() {
    ZelDiImpStyleSource::flush();
    // current is initialized first, then stored while the old value is returned. As m_wasAvailable
    // is updated before the listeners are called, a flush started by one of them doesn't report
    // the same change again. It starts as false, so the first flush with configured standards
    // reports false to true.
    const bool current = isAvailable(), previous = std::exchange(m_wasAvailable, current);
    if (current != previous)
        listeners().notify([&](ZelDiStyleSourceReactor& listener) { listener.availabilityChanged(previous, current); });
}

// --- Open drawings ---

ZelDiImpOpenedFiles::ZelDiImpOpenedFiles(const IZelDiStyleSourceHost& host)
    : ZelDiImpStyleSource(host, zelText(Text::OpenDrawings)) {}

void ZelDiImpOpenedFiles::loadAll() {
    if (!xoapDocManager())
        return;
    // The current document is the one at the time of loading. Documents without the style
    // dictionary are left out, so they don't appear as empty files.
    for (XoApDocument* document : xoapDocManager()->documents())
        if (document != xoapCurrentDocument() && data().dictionaryIn(document->database()).exists())
            appendItem(createFileForDocument(*document));
}
