#include "base/automation/ObjectCopy.h"

#include "base/automation/WrappedEntity.h"
#include "host/db/Opened.h"
#include "host/rx/ResultBuffer.h"

namespace {

class ObjectCopy final : public XoComObject<IZelObjectCopy> {
public:
    HRESULT copyData(XoDbObjectId source, XoDbObjectId made) override {
        if (source.isNull() || made.isNull())
            return S_FALSE;
        XoResbufPtr data;
        if (const XoDbOpened<XoDbObject> from(source); from)
            data.reset(from->extendedData());
        if (!data)
            return S_OK;
        const XoDbOpened<XoDbObject> to(made, XoDb::OpenMode::ForWrite);
        return to && to->setExtendedData(data.get()) == Volo::ErrorStatus::Ok ? S_OK : E_FAIL;
    }
};

const ZelAutomationClass kRegistered(XoIds::kObjectCopyClass, []() -> IUnknown* { return new ObjectCopy; });

}  // namespace
