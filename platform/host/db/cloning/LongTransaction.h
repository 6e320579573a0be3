// Objects of a block or an external reference are edited as copies in another block, the destination. This object
// records such an edit. It belongs to the drawing, so undo and files preserve the state of the edit.
//
// The originals in an external reference are known by their handles. They are always those of the drawing that is
// loaded now, also after the reference was reloaded or the host drawing was opened again.
#pragma once

#include <memory>
#include <optional>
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

// The frame that an entity got while what is anchored to it stayed in place, or made another motion.
struct XoDbNewFrame {
    enum class Cause {
        Turned,  // or mirrored, which the frame of a plain entity doesn't show
        Scaled,  // which it doesn't show either
        Reshaped,
        Converted,  // into an object of another class
        Stretched,  // by moving one end of a curve, so that the objects along it kept their distance from the other
        Made,       // by cutting it off from another entity
    };
    Cause cause{};
    XoGeMatrix3d former{}, now{};
    bool isNew = false;  // the former frame is that of the entity from which this one was cut off, if any
    // The former frame for what lies along a curve, if this made another motion. A circle that was turned starts at the
    // same quadrant, and a mirrored arc starts where it ended.
    std::optional<XoGeMatrix3d> formerAlong{};
    double lengthenedAtStart = 0, lengthenedAtEnd = 0;
};

// All new frames that an edited object got. Each change is the new frame within the former one.
struct XoDbFrameChange {
    XoGeMatrix3d total{};
    XoGeMatrix3d ofShape{};  // with scalings, which only what lies on a curve follows
    bool isReshaped = false, isConverted = false;
    // The frames before these first happened, without the earlier changes in `ofShape`.
    std::optional<XoGeMatrix3d> whenReshaped{};
    XoGeMatrix3d whenConverted{};
    double lengthenedAtStart = 0, lengthenedAtEnd = 0;  // by moving only that end of a curve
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
    // Returns the originals from which an edited object was cut off, the latest first. These can be pieces that a
    // check-in has added.
    XoDbObjectIdArray wholesOf(XoDbObjectId piece) const;
    // Returns where the pieces of exploded block references come from. A path has the originals of these references,
    // outermost first, and then that of the object from which the piece was made. It can begin with another piece that
    // a check-in has added. Originals that the file has forgotten have no drawing.
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> pathsOfPieces() const;
    XoDbObjectIdArray pathOfPiece(XoDbObjectId piece) const;  // empty for other objects
    // Block references that get a definition of their own during the edit show copies. Returns the originals of these,
    // as those references showed them when the edit began.
    std::unordered_map<XoDbObjectId, XoDbObjectId> originalsOfContents() const { return present(m_contents); }
    // Returns what the last check-in has made of these copies in the file. The next one makes others.
    std::unordered_map<XoDbObjectId, XoDbObjectId> savedContents() const { return present(m_savedContents); }
    // Returns the objects that were reshaped or turned; see xodbNoteNewFramesInEdits. The second function counts from
    // the last check-in, and also includes changes that undo has taken back since then.
    std::unordered_map<XoDbObjectId, XoDbFrameChange> frameChanges() const;
    std::unordered_map<XoDbObjectId, XoDbFrameChange> unsavedFrameChanges() const;
    // Returns false if an earlier version has saved the drawing during the edit, which didn't record them.
    bool recordsAllFrames() const { return m_recordsAllFrames; }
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
    friend void xodbNotePiecesInEdits(XoDbObjectId, const XoDbObjectIdArray&, const XoDbObjectIdArray&);
    friend void xodbNoteContentsInEdits(const XoDbIdMapping&);
    friend void xodbNoteNewFramesInEdits(const std::unordered_map<XoDbObjectId, XoDbNewFrame>&);
    using Originals = std::unordered_map<XoDbObjectId, XoDbObjectId>;  // by the new object
    using FrameChanges = std::unordered_map<XoDbObjectId, XoDbFrameChange>;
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
    Originals present(const Originals& originals) const;  // without those of erased objects
    void fileOriginalsOut(XoDbDwgFiler& filer) const;
    void fileOriginalsIn(XoDbDwgFiler& filer);
    void fileForeignOut(XoDbDwgFiler& filer, XoDbObjectId id) const;  // writes 0 for an object of this drawing
    static void fileForeignIn(XoDbDwgFiler& filer, XoDbObjectId& id);
    void fileIdOut(XoDbDwgFiler& filer, XoDbObjectId original) const;  // of this drawing or of another one
    static void fileIdIn(XoDbDwgFiler& filer, XoDbObjectId& original);
    void filePairsOut(XoDbDwgFiler& filer, const Originals& originals) const;  // without those of erased objects
    static void filePairsIn(XoDbDwgFiler& filer, Originals& originals);
    static void fileFrameChangesOut(XoDbDwgFiler& filer, const FrameChanges& changes);
    static void fileFrameChangesIn(XoDbDwgFiler& filer, FrameChanges& changes);
    void fileFirstFramesOut(XoDbDwgFiler& filer) const;  // see XoDbFrameChange::whenReshaped
    void fileFirstFramesIn(XoDbDwgFiler& filer);
    void filePathsOut(XoDbDwgFiler& filer) const;
    void filePathsIn(XoDbDwgFiler& filer);
    const Member* find(XoDbObjectId id) const;
    // Returns the original of a copy, or what an earlier check-in has made of a new object; null if there is none.
    XoDbObjectId originalOf(XoDbObjectId id) const;
    // The same for an object in a block. The edit may share this block, or have copied it; see originalsOfContents.
    XoDbObjectId originalInBlock(XoDbObjectId id) const;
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
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> m_pathsOfPieces;  // new objects too; see pathsOfPieces
    Originals m_contents;                                                 // also new; see originalsOfContents
    Originals m_cutFrom;  // the edited objects from which new ones were made
    // The new frames of edited objects, in order. Undo removes the object `step`, which has no other use. An edit can
    // have thousands of objects, so undo doesn't record its state each time that one of them is cut.
    struct NewFrame {
        XoDbObjectId step, object, cutFrom;
        XoDbNewFrame frame;
    };
    std::vector<NewFrame> m_newFrames;
    FrameChanges m_openedFrameChanges;  // those from before the drawing was opened
    bool m_recordsAllFrames = true;

    // Undo doesn't take these back, since it doesn't change files.
    std::unordered_map<XoDbObjectId, Saved> m_saved;  // by the copy; see savedOriginals
    Originals m_savedContents;                        // see savedContents
    FrameChanges m_savedFrameChanges;                 // frameChanges at the last check-in; later pieces inherit them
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

// Call this when a block reference has been exploded into copies of these objects of its block. A null original is
// allowed.
void xodbNotePiecesInEdits(XoDbObjectId reference, const XoDbObjectIdArray& originals, const XoDbObjectIdArray& pieces);

// Call this when the objects of a block have been copied into a new definition for some of its references.
void xodbNoteContentsInEdits(const XoDbIdMapping& copies);

// Call this when entities got new frames in other ways than by a motion.
void xodbNoteNewFramesInEdits(const std::unordered_map<XoDbObjectId, XoDbNewFrame>& frames);

// Removes from the list the copies that are edited in place of other objects. Where the edit is not known, they would
// be shown beside these.
void xodbLeaveOutEditedCopies(const XoDbDatabase& database, XoDbObjectIdArray& entities);

// Returns whether the block was copied for an edit, and its original is also shown by references that are not being
// edited. They would change with it.
bool xodbIsSharedOutsideEdit(const XoDbBlockTableRecord& block);

// Returns whether the block reference leaves out this object of its block, because the user is editing a copy there.
bool xodbIsEditedInPlace(const XoDbObject& blockReference, XoDbObjectId contained);
