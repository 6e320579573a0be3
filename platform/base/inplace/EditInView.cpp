/*
 * Keeps the state of an edit in a view as one record in the drawing's root dictionary, under a
 * fixed key. The presence of that record is the whole test for a running edit: start looks it up
 * before it adds one, and the session's query checks the same lookup for a null id. Saving and
 * loading go through the state in one fixed order.
 */
#include "base/inplace/EditInView.h"

#include "base/data/Dictionaries.h"
#include "base/session/ActiveEdits.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbEditInView, ZelDbObject, xorxMake<ZelDbEditInView>, L"ZEL_EDIT_IN_VIEW")

namespace {

constexpr const wchar_t* kKey = L"ZEL_EDIT_IN_VIEW";  // in the root dictionary

}  // namespace

ErrorStatus ZelDbEditInView::start(XoDbDatabase* db, const State& state, XoDbObjectId& id) {
    if (!db)
        return ErrorStatus::NoDatabase;
    if (!of(db).isNull())
        return ErrorStatus::AlreadyThere;
    const XoDbOpened<XoDbDictionary> root(db->rootDictionaryId(), XoDb::OpenMode::ForWrite);
    auto record = std::make_unique<ZelDbEditInView>(state);
    const ErrorStatus status = root ? root->add(kKey, record.get(), id) : root.status();
    // Once the dictionary has accepted the record, the drawing owns it, so it is released and
    // closed. On failure the unique pointer still deletes it.
    return status == ErrorStatus::Ok ? record.release()->close() : status;
}

XoDbObjectId ZelDbEditInView::of(const XoDbDatabase* db) {
    XoDbObjectId id;
    // Without a drawing a null id is opened, which fails, and the result stays null.
    if (const XoDbOpened<XoDbDictionary> root(db ? db->rootDictionaryId() : XoDbObjectId()); root)
        root->find(kKey, id);
    return id;
}

bool zelBaseEditInViewActive(const XoDbDatabase* db) {
    return !ZelDbEditInView::of(db).isNull();
}

ErrorStatus ZelDbEditInView::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    // fileIn reads the three ids in this same order. Swapping two of them here alone would
    // exchange the viewports without any error.
    for (const XoDbObjectId id : {m_state.originalViewport, m_state.temporaryViewport, m_state.layout})
        filer->writeSoftPointerId(id);
    m_state.view.fileOut(*filer);
    filer->writeMatrix3d(m_state.ucs);
    return filer->writeBool(m_state.isInReferenceEdit);
}

ErrorStatus ZelDbEditInView::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    for (XoDbObjectId* const id : {&m_state.originalViewport, &m_state.temporaryViewport, &m_state.layout})
        filer->readSoftPointerId(*id);
    m_state.view.fileIn(*filer);
    filer->readMatrix3d(m_state.ucs);
    return filer->readBool(m_state.isInReferenceEdit);
}
