// Which contexts each kind of style gets.
#include "styles/browser/BrowserTexts.h"
#include "styles/browser/ContextKinds.h"
#include "util/text/CoreTexts.h"

using ZelBrowser::Text;

namespace {

using Contexts = std::vector<std::unique_ptr<ZelDiImpStyleContext>>;

constexpr std::wstring_view kMemberStyles = L"ZEL_STRUCTURALMEMBER_STYLES";
constexpr const wchar_t* kMemberNames[] = {L"Beam", L"Column", L"Brace"};

// These kinds need no object class or plug-in test of their own and get one
// ZelDiImpWBXStyleContext each.
constexpr std::wstring_view kBuildingSystemStyles[] = {
    L"VUN_PANEL_STYLES", L"VUN_DEVICE_STYLES", L"VUN_SCHEMATICSYMBOL_STYLES", L"VUN_SCHEMATICPIPEFITTING_STYLES"};

// The value becomes the index of ZelDiImpElecSystemDefContext, which hands it to the plug-in's
// validateStyle and returns it as systemKind. Zero is kept as the mark of a row that is not
// electrical.
enum ElectricalSystem : int32_t { kNotElectrical = 0, kWires = 3, kCableTrays = 5, kConduits = 6 };

// A row gives one context without a class and one for each class.
struct SystemRow {
    std::wstring_view dictionaryKey;
    Text displayText;
    std::array<const wchar_t*, 2> classNames;
    ElectricalSystem electricalSystem = kNotElectrical;
};
// One key can stand in several rows, and each matching row adds its contexts. With all classes
// registered, VUN_ELECSYSTEMDEFS yields six, two for each of its three rows, while
// VUN_DUCTSYSTEMDEFS yields three from a single row. Unfilled class slots are null.
constexpr SystemRow kSystems[] = {
    {L"VUN_ELECSYSTEMDEFS", Text::ConduitSystem, {L"VunDbConduit"}, kConduits},
    {L"VUN_ELECSYSTEMDEFS", Text::ElectricalSystem, {L"VunDbWire"}, kWires},
    {L"VUN_ELECSYSTEMDEFS", Text::CableTraySystem, {L"VunDbCableTray"}, kCableTrays},
    {L"VUN_DUCTSYSTEMDEFS", Text::DuctSystem, {L"VunDbDuctFlex", L"VunDbDuct"}},
    {L"VUN_PIPESYSTEMDEFS", Text::PipeSystem, {L"VunDbPipeFlex", L"VunDbPipe"}},
    {L"VUN_SCHEMATICSYSTEMDEFS", Text::SchematicSystem, {L"VunDbSchematic"}},
    {L"VUN_PLUMBINGSYSTEMDEFS", Text::PlumbingSystem, {L"VunDbSchematicPipe"}},
};

struct RoutingRow {
    std::wstring_view dictionaryKey;
    Text displayText;
    std::array<const wchar_t*, 3> classNames;
};
constexpr RoutingRow kRoutingPreferences[] = {
    {L"VUN_CONDUIT_PARTCATPREF_STYLES", Text::ConduitPreference, {L"VunDbConduit", L"VunDbConduitFitting"}},
    {L"VUN_DUCT_PARTCATPREF_STYLES", Text::DuctPreference, {L"VunDbDuct", L"VunDbDuctFlex", L"VunDbDuctFitting"}},
    {L"VUN_PIPE_PARTROUTINGPREFERENCES_STYLES",
     Text::PipePreference,
     {L"VunDbPipe", L"VunDbPipeFlex", L"VunDbPipeFitting"}},
};

// Skips the null slots of a shorter row as well as names whose class is not registered at this
// moment, so the result can be empty. The order of the names is kept.
template <size_t Count>
XoArray<XoRxClass*> registeredClasses(const std::array<const wchar_t*, Count>& names) {
    XoArray<XoRxClass*> classes;
    for (const wchar_t* name : names)
        if (XoRxClass* found = name ? xorxFindClass(name) : nullptr)
            classes.append(found);
    return classes;
}

// The context without a class comes first and is the only one given the row's display text. The
// others differ by their object class.
void appendSystemContexts(const ZelStyleRegisterData& record, const SystemRow& row, Contexts& contexts) {
    const ZelRmCString text = zelText(row.displayText);
    const bool isElectrical = row.electricalSystem != kNotElectrical;
    if (isElectrical)
        contexts.push_back(std::make_unique<ZelDiImpElecSystemDefContext>(record, text, row.electricalSystem));
    else
        contexts.push_back(std::make_unique<ZelDiImpSystemDefContext>(record, text));
    for (XoRxClass* served : registeredClasses(row.classNames)) {
        if (isElectrical)
            contexts.push_back(std::make_unique<ZelDiImpElecSystemDefContext>(record, row.electricalSystem, *served));
        else
            contexts.push_back(std::make_unique<ZelDiImpSystemDefContext>(record, *served));
    }
}

}  // namespace

// Tries each table in turn and appends what matches, so the order of the blocks and rows is the
// order of the contexts returned. Class lookups happen during the call, so system classes
// registered later get no context from an earlier result.
Contexts zelCreateStyleContexts(const ZelStyleRegisterData& record) {
    const std::wstring_view key = record.getKey();
    Contexts contexts;
    if (key == kMemberStyles)
        for (const wchar_t* name : kMemberNames)
            contexts.push_back(std::make_unique<ZelDiImpStructuralMemberContext>(record, name));
    // The loop must not stop at the first match, or the wire and cable tray rows would never be
    // reached.
    for (const SystemRow& row : kSystems)
        if (key == row.dictionaryKey)
            appendSystemContexts(record, row, contexts);
    for (const RoutingRow& row : kRoutingPreferences)
        if (key == row.dictionaryKey) {
            // Names are passed on instead of classes, because the routing context looks them up
            // itself at each test. A class that is not yet registered therefore stays in the list;
            // only the null slots are dropped, as in the conduit row with its two names.
            ZelRmCStringArray classNames;
            for (const wchar_t* name : row.classNames)
                if (name)
                    classNames.append(name);
            contexts.push_back(
                std::make_unique<ZelDiImpRoutingPreference>(record, classNames, zelText(row.displayText)));
        }
    for (const std::wstring_view styles : kBuildingSystemStyles)
        if (key == styles)
            contexts.push_back(std::make_unique<ZelDiImpWBXStyleContext>(record));
    // A kind that matched none of the tables gets a plain context, provided that the add table has
    // a row for it. The emptiness test keeps kinds handled above from getting a second, general
    // one.
    if (contexts.empty() && ZelDiAddTable::find(key))
        contexts.push_back(std::make_unique<ZelDiImpStyleContext>(record));
    return contexts;
}
