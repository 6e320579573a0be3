// What the headers promise and later steps build. Every call answers NotBuiltYet and changes nothing.
#include "host/ap/LongTransactionManager.h"
#include "host/db/Assoc.h"
#include "host/db/BlockTableRecord.h"
#include "host/db/Field.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/XrefFileLock.h"

using Volo::ErrorStatus;
constexpr ErrorStatus kNotBuilt = ErrorStatus::NotBuiltYet;

XoDbDatabase* XoDbBlockTableRecord::referenceDatabase(bool) const {
    return nullptr;
}
int XoDbBlockTableRecord::referenceStatus() const {
    return kNoReference;
}

ErrorStatus XoDbDatabase::dxfIn(const wchar_t*, int*) {
    return kNotBuilt;
}
ErrorStatus XoDbDatabase::dxfOut(const wchar_t*, int, int, bool) {
    return kNotBuilt;
}
ErrorStatus XoDbDatabase::restoreOriginalXrefSymbols() {
    return kNotBuilt;
}
ErrorStatus XoDbDatabase::restoreForwardingXrefSymbols() {
    return kNotBuilt;
}

ErrorStatus xoedXrefAttach(const wchar_t*, const wchar_t*, XoDbObjectId&, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedXrefOverlay(const wchar_t*, const wchar_t*, XoDbObjectId&, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedXrefResolve(XoDbDatabase*, bool) {
    return kNotBuilt;
}
ErrorStatus xoedXrefReload(const XoArray<std::wstring>&, bool, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedXrefUnload(const wchar_t*, bool, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedXrefDetach(const wchar_t*, bool, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedXrefSetPath(const wchar_t*, const wchar_t*, bool, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedXrefBind(const wchar_t*, bool, bool, XoDbDatabase*) {
    return kNotBuilt;
}
ErrorStatus xoedGetCurDwgXrefGraph(XoDbXrefGraph&, bool) {
    return kNotBuilt;
}
ErrorStatus xoedGetCurDwgXrefGraph(XoDbDatabase*, XoDbXrefGraph&, bool) {
    return kNotBuilt;
}
ErrorStatus xodbOriginalXrefFullPathFor(XoDbDatabase*, std::wstring&) {
    return kNotBuilt;
}

ErrorStatus xodbEvaluateFields(XoDbDatabase*, const XoDbObjectIdArray*, int, int) {
    return kNotBuilt;
}
ErrorStatus xodbConvertFieldsToText(XoDbDatabase*, const XoArray<std::wstring>&, int) {
    return kNotBuilt;
}
