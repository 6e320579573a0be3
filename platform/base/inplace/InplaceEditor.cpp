/*
 * Holds the bookkeeping that concrete editors share: which components belong to the edit, which of
 * them were taken, and how this state is filed. Subclasses hand their entities to addComponent,
 * which puts them in the drawing and on the list. Taking a component marks it but leaves it
 * listed, so its index stays the same throughout the edit. The second class adds two lists of kept
 * objects, filed after the data of the first.
 */
#include "base/inplace/InplaceEditor.h"

#include "base/entity/DbEntity.h"
#include "host/db/Database.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbInplaceEditor, ZelDbObject, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbKeptListsEditor, ZelDbInplaceEditor, nullptr, nullptr)

ErrorStatus ZelDbInplaceEditor::apply(int, XoDbObject* data) {
    // The index is ignored by default, so applying one component writes back whatever commit does.
    return commit(data);
}

ErrorStatus ZelDbInplaceEditor::takeComponent(XoDbObjectId component) {
    // Membership is tested first, so a foreign id gives InvalidInput whether or not the editor is
    // open for write.
    const ErrorStatus status = indexOf(component) < 0 ? ErrorStatus::InvalidInput : assertWritable();
    // Taking a component twice succeeds but lists it once. pendingItems relies on this: with three
    // components and one taken twice, a second entry would make it return 1 instead of 2.
    if (status == ErrorStatus::Ok && !wasTaken(component))
        m_taken.append(component);
    return status;
}

int ZelDbInplaceEditor::pendingItems() const {
    return m_components.length() - m_taken.length();
}

XoRxClass* ZelDbInplaceEditor::componentEditState() const {
    return xorxFindClass(L"ZelEditStateInPlaceEditProfile");
}

XoDbObjectId ZelDbInplaceEditor::componentAt(int index) const {
    return index >= 0 && index < componentCount() ? m_components[index] : XoDbObjectId();
}

int ZelDbInplaceEditor::indexOf(XoDbObjectId component) const {
    const auto found = std::ranges::find(m_components, component);
    return found == m_components.end() ? -1 : static_cast<int>(found - m_components.begin());
}

ErrorStatus ZelDbInplaceEditor::addComponent(std::unique_ptr<ZelDbEntity> component) {
    XoDbObjectId added;
    // The editor must be in a drawing already, because its own id becomes the owner of the
    // component.
    ErrorStatus status = database() ? assertWritable() : ErrorStatus::NoDatabase;
    if (status == ErrorStatus::Ok)
        status = database()->addObject(component.get(), id(), added);
    // The unique pointer still owns the entity here and deletes it, and the list is unchanged.
    if (status != ErrorStatus::Ok)
        return status;
    m_components.append(added);
    return component.release()->close();
}

// The components are filed as pointers because model space owns them once they are checked out. A drawing cannot be
// saved during an edit, so they never need to be saved with the editor.
ErrorStatus ZelDbInplaceEditor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeSoftPointerId(m_parent);
    filer->writeSoftPointerId(m_transaction);
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_components);
    // The order and types here must match fileIn. Both lists are id arrays, so exchanging them on
    // one side would go unnoticed and turn taken components into the full list.
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_taken);
    filer->writeMatrix3d(m_ucs);
    filer->writeInt32(static_cast<int32_t>(m_options.pickMode));
    return filer->writeBool(m_options.switchesUcs);
}

ErrorStatus ZelDbInplaceEditor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    int32_t pickMode = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readSoftPointerId(m_parent);
    filer->readSoftPointerId(m_transaction);
    filer->readIds(XoDbReferenceKind::SoftPointer, m_components);
    filer->readIds(XoDbReferenceKind::SoftPointer, m_taken);
    filer->readMatrix3d(m_ucs);
    filer->readInt32(pickMode);
    m_options.pickMode = static_cast<ZelInplacePickMode>(pickMode);
    return filer->readBool(m_options.switchesUcs);
}

ErrorStatus ZelDbKeptListsEditor::setKeptLists(const XoDbObjectIdArray& always,
                                               const XoDbObjectIdArray& unlessCommitted) {
    const ErrorStatus status = assign(m_keptAlways, always);
    // If the first list cannot be assigned, the second keeps its old value.
    return status == ErrorStatus::Ok ? assign(m_keptUnlessCommitted, unlessCommitted) : status;
}

ErrorStatus ZelDbKeptListsEditor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbInplaceEditor::fileOut(filer);
    filer->writeIds(XoDbReferenceKind::HardPointer, m_keptAlways);
    return filer->writeIds(XoDbReferenceKind::HardPointer, m_keptUnlessCommitted);
}

ErrorStatus ZelDbKeptListsEditor::fileIn(XoDbDwgFiler* filer) {
    ZelDbInplaceEditor::fileIn(filer);
    filer->readIds(XoDbReferenceKind::HardPointer, m_keptAlways);
    return filer->readIds(XoDbReferenceKind::HardPointer, m_keptUnlessCommitted);
}
