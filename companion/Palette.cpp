/*
 * Keeps, per drawing, the wrapper of the object that a command is creating and the one to return
 * to afterwards, and lets scripts read and change its properties as text. Dialog requests arrive
 * in answer, which swaps wrappers through show. Typed changes arrive in changeProperty, which goes
 * to the shown wrapper or, without one, to the selected objects. Notices from the style helper and
 * the leftover check for a library take wrappers out again. Stored wrappers are IUnknown
 * identities, so they can be compared as plain pointers.
 */
#include "companion/Palette.h"

#include "base/grip/GripDrag.h"
#include "companion/Properties.h"
#include "companion/dialogs/DialogForm.h"
#include "companion/dialogs/TypedValues.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/TemporaryUcs.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/rx/LibraryRange.h"
#include "system/process/Output.h"
#include "util/dialogs/PaletteDialog.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kDialog = L"ZelUiPropertiesPalette";

// Set only while a palette exists. The static entries below live longer than that, so they test it
// before use.
ZelCompanionPalette* theOne = nullptr;

// Returns the pointer that identifies a wrapper, whatever interface the argument has.
XoComPtr<IUnknown> identityOf(IUnknown* wrapper) {
    // COM guarantees that one object answers a query for IUnknown with the same pointer each time,
    // while its other interface pointers may differ.
    return XoComPtr<IUnknown>(wrapper).query<IUnknown>();
}

XoDbObjectIdArray selection() {
    XoDbObjectIdArray ids;
    Zelu::getPickfirstIds(ids);
    return ids;
}

bool changeSelection(const std::wstring& property, const std::wstring& value) {
    const XoDbObjectIdArray ids = selection();
    std::map<std::wstring, int> skipped;  // how many objects for each reason
    int changed = 0;
    // The counters are captured by reference and read right afterwards, so the work has to be
    // finished when this call returns.
    xoedCommandRunner().runModeless(L"OPM_CHGPROP", [&] {
        for (const XoDbObjectId id : ids)
            if (const std::wstring reason = ZelObjectProperties(id).set(property, value); reason.empty())
                ++changed;
            else
                ++skipped[reason];
    });
    if (changed > 0)
        ZelGripDrag::objectsChanged(xoapDocManager()->curDocument());
    // A single reason shared by all objects is printed as one plain refusal. With 5 objects, of
    // which 3 accept the value and 2 refuse it for the same reason, the output is "3 of 5 objects
    // changed" and then "Skipped 2" with that reason.
    if (ids.isEmpty())
        xoutPrint(L"\n" + ZelTyped::refusal(property, value, L"nothing is selected"));
    else if (changed == 0 && skipped.size() == 1)
        xoutPrint(L"\n" + ZelTyped::refusal(property, value, skipped.begin()->first));
    else if (!skipped.empty())
        xoutPrintf(L"\n%s=%s: %d of %d objects changed.", property, value, changed, ids.length());
    // Leaves out the case of no change and one reason, which the refusal above has already told.
    if (changed > 0 || skipped.size() > 1)
        for (const auto& [reason, count] : skipped)
            xoutPrintf(L"\nSkipped %d: %s.", count, reason);
    return changed > 0;
}

// Lets the user set the properties of an object before a command uses it.
ErrorStatus editFreeObject(XoDbObject* object) {
    const XoComPtr<IVoloBaseObject2> wrapper = ZelObjectProperties::wrap(object);
    if (!wrapper)
        return ErrorStatus::InvalidInput;
    // The wrapper would destroy the object, which stays the caller's also after an exception.
    struct Loan {
        // A plain pointer is enough because the loan is declared after the smart pointer, so it is
        // destroyed first, while the wrapper still exists.
        IVoloBaseObject2* wrapper;
        XoDbObject* object;
        ~Loan() { wrapper->getObject(object); }
    } loan{wrapper.get(), object};
    const ErrorStatus status = ZelDialogForm::run(kDialog, {{kZelOtherFields}}, [&](ZelDialogForm& form) {
        ZelObjectProperties properties(wrapper.get());
        // Has to come before values and set, which both consult it: the command that uses the
        // object will decide its place.
        properties.leaveOutPlace();
        for (const auto& [name, text] : properties.values())
            form.addText(name + L"=" + text);
        if (!form.ask())
            return ErrorStatus::RefusedByUser;
        form.forOtherFields([&](const std::wstring& property, const std::wstring& value) {
            if (const std::wstring reason = properties.set(property, value); !reason.empty())
                form.refuseValue(property, reason);
        });
        return ErrorStatus::Ok;
    });
    // Whatever stops the dialog is reported as a refusal by the user; InvalidInput is kept for an
    // object that could not be wrapped.
    return status == ErrorStatus::Ok ? status : ErrorStatus::RefusedByUser;
}

void listPalette(const XoScriptArguments&, XoScriptLines& lines) {
    if (const ZelCompanionPalette* const palette = ZelCompanionPalette::current())
        lines = palette->lines();
}
// Without a palette there is nothing to forget and the count is 0.
const XoRxLeftoverCheck kForgetsObjects(L"an object in the palette", [](const XoRxLibraryRange& library) {
    return theOne ? theOne->removeThoseOf(library) : size_t{0};
});
const XoScriptSubject kPalette(L"palette",
                               L"The properties of what is being created, or those that the selected objects share.",
                               &listPalette);

}  // namespace

ZelCompanionPalette* ZelCompanionPalette::current() {
    return theOne;
}

// The callbacks registered here capture this, so the object must stay at its address and the
// destructor must withdraw each of them. It does so in the reverse order.
ZelCompanionPalette::ZelCompanionPalette() {
    theOne = this;
    ZelPalette::instance().addObserver(this);
    ZelStyleHelper::theHelper().addReactor(this);
    XoEdInputQueue::instance().setPalette(
        [this](const std::wstring& property, const std::wstring& value) { return changeProperty(property, value); });
    XoApHostDialogService::instance().add(kDialog, [this](XoApHostDialogParams* record) {
        // A record of another type under the same dialog name gives a null pointer here and is
        // answered with InvalidInput.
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

// Carries out one request and writes its result into the record. The requests about objects
// concern the current drawing, except EditObject, which works on a free object and leaves the
// palette's state alone.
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
            // With A shown, setting B makes B the object and A the former one. Setting B again
            // makes show return A and clear the former one, and this assignment puts A back, so a
            // repeated request changes nothing.
            created().former = show(request.object);  // assigned last
            break;
        case Request::Open:
            isShown = true;
            xoedGuide(
                L"The properties palette is open. %show palette lists what it shows, and %palette NAME=VALUE changes "
                L"it.");
            break;
        case Request::QueryShown:
            request.isShown = isShown;
            break;
        case Request::QueryAnchored:
            request.isAnchored = isAnchored;
            break;
        case Request::EditObject:
            // The cast is not checked at run time, so the sender must really pass an XoDbObject.
            return editFreeObject(static_cast<XoDbObject*>(request.firstArgument));
        default:
            return ErrorStatus::InvalidInput;
    }
    return ErrorStatus::Ok;
}

ZelCompanionPalette::Creation& ZelCompanionPalette::created() {
    // Makes an empty entry if the drawing has none, so this is for changes; object looks up
    // without adding one.
    return m_creations[xoapDocManager()->curDocument()];
}

// The pointer is borrowed from the map. A caller that does something which may end the creation
// must take its own reference first, as changeProperty does.
IUnknown* ZelCompanionPalette::object() const {
    const auto shown = m_creations.find(xoapDocManager()->curDocument());
    return shown == m_creations.end() ? nullptr : shown->second.object.get();
}

// Returns the object that was shown before. If `object` is already shown, returns the one before it.
XoComPtr<IUnknown> ZelCompanionPalette::show(const XoComPtr<IUnknown>& object) {
    Creation& creation = created();
    const XoComPtr<IUnknown> identity = identityOf(object.get());
    // Both arguments are evaluated before the exchange happens, so the two comparisons see the
    // same state. Either the new identity replaces the object, or the former one is handed out and
    // its place is left empty.
    return std::exchange(identity == creation.object ? creation.former : creation.object,
                         identity == creation.object ? XoComPtr<IUnknown>() : identity);
}

std::vector<std::wstring> ZelCompanionPalette::lines() const {
    // Stays in scope until the texts are made, because points and directions are written relative
    // to the current UCS.
    const XoEdUcsOfUser ucs;
    if (!object())
        return zelSharedProperties(selection());
    std::vector<std::wstring> lines;
    for (const auto& [name, text] : ZelObjectProperties(object()).values())
        lines.push_back(name + L"=" + text);
    return lines;
}

bool ZelCompanionPalette::changeProperty(const std::wstring& property, const std::wstring& value) {
    const XoEdUcsOfUser ucs;
    const XoComPtr<IUnknown> shown(object());  // the change may end the command that creates it
    if (!shown)
        return changeSelection(property, value);
    const std::wstring reason = ZelObjectProperties(shown.get()).set(property, value);
    if (!reason.empty())
        xoutPrint(L"\n" + ZelTyped::refusal(property, value, reason));
    return reason.empty();
}

void ZelCompanionPalette::objectChanged(IUnknown* wrapper, int32_t) {
    // The first test keeps a notice from being counted when the palette shows the selection.
    if (object() && identityOf(wrapper).get() == object())
        ++m_updates;
}

// Both references of an entry are cleared before a former object moves up, so one that belongs to
// the library can't become the shown object. If the library owns the shown A but not the former B,
// the count is 1 and B is shown again; if it owns both, the count is 2 and the entry goes.
size_t ZelCompanionPalette::removeThoseOf(const XoRxLibraryRange& library) {
    size_t count = 0;
    for (auto& [document, creation] : m_creations)
        for (XoComPtr<IUnknown>* const object : {&creation.former, &creation.object})
            if (library.owns(*object)) {
                object->reset();
                ++count;
            }
    for (auto& [document, creation] : m_creations)
        if (!creation.object)
            creation.object = std::exchange(creation.former, {});
    std::erase_if(m_creations, [](const auto& entry) { return !entry.second.object; });
    return count;
}

// Forgets a wrapper once its creation has ended. One that is merely interrupted by another
// creation still counts as being created and is kept.
void ZelCompanionPalette::creatingObjectChanged(IVoloBaseObject2* previous, IVoloBaseObject2*) {
    if (!previous || ZelStyleHelper::theHelper().isCreatingObject(previous))
        return;
    const XoComPtr<IUnknown> finished = identityOf(previous);
    // Looks through all drawings, since the creation need not belong to the current one.
    for (auto& [document, creation] : m_creations) {
        // The former reference is cleared first, so that a finished object can't move up into its
        // own place.
        if (creation.former == finished)
            creation.former.reset();
        if (creation.object == finished)
            creation.object = std::exchange(creation.former, {});
    }
    std::erase_if(m_creations, [](const auto& entry) { return !entry.second.object; });
}
