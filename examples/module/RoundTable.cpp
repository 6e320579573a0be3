#include "RoundTable.h"

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

// The last two arguments are the application and the name of the class in files.
ZEL_CLASS_BODY_NAMED(RoundTable, ZelDbEntity, xorxMake<RoundTable>, L"Tables", L"ROUND_TABLE")

// Every drawing gets this way of drawing tables, in plans, models and sections.
static const ZelStandardRepresentation kRepresentation(L"RoundTable",
                                                       ZelStandardRepresentation::kPlanSet |
                                                           ZelStandardRepresentation::kModelSet |
                                                           ZelStandardRepresentation::kSectionSet,
                                                       [] { return new ZelDbDispRep(L"RoundTable"); });

ErrorStatus RoundTable::setDiameter(double diameter) {
    if (!(diameter > 0))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assertWritable();  // also records the present state for undo
    if (status == ErrorStatus::Ok)
        m_diameter = diameter;
    return status;
}

// Tables draw in their own coordinates: around the origin, on the XY plane.
void RoundTable::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Top", 1, [radius = m_diameter / 2](ZelStreamVolo& stream) {
        stream.drawCircularArc(XoGeCircArc3d({}, XoGeVector3d::kZAxis, radius));
    }));
}

void RoundTable::scaleSizes(double factor) {
    m_diameter *= factor;
}

// Saving, undo, copying and purging all use these two. The version number lets a later release add values.
ErrorStatus RoundTable::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeDouble(m_diameter);
}

ErrorStatus RoundTable::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbEntity::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    return filer->readDouble(m_diameter);
}
