/*
 * Ties the keys of style dictionaries to the application, command, prompt key and option used for
 * adding objects with such styles, and finds a row by its key. The rows are constants with static
 * lifetime, so callers may keep the returned pointer and must not free it. Their values are
 * positional and have to follow the field order of ZelDiAddTableRow. System definitions are split
 * in two: the row "VUN_PIPESYSTEMDEFS" has no command, while "SYSDEF:VUN_PIPESYSTEMDEFS:VunDbPipe"
 * leads to "_VunPipeAdd".
 */
#include "ui/styles/AddTable.h"

#include <algorithm>

namespace {

// clang-format off
constexpr ZelDiAddTableRow kRows[] = {
    {L"ZelArchCore80", L"ZEL_CURTAIN_WALL_LAYOUT_STYLES", L"_ZelCurtainWallAdd", L"CurtainWallAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_CURTAIN_WALL_UNIT_STYLES", L"_ZelCwUnitAdd", L"CwUnitAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_DOOR_STYLES", L"_ZelDoorAdd", L"DoorAdd", L"StyleName", 0, ZelDiAddTableRow::kDoorOrWindow},
    {L"ZelArchCore80", L"ZEL_RAILING_STYLES", L"_ZelRailingAdd", L"RailingAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_ROOFSLAB_STYLES", L"_ZelRoofSlabAdd", L"RoofSlabAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_SLAB_STYLES", L"_ZelSlabAdd", L"SlabAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_SPACE_STYLES", L"_ZelSpaceAdd", L"SpaceAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_STAIR_STYLES", L"_ZelStairAdd", L"StairCreate", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_WALL_STYLES", L"_ZelWallAdd", L"WallAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_WINDOW_STYLES", L"_ZelWindowAdd", L"WindowAdd", L"StyleName", 0, ZelDiAddTableRow::kDoorOrWindow},
    {L"ZelArchCore80", L"ZEL_WINDOW_ASSEMBLY_STYLES", L"_ZelDoorWinAssemblyAdd", L"WinAssemblyAdd", L"StyleName", 0, ZelDiAddTableRow::kDoorOrWindow},
    {L"ZelArchCore80", L"ZEL_STRUCTURALMEMBER_STYLES:Beam", L"_BeamAdd", L"StructuralMemberAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_STRUCTURALMEMBER_STYLES:Brace", L"_BraceAdd", L"StructuralMemberAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_STRUCTURALMEMBER_STYLES:Column", L"_ColumnAdd", L"StructuralMemberAdd", L"StyleName", 0, 0},
    {L"ZelArchCore80", L"ZEL_DIM_STYLES", L"_ZelDimAdd", L"ZelDimensionPromptEx", L"StyleName", 1, 0},
    {L"ZelArchCore80", L"ZEL_ZONE_STYLES", L"_ZelZoneAdd", L"ZelUiPromptZoneCreateEx", L"StyleName", 1, 0},
    {L"ZelArchCore80", L"ZEL_DISPLAYTHEME_STYLES", L"_ZelDisplayThemeAdd", L"ZelDisplayThemeAdd", L"StyleName", 1, 0},
    {L"ZelUiSchedule80", L"ZEL_SCHEDULE_TABLE_STYLES", L"_ZelScheduleAdd", L"SchedTableCreateEx", L"Style name", 1, ZelDiAddTableRow::kNeverApplied},
    {L"ZelCore80", L"ZEL_POLYGON_STYLES", L"_ZelPolygonAdd", L"ZelPolygonAdd", L"StyleName", 2, 0},
    {L"ZelCore80", L"ZEL_MASKBLOCK_DEFS", L"_ZelMaskAdd", L"MaskBlockAdd", L"BlkDefName", 2, 0},
    {L"VunHvac80", L"VUN_ESPACE_STYLE", L"_VunESpaceAdd", L"ESpaceAdd", L"StyleName", 3, 0},
    {L"VunUiBldSrv80", L"VUN_LABELCURVE_STYLES", L"_VunLabelCurveAdd", L"LabelCurveAdd", L"Style", 3, 0},
    {L"VunElec80", L"VUN_PANEL_STYLES", L"_VunPanelAdd", L"PanelAdd", L"SymbolName", 4, 0},
    {L"VunElec80", L"VUN_DEVICE_STYLES", L"_VunDeviceAdd", L"DeviceAdd", L"SymbolName", 4, 0},
    {L"VunGuiBldSrv80", L"VUN_SCHEMATICSYMBOL_STYLES", L"_VunSymbolAdd", L"SchematicDeviceAdd", L"SymbolName", 8, 0},
    {L"VunPlumbing80", L"VUN_SCHEMATICPIPEFITTING_STYLES", L"_VunPlumbingFittingAdd", L"SchematicPipeFittingAdd", L"SymbolName", 7, 0},
    {L"VunGuiBldSrv80", L"VUN_SCHEMATICSYSTEMDEFS", nullptr, L"SchematicSystemDef", nullptr, 8, 0},
    {L"VunGuiBldSrv80", L"SYSDEF:VUN_SCHEMATICSYSTEMDEFS:VunDbSchematic", L"_SLineAdd", L"SchematicLineAdd", L"System", 8, 0},
    {L"VunPlumbing80", L"VUN_PLUMBINGSYSTEMDEFS", nullptr, L"PlumbingSystemDef", nullptr, 7, 0},
    {L"VunPlumbing80", L"SYSDEF:VUN_PLUMBINGSYSTEMDEFS:VunDbSchematicPipe", L"_VunPlumbingLineAdd", L"SchematicPipeAdd", L"SystemName", 7, 0},
    {L"VunElec80", L"SYSDEF:VUN_ELECSYSTEMDEFS:VunDbCableTray", L"_VunCableTrayAdd", L"CableTrayAdd", L"SystemDefName", 4, 0},
    {L"VunElec80", L"SYSDEF:VUN_ELECSYSTEMDEFS:VunDbConduit", L"_VunConduitAdd", L"ConduitAdd", L"SystemDefName", 4, 0},
    {L"VunElec80", L"SYSDEF:VUN_ELECSYSTEMDEFS:VunDbWire", L"_VunWireAdd", L"WireAdd", L"SystemName", 4, 0},
    {L"VunElec80", L"VUN_ELECSYSTEMDEFS:3", nullptr, L"ElectricalSystemDef", nullptr, 4, 0},
    {L"VunElec80", L"VUN_ELECSYSTEMDEFS:5", nullptr, L"CableTraySystemDef", nullptr, 4, 0},
    {L"VunElec80", L"VUN_ELECSYSTEMDEFS:6", nullptr, L"ConduitSystemDef", nullptr, 4, 0},
    {L"VunHvac80", L"VUN_DUCTSYSTEMDEFS", nullptr, L"DuctSystemDef", nullptr, 5, 0},
    {L"VunHvac80", L"SYSDEF:VUN_DUCTSYSTEMDEFS:VunDbDuct", L"_VunDuctAdd", L"DuctAdd", L"SystemDefName", 5, 0},
    {L"VunHvac80", L"SYSDEF:VUN_DUCTSYSTEMDEFS:VunDbDuctFlex", L"_VunDuctFlexAdd", L"DuctFlexAdd", L"FlexSystemName", 5, 0},
    {L"VunPipe80", L"VUN_PIPESYSTEMDEFS", nullptr, L"PipeSystemDef", nullptr, 6, 0},
    {L"VunPipe80", L"SYSDEF:VUN_PIPESYSTEMDEFS:VunDbPipe", L"_VunPipeAdd", L"PipeAdd", L"SystemDefName", 6, 0},
    {L"VunPipe80", L"SYSDEF:VUN_PIPESYSTEMDEFS:VunDbPipeFlex", L"_VunPipeFlexAdd", L"PipeFlexAdd", L"FlexSystemName", 6, 0},
    {L"VunElec80", L"VUN_CONDUIT_PARTCATPREF_STYLES", nullptr, L"Dummy", L"Dummy", 4, 0},
    {L"VunHvac80", L"VUN_DUCT_PARTCATPREF_STYLES", nullptr, L"Dummy", L"Dummy", 5, 0},
    {L"VunPipe80", L"VUN_PIPE_PARTROUTINGPREFERENCES_STYLES", nullptr, L"Dummy", L"Dummy", 6, 0},
};
// clang-format on

}  // namespace

// The whole key has to match, including the part after a colon. "ZEL_STRUCTURALMEMBER_STYLES:Beam"
// finds the row with "_BeamAdd", but the same key without ":Beam" gives null, because the table
// lists this dictionary only by Beam, Brace and Column. A row that is found can still have a null
// addCommand or styleOption, so callers check these before use.
const ZelDiAddTableRow* ZelDiAddTable::find(std::wstring_view contextKey) {
    // Compares characters, not addresses, because the left side is a string view; each row
    // therefore needs a contextKey that is not null. The search stops at the first match, so a
    // second row with the same key would never be reached. The keys are currently distinct, which
    // makes the position of a row irrelevant here; the place in sorted lists comes from its order
    // field.
    const auto* const row = std::find_if(std::begin(kRows), std::end(kRows),
                                         [&](const ZelDiAddTableRow& one) { return contextKey == one.contextKey; });
    // The end position lies one past the last row and must not be read, so it is turned into null.
    return row == std::end(kRows) ? nullptr : row;
}
