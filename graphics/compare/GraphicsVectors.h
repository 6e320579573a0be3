// The two kinds of curves that a visual snapshot records.
#pragma once

#include <memory>
#include <vector>

#include "host/ge/Curves3d.h"
#include "host/rx/ErrorStatus.h"

class CFile;
class ZelStreamVolo;
class ZelTestMessageHandler;

class ZelGraphicsVectorCurve {
public:
    enum Type : int32_t { kLine = 0, kArc = 1 };  // Stored in files.
    enum Choice : int32_t { kNeither = 0, kFirst = 1, kSecond = 2, kBoth = 3 };

    virtual ~ZelGraphicsVectorCurve() = default;
    virtual Type curveType() const = 0;
    virtual std::unique_ptr<ZelGraphicsVectorCurve> clone() const = 0;

    // Reads the type and the geometry. Returns null for an unknown type and for damaged or missing data.
    static std::unique_ptr<ZelGraphicsVectorCurve> readCurve(CFile& file);
    virtual void writeTo(CFile& file) const;  // The type and the geometry.
    virtual bool readFrom(CFile& file) = 0;   // The geometry alone.
    virtual void writeText(CFile&) const {}

    // Both return a negative number, zero or a positive number; lines come before arcs. `compare` is coarse and returns
    // zero for some curves that differ. `order` distinguishes those, so use it for sorting.
    virtual int compare(const ZelGraphicsVectorCurve& other) const { return curveType() - other.curveType(); }
    virtual int order(const ZelGraphicsVectorCurve& other) const = 0;

    // Returns the curve that covers both, or null unless they are colinear lines with a common end point.
    virtual std::unique_ptr<ZelGraphicsVectorCurve> mergeWith(const ZelGraphicsVectorCurve&) const { return nullptr; }
    // Says which of the two curves is more like this one.
    virtual Choice closerOf(const ZelGraphicsVectorCurve& a, const ZelGraphicsVectorCurve& b) const {
        return classify(a, b);
    }
    Choice classify(const ZelGraphicsVectorCurve& a, const ZelGraphicsVectorCurve& b) const;  // By the type alone.

    // This curve is reported as the baseline. Both return InvalidInput for null.
    virtual Volo::ErrorStatus reportDifferences(const ZelGraphicsVectorCurve* other,
                                                ZelTestMessageHandler& handler) const = 0;
    Volo::ErrorStatus checkType(const ZelGraphicsVectorCurve* other, ZelTestMessageHandler& handler) const;

    virtual XoDbExtents extents() const = 0;
    virtual void draw(ZelStreamVolo& stream) const = 0;
    static void drawSegment(const XoGePoint3d& start, const XoGePoint3d& end, ZelStreamVolo& stream);

    static void sortPoints(std::vector<XoGePoint3d>& points);  // By ZelVisualRecord::orderPoints.
    // Whether the lines from `shared` to `a` and to `b` lie on one line, within the precision of coordinates of that
    // size. Returns false if either has no length.
    static bool areColinear(const XoGePoint3d& shared, const XoGePoint3d& a, const XoGePoint3d& b);
};

// The direction of a line plays no part in comparing and ordering.
class ZelGraphicsVectorLine : public ZelGraphicsVectorCurve {
public:
    ZelGraphicsVectorLine() = default;
    ZelGraphicsVectorLine(const XoGePoint3d& start, const XoGePoint3d& end) : start(start), end(end) {}

    Type curveType() const override { return kLine; }
    std::unique_ptr<ZelGraphicsVectorCurve> clone() const override;
    void writeTo(CFile& file) const override;
    bool readFrom(CFile& file) override;
    void writeText(CFile& file) const override;  // Both points and the length, separated by commas.
    int compare(const ZelGraphicsVectorCurve& other) const override;
    int order(const ZelGraphicsVectorCurve& other) const override;
    std::unique_ptr<ZelGraphicsVectorCurve> mergeWith(const ZelGraphicsVectorCurve& other) const override;
    Choice closerOf(const ZelGraphicsVectorCurve& a, const ZelGraphicsVectorCurve& b) const override;
    Volo::ErrorStatus reportDifferences(const ZelGraphicsVectorCurve* other,
                                        ZelTestMessageHandler& handler) const override;
    XoDbExtents extents() const override;
    void draw(ZelStreamVolo& stream) const override;

    ZelGraphicsVectorLine sorted() const;  // The same line, starting at the end that is first in the point order.

    XoGePoint3d start, end;
};

// The parameters of an XoGeCircArc3d.
struct ZelVDiffArcData {
    XoGePoint3d center;
    XoGeVector3d normal, refVec;
    double radius = 0, startAngle = 0, endAngle = 0;

    static ZelVDiffArcData of(const XoGeCircArc3d& arc);
    Volo::ErrorStatus set(const XoGePoint3d& newCenter, const XoGeVector3d& newNormal, const XoGeVector3d& newRefVec,
                          double newRadius, double newStartAngle, double newEndAngle);
    XoGeCircArc3d toCircArc() const { return {center, normal, refVec, radius, startAngle, endAngle}; }
    // The same arc with the parameters that depend only on its shape. Drawn through a turned or mirrored block, an arc
    // has others than when it is drawn directly.
    ZelVDiffArcData byShape() const;
    // With the compare tolerance every parameter may differ by that much; otherwise by the global tolerance.
    bool matches(const ZelVDiffArcData& other, bool useCompareTolerance) const;
};

class ZelGraphicsVectorArc : public ZelGraphicsVectorCurve, public ZelVDiffArcData {
public:
    ZelGraphicsVectorArc() = default;
    explicit ZelGraphicsVectorArc(const ZelVDiffArcData& data) : ZelVDiffArcData(data) {}

    Type curveType() const override { return kArc; }
    std::unique_ptr<ZelGraphicsVectorCurve> clone() const override;
    void writeTo(CFile& file) const override;
    bool readFrom(CFile& file) override;
    int compare(const ZelGraphicsVectorCurve& other) const override;
    int order(const ZelGraphicsVectorCurve& other) const override;
    Volo::ErrorStatus reportDifferences(const ZelGraphicsVectorCurve* other,
                                        ZelTestMessageHandler& handler) const override;
    XoDbExtents extents() const override;
    void draw(ZelStreamVolo& stream) const override;  // Twice: as an arc, and as a chain of segments.

private:
    int compareSizes(const ZelGraphicsVectorArc& other) const;
};
