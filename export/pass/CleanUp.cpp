/*
 * Takes the product's traces out of a drawing: entities, objects, fields, dictionaries, extended
 * data and registered applications. The main routine erases entities first and objects second,
 * converts fields to text, and then prunes dictionaries, since only dictionaries that have become
 * empty can go. The pruning walks depth first from each object's extension dictionary and then
 * from the root dictionary, with a set of visited ids to stop repeated walks. Stripping extended
 * data and clearing viewport display configurations are separate entry points that the main
 * routine does not call. Most failures are reported and passed over, so one stubborn object does
 * not stop the rest.
 */
#include "export/pass/CleanUp.h"

#include <span>

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/app/Settings.h"
#include "base/data/XData.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "export/ExportTexts.h"
#include "export/pass/Pass.h"
#include "host/db/Opened.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Field.h"
#include "host/rx/ResultBuffer.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using namespace ZelExport;
namespace Text = ZelExportText;

namespace {

// These must be written in upper case, because the name is converted to upper case before the
// comparison. A dictionary called "zel_Styles" therefore matches "ZEL_".
constexpr std::wstring_view kOwnPrefixes[] = {L"ZEL_", L"ZELS_"}, kSiblingPrefixes[] = {L"VUN_", L"QUOR_"};
constexpr const wchar_t* kOwnDictionary = L"XOZEL";
constexpr std::wstring_view kApplicationPrefix = L"ZEL_", kLayerStandardApplication = L"XoZelLayerStandard";
namespace ExtendedData = XoDbDxfCode::ExtendedData;

bool startsWithOneOf(const std::wstring& name, std::span<const std::wstring_view> prefixes) {
    return std::ranges::any_of(prefixes, [&](std::wstring_view prefix) { return xoUpper(name).starts_with(prefix); });
}

bool isProductDictionary(const std::wstring& name, const CleanUpRules& rules) {
    return startsWithOneOf(name, kOwnPrefixes) ||
           (rules.takesSiblingProducts && startsWithOneOf(name, kSiblingPrefixes));
}

// Unlike the dictionary test, this one respects case: "ZEL_DATA" matches and "zel_data" does not.
bool isProductApplication(const std::wstring& name) {
    return name.starts_with(kApplicationPrefix) || name == kLayerStandardApplication;
}

// Opens the dictionary for write, so the caller must have closed its own opening first. A name
// that cannot be removed is reported and the remaining names are still tried.
void removeEntries(XoDbObjectId id, const std::vector<std::wstring>& names, bool verbose) {
    if (names.empty())
        return;
    const XoDbOpened<XoDbDictionary> dictionary(id, OpenMode::ForWrite);
    if (report(Text::kDictionaryNotWritable, dictionary.status()) != ErrorStatus::Ok)
        return;
    for (const std::wstring& name : names)
        if (const ErrorStatus status = dictionary->remove(name.c_str()); status != ErrorStatus::Ok)
            zelPrintFailure(Text::kDictionaryNotRemoved, name, voloErrorStatusText(status));
        else if (verbose)
            zelPrint(Text::kRemovingDictionary, name);
}

// Works from the innermost dictionaries outwards, and returns whether this one is empty afterwards.
bool removeEmptyProductDictionaries(XoDbObjectId id, const CleanUpRules& rules,
                                    std::unordered_set<XoDbObjectId>& visited) {
    XoDbOpened<XoDbDictionary> dictionary(id);
    // A null id fails to open and ends here. A dictionary met a second time also counts as not
    // empty, which ends cycles and keeps its entry in place.
    if (!dictionary || !visited.insert(id).second)
        return false;
    std::vector<std::wstring> empty;
    // The recursion stands before the name test on purpose: product dictionaries inside a foreign
    // one are still cleaned. If "OTHER" holds "ZEL_A", which holds an empty "ZEL_B", then "ZEL_B"
    // goes first, "ZEL_A" is now empty and goes too, and "OTHER" stays because of its name. Names
    // are only gathered here, so the dictionary does not change under its iterator.
    for (XoDbDictionaryIterator entry(*dictionary); !entry.done(); entry.next())
        if (isOfClass(entry.objectId(), XoDbDictionary::desc()) &&
            removeEmptyProductDictionaries(entry.objectId(), rules, visited) &&
            isProductDictionary(entry.name(), rules))
            empty.push_back(entry.name());
    dictionary.close();
    removeEntries(id, empty, rules.verbose);
    // Counted afresh after the removals, so an entry that could not be removed still keeps this
    // dictionary from counting as empty.
    return XoDbOpened<XoDbDictionary>(id)->size() == 0;
}

void releaseEmptyExtensionDictionaries(XoDbDatabase& database, CleanUpRules rules) {
    // The rules come by value, so this override stays local. Extension dictionaries lose empty
    // sibling dictionaries whatever the caller chose, while the root dictionary follows the
    // caller's setting.
    rules.takesSiblingProducts = true;
    if (rules.verbose)
        zelPrint(Text::kReleasingExtensions);
    std::unordered_set<XoDbObjectId> visited;
    for (const XoDbObjectId id : liveObjects(database, XoDbObject::desc())) {
        const XoDbOpened<XoDbObject> object(id);
        // Objects without an extension dictionary drop out here, as their null id cannot be
        // opened. An extension dictionary that was empty from the start passes and is released as
        // well.
        if (!object || !removeEmptyProductDictionaries(object->extensionDictionaryId(), rules, visited))
            continue;
        if (rules.verbose)
            zelPrint(Text::kReleasingExtension, describe(id));
        // The object is opened for read and upgraded only when there is something to release. If
        // the upgrade fails, its status is reported in place of the release.
        const ErrorStatus status = object->upgradeOpen();
        report(Text::kExtensionNotReleased, status == ErrorStatus::Ok ? object->releaseExtensionDictionary() : status);
    }
}

void cleanRootDictionary(XoDbDatabase& database, const CleanUpRules& rules) {
    std::unordered_set<XoDbObjectId> visited;
    removeEmptyProductDictionaries(database.rootDictionaryId(), rules, visited);
    // "XOZEL" matches none of the prefixes, so the walk above leaves it alone. It is erased here
    // whether or not it is empty.
    if (const XoDbObjectId own = Zel::namedDictionaryId(kOwnDictionary, &database); !own.isNull())
        eraseObjects({own}, rules.verbose);
}

// Ids are separated by commas and blanks.
void appendEvaluators(std::wstring_view list, XoArray<std::wstring>& evaluators) {
    // Each separator ends an item, and empty items are skipped. For "A, B,,C" the items start at
    // 0, 3 and 6; the last search finds no separator, so the end is clamped to the length 7 and
    // the next start, 8, ends the loop.
    for (size_t start = 0; start < list.size();) {
        const size_t end = std::min(list.find_first_of(L", ", start), list.size());
        if (end > start)
            evaluators.emplace_back(list.substr(start, end - start));
        start = end + 1;
    }
}

void stripExtendedData(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id);
    const XoResbufPtr chain(object ? object->extendedData() : nullptr);
    for (const resbuf* item = chain.get(); item; item = item->next) {
        // Only the item that names an application matters; the values that follow it in the chain
        // are passed over.
        if (item->type != ExtendedData::Application || !isProductApplication(item->text))
            continue;
        // The upgrade waits for the first matching application, so objects without product data
        // stay open for read. With several matches, the later ones find the object already
        // writable.
        ErrorStatus status = object->isWritable() ? ErrorStatus::Ok : object->upgradeOpen();
        if (status == ErrorStatus::Ok)
            status = ZelXDataAccess(item->text.c_str(), id.database(), ZelXDataAccess::Mode::Read).write(*object);
        zelBaseReportStatus(status);
    }
}

}  // namespace

ErrorStatus ZelExport::cleanUp(XoDbDatabase& database, const CleanUpRules& rules) {
    const UnlockedLayers unlocked(database);
    if (!zelBaseDatabaseData(zelBaseSession(), &database)) {
        zelPrintFailure(Text::kNoProductData);
        return ErrorStatus::InvalidInput;
    }
    // Collected before anything is erased. Some of these may be gone by the time the list is used,
    // which the erasing routine tolerates.
    const XoDbObjectIdArray objects = liveObjects(database, ZelDbObject::desc());
    // Entities go first so that objects used only by them are no longer needed when the purge
    // below looks at them.
    eraseObjects(liveObjects(database, ZelDbEntity::desc()), rules.verbose);
    if (rules.erasesAllObjects)
        eraseObjects(objects, rules.verbose);
    else
        purgeAndErase(database, objects, rules.verbose);
    convertZelFieldsToText(&database);  // A field that stays keeps showing its last text.
    // Has to follow the erasing, because dictionaries that still hold product objects are not
    // empty and would be kept.
    releaseEmptyExtensionDictionaries(database, rules);
    cleanRootDictionary(database, rules);
    return ErrorStatus::Ok;
}

void ZelExport::eraseObjects(const XoDbObjectIdArray& ids, bool verbose) {
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbObject> object(id, OpenMode::ForWrite);
        // An object that is already erased, perhaps along with an earlier one, is skipped
        // silently; the order of the two tests keeps it from being reported.
        if (object.status() == ErrorStatus::WasErased ||
            report(Text::kNotOpenedForErase, object.status()) != ErrorStatus::Ok)
            continue;
        if (verbose)
            zelPrint(Text::kErasing, describe(id));
        report(Text::kNotErased, object->erase());
    }
}

void ZelExport::purgeAndErase(XoDbDatabase& database, XoDbObjectIdArray ids, bool verbose) {
    while (!ids.isEmpty()) {
        // Works on a copy, because the purge narrows the list to what can go. With ids {A, B, C}
        // where A and B are still needed, the copy becomes {C}; C is erased and the next round
        // asks again about {A, B}.
        XoDbObjectIdArray unused = ids;
        if (xodbPurgeTogether(database, unused) != ErrorStatus::Ok || unused.isEmpty())
            return;
        eraseObjects(unused, verbose);
        const std::unordered_set<XoDbObjectId> done(unused.begin(), unused.end());
        // Ids are dropped even if erasing them failed, so the list shrinks in each round and the
        // loop ends.
        std::erase_if(ids, [&](XoDbObjectId id) { return done.contains(id); });
    }
}

ErrorStatus ZelExport::convertZelFieldsToText(XoDbDatabase* database) {
    const auto* const store =
        zelCoreApp() ? dynamic_cast<const ZelRegistryInfoDesktop*>(zelCoreApp()->registryInfo()) : nullptr;
    const XoRegKey application = store ? store->getAppRegistryKey(XoRegKey::kRead) : XoRegKey();
    if (!application.isOpen())
        return ErrorStatus::InvalidInput;
    const XoRegKey lists = application.subkey(L"FieldEvaluators");
    XoArray<std::wstring> evaluators;
    // Values are read by index until there is no further name. One value may list several
    // evaluators, and an unreadable one adds none.
    for (size_t i = 0; const std::optional<std::wstring> name = lists.valueName(i); ++i)
        appendEvaluators(lists.readText(*name).value_or(L""), evaluators);
    return xodbConvertFieldsToText(database, evaluators);
}

void ZelExport::stripProductExtendedData(XoDbDatabase& database, bool onlyUnusedApplications) {
    XoDbObjectIdArray applications = recordsOf(database, XoDbTable::Applications);
    // Leaves only the product's records; those that cannot be opened are dropped too. If none
    // remain, the walk through all objects is spared.
    std::erase_if(applications, [](XoDbObjectId id) {
        const XoDbOpened<XoDbSymbolTableRecord> record(id);
        return !record || !isProductApplication(record->name());
    });
    if (applications.isEmpty())
        return;
    for (const XoDbObjectId id : liveObjects(database, XoDbObject::desc()))
        stripExtendedData(id);
    // Extended data has been stripped by now, so it no longer keeps an application in use. With
    // onlyUnusedApplications the list goes through the purge first, and if that fails no record is
    // erased.
    if (!onlyUnusedApplications || database.purge(applications) == ErrorStatus::Ok)
        eraseObjects(applications, false);
}

void ZelExport::clearViewportDisplayConfigurations(XoDbDatabase& database) {
    // Sets a null configuration on each viewport. Without a display manager nothing happens.
    if (ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), &database))
        for (const XoDbObjectId viewport : liveObjects(database, XoDbViewport::desc()))
            zelBaseReportStatus(display->setConfiguration(viewport, {}));
}
