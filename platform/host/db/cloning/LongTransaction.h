// Objects of a block or an external reference are edited as copies in another block, the destination. This object
// records such an edit. It belongs to the drawing, so undo and files preserve the state of the edit.
//
// The originals in an external reference are known by their handles. They are always those of the drawing that is
// loaded now, also after the reference was reloaded or the host drawing was opened again.
#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "host/db/Object.h"
#include "host/db/cloning/ObjectStates.h"

class XoDbBlockTableRecord;
class XoDbIdMapping;
struct XoDbLoadedReference;

// What XoDbLongTransaction::workSet lists beside the objects that are being edited.
struct XoDbWorkSetExtras {
    bool removed = false, secondary = false;
};

class XoDbLongTransaction : public XoDbObject {
    XO_CLASS(XoDbLongTransaction)

public:
    enum Type : int { kSameDrawing = 0, kExternalReference = 1 };

    int type() const { return m_type; }
    XoDbObjectId originBlock() const { return present(m_originBlock); }  // null if the reference is not loaded
    XoDbObjectId destinationBlock() const { return m_destinationBlock; }
    XoDbObjectId reference() const { return m_reference; }  // the block record of the external reference
    // The block reference that the user is editing; may be null. It doesn't draw the originals, but others do.
    XoDbObjectId throughReference() const { return m_throughReference; }
    // Returns whether others have changed the file of the external reference since the edit began.
    bool isOutdated() const;
    // The transform from the origin block to the destination. It is that from the beginning of the edit, except that it
    // follows the unit of the reference's file, which others can convert before the edit ends.
    XoGeMatrix3d placement() const { return m_transform * XoGeMatrix3d::scaling(unitFactor()); }
    // The objects other than entities and blocks that the check-out copied, such as styles.
    const XoDbObjectIdArray& copiedDefinitions() const { return m_definitions; }
    XoDbObjectIdArray copiedBlocks() const;  // the block definitions that it copied
    // The factor by which an application has scaled the sizes of the copies; 1 until one sets it. It follows the unit
    // too.
    double sizeFactor() const { return m_sizeFactor * unitFactor(); }
    Volo::ErrorStatus setSizeFactor(double factor);

    bool isCopy(XoDbObjectId id) const;  // whether it is edited in place of another object
    bool workSetHas(XoDbObjectId id, bool includeRemoved = false) const;
    Volo::ErrorStatus addToWorkSet(XoDbObjectId id);
    struct Member {
        XoDbObjectId id{}, origin{};  // origin is null for objects created during the edit
        bool isRemoved = false, isSecondary = false;
    };
    // Returns the edited objects. Objects created since the check-out are included automatically, in the destination
    // block and in blocks that were copied along. Those that were erased or moved to another block count as removed.
    // Those inside copied blocks are secondary members.
    std::vector<Member> workSet(XoDbWorkSetExtras included = {}) const;

    // The objects that earlier check-ins have added to the file of an external reference, by the copies from which they
    // were made. They stay in the file if the check-in is undone.
    std::unordered_map<XoDbObjectId, XoDbObjectId> savedOriginals() const;

    // Returns the original whose place in the draw order a new object has taken, as the pieces of an exploded object
    // do; null if there is none. An object that a check-in has erased from the file, and that is in the edit again,
    // lies above the returned one. The origin block means the bottom.
    XoDbObjectId placeTakenBy(XoDbObjectId id) const;
    // Returns whether the object was in the destination before the edit began, and doesn't belong to it.
    bool isFromBefore(XoDbObjectId id) const;

    void referencesResolved();  // call this when the external references of the drawing have been loaded

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;
    void subRestored() override { updateMarks(!isErased()); }

private:
    friend class XoApLongTransactionManager;
    friend bool xodbIsSharedOutsideEdit(const XoDbBlockTableRecord&);
    friend void xodbTakePlaceInEdits(const XoDbObjectIdArray&, const XoDbObjectIdArray&);
    friend void xodbTakeDrawOrderInEdits(const std::unordered_map<XoDbObjectId, XoDbObjectId>&);
    using Originals = std::unordered_map<XoDbObjectId, XoDbObjectId>;  // by the new object
    struct Saved {
        XoDbObjectId original{};
        // The check sum of the original if an earlier version saved it first. Others can have given the handle of such
        // an object to another one.
        uint32_t sum = 0;
    };
    void markOriginals(bool areCheckedOut) const;  // originals are not drawn while their copies are edited
    void updateMarks(bool isInProgress) const;     // keeps those of the drawing's other edits
    XoDbObjectStates states() const;               // those of the edited objects
    void noteSaved(const XoDbObjectIdArray& copies, const XoDbIdMapping& mapping);
    void notePlacesOfErased();  // The file forgets erased originals when it is loaded again, but undo can restore them.
    const XoDbLoadedReference* file() const;  // null for an edit in the same drawing, or if it is not loaded
    double unitFactor() const;  // converts lengths from the present unit of the file to that when the edit began
    bool isForeign(XoDbObjectId id) const { return id.drawingNumber() != m_destinationBlock.drawingNumber(); }
    // Returns the original, or the object with its handle in the reference that is loaded now; null if there is none.
    XoDbObjectId present(XoDbObjectId original) const;
    void fileOriginalsOut(XoDbDwgFiler& filer) const;
    void fileOriginalsIn(XoDbDwgFiler& filer);
    void fileForeignOut(XoDbDwgFiler& filer, XoDbObjectId id) const;  // writes 0 for an object of this drawing
    static void fileForeignIn(XoDbDwgFiler& filer, XoDbObjectId& id);
    void filePlacesTakenOut(XoDbDwgFiler& filer) const;
    void filePlacesTakenIn(XoDbDwgFiler& filer);
    const Member* find(XoDbObjectId id) const;
    // Returns the original of a copy, or what an earlier check-in has made of a new object; null if there is none.
    XoDbObjectId originalOf(XoDbObjectId id) const;
    // Returns the original of a copy, or the one whose place a new object has taken.
    XoDbObjectId originalPlace(XoDbObjectId id) const;
    bool wasCreatedDuringEdit(XoDbObjectId id) const;
    bool belongsToEdit(XoDbObjectId id) const;  // also true for erased objects
    // Returns whether the user has erased the object, or moved it to another block, for instance that of a new tag.
    bool hasLeft(const Member& member) const;

    std::vector<Member> m_members;
    // Where they are in the list. `find` adds those that are missing.
    mutable std::unordered_map<XoDbObjectId, size_t> m_places;
    mutable size_t m_placesKnown = 0;
    // The blocks that were copied along, and definitions that got other names: the copy and its original.
    std::vector<std::pair<XoDbObjectId, XoDbObjectId>> m_records;
    XoDbObjectIdArray m_definitions;
    double m_sizeFactor = 1;
    XoDbObjectId m_originBlock, m_destinationBlock, m_throughReference;
    XoGeMatrix3d m_transform;      // from the origin block to the destination when the edit began
    int64_t m_firstNewHandle = 0;  // objects with this handle or a higher one were created during the edit
    int32_t m_type = kSameDrawing;
    XoDbObjectId m_reference;

    // Objects that were created during the edit but don't belong to it. They stay in the destination block however it
    // ends. Undo has nothing to take back here, since it removes the objects, and no other object gets their ids.
    std::unordered_set<XoDbObjectId> m_leftOut;
    // For new objects, the originals whose places they have taken in the draw order. Undo removes these objects too.
    Originals m_placesTaken;

    // Undo doesn't take these back, since it doesn't change files.
    std::unordered_map<XoDbObjectId, Saved> m_saved;  // by the copy; see savedOriginals
    XoDbObjectStates m_states;                        // of the copies when the edit began, without those written since
    int m_fileChanges = kUnknown;                     // the number of changes by others that the edit includes
    int32_t m_fileUnit = 0;                           // the insertion unit of the file when the edit began
    uint64_t m_fileSize = 0, m_fileTime = 0;          // those of the file when the host drawing was saved
    static constexpr int kUnknown = -1;
};

// Returns the edits that are in progress in the drawing, in the order in which they began. Each must end before those
// that began earlier.
XoDbObjectIdArray xodbLongTransactions(const XoDbDatabase& database);
// Returns the last of these; null if there is none.
XoDbObjectId xodbCurrentLongTransaction(const XoDbDatabase& database);

// Call this when objects have been made from others whose place they take. They belong to the same edits as these:
// pieces of an object that is not being edited stay in the drawing.
void xodbTakePlaceInEdits(const XoDbObjectIdArray& made, const XoDbObjectIdArray& former);

// Call this when new objects, the keys, have taken the places of others in the draw order. They also get the places of
// the originals in the block or reference that is being edited.
void xodbTakeDrawOrderInEdits(const std::unordered_map<XoDbObjectId, XoDbObjectId>& origins);

// Removes from the list the copies that are edited in place of other objects. Where the edit is not known, they would
// be shown beside these.
void xodbLeaveOutEditedCopies(const XoDbDatabase& database, XoDbObjectIdArray& entities);

// Returns whether the block was copied for an edit, and its original is also shown by references that are not being
// edited. They would change with it.
bool xodbIsSharedOutsideEdit(const XoDbBlockTableRecord& block);

// Returns whether the block reference leaves out this object of its block, because the user is editing a copy there.
bool xodbIsEditedInPlace(const XoDbObject& blockReference, XoDbObjectId contained);
