#include "base/data/Append.h"

#include "base/app/EditorServices.h"
#include "host/db/cloning/ReplaceByPieces.h"
#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

namespace {

// The editor keeps in place what follows the entities that change during this scope.
class TrimScope {
public:
    explicit TrimScope(XoDbDatabase* drawing)
        : m_drawing(drawing),
          m_editor(ZelAppEditorServices::get()),
          m_wasActive(m_editor && m_editor->setTrimActive(drawing, true)) {}
    ~TrimScope() {
        if (m_editor)
            m_editor->setTrimActive(m_drawing, m_wasActive);
    }
    TrimScope(const TrimScope&) = delete;
    TrimScope& operator=(const TrimScope&) = delete;

private:
    XoDbDatabase* m_drawing;
    ZelAppEditorServices* m_editor;
    bool m_wasActive;
};

}  // namespace

ErrorStatus Zel::appendToCurrentSpace(std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id, XoDbDatabase* db) {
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
    const TrimScope trimming(entity.database());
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
