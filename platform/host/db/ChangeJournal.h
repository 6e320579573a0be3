// Records the changes to a drawing, so that undo, redo and aborted transactions can restore earlier states.
//
// Changes are collected in a stack of change sets. The open undo group is at the bottom, and each transaction pushes a
// set on top. For every object that changes, a set stores the state before the first change, or that the object was
// created. Its size therefore depends on the number of changed objects, not on the size of the drawing. Undo swaps each
// stored state with the current one, which turns the undo step into the redo step.
//
// The commands inside a group each push a part of it on top, so that one of them can be taken back alone. A part
// records what the group would, and unlike a transaction does not keep commands from calling undo.
//
// A drawing shares its journal with its external references, but the undo group records only changes to the drawing
// itself. Changes that reactors make while undo or redo notifies them do not become a step: such a step would discard
// the redo steps, and the next undo would take back only that step and cause it again.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "host/db/filing/ObjectImage.h"
#include "host/rx/UndoRecorder.h"

class XoDbDatabase;
class XoDbObject;
struct XoDbObjectSlot;

struct XoDbChange {
    enum class Kind : uint8_t {
        Void,  // the change was cancelled
        Created,
        Changed,     // undo restores `state`
        Replaced,    // an object of another class took over the id; undo puts `object` back
        Header,      // a setting of the drawing changed; undo restores `state`
        ClassCount,  // undo adds `count` to the number of instances of `record`
    };
    Kind kind = Kind::Void;
    bool isForUndo = true;   // false: only aborting the transaction takes the change back
    bool wasErased = false;  // whether a created object was erased when undo removed it
    XoDbObjectId id;
    XoDbImagePtr state;
    std::unique_ptr<XoDbObject> object;
    XoRxClass* record = nullptr;
    int32_t count = 0;
    uint32_t outerSet = 0, outerAt = 0;  // the slot's recordedSet and recordedAt before this change
};

struct XoDbChangeSet {
    uint32_t number = 0;
    std::wstring name;
    std::vector<XoDbChange> changes;
    bool isPart = false;  // of the undo group, and no transaction
    int groupDepth = 0;   // at the start
    bool isStep = false;  // even if later changes have taken back the earlier ones
};

class ChangeJournal : public XoUndoRecorder {
public:
    explicit ChangeJournal(XoDbDatabase& root);
    ~ChangeJournal() override;

    void beginGroup(const wchar_t* name) override;  // nested groups become one undo step
    // A group after which the drawing is the same as before adds no undo step, and keeps the redo steps.
    void endGroup() override;
    // Call this while a command that changes the drawing step by step goes on. If it has changed something by now, its
    // group becomes an undo step, even if the user changes everything back before it ends.
    void noteProgress();
    bool setRecording(bool on) override;  // returns the previous setting; off in drawings without a document
    bool isRecording() const override;

    // With fewer than `steps` available, these perform those and return NotApplicable. They do nothing and return
    // NotApplicable during a transaction, another undo or redo, or while the open group has changes.
    Volo::ErrorStatus undo(int steps = 1);
    Volo::ErrorStatus redo(int steps = 1);
    int undoDepth() const { return static_cast<int>(m_undo.size()); }
    int redoDepth() const { return static_cast<int>(m_redo.size()); }
    // These return a number that identifies the step, also after undo and redo; 0 if there is none.
    uint32_t openStep() const { return m_group ? m_group->number : 0; }
    uint32_t lastStep() const { return m_undo.empty() ? 0 : m_undo.back().number; }
    void forget();        // discards all undo and redo steps
    size_t size() const;  // memory used by the steps, in bytes

    // The functions below are for code in this folder. They also accept objects of external references.

    // Returns true if the top change set records changes to this object but has not stored its state yet.
    bool needsState(const XoDbObjectSlot& slot, XoDbObjectId id) const;
    void makeRoom(XoDbObjectId id);  // so that the next record needs no memory
    void recordCreated(XoDbObjectSlot& slot, XoDbObjectId id);
    void recordChanged(XoDbObjectSlot& slot, XoDbObjectId id, const XoDbImagePtr& before);
    void recordReplaced(XoDbObjectSlot& slot, XoDbObjectId id, std::unique_ptr<XoDbObject> former);
    void recordHeader(XoDbDatabase& database);  // call before changing a setting
    void recordClassCount(XoDbDatabase& database, XoRxClass* record, int32_t forgotten);
    // Removes the last record of an object whose changes are being cancelled, if that record stores `before`.
    void withdraw(XoDbObjectSlot& slot, const XoDbImagePtr& before);
    void beginTransaction();
    void endTransaction();
    void abortTransaction();
    // Takes the changes to a drawing out of the innermost transaction, which leaves them in force however it ends.
    XoDbChangeSet separateChanges(uint32_t drawing);
    void takeBack(XoDbChangeSet changes) { replay(changes); }  // of separateChanges
    void beginPart();
    void endPart();
    // The part goes on without changes. Ends the groups that were begun in it. `destroysNew` frees the objects that
    // were created in it, which nothing can bring back.
    void takeBackPart(bool destroysNew);
    XoDbObjectIdArray changedInPart() const;
    bool hasPartEffect() const;  // whether the part would be an undo step if it were a group

private:
    void push(bool isPart);
    void popIntoSetBelow();
    XoDbChangeSet pop();  // The objects then count as recorded where they were before.
    bool isInTransaction() const;
    bool isForUndo(XoDbObjectId id) const;
    bool isBusy() const;                    // undo and redo are refused at the moment
    XoDbChangeSet* topSet(bool isForUndo);  // null if such changes are not recorded
    XoDbChange& add(XoDbChangeSet& set, XoDbObjectSlot* slot, XoDbObjectId id, XoDbChange::Kind kind);
    uint32_t nextSetNumber() { return ++m_lastSet; }
    // Takes the changes back and turns the set into its reverse. Returns false if that is incomplete, because an object
    // has thrown an exception instead of storing its present state.
    bool replay(XoDbChangeSet& set);

    XoDbDatabase& m_root;
    std::unique_ptr<XoDbChangeSet> m_group;  // the open undo group
    std::vector<XoDbChangeSet> m_onTop;      // transactions and parts of the group
    std::deque<XoDbChangeSet> m_undo, m_redo;
    std::deque<XoDbChangeSet> m_outdatedRedo;  // by the changes of the open group
    uint32_t m_lastSet = 0;
    int m_groupDepth = 0;
    bool m_isRecording = false;
    bool m_isReplaying = false;  // undo, redo or an aborted transaction is restoring states
    bool m_isStepping = false;   // undo or redo is running
};
