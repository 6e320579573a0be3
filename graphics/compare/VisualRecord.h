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
    auto operator<=>(const ZelVisualTraits&) const = default;  // For containers.
};

class ZelVisualRecord {
public:
    ZelVisualRecord();  // With a line from the origin to the origin.
    ZelVisualRecord(const ZelGraphicsVectorCurve& curve, XoDbHandle handle = {}, const ZelVisualTraits& traits = {});

    const ZelGraphicsVectorCurve& curve() const { return *m_curve; }
    const ZelVisualTraits& traits() const { return m_traits; }
    int64_t marker() const { return m_traits.marker; }
    const XoDbHandle& handle() const { return m_handle; }  // Of the entity.
    const XoDbHandle& layer() const { return m_traits.layer; }
    int32_t color() const { return m_traits.color; }
    const XoDbHandle& linetype() const { return m_traits.linetype; }
    int32_t lineWeight() const { return m_traits.lineWeight; }
    int32_t fillType() const { return m_traits.fillType; }
    double linetypeScale() const { return m_traits.linetypeScale; }
    int32_t plotStyleNameType() const { return m_traits.plotStyleNameType; }
    const XoDbHandle& plotStyleNameId() const { return m_traits.plotStyleNameId; }
    double thickness() const { return m_traits.thickness; }
    const XoDbHandle& displayRep() const { return m_traits.displayRep; }
    const XoRxClass* entityClass() const { return m_traits.entityClass; }

    // Returns InvalidInput for null. The other setters always return Ok.
    Volo::ErrorStatus setCurve(std::unique_ptr<ZelGraphicsVectorCurve> curve);
    Volo::ErrorStatus setMarker(int64_t value) { return store(m_traits.marker, value); }
    Volo::ErrorStatus setHandle(XoDbHandle value) { return store(m_handle, value); }
    Volo::ErrorStatus setLayer(XoDbHandle value) { return store(m_traits.layer, value); }
    Volo::ErrorStatus setColor(int32_t value) { return store(m_traits.color, value); }
    Volo::ErrorStatus setLinetype(XoDbHandle value) { return store(m_traits.linetype, value); }
    Volo::ErrorStatus setLineWeight(int32_t value) { return store(m_traits.lineWeight, value); }
    Volo::ErrorStatus setFillType(int32_t value) { return store(m_traits.fillType, value); }
    Volo::ErrorStatus setLinetypeScale(double value) { return store(m_traits.linetypeScale, value); }
    Volo::ErrorStatus setPlotStyleNameType(int32_t value) { return store(m_traits.plotStyleNameType, value); }
    Volo::ErrorStatus setPlotStyleNameId(XoDbHandle value) { return store(m_traits.plotStyleNameId, value); }
    Volo::ErrorStatus setThickness(double value) { return store(m_traits.thickness, value); }
    Volo::ErrorStatus setDisplayRep(XoDbHandle value) { return store(m_traits.displayRep, value); }
    Volo::ErrorStatus setEntityClass(const XoRxClass* value) { return store(m_traits.entityClass, value); }

    bool operator==(const ZelVisualRecord& other) const;  // Compares everything but the curves.
    // The order of a snapshot's map. Marker, colour and class are never part of it.
    bool operator<(const ZelVisualRecord& other) const;
    // While this is on, which is the default, records with equal curves are equal even if their traits differ.
    // Snapshots that already hold records must not be used after a change.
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
    static int compareHandles(XoDbHandle a, XoDbHandle b) { return a > b ? -1 : a < b; }  // The greater comes first.
    static int compareSizes(uint64_t a, uint64_t b) { return a < b ? -1 : a > b; }
    // These return `a` minus `b`. A difference that no int holds is cut to the nearest one, so its sign stays right.
    static int compareInts(int32_t a, int32_t b);
    static int compareUInts(uint32_t a, uint32_t b);
    static int compareColors(uint32_t a, uint32_t b) { return compareUInts(a, b); }
    static double compareDoubles(double a, double b) { return a < b || a > b ? a - b : 0; }  // 0 if either is NaN.

private:
    template <class Value>
    static Volo::ErrorStatus store(Value& field, Value value) {
        field = value;
        return Volo::ErrorStatus::Ok;
    }

    XoDbHandle m_handle;
    ZelVisualTraits m_traits;
    std::shared_ptr<const ZelGraphicsVectorCurve> m_curve;  // Never null. Copies share it, since it never changes.
};
