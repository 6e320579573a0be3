// The object that a creation jig makes: it lives in its automation wrapper, where the properties palette shows and
// changes it while the jig runs.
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

// Makes the wrapper with a new object for the document's current space, tells the style registry that it is being
// created, and the sink of each property that is put. Whatever can't be had stays null.
ZelUiCreatedObject createObjectWrapper(XoApDocument* document, IPropertyNotifySink* sink, const XoGuid& classId,
                                       const XoGuid& interfaceId);
void releaseObjectWrapper(ZelUiCreatedObject& created);  // also an incomplete one

// Ends the running drag with XoEdJig::kModeless, so that it samples again with what the palette changed.
HRESULT interruptForPaletteChange(XoApDocument* document);

// --- How the object bounds spaces; remembered for each tool ---
void getBoundSpaces(IUnknown* wrapper, int32_t& value);  // 2 for those that don't
// Into the object, or out of it when it changed since `valueAtStart`.
void loadSaveBoundSpaces(bool load, const wchar_t* toolName, IUnknown* wrapper, int32_t valueAtStart);

// --- Properties by name ---
int32_t getDispatchId(IUnknown* object, const wchar_t* property);  // -1 without one
bool getDispatchPropertyString(IUnknown* object, int32_t id, ZelRmCString& text);
bool putDispatchPropertyString(IUnknown* object, int32_t id, const ZelRmCString& text);
bool getStyleName(IUnknown* object, ZelRmCString& name);
bool putStyleName(IUnknown* object, const ZelRmCString& name);

// Lists the styles of a dictionary, and gives the object the standard one if it has none.
void initStyleNameProperty(XoApDocument* document, const ZelRmCString& dictionaryKey, XoRxClass* styleClass,
                           ZelStrObjIdList& names, IUnknown* wrapper);
// Asks on the command line for one of the names and puts it. Nothing for an object whose name isn't listed. An empty
// `kind` says "style".
void promptForStyleName(const ZelStrObjIdList& names, IUnknown* wrapper, int32_t propertyId, const ZelRmCString& kind);
void promptForStyleName(const ZelStrObjIdList& names, IUnknown* wrapper);  // the property "StyleName"
