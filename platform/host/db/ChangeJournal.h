// What changed in a drawing, in a stack of change sets: the lowest is the open undo group, each transaction puts
// another on top. A set holds for every object the oldest state it saw, or that it was created; so its cost is that of
// the changes. Undo swaps each stored state with the present one, which makes the redo set.
//
// There is one journal for a drawing and its references; the undo group records the drawing itself alone. What reactors
// change while undo or redo tells of itself is no step of its own: else it would end redo, and undo would meet it
// forever.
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
        Void,  // cancelled
        Created,
        Changed,     // `state`
        Replaced,    // became one of another class: `object` is the other one
        Header,      // `state`
        ClassCount,  // `count` is to be added to the instances of `record`
    };
    Kind kind = Kind::Void;
    bool isForUndo = true;   // false: only a transaction can take it back
    bool wasErased = false;  // of a created object, when its creation was taken back
    XoDbObjectId id;
    XoDbImagePtr state;
    std::unique_ptr<XoDbObject> object;
    XoRxClass* record = nullptr;
    int32_t count = 0;
    uint32_t outerSet = 0, outerAt = 0;  // where the set below had recorded the object
};

struct XoDbChangeSet {
    uint32_t number = 0;
    std::wstring name;
    std::vector<XoDbChange> changes;
};

class ChangeJournal : public XoUndoRecorder {
public:
    explicit ChangeJournal(XoDbDatabase& root);
    ~ChangeJournal() override;

    void beginGroup(const wchar_t* name) override;  // counted: nested groups are one step
    void endGroup() override;                       // a group without changes leaves no step
    bool setRecording(bool on) override;            // answers the former state; off in drawings without a document
    bool isRecording() const override;

    // These act on the groups before the open one. NotApplicable when there are fewer: what there is is done.
    Volo::ErrorStatus undo(int steps = 1);
    Volo::ErrorStatus redo(int steps = 1);
    bool isReplaying() const { return m_isReplaying; }  // also while its notices go out
    int undoDepth() const { return static_cast<int>(m_undo.size()); }
    int redoDepth() const { return static_cast<int>(m_redo.size()); }
    const wchar_t* undoName() const;  // of the group that undo would take back, empty without one
    void forget();                    // drops all steps
    size_t size() const;              // bytes held by the steps

    // For the folder. These concern the drawing and its references.
    bool needsState(const XoDbObjectSlot& slot, XoDbObjectId id) const;  // nothing has recorded this object yet
    void recordCreated(XoDbObjectSlot& slot, XoDbObjectId id);
    void recordChanged(XoDbObjectSlot& slot, XoDbObjectId id, const XoDbImagePtr& before);
    void recordReplaced(XoDbObjectSlot& slot, XoDbObjectId id, std::unique_ptr<XoDbObject> former);
    void recordHeader(XoDbDatabase& database);  // before the change
    void recordClassCount(XoDbDatabase& database, XoRxClass* record, int32_t forgotten);
    void withdraw(XoDbObjectSlot& slot, const XoDbImagePtr& before);  // a cancelled object's last record, if it is this
    void beginTransaction();
    void endTransaction();
    void abortTransaction();
    int transactionDepth() const { return static_cast<int>(m_transactions.size()); }

private:
    bool isForUndo(XoDbObjectId id) const;
    bool isBusy() const;                     // something is going on that undo can't pass over
    XoDbChangeSet* topSet(XoDbObjectId id);  // null when nothing records the object
    XoDbChange& add(XoDbChangeSet& set, XoDbObjectSlot* slot, XoDbObjectId id, XoDbChange::Kind kind);
    uint32_t nextSetNumber() { return ++m_lastSet; }
    void replay(XoDbChangeSet& set);  // turns it into its opposite

    XoDbDatabase& m_root;
    std::unique_ptr<XoDbChangeSet> m_group;  // the open undo group
    std::vector<XoDbChangeSet> m_transactions;
    std::deque<XoDbChangeSet> m_undo, m_redo;
    uint32_t m_lastSet = 0;
    int m_groupDepth = 0;
    bool m_isRecording = false;
    bool m_isReplaying = false;  // an aborted transaction too
    bool m_isStepping = false;   // undo or redo
};
