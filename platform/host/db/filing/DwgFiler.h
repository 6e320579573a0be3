// The interface through which an object writes and reads its whole state. Saving, undo, copying, purging and proxies
// use it, so a class that files itself correctly supports all of them. Each id is written with its kind:
//
//   hard owner     a part of the object, which is saved and copied with it
//   soft owner     an entry of the object, which is saved with it but not copied
//   hard pointer   an object that this one needs; it is copied along into another drawing and can't be purged
//   soft pointer   another object; a copy points to that object's copy if there is one, otherwise to the same object,
//                  or to none if it is in another drawing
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

    // The default implementations do nothing and return Ok, which is enough for a filer that only looks at ids.
    virtual int kind() const { return kIdFiler; }
    virtual Volo::ErrorStatus status() const { return Volo::ErrorStatus::Ok; }
    virtual void setStatus(Volo::ErrorStatus) {}
    virtual bool wantsFrames() const { return true; }  // false if only the look of entities matters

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

    // These return DamagedDrawing for an invalid value or after the end of the data, and then leave the output
    // unchanged. The filer keeps a failed status, so it is enough to check status() once after reading everything.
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
    // The number of bytes and ids that were not read yet. A valid count of items can't be larger.
    virtual size_t left() const { return 0; }

    // These use the operations above.
    Volo::ErrorStatus writeId(XoDbReferenceKind kind, XoDbObjectId id);
    Volo::ErrorStatus readId(XoDbReferenceKind kind, XoDbObjectId& id);
    Volo::ErrorStatus writeIds(XoDbReferenceKind kind, const XoDbObjectIdArray& ids);  // writes their number first
    Volo::ErrorStatus readIds(XoDbReferenceKind kind, XoDbObjectIdArray& ids);
    // The number of items in a list. If the rest of the data is too short for that many, reading returns DamagedDrawing
    // and gets 0, so memory can be reserved for the count that was read.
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
