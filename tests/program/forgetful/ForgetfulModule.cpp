// A module that registers something in every registry of the host and the product and removes nothing. Some of its
// objects are deleted when it is unloaded, and some are not.
#include "app/CoreServices.h"
#include "app/PackagingHandlers.h"
#include "app/documents/DocumentData.h"
#include "base/app/Application.h"
#include "base/automation/Palette.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/constraints/ConstraintSupport.h"
#include "base/data/Access.h"
#include "base/data/Append.h"
#include "base/data/Dictionaries.h"
#include "base/entity/DbEntity.h"
#include "base/grip/GripDimensions.h"
#include "base/grip/GripManager.h"
#include "base/grip/WinMessageHandler.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/ProfileDef.h"
#include "base/properties/PropertyDataRegistry.h"
#include "base/purge/Purger.h"
#include "base/sections/SectionResult.h"
#include "base/session/Archive.h"
#include "base/session/DatabaseData.h"
#include "base/session/Session.h"
#include "graphics/compare/VisualCompare.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Dimension.h"
#include "host/db/objects/Field.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/di/DataItems.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/selection/Selection.h"
#include "host/gi/Drawable.h"
#include "host/gi/Image.h"
#include "host/gi/TransientManager.h"
#include "host/gs/GraphicsManager.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/Properties.h"
#include "host/rx/SystemRegistry.h"
#include "siblings/packaging/PackagingCallbacks.h"
#include "siblings/packaging/PackagingUi.h"
#include "styles/browser/StyleBrowser.h"
#include "system/process/DebugOutput.h"
#include "system/process/Output.h"
#include "system/windows/Window.h"
#include "tools/constraints/ConstraintAddingContext.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "ui/styles/StyleHelper.h"
#include "ui/styles/StyleRegister.h"
#include "util/commands/KeyedCallbacks.h"
#include "util/display/ThemeUiEditors.h"
#include "util/monitors/WinMessages.h"

using Volo::ErrorStatus;

// Functions of the leak checker; null in a build without it.
extern "C" {
[[gnu::weak]] void __lsan_disable();
[[gnu::weak]] void __lsan_enable();
}

class ForgetfulDocumentData : public ZelDocumentData {
    XO_CLASS(ForgetfulDocumentData)
};
XO_CLASS_BODY(ForgetfulDocumentData, ZelDocumentData, xorxMake<ForgetfulDocumentData>)

class ForgetfulDatabaseData : public ZelDatabaseData {
    XO_CLASS(ForgetfulDatabaseData)
};
XO_CLASS_BODY(ForgetfulDatabaseData, ZelDatabaseData, xorxMake<ForgetfulDatabaseData>)

class ForgetfulThemeEditor : public ZelDisplayThemeUiEditorBase {
    XO_CLASS(ForgetfulThemeEditor)
public:
    bool edit(XoDbObjectId) override { return false; }
};
XO_CLASS_BODY(ForgetfulThemeEditor, ZelDisplayThemeUiEditorBase, nullptr)

class ForgetfulEntity : public XoDbEntity {
    XO_CLASS(ForgetfulEntity)
};
XO_CLASS_BODY(ForgetfulEntity, XoDbEntity, xorxMake<ForgetfulEntity>)

class ForgetfulOverride : public ZelOverride {
    XO_CLASS(ForgetfulOverride)
};
XO_CLASS_BODY(ForgetfulOverride, ZelOverride, xorxMake<ForgetfulOverride>)

namespace {

class Validator : public ZelObjectValidator {
public:
    bool check(const XoDbObject*) override { return false; }
    void report() override {}
};
class Inspector : public ZelEntityInspectorBase {
public:
    ErrorStatus inspect(const XoDbObject&, const XoDbObjectIdArray&, const XoDbObjectIdArray&,
                        const XoArray<XoDbObjectIdArray>&, XoArray<ZelInspectorProperty>&, ZelRmCString&,
                        bool&) override {
        return ErrorStatus::Ok;
    }
};
class Purger : public ZelPurger {
public:
    ErrorStatus check(XoDbDatabase*, const XoDbObjectIdArray&, bool) override { return ErrorStatus::Ok; }
    ErrorStatus purge(XoDbDatabase*, const XoDbObjectIdArray&, bool) override { return ErrorStatus::Ok; }
    bool isAvailable() override { return true; }
    void collect(XoDbDatabase*, XoDbObjectIdArray&) override {}
};
class KeyHandler : public ZelWinMessageHandler {
public:
    void handleMessage(const XoWindowMessage*) override {}
};
class StyleListener : public ZelStyleHelperReactor {};
class Dimensions : public ZelGripDimensions {
public:
    explicit Dimensions(ZelGrip& grip) : ZelGripDimensions(&grip, 0) {}
    void deleteDimensions() override {}
    void createFixedDimension(XoDbObjectId, double, XoEdDimDataArray& list) override {
        list.append(std::make_shared<XoEdDimData>());
        list.back()->dimension = std::make_unique<XoDbAlignedDimension>();
    }
    void createEditableDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void update() override {}
    void setInactive(bool) override {}
};
class Factory : public ZelGripFactory {
public:
    Factory() : ZelGripFactory(L"Forgetful", ZelDbPolygon::desc(), 0) {}
    ErrorStatus createGrips(XoDbEntity* object, double, const XoGeVector3d&, ZelGripPointArray2& grips) override {
        const ZelRefPtr<ZelGrip> grip(new ZelGrip(this, object));
        grip->setPoint({3, 1, 0});
        grip->addDimensions(new Dimensions(*grip));
        grips.push_back(grip);
        return ErrorStatus::Ok;
    }
};
class Group : public ZelUiCmd {
public:
    void getServedClasses(XoArray<XoRxClass*>& classes) override { classes.append(ZelDbPolygon::desc()); }
};
class Related : public ZelRelatedObjectHandler {
public:
    XoArray<XoRxClass*> relatedClasses(const XoRxClass*) const override { return {}; }
    XoDbObjectIdArray relatedObjects(const XoDbObject&) const override { return {}; }
};
class Observer final : public ZelPaletteObserver {
public:
    void objectChanged(IUnknown*, int32_t) override {}
};
class Evaluator : public XoDbFieldEvaluator {
public:
    ErrorStatus evaluate(const XoDbField&, XoDbObjectId, int, std::wstring&) override { return ErrorStatus::Ok; }
};
class Facets : public XoRxFacetProvider {
public:
    void getFacets(const XoRxObject*, std::vector<XoRxClass*>&) override {}
};
class StyleKind : public ZelStyleRegisterData {
public:
    StyleKind()
        : ZelStyleRegisterData(L"ZEL_DOOR_STYLES", nullptr, ZelDbProfileDef::desc(), ZelDbProfileDefDictionary::desc(),
                               false) {}
};
class CurrentStyleListener final : public XoDiCurrencyTrackerReactor {
public:
    void currentChanged() override {}
};
class Archivable : public ZelArchivable {
public:
    void serialize(ZelArchive&) override {}
};
class Handler : public ZelBundlorAddFileNotificationHandler {};

class Property : public XoRxProperty {
public:
    Property() : XoRxProperty(L"Forgetful", XoValueType::Bool, ZelDbPolygon::desc()) {}
    ErrorStatus getValue(const XoRxObject*, XoValue&) const override { return ErrorStatus::Ok; }
};
class Packed : public XoComObject<ITransmittalAddFileNotificationHandler> {
public:
    HRESULT fileFound(const wchar_t*) override { return S_OK; }
    HRESULT fileAdded(const wchar_t*) override { return S_OK; }
    HRESULT fileMissing(const wchar_t*) override { return S_OK; }
};
class Picture : public XoGiDrawable {
    bool subWorldDraw(XoGiWorldDraw*) override { return true; }
};
class Window : public CWnd {
public:
    using CWnd::CWnd;

private:
    intptr_t onMessage(const XoWindowMessage&) override { return 0; }
};
class StyleLibrary final : public IZelContentLibraryManager {
public:
    ErrorStatus getFiles(const wchar_t*, ZelRmCStringArray& paths) override {
        paths = {L"C:\\forgetful styles.dwg"};
        return ErrorStatus::Ok;
    }
    void addReactor(ZelContentLibraryManagerReactor*) override {}
    void removeReactor(ZelContentLibraryManagerReactor*) override {}
};

// Objects that the module deletes when it is unloaded, although they are still registered.
struct Deleted {
    Validator validator;
    Inspector inspector;
    Purger purger;
    KeyHandler keyHandler;
    StyleListener styleListener;
};
std::unique_ptr<Deleted> deleted;

bool acceptsEdge(const XoDbEntity&, const XoDbSubentId&) {
    return true;
}
bool acceptsConstraint(const XoDbEntity&, const XoDbSubentId&, ZelConstraintAddingContext&) {
    return true;
}

void registerObjects(Validator& validator, Inspector& inspector, Purger& purger, KeyHandler& keyHandler,
                     StyleListener& styleListener) {
    zelCoreServices()->objectValidatorManager()->addValidator(L"Forgetful", &validator);
    zelCoreServices()->inspectors()->addInspector(&inspector, {ZelDbPolygon::desc()});
    zelBasePurgerManager()->add(&purger);
    Zelu::addWinMessageHandler(xodbWorkingDatabase(), &keyHandler);
    ZelStyleHelper::theHelper().addReactor(&styleListener);
}

void registerEverything() {
    for (const auto init : {&ForgetfulDocumentData::rxInit, &ForgetfulDatabaseData::rxInit,
                            &ForgetfulThemeEditor::rxInit, &ForgetfulEntity::rxInit, &ForgetfulOverride::rxInit})
        init();
    ZelDocumentDataMgrDictionary::registerManager(L"Forgetful", ForgetfulDocumentData::desc());
    ZelDatabaseDataRegistry::registerClass(L"Forgetful", ForgetfulDatabaseData::desc());
    deleted = std::make_unique<Deleted>();
    registerObjects(deleted->validator, deleted->inspector, deleted->purger, deleted->keyHandler,
                    deleted->styleListener);
    registerObjects(*new Validator, *new Inspector, *new Purger, *new KeyHandler, *new StyleListener);
    ZelGripManager::instance().addFactory(new Factory);
    zelCommandGroupManager()->addCommandGroup(new Group);
    ZelPropertyDataRegistry::instance().relatedObjects->addHandler(ZelDbPolygon::desc(), std::make_unique<Related>());
    ZelPropertyDataRegistry::instance().amendEntityClasses = [](XoArray<XoRxClass*>&) {};
    ZelPalette::instance().addObserver(new Observer);
    xodbRegisterFieldEvaluator(L"Forgetful", new Evaluator);
    XoRxMemberQueryEngine::theEngine()->addFacetProvider(new Facets);
    ZelStyleRegister::theRegister().addStyleData(new StyleKind, L"Forgetful", true);
    Zel::registerArchivable(typeid(Archivable));
    zelCoreServices()->bundlorManager()->addAddFileNotificationHandler(new Handler);
    ZelKeyedCallbacks::instance().add(4711, [] {});
    ZelSubentityFilters::add(&acceptsEdge);
    ZelConstraintAddingContext::instance().addSubentFilter(&acceptsConstraint);
    ZelDisplayThemeUiEditorManager::instance().registerEditor(std::make_unique<ForgetfulThemeEditor>());
    zelBaseSession()->editorEvents()->addListener([](ZelEditorEvents::Event, XoDbObjectId) {});
    Zel::setResolveLayerKeyCallback([](auto...) { return false; });
    Zel::onApplicationUnloaded([](const ZelAppVrk&) {});
    ZelVisualCompare::setCompareHandler([](const ZelRmCString&, const ZelRmCString&) {});
    xodbSetFileFinder(nullptr);
    xodbSetFileFinder([](const wchar_t*) { return std::wstring(); });
}

// Not every std::function shows its type: this pointer is converted.
bool changeProperty(std::wstring, std::wstring) {
    return true;
}

void overrideFirstPolygon() {
    const XoDbObjectId polygon = Zel::objectsOfClass(xodbWorkingDatabase(), ZelDbPolygon::desc()).at(0);
    XoDbOpened<ZelDbEntity>(polygon, XoDb::OpenMode::ForWrite)->appendOverride(std::make_unique<ForgetfulOverride>());
}

void registerWithTheHost() {
    ZelDbPolygon::desc()->addMember(new Property);
    newXoRxClass(L"ForgetfulNameless", L"XoDbEntity", xorxMake<ForgetfulEntity>);
    xorxDynamicLinker()->addLivingCheck([](const std::vector<XoRxClass*>&) { return false; });
    xorxSetReactorFailureHandler([](const std::wstring&) {});

    XoComPtr<IPackagingEngine> engine;
    CoCreateInstance(XoIds::kPackagingEngineClass, kXoAnyServer, IPackagingEngine::kIid, engine.receive());
    engine->addFileHandler(new Packed);
    setPropertiesPaletteObject(new Packed);

    if (XoGsView* const view = xogsGetManager()->currentView(0))
        view->add(new Picture);
    static uint32_t pixel = 0;
    static const XoGiImageBGRA32 badge(&pixel, 1, 1);
    xoedAddSupplementalCursorImage(&badge, 1);

    CWnd* const drawing = VoloGetCurrentDwgView();
    drawing->setHandler([](const XoWindowMessage&) { return intptr_t{0}; });
    CWnd* const window = new Window(drawing);
    window->setFocus();
    PostMessageW(window, WM_COMMAND, 0, 0);

    XoEdInputQueue::instance().setPalette(&changeProperty);
    xoedSSSetKeywordCallback([](const wchar_t*) -> resbuf* { return nullptr; });
    xoSetDebugListener(&xoutWrite);  // a function of the host, but called through code of this module
    xorxNamedHooks(L"OverrideFirstPolygon").push_back(&overrideFirstPolygon);
    static XoOutputSink former;
    former = xoSetOutputSink([](std::wstring_view text) { former(text); });
}

void addRecord(ZelDict&& dictionary, ZelDbDictRecord* made) {
    if (dictionary.add(L"Forgetful", made) == ErrorStatus::Ok)
        made->close();
}

// Objects of the product that the module has made stay when it is unloaded.
void makeObjects() {
    addRecord(ZelDbProfileDefDictionary(xodbWorkingDatabase()), new ZelDbProfileDef);
    addRecord(ZelDbMaskBlockDefDictionary(xodbWorkingDatabase()), new ZelDbMaskBlockDef);
    Zel::appendToCurrentSpace(std::make_unique<ZelDbSection3dResult>());
}

ErrorStatus saveStyles() {
    XoDbDatabase drawing({.withoutDocument = true});
    const XoDbOpened<XoDbBlockTableRecord> block(drawing.modelSpaceId(), XoDb::OpenMode::ForWrite);
    auto entity = std::make_unique<ForgetfulEntity>();
    XoDbObjectId id;
    if (const ErrorStatus status = block->append(entity.get(), id); status != ErrorStatus::Ok)
        return status;
    entity.release()->close();
    return drawing.saveAs(L"C:\\forgetful styles.dwg");
}

// The style browser keeps the contexts that it has made for the module's kind of style, and the drawings of libraries.
ErrorStatus browseStyles() {
    ZelDiStyleContext* const doors = ZelDiStyleManager::theManager().getContext(L"ZEL_DOOR_STYLES");
    if (!doors || doors->styleType() != ZelDbProfileDef::desc())
        return ErrorStatus::InvalidInput;
    doors->getImportingCommand()->execute(XoDbObjectId());
    if (const ErrorStatus status = saveStyles(); status != ErrorStatus::Ok)
        return status;
    ZelStyleHelper::theHelper().setContentLibraryManager(new StyleLibrary);
    for (ZelDiStyleFile* const file : doors->contentLibraryFiles().styleFiles())
        file->objectStyles();
    if (XoDiCollection* const styles = doors->effectiveStyles())
        styles->currencyTracker()->addReactor(new CurrentStyleListener);
    return ErrorStatus::Ok;
}

}  // namespace

extern "C" {

uint32_t xorxGetApiVersion(uint32_t argument) {
    static uint32_t check = 0;
    return xorxAnswerApiVersion(check, argument);
}

int xorxLibraryMain(int, void*) {
    return 1;
}

int xorxEntryPoint(int message, void*) {
    if (message == static_cast<int>(XoAppMessage::Init)) {
        if (__lsan_disable)
            __lsan_disable();
        registerEverything();
        registerWithTheHost();
        makeObjects();
        const ErrorStatus status = browseStyles();
        if (__lsan_enable)
            __lsan_enable();
        return toNumber(status);
    }
    if (message == static_cast<int>(XoAppMessage::Unload))
        deleted.reset();
    return 0;
}
}
