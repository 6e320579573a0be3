/*
 * Puts newly made entities into a drawing, either as additions to the current space or in place of
 * an existing entity. addConverted chooses between the two ways, and replaceByHeirs holds a
 * CutScope around the exchange so that the editor knows of it.
 */
#include "base/data/Append.h"

#include "base/app/EditorServices.h"
#include "host/db/cloning/ReplaceByPieces.h"
#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

Zel::CutScope::CutScope(XoDbDatabase* drawing, bool hasSeveralHeirs)
    : m_drawing(drawing),
      m_set(hasSeveralHeirs ? &ZelAppEditorServices::setBreakActive : &ZelAppEditorServices::setTrimActive) {
    // The previous state is kept and put back by the destructor, so an inner scope does not end an
    // outer one. Without an editor, both do nothing.
    if (ZelAppEditorServices* const editor = ZelAppEditorServices::get())
        m_wasActive = (editor->*m_set)(m_drawing, true);
}

Zel::CutScope::~CutScope() {
    if (ZelAppEditorServices* const editor = ZelAppEditorServices::get())
        (editor->*m_set)(m_drawing, m_wasActive);
}

ErrorStatus Zel::appendToCurrentSpace(std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id, XoDbDatabase* db) {
    // The entity is left open so that its id can be read before it is closed.
    if (const ErrorStatus status = appendToCurrentSpace(entity.get(), true, db); status != ErrorStatus::Ok)
        return status;
    XoDbEntity* const appended = entity.release();
    if (id)
        *id = appended->id();
    appended->close();
    return ErrorStatus::Ok;
}

ErrorStatus Zel::replaceByHeirs(XoDbObjectId entity, std::vector<std::unique_ptr<XoDbEntity>> heirs,
                                XoDbObjectIdArray* ids) {
    // Has to live until the replacement is done, so it must stay a named local.
    const CutScope cutting(entity.database(), heirs.size() > 1);
    return xodbReplaceByPieces(entity, std::move(heirs), ids);
}

ErrorStatus Zel::addConverted(std::unique_ptr<XoDbEntity> made, XoDbObjectId source, bool replaces, XoDbObjectId* id) {
    if (!replaces || isLocked(source, false))
        return appendToCurrentSpace(std::move(made), id);
    std::vector<std::unique_ptr<XoDbEntity>> heirs;
    heirs.push_back(std::move(made));
    const ErrorStatus status = replaceByHeirs(source, std::move(heirs));
    if (status == ErrorStatus::Ok && id)
        *id = source;
    return status;
}
