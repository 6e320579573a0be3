// The base class of all objects of a drawing.
//
// An object that is not in a drawing can be changed at any time and is deleted by the code that created it. An object
// in a drawing belongs to that drawing and keeps its address until the drawing is destroyed. It can be changed only
// while it is open for write: every setter calls assertWritable first and returns its status if that is not Ok. Only
// objects that have an owner are saved.
//
//   class ZelThing : public XoDbObject {
//       XO_CLASS(ZelThing)
//       Volo::ErrorStatus setSize(double size) { return assign(m_size, size); }
//   protected:
//       Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;  // calls XoDbObject::fileOut, writes m_size
//       Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;         // reads in the same order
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
    Volo::ErrorStatus setOwnerId(XoDbObjectId owner);  // doesn't change the owner's list of objects
    virtual XoDbDatabase* database() const;            // null outside a drawing; for entities see setDatabaseDefaults

    // Changes an object that is open for read to open for write. Returns OpenForReadElsewhere if others have it open
    // for read, and OpenForWrite if it already is.
    Volo::ErrorStatus upgradeOpen(bool evenOnLockedLayer = false);
    Volo::ErrorStatus downgradeOpen();  // notifies reactors of the changes
    // Notifies reactors of the changes. Returns NotApplicable if the object isn't open or a transaction keeps it open.
    Volo::ErrorStatus close();
    // Closes the object and takes back all changes since it was last closed. Removes a new object from the drawing.
    Volo::ErrorStatus cancel();
    Volo::ErrorStatus erase(bool erasing = true);  // false restores it; the objects it owns are not affected

    bool isReadable() const;  // always true outside a drawing
    bool isWritable() const;
    bool isErased() const;
    bool isChanged() const;  // since it was opened for write
    bool isUndoing() const;  // undo or redo is restoring the object or notifying reactors of it
    // Must be called before every change. Returns NotOpenForWrite if the object is not open for write. Marks the object
    // as modified, even if no change follows. Without `recordUndo`, neither undo nor cancel can restore the current
    // state. Without `notify`, reactors are not notified of the change.
    Volo::ErrorStatus assertWritable(bool recordUndo = true, bool notify = true);

    Volo::ErrorStatus dwgOut(XoDbDwgFiler* filer) const;
    Volo::ErrorStatus dwgIn(XoDbDwgFiler* filer);

    // Returns the data of one application, or of all, as a new chain that the caller releases. The data of each
    // application begins with its name (code 1001). Returns null if there is no data.
    virtual resbuf* extendedData(const wchar_t* application = nullptr) const;
    // Replaces the data of those applications that the chain names. Returns KeyNotFound if one is not registered.
    virtual Volo::ErrorStatus setExtendedData(const resbuf* chain);

    XoDbObjectId extensionDictionaryId() const;
    Volo::ErrorStatus makeExtensionDictionary();     // returns Ok if the object already has one
    Volo::ErrorStatus releaseExtensionDictionary();  // returns NotApplicable if it is not empty

    void addReactor(XoDbObjectReactor* reactor) const;  // the object doesn't have to be open for write
    void removeReactor(XoDbObjectReactor* reactor) const;
    Volo::ErrorStatus addPersistentReactor(XoDbObjectId reactor);  // only stores the id; these objects are not notified
    Volo::ErrorStatus removePersistentReactor(XoDbObjectId reactor);
    const XoDbObjectIdArray& persistentReactors() const;

    // Copy the state of the object by filing it out and in. The copy refers to the same objects, but the objects that
    // the original owns are not copied; classes that need that override these functions. The id and the owner of the
    // target don't change, nor does the name of a record in a table. copyFrom returns InvalidInput for an object of
    // another class, and NotApplicable for a table, block or dictionary of a drawing, which would lose its contents.
    XoRxObject* clone() const override;
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;

protected:
    // Changes a member if the object is writable. Most setters only call this function.
    template <class T, class Value>
    Volo::ErrorStatus assign(T& member, const Value& value) {
        const auto status = assertWritable();
        if (status == Volo::ErrorStatus::Ok)
            member = value;
        return status;
    }

    // Write and read the members of the class. An override must call the function of its parent class first.
    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);

    // Stores what distinguishes the frame of an entity from the one that follows from its shape; see XoDbEntity::frame.
    const XoGeMatrix3d& frameCorrection() const;
    Volo::ErrorStatus setFrameCorrection(const XoGeMatrix3d& correction);

    // Called after the object was added to a drawing, while it is still open for write. Classes whose objects own other
    // objects (vertices, attributes) now add these with XoDbDatabase::addObject.
    virtual void subAppended() {}
    // Called before the object is erased or restored. A status other than Ok prevents that and is returned to the
    // caller.
    virtual Volo::ErrorStatus subErase(bool /*erasing*/) { return Volo::ErrorStatus::Ok; }
    // Called after undo, redo, cancel or an aborted transaction has restored this object and all others that are
    // affected. Classes update here what they keep in addition to the filed state, such as an index.
    virtual void subRestored() {}

private:
    friend class XoDbObjectAccess;  // opens, closes and restores objects
    struct Extras;

    Extras& extras() const;

    XoDbObjectId m_id;
    XoDbObjectId m_ownerId;
    XoDbObjectSlot* m_slot = nullptr;
    mutable std::unique_ptr<Extras> m_extras;  // null for most objects
};
