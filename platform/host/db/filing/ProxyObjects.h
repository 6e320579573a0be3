// Stand-ins for objects whose class is not registered. They keep the bytes and ids that the file holds and write them
// back unchanged; copying, purge and undo work on the ids. A proxy never turns back while its drawing is open.
#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/filing/ObjectImage.h"

// What a file says about a class.
struct XoDbStoredClass {
    std::wstring name, dxfName, application;
    std::vector<std::wstring> parents;  // up to a class of the host
    int32_t proxyFlags = 0;             // bit 0: may be erased
    uint32_t instances = 0;
};

class XoDbProxyData {
public:
    const wchar_t* originalClassName() const { return m_class ? m_class->name.c_str() : L""; }
    bool standsFor(const XoRxClass* objectClass) const;  // the object's class was this one or below it
    int proxyFlags() const { return m_class ? m_class->proxyFlags : 0; }
    const std::shared_ptr<const XoDbStoredClass>& storedClass() const { return m_class; }
    const std::string& picture() const { return m_picture; }
    void setStored(std::shared_ptr<const XoDbStoredClass> stored, std::string_view picture) {
        m_class = std::move(stored);
        m_picture = picture;
    }

protected:
    Volo::ErrorStatus writeState(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus readState(XoDbDwgFiler& filer);
    bool mayErase() const { return (proxyFlags() & 1) != 0; }

private:
    std::shared_ptr<const XoDbStoredClass> m_class;
    std::string m_picture;    // see xodbPictureOf
    XoDbObjectImage m_state;  // of the class itself, without what every object or entity files
};

class XoDbProxyObject : public XoDbObject, public XoDbProxyData {
    XO_CLASS(XoDbProxyObject)

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
};

// Draws the picture that its file holds and explodes into it; it can't be moved.
class XoDbProxyEntity : public XoDbEntity, public XoDbProxyData {
    XO_CLASS(XoDbProxyEntity)

public:
    Volo::ErrorStatus transformBy(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
};

// Null for any other object.
const XoDbProxyData* xodbProxyData(const XoDbObject* object);
XoDbProxyData* xodbProxyData(XoDbObject* object);

// What an entity of a class outside the host draws in a view from above, for a proxy that may stand for it one day; of
// a proxy the picture it has. Empty for all others.
std::string xodbPictureOf(XoDbObject& object);
