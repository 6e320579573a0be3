/*
 * Controls how an object of a drawing is changed, filed and copied. Its slot holds the open state
 * as flags and a count of readers, and an object without a slot is free to change. Setters go
 * through assertWritable, which saves the state for undo and cancel before the member changes.
 * dwgOut and dwgIn file the owner and the attached parts, then call the virtual fileOut and fileIn
 * for the rest. Undo images and copies use that same filed form, so a member that isn't filed is
 * neither restored nor copied. Rarely used parts are in Extras, which is made on first need.
 */
#include "host/db/Object.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/ObjectExtras.h"
#include "host/db/entities/Entity.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using Slot = XoDbObjectSlot;

XO_HOST_CLASS_BODY(XoDbObject, XoGiDrawable, nullptr, nullptr)

namespace {

// Bits of the byte that dwgOut writes ahead of the attached parts. An extension dictionary with
// extended data gives 1 + 4 = 5. The values are filed, so they must stay as they are.
enum AttachedPart : int8_t {
    kHasExtensionDictionary = 1,
    kHasReactors = 2,
    kHasExtendedData = 4,
    kHasFrameCorrection = 8,
};

constexpr int kRows = 3;  // of a matrix; the last row never changes
constexpr int kColumns = 4;

// Compares exactly, without a tolerance; setFrameCorrection has already removed rounding.
bool isSame(const XoGeMatrix3d& a, const XoGeMatrix3d& b) {
    return std::ranges::equal(a.entry, b.entry, std::ranges::equal);
}

// Writes only the entries that differ from those of the identity, since most objects were only turned in their plane.
void writeCorrection(XoDbDwgFiler& filer, const XoGeMatrix3d& matrix) {
    // Bit i stands for row i / 4, column i % 4, so the 12 entries fit into 16 bits. A quarter turn
    // in the plane changes entries 0, 1, 4 and 5: the mask is 1 + 2 + 16 + 32 = 51, and four
    // numbers follow.
    int16_t different = 0;
    for (int i = 0; i < kRows * kColumns; ++i)
        different |=
            matrix(i / kColumns, i % kColumns) != XoGeMatrix3d::kIdentity(i / kColumns, i % kColumns) ? 1 << i : 0;
    filer.writeInt16(different);
    for (int i = 0; i < kRows * kColumns; ++i)
        if (different & (1 << i))
            filer.writeDouble(matrix(i / kColumns, i % kColumns));
}

// Entries without a bit keep their value, so the matrix must be the identity when it is passed in.
void readCorrection(XoDbDwgFiler& filer, XoGeMatrix3d& matrix) {
    int16_t different = 0;
    filer.readInt16(different);
    for (int i = 0; i < kRows * kColumns; ++i)
        if (different & (1 << i))
            filer.readDouble(matrix(i / kColumns, i % kColumns));
}

bool containsObjects(const XoDbObject& object) {
    return object.isKindOf(XoDbSymbolTable::desc()) || object.isKindOf(XoDbBlockTableRecord::desc()) ||
           object.isKindOf(XoDbDictionary::desc());
}

}  // namespace

XoDbObject::XoDbObject() = default;
XoDbObject::~XoDbObject() {
    // Nothing to do outside a drawing, or if the slot no longer refers to this object.
    if (!m_slot || m_slot->object != this)
        return;
    // An exception has ended its addition to the drawing.
    XoDbObjectAccess::closeSilently(*this);
    m_slot->set(Slot::kErased);
    // Otherwise the slot would still point to the destroyed object.
    m_slot->object = nullptr;
}

// Also called by const methods such as addReactor, which is why m_extras is mutable. Methods that
// only read test m_extras instead, so that they don't create it.
XoDbObject::Extras& XoDbObject::extras() const {
    if (!m_extras)
        m_extras = std::make_unique<Extras>();
    return *m_extras;
}

XoDbDatabase* XoDbObject::database() const {
    return m_slot ? xodbDrawingByNumber(m_id.drawingNumber()) : nullptr;
}

ErrorStatus XoDbObject::setOwnerId(XoDbObjectId owner) {
    return assign(m_ownerId, owner);
}

bool XoDbObject::isReadable() const {
    return !m_slot || m_slot->has(Slot::kWriting) || m_slot->readers > 0;
}
// While reactors are being notified, the object stays open for write but refuses changes.
bool XoDbObject::isWritable() const {
    return !m_slot || (m_slot->has(Slot::kWriting) && !m_slot->has(Slot::kNotifying));
}
bool XoDbObject::isErased() const {
    return m_slot && m_slot->has(Slot::kErased);
}
bool XoDbObject::isChanged() const {
    return m_slot && m_slot->has(Slot::kModified | Slot::kEraseChanged);
}
bool XoDbObject::isUndoing() const {
    return m_slot && m_slot->has(Slot::kReplaying);
}

ErrorStatus XoDbObject::upgradeOpen(bool evenOnLockedLayer) {
    if (!m_slot || (!m_slot->has(Slot::kWriting) && m_slot->readers == 0))
        return ErrorStatus::NotApplicable;
    if (m_slot->has(Slot::kWriting))
        return ErrorStatus::OpenForWrite;
    // The one reader allowed here is the caller itself; a second one would see the object change
    // while reading it.
    if (m_slot->readers > 1 || m_slot->has(Slot::kNotifying))
        return ErrorStatus::OpenForReadElsewhere;
    const auto* entity = evenOnLockedLayer ? nullptr : xoCast<XoDbEntity>(this);
    if (entity && entity->isOnLockedLayer())
        return ErrorStatus::OnLockedLayer;
    // The caller's read access becomes the write access, so it is no longer counted as a reader.
    m_slot->readers = 0;
    m_slot->set(Slot::kWriting);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbObject::downgradeOpen() {
    return XoDbObjectAccess::downgrade(*this);
}
ErrorStatus XoDbObject::close() {
    return XoDbObjectAccess::close(*this);
}

// Takes back changes only if the caller is the only one who has the object open and no transaction
// or notification is using it. Otherwise it acts like close and the changes stay.
ErrorStatus XoDbObject::cancel() {
    const bool isOnlyOne = m_slot && !m_slot->has(Slot::kNotifying | Slot::kInTransaction) &&
                           (m_slot->has(Slot::kWriting) || m_slot->readers == 1);
    if (!isOnlyOne)
        return close();
    // These are kept in local variables because they are still needed after closeSilently has
    // ended the open state.
    const XoDbImagePtr before = m_slot->before;
    const bool isNew = m_slot->has(Slot::kNew), wasNotified = m_slot->has(Slot::kModifyNotified);
    if (before || isNew)
        database()->rootDatabase()->parts().journal.withdraw(*m_slot, before);
    // A new object has no earlier state to return to, so it is marked as erased instead.
    if (isNew)
        m_slot->set(Slot::kErased);
    else if (before)
        XoDbObjectAccess::restoreState(*this, *before);
    XoDbObjectAccess::closeSilently(*this);
    if (before && !isNew)
        XoDbObjectAccess::finishRestore(*this);
    // Reactors that may have seen the changed state learn that it is different again.
    if (wasNotified)
        XoDbObjectAccess::notify(*this, XoDbObjectAccess::Notice::Modified);
    if (m_extras)
        m_extras->reactors.notify([this](XoDbObjectReactor& reactor) { reactor.objectClosed(m_id); });
    return ErrorStatus::Ok;
}

ErrorStatus XoDbObject::erase(bool erasing) {
    if (!m_slot)
        return ErrorStatus::NotApplicable;
    if (!isWritable())
        return ErrorStatus::NotOpenForWrite;
    if (isErased() == erasing)
        return ErrorStatus::Ok;
    // Asked before anything is recorded, so a class that refuses leaves the object untouched.
    if (const auto status = subErase(erasing); status != ErrorStatus::Ok)
        return status;
    // Only restoring can close a circle of blocks: while the reference was erased, its block may
    // have been given a reference to the block that owns this one.
    const auto* reference = erasing ? nullptr : xoCast<XoDbEntity>(this);
    if (reference && !reference->shownBlockId().isNull() && xodbBlockReaches(reference->shownBlockId(), m_ownerId))
        return ErrorStatus::BlockInsideItself;  // possible since the reference was erased
    // assertWritable sets kModified, but erasing alone is not a modification, so the former value
    // is put back afterwards.
    const bool wasModified = m_slot->has(Slot::kModified);
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_slot->set(Slot::kModified, wasModified);
    m_slot->set(Slot::kErased, erasing);
    // Toggled, since erasing and restoring during the same opening cancel each other: the first
    // call sets the flag and the second clears it.
    m_slot->set(Slot::kEraseChanged, !m_slot->has(Slot::kEraseChanged));
    return ErrorStatus::Ok;
}

ErrorStatus XoDbObject::assertWritable(bool recordUndo, bool notify) {
    // An object outside a drawing has nothing to record, and one that is being restored must not
    // record its own restoration as a change.
    if (!m_slot || m_slot->has(Slot::kRestoring))
        return ErrorStatus::Ok;
    if (!isWritable())
        return ErrorStatus::NotOpenForWrite;
    XoDbDatabase& drawing = *xodbDrawingByNumber(m_id.drawingNumber());
    const bool isNew = m_slot->has(Slot::kNew);
    if (notify && !m_slot->has(Slot::kOpenNotified)) {
        // Set before the call, so that later changes don't notify again while the flag stays set.
        m_slot->set(Slot::kOpenNotified);
        if (!isNew && !drawing.parts().reactors.isEmpty()) {
            // Makes isWritable false, so a reactor can't change the object before its state is
            // saved below.
            m_slot->set(Slot::kNotifying);
            drawing.parts().reactors.notify(
                [&](XoDbDatabaseReactor& reactor) { reactor.objectOpenedForModify(&drawing, this); });
            m_slot->set(Slot::kNotifying, false);
        }
    }
    if (recordUndo) {
        ChangeJournal& journal = drawing.rootDatabase()->parts().journal;
        const bool needsState = journal.needsState(*m_slot, m_id);
        // The state serves two purposes: cancel needs the one from before the first change, and
        // the journal asks for its own when necessary. Later setters take no further image unless
        // the journal wants one. A new object needs none for cancel, which erases it.
        if (needsState || (!m_slot->before && !isNew)) {
            const XoDbImagePtr state = XoDbObjectAccess::stateOf(*this);
            if (!m_slot->before && !isNew)
                m_slot->before = state;
            if (needsState)
                journal.recordChanged(*m_slot, m_id, state);
        }
    }
    if (notify)
        m_slot->set(Slot::kModified);
    drawing.setModified();
    return ErrorStatus::Ok;
}

// The order is owner, byte of parts, the parts themselves, then the members of the class. dwgIn
// must read in exactly this order.
ErrorStatus XoDbObject::dwgOut(XoDbDwgFiler* filer) const {
    const XoDbObjectIdArray noIds;
    const XoDbObjectIdArray& reactors = m_extras ? m_extras->persistentReactors : noIds;
    const bool hasDictionary = m_extras && !m_extras->extensionDictionary.isNull();
    const bool hasData = m_extras && !m_extras->data.isEmpty();
    const bool hasCorrection = filer->wantsFrames() && !isSame(frameCorrection(), XoGeMatrix3d::kIdentity);
    filer->writeSoftPointerId(m_ownerId);
    filer->writeInt8(static_cast<int8_t>((hasDictionary ? kHasExtensionDictionary : 0) |
                                         (reactors.empty() ? 0 : kHasReactors) | (hasData ? kHasExtendedData : 0) |
                                         (hasCorrection ? kHasFrameCorrection : 0)));
    if (hasDictionary)
        filer->writeHardOwnerId(m_extras->extensionDictionary);
    if (!reactors.empty())
        filer->writeIds(XoDbReferenceKind::SoftPointer, reactors);
    if (hasData)
        m_extras->data.fileOut(*filer);
    if (hasCorrection)
        writeCorrection(*filer, frameCorrection());
    const auto status = fileOut(filer);
    return status != ErrorStatus::Ok ? status : filer->status();
}

ErrorStatus XoDbObject::dwgIn(XoDbDwgFiler* filer) {
    const bool isPlaced = m_slot != nullptr;  // false while the object is being created from a file
    if (const auto status = isPlaced ? assertWritable() : ErrorStatus::Ok; status != ErrorStatus::Ok)
        return status;
    int8_t parts = 0;
    XoDbObjectId dictionary;
    XoDbObjectIdArray reactors;
    XoDbExtendedData data;
    XoGeMatrix3d correction;
    // Read in every case to keep the place in the data, but applied only to an object that is
    // being created or by undo. Otherwise an object in a drawing keeps its owner.
    XoDbObjectId owner = m_ownerId;
    filer->readSoftPointerId(owner);
    if (!isPlaced || filer->kind() == XoDbDwgFiler::kUndoFiler)
        m_ownerId = owner;
    filer->readInt8(parts);
    if (parts & kHasExtensionDictionary)
        filer->readHardOwnerId(dictionary);
    if (parts & kHasReactors)
        filer->readIds(XoDbReferenceKind::SoftPointer, reactors);
    std::erase(reactors, XoDbObjectId());  // reactors in another drawing were not copied
    if (parts & kHasExtendedData)
        data.fileIn(*filer);
    if (parts & kHasFrameCorrection)
        readCorrection(*filer, correction);
    // Existing extras are overwritten even if no part was filed, so that undo also removes a
    // dictionary or data added later. An object with neither stays without extras.
    if (parts != 0 || m_extras) {
        extras().extensionDictionary = dictionary;
        extras().persistentReactors = std::move(reactors);
        extras().data = std::move(data);
        extras().frameCorrection = correction;
    }
    const auto status = fileIn(filer);
    return status != ErrorStatus::Ok ? status : filer->status();
}

ErrorStatus XoDbObject::fileOut(XoDbDwgFiler*) const {
    return ErrorStatus::Ok;
}
ErrorStatus XoDbObject::fileIn(XoDbDwgFiler*) {
    return ErrorStatus::Ok;
}

const XoGeMatrix3d& XoDbObject::frameCorrection() const {
    return m_extras ? m_extras->frameCorrection : XoGeMatrix3d::kIdentity;
}

// Leaves out what is only rounding, so that most objects need no correction.
ErrorStatus XoDbObject::setFrameCorrection(const XoGeMatrix3d& correction) {
    constexpr double kRounding = 1e-12;
    // Starts as the identity and takes over only real differences: 1 + 1e-15 stays 1, while 1 +
    // 1e-9 is stored.
    XoGeMatrix3d rounded;
    for (int row = 0; row < kRows; ++row)
        for (int column = 0; column < kColumns; ++column)
            if (const double value = correction(row, column); std::abs(value - rounded(row, column)) > kRounding)
                rounded(row, column) = value;
    // An unchanged correction returns here, so the object isn't marked as modified.
    if (isSame(rounded, frameCorrection()))
        return ErrorStatus::Ok;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        extras().frameCorrection = rounded;
    return status;
}

resbuf* XoDbObject::extendedData(const wchar_t* application) const {
    return m_extras ? m_extras->data.chain(application) : nullptr;
}

ErrorStatus XoDbObject::setExtendedData(const resbuf* chain) {
    // Comes before set, so that undo has the old data. If set then rejects the chain, the data
    // stay the same but the object counts as modified.
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    return extras().data.set(database(), chain);
}

// An erased dictionary counts as none, though its id stays stored; if the dictionary is restored,
// it is found again.
XoDbObjectId XoDbObject::extensionDictionaryId() const {
    return m_extras && !m_extras->extensionDictionary.isErased() ? m_extras->extensionDictionary : XoDbObjectId();
}

ErrorStatus XoDbObject::makeExtensionDictionary() {
    if (!extensionDictionaryId().isNull())
        return ErrorStatus::Ok;
    if (!m_slot)
        return ErrorStatus::NoDatabase;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The unique_ptr deletes the dictionary if it can't be added. Once added, it belongs to the
    // drawing and is only closed.
    auto dictionary = std::make_unique<XoDbDictionary>();
    XoDbObjectId id;
    dictionary->setHardOwner(true);
    if (const auto status = database()->addObject(dictionary.get(), m_id, id); status != ErrorStatus::Ok)
        return status;
    extras().extensionDictionary = id;
    return dictionary.release()->close();
}

ErrorStatus XoDbObject::releaseExtensionDictionary() {
    const XoDbObjectId id = extensionDictionaryId();
    if (id.isNull())
        return ErrorStatus::KeyNotFound;
    // Both the object and its dictionary must be writable before the id is cleared, because the
    // two change together.
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    XoDbWriteScope<XoDbDictionary> dictionary(id);
    if (!dictionary)
        return dictionary.status();
    if (dictionary->size() > 0)
        return ErrorStatus::NotApplicable;
    extras().extensionDictionary = {};
    return dictionary->erase();
}

void XoDbObject::addReactor(XoDbObjectReactor* reactor) const {
    extras().reactors.add(reactor);
}
void XoDbObject::removeReactor(XoDbObjectReactor* reactor) const {
    if (m_extras)
        m_extras->reactors.remove(reactor);
}

ErrorStatus XoDbObject::addPersistentReactor(XoDbObjectId reactor) {
    // Tested before assertWritable, so adding an id twice neither stores a duplicate nor marks the
    // object as modified.
    if (persistentReactors().contains(reactor))
        return ErrorStatus::Ok;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        extras().persistentReactors.append(reactor);
    return status;
}

ErrorStatus XoDbObject::removePersistentReactor(XoDbObjectId reactor) {
    if (!persistentReactors().contains(reactor))
        return ErrorStatus::KeyNotFound;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        extras().persistentReactors.remove(reactor);
    return status;
}

const XoDbObjectIdArray& XoDbObject::persistentReactors() const {
    static const XoDbObjectIdArray none;
    return m_extras ? m_extras->persistentReactors : none;
}

// Creates an empty object of the same class and fills it with copyFrom. Returns null if the class
// can't create one or copying fails; the caller owns the result.
XoRxObject* XoDbObject::clone() const {
    const XoRxClass* record = isA();
    std::unique_ptr<XoRxObject> made(record ? record->create() : nullptr);
    if (!made || made->copyFrom(this) != ErrorStatus::Ok)
        return nullptr;
    return made.release();
}

ErrorStatus XoDbObject::copyFrom(const XoRxObject* other) {
    const auto* source = xoCast<XoDbObject>(other);
    if (!source || source->isA() != isA())
        return ErrorStatus::InvalidInput;
    if (source == this)
        return ErrorStatus::Ok;
    if (isPersistent() && containsObjects(*this))
        return ErrorStatus::NotApplicable;  // it would lose them
    XoDbObjectImage state = *xodbImageOf(*source, XoDbDwgFiler::kCopyFiler);
    // Ids of owned objects become null, as otherwise two objects would own the same ones. Pointers
    // to other objects are kept.
    xodbTranslateIds(state, [](XoDbObjectId id, XoDbReferenceKind kind) {
        const bool isOwned = kind == XoDbReferenceKind::HardOwner || kind == XoDbReferenceKind::SoftOwner;
        return isOwned ? XoDbObjectId() : id;
    });
    // Reading the image can replace the owner and the extension dictionary with those of the
    // source, so the target's own are put back afterwards, even if reading fails.
    const XoDbObjectId owner = m_ownerId;
    const XoDbObjectId dictionary = m_extras ? m_extras->extensionDictionary : XoDbObjectId();
    const auto status = xodbReadImage(*this, state, XoDbDwgFiler::kCopyFiler);
    m_ownerId = owner;
    if (m_extras || !dictionary.isNull())
        extras().extensionDictionary = dictionary;
    return status;
}

ErrorStatus xodbOpenObjectOfClass(XoDbObject*& object, XoDbObjectId id, const XoRxClass* wanted, XoDb::OpenMode mode,
                                  bool openErased, bool evenOnLockedLayer, bool acceptProxy) {
    return XoDbObjectAccess::open(object, id, wanted, mode, openErased, evenOnLockedLayer, acceptProxy);
}

ErrorStatus xodbOpenObject(XoDbObject*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased,
                           bool evenOnLockedLayer) {
    return XoDbObjectAccess::open(object, id, XoDbObject::desc(), mode, openErased, evenOnLockedLayer, false);
}

// A name is the value of an id followed by its complement. A pair such as {0, 0} or {7, 7} is
// rejected, which catches names that were never filled in.
ErrorStatus xodbGetObjectId(XoDbObjectId& id, const XoDbEntityName& name) {
    if (name[0] == 0 || name[1] != ~name[0])
        return ErrorStatus::InvalidInput;
    id = XoDbObjectId(name[0]);
    return ErrorStatus::Ok;
}

ErrorStatus xodbGetEntityName(XoDbEntityName& name, XoDbObjectId id) {
    if (id.isNull())
        return ErrorStatus::NullObjectId;
    name = {id.value(), ~id.value()};
    return ErrorStatus::Ok;
}
