#include "graphics/compare/VisualRecord.h"

#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/TestMessageHandler.h"
#include "host/rx/Class.h"
#include "system/text/Format.h"

namespace {

constexpr XoGePoint3d kFarOutside(-1e10, -1e10, -1e10);

bool isGeometryOnly = true;

// Greater handles come first, so each side takes the handles of the other one.
auto traitOrder(const ZelVisualRecord& own, const ZelVisualRecord& other) {
    return std::tie(other.handle, other.layer, other.linetype, own.lineWeight, own.fillType, own.linetypeScale,
                    own.plotStyleNameType, other.plotStyleNameId, own.thickness, other.displayRep);
}

}  // namespace

ZelVisualRecord::ZelVisualRecord() : ZelVisualRecord(ZelGraphicsVectorLine()) {}

ZelVisualRecord::ZelVisualRecord(const ZelGraphicsVectorCurve& curve, XoDbHandle handle, const ZelVisualTraits& traits)
    : ZelVisualTraits(traits), handle(handle), m_curve(curve.clone()) {}

void ZelVisualRecord::setCurve(std::unique_ptr<ZelGraphicsVectorCurve> curve) {
    if (curve)
        m_curve = std::move(curve);
}

// --- Order ---

bool ZelVisualRecord::geometryOnly() {
    return isGeometryOnly;
}

void ZelVisualRecord::setGeometryOnly(bool on) {
    isGeometryOnly = on;
}

bool ZelVisualRecord::operator==(const ZelVisualRecord& other) const {
    return handle == other.handle && ZelVisualTraits::operator==(other);
}

bool ZelVisualRecord::operator<(const ZelVisualRecord& other) const {
    if (!isGeometryOnly && traitOrder(*this, other) != traitOrder(other, *this))
        return traitOrder(*this, other) < traitOrder(other, *this);
    return m_curve->order(*other.m_curve) < 0;
}

int ZelVisualRecord::comparePoints(const XoGePoint3d& a, const XoGePoint3d& b) {
    const double toA = (a - kFarOutside).lengthSqrd(), toB = (b - kFarOutside).lengthSqrd();
    return std::abs(toA - toB) < 2 * XoGeContext::gTol.equalPoint ? 0 : compareValues(toA, toB);
}

int ZelVisualRecord::compareCoordinates(const XoGePoint3d& a, const XoGePoint3d& b) {
    const double tolerance = XoGeContext::gTol.at(a).equalPoint;
    for (const double difference : {a.x - b.x, a.y - b.y, a.z - b.z})
        if (std::abs(difference) > tolerance)
            return difference < 0 ? -1 : 1;
    return 0;
}

int ZelVisualRecord::orderPoints(const XoGePoint3d& a, const XoGePoint3d& b) {
    const int byCoordinates = compareCoordinates(a, b);
    const int byDistance = byCoordinates == 0 ? 0 : comparePoints(a, b);
    return byDistance != 0 ? byDistance : byCoordinates;
}

int ZelVisualRecord::compareVectors(const XoGeVector3d& a, const XoGeVector3d& b) {
    for (const double difference : {a.x - b.x, a.y - b.y, a.z - b.z})
        if (std::abs(difference) >= 1)
            return difference < 0 ? -1 : 1;
    return 0;
}

// --- Files ---

void ZelVisualRecord::writeTo(CFile& file) const {
    ZelBinaryFields::write(file, handle);
    m_curve->writeTo(file);
    ZelBinaryFields::write(file, static_cast<uint32_t>(marker), layer, color, linetype, lineWeight, fillType,
                           linetypeScale, plotStyleNameType, plotStyleNameId, thickness, displayRep);
}

bool ZelVisualRecord::readFrom(CFile& file) {
    std::unique_ptr<ZelGraphicsVectorCurve> curve;
    uint32_t lowMarker = 0;
    if (!ZelBinaryFields::read(file, handle) || !(curve = ZelGraphicsVectorCurve::readCurve(file)) ||
        !ZelBinaryFields::read(file, lowMarker, layer, color, linetype, lineWeight, fillType, linetypeScale,
                               plotStyleNameType, plotStyleNameId, thickness, displayRep))
        return false;
    marker = lowMarker;
    m_curve = std::move(curve);
    return true;
}

// --- Reports ---

void ZelVisualRecord::writeHeader(ZelTestMessageHandler& handler) const {
    const wchar_t* const className = entityClass ? entityClass->name() : L"Uknown";
    handler.message(ZelTestMessageHandler::kRecordLevel,
                    xoFormat(L"%s (%s) has differences", handle.text(), className).c_str());
}

void ZelVisualRecord::reportDifferences(const ZelVisualRecord& other, ZelTestMessageHandler& handler) const {
    bool hasHeader = false;
    const auto needHeader = [&] {
        if (!std::exchange(hasHeader, true))
            writeHeader(handler);
    };
    const auto reportIf = [&](bool differs, const std::wstring& text) {
        if (!differs)
            return;
        needHeader();
        handler.message(ZelTestMessageHandler::kRecordLevel, text.c_str());
    };

    reportIf(handle != other.handle, L"\tDifferent handles ");
    if (m_curve->order(*other.m_curve) != 0)
        needHeader();
    m_curve->reportDifferences(other.m_curve.get(), handler);
    reportIf(layer != other.layer, L"\tLayer is Different");
    reportIf(color != other.color, xoFormat(L"\tColor is Different; baseline (%d), validate(%d)", color, other.color));
    reportIf(linetype != other.linetype, L"\tLineType is Different");
    reportIf(lineWeight != other.lineWeight, L"\tLineWeight is Different");
    reportIf(fillType != other.fillType, L"\tfillType is Different");
    reportIf(linetypeScale != other.linetypeScale, L"\tlineTypeScale is Different");
    reportIf(plotStyleNameType != other.plotStyleNameType, L"\tplotStyleType is Different");
    reportIf(plotStyleNameId != other.plotStyleNameId, L"\tplotStyleId is Different");
    reportIf(thickness != other.thickness, L"\tthickness is Different");
    reportIf(displayRep != other.displayRep, L"\tDisplay Rep is Different");
}
