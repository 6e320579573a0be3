/*
 * Implements the lines and arcs that represent drawn graphics: storing, comparing, merging,
 * reporting and drawing them. In a file a type number precedes the fields; readCurve uses it to
 * choose the class, which then reads its own fields. Lines and arcs each have two comparisons:
 * compare, which for lines ignores direction, and order, which adds a final look at the
 * coordinates where points agree within the tolerance. Both leave curves of another type to the
 * base class. The helpers at the top hold the tolerance rules that the two classes share.
 */
#include "graphics/compare/GraphicsVectors.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/TestMessageHandler.h"
#include "graphics/compare/VisualRecord.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;
using Curve = ZelGraphicsVectorCurve;
using Line = ZelGraphicsVectorLine;
using Arc = ZelGraphicsVectorArc;
using Record = ZelVisualRecord;

namespace {

constexpr double kAngleTolerance = 1e-8;

// Gives -1, 0 or 1. With a tolerance of 0.1, 1 against 1.5 gives -1 and 1 against 1.05 gives 0.
// Such equality is not transitive: 0 equals 0.08 and 0.08 equals 0.16, but 0 is less than 0.16.
int compareWithin(double a, double b, double tolerance) {
    return a - b < -tolerance ? -1 : a - b > tolerance;
}

// Checks each coordinate by itself, not the length of the difference. With a tolerance of 0.1,
// (0.1, 0.1, 0) agrees with the zero vector, although its length is about 0.14.
bool agreeWithin(const XoGeVector3d& a, const XoGeVector3d& b, double tolerance) {
    const XoGeVector3d difference = a - b;
    return std::max({std::abs(difference.x), std::abs(difference.y), std::abs(difference.z)}) <= tolerance;
}

bool agree(const XoGePoint3d& a, const XoGePoint3d& b) {
    return agreeWithin(a.asVector(), b.asVector(), XoGeContext::gTol.at(a).equalPoint);
}

// Like comparePoints, but rounding noise never separates two points.
int compareUnlessEqual(const XoGePoint3d& a, const XoGePoint3d& b) {
    return agree(a, b) ? 0 : Record::comparePoints(a, b);
}

// compareCoordinates takes points, so the vectors are attached to the origin.
int orderVectors(const XoGeVector3d& a, const XoGeVector3d& b) {
    return Record::compareCoordinates(XoGePoint3d::kOrigin + a, XoGePoint3d::kOrigin + b);
}

// Of two opposite directions, exactly one points down. For level ones, Y and then X decide.
bool pointsDown(const XoGeVector3d& direction) {
    // Coordinates within the tolerance count as zero, so noise in Z cannot decide: (0, -1, 1e-12)
    // is judged by Y and points down.
    for (const double coordinate : {direction.z, direction.y, direction.x})
        if (std::abs(coordinate) > kAngleTolerance)
            return coordinate < 0;
    return false;
}

// The caller's list is evaluated in full before this runs, so a difference found early does not
// save the later comparisons.
int firstDifference(std::initializer_list<int> results) {
    for (const int result : results)
        if (result != 0)
            return result;
    return 0;
}

template <class... Arguments>
void reportIf(bool differs, ZelTestMessageHandler& handler, const wchar_t* format, const Arguments&... arguments) {
    // The text is formatted only for a real difference, but the arguments have been evaluated by
    // then in either case.
    if (differs)
        handler.message(ZelTestMessageHandler::kRecordLevel, xoFormat(format, arguments...).c_str());
}

std::wstring textOf(const XoGeVector3d& vector) {
    return xoFormat(L"%f,%f,%f", vector.x, vector.y, vector.z);
}

std::wstring textOf(const Line& line) {
    return xoFormat(L"(%s),(%s)(%f)", textOf(line.start.asVector()), textOf(line.end.asVector()),
                    line.start.distanceTo(line.end));
}

}  // namespace

// --- Any curve ---

std::unique_ptr<Curve> Curve::readCurve(CFile& file) {
    int32_t type = 0;
    if (!ZelBinaryFields::read(file, type) || (type != kLine && type != kArc))
        return nullptr;
    std::unique_ptr<Curve> curve;
    if (type == kLine)
        curve = std::make_unique<Line>();
    else
        curve = std::make_unique<Arc>();
    // A curve that is cut short by the end of the file, or has an unsound number, is destroyed
    // here instead of being returned half filled.
    return curve->readFrom(file) ? std::move(curve) : nullptr;
}

void Curve::writeTo(CFile& file) const {
    ZelBinaryFields::write(file, curveType());
}

Curve::Choice Curve::classify(const Curve& a, const Curve& b) const {
    const bool isLikeA = a.curveType() == curveType(), isLikeB = b.curveType() == curveType();
    // The choices combine as bits. For a line, a line as `a` and an arc as `b` give kFirst, and
    // two lines give kBoth.
    return static_cast<Choice>((isLikeA ? kFirst : kNeither) | (isLikeB ? kSecond : kNeither));
}

ErrorStatus Curve::checkType(const Curve* other, ZelTestMessageHandler& handler) const {
    if (!other)
        return ErrorStatus::InvalidInput;
    // A different type is only reported and still gives Ok; the error status is kept for a null
    // pointer.
    reportIf(other->curveType() != curveType(), handler, L"Geometry is of different types");
    return ErrorStatus::Ok;
}

void Curve::drawSegment(const XoGePoint3d& start, const XoGePoint3d& end, ZelStreamVolo& stream) {
    stream.lineSegment(start, end);
}

// std::sort requires equality to be transitive, which a tolerance does not guarantee. The work
// here grows with the square of the number of points.
void Curve::sortPoints(std::vector<XoGePoint3d>& points) {
    // An insertion sort, which is safe with an order that has a tolerance.
    for (size_t i = 1; i < points.size(); ++i)
        for (size_t k = i; k > 0 && Record::orderPoints(points[k], points[k - 1]) < 0; --k)
            std::swap(points[k], points[k - 1]);
}

bool Curve::areColinear(const XoGePoint3d& shared, const XoGePoint3d& a, const XoGePoint3d& b) {
    // A line without length has no direction to compare. This check also keeps the divisor below
    // from being zero.
    if (a.isEqualTo(shared) || b.isEqualTo(shared))
        return false;
    const XoGeVector3d toA = a - shared, toB = b - shared;
    // The cross product divided by the longer length is the distance of the shorter line's far end
    // from the longer line. For (10, 0, 0) and (2, 0.1, 0) it is 1 / 10 = 0.1.
    const double offLine = toA.crossProduct(toB).length() / std::max(toA.length(), toB.length());
    return toA.isParallelTo(toB) || offLine <= XoGeContext::gTol.at(shared).equalPoint;
}

// --- Lines ---

std::unique_ptr<Curve> Line::clone() const {
    return std::make_unique<Line>(*this);
}

void Line::writeTo(CFile& file) const {
    // The type number must come first, because readCurve consumes it before it calls readFrom.
    Curve::writeTo(file);
    // The order of these fields is the file format, so readFrom has to list them in the same
    // order.
    ZelBinaryFields::write(file, start, end);
}

bool Line::readFrom(CFile& file) {
    return ZelBinaryFields::read(file, start, end);
}

void Line::writeText(CFile& file) const {
    ZelBinaryFields::writeText(
        file, xoFormat(L"%s,%s,%f", textOf(start.asVector()), textOf(end.asVector()), start.distanceTo(end)));
}

// Gives a line and its reverse the same form, which order and mergeWith rely on.
Line Line::sorted() const {
    return Record::orderPoints(start, end) <= 0 ? *this : Line(end, start);
}

int Line::compare(const Curve& other) const {
    if (other.curveType() != kLine)
        return Curve::compare(other);
    const auto& line = static_cast<const Line&>(other);
    // Ends are matched both ways, so a line from (0, 0, 0) to (1, 0, 0) equals the one drawn from
    // (1, 0, 0) to (0, 0, 0).
    if ((agree(start, line.start) && agree(end, line.end)) || (agree(start, line.end) && agree(end, line.start)))
        return 0;
    return firstDifference({Record::comparePoints(start, line.start), Record::comparePoints(end, line.end)});
}

int Line::order(const Curve& other) const {
    if (other.curveType() != kLine)
        return Curve::compare(other);
    const Line a = sorted(), b = static_cast<const Line&>(other).sorted();
    if (const int byStart = compareUnlessEqual(a.start, b.start))
        return byStart;
    // The coordinates come last, so they decide only between lines whose two ends already agree
    // within the tolerance.
    return firstDifference({compareUnlessEqual(a.end, b.end), Record::compareCoordinates(a.start, b.start),
                            Record::compareCoordinates(a.end, b.end)});
}

std::unique_ptr<Curve> Line::mergeWith(const Curve& other) const {
    if (other.curveType() != kLine)
        return nullptr;
    const auto& line = static_cast<const Line&>(other);
    // Trying both directions of both lines brings a shared end to the start of each, wherever it
    // was. Lines that overlap without a shared end are not merged.
    for (const Line& mine : {*this, Line(end, start)})
        for (const Line& theirs : {line, Line(line.end, line.start)})
            if (mine.start.isEqualTo(theirs.start) && areColinear(mine.start, mine.end, theirs.end)) {
                // The two points farthest apart are the ends. The point order would not do: along a line that is
                // nearly perpendicular to (1, 1, 1) it is not monotonic.
                const auto byLength = [](const Line& a, const Line& b) {
                    return a.start.distanceTo(a.end) < b.start.distanceTo(b.end);
                };
                // The lines from 0 to 4 and from 4 to 9 on the X axis share 4. The candidates have
                // lengths 4, 5 and 9, and the longest, 0 to 9, wins. If one line covers the other,
                // the longer line itself is the result.
                return std::max({mine, theirs, Line(mine.end, theirs.end)}, byLength).sorted().clone();
            }
    return nullptr;
}

Curve::Choice Line::closerOf(const Curve& a, const Curve& b) const {
    // Past this check both curves are known to be lines, which the casts below depend on.
    if (const Choice byType = classify(a, b); byType != kBoth)
        return byType;
    const auto distanceTo = [this](const Curve& curve) {
        const auto& line = static_cast<const Line&>(curve);
        return start.distanceTo(line.start) + end.distanceTo(line.end);
    };
    // Distances of 0.5 and 0.5004 count as a tie and give kBoth, so a tiny difference does not
    // pick a side.
    constexpr double kEquallyClose = 0.001;
    if (std::abs(distanceTo(a) - distanceTo(b)) < kEquallyClose)
        return kBoth;
    return distanceTo(a) < distanceTo(b) ? kFirst : kSecond;
}

ErrorStatus Line::reportDifferences(const Curve* other, ZelTestMessageHandler& handler) const {
    const ErrorStatus status = checkType(other, handler);
    // The cast gives null for a null pointer as well as for an arc, so the ends are compared only
    // between two lines.
    if (const auto* line = dynamic_cast<const Line*>(other)) {
        const bool startDiffers = !agree(start, line->start), endDiffers = !agree(end, line->end);
        reportIf(startDiffers, handler, L"StartPoint is Different");
        reportIf(endDiffers, handler, L"EndPoint is Different");
        reportIf(startDiffers || endDiffers, handler, L"baseline(%s) validate(%s)", textOf(*this), textOf(*line));
    }
    return status;
}

XoDbExtents Line::extents() const {
    XoDbExtents box;
    box.addPoint(start);
    box.addPoint(end);
    return box;
}

void Line::draw(ZelStreamVolo& stream) const {
    drawSegment(start, end, stream);
}

// --- Arcs ---

ZelVDiffArcData ZelVDiffArcData::of(const XoGeCircArc3d& arc) {
    return {arc.center(), arc.normal(), arc.refVec(), arc.radius(), arc.startAng(), arc.endAng()};
}

ErrorStatus ZelVDiffArcData::set(const XoGePoint3d& newCenter, const XoGeVector3d& newNormal,
                                 const XoGeVector3d& newRefVec, double newRadius, double newStartAngle,
                                 double newEndAngle) {
    *this = {newCenter, newNormal, newRefVec, newRadius, newStartAngle, newEndAngle};
    return ErrorStatus::Ok;
}

// Brings different descriptions of one arc into a common form: the normal does not point down, and
// the angles of an open arc start at 0.
ZelVDiffArcData ZelVDiffArcData::byShape() const {
    const XoGeCircArc3d arc = toCircArc();
    const bool isReversed = pointsDown(arc.normal());
    const XoGeVector3d up = isReversed ? -arc.normal() : arc.normal();
    // A full circle has no meaningful first point, so its reference vector is left to the
    // constructor, which derives it without the old one.
    if (arc.isFullCircle())
        return of({arc.center(), up, arc.radius()});
    // Turning the normal over reverses the direction of travel, so the old end becomes the start.
    // An arc about (0, 0, -1) from (1, 0, 0) through 90 degrees ends at (0, -1, 0); the result
    // runs about (0, 0, 1) from there, again through 90 degrees.
    const double first = isReversed ? arc.endAng() : arc.startAng();
    return of(
        {arc.center(), up, XoGeMatrix3d::rotation(first, arc.normal()) * arc.refVec(), arc.radius(), 0, arc.sweep()});
}

// Compares the fields as stored, so two descriptions of one arc may fail to match unless byShape
// has been applied to both.
bool ZelVDiffArcData::matches(const ZelVDiffArcData& other, bool useCompareTolerance) const {
    XoGeTol tolerance = ZelVisualCompare::matchTolerance(useCompareTolerance);
    // The compare tolerance then holds for directions and angles too: with 0.1, the start angles
    // may differ by 0.1.
    if (useCompareTolerance)
        tolerance.equalVector = tolerance.equalPoint;
    return center.isEqualTo(other.center, tolerance) && std::abs(radius - other.radius) <= tolerance.equalPoint &&
           agreeWithin(normal, other.normal, tolerance.equalVector) &&
           agreeWithin(refVec, other.refVec, tolerance.equalVector) &&
           std::abs(startAngle - other.startAngle) <= tolerance.equalVector &&
           std::abs(endAngle - other.endAngle) <= tolerance.equalVector;
}

std::unique_ptr<Curve> Arc::clone() const {
    return std::make_unique<Arc>(*this);
}

void Arc::writeTo(CFile& file) const {
    Curve::writeTo(file);
    ZelBinaryFields::write(file, center, normal, refVec, radius, startAngle, endAngle);
}

bool Arc::readFrom(CFile& file) {
    return ZelBinaryFields::read(file, center, normal, refVec, radius, startAngle, endAngle);
}

int Arc::compareSizes(const Arc& other) const {
    return firstDifference({compareWithin(radius, other.radius, ZelGe::smallLength),
                            compareWithin(startAngle, other.startAngle, ZelGe::smallLength),
                            compareWithin(endAngle, other.endAngle, ZelGe::smallLength)});
}

int Arc::compare(const Curve& other) const {
    if (other.curveType() != kArc)
        return Curve::compare(other);
    const auto& arc = static_cast<const Arc&>(other);
    // The centre decides first, then the orientation, and the radius and angles only if all of
    // these are equal.
    return firstDifference({Record::comparePoints(center, arc.center), Record::compareVectors(normal, arc.normal),
                            Record::compareVectors(refVec, arc.refVec), compareSizes(arc)});
}

int Arc::order(const Curve& other) const {
    if (other.curveType() != kArc)
        return Curve::compare(other);
    const auto& arc = static_cast<const Arc&>(other);
    // Centres that agree within the tolerance count as equal at first; their coordinates are used
    // at the end, when nothing else separates the arcs.
    return firstDifference({compareUnlessEqual(center, arc.center), orderVectors(normal, arc.normal),
                            orderVectors(refVec, arc.refVec), compareSizes(arc),
                            Record::compareCoordinates(center, arc.center)});
}

ErrorStatus Arc::reportDifferences(const Curve* other, ZelTestMessageHandler& handler) const {
    const ErrorStatus status = checkType(other, handler);
    // The checks are independent of each other, so one pair of arcs can produce several messages.
    if (const auto* arc = dynamic_cast<const Arc*>(other)) {
        reportIf(!center.isEqualTo(arc->center), handler, L"Center is Different");
        reportIf(!normal.isEqualTo(arc->normal), handler, L"Normal is Different (baseline(%s) validate(%s))",
                 textOf(normal), textOf(arc->normal));
        reportIf(!refVec.isEqualTo(arc->refVec), handler, L"RefVec is Different (baseline(%s) validate(%s))",
                 textOf(refVec), textOf(arc->refVec));
        reportIf(std::abs(radius - arc->radius) > XoGeContext::gTol.equalPoint, handler, L"Radius is Different");
        reportIf(std::abs(startAngle - arc->startAngle) > kAngleTolerance, handler, L"StartAng is Different");
        reportIf(std::abs(endAngle - arc->endAngle) > kAngleTolerance, handler, L"EndAng is Different");
    }
    return status;
}

XoDbExtents Arc::extents() const {
    // The box is taken from the arc itself, since its two ends alone would miss the part that
    // bulges out.
    return toCircArc().boundBlock().extents();
}

void Arc::draw(ZelStreamVolo& stream) const {
    constexpr double kPointsPerUnit = 0.5, kFewestPoints = 2, kMostPoints = 100;
    const XoGeCircArc3d arc = toCircArc();
    // The stream gets the whole arc and then its chords, so one that handles line segments, as
    // ZelStreamBitmap does, receives them as well.
    stream.circularArc(arc);
    // A length of 30 asks for 15 points, which make 14 chords. A length of 1 is raised to 2
    // points, and beyond 200 the number stays at 100.
    const auto points =
        arc.getSamplePoints(static_cast<int>(std::clamp(arc.length() * kPointsPerUnit, kFewestPoints, kMostPoints)));
    for (size_t i = 1; i < points.size(); ++i)
        drawSegment(points[i - 1], points[i], stream);
}
