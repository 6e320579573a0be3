#include "host/db/objects/Dictionary.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/tables/BlockAccess.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbDictionary, XoDbObject, &xorxMake<XoDbDictionary>, L"DICTIONARY")

ErrorStatus XoDbDictionary::find(const wchar_t* key, XoDbObjectId& id) const {
    const XoDbObjectId found = key ? m_entries.find(key) : XoDbObjectId();
    if (found.isNull())
        return ErrorStatus::KeyNotFound;
    id = found;
    return ErrorStatus::Ok;
}

bool XoDbDictionary::has(const wchar_t* key) const {
    return key && !m_entries.find(key).isNull();
}
bool XoDbDictionary::has(XoDbObjectId id) const {
    return m_entries.keyOf(id) && !id.isErased();
}

std::wstring XoDbDictionary::nameOf(XoDbObjectId id) const {
    const std::wstring* key = m_entries.keyOf(id);
    return key ? *key : std::wstring();
}

int XoDbDictionary::size() const {
    int live = 0;
    for (size_t i = 0; i < m_entries.size(); ++i)
        live += XoDbKeyedEntries::isLive(m_entries.at(i));
    return live;
}

ErrorStatus XoDbDictionary::add(const wchar_t* key, XoDbObject* object, XoDbObjectId& id) {
    if (!object)
        return ErrorStatus::MissingArgument;
    if (!key || !*key || object == this)
        return ErrorStatus::InvalidInput;
    XoDbDatabase* drawing = database();
    if (!drawing || (object->isPersistent() && object->database() != drawing))
        return ErrorStatus::NoDatabase;
    std::wstring name = key;
    if (name == L"*" && this->id() == drawing->dictionaryId(XoDbHostDictionary::Groups))
        name = freeName(L"*G");
    else if (has(key))
        return ErrorStatus::DuplicateKey;

    const bool isNew = !object->isPersistent();
    if (!isNew && !object->isWritable())
        return ErrorStatus::NotOpenForWrite;
    if (const auto status = assertWritable(!isNew); status != ErrorStatus::Ok)
        return status;
    auto status = isNew                             ? XoDbObjectAccess::place(*drawing, *object, this->id())
                  : object->ownerId() != this->id() ? XoDbBlockAccess::removeFromOwner(*object)
                                                    : ErrorStatus::Ok;
    if (status == ErrorStatus::Ok && !isNew)
        status = object->setOwnerId(this->id());
    if (status != ErrorStatus::Ok)
        return status;
    m_entries.add(name, object->id());
    id = object->id();
    if (isNew)
        XoDbObjectAccess::announce(*object);
    return ErrorStatus::Ok;
}

std::wstring XoDbDictionary::freeName(const std::wstring& stem) const {
    for (size_t number = m_entries.size() + 1;; ++number)
        if (std::wstring name = stem + std::to_wstring(number); m_entries.find(name).isNull())
            return name;
}

ErrorStatus XoDbDictionary::remove(const wchar_t* key) {
    XoDbObjectId id;
    const auto status = find(key, id);
    return status != ErrorStatus::Ok ? status : remove(id);
}

ErrorStatus XoDbDictionary::remove(XoDbObjectId id) {
    if (!has(id))
        return ErrorStatus::KeyNotFound;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const XoDbWriteAccess<XoDbObject> entry(id);
    if (!entry)
        return entry.status();
    entry->setOwnerId({});
    m_entries.remove(id);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbDictionary::rename(const wchar_t* oldKey, const wchar_t* newKey) {
    XoDbObjectId id, taken;
    if (const auto status = find(oldKey, id); status != ErrorStatus::Ok)
        return status;
    if (!newKey || !*newKey)
        return ErrorStatus::InvalidInput;
    if (find(newKey, taken) == ErrorStatus::Ok && taken != id)
        return ErrorStatus::DuplicateKey;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_entries.rename(id, newKey);
    return status;
}

ErrorStatus XoDbDictionary::setHardOwner(bool isHardOwner) {
    return assign(m_isHardOwner, isHardOwner);
}

XoDbDictionaryIterator* XoDbDictionary::newIterator() const {
    return new XoDbDictionaryIterator(*this);
}

ErrorStatus XoDbDictionary::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    // Undo needs the erased entries too, since it can restore their objects.
    const bool keepsErased = filer->kind() == XoDbDwgFiler::kUndoFiler;
    const auto isFiled = [&](const XoDbKeyedEntries::Entry& entry) {
        return keepsErased ? !entry.id.isNull() : XoDbKeyedEntries::isLive(entry);
    };
    size_t count = 0;
    for (size_t i = 0; i < m_entries.size(); ++i)
        count += isFiled(m_entries.at(i));
    filer->writeBool(m_isHardOwner);
    filer->writeCount(count);
    for (size_t i = 0; i < m_entries.size(); ++i)
        if (const auto& entry = m_entries.at(i); isFiled(entry)) {
            filer->writeString(entry.key);
            filer->writeId(m_isHardOwner ? XoDbReferenceKind::HardOwner : XoDbReferenceKind::SoftOwner, entry.id);
        }
    return filer->status();
}

ErrorStatus XoDbDictionary::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    size_t count = 0;
    filer->readBool(m_isHardOwner);
    filer->readCount(count);
    if (filer->kind() == XoDbDwgFiler::kUndoFiler)
        m_beforeRestore = std::make_unique<XoDbKeyedEntries>(std::move(m_entries));
    m_entries.clear();
    m_entries.reserve(count);
    for (size_t i = 0; i < count && filer->status() == ErrorStatus::Ok; ++i) {
        std::wstring key;
        XoDbObjectId id;
        filer->readString(key);
        filer->readId(m_isHardOwner ? XoDbReferenceKind::HardOwner : XoDbReferenceKind::SoftOwner, id);
        if (!id.isNull())
            m_entries.add(key, id);
    }
    return filer->status();
}

ErrorStatus XoDbDictionary::subErase(bool erasing) {
    const XoDbDatabase& drawing = *database();
    bool isNeeded = id() == drawing.rootDictionaryId();
    for (size_t i = 0; i < static_cast<size_t>(XoDbHostDictionary::LongTransactions); ++i)
        isNeeded |= id() == drawing.dictionaryId(static_cast<XoDbHostDictionary>(i));
    return erasing && isNeeded ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

void XoDbDictionary::subRestored() {
    const auto former = std::exchange(m_beforeRestore, nullptr);
    for (size_t i = 0; former && i < former->size(); ++i) {
        const auto& entry = former->at(i);
        const XoDbObject* object = m_entries.keyOf(entry.id) ? nullptr : XoDbObjectAccess::peek(entry.id);
        if (object && !object->isErased() && object->ownerId() == id())
            m_entries.add(entry.key, entry.id);
    }
}

XoDbDictionaryIterator::XoDbDictionaryIterator(const XoDbDictionary& dictionary)
    : m_entries(dictionary.m_entries), m_end(dictionary.m_entries.size()) {
    skipDead();
}

void XoDbDictionaryIterator::skipDead() {
    m_end = std::min(m_end, m_entries.size());
    while (m_at < m_end && !XoDbKeyedEntries::isLive(m_entries.at(m_at)))
        ++m_at;
}

void XoDbDictionaryIterator::next() {
    ++m_at;
    skipDead();
}

const wchar_t* XoDbDictionaryIterator::name() const {
    return m_at < m_entries.size() ? m_entries.at(m_at).key.c_str() : L"";
}
XoDbObjectId XoDbDictionaryIterator::objectId() const {
    return m_at < m_entries.size() ? m_entries.at(m_at).id : XoDbObjectId();
}
ErrorStatus XoDbDictionaryIterator::getObject(XoDbObject*& object, XoDb::OpenMode mode) const {
    return xodbOpenObject(object, objectId(), mode);
}
