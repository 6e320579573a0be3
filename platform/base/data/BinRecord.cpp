/*
 * Stores a byte block with a format version and files both after the data of the base class.
 */
#include "base/data/BinRecord.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(XoZelBinRecord, ZelDbObject, xorxMake<XoZelBinRecord>, L"ZEL_BINRECORD")

ErrorStatus XoZelBinRecord::setBytes(std::vector<uint8_t> bytes, int16_t version) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_bytes = std::move(bytes);
    m_version = version;
    return ErrorStatus::Ok;
}

ErrorStatus XoZelBinRecord::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    // This 1 is the version of the record's own layout; m_version describes the bytes and is not
    // interpreted here.
    ZelClassVersion::write(filer, 1);
    filer->writeInt16(m_version);
    filer->writeCount(m_bytes.size());
    return filer->writeBytes(m_bytes.data(), m_bytes.size());
}

ErrorStatus XoZelBinRecord::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    size_t size = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readInt16(m_version);
    // The status is checked before the size is used, so a failed read does not lead to a resize by
    // a wrong count.
    if (const ErrorStatus status = filer->readCount(size); status != ErrorStatus::Ok)
        return status;
    m_bytes.resize(size);
    return filer->readBytes(m_bytes.data(), size);
}
