/*
 * Keeps the hatches, side and section settings and render material that make up the look of a
 * material, and files them with the drawing. Hatches pass the same test whether they come from
 * setHatch() or from a drawing. The lookup at the end has two steps: materialRepresentation()
 * finds the representation in a display set, and materialDisplayProps() combines it with a
 * material to find the properties.
 */
#include "base/materials/MaterialDisplayProps.h"

#include "base/materials/MaterialDef.h"
#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/tables/Styles.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelMaterialDisplayProps, ZelDbDispProps, xorxMake<ZelMaterialDisplayProps>,
                  L"ZEL_MATERIAL_DISP_PROPS")
ZEL_DB_CLASS_BODY(ZelDbDispRepMaterial, ZelDbDispRep, xorxMake<ZelDbDispRepMaterial>, L"ZEL_DISP_REP_MATERIAL")

namespace {

constexpr int16_t kPropsVersion = 1;

const ZelStandardRepresentation kMaterialRepresentation(L"Material",
                                                        ZelStandardRepresentation::kPlanSet |
                                                            ZelStandardRepresentation::kModelSet |
                                                            ZelStandardRepresentation::kSectionSet,
                                                        []() -> ZelDbDispRep* { return new ZelDbDispRepMaterial; });

bool isValid(const ZelHatchSettings& hatch) {
    // The sum is finite only if all three values are, so one call covers them. A NaN angle is
    // caught only by this part.
    return hatch.scale > 0 && hatch.spacing > 0 && std::isfinite(hatch.scale + hatch.spacing + hatch.angle);
}

void writeHatch(XoDbDwgFiler& filer, const ZelHatchSettings& hatch) {
    filer.writeInt32(hatch.type);
    filer.writeString(hatch.patternName);
    // The values are filed without names, so readHatch() must list them in this same order.
    for (const double value : {hatch.scale, hatch.spacing, hatch.angle})
        filer.writeDouble(value);
    filer.writeBool(hatch.isDouble);
}

void readHatch(XoDbDwgFiler& filer, ZelHatchSettings& hatch) {
    filer.readInt32(hatch.type);
    filer.readString(hatch.patternName);
    for (double* value : {&hatch.scale, &hatch.spacing, &hatch.angle})
        filer.readDouble(*value);
    filer.readBool(hatch.isDouble);
    // The error goes into the filer because this function returns nothing. fileIn() picks it up
    // from there at its end.
    if (!isValid(hatch))
        filer.setStatus(ErrorStatus::DamagedDrawing);
}

}  // namespace

ZelMaterialDisplayProps::ZelMaterialDisplayProps() {
    ZelDispItem::Look hidden;
    hidden.isShown = false;
    setLook(kSurfaceHatch, hidden);
}

// Hatch patterns are defined in inches.
void ZelMaterialDisplayProps::initFromDatabase(XoDbDatabase* db) {
    // Without a database, or without write access, the hatches keep the scale and spacing they
    // have.
    if (!db || assertWritable() != ErrorStatus::Ok)
        return;
    // In a drawing in millimetres an inch is 25.4 units, so scale and spacing both become 25.4.
    const double inch = Zel::unitFactor(Zel::kInch, Zel::setupValues(db).linearUnit);
    for (ZelHatchSettings& hatch : m_hatches)
        hatch.scale = hatch.spacing = inch;
}

ErrorStatus ZelMaterialDisplayProps::transformWithSizes(const XoGeMatrix3d& matrix) {
    // The loop changes the hatches directly and not through assign(), so write access has to be
    // obtained first.
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Only lengths grow with the matrix; the angle stays. A factor of 2 turns a spacing of 25.4
    // into 50.8.
    for (ZelHatchSettings& hatch : m_hatches) {
        hatch.scale *= matrix.scale();
        hatch.spacing *= matrix.scale();
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelMaterialDisplayProps::setHatch(Component component, const ZelHatchSettings& hatch) {
    // Components count from 1 and the array from 0, so kSection, which is 4, uses entry 3. A valid
    // hatch for a component outside the enum makes at() throw, while an invalid hatch returns
    // before that.
    return isValid(hatch) ? assign(m_hatches.at(component - kSurfaceHatch), hatch) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelMaterialDisplayProps::getRenderMaterialId(XoDbObjectId& id) const {
    // An erased material counts as none, and the id of the caller is then left alone.
    if (m_renderMaterial.isNull() || m_renderMaterial.isErased())
        return ErrorStatus::KeyNotFound;
    id = m_renderMaterial;
    return ErrorStatus::Ok;
}

ErrorStatus ZelMaterialDisplayProps::setRenderMaterialId(XoDbObjectId id) {
    // Null skips the class test so that it can clear the material. An id without a class is
    // refused like one of the wrong class.
    if (!id.isNull() && !(id.runtimeClass() && id.runtimeClass()->isDerivedFrom(XoDbMaterial::desc())))
        return ErrorStatus::WrongClass;
    return assign(m_renderMaterial, id);
}

ErrorStatus ZelMaterialDisplayProps::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDispProps::fileOut(filer);
    ZelClassVersion::write(filer, kPropsVersion);
    // The number of hatches is not written. Another component would therefore change the format
    // and need a new version.
    for (const ZelHatchSettings& hatch : m_hatches)
        writeHatch(*filer, hatch);
    filer->writeInt32(m_hatchedSides);
    filer->writeBool(m_mergesCommonMaterials);
    filer->writeBool(m_showsHidden);
    return filer->writeHardPointerId(m_renderMaterial);
}

ErrorStatus ZelMaterialDisplayProps::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbDispProps::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, kPropsVersion);
    // Stops before any member of this class is overwritten.
    if (status != ErrorStatus::Ok)
        return status;
    // Reading goes on after a damaged hatch, and the status returned at the end reports it.
    for (ZelHatchSettings& hatch : m_hatches)
        readHatch(*filer, hatch);
    filer->readInt32(m_hatchedSides);
    filer->readBool(m_mergesCommonMaterials);
    filer->readBool(m_showsHidden);
    filer->readHardPointerId(m_renderMaterial);
    return filer->status();
}

std::unique_ptr<ZelDbDispProps> ZelDbDispRepMaterial::newDisplayProps() const {
    return std::make_unique<ZelMaterialDisplayProps>();
}

XoDbObjectId Zel::materialRepresentation(XoDbObjectId displaySet) {
    const XoDbOpened<ZelDbDispRepSet> set(displaySet);
    // A display set that cannot be opened is treated like one without a representation for
    // materials; both lead to the null id.
    const XoDbObjectIdArray found = set ? set->repIdsFor(ZelDbMaterialDef::desc()) : XoDbObjectIdArray();
    return found.isEmpty() ? XoDbObjectId() : found.front();
}

XoDbObjectId Zel::materialDisplayProps(XoDbObjectId material, XoDbObjectId representation) {
    const XoDbOpened<ZelDbMaterialDef> definition(material);
    const XoDbOpened<ZelDbDispRep> opened(representation);
    // Both objects must be open before they are dereferenced, and they stay open until the
    // properties have been found.
    return definition && opened ? effectiveDisplayProps(*definition, *opened) : XoDbObjectId();
}
