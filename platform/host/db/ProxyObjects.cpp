#include "host/db/ProxyObjects.h"

#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbProxyObject, XoDbObject, &xorxMake<XoDbProxyObject>, L"PROXY_OBJECT")
XO_HOST_CLASS_BODY(XoDbProxyEntity, XoDbEntity, &xorxMake<XoDbProxyEntity>, L"PROXY_ENTITY")

bool XoDbProxyData::standsFor(const XoRxClass* objectClass) const {
    if (!m_class || !objectClass)
        return false;
    if (m_class->name == objectClass->name())
        return true;
    for (const std::wstring& parent : m_class->parents)
        if (parent == objectClass->name())
            return true;
    return false;
}

ErrorStatus XoDbProxyData::writeState(XoDbDwgFiler& filer) const {
    filer.writeBytes(m_state.bytes.data(), m_state.bytes.size());
    for (size_t i = 0; i < m_state.ids.size(); ++i)
        filer.writeId(m_state.kind(i), m_state.ids[i]);
    return filer.status();
}

ErrorStatus XoDbProxyData::readState(XoDbDwgFiler& filer) {
    auto* reader = dynamic_cast<XoDbImageReader*>(&filer);
    if (!reader)
        return ErrorStatus::NotApplicable;
    reader->takeRest(m_state);
    return reader->status();
}

ErrorStatus XoDbProxyObject::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    return writeState(*filer);
}
ErrorStatus XoDbProxyObject::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    return readState(*filer);
}
ErrorStatus XoDbProxyObject::subErase(bool erasing) {
    return erasing && !mayErase() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

ErrorStatus XoDbProxyEntity::transformBy(const XoGeMatrix3d&) {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbProxyEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    return writeState(*filer);
}
ErrorStatus XoDbProxyEntity::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    return readState(*filer);
}
ErrorStatus XoDbProxyEntity::subErase(bool erasing) {
    return erasing && !mayErase() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}
bool XoDbProxyEntity::subWorldDraw(XoGiWorldDraw*) {
    return true;
}

const XoDbProxyData* xodbProxyData(const XoDbObject* object) {
    if (const auto* entity = xoCast<XoDbProxyEntity>(object))
        return entity;
    return xoCast<XoDbProxyObject>(object);
}
