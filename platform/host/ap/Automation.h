// The interfaces of documents, and of objects in them, for automation clients.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/com/Com.h"
#include "system/com/Identifiers.h"

class XoDbObject;

class IVoloDocument {
public:
    virtual ~IVoloDocument() = default;
    // All changes between the two calls become one undo step. Within a command they are part of the command's step.
    virtual Volo::ErrorStatus startUndoMark() = 0;
    virtual Volo::ErrorStatus endUndoMark() = 0;  // InvalidInput without startUndoMark
};

// The common interface of all wrappers. The wrapped object is in a drawing, or it is still being created and belongs to
// the wrapper.
class IVoloBaseObject : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kVoloBaseObject;
    virtual HRESULT objectId(XoDbObjectId& id) = 0;  // E_FAIL if the object is not in a drawing
    virtual HRESULT modified() = 0;                  // notifies the palette's observers, but not the property sinks
};

class IVoloBaseObject2 : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kVoloBaseObject2;
    virtual HRESULT createObject(XoDbObjectId owner, const wchar_t* key) = 0;  // `key` can be null
    // Lends the object that the wrapper owns to the caller; null if the object is in a drawing. setObject returns it.
    virtual HRESULT getObject(XoDbObject*& object) = 0;
    virtual HRESULT setObject(XoDbObject* object) = 0;
    virtual HRESULT modified(int32_t propertyId) = 0;  // like modified(), for one property
};
