#include "companion/Palette.h"

#include "companion/Properties.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/input/InputQueue.h"
#include "system/ui/UiScript.h"
#include "util/dialogs/PaletteDialog.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kDialog = L"ZelUiPropertiesPalette";

ZelCompanionPalette* theOne = nullptr;

// Returns the pointer that identifies a wrapper, whatever interface the argument has.
XoComPtr<IUnknown> identityOf(IUnknown* wrapper) {
    return XoComPtr<IUnknown>(wrapper).query<IUnknown>();
}

bool changeSelection(const std::wstring& property, const std::wstring& value) {
    XoDbObjectIdArray ids;
    Zelu::getPickfirstIds(ids);
    if (ids.isEmpty())
        return false;
    int changed = 0;
    xoedCommandRunner().runModeless(L"OPM_CHGPROP", [&] {
        for (const XoDbObjectId id : ids)
            changed += zelSetProperty(id, property, value);
    });
    xoapDocManager()->modelessInterrupt(xoapDocManager()->curDocument());
    return changed > 0;
}

// Lets the user set the properties of an object before a command uses it. A script's answer has them as fields.
ErrorStatus editFreeObject(XoDbObject* object) {
    const XoComPtr<IVoloBaseObject2> wrapper = zelWrapObject(object);
    if (!wrapper)
        return ErrorStatus::InvalidInput;
    XoUiQuestion question;
    question.kind = kDialog;
    question.takesOtherFields = true;
    for (const auto& [property, value] : XoUiScript::instance().ask(question).fields)
        zelSetProperty(wrapper.get(), property, value);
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
            xoedGuide(L"The properties palette is open. %palette NAME=VALUE changes what it shows.");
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

// Returns the object that was shown before. If `object` is already shown, returns the one before it.
XoComPtr<IUnknown> ZelCompanionPalette::show(const XoComPtr<IUnknown>& object) {
    const XoComPtr<IUnknown> identity = identityOf(object.get());
    return std::exchange(identity == m_object ? m_former : m_object,
                         identity == m_object ? XoComPtr<IUnknown>() : identity);
}

bool ZelCompanionPalette::changeProperty(const std::wstring& property, const std::wstring& value) {
    const XoComPtr<IUnknown> object = m_object;  // the change may end the command that creates it
    return object ? zelSetProperty(object.get(), property, value) : changeSelection(property, value);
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
