// Groups the changes to the overrides of one object that is open for write: its followers are updated afterwards.
#pragma once

#include <memory>

#include "base/relations/Updates.h"

class ZelOverride;
struct ZelDisplayPropsRecord;

class ZelWriteBracket {
public:
    explicit ZelWriteBracket(XoDbObject& owner);

    XoDbObject& owner() const { return m_owner; }

    // Both return NotOpenForWrite also for an owner that cannot have display properties.
    Volo::ErrorStatus attach(const ZelDisplayPropsRecord& record);
    Volo::ErrorStatus detach(const ZelDisplayPropsRecord& record);  // KeyNotFound
    // Gives the override a number that the owner has never used. Returns WrongClass unless the owner is an entity.
    Volo::ErrorStatus attach(std::unique_ptr<ZelOverride> made, int32_t& number);

private:
    XoDbObject& m_owner;
    ZelUpdateBracket m_updates;
};
