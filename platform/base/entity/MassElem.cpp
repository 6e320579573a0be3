#include "base/entity/MassElem.h"

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/materials/MaterialItems.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMassElem, ZelDbAnchorableEntity, xorxMake<ZelDbMassElem>, L"ZEL_MASSELEM")

namespace {

const ZelStandardRepresentation kPlan(L"MassElemPlan", ZelStandardRepresentation::kPlanSet,
                                      []() { return new ZelDbDispRep(L"ZelDbMassElem", ZelDbDispRep::View::Plan); });
const ZelStandardRepresentation kModel(L"MassElemModel",
                                       ZelStandardRepresentation::kModelSet | ZelStandardRepresentation::kSectionSet,
                                       []() { return new ZelDbDispRep(L"ZelDbMassElem", ZelDbDispRep::View::Model); });

}  // namespace

ErrorStatus ZelDbMassElem::setSize(double width, double depth, double height) {
    if (!(width > 0 && depth > 0 && height > 0) || !std::isfinite(width + depth + height))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_size = {width, depth, height};
    return status;
}

ErrorStatus ZelDbMassElem::fitToSize(const XoGeVector3d& size) {
    const XoGeVector3d wanted = sizeOrPresent(size, {width(), depth(), height()});
    return setSize(wanted.x, wanted.y, wanted.z);
}

void ZelDbMassElem::scaleSizes(double factor) {
    m_size *= factor;
}
const wchar_t* ZelDbMassElem::layerKeyName() const {
    return L"MASSELEM";
}
bool ZelDbMassElem::offersFaces() const {
    return true;
}

// Corners 0 to 3 counter-clockwise round the base from the front left one, 4 to 7 above them.
XoGePolyhedron ZelDbMassElem::body() const {
    XoGePolyhedron body;
    for (double z : {0.0, m_size.z})
        for (const auto& [x, y] : {std::pair(-0.5, -0.5), {0.5, -0.5}, {0.5, 0.5}, {-0.5, 0.5}})
            body.vertices.emplace_back(x * m_size.x, y * m_size.y, z);
    const std::pair<XoGePolyhedron::Loop, Face> faces[] = {{{0, 3, 2, 1}, kBottom}, {{4, 5, 6, 7}, kTop},
                                                           {{0, 1, 5, 4}, kFront},  {{1, 2, 6, 5}, kRight},
                                                           {{2, 3, 7, 6}, kBack},   {{3, 0, 4, 7}, kLeft}};
    for (const auto& [loop, tag] : faces)
        body.faces.push_back({{loop}, tag});
    return body;
}

void ZelDbMassElem::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    const XoGePolyhedron shape = body();
    if (representation.view() == ZelDbDispRep::View::Model)
        return Zel::appendBodyItems(*this, {.name = L"Body"}, shape, items);
    const auto drawBase = [shape](ZelStreamVolo& stream) { stream.drawPolyline(shape.vertices.data(), 4, true); };
    Zel::appendOutlineItem(*this, {.name = L"Outline"}, drawBase, items);
}

ErrorStatus ZelDbMassElem::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeVector3d(m_size);
}

ErrorStatus ZelDbMassElem::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbAnchorableEntity::fileIn(filer);
    const ErrorStatus status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readVector3d(m_size) : status;
}
