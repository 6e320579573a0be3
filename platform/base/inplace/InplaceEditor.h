// The state of one in-place edit: a part of an entity, the parent, is taken out as temporary entities, the components,
// which the user changes with the ordinary tools. A command makes the editor in memory; starting the edit adds it to
// the drawing, so that undo and redo bring the whole edit back (see InplaceEdits.h).
//
// A subclass makes the components and writes them back:
//
//   ErrorStatus makeComponents(ZelDbEntity& parent) override { return addComponent(outlineOf(parent)); }
//   ErrorStatus commit(XoDbObject*) override;  // reads componentAt(0) and changes parentId()
#pragma once

#include <memory>

#include "base/data/DbObject.h"

class ZelDbEntity;

// Which objects get an edit state and are selected when the edit starts.
enum class ZelInplacePickMode : int32_t { Parent = 0, Components = 1, None = 2 };

class ZelDbInplaceEditor : public ZelDbObject {
    XO_CLASS(ZelDbInplaceEditor)

public:
    struct Options {
        ZelInplacePickMode pickMode = ZelInplacePickMode::Components;
        bool switchesUcs = true;  // selecting a component makes its frame the UCS
    };

    // --- What a subclass provides ---
    // Called once, when the editor has just been added to the drawing. Both objects are open for write.
    virtual Volo::ErrorStatus makeComponents(ZelDbEntity& parent) = 0;
    virtual bool cannotStart() const { return false; }
    virtual void prepareForCheckOut() {}
    // Writes the components back. The editor is open for write, the parent is closed, and `data` is the caller's own.
    // If it fails, the edit goes on.
    virtual Volo::ErrorStatus commit(XoDbObject* data) = 0;
    virtual Volo::ErrorStatus apply(int index, XoDbObject* data);  // the same for one component, while the edit goes on
    // The user has erased the component and wants the parent to take note. By default it is only marked as taken.
    virtual Volo::ErrorStatus takeComponent(XoDbObjectId component);
    virtual int pendingItems() const;  // by default the components that were not taken
    // The edit states that decide which grips the components and the parent show, or null. By default, components have
    // the edit state of profiles.
    virtual XoRxClass* componentEditState() const;
    virtual XoRxClass* parentEditState() const { return nullptr; }
    virtual bool offersSingleSave() const { return componentCount() == 1; }  // in the menu, instead of "Save All"
    virtual bool wantsParentRedrawn() const { return false; }                // when undo brings the edit back

    // --- Components; erased ones stay listed ---
    const XoDbObjectIdArray& components() const { return m_components; }
    int componentCount() const { return m_components.length(); }
    XoDbObjectId componentAt(int index) const;  // null for an index out of range
    int indexOf(XoDbObjectId component) const;  // -1 if it is not one of them
    bool wasTaken(XoDbObjectId component) const { return m_taken.contains(component); }

    XoDbObjectId parentId() const { return m_parent; }
    Volo::ErrorStatus setParentId(XoDbObjectId parent) { return assign(m_parent, parent); }
    const XoGeMatrix3d& ucs() const { return m_ucs; }  // the user's before the edit
    Volo::ErrorStatus setUcs(const XoGeMatrix3d& ucs) { return assign(m_ucs, ucs); }
    XoDbObjectId transactionId() const { return m_transaction; }  // null without a long transaction
    Volo::ErrorStatus setTransactionId(XoDbObjectId transaction) { return assign(m_transaction, transaction); }
    const Options& options() const { return m_options; }
    Volo::ErrorStatus setOptions(const Options& options) { return assign(m_options, options); }
    // True if the user works on the components, false if on the parent.
    bool isRunning() const { return m_options.pickMode != ZelInplacePickMode::Parent; }

protected:
    // Adds the entity to the drawing with the editor as its owner. The check-out then moves it to model space.
    Volo::ErrorStatus addComponent(std::unique_ptr<ZelDbEntity> component);

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_parent, m_transaction;
    XoDbObjectIdArray m_components, m_taken;
    XoGeMatrix3d m_ucs;
    Options m_options;
};

// An editor that also changes styles. They are marked as being edited for as long as the edit runs.
class ZelDbKeptListsEditor : public ZelDbInplaceEditor {
    XO_CLASS(ZelDbKeptListsEditor)

public:
    // At the end of the edit these are handed back to the drawing, which updates the objects that use them: the first
    // list at every end, the second unless the edit was committed.
    const XoDbObjectIdArray& keptAlways() const { return m_keptAlways; }
    const XoDbObjectIdArray& keptUnlessCommitted() const { return m_keptUnlessCommitted; }
    Volo::ErrorStatus setKeptLists(const XoDbObjectIdArray& always, const XoDbObjectIdArray& unlessCommitted);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_keptAlways, m_keptUnlessCommitted;
};
