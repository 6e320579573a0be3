/*
 * Files chains of typed values and keeps one such chain in a database object. A chain is written
 * as its length, followed by the group code and the value of each node. The code alone decides how
 * a value is laid out, so writeValue() and readValue() must treat each kind alike. The object
 * copies chains on the way in and out, and leaves the filing to the two chain functions, which
 * also work without it.
 */
#include "host/db/objects/Xrecord.h"

#include "host/db/OpenObject.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbXrecord, XoDbObject, &xorxMake<XoDbXrecord>, L"XRECORD")

namespace {

// Ten codes are reserved for each kind of reference.
XoDbReferenceKind referenceKind(int code) {
    // The division drops the last digit: 340 to 349 give 34, a hard pointer. 330 gives 33 and
    // takes the default, as does every code outside the three listed groups.
    switch (code / 10) {
        case 34:
            return XoDbReferenceKind::HardPointer;
        case 35:
            return XoDbReferenceKind::SoftOwner;
        case 36:
            return XoDbReferenceKind::HardOwner;
        default:
            return XoDbReferenceKind::SoftPointer;
    }
}

// Writes no kind or size except for the count of bytes. A change here needs the same change in
// readValue(), or all values after this one are read from the wrong position.
void writeValue(XoDbDwgFiler& filer, const resbuf& value) {
    switch (xoutKindOf(value.type)) {
        case XoResbufKind::None:
            break;
        case XoResbufKind::Text:
            filer.writeString(value.text);
            break;
        case XoResbufKind::Point:
            for (const double coordinate : value.point)
                filer.writeDouble(coordinate);
            break;
        case XoResbufKind::Real:
            filer.writeDouble(value.real);
            break;
        case XoResbufKind::Int16:
            filer.writeInt16(value.int16);
            break;
        case XoResbufKind::Int32:
        case XoResbufKind::Int64:
            filer.writeInt64(value.int64);
            break;
        case XoResbufKind::Bytes:
            filer.writeCount(value.bytes.size());
            filer.writeBytes(value.bytes.data(), value.bytes.size());
            break;
        case XoResbufKind::Name: {
            XoDbObjectId id;
            xodbGetObjectId(id, value.name);
            filer.writeId(referenceKind(value.type), id);
        }
    }
}

void readValue(XoDbDwgFiler& filer, resbuf& value) {
    switch (xoutKindOf(value.type)) {
        case XoResbufKind::None:
            break;
        case XoResbufKind::Text:
            filer.readString(value.text);
            break;
        case XoResbufKind::Point:
            for (double& coordinate : value.point)
                filer.readDouble(coordinate);
            break;
        case XoResbufKind::Real:
            filer.readDouble(value.real);
            break;
        case XoResbufKind::Int16:
            filer.readInt16(value.int16);
            break;
        case XoResbufKind::Int32:
        case XoResbufKind::Int64:
            filer.readInt64(value.int64);
            break;
        case XoResbufKind::Bytes: {
            size_t count = 0;
            // The size is set only from a count that was read without an error.
            if (filer.readCount(count) == ErrorStatus::Ok)
                value.bytes.resize(count);
            filer.readBytes(value.bytes.data(), value.bytes.size());
            break;
        }
        case XoResbufKind::Name: {
            XoDbObjectId id;
            filer.readId(referenceKind(value.type), id);
            // A null id has no entity to name, so the name stays as it was in the new node.
            if (!id.isNull())
                xodbGetEntityName(value.name, id);
        }
    }
}

}  // namespace

ErrorStatus xodbFileChain(XoDbDwgFiler& filer, const resbuf* chain) {
    size_t length = 0;
    // A chain doesn't store its length, so it is counted first. A null chain is filed as the
    // length 0.
    for (const resbuf* value = chain; value; value = value->next)
        ++length;
    filer.writeCount(length);
    for (const resbuf* value = chain; value; value = value->next) {
        filer.writeInt16(value->type);
        writeValue(filer, *value);
    }
    return filer.status();
}

ErrorStatus xodbReadChain(XoDbDwgFiler& filer, XoResbufPtr& chain) {
    size_t length = 0;
    filer.readCount(length);
    XoResbufPtr read;
    resbuf* last = nullptr;
    for (size_t i = 0; i < length && filer.status() == ErrorStatus::Ok; ++i) {
        int16_t type = 0;
        filer.readInt16(type);
        resbuf* value = xoutNewRb(type);
        // The first node goes to `read` at once and the others hang on it, so an early end of the
        // loop leaves no node without an owner.
        if (last)
            last->next = value;
        else
            read.reset(value);
        last = value;
        readValue(filer, *value);
    }
    // After an error, the caller's chain stays as it was. A length of 0 is no error and replaces
    // it with an empty chain.
    if (filer.status() == ErrorStatus::Ok)
        chain = std::move(read);
    return filer.status();
}

resbuf* XoDbXrecord::chain() const {
    return xoutCopyRb(m_chain.get());
}

// The caller keeps its own chain. The copy is made before reset() releases the old one, so a chain
// from peek() can be passed too.
ErrorStatus XoDbXrecord::setChain(const resbuf* chain) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_chain.reset(xoutCopyRb(chain));
    return status;
}

ErrorStatus XoDbXrecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    return xodbFileChain(*filer, m_chain.get());
}

ErrorStatus XoDbXrecord::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    return xodbReadChain(*filer, m_chain);
}
