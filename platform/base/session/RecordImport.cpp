#include "base/session/RecordImport.h"

#include "base/data/Access.h"
#include "base/data/CopyContext.h"
#include "base/session/Session.h"
#include "host/db/OwnSymbolsScope.h"

using Volo::ErrorStatus;

namespace {

// Writes the registered objects to a new drawing. If the source is an external reference, its symbols get back their
// original names while it is written.
ErrorStatus writeRegistered(XoDbDatabase& source, std::unique_ptr<XoDbDatabase>& written) {
    const XoDbOwnSymbolsScope originalNames(source);
    XoDbDatabase* made = nullptr;
    const ErrorStatus status = source.wblock(made, {}, XoGePoint3d::kOrigin);
    written.reset(made);
    return status;
}

}  // namespace

ErrorStatus Zel::importRecords(const XoDbObjectIdArray& records, XoDbDatabase* target, ExistingRecords existing) {
    XoDbDatabase* const source = databaseOf(records);
    if (!source || !target || source == target)
        return ErrorStatus::InvalidInput;
    ZelCopyContext* const context = zelBaseSession() ? zelBaseSession()->copyContext() : nullptr;
    if (!context)
        return ErrorStatus::ServicesGone;
    context->reset();
    context->add(records);
    std::unique_ptr<XoDbDatabase> written;
    ErrorStatus status = writeRegistered(*source, written);
    context->setFlag(existing == ExistingRecords::Replace);
    if (status == ErrorStatus::Ok)
        status = target->insert(XoGeMatrix3d::kIdentity, written.get(), false);
    context->reset();
    return status;
}
