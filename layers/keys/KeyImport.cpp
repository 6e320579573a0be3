// The part of ZelLayerKeyAPI that brings styles and standards into a drawing.
#include "app/documents/CoreDatabaseData.h"
#include "base/app/Messages.h"
#include "base/session/RecordImport.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/rx/ResultBuffer.h"
#include "layers/keys/LayerKeyAPI.h"
#include "layers/keys/SetupChange.h"
#include "layers/standards/StandardsList.h"
#include "util/files/FilesAndLines.h"

using Volo::ErrorStatus;

namespace {

// As the name of the current style, this stands for the style and the file of a default setup.
constexpr const wchar_t* kDefaultStyle = L"<Default>";

// While an import runs, prevents the reactors that it triggers from starting another check.
class RunningCheck {
public:
    // The flag is no counter: the first instance to be destroyed clears it. A second one must
    // therefore not be created inside the first, which is why the constructor of ZelLayerKeyAPI
    // asks exists() before.
    RunningCheck() { s_isRunning = true; }
    ~RunningCheck() { s_isRunning = false; }
    RunningCheck(const RunningCheck&) = delete;
    static bool exists() { return s_isRunning; }

private:
    static inline bool s_isRunning = false;
};

// Returns true once while the drawing stays open, and again if the import that followed was undone or cancelled.
bool takeCheck(XoDbDatabase* database, const ZelDwgSetupValues& setup) {
    ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(database);
    // An undo takes back the time in the setup but not the one in data: with 200 imported and 100
    // back in the setup, the check is due again. Without data, it is always due.
    return !data || !std::exchange(data->layerKeyStylesSeen, true) ||
           setup.layerKeyFileTime < data->importedKeyFileTime;
}

struct StyleSource {
    ZelRmCString styleName, file;
};

// The overrides that the user has set in a style.
struct UserOverrides {
    explicit UserOverrides(XoDbObjectId styleId) {
        const XoDbOpened<ZelDbLayerKeyStyle> style(styleId);
        if (!style)
            return;
        areOn = style->overridesOn();
        ZelRmCString field, value;
        for (int index = 0; style->imp()->getOverrideAt(index, field, value); ++index)
            values[field] = value;
    }

    ErrorStatus applyTo(XoDbObjectId styleId) const {
        if (values.empty())
            return ErrorStatus::Ok;
        const XoDbOpened<ZelDbLayerKeyStyle> style(styleId, XoDb::OpenMode::ForWrite);
        // If the style cannot be opened, the status is that of the opening, and the loop below
        // does not touch the style. The first failure also stops all further overrides.
        ErrorStatus status = style ? style->setOverridesOn(areOn) : style.status();
        for (const auto& [field, value] : values)
            if (status == ErrorStatus::Ok)
                status = style->setOverride(field.c_str(), value.c_str());
        return status;
    }

    ZelLayerOverrides values;
    bool areOn = true;  // counts only with values
};

StyleSource styleSourceOf(const XoDbDatabase* database, const ZelDwgSetupValues& setup, const ZelRmCString& styleName) {
    if (!styleName.isEmpty() && !styleName.equalsNoCase(kDefaultStyle))
        return {styleName, setup.layerKeyFile};
    // Takes the file from the default setup as well, because the drawing's own file need not
    // contain the default style.
    const ZelDwgSetupValues defaults = Zel::defaultSetup(database)->values();
    return {defaults.layerKeyStyle, defaults.layerKeyFile};
}

}  // namespace

ZelLayerKeyAPI::ZelLayerKeyAPI(XoDbDatabase* database, bool skipEnsure)
    : m_database(database), m_skipsEnsure(skipEnsure) {
    if (skipEnsure || RunningCheck::exists())
        return;
    const RunningCheck check;
    ensureLayerKeyStyle(nullptr, nullptr, true);  // If this fails, the keys serve as layer names.
}

void ensureLayerKeyStylesCallback(XoDbDatabase* database) {
    const ZelLayerKeyAPI checked(database);
}

bool ZelLayerKeyAPI::hasUsableStyles(const ZelRmCString& styleName) const {
    const XoDbOpened<XoDbDictionary> dictionary(styles().dictionaryId());
    // Any style in the drawing is enough, even if styleName is not among them. The placeholder for
    // the default never counts, so that an import can replace it with a real name.
    return dictionary && dictionary->size() > 0 && !styleName.equalsNoCase(kDefaultStyle);
}

ErrorStatus ZelLayerKeyAPI::ensureLayerKeyStyle(const wchar_t* styleName, XoDbDatabase* source, bool check) const {
    if (!m_database)
        return ErrorStatus::NoDatabase;
    if (source == m_database)
        return ErrorStatus::Ok;
    const ZelDwgSetupValues setup = Zel::setupValues(m_database);
    const ZelRmCString wanted = styleName ? ZelRmCString(styleName) : setup.layerKeyStyle;
    const bool tracksFile = check && !m_skipsEnsure;
    // The order matters because takeCheck uses up the check. Calls that do not track the file or
    // that have a source leave the check alone, but a drawing without automatic import uses it up
    // too.
    const bool looksForNewerFile = tracksFile && !source && takeCheck(m_database, setup) && setup.autoImport;
    const bool isSupplied = check && hasUsableStyles(wanted);
    if (isSupplied && !looksForNewerFile)
        return ErrorStatus::Ok;

    const StyleSource from = styleSourceOf(m_database, setup, wanted);
    if (source)
        return importWithStandard(source, from.styleName);
    if (from.file.isEmpty())
        return ErrorStatus::Ok;
    const std::wstring path = xoapFindFile(from.file);
    if (path.empty())
        return ErrorStatus::FileNotFound;
    const auto fileTime = static_cast<int64_t>(Zelu::getFileLastWriteTime(path.c_str()));
    // A file time of 200 against 200 in the setup needs no import, 250 does. If the drawing has no
    // usable styles, the time does not count.
    if (isSupplied && setup.layerKeyFileTime >= fileTime)
        return ErrorStatus::Ok;

    const ErrorStatus status = importFromFile(ZelRmCString(path), from.styleName);
    if (status != ErrorStatus::Ok || !tracksFile)
        return status;
    // The time is kept twice, and only after a successful import. The copy in the setup goes back
    // with an undo, this one stays, and takeCheck compares the two.
    if (ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(m_database))
        data->importedKeyFileTime = fileTime;
    return Zel::storeSetupValue(m_database, &ZelDwgSetupValues::layerKeyFileTime, fileTime);
}

ErrorStatus ZelLayerKeyAPI::importFromFile(const ZelRmCString& path, const ZelRmCString& styleName) const {
    // This database has to live until importWithStandard is done, since the records are copied out
    // of it.
    XoDbDatabase file({.defaultContents = false, .withoutDocument = true});
    const ErrorStatus status = file.readDwgFile(path.c_str());
    return status == ErrorStatus::Ok ? importWithStandard(&file, styleName) : status;
}

ErrorStatus ZelLayerKeyAPI::importWithStandard(XoDbDatabase* source, const ZelRmCString& styleName) const {
    ZelDocLockWrite access(m_database);
    access.lock(true);  // The lock reports its own failure.
    if (const ErrorStatus status = importStyle(source, styleName); status != ErrorStatus::Ok)
        return status;
    ZelRmCString standardName;
    // Skips the check, which would otherwise start an import into the source.
    ZelLayerKeyAPI(source, kSkipEnsure).openStyle(styleName, standardName);  // A missing style names no standard.
    return standardName.isEmpty() ? ErrorStatus::Ok : copyLayerStandard(source, standardName);
}

ErrorStatus ZelLayerKeyAPI::importStyle(XoDbDatabase* source, const ZelRmCString& styleName) const {
    if (!m_database)
        return ErrorStatus::NoDatabase;
    const ZelDict sourceStyles = ZelLayerKeyAPI(source, kSkipEnsure).styles();
    if (!sourceStyles.exists())
        return ErrorStatus::InvalidInput;
    const XoDbObjectId original = sourceStyles.idOf(styleName.c_str());
    if (original.isNull())
        return ErrorStatus::Ok;

    ZelDocLockWrite access(m_database);
    access.lock(true);
    // Has to be read before the import, which replaces the style together with its overrides. A
    // style that is new to the drawing gives none.
    const UserOverrides overrides(styles().idOf(styleName.c_str()));
    ErrorStatus status = Zel::importRecords({original}, m_database, Zel::ExistingRecords::Replace);
    // Looks up the style again, since a new one had no id before the import.
    if (status == ErrorStatus::Ok)
        status = overrides.applyTo(styles().idOf(styleName.c_str()));
    zelBaseReportStatus(status);
    // A source without a setup only delivers the style; it does not become current.
    if (Zel::setupId(source).isNull() || !styles().has(styleName.c_str()))
        return status;
    if (const XoDbOpened<ZelDbLayerKeyStyle> style(original); style)
        copyTextIntoCurrentStyle(*style);
    // The style becomes current even if its overrides could not be set, and the earlier failure is
    // the one returned.
    const ErrorStatus madeCurrent = Zel::storeSetupValue(m_database, &ZelDwgSetupValues::layerKeyStyle, styleName);
    return status == ErrorStatus::Ok ? madeCurrent : status;
}

void ZelLayerKeyAPI::copyTextIntoCurrentStyle(ZelDbLayerKeyStyle& source) const {
    const ZelRmCString& text = source.imp()->text();
    // Opens for writing only if the text differs, so a style that already has it is not modified.
    OpenedStyle current;
    if (openCurrentStyle(current) == ErrorStatus::Ok && current->imp()->text() != text &&
        current->upgradeOpen() == ErrorStatus::Ok)
        current->imp()->setText(text.c_str());
}

ErrorStatus ZelLayerKeyAPI::copyLayerStandard(XoDbDatabase* source, const ZelRmCString& standardName) const {
    if (!m_database || !source || source == m_database)
        return ErrorStatus::NoDatabase;
    const XoZelUkLayerStandardsList* const from = XoZelUkLayerStandardsList::cachedFor(source);
    XoZelUkLayerStandardsList* const to = XoZelUkLayerStandardsList::cachedFor(m_database);
    if (!from || !to)
        return ErrorStatus::ServicesGone;
    const XoZelUkLayerStandard* const standard = from->find(standardName);
    if (!standard)
        return ErrorStatus::Ok;
    // Changes only the list; saveToDatabase has to follow to bring the standard into the drawing.
    to->addOrReplace(*standard);
    return to->saveToDatabase();
}
