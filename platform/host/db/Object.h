// The base of everything that lives in a drawing.
//
// An object outside a drawing is changed freely and deleted by its maker. A resident one belongs to the drawing, keeps
// its address until the drawing goes, and is changed only while it is open for write: every setter calls assertWritable
// first and gives up when that is refused. To be saved it must have an owner.
//
//   class ZelThing : public XoDbObject {
//       XO_CLASS(ZelThing)
//       Volo::ErrorStatus setSize(double size) { return assign(m_size, size); }
//   protected:
//       Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;  // the parent's first, then m_size
//       Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;         // the same order
//   };
#pragma once

#include "host/db/filing/DwgFiler.h"
#include "host/gi/Drawable.h"

class XoDbObjectReactor;
struct XoDbObjectImage;
struct XoDbObjectSlot;
struct resbuf;

class XoDbObject : public XoGiDrawable {
    XO_CLASS(XoDbObject)

public:
    XoDbObject();
    ~XoDbObject() override;
    XoDbObject(const XoDbObject&) = delete;  // see clone
    XoDbObject& operator=(const XoDbObject&) = delete;

    bool isPersistent() const override { return m_slot != nullptr; }
    XoDbObjectId id() const override { return m_id; }  // null outside a drawing
    XoDbHandle handle() const { return m_id.handle(); }
    XoDbObjectId ownerId() const { return m_ownerId; }
    Volo::ErrorStatus setOwnerId(XoDbObjectId owner);  // null is allowed; the owner's own list is not touched
    virtual XoDbDatabase* database() const;            // null outside a drawing, for entities see setDatabaseDefaults

    // From read to write: OpenForReadElsewhere while others read, OpenForWrite when it is already.
    Volo::ErrorStatus upgradeOpen(bool evenOnLockedLayer = false);
    Volo::ErrorStatus downgradeOpen();  // tells of the changes
    Volo::ErrorStatus close();  // tells of the changes; NotApplicable when a transaction holds it or it isn't open
    // Closes it and takes back everything since it was last closed; a new object is gone again.
    Volo::ErrorStatus cancel();
    Volo::ErrorStatus erase(bool erasing = true);  // false brings it back. What it owns stays as it is

    bool isReadable() const;  // always outside a drawing
    bool isWritable() const;
    bool isErased() const;
    bool isChanged() const;  // since it was opened for write
    bool isUndoing() const;  // undo or redo is changing it, or telling of it
    // NotOpenForWrite without write access. Called alone it marks the object as modified.
    // Without `recordUndo` neither undo nor cancel brings the present state back; without `notify` nobody is told.
    Volo::ErrorStatus assertWritable(bool recordUndo = true, bool notify = true);

    Volo::ErrorStatus dwgOut(XoDbDwgFiler* filer) const;
    Volo::ErrorStatus dwgIn(XoDbDwgFiler* filer);

    // A new chain, released by the caller: "1001 name" and what follows it, of one application or of all. Null without
    // any.
    virtual resbuf* extendedData(const wchar_t* application = nullptr) const;
    // Replaces the data of the applications that the chain names; KeyNotFound for one that is not registered.
    virtual Volo::ErrorStatus setExtendedData(const resbuf* chain);

    XoDbObjectId extensionDictionaryId() const;
    Volo::ErrorStatus makeExtensionDictionary();     // nothing to do when there is one
    Volo::ErrorStatus releaseExtensionDictionary();  // only when it is empty: else NotApplicable

    void addReactor(XoDbObjectReactor* reactor) const;  // needs no open object: reactors are no part of the state
    void removeReactor(XoDbObjectReactor* reactor) const;
    Volo::ErrorStatus addPersistentReactor(XoDbObjectId reactor);  // ids only: no notice goes to them
    Volo::ErrorStatus removePersistentReactor(XoDbObjectId reactor);
    const XoDbObjectIdArray& persistentReactors() const;

    // By value, through filing. What the object refers to stays the same, what it owns does not come along: classes
    // that own something copy it themselves. id and owner are left alone; InvalidInput for an object of another class.
    XoRxObject* clone() const override;
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;

protected:
    // What most setters do.
    template <class T, class Value>
    Volo::ErrorStatus assign(T& member, const Value& value) {
        const auto status = assertWritable();
        if (status == Volo::ErrorStatus::Ok)
            member = value;
        return status;
    }

    // The state of the class. An override calls its parent's first.
    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);

    // The object has just got its place in a drawing and is still open for write: what it held loose (vertices,
    // attributes) gets its own now, through XoDbDatabase::addObject.
    virtual void subAppended() {}
    // Asked before it is erased or brought back; any status but Ok refuses.
    virtual Volo::ErrorStatus subErase(bool /*erasing*/) { return Volo::ErrorStatus::Ok; }
    // Its state was put back by undo, redo, cancel or an aborted transaction, and so was that of all others: the moment
    // to mend what is kept beside the state.
    virtual void subRestored() {}

private:
    friend class XoDbObjectAccess;  // what opens, closes and replays objects
    struct Extras;

    Extras& extras() const;

    XoDbObjectId m_id;
    XoDbObjectId m_ownerId;
    XoDbObjectSlot* m_slot = nullptr;
    mutable std::unique_ptr<Extras> m_extras;  // extended data, extension dictionary, reactors: few objects have any
};
