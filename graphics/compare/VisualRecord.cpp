/*
 * Keeps a curve with its handle and traits, and defines the order in which a snapshot's map sorts
 * such records. That order goes by the curve alone or by the traits first, depending on one switch
 * shared by all records. The tolerant point and vector comparisons serve as building blocks for
 * sorting. Writing and reading must handle the same fields in the same sequence, since the data
 * carries no field names. Reporting compares two records field by field, without the marker and
 * the class.
 */
#include "graphics/compare/VisualRecord.h"

#include <algorithm>
#include <limits>

#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/TestMessageHandler.h"
#include "host/rx/Class.h"
#include "system/text/Format.h"

namespace {

constexpr XoGePoint3d kFarOutside(-1e10, -1e10, -1e10);

bool isGeometryOnly = true;

// Handles are taken from the other record, because greater handles come first.
auto traitOrder(const ZelVisualRecord& own, const ZelVisualRecord& other) {
    // Both sides are built by the same call with the roles swapped. With handles 0x20 and 0x10,
    // the record with 0x20 gets 0x10 as its first element and the other gets 0x20, so 0x20 sorts
    // first.
    return std::tuple(other.handle(), other.layer(), other.linetype(), own.lineWeight(), own.fillType(),
                      own.linetypeScale(), own.plotStyleNameType(), other.plotStyleNameId(), own.thickness(),
                      other.displayRep());
}

int nearestInt(int64_t value) {
    return static_cast<int>(
        std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

}  // namespace

ZelVisualRecord::ZelVisualRecord() : ZelVisualRecord(ZelGraphicsVectorLine()) {}

ZelVisualRecord::ZelVisualRecord(const ZelGraphicsVectorCurve& curve, XoDbHandle handle, const ZelVisualTraits& traits)
    : m_handle(handle), m_traits(traits), m_curve(curve.clone()) {}

Volo::ErrorStatus ZelVisualRecord::setCurve(std::unique_ptr<ZelGraphicsVectorCurve> curve) {
    // Null is refused so that m_curve can be used without a test. Copies that share the old curve
    // keep it.
    if (!curve)
        return Volo::ErrorStatus::InvalidInput;
    m_curve = std::move(curve);
    return Volo::ErrorStatus::Ok;
}

// --- Order ---

bool ZelVisualRecord::geometryOnly() {
    return isGeometryOnly;
}

void ZelVisualRecord::setGeometryOnly(bool on) {
    isGeometryOnly = on;
}

bool ZelVisualRecord::operator==(const ZelVisualRecord& other) const {
    // This is not the equality of the map: records with equal curves can be unequal here, and the
    // reverse. Merging relies on it to tell whether two lines belong together.
    return m_handle == other.m_handle && m_traits == other.m_traits;
}

bool ZelVisualRecord::operator<(const ZelVisualRecord& other) const {
    if (!isGeometryOnly && traitOrder(*this, other) != traitOrder(other, *this))
        return traitOrder(*this, other) < traitOrder(other, *this);
    return m_curve->order(*other.m_curve) < 0;
}

int ZelVisualRecord::comparePoints(const XoGePoint3d& a, const XoGePoint3d& b) {
    // Near the origin both squares are about 3e20, where neighbouring doubles are 65536 apart,
    // while a step of 1 along x adds about 2e10. Shifts of about a millionth can therefore vanish.
    const double toA = (a - kFarOutside).lengthSqrd(), toB = (b - kFarOutside).lengthSqrd();
    return std::abs(toA - toB) < 2 * XoGeContext::gTol.equalPoint ? 0 : toA < toB ? -1 : 1;
}

int ZelVisualRecord::compareCoordinates(const XoGePoint3d& a, const XoGePoint3d& b) {
    const double tolerance = XoGeContext::gTol.at(a).equalPoint;
    for (const double difference : {a.x - b.x, a.y - b.y, a.z - b.z})
        if (std::abs(difference) > tolerance)
            return difference < 0 ? -1 : 1;
    return 0;
}

int ZelVisualRecord::orderPoints(const XoGePoint3d& a, const XoGePoint3d& b) {
    // Points within the tolerance are equal at once. For (1,0,0) and (0,1,0) the distances tie, so
    // x decides and the result is 1.
    const int byCoordinates = compareCoordinates(a, b);
    const int byDistance = byCoordinates == 0 ? 0 : comparePoints(a, b);
    return byDistance != 0 ? byDistance : byCoordinates;
}

int ZelVisualRecord::compareVectors(const XoGeVector3d& a, const XoGeVector3d& b) {
    // The vectors (1,0,0) and (0.6,0.8,0) differ by 0.4 and -0.8 and are equal here; (1,0,0) and
    // (0,1,0) differ by 1 in x, which gives 1.
    for (const double difference : {a.x - b.x, a.y - b.y, a.z - b.z})
        if (std::abs(difference) >= 1)
            return difference < 0 ? -1 : 1;
    return 0;
}

int ZelVisualRecord::compareInts(int32_t a, int32_t b) {
    // Widened before subtracting, because the smallest int minus 1 would overflow. The result is
    // then cut back to the smallest int.
    return nearestInt(int64_t{a} - b);
}

int ZelVisualRecord::compareUInts(uint32_t a, uint32_t b) {
    return nearestInt(int64_t{a} - b);
}

// --- Files ---

void ZelVisualRecord::writeTo(CFile& file) const {
    ZelBinaryFields::write(file, m_handle);
    m_curve->writeTo(file);
    ZelBinaryFields::write(file, static_cast<uint32_t>(m_traits.marker), m_traits.layer, m_traits.color,
                           m_traits.linetype, m_traits.lineWeight, m_traits.fillType, m_traits.linetypeScale,
                           m_traits.plotStyleNameType, m_traits.plotStyleNameId, m_traits.thickness,
                           m_traits.displayRep);
}

bool ZelVisualRecord::readFrom(CFile& file) {
    std::unique_ptr<ZelGraphicsVectorCurve> curve;
    uint32_t lowMarker = 0;
    // The tests run from left to right, which is the sequence in the file. After a failure the
    // handle and some traits may already be overwritten, but the curve is still the old one.
    if (!ZelBinaryFields::read(file, m_handle) || !(curve = ZelGraphicsVectorCurve::readCurve(file)) ||
        !ZelBinaryFields::read(file, lowMarker, m_traits.layer, m_traits.color, m_traits.linetype, m_traits.lineWeight,
                               m_traits.fillType, m_traits.linetypeScale, m_traits.plotStyleNameType,
                               m_traits.plotStyleNameId, m_traits.thickness, m_traits.displayRep))
        return false;
    // The marker comes back without a sign: -1 is written as 0xFFFFFFFF and read as 4294967295.
    m_traits.marker = lowMarker;
    m_curve = std::move(curve);
    return true;
}

// --- Reports ---

void ZelVisualRecord::writeHeader(ZelTestMessageHandler& handler) const {
    // Reading does not set the class, so a record loaded into a new object has none.
    const wchar_t* const className = entityClass() ? entityClass()->name() : L"Uknown";
    handler.message(ZelTestMessageHandler::kRecordLevel,
                    xoFormat(L"%s (%s) has differences", handle().text(), className).c_str());
}

void ZelVisualRecord::reportDifferences(const ZelVisualRecord& other, ZelTestMessageHandler& handler) const {
    bool hasHeader = false;
    const auto needHeader = [&] {
        // The exchange returns the old value, so the header is written once, before the first
        // difference.
        if (!std::exchange(hasHeader, true))
            writeHeader(handler);
    };
    const auto reportIf = [&](bool differs, const std::wstring& text) {
        if (!differs)
            return;
        needHeader();
        handler.message(ZelTestMessageHandler::kRecordLevel, text.c_str());
    };

    reportIf(handle() != other.handle(), L"\tDifferent handles ");
    // The curve writes its own lines, so the header has to come before the call below.
    if (m_curve->order(*other.m_curve) != 0)
        needHeader();
    m_curve->reportDifferences(other.m_curve.get(), handler);
    reportIf(layer() != other.layer(), L"\tLayer is Different");
    reportIf(color() != other.color(),
             xoFormat(L"\tColor is Different; baseline (%d), validate(%d)", color(), other.color()));
    reportIf(linetype() != other.linetype(), L"\tLineType is Different");
    reportIf(lineWeight() != other.lineWeight(), L"\tLineWeight is Different");
    reportIf(fillType() != other.fillType(), L"\tfillType is Different");
    reportIf(linetypeScale() != other.linetypeScale(), L"\tlineTypeScale is Different");
    reportIf(plotStyleNameType() != other.plotStyleNameType(), L"\tplotStyleType is Different");
    reportIf(plotStyleNameId() != other.plotStyleNameId(), L"\tplotStyleId is Different");
    reportIf(thickness() != other.thickness(), L"\tthickness is Different");
    reportIf(displayRep() != other.displayRep(), L"\tDisplay Rep is Different");
}
