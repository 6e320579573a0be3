/*
 * Runs the interaction that creates an object: prepares it in its automation wrapper, shows it in
 * the properties palette, lets the derived class drag it, and then gives the palette its former
 * object back. Changes in the palette arrive in OnChanged, which interrupts the drag, while
 * changes by the jig go out through reportChange. The object must be initialised before the drag,
 * by run or by setFromObject. The latter also sets m_sourceObjectId, which turns off saving the
 * settings and makes addToDrawing copy the source's attached data.
 */
#include "ui/prompts/create/PromptCreate.h"

#include "base/app/VariableNames.h"
#include "base/automation/ObjectCopy.h"
#include "base/automation/Palette.h"
#include "base/data/Append.h"
#include "base/entity/DbEntity.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/CommandRunner.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/SysVarStack.h"

namespace {

// The variable holds a set of bits, and either of the two is enough. If it can't be read, the
// answer is no.
bool isScriptRunning() {
    int activity = 0;
    return Zelu::getSysVar(Zel::Variable::kCommandActivity, activity) == Volo::ErrorStatus::Ok &&
           (activity & (XoEdActivity::Script | XoEdActivity::Lisp));
}

// For the length of a scope, tells the palette that objects of this class are being created, and the base library that
// a creation drag is running.
class CreationDrag {
public:
    // The former value must be read before the body overwrites it. Its initialiser uses the two
    // members declared before it, so their order matters.
    explicit CreationDrag(const XoRxClass* entityClass)
        : m_className(entityClass->name()),
          m_database(xodbWorkingDatabase()),
          m_former(ZelPalette::instance().classValue(m_className, m_database)) {
        constexpr int32_t kBeingCreated = 2;
        ZelPalette::instance().setClassValue(m_className, m_database, kBeingCreated);
        zelBaseSetOutputMode(zelBaseSession(), ZelBaseSession::kCreationDrag, true);
    }
    ~CreationDrag() {
        zelBaseSetOutputMode(zelBaseSession(), ZelBaseSession::kCreationDrag, false);
        if (m_former != 0)  // if there was no previous value, the new one stays
            ZelPalette::instance().setClassValue(m_className, m_database, m_former);
    }
    // The destructor of a copy would end the drag state while the drag is still running.
    CreationDrag(const CreationDrag&) = delete;
    CreationDrag& operator=(const CreationDrag&) = delete;

private:
    const wchar_t* m_className;
    XoDbDatabase* m_database;
    int32_t m_former;
};

}  // namespace

// The document is fixed here, so addToDrawing keeps using it even if another one becomes current.
ZelUiPromptCreate::ZelUiPromptCreate(XoRxClass* entityClass, const XoGuid& wrapperClass, const XoGuid& typedInterface)
    : m_preparations(xodbWorkingDatabase()), m_entityClass(entityClass), m_document(xoapDocManager()->curDocument()) {
    AddRef();  // the command owns this object; releasing a COM reference must never delete it
    m_created = createObjectWrapper(m_document, this, wrapperClass, typedInterface);
}

ZelUiPromptCreate::~ZelUiPromptCreate() {
    releaseObjectWrapper(m_created);
}

void ZelUiPromptCreate::run(bool initialises, bool usesPalette) {
    const bool isShown = usesPalette && isPropertiesPaletteShown();
    const bool isAnchored = usesPalette && isPropertiesPaletteAnchored();
    // Must come before needsWarning is computed: with usesPalette cleared, the dialog can't hold
    // up a script.
    if (isAnchored && isScriptRunning())
        usesPalette = false;
    const bool needsWarning = usesPalette && isShown && isAnchored;
    if (needsWarning && showPropertyPaletteAnchoredDialog() == kDontCreate)
        return;
    if (initialises)
        initialise();
    if (!m_created.base)
        return;
    XoComPtr<IUnknown> shownBefore = queryPropertiesPaletteObject(m_created.typed.get(), usesPalette && !needsWarning);
    {
        // The inner scope ends the drag state before the palette gets its former object back.
        const CreationDrag drag(m_entityClass);
        doDrag();
    }
    exchangePropertiesPaletteObject(shownBefore);
}

// The order matters: saved settings go on top of the defaults, prepareHook can adjust both, and
// the snapshot comes last so that these steps don't count as changes by the user.
void ZelUiPromptCreate::initialise() {
    prepareObject();
    loadSaveSettings(true);
    prepareHook();
    if (m_created.wrapper)
        setPropertiesPaletteObject(m_created.wrapper.get());
    snapshotSettings();
}

// Since the object is initialised first, a failed copy leaves it with its defaults and
// m_sourceObjectId unchanged. Sources of a derived class are accepted too. Initialising again in
// run would put defaults over the copied properties.
void ZelUiPromptCreate::setFromObject(XoDbObjectId id) {
    initialise();
    const ZelObjExPtr<ZelDbEntity> source(id, XoDb::OpenMode::ForRead);
    const auto object = objectAs<ZelDbEntity>();
    if (!source || !object || !source->isKindOf(m_entityClass) ||
        object->copyFrom(source.get()) != Volo::ErrorStatus::Ok)
        return;
    afterMatch(*source, *object);
    reportChange();
    m_sourceObjectId = id;
}

XoDbEntity* ZelUiPromptCreate::entity() const {
    return objectAs<XoDbEntity>().get();  // the wrapper keeps the object alive
}

void ZelUiPromptCreate::prepareObject() {
    const auto object = objectAs<ZelDbEntity>();
    const ZelRmCString layerKey(object ? object->layerKeyName() : nullptr);
    // A missing object leads to an empty key as well, so the lines below can rely on the object.
    if (layerKey.isEmpty())
        return;
    // The defaults include the current layer, so the layer key must be applied after them.
    object->setDatabaseDefaults(xodbWorkingDatabase());
    Zel::applyLayerKey(*object, layerKey.c_str(), xodbWorkingDatabase());
}

void ZelUiPromptCreate::loadSaveSettings(bool loads) {
    if (loads || m_sourceObjectId.isNull())
        loadSaveBoundSpaces(loads, toolName(), m_created.wrapper.get(), m_boundSpaces);
}

void ZelUiPromptCreate::snapshotSettings() {
    getBoundSpaces(m_created.wrapper.get(), m_boundSpaces);
}

HRESULT ZelUiPromptCreate::OnChanged(int32_t propertyId) {
    refreshProperty(propertyId);
    return interruptForPaletteChange(m_document);
}

// S_FALSE refuses the edit. Only the location is refused, as the cursor would overwrite it at
// once.
HRESULT ZelUiPromptCreate::OnRequestEdit(int32_t propertyId) {
    return propertyId == ZelProperty::kLocation ? S_FALSE : S_OK;
}

void ZelUiPromptCreate::refreshProperty(int32_t propertyId) {
    if (propertyId == ZelProperty::kAny)
        return;
    if (const auto shown = ZelPalette::instance().handler(L"", propertyId).query<IZelPaletteRefresh>())
        shown->refresh();
}

void ZelUiPromptCreate::reportChange(int32_t propertyId) const {
    if (m_created.base)
        m_created.base->modified(propertyId);
}

void ZelUiPromptCreate::reportChange() const {
    if (const auto object = m_created.base.query<IVoloBaseObject>())
        object->modified();
}

// The source's data can only be copied once the new object has its id. If the copier can't be
// created, the object stays placed and the result is still Ok.
Volo::ErrorStatus ZelUiPromptCreate::addToDrawing(std::unique_ptr<XoDbEntity> entity, XoDbObjectId& id) const {
    ZelDocLockWrite access(m_document);
    access.lock(true);
    const Volo::ErrorStatus status = Zel::appendToCurrentSpace(std::move(entity), &id, m_document->database());
    if (status != Volo::ErrorStatus::Ok || m_sourceObjectId.isNull())
        return status;
    XoComPtr<IZelObjectCopy> copier;
    CoCreateInstance(XoIds::kObjectCopyClass, 1, IZelObjectCopy::kIid, copier.receive());
    if (copier)
        copier->copyData(m_sourceObjectId, id);
    return Volo::ErrorStatus::Ok;
}
