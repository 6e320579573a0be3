#include "base/automation/ObjectCopy.h"

#include "base/automation/WrappedEntity.h"
#include "base/entity/DbEntity.h"
#include "base/properties/JoinedDefinitions.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/db/Opened.h"
#include "host/rx/ResultBuffer.h"

using Volo::ErrorStatus;

namespace {

const ZelClassificationArray* classificationsOf(const XoDbObject& object) {
    const auto* const entity = xoCast<ZelDbEntity>(&object);
    return entity ? entity->classifications() : nullptr;
}

bool hasData(const XoDbObject& object) {
    return XoResbufPtr(object.extendedData()) || classificationsOf(object) || !Zel::propertySetsOf(object).isEmpty();
}

ErrorStatus copyAttachedData(const XoDbObject& from, XoDbObject& to) {
    ErrorStatus status = ErrorStatus::Ok;
    if (const XoResbufPtr data(from.extendedData()); data)
        status = to.setExtendedData(data.get());
    if (auto* const entity = xoCast<ZelDbEntity>(&to); status == ErrorStatus::Ok && entity && classificationsOf(from))
        status = entity->setClassifications(Zel::counterparts(*classificationsOf(from), to.database()));
    if (status == ErrorStatus::Ok && from.database() == to.database())
        status = ZelScheduleDataUtils::copyPropertySets(from, to);
    return status;
}

class ObjectCopy final : public XoComObject<IZelObjectCopy> {
public:
    HRESULT copyData(XoDbObjectId source, XoDbObjectId made) override {
        if (source.isNull() || made.isNull())
            return S_FALSE;
        const XoDbOpened<XoDbObject> from(source);
        if (!from || !hasData(*from))
            return S_OK;
        const XoDbOpened<XoDbObject> to(made, XoDb::OpenMode::ForWrite);
        return to && copyAttachedData(*from, *to) == ErrorStatus::Ok ? S_OK : E_FAIL;
    }
};

const ZelAutomationClass kObjectCopyEntry(XoIds::kObjectCopyClass, []() -> IUnknown* { return new ObjectCopy; });

}  // namespace
