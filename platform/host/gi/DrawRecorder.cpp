/*
 * Stores drawn primitives in world coordinates, so that they can be measured or drawn again later.
 * Each drawing function asks add() for a record, which is null on a hidden layer, and then fills
 * in its geometry. Records made between two changes of the current drawable share one path object.
 * The file also splits arcs into chords and measures drawables without recording them.
 */
#include "host/gi/DrawRecorder.h"

#include <numbers>

#include "host/ge/Curves3d.h"
#include "host/gi/Drawable.h"
#include "host/gi/ExtentsPass.h"
#include "host/gi/StrokeFont.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

}  // namespace

std::vector<XoGePoint3d> xogiChords(const XoGeCircArc3d& arc, int perTurn) {
    // A quarter circle at 72 steps per turn gives 18 chords and 19 points. Subtracting 1e-9 keeps
    // a rounding error just above 18 from adding a chord, and a tiny arc still gets one.
    const int count = std::max(1, static_cast<int>(std::ceil(arc.sweep() / kTurn * perTurn - 1e-9)));
    return arc.getSamplePoints(count + 1);
}

XoDbExtents xogiDrawnExtents(XoGiDrawable& drawable, XoDbDatabase* database) {
    XoGiExtentsPass pass(database);
    pass.draw(&drawable);
    return pass.box();
}

void XoGiRecord::addTo(XoDbExtents& box) const {
    if (kind == XoGiRecordKind::Xline || kind == XoGiRecordKind::Ray)
        return;
    // Must come before the points, because a text record also has its strokes there.
    if (text)
        return xogiAddTextBox(*text, box);
    if (arc)
        return box.addExt(arc->extents());
    for (const auto& point : points)
        box.addPoint(point);
}

void XoGiRecord::draw(XoGiCommonDraw& context) const {
    // Set before the geometry call, so that the primitive is drawn with the recorded traits.
    context.traits() = traits;
    XoGiGeometry& geometry = context.geometry();
    const int count = static_cast<int>(points.size());
    switch (kind) {
        case XoGiRecordKind::Polyline:
            return geometry.polyline(points.data(), count, isClosed);
        case XoGiRecordKind::Polygon:
            return geometry.polygon(points.data(), edgeFlags.empty() ? nullptr : edgeFlags.data(), count);
        case XoGiRecordKind::Arc:
            return geometry.circularArc(*arc);
        case XoGiRecordKind::Xline:
            return geometry.xline(points[0], points[1]);
        case XoGiRecordKind::Ray:
            return geometry.ray(points[0], points[1]);
        case XoGiRecordKind::Text:
            return geometry.text(*text);
    }
}

std::vector<XoGiRecord> XoGiRecorder::takeRecords() {
    // The vector is sized from the range and the records are moved, not copied. Clearing m_records
    // afterwards keeps its capacity.
    std::vector<XoGiRecord> taken(std::make_move_iterator(m_records.begin()), std::make_move_iterator(m_records.end()));
    m_records.clear();
    return taken;
}

void XoGiRecorder::clear() {
    m_records.clear();
}

XoDbExtents XoGiRecorder::extents() const {
    XoDbExtents box;
    for (const auto& record : m_records)
        record.addTo(box);
    return box;
}

bool XoGiRecorder::beginDrawable(XoGiDrawable&, uint32_t) {
    // The path differs inside the new drawable. It is reset at the end as well, because the outer
    // drawable may go on drawing.
    m_recordPath = nullptr;
    return true;
}

void XoGiRecorder::endDrawable(XoGiDrawable&) {
    m_recordPath = nullptr;
}

// The pointer is valid until the next call, since a growing vector moves its records.
XoGiRecord* XoGiRecorder::add(XoGiRecordKind kind) {
    if (!isShown())
        return nullptr;
    if (!m_recordPath) {
        auto recordPath = std::make_shared<XoGiRecordPath>();
        // Drawables without an id are skipped. With the ids A, null, B the result has A and B and
        // the transform of B.
        for (const auto& link : path())
            if (!link.id.isNull()) {
                recordPath->ids.push_back(link.id);
                recordPath->toWorld = link.toWorld;
            }
        m_recordPath = recordPath;
    }
    auto& record = m_records.emplace_back();
    record.kind = kind;
    record.regenType = regenType();
    record.traits = shownTraits();
    record.path = m_recordPath;
    return &record;
}

void XoGiRecorder::takePoints(XoGiRecord& record, const XoGePoint3d* points, int count) const {
    record.points.reserve(count);
    for (int i = 0; i < count; ++i)
        record.points.push_back(modelToWorld() * points[i]);
}

void XoGiRecorder::polyline(const XoGePoint3d* points, int count, bool isClosed) {
    // A negative count would turn into a huge size in reserve().
    if (count <= 0)
        return;
    if (auto* record = add(XoGiRecordKind::Polyline)) {
        record->isClosed = isClosed;
        takePoints(*record, points, count);
    }
}

void XoGiRecorder::polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) {
    if (count <= 0)
        return;
    if (auto* record = add(XoGiRecordKind::Polygon)) {
        takePoints(*record, points, count);
        if (edgeFlags)
            record->edgeFlags.assign(edgeFlags, edgeFlags + count);
    }
}

void XoGiRecorder::circularArc(const XoGeCircArc3d& arc) {
    auto placed = std::make_shared<XoGeCircArc3d>(arc);
    // Transforms a copy before adding a record, so a failure leaves no arc record without an arc.
    if (placed->transformBy(modelToWorld())) {
        if (auto* record = add(XoGiRecordKind::Arc))
            record->arc = placed;
        return;
    }
    // Uses the original arc, because polyline() applies the model transform itself; points of a
    // transformed arc would be transformed twice.
    const auto chords = xogiChords(arc, kXoGiFineChords);
    polyline(chords.data(), static_cast<int>(chords.size()));
}

void XoGiRecorder::xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) {
    const XoGePoint3d points[] = {point, otherPoint};
    if (auto* record = add(XoGiRecordKind::Xline))
        takePoints(*record, points, 2);
}

void XoGiRecorder::ray(const XoGePoint3d& start, const XoGePoint3d& through) {
    const XoGePoint3d points[] = {start, through};
    if (auto* record = add(XoGiRecordKind::Ray))
        takePoints(*record, points, 2);
}

void XoGiRecorder::text(const XoGiText& text) {
    auto* record = add(XoGiRecordKind::Text);
    if (!record)
        return;
    // Strokes are made from the untransformed text, as takePoints() moves them to world
    // coordinates. The text itself is transformed separately for drawing it again.
    const auto strokes = XoGiStrokeFont::strokes(text);
    takePoints(*record, strokes.data(), static_cast<int>(strokes.size()));
    record->text = std::make_shared<XoGiText>(xogiTransformed(text, modelToWorld()));
}
