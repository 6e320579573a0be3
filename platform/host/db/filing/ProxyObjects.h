// Proxies replace objects whose class is not registered. They keep the bytes and ids of the file and write them back
// unchanged. Copying, purging and undo work with the ids. A proxy remains one while its drawing is open, even if the
// class is registered meanwhile.
#pragma once

#include "host/db/entities/Entity.h"
#include "host/db/filing/ObjectImage.h"

// The description of a class in a file.
struct XoDbStoredClass {
    std::wstring name, dxfName, application;
    std::vector<std::wstring> parents;  // from the direct parent to the root
    int32_t proxyFlags = 0;             // bit 0: proxies can be erased
    uint32_t instances = 0;
};

class XoDbProxyData {
public:
    const wchar_t* originalClassName() const { return m_class ? m_class->name.c_str() : L""; }
    bool standsFor(const XoRxClass* objectClass) const;  // whether the original is of this class or a derived one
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
    bool canErase() const { return (proxyFlags() & 1) != 0; }

private:
    std::shared_ptr<const XoDbStoredClass> m_class;
    std::string m_picture;    // see xodbPictureOf
    XoDbObjectImage m_state;  // what the class wrote, without the data of XoDbObject and XoDbEntity
};

class XoDbProxyObject : public XoDbObject, public XoDbProxyData {
    XO_CLASS(XoDbProxyObject)

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
};

// Draws the picture that is stored in the file and can be exploded into it. It can't be transformed.
class XoDbProxyEntity : public XoDbEntity, public XoDbProxyData {
    XO_CLASS(XoDbProxyEntity)

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
};

// Return null if the object is not a proxy.
const XoDbProxyData* xodbProxyData(const XoDbObject* object);
XoDbProxyData* xodbProxyData(XoDbObject* object);

// Returns the picture that a proxy draws if the entity is later opened without its class: what the entity draws in a
// view from above. For a proxy, returns its stored picture. Empty for entities of host classes and for other objects.
std::string xodbPictureOf(XoDbObject& object);
