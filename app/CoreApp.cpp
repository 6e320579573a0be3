/*
 * Connects the library's features to the host and takes them out again. addServiceDependencies
 * creates the shared services or adds a dependency on them, and init then attaches grips, menus,
 * packaging and reactors. The services have to exist before init and last until unload is done,
 * because installPackaging and removePackaging reach the bundlor manager through them. Command
 * groups come from two tables: one goes through the base class to the host at once, the other
 * waits in m_heldGroups until registerHeldCommandGroups is called.
 */
#include "app/CoreApp.h"

#include "app/Components.h"
#include "app/CoreServices.h"
#include "app/DialogPositions.h"
#include "app/Entry.h"
#include "app/documents/CoreDocumentData.h"
#include "app/subsystems/Blocks.h"
#include "app/subsystems/Commands.h"
#include "app/subsystems/Export.h"
#include "app/subsystems/Graphics.h"
#include "app/subsystems/Layers.h"
#include "app/subsystems/Layout.h"
#include "app/subsystems/Masks.h"
#include "app/subsystems/Profiles.h"
#include "app/subsystems/Schedule.h"
#include "app/subsystems/Styles.h"
#include "app/subsystems/Tools.h"
#include "base/app/ClassGroups.h"
#include "base/grip/GripManager.h"
#include "host/ap/DocumentManager.h"
#include "host/db/entities/Entity.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Variables.h"
#include "host/rx/DynamicLinker.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/ContextMenus.h"
#include "util/ClassAnnouncement.h"
#include "util/dialogs/HostDialogs.h"
#include "util/images/CommonImages.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelCoreApp, ZelAppQpo, nullptr)

namespace {

// Ids of texts that zelText looks up.
constexpr int32_t kDescription = 12280, kProductObjects = 11854, kHostObjects = 12036;

using CommandGroupFactory = std::unique_ptr<ZelUiCmd> (*)();
// createCommandGroups calls these factories in this order. A factory may return null, and its
// group is then left out.
constexpr CommandGroupFactory kCommandGroups[] = {&newObjRelGraphCommands, &newVersionInfoCommands,
                                                  &newCourtesyMessageCommands, &newExportToMorvaneCommands,
                                                  &newPurgeCommands};

// Registered only when another module of the product family asks for them.
constexpr CommandGroupFactory kHeldCommandGroups[] = {
    &newPolygonCommands,         &newScheduleDataCommands,   &newProfileDefCommands,
    &newMaskBlockCommands,       &newMvBlockDefCommands,     &newLayoutGrid2dCommands,
    &newLayoutGrid3dCommands,    &newLayoutCurveCommands,    &newHelpLinkCommands,
    &newDraftingToolCommands,    &newAnchorCommands,         &newEntRefCommands,
    &newConnectionGraphCommands, &newMaterialDefCommands,    &newEditInPlaceProfileCommands,
    &newPlineExtCommands,        &newIsolateObjectsCommands, &newEntityCommands,
    &newZelCoreCommands};

// addDefinitionRegistrations puts these class names in the group named by the text kHostObjects,
// and those of kProductClasses in the one named by kProductObjects.
constexpr const wchar_t* kHostClasses[] = {L"XoDb2dPolyline",
                                           L"XoDb2LineAngularDimension",
                                           L"XoDb3dPolyline",
                                           L"XoDb3dSolid",
                                           L"XoDb3PointAngularDimension",
                                           L"XoDbAlignedDimension",
                                           L"XoDbArc",
                                           L"XoDbArcDimension",
                                           L"XoDbAttributeDefinition",
                                           L"XoDbBlockReference",
                                           L"XoDbCircle",
                                           L"XoDbDgnReference",
                                           L"XoDbDiametricDimension",
                                           L"XoDbDimension",
                                           L"XoDbDwfReference",
                                           L"XoDbEllipse",
                                           L"XoDbFace",
                                           L"XoDbFcf",
                                           L"XoDbFrame",
                                           L"XoDbHatch",
                                           L"XoDbHelix",
                                           L"XoDbLeader",
                                           L"XoDbLight",
                                           L"XoDbLine",
                                           L"XoDbMInsertBlock",
                                           L"XoDbMLeader",
                                           L"XoDbMline",
                                           L"XoDbMText",
                                           L"XoDbOrdinateDimension",
                                           L"XoDbPdfReference",
                                           L"XoDbPoint",
                                           L"XoDbPolyFaceMesh",
                                           L"XoDbPolygonMesh",
                                           L"XoDbPolyline",
                                           L"XoDbProxyEntity",
                                           L"XoDbRadialDimension",
                                           L"XoDbRasterImage",
                                           L"XoDbRay",
                                           L"XoDbRegion",
                                           L"XoDbRotatedDimension",
                                           L"XoDbShape",
                                           L"XoDbSolid",
                                           L"XoDbSpline",
                                           L"XoDbSubDMesh",
                                           L"XoDbSurface",
                                           L"XoDbTable",
                                           L"XoDbText",
                                           L"XoDbTrace",
                                           L"XoDbViewport",
                                           L"XoDbXline"};
constexpr const wchar_t* kProductClasses[] = {L"ZelDbPolygon",      L"ZelDbLayoutCurve", L"ZelDbLayoutGrid2d",
                                              L"ZelDbLayoutGrid3d", L"ZelDbHolder",      L"ZelDbMvBlockRef"};

}  // namespace

ZelCoreApp::ZelCoreApp(void* appId) : ZelAppQpo(appId, kZelCoreName, &zelCoreInstance, L"ZelCore") {}
ZelCoreApp::~ZelCoreApp() = default;

void ZelCoreApp::requiredBaseModules(ZelRmCStringArray& names) {
    names.append(L"ZelBase80");
    names.append(L"ZelBaseEx80");
}
void ZelCoreApp::requiredHostModules(ZelRmCStringArray& names) {
    names.append(L"XoHostEditor");
    names.append(L"XoHostGraphics");
}
void ZelCoreApp::requiredModelerModules(ZelRmCStringArray& names) {
    names.append(L"ZelSolidModeler80");
}
void ZelCoreApp::appDescription(ZelRmCString& text) {
    text = zelText(kDescription);
}

// The base class goes first. If it fails, its status is returned and no dependency on the core
// services is added, so there is none to give back.
ErrorStatus ZelCoreApp::addServiceDependencies() {
    const ErrorStatus status = ZelAppQpo::addServiceDependencies();
    return status == ErrorStatus::Ok ? zelCreateCoreServices(name().c_str()) : status;
}

// Runs in the opposite order to addServiceDependencies: the core services are released before the
// base class drops what it depends on.
ErrorStatus ZelCoreApp::removeServiceDependencies() {
    zelReleaseCoreServices();
    return ZelAppQpo::removeServiceDependencies();
}

static void readGripColours() {
    const XoRxVariablesDictionary& variables = *XoRxVariablesDictionary::theDictionary();
    ZelGripManager& manager = ZelGripManager::instance();
    // The manager's present colours are passed as defaults, so a variable that isn't defined
    // leaves its colour unchanged. If only GRIPHOT is defined, the hover colour stays the same and
    // the hot colour changes.
    manager.setColors(variables.getInt16(L"GRIPHOVER", static_cast<int16_t>(manager.hoverColor())),
                      variables.getInt16(L"GRIPHOT", static_cast<int16_t>(manager.hotColor())));
}

// An edit is stored in its drawing, so it may still be running from before the module was last unloaded.
static void resumeRunningEdits() {
    const XoApDocManager* const documents = xoapDocManager();
    if (!documents)
        return;
    // Documents for which there is no data of this library are skipped.
    for (XoApDocument* const document : documents->documents())
        if (ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document)) {
            beginInplaceEdit(document->database(), *data);
            attachEditInViewMessage(document->database());
        }
}

// The steps are independent: if one fails, the others still run.
ErrorStatus ZelCoreApp::init() {
    if (XoRxDynamicLinker* linker = xorxDynamicLinker())
        linker->declareApplication(appId());
    m_commonImages = std::make_shared<ZelCommonImages>();
    readDialogPositions();
    installContextMenu();
    // The argument reads backwards: init passes false and unload passes true.
    setLayerKeyCallbacks(false);

    readGripColours();
    addScheduleDataGrips();
    addObjectAnchorGrips();
    addInPlaceProfileGrips();
    addMvBlockGrips();
    addPolygonGrips();
    addLayoutCurveGrips();
    attachMvBlockSelectGrip();

    installPackaging();
    addTemporaryConstraintRemover();
    addConstraintBarExtension();
    registerHostDialogRecords();
    m_profileReactor = newProfileManagerReactor();
    startStyleBrowser();
    registerStyleFacets();
    registerCounting();
    // Comes last, so that an edit taken up again finds the grips, handlers and reactors above
    // already in place.
    resumeRunningEdits();
    return ErrorStatus::Ok;
}

ErrorStatus ZelCoreApp::unload() {
    unregisterCounting();
    setLayerKeyCallbacks(true);
    removeContextMenu();
    detachMvBlockSelectGrip();
    removePackaging();
    removeTemporaryConstraintRemover();
    removeConstraintBarExtension();
    // Deletes the groups that no module asked for. Those that were asked for have moved to the
    // base class, and unregisterCommands deals with them.
    m_heldGroups.clear();
    // A reactor detaches itself from the host when it is destroyed, so dropping the last reference
    // is enough.
    m_profileReactor.reset();
    stopStyleBrowser();
    releaseStyleSources();
    stopVisualCompare();
    m_commonImages.reset();
    return ErrorStatus::Ok;
}

void ZelCoreApp::installContextMenu() {
    // Registers the class with the host's runtime type system before the first object of it is
    // made.
    ZelEdUiContext::rxInit();
    m_contextMenu = std::make_unique<ZelEdUiContext>();
    // The menu is tied to the entity base class rather than to one kind of entity. The host keeps
    // a raw pointer, so removeContextMenu has to name the same class and the same menu object.
    xoedAddObjectContextMenu(XoDbEntity::desc(), m_contextMenu.get(), appId());
}

void ZelCoreApp::removeContextMenu() {
    // The host must let go of the menu before the reset deletes it. The test makes a second call,
    // or one without installContextMenu, do nothing.
    if (m_contextMenu)
        xoedRemoveObjectContextMenu(XoDbEntity::desc(), m_contextMenu.get());
    m_contextMenu.reset();
}

void ZelCoreApp::installPackaging() {
    // A host without services gives null here. The two steps that need the bundlor manager are
    // then skipped, but registerBundlorHandlers still runs.
    if (const ZelCoreServices* services = zelCoreServices()) {
        addExportPackaging(*services->bundlorManager());
        // The manager is given the address of a member, so this object has to stay alive and in
        // place until removePackaging takes the handler back.
        services->bundlorManager()->addCreationNotificationHandler(&m_creationHandler);
    }
    registerBundlorHandlers();
}

void ZelCoreApp::removePackaging() {
    // Undoes installPackaging starting from its last step, so the general handlers go before those
    // of the manager.
    unregisterBundlorHandlers();
    if (const ZelCoreServices* services = zelCoreServices()) {
        removeExportPackaging(*services->bundlorManager());
        services->bundlorManager()->removeCreationNotificationHandler(&m_creationHandler);
    }
}

void ZelCoreApp::createCommandGroups() {
    // Nothing reaches the host yet. addCommandGroup takes ownership of the released pointer, and
    // registerCommandGroups, which the base class calls next, does the registering.
    for (const CommandGroupFactory make : kCommandGroups)
        if (std::unique_ptr<ZelUiCmd> group = make())
            addCommandGroup(group.release());
    // These groups stay out of the base class's list, so registerCommandGroups doesn't see them.
    for (const CommandGroupFactory make : kHeldCommandGroups)
        if (std::unique_ptr<ZelUiCmd> group = make())
            m_heldGroups.push_back(std::move(group));
}

ErrorStatus ZelCoreApp::registerHeldCommandGroups() {
    XoEdCommandStack* stack = xoedCommandStack();
    ZelUiCmdMgr* manager = zelCommandGroupManager();
    // Tested before the list is emptied, so a call that comes too early loses nothing and can be
    // repeated.
    if (!stack || !manager)
        return ErrorStatus::InvalidInput;
    // The exchange empties m_heldGroups before the first group is registered, and the loop runs
    // over the vector taken out. If all 19 factories gave a group, the first call registers 19 and
    // a second one finds none, so no group is registered twice.
    for (std::unique_ptr<ZelUiCmd>& held : std::exchange(m_heldGroups, {})) {
        ZelUiCmd* const group = held.release();
        // Goes before registerCommands because it sets the group's m_application. It also takes
        // ownership, which leaves no gap in which a group has no owner while its commands are
        // being registered.
        addCommandGroup(group);
        // Registers just this group. Calling registerCommandGroups instead would register the
        // groups already in the host a second time.
        group->registerCommands(stack, name().c_str());
        manager->addCommandGroup(group);
    }
    return ErrorStatus::Ok;
}

void ZelCoreApp::addDefinitionRegistrations() {
    // The same text names the definition dictionaries and the class group of the product's own
    // objects, so it is looked up once.
    const ZelRmCString productObjects = zelText(kProductObjects);
    registerDefinitionDictionaries(productObjects.c_str());
    for (const wchar_t* name : kHostClasses)
        ZelClassGroups::instance().add(zelText(kHostObjects), name);
    for (const wchar_t* name : kProductClasses)
        ZelClassGroups::instance().add(productObjects, name);
}

void ZelCoreApp::removeDefinitionRegistrations() {
    unregisterDefinitionDictionaries();
}
