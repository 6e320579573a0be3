// One recorded vector: a curve, and the traits with which it was drawn.
#pragma once

#include "graphics/compare/GraphicsVectors.h"
#include "host/db/Handle.h"

class XoRxClass;

struct ZelVisualTraits {
    int64_t marker = 0;  // Files keep the low 32 bits.
    XoDbHandle layer;
    int32_t color = 0;  // An index.
    XoDbHandle linetype;
    int32_t lineWeight = -1;
    int32_t fillType = 2;
    double linetypeScale = 1;
    int32_t plotStyleNameType = 0;
    XoDbHandle plotStyleNameId;
    double thickness = 0;
    XoDbHandle displayRep;
    const XoRxClass* entityClass = nullptr;  // Not stored in files.

    bool operator==(const ZelVisualTraits&) const = default;
};

class ZelVisualRecord : public ZelVisualTraits {
public:
    ZelVisualRecord();  // With a line from the origin to the origin.
    ZelVisualRecord(const ZelGraphicsVectorCurve& curve, XoDbHandle handle = {}, const ZelVisualTraits& traits = {});

    const ZelGraphicsVectorCurve& curve() const { return *m_curve; }
    void setCurve(std::unique_ptr<ZelGraphicsVectorCurve> curve);  // Null is ignored.

    bool operator==(const ZelVisualRecord& other) const;  // Compares everything but the curves.
    // The order of a snapshot's map. Marker, colour and class are never part of it.
    bool operator<(const ZelVisualRecord& other) const;
    // While this is on, as it is at first, records with equal curves count as equal whatever their traits. Snapshots
    // that are filled must not be used after a change.
    static bool geometryOnly();
    static void setGeometryOnly(bool on);

    void writeTo(CFile& file) const;
    bool readFrom(CFile& file);  // Returns false for damaged or missing data.
    void writeText(CFile& file) const { m_curve->writeText(file); }
    void writeHeader(ZelTestMessageHandler& handler) const;
    // This record is reported as the baseline.
    void reportDifferences(const ZelVisualRecord& other, ZelTestMessageHandler& handler) const;

    // --- Three-way comparisons: negative if `a` comes first ---
    // By the distance from a point far outside every drawing. Points with the same x + y + z are nearly always equal.
    static int comparePoints(const XoGePoint3d& a, const XoGePoint3d& b);
    static int compareCoordinates(const XoGePoint3d& a, const XoGePoint3d& b);  // By x, y, z, within the tolerance.
    static int orderPoints(const XoGePoint3d& a, const XoGePoint3d& b);  // By the first, and its ties by the second.
    static int compareVectors(const XoGeVector3d& a, const XoGeVector3d& b);  // Differences below 1 do not count.
    static int compareHandles(XoDbHandle a, XoDbHandle b) { return compareValues(b, a); }  // The greater comes first.
    template <class Value>
    static int compareValues(const Value& a, const Value& b) {
        return a < b ? -1 : b < a;
    }

    XoDbHandle handle;  // Of the entity.

private:
    std::shared_ptr<const ZelGraphicsVectorCurve> m_curve;  // Never null. Copies share it, since it never changes.
};
