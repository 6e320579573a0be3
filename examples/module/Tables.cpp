// A small module for the product: a command that asks questions, with its texts, and data for each drawing.
#include "RoundTable.h"
#include "app/AppQpo.h"
#include "app/documents/DocumentData.h"
#include "base/app/Messages.h"
#include "base/app/ModuleEntry.h"
#include "base/data/Append.h"
#include "base/units/Ucs.h"
#include "base/units/Units.h"
#include "host/ap/DocumentManager.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/prompts/PrValues.h"

using Volo::ErrorStatus;

static constexpr const wchar_t* kName = L"Tables";  // of the application and of its texts
enum Text : int32_t { kCommandName = 1, kAskForCentre, kAskForDiameter };

// --- Data for each drawing ---

// Every open drawing has an object of this class.
class TableMemory : public ZelDocumentData {
    XO_CLASS(TableMemory)

public:
    static TableMemory* current() {  // null without an open drawing
        const ZelDocumentDataMgr* const all = ZelDocumentDataMgrDictionary::find(kName);
        return all ? xoCast<TableMemory>(all->find(xoapCurrentDocument())) : nullptr;
    }

    double millimetres = 1200;  // the diameter of the last table
};
ZEL_CLASS_BODY_NAMED(TableMemory, ZelDocumentData, xorxMake<TableMemory>, L"Tables", nullptr)

// --- The command ---

static void addTable() {
    ZelUiPrPoint centre(Zel::loadText(kName, kAskForCentre));
    if (centre.go() != PromptResult::Value)
        return;
    const int unit = zelBaseUnitCode(xodbWorkingDatabase());
    const double last = Zel::convertUnits(TableMemory::current()->millimetres, Zel::kMillimetre, unit);
    ZelUiPrDistDef diameter(Zel::loadText(kName, kAskForDiameter), {}, PromptMode::Positive, centre.point(), last,
                            nullptr);
    if (diameter.go() != PromptResult::Value)
        return;
    // Another drawing may have been active meanwhile, so the data is looked up again after the question.
    TableMemory::current()->millimetres = Zel::convertUnits(diameter.value(), unit, Zel::kMillimetre);

    auto table = std::make_unique<RoundTable>();
    table->initFromDatabase(xodbWorkingDatabase());  // the layer, colour and so on
    table->setLocation(centre.point());              // answers are in user coordinates
    Zel::setUpNewEntity(*table);                     // to world coordinates
    table->setDiameter(diameter.value());
    zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(table)));
}

class TableCommands : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kCommands); }

private:
    static constexpr CommandRow kCommands[] = {{L"RoundTableAdd", kCommandName, &addTable}};
};

// --- The application ---

static void* library = nullptr;

class TablesApp : public ZelAppQpo {
    XO_CLASS(TablesApp)

public:
    explicit TablesApp(void* appId) : ZelAppQpo(appId, kName, &library, kName) {}
    void requiredBaseModules(ZelRmCStringArray& names) override { names.append(L"ZelCore80"); }
    ErrorStatus init() override { return ZelDocumentDataMgrDictionary::registerManager(kName, TableMemory::desc()); }
    void createCommandGroups() override { addCommandGroup(new TableCommands); }
};
ZEL_CLASS_BODY_NAMED(TablesApp, ZelAppQpo, nullptr, L"Tables", nullptr)

// --- The functions that the host calls ---

extern "C" int xorxLibraryMain(int reason, void* handle) {
    library = reason == 1 ? handle : nullptr;  // 1: the library was opened
    return 1;
}

extern "C" uint32_t xorxGetApiVersion(uint32_t argument) {
    static uint32_t check = 0;
    return xorxAnswerApiVersion(check, argument);
}

extern "C" int xorxEntryPoint(int message, void* appId) {
    return Zel::runApplication<TablesApp>(message, appId);
}
