#include "base/relations/WriteBracket.h"

#include "base/entity/DbEntity.h"

using Volo::ErrorStatus;

ZelWriteBracket::ZelWriteBracket(XoDbObject& owner) : m_owner(owner), m_updates(owner.database()) {}

ErrorStatus ZelWriteBracket::attach(const ZelDisplayPropsRecord& record) {
    ZelAppearance* const appearance = Zel::writableAppearanceOf(m_owner);
    return appearance ? appearance->addDisplayRecord(record) : ErrorStatus::NotOpenForWrite;
}

ErrorStatus ZelWriteBracket::detach(const ZelDisplayPropsRecord& record) {
    ZelAppearance* const appearance = Zel::writableAppearanceOf(m_owner);
    if (!appearance)
        return ErrorStatus::NotOpenForWrite;
    return appearance->removeDisplayRecord(record) ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

ErrorStatus ZelWriteBracket::attach(std::unique_ptr<ZelOverride> made, int32_t& number) {
    auto* const entity = xoCast<ZelDbEntity>(&m_owner);
    if (!entity)
        return ErrorStatus::WrongClass;
    const ErrorStatus status = entity->appendOverride(std::move(made));
    if (status == ErrorStatus::Ok)
        number = entity->overrideAt(entity->overrideCount() - 1)->number();
    return status;
}
