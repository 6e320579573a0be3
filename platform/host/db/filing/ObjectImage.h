// The whole state of an object as bytes and, apart from them, the ids it refers to. Files, undo, copies, purge and
// proxies work on images and need to know nothing about classes.
#pragma once

#include <memory>
#include <string>

#include "host/db/filing/DwgFiler.h"

class XoDbObject;

struct XoDbObjectImage {
    XoRxClass* record = nullptr;
    bool isErased = false;
    std::string bytes;
    XoDbObjectIdArray ids;
    std::string kinds;  // an XoDbReferenceKind for each id

    XoDbReferenceKind kind(size_t index) const { return static_cast<XoDbReferenceKind>(kinds[index]); }
    bool isOwned(size_t index) const { return kind(index) <= XoDbReferenceKind::SoftOwner; }
    size_t size() const { return sizeof *this + bytes.capacity() + ids.capacity() * sizeof(XoDbObjectId); }
};
using XoDbImagePtr = std::shared_ptr<const XoDbObjectImage>;

// Writes into an image.
class XoDbImageWriter : public XoDbDwgFiler {
public:
    XoDbImageWriter(XoDbObjectImage& image, int kind) : m_image(image), m_kind(kind) {}

    int kind() const override { return m_kind; }
    Volo::ErrorStatus status() const override { return m_status; }
    void setStatus(Volo::ErrorStatus status) override { m_status = status; }
    void resetStatus() override { m_status = Volo::ErrorStatus::Ok; }

    Volo::ErrorStatus writeHardOwnerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeSoftOwnerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeHardPointerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeSoftPointerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeBool(bool value) override;
    Volo::ErrorStatus writeInt8(int8_t value) override;
    Volo::ErrorStatus writeInt16(int16_t value) override;
    Volo::ErrorStatus writeInt32(int32_t value) override;
    Volo::ErrorStatus writeInt64(int64_t value) override;
    Volo::ErrorStatus writeDouble(double value) override;
    Volo::ErrorStatus writeString(std::wstring_view text) override;
    Volo::ErrorStatus writeBytes(const void* bytes, size_t count) override;

private:
    XoDbObjectImage& m_image;
    int m_kind;
    Volo::ErrorStatus m_status = Volo::ErrorStatus::Ok;
};

// Reads an image, which must outlive it.
class XoDbImageReader : public XoDbDwgFiler {
public:
    XoDbImageReader(const XoDbObjectImage& image, int kind);

    int kind() const override { return m_kind; }
    Volo::ErrorStatus status() const override { return m_status; }
    void setStatus(Volo::ErrorStatus status) override { m_status = status; }
    void resetStatus() override { m_status = Volo::ErrorStatus::Ok; }

    Volo::ErrorStatus readHardOwnerId(XoDbObjectId& id) override { return nextId(id); }
    Volo::ErrorStatus readSoftOwnerId(XoDbObjectId& id) override { return nextId(id); }
    Volo::ErrorStatus readHardPointerId(XoDbObjectId& id) override { return nextId(id); }
    Volo::ErrorStatus readSoftPointerId(XoDbObjectId& id) override { return nextId(id); }
    Volo::ErrorStatus readBool(bool& value) override;
    Volo::ErrorStatus readInt8(int8_t& value) override;
    Volo::ErrorStatus readInt16(int16_t& value) override;
    Volo::ErrorStatus readInt32(int32_t& value) override;
    Volo::ErrorStatus readInt64(int64_t& value) override;
    Volo::ErrorStatus readDouble(double& value) override;
    Volo::ErrorStatus readString(std::wstring& text) override;
    Volo::ErrorStatus readBytes(void* bytes, size_t count) override;
    size_t left() const override { return m_bytes.size() + m_idCount; }
    void takeRest(XoDbObjectImage& rest);  // everything not read yet, for who doesn't know its meaning

private:
    template <class T>
    Volo::ErrorStatus read(T& value);
    Volo::ErrorStatus nextId(XoDbObjectId& id);
    Volo::ErrorStatus damaged() { return m_status = Volo::ErrorStatus::DamagedDrawing; }

    std::string_view m_bytes;  // not read yet
    const XoDbObjectId* m_ids;
    const char* m_kinds;
    size_t m_idCount;
    int m_kind;
    Volo::ErrorStatus m_status = Volo::ErrorStatus::Ok;
};

XoDbImagePtr xodbImageOf(const XoDbObject& object, int filerKind);
// Gives the object the state of the image, ids as they stand there. The object may not change when the status is not Ok
// only if its class reads everything first: callers of a damaged file drop the object.
Volo::ErrorStatus xodbReadImage(XoDbObject& object, const XoDbObjectImage& image, int filerKind);
