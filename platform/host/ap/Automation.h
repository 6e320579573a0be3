// The faces that documents, and objects in them, show to automation clients.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/com/Com.h"
#include "system/com/Identifiers.h"

class XoDbObject;

class IVoloDocument {
public:
    virtual ~IVoloDocument() = default;
    // What is changed between the two is one step of undo; inside a command the marks only count.
    virtual Volo::ErrorStatus startUndoMark() = 0;
    virtual Volo::ErrorStatus endUndoMark() = 0;  // InvalidInput without a start
};

// What an object that wraps another one shows of it, whatever its class. The wrapped object is in a drawing, or it is
// still being made and belongs to the wrapper.
class IVoloBaseObject : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kVoloBaseObject;
    virtual HRESULT objectId(XoDbObjectId& id) = 0;  // E_FAIL for one that is in no drawing
    virtual HRESULT modified() = 0;                  // tells the palette's observers; property sinks hear nothing
};

class IVoloBaseObject2 : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kVoloBaseObject2;
    virtual HRESULT createObject(XoDbObjectId owner, const wchar_t* key) = 0;  // null key: none
    // Lends the object that the wrapper owns; null for one in a drawing. setObject hands it back.
    virtual HRESULT getObject(XoDbObject*& object) = 0;
    virtual HRESULT setObject(XoDbObject* object) = 0;
    virtual HRESULT modified(int32_t propertyId) = 0;  // as above, for one property
};
