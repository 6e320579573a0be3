/*
 * Creates and releases the automation wrapper of an object that a jig is making, reads and writes
 * its properties by name or number, and asks for its style on the command line. Each
 * createObjectWrapper needs a releaseObjectWrapper, which ends the notifications and the
 * registration with the style helper. initStyleNameProperty collects the names that
 * promptForStyleName later lists and accepts. Nothing is kept here between calls: the state is in
 * ZelUiCreatedObject and in the caller's list of names.
 */
#include "ui/prompts/create/CreatedObject.h"

#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/automation/BoundSpaces.h"
#include "base/data/Dictionaries.h"
#include "base/session/RegDefs.h"
#include "host/ap/DocumentManager.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/input/GetInput.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "ui/styles/StyleHelper.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

namespace {

constexpr const wchar_t* kStyleName = L"StyleName";

enum ObjectMessage : int32_t {
    kListHeading = 23395,
    kDefaultKind = 23396,
    kAsk = 23397,
    kUnknownName = 23398,
    kStyleKind = 23402
};

// Null if the object offers no connection points or none for changed properties; the callers then
// go without notifications.
XoComPtr<IConnectionPoint> propertyNotices(const XoComPtr<IUnknown>& object) {
    XoComPtr<IConnectionPoint> point;
    if (const auto points = object.query<IConnectionPointContainer>()) {
        IConnectionPoint* found = nullptr;
        points->FindConnectionPoint(IPropertyNotifySink::kIid, &found);
        // The pointer found already carries a reference for the caller, so it is adopted without
        // adding another one.
        point = XoComPtr<IConnectionPoint>::adopt(found);
    }
    return point;
}

template <class Interface>
XoComPtr<Interface> interfaceOf(IUnknown* object) {
    return XoComPtr<IUnknown>(object).query<Interface>();
}

// "wall style" becomes "Wall style". An empty text is returned as it is, since it has no first
// letter to split off.
ZelRmCString capitalized(const ZelRmCString& text) {
    return text.isEmpty() ? text : ZelRmCString(xoUpper(text.substr(0, 1)) + text.substr(1));
}

void listNames(const ZelStrObjIdList& names, const ZelRmCString& kind) {
    zelPrint(kListHeading, capitalized(kind));
    for (int i = 0; i < names.length(); ++i)
        xoutPrintf(L"\n  %s", names.nameAt(i));
}

}  // namespace

ZelUiCreatedObject createObjectWrapper(XoApDocument* document, IPropertyNotifySink* sink, const XoGuid& classId,
                                       const XoGuid& interfaceId) {
    ZelUiCreatedObject created;
    CoCreateInstance(classId, 1, IUnknown::kIid, created.wrapper.receive());
    if (!created.wrapper)
        return created;
    created.wrapper->QueryInterface(interfaceId, created.typed.receive());
    // Without the requested interface the wrapper is of no use, so the result is entirely empty
    // and the wrapper is released on return.
    if (!created.typed)
        return {};
    created.base = created.wrapper.query<IVoloBaseObject2>();
    if (!created.base)
        return created;
    // Registered before createObject, so the helper already knows the object while it is being
    // made.
    ZelStyleHelper::theHelper().setCreatingObject(created.base.get());
    // Without a document or database, the object is created with a null id for its space.
    const XoDbDatabase* const database = document ? document->database() : nullptr;
    created.base->createObject(database ? currentSpaceId(database) : XoDbObjectId(), nullptr);
    if (const auto notices = propertyNotices(created.typed))
        notices->Advise(sink, &created.adviseCookie);
    return created;
}

void releaseObjectWrapper(ZelUiCreatedObject& created) {
    // Must come before the resets, because the connection point is reached through `typed`.
    if (const auto notices = propertyNotices(created.typed))
        notices->Unadvise(created.adviseCookie);
    created.wrapper.reset();
    created.typed.reset();
    // `base` still holds its reference at this point, so the pointer is valid while the helper
    // removes it.
    if (created.base)
        ZelStyleHelper::theHelper().removeCreatingObject(created.base.get());
    // Clears `base` and the cookie too, so that a second call finds nothing left to release.
    created = {};
}

HRESULT interruptForPaletteChange(XoApDocument* document) {
    if (document)
        xoapDocManager()->modelessInterrupt(document);
    return S_OK;
}

void getBoundSpaces(IUnknown* wrapper, int32_t& value) {
    value = IZelBoundSpaces::kDefault;
    int32_t read = 0;
    // Read into a separate variable, so that a failed call can't disturb the default set above.
    if (const auto spaces = interfaceOf<IZelBoundSpaces>(wrapper); spaces && spaces->getBoundSpaces(read) >= 0)
        value = read;
}

void loadSaveBoundSpaces(bool load, const wchar_t* toolName, IUnknown* wrapper, int32_t valueAtStart) {
    const auto spaces = interfaceOf<IZelBoundSpaces>(wrapper);
    if (!spaces)
        return;
    // The tool "Wall" gets the key "Wall-BoundSpaces", so the tools don't share a value.
    const std::wstring key = std::wstring(toolName) + L"-BoundSpaces";
    ZelRegDefs settings(zelCoreApp(), L"UiPromptCreateEx");
    int32_t value = IZelBoundSpaces::kDefault;
    // Saving skips a value that can't be read or hasn't changed since the start, so the setting
    // isn't written needlessly.
    if (load)
        spaces->putBoundSpaces(settings.getInt(key.c_str(), value));
    else if (spaces->getBoundSpaces(value) >= 0 && value != valueAtStart)
        settings.setInt(key.c_str(), value);
}

int32_t getDispatchId(IUnknown* object, const wchar_t* property) {
    int32_t id = -1;
    const auto properties = interfaceOf<IDispatch>(object);
    // Tests the result of the lookup and not just the number, so a failure gives -1 whatever was
    // written to `id`.
    return properties && properties->idOfName(property, id) >= 0 ? id : -1;
}

bool getDispatchPropertyString(IUnknown* object, int32_t id, ZelRmCString& text) {
    const auto properties = interfaceOf<IDispatch>(object);
    XoVariant value;
    if (!properties || properties->get(id, value) < 0)
        return false;
    // A value that can't be given as text counts as a failure, and `text` then stays unchanged.
    const std::optional<std::wstring> read = value.toText();
    if (read)
        text = *read;
    return read.has_value();
}

bool putDispatchPropertyString(IUnknown* object, int32_t id, const ZelRmCString& text) {
    const auto properties = interfaceOf<IDispatch>(object);
    const XoVariant value(text.c_str());
    // Some properties only accept assignment by reference, so that is tried when the plain
    // assignment fails. The result is false only if both fail.
    if (!properties || (properties->put(id, value) < 0 && properties->putRef(id, value) < 0))
        return false;
    // Tells the wrapper which property changed. An object without this interface has still been
    // changed, so the result is true either way.
    if (const auto wrapped = properties.query<IVoloBaseObject2>())
        wrapped->modified(id);
    return true;
}

bool getStyleName(IUnknown* object, ZelRmCString& name) {
    return getDispatchPropertyString(object, getDispatchId(object, kStyleName), name);
}
bool putStyleName(IUnknown* object, const ZelRmCString& name) {
    return putDispatchPropertyString(object, getDispatchId(object, kStyleName), name);
}

void initStyleNameProperty(XoApDocument* document, const ZelRmCString& dictionaryKey, XoRxClass* styleClass,
                           ZelStrObjIdList& names, IUnknown* wrapper) {
    if (dictionaryKey.isEmpty() || !styleClass || !document || !document->database() || !wrapper)
        return;
    ZelDict styles(dictionaryKey.c_str(), styleClass, document->database());
    styles.open();
    // Without the dictionary or its names, the style isn't touched either.
    if (!styles.exists() || styles.fill(names) != Volo::ErrorStatus::Ok)
        return;
    ZelRmCString name;
    // Sets the standard style only if the property can be read and is empty. An object without the
    // property, or with a style, is left alone.
    if (getStyleName(wrapper, name) && name.isEmpty())
        putStyleName(wrapper, Zel::kStandardName);
}

void promptForStyleName(const ZelStrObjIdList& names, IUnknown* wrapper, int32_t propertyId,
                        const ZelRmCString& givenKind) {
    // In lower case because it stands within a sentence; listNames capitalizes it for the heading.
    const ZelRmCString kind(xoLower(givenKind.isEmpty() ? zelText(kDefaultKind) : givenKind));
    ZelRmCString name;
    // The present name is what Enter accepts, so it has to be one of the list.
    if (!getDispatchPropertyString(wrapper, propertyId, name) || names.find(name.c_str()).isNull())
        return;
    const std::wstring question = xoFormat(L"\n%s: ", xoFormat(zelText(kAsk), kind, name));
    const ZelRmCString listRequest = zelText(ZelSharedText::kListRequest);
    ZelRmCString answer;
    const auto ask = [&] {
        // Only a start value that lets the loop run the first time.
        int result = XoResult::Modeless;
        while (result == XoResult::Modeless)  // A change in the palette interrupts the question.
            result = xoedGetString(Zelu::extendedNamesAllowed(), question.c_str(), answer);
        return result;
    };
    do {
        // Nothing has been typed on the first pass, so the list appears only after a request, and
        // the question follows it again.
        if (answer == listRequest)
            listNames(names, kind);
        // A cancel leaves the property as it is.
        if (ask() != XoResult::Normal)
            return;
    } while (answer == listRequest);
    // Enter keeps the present name, which is then checked and set again like a typed one.
    if (!answer.isEmpty())
        name = answer;
    // The list is searched first, so an unknown name never reaches the object. A name that the
    // object itself refuses gives the same message.
    if (names.find(name.c_str()).isNull() || !putDispatchPropertyString(wrapper, propertyId, name))
        zelPrintFailure(kUnknownName, kind, name);
}

void promptForStyleName(const ZelStrObjIdList& names, IUnknown* wrapper) {
    promptForStyleName(names, wrapper, getDispatchId(wrapper, kStyleName), zelText(kStyleKind));
}
