// Tests what the core module registers with the host when it is loaded.
#include <gtest/gtest.h>

#include <sstream>

#include "host/ap/HostSession.h"
#include "host/ed/CommandStack.h"
#include "system/registry/RegistryTree.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// Each parent, followed by the classes that the module derives from it. Indented lines continue the list above them.
constexpr const char* kClasses = R"(
XoApDocManagerReactor: ZelBaseDocumentReactor
XoApHostDialogParams: ZelDbMassElemParams ZelDisplayTabNotificationManagerParams ZelIconBitmapLoadIconParams
    ZelStreamBitmapFilledGetHandleParams ZelToolBaseApplyPropertyParams ZelToolBaseMethodsParams
    ZelToolScheduleTagGetValueParams ZelToolUtilsGetActiveToolScaleListParams
    ZelToolUtilsGetActiveToolSelectedScaleParams ZelToolUtilsIsToolActiveParams ZelToolUtilsMacroReplaceParams
    ZelUiCmdLayoutCurveSetLayoutCurveParams ZelUiCmdRedirectObsoleteParams ZelUiDlgGenerateSectionParams
    ZelUiDlgGenericDefIdParams ZelUiDlgHatchOverrideEditParams ZelUiDlgMaskBlockDefDictParams
    ZelUiDlgMaskBlockWSHTParams ZelUiDlgMaterialDefDictParams ZelUiDlgMvBlockDefDictParams
    ZelUiDlgNapkinSketchParams ZelUiDlgProfileDefDictParams ZelUiDlgProgressCancelParams
    ZelUiDlgPropertyDataExtParams ZelUiDlgPropertySetDefDictParams ZelUiDlgScheduleDataFormatDictParams
    ZelUiDlgScheduleRenumberParams ZelUiDlgSelectViewParams ZelUiDlgSymbolNameParams
    ZelUiPromptElevationLabelModifyParams ZelUiPromptGenericBlockModifyParams ZelUiPromptLayoutGrid2dModifyParams
    ZelUiPromptLayoutGrid3dModifyParams ZelUiPromptPolygonModifyParams ZelUiPropertiesPaletteParams
    ZelUiShowInforBalloonParams ZelUiShowInforBalloonParams2 ZelUiWshtEditScheduleDataParams
    ZelUiWshtTagWizardParams xodbMakeDrawingPreviewParams
XoApLongTransactionReactor: ZelBaseLongTransactionReactor
XoDbAnnotationScaleReactor: ZelAnnoScaleReactor
XoDbDatabaseReactor: ZelAnchorReactor ZelBlockRefDatabaseReactor ZelLMgrReactor ZelPsdAutoAttachObjectsRecorder
    ZelVisualStyleReactor
XoEdCommandReactor: ZelCommandReactorConstraintBase ZelCommandReactorDim ZelIsolationCommandReactorBase
XoEdCommandStackReactor: ZelCommandStackReactorProgressiveUpdate ZelCoreConstraintCommandStackReactor
XoEdInputPointMonitor: ZelAlignUcsToFaceMonitor ZelArrayMonitor ZelConstraintAddingPointMonitor
    ZelConstructionLineMonitor ZelDimAddingPointMonitor ZelFaceSelectionMonitor ZelGripEditModePointMonitor
    ZelInputPointMonitorShowLocalExtents ZelPointMonitorBoundaryDetect ZelPointMonitorLineworkSegment
    ZelPointMonitorProfile ZelPolygonProfileEdgeMonitor ZelSpatialTreePointMonitor ZelSubEntityHighlightMonitor
    ZelTrimByLineMonitor
XoEdUiContext: ZelEdUiContext
XoEditorReactor: ZelBaseEditorReactor
XoGiDrawable: ZelGsDrawable
XoRxDLinkerReactor: ZelRxDLinkerReactor
XoRxEventReactor: ZelLMgrEventReactor
XoRxObject: ZelBldgModelViewNodeData ZelDiStyleFacet ZelDisplayThemeUiEditorBase ZelDocumentData
    ZelDocumentDataMgr ZelDocumentDataMgrDictionary ZelSectionMergeCommonMaterialNode
XoRxService: ZelCoreServices ZelLMgrServices
ZelAppEditorServices: ZelAppEditorServicesVolo
ZelAppQpo: ZelCoreApp
ZelAppVrk: ZelAppQpo
ZelBldgModelViewNodeData: ZelBldgModelViewNodeDataDescription ZelBldgModelViewNodeDataPropSets
ZelCommandReactorConstraintBase: ZelCommandReactorAutoConstraint ZelCommandReactorDimConstraint
    ZelCommandReactorGeomConstraint
ZelCommandReactorDimConstraint: ZelCommandReactorDimConstraintAligned ZelCommandReactorDimConstraintAngular
    ZelCommandReactorDimConstraintDiameter ZelCommandReactorDimConstraintHorizontal
    ZelCommandReactorDimConstraintLinear ZelCommandReactorDimConstraintRadius
    ZelCommandReactorDimConstraintVertical
ZelCommandReactorGeomConstraint: ZelCommandReactorGeomConstraintCoincident
    ZelCommandReactorGeomConstraintCollinear ZelCommandReactorGeomConstraintConcentric
    ZelCommandReactorGeomConstraintEqual ZelCommandReactorGeomConstraintFix
    ZelCommandReactorGeomConstraintHorizontal ZelCommandReactorGeomConstraintParallel
    ZelCommandReactorGeomConstraintPerpendicular ZelCommandReactorGeomConstraintSmooth
    ZelCommandReactorGeomConstraintSymmetric ZelCommandReactorGeomConstraintTangent
    ZelCommandReactorGeomConstraintVertical
ZelDatabaseData: ZelDatabaseDataZelCore
ZelDocumentData: ZelDocumentDataZelCore
ZelEditDimension: ZelEditDimensionAngle ZelEditDimensionLength ZelEditDimensionLengthRotated
ZelEditStateGrip: ZelEditStateGripEditAttribute ZelEditStateGripEditAttributeJustification
    ZelEditStateGripEditViewBlock
ZelGrip: ZelGripInPlaceEditProfileInsertionPoint ZelGripLayoutCurveManualNodeAddRemove
    ZelGripLayoutCurveManualNodeDistance ZelGripLayoutCurveOffsetStartAndEnd ZelGripLayoutCurveRepeatNodeSpacing
    ZelGripLayoutCurveSpaceOutNodeAddRemove ZelGripLocation ZelGripMvBlockRefBase ZelGripMvBlockRefViewblockOffset
    ZelGripObjAnchorDetach ZelGripProfile ZelGripScheduleDataLocation
ZelGripAdditionalGraphics: ZelGripAdditionalGraphicsMvBlockRefLocation ZelGripAdditionalGraphicsObjAnchor
    ZelGripAdditionalGraphicsProfile ZelGripAdditionalGraphicsScheduleDataLocation
ZelGripConstrainToCircle: ZelGripConstrainToCircleSegment
ZelGripConstrainToLineRay: ZelGripConstrainToLineRayByValues
ZelGripConstrainToLineSegment: ZelGripConstrainToLineSegmentByValues
ZelGripConstrainToPlane: ZelGripConstrainLinearCurvesToPlane
ZelGripConstrainToXoDbCurve: ZelGripConstrainToXoDbCurveSegment
ZelGripConstraint: ZelGripConstraintCursorBased
ZelGripConstraintCursorBased: ZelGripConstrainToBody ZelGripConstrainToCircle ZelGripConstrainToLine
    ZelGripConstrainToLineRay ZelGripConstrainToLineSegment ZelGripConstrainToPlane
    ZelGripConstrainToPlaneLineCircle ZelGripConstrainToPlaneLineLine ZelGripConstrainToPolyline
    ZelGripConstrainToRadialRay ZelGripConstrainToSpacePlaneLineLine ZelGripConstrainToXoDbCurve
ZelGripDimensions: ZelGripDimensionsAngle ZelGripDimensionsEdge ZelGripDimensionsGridLengthString
    ZelGripDimensionsLength ZelGripDimensionsLengthWidth ZelGripDimensionsLengthWidthHeight
    ZelGripDimensionsPosition ZelGripDimensionsVertex
ZelGripDimensionsAngle: ZelGripDimensionsAngleDelta
ZelGripDimensionsGridLengthString: ZelGripDimensionsGridLengthStringDivideBy
    ZelGripDimensionsGridLengthStringManual ZelGripDimensionsGridLengthStringRepeat
ZelGripDimensionsLength: ZelGripDimensionsLengthDelta ZelGripDimensionsLengthScale
ZelGripDimensionsLengthDelta: ZelGripDimensionsLengthDeltaProjected
ZelGripLocation: ZelGripMvBlockRefLocation
ZelGripMvBlockRefAttributeBase: ZelGripMvBlockRefAttributeJustification ZelGripMvBlockRefAttributeLocation
    ZelGripMvBlockRefAttributeRotation ZelGripMvBlockRefAttributeWidth ZelGripMvBlockRefEditAttributeJustification
ZelGripMvBlockRefBase: ZelGripMvBlockRefAttributeBase ZelGripMvBlockRefEditAttributes
ZelGripMvBlockRefLocation: ZelGripMvBlockRefScaleRepLocation
ZelGripProfile: ZelGripProfileEdge ZelGripProfileVertex
ZelGripProfileEdge: ZelGripInPlaceEditProfileEdge ZelGripProfilePolygonEdge
ZelGripProfileVertex: ZelGripInPlaceEditProfileVertex ZelGripProfilePolygonVertex
ZelIsolationCommandReactorBase: ZelHideCommandReactor ZelIsolateCommandReactor ZelUnIsolateCommandReactor
ZelPointMonitorProfile: ZelPointMonitorProfileVertexAddRemove
ZelStreamPelkoHlr: ZelStream2dSection
ZelStreamVolo: ZelStreamAxisExtent ZelStreamBitmap ZelStreamClosestCurve ZelStreamCollectIfcGeometry
    ZelStreamCountEntity ZelStreamDisplayResolveOverlappingGraphics ZelStreamGrDraw ZelStreamNapkin
    ZelStreamPelkoHlr ZelStreamVisualFidelity
ZelStreamXoGi: ZelStreamGS
ZelUiShowInforBalloonParams2: ZelUiShowInforBalloonParams2Ex
ZelUiWshtEditScheduleDataContainerParams: ZelUiWshtEditScheduleDataContainerParams2
ZelUiWshtEditScheduleDataParams: ZelUiWshtEditScheduleDataArrayParams ZelUiWshtEditScheduleDataContainerParams
xodbMakeDrawingPreviewParams: xodbMakeXrefDrawingPreviewParams
xoedConstrBarVisibilityPE: ZelDbEntityConstrBarVisibilityPE
)";

// The commands of the core module, separated by blanks.
std::wstring coreCommands() {
    // A blank follows each name, also the last. Counting blanks therefore counts commands, and a
    // search for "ZelMvBlock " can't be satisfied by the beginning of a longer name.
    std::wstring names;
    // The command stack comes from a global function, so callers don't pass their session; they
    // call this while it is alive.
    for (const XoEdCommand* command : xoedCommandStack()->commands())
        if (std::wstring_view(command->groupName()) == L"ZelCore80")
            names += command->globalName() + std::wstring(L" ");
    // The names keep the order of the stack, and without a command of this group the result is
    // empty.
    return names;
}

}  // namespace

// Other modules find these classes by name.
TEST(CoreModule, RegistersItsRuntimeClassesUnderTheirParents) {
    // The test reads the list once from front to back. A word with a colon becomes the current
    // parent, and each word after it must be a class whose parent() is that one, until the next
    // colon.
    XoHostSession session;
    session.newDocument();
    // Without the module the lookups below would fail one after another and hide the cause, so the
    // test stops here and shows what the session printed.
    ASSERT_EQ(session.load(L"ZelCore.qpo"), ErrorStatus::Ok) << xoToUtf8(session.output());
    // Reading by words skips blanks and line breaks alike, so the lines and indents of the list
    // are only for the reader and the colon alone carries meaning.
    std::istringstream words(kClasses);
    // The list begins with a parent, which sets this before the first class is compared.
    const XoRxClass* parent = nullptr;
    // A word read this way has at least one character, so back() below is valid.
    for (std::string word; words >> word;) {
        // For example, "ZelGripProfile:" sets the parent, and ZelGripProfileEdge and
        // ZelGripProfileVertex are then compared with it. A class can stand in both roles:
        // ZelGripProfile is also listed under ZelGrip, so a longer chain is checked step by step.
        const bool isParent = word.back() == ':';
        if (isParent)
            word.pop_back();
        // Parents are looked up as well, so a missing one is reported by name. The classes listed
        // under it are then compared with the former parent, so one missing parent can cause
        // several failures.
        const XoRxClass* const record = xorxFindClass(xoFromUtf8(word).c_str());
        if (!record)
            ADD_FAILURE() << word << " is not registered";
        else if (isParent)
            parent = record;
        else
            EXPECT_EQ(record->parent(), parent) << word;
    }
}

// The core module is loaded alone first and then joined by the companion in the same session. The
// difference between the two lists shows that some commands wait for the companion.
TEST(CoreModule, RegistersMostCommandsOnlyOnRequest) {
    XoHostSession session;
    session.newDocument();
    ASSERT_EQ(session.load(L"ZelCore.qpo"), ErrorStatus::Ok);
    const std::wstring alone = coreCommands();
    // The number is exact: a command that the core module begins or ceases to register by itself
    // needs a change here. The names are printed on failure, so the odd one can be found.
    EXPECT_EQ(std::ranges::count(alone, L' '), 19) << xoToUtf8(alone);
    EXPECT_EQ(alone.find(L"ZelMvBlock "), std::wstring::npos);
    ASSERT_EQ(session.load(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    // The command appears in the group of the core module although loading the companion brought
    // it, as coreCommands() leaves out other groups.
    EXPECT_NE(coreCommands().find(L"ZelMvBlock "), std::wstring::npos);
}

// The names under the key limit what is registered in the core module's group, including commands
// that need no request: one name is left, where the core module alone gives 19 in the test above.
TEST(CoreModule, RegistersOnlyCommandsThatAdministratorAllows) {
    XoHostSession session;
    session.newDocument();
    // The entries are written before the module is loaded, because the list is checked directly
    // after the load. The second name is in lower case, and the expected result shows that no
    // command is registered for it.
    for (const wchar_t* name : {L"ZelVersion", L"zeldescript"})
        XoRegKey::make(XoRegRoot::User, L"Software\\Brennix\\Zel\\ZelCore80\\Commands").writeText(name, L"");
    // Only the companion is loaded by name, yet it brings commands of the core group with it.
    // Without the entries ZelMvBlock would be among them, as above.
    ASSERT_EQ(session.load(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    // The whole text is compared, so one more command of the group would fail the test.
    EXPECT_EQ(coreCommands(), L"ZelVersion ");
    ASSERT_EQ(session.unload(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    // The output is checked after unloading, so it covers messages from both steps; leaving out
    // commands must not cause a complaint at either.
    EXPECT_EQ(xoToUtf8(session.output()), "");
}
