/*
 * Files a list of texts as part of a style: first the base data, then a version, then the texts.
 * The texts are stored as their number followed by each one, so reading has to keep the order of
 * writing.
 */
#include "base/properties/ListDef.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbListDef, ZelDbStyle, xorxMake<ZelDbListDef>, L"ZEL_LIST_DEF")
ZEL_CLASS_BODY(ZelDbListDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbListDefDictionary>)

static constexpr int16_t kListVersion = 1;

ZelDbListDefDictionary::ZelDbListDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbListDef::kDictionary, ZelDbListDef::desc(), db) {}

ErrorStatus ZelDbListDef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, kListVersion);
    return Zel::writeTexts(*filer, m_items);
}

ErrorStatus ZelDbListDef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    // Stops at a version that cannot be read, before the items are touched.
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kListVersion); status != ErrorStatus::Ok)
        return status;
    return Zel::readTexts(*filer, m_items);
}

ErrorStatus Zel::writeTexts(XoDbDwgFiler& filer, const ZelRmCStringArray& texts) {
    filer.writeCount(texts.size());
    for (const ZelRmCString& text : texts)
        filer.writeString(text);
    // Covers the single writes too, whose results are not checked one by one.
    return filer.status();
}

ErrorStatus Zel::readTexts(XoDbDwgFiler& filer, ZelRmCStringArray& texts) {
    size_t count = 0;
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    // Drops the former texts and makes room for exactly as many as were written.
    texts.assign(count, {});
    for (ZelRmCString& text : texts)
        filer.readString(text);
    return filer.status();
}
