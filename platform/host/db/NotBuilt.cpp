// What the headers promise and later steps build. Every call answers NotBuiltYet and changes nothing.
#include "host/ap/LongTransactionManager.h"
#include "host/db/Assoc.h"
#include "host/db/BlockTableRecord.h"
#include "host/db/Field.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/XrefFileLock.h"

using Volo::ErrorStatus;
constexpr ErrorStatus kNotBuilt = ErrorStatus::NotBuiltYet;

ErrorStatus XoDbDatabase::dxfIn(const wchar_t*, int*) {
    return kNotBuilt;
}
ErrorStatus XoDbDatabase::dxfOut(const wchar_t*, int, int, bool) {
    return kNotBuilt;
}

ErrorStatus xodbEvaluateFields(XoDbDatabase*, const XoDbObjectIdArray*, int, int) {
    return kNotBuilt;
}
ErrorStatus xodbConvertFieldsToText(XoDbDatabase*, const XoArray<std::wstring>&, int) {
    return kNotBuilt;
}
