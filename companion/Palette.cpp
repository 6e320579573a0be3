#include "companion/Palette.h"

#include "base/entity/DbEntity.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputQueue.h"
#include "system/com/Automation.h"
#include "system/ui/UiScript.h"
#include "util/dialogs/PaletteDialog.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kDialog = L"ZelUiPropertiesPalette";

ZelCompanionPalette* theOne = nullptr;

// The pointer by which a wrapper is known, whichever interface it is handed over by.
XoComPtr<IUnknown> identityOf(IUnknown* wrapper) {
    return XoComPtr<IUnknown>(wrapper).query<IUnknown>();
}

bool putProperty(const XoComPtr<IUnknown>& wrapper, const std::wstring& property, const std::wstring& value) {
    const auto properties = wrapper.query<IDispatch>();
    int32_t id = 0;
    return properties && properties->idOfName(property, id) >= 0 && properties->put(id, value) >= 0;
}

// A wrapper around an object that somebody else made; null for kinds without one.
XoComPtr<IVoloBaseObject2> wrap(XoDbObject* object) {
    XoComPtr<IVoloBaseObject2> wrapper;
    if (const auto* const entity = xoCast<ZelDbEntity>(object))
        CoCreateInstance(entity->automationClass(), 1, IVoloBaseObject2::kIid, wrapper.receive());
    if (wrapper)
        wrapper->setObject(object);
    return wrapper;
}

// Of entities without a wrapper: what all have.
bool putTrait(XoDbEntity& entity, const std::wstring& property, const std::wstring& value) {
    constexpr struct {
        const wchar_t* name;
        ErrorStatus (*put)(XoDbEntity&, const std::wstring&);
    } kTraits[] = {
        {L"Layer", [](XoDbEntity& e, const std::wstring& text) { return e.setLayer(text.c_str()); }},
        {L"Linetype", [](XoDbEntity& e, const std::wstring& text) { return e.setLinetype(text.c_str()); }},
        {L"Color",
         [](XoDbEntity& e, const std::wstring& text) { return e.setColorIndex(XoVariant(text).toInt().value_or(-1)); }},
    };
    for (const auto& trait : kTraits)
        if (xoIsPropertyName(trait.name, property))
            return trait.put(entity, value) == ErrorStatus::Ok;
    return false;
}

bool changeEntity(XoDbObjectId id, const std::wstring& property, const std::wstring& value) {
    XoComPtr<IVoloBaseObject2> wrapper;
    if (const XoDbOpened<XoDbEntity> entity(id); entity)
        wrapper = wrap(entity.get());
    if (wrapper)
        return putProperty(identityOf(wrapper.get()), property, value);
    const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
    return entity && putTrait(*entity, property, value);
}

bool changeSelection(const std::wstring& property, const std::wstring& value) {
    XoDbObjectIdArray ids;
    Zelu::getPickfirstIds(ids);
    if (ids.isEmpty())
        return false;
    int changed = 0;
    xoedCommandRunner().runModeless(L"OPM_CHGPROP", [&] {
        for (const XoDbObjectId id : ids)
            changed += changeEntity(id, property, value);
    });
    xoapDocManager()->modelessInterrupt(xoapDocManager()->curDocument());
    return changed > 0;
}

// The user settles the properties of an object that a command is about to use: a script's answer names them as fields.
ErrorStatus editFreeObject(XoDbObject* object) {
    const XoComPtr<IVoloBaseObject2> wrapper = object ? wrap(object) : XoComPtr<IVoloBaseObject2>();
    if (!wrapper)
        return ErrorStatus::InvalidInput;
    XoUiQuestion question;
    question.kind = kDialog;
    for (const auto& [property, value] : XoUiScript::instance().ask(question).fields)
        putProperty(identityOf(wrapper.get()), property, value);
    return wrapper->getObject(object) >= 0 ? ErrorStatus::Ok : ErrorStatus::NotDone;  // the caller's again
}

}  // namespace

ZelCompanionPalette* ZelCompanionPalette::current() {
    return theOne;
}

ZelCompanionPalette::ZelCompanionPalette() {
    theOne = this;
    ZelPalette::instance().addObserver(this);
    ZelStyleHelper::theHelper().addReactor(this);
    XoEdInputQueue::instance().setPalette(
        [this](const std::wstring& property, const std::wstring& value) { return changeProperty(property, value); });
    XoApHostDialogService::instance().add(kDialog, [this](XoApHostDialogParams* record) {
        auto* const request = xoCast<ZelUiPropertiesPaletteParams>(record);
        return request ? answer(*request) : ErrorStatus::InvalidInput;
    });
}

ZelCompanionPalette::~ZelCompanionPalette() {
    XoApHostDialogService::instance().remove(kDialog);
    XoEdInputQueue::instance().setPalette({});
    ZelStyleHelper::theHelper().removeReactor(this);
    ZelPalette::instance().removeObserver(this);
    theOne = nullptr;
}

ErrorStatus ZelCompanionPalette::answer(ZelUiPropertiesPaletteParams& request) {
    using Request = ZelUiPropertiesPaletteParams;
    switch (request.request) {
        case Request::ShowObject:
            request.exchangedObject = show(request.object);
            break;
        case Request::ExchangeObject:
            request.exchangedObject = show(request.exchangedObject);
            break;
        case Request::SetCreatedObject:
            m_former = show(request.object);
            break;
        case Request::Open:
            isShown = true;
            break;
        case Request::QueryShown:
            request.isShown = isShown;
            break;
        case Request::QueryAnchored:
            request.isAnchored = isAnchored;
            break;
        case Request::EditObject:
            return editFreeObject(static_cast<XoDbObject*>(request.firstArgument));
        default:
            return ErrorStatus::InvalidInput;
    }
    return ErrorStatus::Ok;
}

// Answers what was shown before. For the object that is shown already that is the one before it.
XoComPtr<IUnknown> ZelCompanionPalette::show(const XoComPtr<IUnknown>& object) {
    const XoComPtr<IUnknown> identity = identityOf(object.get());
    return std::exchange(identity == m_object ? m_former : m_object,
                         identity == m_object ? XoComPtr<IUnknown>() : identity);
}

bool ZelCompanionPalette::changeProperty(const std::wstring& property, const std::wstring& value) {
    const XoComPtr<IUnknown> object = m_object;  // the change may end the command that creates it
    return object ? putProperty(object, property, value) : changeSelection(property, value);
}

void ZelCompanionPalette::objectChanged(IUnknown* wrapper, int32_t) {
    if (m_object && identityOf(wrapper) == m_object)
        ++m_updates;
}

void ZelCompanionPalette::creatingObjectChanged(IVoloBaseObject2* previous, IVoloBaseObject2*) {
    if (!previous || ZelStyleHelper::theHelper().isCreatingObject(previous))
        return;
    const XoComPtr<IUnknown> finished = identityOf(previous);
    if (m_former == finished)
        m_former.reset();
    if (m_object == finished)
        m_object = std::exchange(m_former, {});
}
