#include "base/data/DbObject.h"

#include "base/properties/Classifications.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbObject, XoDbObject, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbDictRecord, ZelDbObject, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbStyle, ZelDbDictRecord, nullptr, nullptr)

ErrorStatus ZelClassVersion::write(XoDbDwgFiler* filer, int16_t version) {
    return filer->writeInt16(version);
}

ErrorStatus ZelClassVersion::read(XoDbDwgFiler* filer, int16_t& version, int16_t newest) {
    const ErrorStatus status = filer->readInt16(version);
    return status == ErrorStatus::Ok && (version < 1 || version > newest) ? ErrorStatus::DamagedDrawing : status;
}

void ZelDbObject::relations(ZelRelations&) const {}
ErrorStatus ZelDbObject::transformWithSizes(const XoGeMatrix3d&) {
    return ErrorStatus::Ok;
}
bool ZelDbObject::iconData(int& iconId, ZelRmCString& resourceModule) const {
    return ZelDecoratorManager::classIconData(isA(), iconId, resourceModule);
}

ZelRmCString ZelDbDictRecord::objectName() const {
    const XoDbOpened<XoDbDictionary> dictionary(ownerId());
    return dictionary ? ZelRmCString(dictionary->nameOf(id())) : ZelRmCString();
}

ErrorStatus ZelDbDictRecord::setDisplayName(const wchar_t* name) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_displayName = ZelRmCString(name);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbDictRecord::setDescription(const wchar_t* text) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_description = ZelRmCString(text);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbDictRecord::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeString(m_displayName);
    return filer->writeString(m_description);
}

ErrorStatus ZelDbDictRecord::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readString(m_displayName);
    return filer->readString(m_description);
}

ErrorStatus ZelDbStyle::assignComponentMaterials(const XoArray<int>&, const XoDbObjectIdArray&) {
    return ErrorStatus::NotApplicable;
}

ErrorStatus ZelDbStyle::setClassifications(const XoDbObjectIdArray& classifications) {
    return assign(m_classifications, ZelClassificationArray::share(classifications));
}

ErrorStatus ZelDbStyle::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDictRecord::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return ZelClassificationArray::fileOut(*filer, m_classifications);
}

ErrorStatus ZelDbStyle::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbDictRecord::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    return ZelClassificationArray::fileIn(*filer, m_classifications);
}
