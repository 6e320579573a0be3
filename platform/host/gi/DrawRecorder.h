// Keeps what is drawn: for picking, hover, transient graphics, pictures of unknown objects, and tests.
#pragma once

#include <memory>

#include "host/ge/Extents.h"
#include "host/gi/DrawingPass.h"

enum class XoGiRecordKind : uint8_t { Polyline, Polygon, Arc, Xline, Ray, Text };

struct XoGiRecordPath {
    XoDbObjectIdArray ids;  // of the drawables that live in a drawing, outermost first
    XoGeMatrix3d toWorld;   // from the coordinates that hold the innermost of them
};

// One primitive, in world coordinates.
struct XoGiRecord {
    XoGiRecordKind kind = XoGiRecordKind::Polyline;
    bool isClosed = false;  // polylines
    int regenType = kXoGiStandardDisplay;
    std::vector<XoGePoint3d> points;  // text: its strokes, two points each; xline and ray: two points; arc: none
    std::vector<uint8_t> edgeFlags;   // polygons; empty: all edges show
    std::shared_ptr<const XoGeCircArc3d> arc;
    std::shared_ptr<const XoGiText> text;
    XoGiTraits traits;                           // as they show
    std::shared_ptr<const XoGiRecordPath> path;  // never null

    // The box; endless lines add nothing.
    void addTo(XoDbExtents& box) const;
    // Draws it again, traits included.
    void draw(XoGiCommonDraw& context) const;
};

class XoGiRecorder : public XoGiDrawingPass {
public:
    using XoGiDrawingPass::XoGiDrawingPass;

    const std::vector<XoGiRecord>& records() const { return m_records; }
    std::vector<XoGiRecord> takeRecords();
    void clear();
    XoDbExtents extents() const;

    void polyline(const XoGePoint3d* points, int count, bool isClosed = false) override;
    void polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) override;
    void circularArc(const XoGeCircArc3d& arc) override;  // a polyline of chords under an uneven scale
    void xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) override;
    void ray(const XoGePoint3d& start, const XoGePoint3d& through) override;
    void text(const XoGiText& text) override;

protected:
    bool beginDrawable(XoGiDrawable& drawable, uint32_t attributeFlags) override;
    void endDrawable(XoGiDrawable& drawable) override;

private:
    XoGiRecord* add(XoGiRecordKind kind);  // null while a hidden layer holds it
    void takePoints(XoGiRecord& record, const XoGePoint3d* points, int count) const;

    std::vector<XoGiRecord> m_records;
    std::shared_ptr<const XoGiRecordPath> m_recordPath;  // null: to be made at the next record
};

// The box of what a drawable draws with regeneration type 5; empty when it draws nothing.
XoDbExtents xogiDrawnExtents(XoGiDrawable& drawable, XoDbDatabase* database = nullptr);
// The points of an arc in even steps, both ends included; a full turn has so many.
std::vector<XoGePoint3d> xogiChords(const XoGeCircArc3d& arc, int perTurn = 72);
