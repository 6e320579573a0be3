#include "layers/standards/StandardsList.h"

#include "app/documents/CoreDatabaseData.h"
#include "app/subsystems/Layers.h"
#include "host/db/Database.h"
#include "host/db/filing/DxfCodes.h"
#include "host/ed/Variables.h"
#include "layers/LayerTexts.h"
#include "layers/keys/LayerKeyAPI.h"
#include "layers/storage/Archives.h"
#include "layers/storage/RecordCache.h"
#include "system/files/Path.h"
#include "system/process/Environment.h"
#include "util/commands/TaskDialogs.h"

using Volo::ErrorStatus;
using Cache = ZelLayerDwgRecordCache;

XO_SERIAL_BODY(XoZelUkLayerStandardsList, CObject, 2)

namespace {

constexpr int kLastVersionWithTrailingDelimiters = 21;
constexpr int kSchemaWithSelectedName = 2;
namespace ExtendedData = XoDbDxfCode::ExtendedData;

}  // namespace

XoZelUkLayerStandardsList::XoZelUkLayerStandardsList(XoDbDatabase* database)
    : m_database(database ? database : xodbWorkingDatabase()) {
    reload();
}

XoZelUkLayerStandardsList* XoZelUkLayerStandardsList::cachedFor(XoDbDatabase* database) {
    ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(database);
    return data ? data->ukLayerStandardsList() : nullptr;
}

XoDbObjectId XoZelUkLayerStandardsList::storedRecordId() const {
    return Cache::storedRecordId(m_database, Cache::kLayerManagerDictionary, Cache::kStandardsEntry);
}

void XoZelUkLayerStandardsList::loadFromDatabase(XoDbDatabase* database) {
    auto record =
        Cache(database, Cache::kDeferring).openBinaryRecord(Cache::kLayerManagerDictionary, Cache::kStandardsEntry);
    if (!record)
        return;
    const bool isOld = record->version() <= kLastVersionWithTrailingDelimiters;
    Zel::LoadingArchive archive(record->bytes());
    record.close();
    try {
        Serialize(*archive);
    } catch (const CArchiveException&) {
        Zelu::taskDialog(zelText(ZelLayerText::kDamagedStandard).c_str(), Zelu::DialogStyle::kWarning);
    }
    if (isOld)
        for (const auto& standard : m_standards)
            standard->convertTrailingDelimiters();
}

void XoZelUkLayerStandardsList::reload() {
    m_standards.removeAll();
    m_loadedRecord = storedRecordId();
    if (!m_loadedRecord.isNull())
        loadFromDatabase(m_database);
}

bool XoZelUkLayerStandardsList::reloadIfStale() {
    if (storedRecordId() == m_loadedRecord)
        return false;
    reload();
    return true;
}

ErrorStatus XoZelUkLayerStandardsList::saveToDatabase(XoDbDatabase* database) {
    XoDbDatabase* const target = database ? database : m_database;
    if (!target)
        return ErrorStatus::NoDatabase;
    const ErrorStatus status =
        Cache(target).setBinaryRecord(Cache::kLayerManagerDictionary, Cache::kStandardsEntry, Zel::archiveBytes(*this));
    if (ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(target))
        data->reloadLayerStandards();
    return status;
}

XoZelUkLayerStandard* XoZelUkLayerStandardsList::getAt(int index) const {
    return index >= 0 && index < getCount() ? m_standards[index].get() : nullptr;
}

int XoZelUkLayerStandardsList::findIndex(const ZelRmCString& name) const {
    for (int index = 0; index < getCount(); ++index)
        if (m_standards[index]->getName().equalsNoCase(name))
            return index;
    return -1;
}

ZelRmCString XoZelUkLayerStandardsList::getNameAt(int index) const {
    const XoZelUkLayerStandard* const standard = getAt(index);
    return standard ? standard->getName() : zelText(ZelLayerText::kNoStandard);
}

void XoZelUkLayerStandardsList::getNames(ZelRmCStringArray& names) const {
    names.clear();
    for (const auto& standard : m_standards)
        names.append(standard->getName());
}

XoZelUkLayerStandard* XoZelUkLayerStandardsList::add(const ZelRmCString& name) {
    XoZelUkLayerStandard* const standard = getAt(m_standards.add(std::make_unique<XoZelUkLayerStandard>()));
    standard->setName(name);
    return standard;
}

void XoZelUkLayerStandardsList::addOrReplace(const XoZelUkLayerStandard& standard) {
    std::unique_ptr<XoZelUkLayerStandard> copy = copyStandard(&standard);  // The original may be the one to replace.
    if (const int index = findIndex(copy->getName()); index >= 0)
        removeAt(index, true);
    m_standards.add(std::move(copy));
}

bool XoZelUkLayerStandardsList::remove(const ZelRmCString& name) {
    const int index = findIndex(name);
    return index >= 0 && removeAt(index);
}

bool XoZelUkLayerStandardsList::isUsedByLayerKeyStyle(const ZelRmCString& name) const {
    const ZelLayerKeyAPI keys(m_database, ZelLayerKeyAPI::kSkipEnsure);  // An import could reload this list.
    ZelRmCStringArray styles;
    keys.getStyleNames(styles);  // A drawing without the dictionary has no styles.
    return std::ranges::any_of(styles, [&](const ZelRmCString& style) {
        ZelRmCString used;
        return keys.openStyle(style, used) == ErrorStatus::Ok && used.equalsNoCase(name);
    });
}

bool XoZelUkLayerStandardsList::removeAt(int index, bool force) {
    const ZelRmCString name = m_standards[index]->getName();
    if (!force && isUsedByLayerKeyStyle(name)) {
        xoutReportFailure(L"\n" + zelText(ZelLayerText::kStandardInUse));
        return false;
    }
    if (m_selectedName.equalsNoCase(name))
        m_selectedName.clear();
    m_standards.removeAt(index);
    return true;
}

std::unique_ptr<XoZelUkLayerStandard> XoZelUkLayerStandardsList::copyStandard(const XoZelUkLayerStandard* standard) {
    if (!standard)
        return nullptr;
    auto copy = std::make_unique<XoZelUkLayerStandard>();
    copy->Serialize(*Zel::LoadingArchive(Zel::archiveBytes(*standard)));
    return copy;
}

int XoZelUkLayerStandardsList::loadLdf(const ZelRmCString& path) {
    CFile file;
    if (!file.open(path, XoFileMode::Read))
        return 0;
    CArchive archive(file, CArchive::Load);
    auto standard = std::make_unique<XoZelUkLayerStandard>(m_database);
    if (!standard->read(archive))
        return 0;
    if (find(standard->getName()))
        zelPrint(ZelLayerText::kDuplicateStandard, standard->getName(), path);
    else
        m_standards.add(std::move(standard));
    return getCount();
}

ErrorStatus XoZelUkLayerStandardsList::loadLdfFiles() {
    std::wistringstream folders(XoRxVariablesDictionary::theDictionary()->getText(L"VOLOPREFIX") + L";" +
                                xoEnvironment("PATH").value_or(L""));
    for (std::wstring folder; std::getline(folders, folder, L';');)
        if (!folder.empty())
            for (const std::wstring& file : XoFile::list(XoPath::joined(folder, L"*.ldf")))
                loadLdf(XoPath::joined(folder, file));
    return ErrorStatus::Ok;
}

void XoZelUkLayerStandardsList::saveLdfFiles() const {
    for (const auto& standard : m_standards)
        standard->saveLdf();
}

const wchar_t* XoZelUkLayerStandardsList::getDefaultStandardName(ZelRmCString& name) const {
    const XoResbufPtr chain =
        Cache(m_database).getResbufRecord(Cache::kLayerManagerDictionary, Cache::kDefaultStandardEntry);
    if (chain && chain->type == ExtendedData::Text)
        name = chain->text;
    return name.c_str();
}

ErrorStatus XoZelUkLayerStandardsList::setDefaultStandardName(const ZelRmCString& name) {
    const XoResbufPtr chain(xoutBuildList(ExtendedData::Text, name.c_str(), 0));
    return Cache(m_database).setResbufRecord(Cache::kLayerManagerDictionary, Cache::kDefaultStandardEntry, chain.get());
}

void XoZelUkLayerStandardsList::Serialize(CArchive& archive) {
    if (archive.isStoring()) {
        archive.writeCount(static_cast<size_t>(getCount()));
        for (const auto& standard : m_standards)
            standard->Serialize(archive);
        archive << m_selectedName;
        return;
    }
    m_standards.removeAll();
    m_selectedName.clear();
    for (size_t left = archive.readCount(); left > 0; --left) {
        auto standard = std::make_unique<XoZelUkLayerStandard>(m_database);
        if (!standard->read(archive))
            return;  // The start of the next standard cannot be found any more.
        m_standards.add(std::move(standard));
    }
    if (archive.objectSchema() >= kSchemaWithSelectedName)
        archive >> m_selectedName;
}

std::shared_ptr<XoZelUkLayerStandardsList> newLayerStandards(XoDbDatabase* db) {
    return std::make_shared<XoZelUkLayerStandardsList>(db);
}

void reloadLayerStandardsList(XoZelUkLayerStandardsList& standards) {
    standards.reload();
}

void reloadLayerStandardsListIfStale(XoZelUkLayerStandardsList& standards) {
    standards.reloadIfStale();
}
