// The object that a creation jig makes. The jig keeps it in its automation wrapper, through which the properties
// palette shows and changes it while the jig runs.
#pragma once

#include "host/ap/Automation.h"
#include "system/com/Automation.h"
#include "system/text/Text.h"

class XoApDocument;
class XoRxClass;
class ZelStrObjIdList;

struct ZelUiCreatedObject {
    XoComPtr<IUnknown> wrapper;
    XoComPtr<IUnknown> typed;  // the interface of the wrapped object's class
    XoComPtr<IVoloBaseObject2> base;
    uint32_t adviseCookie = 0;
};

// Creates the wrapper with a new object for the document's current space, and adds it to the style registry's objects
// being created. The sink is notified of each property that changes. Parts that are not available stay null.
ZelUiCreatedObject createObjectWrapper(XoApDocument* document, IPropertyNotifySink* sink, const XoGuid& classId,
                                       const XoGuid& interfaceId);
void releaseObjectWrapper(ZelUiCreatedObject& created);  // incomplete ones, too

// Ends the running drag with XoEdJig::kModeless, so that the jig starts another one with the changed properties.
HRESULT interruptForPaletteChange(XoApDocument* document);

// --- Whether the object bounds spaces; stored as a setting of each tool ---
// IZelBoundSpaces::kDefault for objects without this property.
void getBoundSpaces(IUnknown* wrapper, int32_t& value);
// Loads the setting into the object, or saves the object's value if it differs from `valueAtStart`.
void loadSaveBoundSpaces(bool load, const wchar_t* toolName, IUnknown* wrapper, int32_t valueAtStart);

// --- Properties by name ---
int32_t getDispatchId(IUnknown* object, const wchar_t* property);  // -1 if there is none
bool getDispatchPropertyString(IUnknown* object, int32_t id, ZelRmCString& text);
bool putDispatchPropertyString(IUnknown* object, int32_t id, const ZelRmCString& text);
bool getStyleName(IUnknown* object, ZelRmCString& name);
bool putStyleName(IUnknown* object, const ZelRmCString& name);

// Fills `names` with the styles of a dictionary, and sets the standard style if the object has none.
void initStyleNameProperty(XoApDocument* document, const ZelRmCString& dictionaryKey, XoRxClass* styleClass,
                           ZelStrObjIdList& names, IUnknown* wrapper);
// Asks on the command line for one of the names and sets it. Does nothing if the object's present name isn't listed. If
// `kind` is empty, the messages use a general word.
void promptForStyleName(const ZelStrObjIdList& names, IUnknown* wrapper, int32_t propertyId, const ZelRmCString& kind);
void promptForStyleName(const ZelStrObjIdList& names, IUnknown* wrapper);  // the property "StyleName"
