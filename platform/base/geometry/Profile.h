// The product's two-dimensional shape: what polygons, masks and profile definitions store.
#pragma once

#include <memory>
#include <vector>

#include "base/geometry/Ring.h"
#include "host/gi/Drawable.h"

// Areas with holes: outer rings run counter-clockwise, holes clockwise, in any order.
class ZelGeProfile : public XoGiDrawable {
    XO_CLASS(ZelGeProfile)

public:
    ZelGeProfile() = default;
    ZelGeProfile(const ZelGeProfile& other);
    ZelGeProfile(ZelGeProfile&&) noexcept = default;
    ZelGeProfile& operator=(const ZelGeProfile& other);
    ZelGeProfile& operator=(ZelGeProfile&&) noexcept = default;
    explicit ZelGeProfile(const ZelGeRing& ring);
    ZelGeProfile* clone() const override { return new ZelGeProfile(*this); }
    Volo::ErrorStatus copyFrom(const XoRxObject* other) override;

    // --- Rings ---
    int ringCount() const { return static_cast<int>(m_rings.size()); }
    bool isEmpty() const { return m_rings.empty(); }
    ZelGeRing* ringAt(int index) const;  // null outside; holds until the ring is taken out
    ZelGeRing* addRing(std::unique_ptr<ZelGeRing> ring);
    ZelGeRing* addRing(const ZelGeRing& ring) { return addRing(std::make_unique<ZelGeRing>(ring)); }
    std::unique_ptr<ZelGeRing> takeRing(int index);  // null outside
    int ringNumber(const ZelGeRing* ring) const;     // -1: not one of these
    void replaceRings(const ZelGeProfile& other);    // the insertion point stays

    // --- Segments and vertices, numbered through all rings; vertex k starts segment k ---
    int segmentCount() const;
    bool findSegment(int number, ZelGeRing*& ring, ZelGeSegment*& segment, int& indexInRing) const;
    // Numbers of the ring and of the segment in it. False without a segment.
    bool nearestSegment(const XoGePoint2d& point, int& ring, int& segment, double& distance) const;
    int nearestRing(const XoGePoint2d& point, double limit = -1) const;  // -1: none within the limit; -1: no limit

    // Point 2k is vertex k, point 2k + 1 the middle of segment k.
    void gripPoints(XoArray<XoGePoint3d>& points, XoArray<uint8_t>& flags) const;
    // Moves grip points together, each vertex once: the middle of a line takes its two ends along, that of an arc bends
    // the arc. InvalidInput, with nothing changed, for a number without a point and for an arc that can't be bent
    // there.
    Volo::ErrorStatus movePoints(const XoArray<int>& indices, const XoGeVector2d& offset);
    void addVertex(const XoGePoint2d& point);  // at the point itself, into the nearest segment
    // Takes out the nearest vertex. InvalidInput when its ring would keep fewer than 3 segments (2 with an arc).
    Volo::ErrorStatus removeVertex(const XoGePoint2d& point);
    // The same as long as the place lies nearer than `best`, which then becomes its distance.
    bool addVertexIfNearer(const XoGePoint2d& point, double& best);
    bool removeVertexIfNearer(const XoGePoint2d& point, double& best);

    // --- The shape as a whole ---
    // Rings closed, each with an area, none run over twice, and every place inside at most once. Also true when all
    // rings are turned round. Islands in holes, several areas and touching in a point are fine.
    bool isValid() const;
    // The same without regard to the direction of the rings. Not the opposite of isValid.
    bool hasDefect() const;
    double area() const;  // sum of the signed areas: below 0 when the rings are turned round
    double orientation() const { return area(); }
    void reverse();  // every ring
    void orient();   // turns the rings by how deep they are nested
    // Drops segments below the tolerance and rings without an area, closes small gaps and turns everything round when
    // the area is below 0, as after mirroring. The order of the rings stays.
    void normalise();
    void update() { normalise(); }
    void markChanged();
    XoGeBox2d box() const;
    XoGePoint2d centroid() const;  // of the area
    ZelGePlace place(const XoGePoint2d& point, const XoGeTol& tol = XoGeContext::gTol) const;
    ZelGePlace place(const ZelGeRing& ring) const;  // onEdge: partly in, partly out

    // Both take the insertion point along. The matrix counts by its 2D part; false, with nothing changed, when an arc
    // would become an ellipse.
    bool transformBy(const XoGeMatrix3d& matrix);
    void moveBy(const XoGeVector2d& offset);
    const XoGePoint2d& insertionPoint() const { return m_insertionPoint; }
    void setInsertionPoint(const XoGePoint2d& point) { m_insertionPoint = point; }
    void moveInsertionPoint(const XoGeVector2d& offset) { m_insertionPoint += offset; }

    // --- New shapes; null when nothing is left ---
    // The whole profile with one ring moved to the right of its travel, the new rings at the end.
    std::unique_ptr<ZelGeProfile> offsetRing(int ring, double distance) const;
    std::unique_ptr<ZelGeProfile> offsetCopy(double distance) const;  // above 0 enlarges the area
    // One profile for each outer ring, with its holes.
    std::vector<std::unique_ptr<ZelGeProfile>> splitAreas() const;
    // Without segments shorter than a pixel; null when there is none to take out.
    std::unique_ptr<ZelGeProfile> displayCopy(double pixelSize) const;

    // Arcs stay arcs, marks of a's edges win on common borders. `result` changes only with `done`, and may be a or b.
    static XoGeOutcome unite(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol, ZelGeProfile& result);
    static XoGeOutcome subtract(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol, ZelGeProfile& result);
    static XoGeOutcome intersect(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                 ZelGeProfile& result);
    XoGeOutcome partLeftOf(const XoGeLine2d& line, ZelGeProfile& result) const;

    void draw(ZelStreamVolo& stream) const;  // hidden edges too

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override;

private:
    std::vector<std::unique_ptr<ZelGeRing>> m_rings;
    XoGePoint2d m_insertionPoint;
};

// Brackets changes through pointers to rings and segments.
class ZelGeProfileEdit {
public:
    explicit ZelGeProfileEdit(ZelGeProfile& profile) : m_profile(profile) {}
    ~ZelGeProfileEdit() { m_profile.markChanged(); }
    ZelGeProfileEdit(const ZelGeProfileEdit&) = delete;
    ZelGeProfileEdit& operator=(const ZelGeProfileEdit&) = delete;

private:
    ZelGeProfile& m_profile;
};
