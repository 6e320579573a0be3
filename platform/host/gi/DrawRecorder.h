// Records drawn primitives, for picking, hover, transient graphics, pictures of objects of unknown classes, and tests.
#pragma once

#include <memory>

#include "host/ge/Extents.h"
#include "host/gi/DrawingPass.h"

enum class XoGiRecordKind : uint8_t { Polyline, Polygon, Arc, Xline, Ray, Text };

struct XoGiRecordPath {
    XoDbObjectIdArray ids;  // of the drawables that are in a drawing, outermost first
    XoGeMatrix3d toWorld;   // from the coordinates in which the innermost of them is placed
};

// One primitive, in world coordinates.
struct XoGiRecord {
    XoGiRecordKind kind = XoGiRecordKind::Polyline;
    bool isClosed = false;  // polylines
    int regenType = kXoGiStandardDisplay;
    std::vector<XoGePoint3d> points;  // for text, its strokes, two points each; for an arc, none
    std::vector<uint8_t> edgeFlags;   // polygons; empty if all edges are visible
    std::shared_ptr<const XoGeCircArc3d> arc;
    std::shared_ptr<const XoGiText> text;
    XoGiTraits traits;                           // see XoGiDrawingPass::shownTraits
    std::shared_ptr<const XoGiRecordPath> path;  // never null

    // Adds the primitive's extents to the box, except for infinite lines.
    void addTo(XoDbExtents& box) const;
    // Draws the primitive again, with its traits.
    void draw(XoGiCommonDraw& context) const;
};

class XoGiRecorder : public XoGiDrawingPass {
public:
    using XoGiDrawingPass::XoGiDrawingPass;

    const std::vector<XoGiRecord>& records() const { return m_records; }
    // The result takes no more memory than it needs. The recorder keeps its own for the next drawables.
    std::vector<XoGiRecord> takeRecords();
    void clear();
    XoDbExtents extents() const;

    void polyline(const XoGePoint3d* points, int count, bool isClosed = false) override;
    void polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) override;
    void circularArc(const XoGeCircArc3d& arc) override;  // recorded as a polyline if the scale is uneven
    void xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) override;
    void ray(const XoGePoint3d& start, const XoGePoint3d& through) override;
    void text(const XoGiText& text) override;

protected:
    bool beginDrawable(XoGiDrawable& drawable, uint32_t attributeFlags) override;
    void endDrawable(XoGiDrawable& drawable) override;

private:
    XoGiRecord* add(XoGiRecordKind kind);  // null if the current layer is hidden
    void takePoints(XoGiRecord& record, const XoGePoint3d* points, int count) const;

    std::vector<XoGiRecord> m_records;
    std::shared_ptr<const XoGiRecordPath> m_recordPath;  // created for the next record if null
};

// Returns the extents of what a drawable draws with kXoGiExtentsOrExplode; empty if it draws nothing.
XoDbExtents xogiDrawnExtents(XoGiDrawable& drawable, XoDbDatabase* database = nullptr);
// Returns evenly spaced points of an arc, including both ends. `perTurn` is the number of steps for a full circle.
std::vector<XoGePoint3d> xogiChords(const XoGeCircArc3d& arc, int perTurn = 72);
