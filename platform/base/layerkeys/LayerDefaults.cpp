/*
 * Looks a linetype up in the drawing and, if it is missing and its name is a valid symbol name,
 * loads it from a file and looks again.
 */
#include "base/layerkeys/LayerDefaults.h"

#include "host/db/tables/SymbolNames.h"
#include "host/db/tables/SymbolTables.h"

XoDbObjectId Zel::findOrLoadLinetype(XoDbDatabase& database, const ZelRmCString& name, const ZelRmCString& file) {
    const auto find = [&] { return xodbFindRecord(database, XoDbTable::Linetypes, name.c_str()); };
    // The name "*" would make the host load the whole file.
    if (find().isNull() && xodbCheckSymbolName(name, false, true) == XoDbNameProblem::None) {
        const bool isMetric = database.header().integer(XoDbSetting::Measurement) != 0;
        const wchar_t* const productFile = isMetric ? kMetricLinetypeFile : kImperialLinetypeFile;
        loadLinetypeFile(name.c_str(), file.isEmpty() ? productFile : file.c_str(), &database);
    }
    // The second lookup decides the result, so a failed load shows up as a null id.
    return find();
}
