#include "base/data/Append.h"

#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

ErrorStatus Zel::appendToCurrentSpace(std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id, XoDbDatabase* db) {
    if (const ErrorStatus status = appendToCurrentSpace(entity.get(), true, db); status != ErrorStatus::Ok)
        return status;
    XoDbEntity* const appended = entity.release();
    if (id)
        *id = appended->id();
    appended->close();
    return ErrorStatus::Ok;
}
