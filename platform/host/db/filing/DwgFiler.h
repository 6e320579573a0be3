// The protocol through which an object tells its whole state. Saving, undo, copying, purging and proxies all use it, so
// a class that files itself correctly has them for nothing. Ids are told by kind:
//
//   hard owner     part of the object: saved, copied and deleted with it
//   soft owner     entries that can stand alone: saved with it
//   hard pointer   needed by the object: comes along into another drawing, can't be purged
//   soft pointer   known to the object: follows a copy when its target was copied too, else null in another drawing
#pragma once

#include <string>
#include <string_view>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/gi/Color.h"
#include "host/rx/Class.h"

enum class XoDbReferenceKind : uint8_t { HardOwner, SoftOwner, HardPointer, SoftPointer };

class XoDbDwgFiler : public XoRxObject {
    XO_CLASS(XoDbDwgFiler)

public:
    enum Kind : int {
        kIdFiler = 7,        // only the ids matter
        kFileFiler = 11,     // a file on disk
        kCopyFiler = 12,     // clone and copyFrom, or a copy inside one drawing
        kUndoFiler = 13,     // cancel, transactions, undo
        kDrawingFiler = 14,  // a copy into another drawing
    };

    // By default an id filer: every other operation does nothing and answers Ok.
    virtual int kind() const { return kIdFiler; }
    virtual Volo::ErrorStatus status() const { return Volo::ErrorStatus::Ok; }
    virtual void setStatus(Volo::ErrorStatus) {}
    virtual void resetStatus() {}

    virtual Volo::ErrorStatus writeHardOwnerId(XoDbObjectId) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeSoftOwnerId(XoDbObjectId) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeHardPointerId(XoDbObjectId) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeSoftPointerId(XoDbObjectId) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeBool(bool) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeInt8(int8_t) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeInt16(int16_t) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeInt32(int32_t) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeInt64(int64_t) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeDouble(double) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeString(std::wstring_view) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus writeBytes(const void*, size_t) { return Volo::ErrorStatus::Ok; }

    // Past the end, or for a value that can't be: DamagedDrawing, the output untouched. The status stays, so a class
    // may read everything and look once.
    virtual Volo::ErrorStatus readHardOwnerId(XoDbObjectId&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readSoftOwnerId(XoDbObjectId&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readHardPointerId(XoDbObjectId&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readSoftPointerId(XoDbObjectId&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readBool(bool&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readInt8(int8_t&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readInt16(int16_t&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readInt32(int32_t&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readInt64(int64_t&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readDouble(double&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readString(std::wstring&) { return Volo::ErrorStatus::Ok; }
    virtual Volo::ErrorStatus readBytes(void*, size_t) { return Volo::ErrorStatus::Ok; }
    // Bytes and ids not read yet: no honest count of items is larger.
    virtual size_t left() const { return 0; }

    // Made of the operations above.
    Volo::ErrorStatus writeId(XoDbReferenceKind kind, XoDbObjectId id);
    Volo::ErrorStatus readId(XoDbReferenceKind kind, XoDbObjectId& id);
    Volo::ErrorStatus writeIds(XoDbReferenceKind kind, const XoDbObjectIdArray& ids);  // with their number
    Volo::ErrorStatus readIds(XoDbReferenceKind kind, XoDbObjectIdArray& ids);
    // Before a list. Reading refuses a count for which the rest can't suffice: reserve memory only after it.
    Volo::ErrorStatus writeCount(size_t count);
    Volo::ErrorStatus readCount(size_t& count);
    Volo::ErrorStatus writePoint2d(const XoGePoint2d& point);
    Volo::ErrorStatus readPoint2d(XoGePoint2d& point);
    Volo::ErrorStatus writePoint3d(const XoGePoint3d& point);
    Volo::ErrorStatus readPoint3d(XoGePoint3d& point);
    Volo::ErrorStatus writeVector3d(const XoGeVector3d& vector);
    Volo::ErrorStatus readVector3d(XoGeVector3d& vector);
    Volo::ErrorStatus writeMatrix3d(const XoGeMatrix3d& matrix);
    Volo::ErrorStatus readMatrix3d(XoGeMatrix3d& matrix);
    Volo::ErrorStatus writeColor(const XoCmColor& color);
    Volo::ErrorStatus readColor(XoCmColor& color);
};
