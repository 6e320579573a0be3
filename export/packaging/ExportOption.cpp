// The export option of packaging: further entries in the format list that explode the product's objects.
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "app/PackagingHandlers.h"
#include "app/subsystems/Export.h"
#include "app/subsystems/Graphics.h"
#include "base/units/DwgSetup.h"
#include "export/ExportTexts.h"
#include "export/ObjectExploderImp.h"
#include "siblings/packaging/PackagingUi.h"
#include "system/windows/Controls.h"

using Volo::ErrorStatus;

namespace {

// The properties of a setup.
constexpr const wchar_t* kExplode = L"ZEL_EXPLODE_DWG";
constexpr const wchar_t* kIsTemporary = L"ZEL_TEMP_SETUP";  // a copy that is discarded if its dialog is cancelled
// setupCopied stores the name of a copy under this property, and dialogCancelled reads it to
// remove the copy.
constexpr const wchar_t* kName = L"Name";

// The bit must stay clear in all format values, since formatSelected removes it to get the plain
// format back.
constexpr uint32_t kExplodeBit = 0x1000;  // in the item data of the format list

constexpr struct {
    int32_t text;
    uint32_t format;
} kEntries[] = {
    {ZelExportText::kExploded2018, XoPackagingFormat::k2018}, {ZelExportText::kExploded2013, XoPackagingFormat::k2013},
    {ZelExportText::kExploded2010, XoPackagingFormat::k2010}, {ZelExportText::kExploded2007, XoPackagingFormat::k2007},
    {ZelExportText::kExploded2004, XoPackagingFormat::k2004}, {ZelExportText::kExploded2000, XoPackagingFormat::k2000},
};

std::optional<XoVariant> propertyOf(IPackagingSetup& setup, const wchar_t* name) {
    XoVariant value;
    return setup.getProperty(name, value) >= 0 ? std::optional(value) : std::nullopt;
}

// Empty if the property is missing or can't be read as a number. The callers treat both as "don't
// explode".
std::optional<int32_t> explodeValueOf(IPackagingSetup& setup) {
    const std::optional<XoVariant> value = propertyOf(setup, kExplode);
    return value ? value->toInt() : std::nullopt;
}

// A setup without a readable mark counts as permanent, so cancelling a dialog doesn't remove it.
bool isTemporary(IPackagingSetup& setup) {
    return propertyOf(setup, kIsTemporary).value_or(false).toBool().value_or(false);
}

uint32_t formatOf(IPackagingSetup& setup) {
    uint32_t format = XoPackagingFormat::k2018;
    setup.fileFormat(format);
    return format;
}

// This state is shared with the whole application: readOption sets it for a drawing, and
// endDrawing sets it back to idle.
void setExplodeType(uint32_t type) {
    if (ZelCoreApp* const app = zelCoreApp())
        app->explodeType = type;
}

class ZelExportToMorvaneBundlorMainDlgCallback : public ZelBundlorMainDlgCallback {
public:
    // The copy starts as a temporary one. dialogAccepted clears the mark, and dialogCancelled
    // removes a setup that still has it.
    HRESULT setupCopied(IPackagingSetup* source, IPackagingSetup* copy) override {
        if (!source || !copy)
            return S_OK;
        if (const std::optional<XoVariant> explode = propertyOf(*source, kExplode))
            copy->setProperty(kExplode, *explode);
        if (std::wstring name; copy->name(name) >= 0)
            copy->setProperty(kName, name);
        copy->setProperty(kIsTemporary, true);
        return S_OK;
    }

    HRESULT setupSelected(IPackagingMainDialog* dialog, IPackagingSetup* setup) override {
        if (!dialog || !setup)
            return S_OK;
        XoComPtr<IPackagingInformation> information;
        if (dialog->information(information) < 0 || !information)
            return E_FAIL;
        // The value 1 switches the module files off; 0 or a missing property leaves them on.
        // dialogAccepted writes no other values than 0 and 1.
        information->setIncludesModuleFiles(explodeValueOf(*setup) != 1);
        return S_OK;
    }
};

// The setup and the list belong to the dialog, and are forgotten when it closes.
class ZelExportToMorvaneBundlorSetupDlgCallback : public ZelBundlorSetupDlgCallback {
public:
    HRESULT dialogOpened(CWnd*, IPackagingSetup* setup, IPackagingMainDialog*, CComboBox* list) override {
        m_setup = setup;
        m_list = list;
        if (!setup || !list)
            return S_OK;
        // The entries carry the explode bit, so that a plain and an exploding entry of the same
        // format can be told apart.
        for (const auto& entry : kEntries)
            list->addString(zelText(entry.text), entry.format | kExplodeBit);
        m_format = formatOf(*setup);
        m_explodes = explodeValueOf(*setup).value_or(0) != 0;
        // The first entry stays selected if none matches. A setup with the 2013 format and the
        // explode value 1 looks for k2013 with the bit 0x1000 set; with the value 0 it looks for
        // k2013 alone.
        list->setSelection(0);
        for (int i = 0; i < list->count(); ++i)
            if (list->dataAt(i) == (m_explodes ? m_format | kExplodeBit : m_format))
                list->setSelection(i);
        return S_OK;
    }

    // Splits the item data into the two values that dialogOpened joined. Without a selection the
    // earlier choice is kept.
    HRESULT formatSelected() override {
        if (m_list && m_list->selection() >= 0) {
            const auto data = static_cast<uint32_t>(m_list->dataAt(m_list->selection()));
            m_explodes = data & kExplodeBit;
            m_format = data & ~kExplodeBit;
        }
        return S_OK;
    }

    // The host gets the format without the explode bit. The S_OK matters, because askForFormat
    // takes it as the sign that a format was chosen.
    HRESULT chosenFormat(uint32_t& format) override {
        format = m_format;
        return S_OK;
    }

    // close forgets the setup first, so a second call fails instead of writing to a setup whose
    // dialog is gone. The format isn't stored here, since the host asks for it through
    // chosenFormat.
    HRESULT dialogAccepted() override {
        IPackagingSetup* const setup = close();
        if (!setup)
            return E_FAIL;
        setup->setProperty(kExplode, int32_t{m_explodes});
        if (isTemporary(*setup))
            setup->setProperty(kIsTemporary, false);
        return S_OK;
    }

    HRESULT dialogCancelled() override {
        IPackagingSetup* const setup = close();
        XoComPtr<IPackagingSetupList> list;
        XoComPtr<IPackagingSetups> setups;
        // The order counts: the setup is tested before it is read, and the list of setups is
        // created only for a temporary copy. An ordinary setup has nothing to discard and also
        // ends with E_FAIL.
        if (!setup || !isTemporary(*setup) ||
            CoCreateInstance(IPackagingSetupList::kClassId, kXoAnyServer, IPackagingSetupList::kIid, list.receive()) <
                0 ||
            list->setups(setups) < 0 || !setups)
            return E_FAIL;
        return setups->remove(propertyOf(*setup, kName).value_or(XoVariant()).toText().value_or(L"").c_str());
    }

private:
    IPackagingSetup* close() {
        m_list = nullptr;
        return std::exchange(m_setup, nullptr);
    }

    // Held without the explode bit, which m_explodes stands for.
    uint32_t m_format = XoPackagingFormat::k2018;
    IPackagingSetup* m_setup = nullptr;
    bool m_explodes = false;
    CComboBox* m_list = nullptr;
};

// Handles one drawing at a time: beginDrawing prepares the exporter, convertDrawing uses it up,
// and endDrawing ends the explode state. The option is read again at both steps, as nothing but
// the exporter is kept between them.
class ZelExportToMorvaneBundlorDatabaseNotificationHandler : public ZelBundlorDatabaseNotificationHandler {
public:
    HRESULT beginDrawing(IUnknown* drawing, const wchar_t*, const wchar_t*, int32_t& isChanged) override {
        const Option option = readOption(drawing);
        if (!option.database)
            return E_FAIL;
        if (!option.explodes)
            return isChanged = 0, S_OK;
        // The drawing is set up and brought up to date first, so that the source copy is opened
        // for its current state.
        Zel::setUpDatabase(option.database);
        bringUpToDate(*option.database);
        m_exporter = std::make_unique<ZelObjectExploderImp>();
        m_exporter->openSourceCopy(option.database, option.version);  // A failure makes convertDrawing fail.
        return S_OK;
    }

    HRESULT convertDrawing(IUnknown* drawing, const wchar_t*, const wchar_t*, int32_t& isChanged) override {
        const Option option = readOption(drawing);
        if (!option.database)
            return E_FAIL;
        if (!option.explodes)
            return isChanged = 0, S_OK;
        // Taking the exporter out of the member destroys it at the end of this call, whatever the
        // result. A call without a beginDrawing before it finds none and fails.
        const std::unique_ptr<ZelObjectExploderImp> exporter = std::move(m_exporter);
        if (!exporter || exporter->explodeWithSourceCopy(option.database) != ErrorStatus::Ok)
            return E_FAIL;
        return isChanged = 1, S_OK;
    }

    HRESULT endDrawing() override {
        setExplodeType(ZelExport::kIdle);
        return S_OK;
    }

    void dropExporter() { m_exporter.reset(); }

private:
    struct Option {
        XoDbDatabase* database = nullptr;  // null if the option cannot be read
        bool explodes = false;
        int version = XoDb::kCurrentVersion;
    };

    // The explode type is set before anything is checked, so it must be set back by endDrawing
    // even if the option can't be read.
    static Option readOption(IUnknown* drawing) {
        setExplodeType(ZelExport::kExplodingInPlace);
        XoComPtr<IPackagingSetup> setup;
        ZelBundlorManager::getCurrentSetup(reinterpret_cast<IPackagingSetup**>(setup.receive()));
        const XoComPtr<IPackagedDatabase> access = XoComPtr<IUnknown>(drawing).query<IPackagedDatabase>();
        if (!setup || !access)
            return {};
        Option option{.explodes = explodeValueOf(*setup.get()).value_or(0) != 0,
                      .version = XoPackagingFormat::versionOf(formatOf(*setup.get()))};
        return access->database(option.database) >= 0 ? option : Option();
    }

    std::unique_ptr<ZelObjectExploderImp> m_exporter;
};

// The manager is given the addresses of these three objects, so they have static lifetime and are
// taken off its lists by removeExportPackaging.
ZelExportToMorvaneBundlorMainDlgCallback mainDialogCallback;
ZelExportToMorvaneBundlorSetupDlgCallback setupDialogCallback;
ZelExportToMorvaneBundlorDatabaseNotificationHandler databaseHandler;

}  // namespace

void addExportPackaging(ZelBundlorManager& manager) {
    manager.addMainDlgCallback(&mainDialogCallback);
    manager.addSetupDlgCallback(&setupDialogCallback);
    manager.addDatabaseNotificationHandler(&databaseHandler);
}

void removeExportPackaging(ZelBundlorManager& manager) {
    manager.removeMainDlgCallback(&mainDialogCallback);
    manager.removeSetupDlgCallback(&setupDialogCallback);
    manager.removeDatabaseNotificationHandler(&databaseHandler);
    // Once the handler is off the list, no convertDrawing will come to use up a waiting exporter.
    // As the handler is static, the exporter would otherwise live until the module ends.
    databaseHandler.dropExporter();
}
