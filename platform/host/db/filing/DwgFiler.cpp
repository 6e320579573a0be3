/*
 * Builds the filing of ids by kind, lists, geometry and colors from the virtual operations for
 * single values. Each read takes the values in the order in which its write puts them, so the two
 * must change together. Most intermediate results are ignored, because the filer keeps a failed
 * status and the caller can check it at the end.
 */
#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbDwgFiler, XoRxObject, nullptr, nullptr)

ErrorStatus XoDbDwgFiler::writeId(XoDbReferenceKind kind, XoDbObjectId id) {
    switch (kind) {
        case XoDbReferenceKind::HardOwner:
            return writeHardOwnerId(id);
        case XoDbReferenceKind::SoftOwner:
            return writeSoftOwnerId(id);
        case XoDbReferenceKind::HardPointer:
            return writeHardPointerId(id);
        case XoDbReferenceKind::SoftPointer:
            return writeSoftPointerId(id);
    }
    // Reached only with a value outside the enum. The status of the filer doesn't change then.
    return ErrorStatus::InvalidInput;
}

ErrorStatus XoDbDwgFiler::readId(XoDbReferenceKind kind, XoDbObjectId& id) {
    switch (kind) {
        case XoDbReferenceKind::HardOwner:
            return readHardOwnerId(id);
        case XoDbReferenceKind::SoftOwner:
            return readSoftOwnerId(id);
        case XoDbReferenceKind::HardPointer:
            return readHardPointerId(id);
        case XoDbReferenceKind::SoftPointer:
            return readSoftPointerId(id);
    }
    return ErrorStatus::InvalidInput;
}

ErrorStatus XoDbDwgFiler::writeIds(XoDbReferenceKind kind, const XoDbObjectIdArray& ids) {
    writeCount(ids.size());
    for (const XoDbObjectId id : ids)
        writeId(kind, id);
    return status();
}

// Collects into a local list and replaces `ids` only on success, so a failure leaves the caller's
// list as it was. After a failed count the loop doesn't run.
ErrorStatus XoDbDwgFiler::readIds(XoDbReferenceKind kind, XoDbObjectIdArray& ids) {
    size_t count = 0;
    readCount(count);
    XoDbObjectIdArray read;
    read.reserve(count);
    // In a copy by value, the ids of owned objects are null.
    const bool keepsNull = kind == XoDbReferenceKind::HardPointer || kind == XoDbReferenceKind::SoftPointer;
    for (size_t i = 0; i < count && status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id;
        readId(kind, id);
        if (keepsNull || !id.isNull())
            read.push_back(id);
    }
    if (status() == ErrorStatus::Ok)
        ids = std::move(read);
    return status();
}

// Stored in 32 bits with a sign, so a list must not have more than 2147483647 items.
ErrorStatus XoDbDwgFiler::writeCount(size_t count) {
    return writeInt32(static_cast<int32_t>(count));
}

ErrorStatus XoDbDwgFiler::readCount(size_t& count) {
    int32_t stored = 0;
    count = 0;
    if (const auto status = readInt32(stored); status != ErrorStatus::Ok)
        return status;
    // An item takes at least one byte or id, so with 10 left, a count of 11 must be wrong. The
    // failure also goes into the status, because readIds ignores the returned value.
    if (stored < 0 || static_cast<size_t>(stored) > left()) {
        setStatus(ErrorStatus::DamagedDrawing);
        return ErrorStatus::DamagedDrawing;
    }
    count = static_cast<size_t>(stored);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbDwgFiler::writePoint2d(const XoGePoint2d& point) {
    writeDouble(point.x);
    return writeDouble(point.y);
}
// Reads straight into the output, so if y fails, x may already be new.
ErrorStatus XoDbDwgFiler::readPoint2d(XoGePoint2d& point) {
    readDouble(point.x);
    return readDouble(point.y);
}
ErrorStatus XoDbDwgFiler::writePoint3d(const XoGePoint3d& point) {
    writeDouble(point.x);
    writeDouble(point.y);
    return writeDouble(point.z);
}
ErrorStatus XoDbDwgFiler::readPoint3d(XoGePoint3d& point) {
    readDouble(point.x);
    readDouble(point.y);
    return readDouble(point.z);
}
// A vector is stored like a point, as x, y and z, which readVector3d relies on.
ErrorStatus XoDbDwgFiler::writeVector3d(const XoGeVector3d& vector) {
    return writePoint3d(XoGePoint3d(vector.x, vector.y, vector.z));
}
ErrorStatus XoDbDwgFiler::readVector3d(XoGeVector3d& vector) {
    readDouble(vector.x);
    readDouble(vector.y);
    return readDouble(vector.z);
}
ErrorStatus XoDbDwgFiler::writeMatrix3d(const XoGeMatrix3d& matrix) {
    for (const auto& row : matrix.entry)
        for (const double value : row)
            writeDouble(value);
    return status();
}
ErrorStatus XoDbDwgFiler::readMatrix3d(XoGeMatrix3d& matrix) {
    for (auto& row : matrix.entry)
        for (double& value : row)
            readDouble(value);
    return status();
}

ErrorStatus XoDbDwgFiler::writeColor(const XoCmColor& color) {
    writeInt32(static_cast<int32_t>(color.color()));
    // The number of names that follow: 0, 1 for a color name, or 2 for a color name and a book
    // name. The reader expects both strings after a 2, so a book name needs a color name.
    writeInt8(static_cast<int8_t>(color.hasBookName() ? 2 : color.hasColorName()));
    if (color.hasColorName())
        writeString(color.colorName());
    if (color.hasBookName())
        writeString(color.bookName());
    return status();
}

ErrorStatus XoDbDwgFiler::readColor(XoCmColor& color) {
    int32_t word = 0;
    int8_t names = 0;
    readInt32(word);
    readInt8(names);
    // A filer that only handles ids supplies no real color, so the caller's color must stay as it
    // is.
    if (status() != ErrorStatus::Ok || kind() == kIdFiler)
        return status();
    XoCmColor read;
    std::wstring colorName, bookName;
    if (names > 0)
        readString(colorName);
    if (names > 1)
        readString(bookName);
    // Values that XoCmColor refuses count as damage, even if the bytes themselves could be read.
    // The status is then checked again, so that `color` only gets a valid result.
    if (status() == ErrorStatus::Ok &&
        (!read.setColor(static_cast<uint32_t>(word)) || (names != 0 && !read.setNames(colorName, bookName))))
        setStatus(ErrorStatus::DamagedDrawing);
    if (status() == ErrorStatus::Ok)
        color = read;
    return status();
}
