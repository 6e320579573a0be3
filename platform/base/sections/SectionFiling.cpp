/*
 * Stores the traits of a section item and lists of points in a drawing, and reads them back. Each
 * write function has a read function that must take the same fields in the same order, because the
 * data doesn't say which field comes next. Points go through the list templates, which put the
 * count first.
 */
#include "base/sections/SectionFiling.h"

using Volo::ErrorStatus;

ErrorStatus Zel::writeTraits(XoDbDwgFiler& filer, const XoGiTraits& traits) {
    for (const XoDbObjectId id : {traits.layer, traits.linetype, traits.material, traits.plotStyle})
        filer.writeHardPointerId(id);
    filer.writeColor(traits.color);
    filer.writeDouble(traits.linetypeScale);
    filer.writeInt32(traits.lineweight);
    filer.writeInt32(traits.plotStyleType);
    return filer.writeInt64(traits.marker);
}

ErrorStatus Zel::readTraits(XoDbDwgFiler& filer, XoGiTraits& traits) {
    // Pointers let the loop fill the members themselves. The order must match that in writeTraits,
    // or a linetype would come back as a layer.
    for (XoDbObjectId* id : {&traits.layer, &traits.linetype, &traits.material, &traits.plotStyle})
        filer.readHardPointerId(*id);
    filer.readColor(traits.color);
    filer.readDouble(traits.linetypeScale);
    filer.readInt32(traits.lineweight);
    filer.readInt32(traits.plotStyleType);
    return filer.readInt64(traits.marker);
}

ErrorStatus Zel::writePoints(XoDbDwgFiler& filer, const std::vector<XoGePoint3d>& points) {
    return writeList(filer, points, [&](const XoGePoint3d& point) { filer.writePoint3d(point); });
}

ErrorStatus Zel::readPoints(XoDbDwgFiler& filer, std::vector<XoGePoint3d>& points) {
    return readList(filer, points, [&](XoGePoint3d& point) { filer.readPoint3d(point); });
}
