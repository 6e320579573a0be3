/*
 * Registers the polygon style and its dictionary, and stores the one flag of the style in drawings
 * behind the data of the base style.
 */
#include "base/profiles/PolygonStyle.h"

#include "base/profiles/Polygon.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbPolygonStyle, ZelDbStyle, xorxMake<ZelDbPolygonStyle>, L"ZEL_POLYGON_STYLE")
ZEL_CLASS_BODY(ZelDbPolygonStyleDictionary, ZelDbDefDictionary, xorxMake<ZelDbPolygonStyleDictionary>)

ZelDbPolygonStyleDictionary::ZelDbPolygonStyleDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbPolygonStyle::kDictionary, ZelDbPolygonStyle::desc(), db) {}

ErrorStatus ZelDbPolygonStyle::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeBool(m_hidesLineworkBelow);
}

// Reads in the order in which fileOut writes: base data, version, flag. If the version cannot be
// read, the flag keeps its value.
ErrorStatus ZelDbPolygonStyle::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    const ErrorStatus status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readBool(m_hidesLineworkBelow) : status;
}
