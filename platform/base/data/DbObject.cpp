/*
 * Keeps and files the names, descriptions, classifications and appearance of the product's
 * dictionary records and styles. A record and a style each file their parent's data first, then a
 * version number, then their own values, and reading must follow the same order. `fileInRecord`
 * passes the record's version on to the style, which needs it to know whether any style data
 * follows.
 */
#include "base/data/DbObject.h"

#include "base/data/ClassificationArray.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbObject, XoDbObject, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbDictRecord, ZelDbObject, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbStyle, ZelDbDictRecord, nullptr, nullptr)

// Since this version of the record, styles file their own data after it.
static constexpr int16_t kRecordVersion = 2;

ErrorStatus ZelClassVersion::write(XoDbDwgFiler* filer, int16_t version) {
    return filer->writeInt16(version);
}

ErrorStatus ZelClassVersion::read(XoDbDwgFiler* filer, int16_t& version, int16_t newest) {
    const ErrorStatus status = filer->readInt16(version);
    // The range counts only if the read succeeded. With `newest` 2, a filed 1 or 2 passes, while 0
    // or 3 gives DamagedDrawing.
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
    // The name is not stored in the record. It is looked up in the owner, so it follows a rename
    // there at once.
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
    ZelClassVersion::write(filer, kRecordVersion);
    filer->writeString(m_displayName);
    return filer->writeString(m_description);
}

ErrorStatus ZelDbDictRecord::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    return fileInRecord(filer, version);
}

// Separate from `fileIn` so that a derived class can see the version. If the version is refused,
// the name and description keep their values.
ErrorStatus ZelDbDictRecord::fileInRecord(XoDbDwgFiler* filer, int16_t& version) {
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kRecordVersion); status != ErrorStatus::Ok)
        return status;
    filer->readString(m_displayName);
    return filer->readString(m_description);
}

ErrorStatus ZelDbStyle::assignComponentMaterials(const XoArray<int>& components, const XoDbObjectIdArray& materials) {
    return m_appearance.assignMaterials(*this, materialComponentCount(), components, materials);
}

void ZelDbStyle::relations(ZelRelations& out) const {
    m_appearance.relations(out);
}

ErrorStatus ZelDbStyle::copyFrom(const XoRxObject* other) {
    // Saved before the base class copies, because `finishCopy` needs the earlier appearance as
    // well as that of the source.
    const ZelAppearance previous = m_appearance;
    const ErrorStatus status = ZelDbDictRecord::copyFrom(other);
    return status == ErrorStatus::Ok ? m_appearance.finishCopy(*this, xoCast<ZelDbStyle>(other)->m_appearance, previous)
                                     : status;
}

void ZelDbStyle::subAppended() {
    m_appearance.takeOwnership(*this);  // display properties that cannot be copied are dropped
}

ErrorStatus ZelDbStyle::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDictRecord::fileOut(filer);
    // This number counts versions of the style's own data and is independent of `kRecordVersion`.
    ZelClassVersion::write(filer, 1);
    ZelClassificationArray::fileOut(*filer, m_classifications);
    return m_appearance.fileOut(filer);
}

ErrorStatus ZelDbStyle::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = fileInRecord(filer, version);
    // A record of version 1 has no style data after it. Reading on would consume values that
    // belong to whatever comes next, so the classifications and the appearance stay as they are
    // and the result is Ok.
    if (status != ErrorStatus::Ok || version < kRecordVersion)
        return status;
    // From here `version` holds the style's own version, for which only 1 is accepted.
    status = ZelClassVersion::read(filer, version, 1);
    if (status == ErrorStatus::Ok)
        status = ZelClassificationArray::fileIn(*filer, m_classifications);
    return status == ErrorStatus::Ok ? m_appearance.fileIn(filer) : status;
}

ErrorStatus ZelDbStyle::setClassifications(const XoDbObjectIdArray& classifications) {
    // An array that is empty or has only null ids becomes a null pointer, the form in which a
    // style has no classifications.
    return assign(m_classifications, ZelClassificationArray::share(classifications));
}
