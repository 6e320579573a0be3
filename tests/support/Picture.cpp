/*
 * Turns recorded drawing output into a set of text lines that can be compared whatever the order
 * of drawing. pictureOf() has curvesOf() transform each record and split it into segments or an
 * arc, and puts the record's layer, colour and linetype in front of each. As the result is a set,
 * a curve that is drawn twice with the same traits counts once. differences() then looks up the
 * lines of each set in the other.
 */
#include "tests/support/Picture.h"

#include <cmath>

#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ge/Curves3d.h"
#include "system/text/Text.h"

namespace {

std::string pointText(const XoGePoint3d& point) {
    // The offset keeps round coordinates away from the limits of rounding.
    const auto rounded = [](double value) { return std::to_string(std::llround(value * 1000 + 0.123)); };
    return '(' + rounded(point.x) + ',' + rounded(point.y) + ',' + rounded(point.z) + ')';
}

std::string segmentText(const XoGePoint3d& start, const XoGePoint3d& end) {
    const std::string a = pointText(start), b = pointText(end);
    // The smaller text goes first, so a segment reads the same from whichever end it was drawn.
    return a < b ? a + b : b + a;
}

std::string arcText(const XoGeCircArc3d& arc) {
    // The samples are the start, the middle and the end. The middle one tells apart two arcs that
    // share their centre and ends. A full circle is described by its radius instead, so it doesn't
    // matter where it starts.
    const std::vector<XoGePoint3d> samples = arc.getSamplePoints(3);
    return "arc" + pointText(arc.center()) +
           (arc.isFullCircle() ? pointText({arc.radius(), 0, 0})
                               : segmentText(samples[0], samples[2]) + pointText(samples[1]));
}

std::vector<std::string> curvesOf(const XoGiRecord& record, const XoGeMatrix3d& transform) {
    if (record.arc) {
        XoGeCircArc3d arc = *record.arc;
        arc.transformBy(transform);
        return {arcText(arc)};
    }
    const size_t count = record.points.size();
    const bool isArea = record.kind == XoGiRecordKind::Polygon;
    const std::string fill = isArea && record.traits.fillType == XoGiFillType::Filled ? "filled" : "";
    std::vector<std::string> curves;
    // A closed record of 4 points has 4 segments, an open one 3, because the negated flag adds 1
    // to i. Subtracting 1 from the count would wrap around for an empty record. Text advances by
    // two points, so each pair makes one segment. Edges whose flag is 0 and segments without
    // length are left out.
    for (size_t i = 0; i + !(record.isClosed || isArea) < count; i += record.text ? 2 : 1)
        if (record.edgeFlags.empty() || record.edgeFlags[i])
            if (const XoGePoint3d& end = record.points[(i + 1) % count]; !end.isEqualTo(record.points[i]))
                curves.push_back(fill + segmentText(transform * record.points[i], transform * end));
    return curves;
}

// What lies on layer "0" takes the layer of a viewport's block.
std::string traitsOf(const XoGiTraits& traits) {
    const auto nameOf = [](XoDbObjectId id, const wchar_t* otherwise) {
        const XoDbOpened<XoDbSymbolTableRecord> record(id);
        return xoToUtf8(record ? record->name() : otherwise);
    };
    const std::string layer = nameOf(traits.layer, L"0");
    return (layer.starts_with("ZelObjExplode_") ? "0" : layer) + ' ' + std::to_string(traits.color.colorIndex()) + ' ' +
           nameOf(traits.linetype, L"ByLayer") + ' ';
}

}  // namespace

Picture pictureOf(const XoGiRecorder& recorder, const XoGeMatrix3d& transform) {
    return pictureOf(recorder.records(), transform);
}

Picture pictureOf(const std::vector<XoGiRecord>& records, const XoGeMatrix3d& transform) {
    Picture picture;
    for (const XoGiRecord& record : records)
        for (const std::string& curve : curvesOf(record, transform))
            picture.insert(traitsOf(record.traits) + curve);
    return picture;
}

std::string differences(const Picture& expected, const Picture& actual) {
    // The size is checked before a line is added, so the text can exceed the limit by one line.
    // Surplus lines may fill twice as much, which leaves them room after many missing ones.
    constexpr size_t kLongest = 1500;
    std::string text;
    for (const std::string& line : expected)
        if (!actual.contains(line) && text.size() < kLongest)
            text += "missing " + line + '\n';
    for (const std::string& line : actual)
        if (!expected.contains(line) && text.size() < 2 * kLongest)
            text += "surplus " + line + '\n';
    return text;
}
