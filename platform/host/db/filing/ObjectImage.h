// The whole state of an object as bytes, and separately the ids it refers to. Files, undo, copying, purging and proxies
// work with images, and so with objects of any class.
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

class XoDbImageWriter : public XoDbDwgFiler {
public:
    XoDbImageWriter(XoDbObjectImage& image, int kind) : m_image(image), m_kind(kind) {}

    int kind() const override { return m_kind; }
    Volo::ErrorStatus status() const override { return m_status; }
    void setStatus(Volo::ErrorStatus status) override { m_status = status; }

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

// Reads an image, which must exist as long as the reader.
class XoDbImageReader : public XoDbDwgFiler {
public:
    XoDbImageReader(const XoDbObjectImage& image, int kind);

    int kind() const override { return m_kind; }
    Volo::ErrorStatus status() const override { return m_status; }
    void setStatus(Volo::ErrorStatus status) override { m_status = status; }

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
    void takeRest(XoDbObjectImage& rest);  // moves everything not read yet to `rest`

private:
    template <class T>
    Volo::ErrorStatus read(T& value);
    Volo::ErrorStatus nextId(XoDbObjectId& id);
    Volo::ErrorStatus damaged() { return m_status = Volo::ErrorStatus::DamagedDrawing; }

    std::string_view m_bytes;  // the bytes that were not read yet
    const XoDbObjectId* m_ids;
    const char* m_kinds;
    size_t m_idCount;
    int m_kind;
    Volo::ErrorStatus m_status = Volo::ErrorStatus::Ok;
};

XoDbImagePtr xodbImageOf(const XoDbObject& object, int filerKind);
// Gives the object the state of the image, without translating ids. If the image is damaged, the object can be changed
// in part, so callers must discard it.
Volo::ErrorStatus xodbReadImage(XoDbObject& object, const XoDbObjectImage& image, int filerKind);
