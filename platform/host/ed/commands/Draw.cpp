/*
 * Draws new objects into the current space from points the user gives: lines, polylines, circles,
 * regular polygons and rectangles. Points stay in UCS coordinates while they are collected and
 * compared. They are converted when an entity is made: to world coordinates for lines and circles,
 * to the plane of the entity for polylines. LINE and PLINE share one prompt loop, but LINE adds
 * each segment while the loop runs and PLINE adds its polyline after the loop has ended.
 */
#include <numbers>

#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/ed/Ucs.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "system/process/Output.h"

namespace {

XoGeMatrix3d currentUcs() {
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    return ucs;
}
XoGeVector3d currentNormal() {
    return currentUcs() * XoGeVector3d::kZAxis;
}

// Makes a polyline through UCS points. It lies in the plane of the first point.
std::unique_ptr<XoDbPolyline> polylineThrough(const std::vector<XoGePoint3d>& points, bool isClosed) {
    // Read from right to left: UCS to world, then world to the plane. With a UCS parallel to the
    // world and its origin at (0,0,5), the point (1,2,0) becomes (1,2,5), which gives elevation 5
    // and vertex (1,2).
    const XoGeMatrix3d toPlane = XoGeMatrix3d::planeToWorld(currentNormal()).inverse() * currentUcs();
    auto polyline = std::make_unique<XoDbPolyline>();
    polyline->setNormal(currentNormal());
    // There must be at least one point. The z of later points is dropped, which projects them onto
    // this plane.
    polyline->setElevation((toPlane * points.front()).z);
    for (const XoGePoint3d& point : points)
        polyline->insertVertex(polyline->vertexCount(), (toPlane * point).convert2d());
    polyline->setClosed(isClosed);
    return polyline;
}

// Asks for points until Enter, Close or cancel. Calls `added` or `removed` after each change of `points`.
struct Chain {
    std::vector<XoGePoint3d> points;
    // The defaults do nothing, because calling an empty std::function would throw. PLINE relies on
    // them.
    std::function<void()> added = [] {}, removed = [] {};

    // The points entered so far stay in `points` after each of these ends.
    enum class End { Open, Closed, Cancelled };
    End ask() {
        XoGePoint3d point;
        xoedInitGet(XoInit::NoEmpty, nullptr);
        if (xoedGetPoint(nullptr, L"\nSpecify first point: ", point) != XoResult::Normal)
            return End::Cancelled;
        points.push_back(point);
        for (;;) {
            // NoEmpty is left out here, so that Enter can end the chain.
            xoedInitGet(0, L"Close Undo");
            const int result = xoedGetPoint(&points.back(), L"\nSpecify next point or [Close/Undo]: ", point);
            if (result == XoResult::Normal) {
                points.push_back(point);
                added();
            } else if (result == XoResult::Keyword && XoEdAsk::gaveKeyword(L"Undo")) {
                // The first point stays, since the next prompt starts from it. Each `removed`
                // therefore matches an earlier `added`.
                if (points.size() > 1) {
                    points.pop_back();
                    removed();
                }
            } else if (result == XoResult::Keyword) {
                // Closing takes three points. With fewer, the keyword is ignored and the prompt
                // comes again.
                if (points.size() > 2)
                    return End::Closed;
            } else if (result != XoResult::Modeless) {
                return result == XoResult::None ? End::Open : End::Cancelled;
            }
        }
    }
};

void drawLines() {
    Chain chain;
    // One id for each segment in the order of drawing, so the last one belongs to the segment that
    // Undo takes back.
    std::vector<XoDbObjectId> lines;
    const auto draw = [&](const XoGePoint3d& from, const XoGePoint3d& to) {
        auto line = std::make_unique<XoDbLine>(xoedUcsToWorld(from), xoedUcsToWorld(to));
        line->setNormal(currentNormal());
        lines.push_back(xoedAddToCurrentSpace(std::move(line)));
    };
    chain.added = [&] { draw(chain.points[chain.points.size() - 2], chain.points.back()); };
    chain.removed = [&] {
        if (const XoDbOpened<XoDbEntity> line(lines.back(), XoDb::OpenMode::ForWrite); line)
            line->erase();
        // The id goes even if the line could not be opened, so that the list stays in step with
        // the points.
        lines.pop_back();
    };
    // The closing line comes after the loop, out of reach of Undo. After a cancel, the lines
    // already drawn stay.
    if (chain.ask() == Chain::End::Closed)
        draw(chain.points.back(), chain.points.front());
}

void drawPolyline() {
    Chain chain;
    const Chain::End end = chain.ask();
    if (end != Chain::End::Cancelled && chain.points.size() > 1)
        xoedAddToCurrentSpace(polylineThrough(chain.points, end == Chain::End::Closed));
}

// A center and a distance from it.
bool askForCircle(const wchar_t* centerPrompt, const wchar_t* radiusPrompt, XoGePoint3d& center, double& radius) {
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(nullptr, centerPrompt, center) != XoResult::Normal)
        return false;
    xoedInitGet(XoInit::NoEmpty | XoInit::NoZero | XoInit::NoNegative, nullptr);
    return xoedGetDist(&center, radiusPrompt, radius) == XoResult::Normal;
}

void drawCircle() {
    XoGePoint3d center;
    double radius = 0;
    if (askForCircle(L"\nSpecify center point: ", L"\nSpecify radius: ", center, radius))
        xoedAddToCurrentSpace(std::make_unique<XoDbCircle>(xoedUcsToWorld(center), currentNormal(), radius));
}

void drawPolygon() {
    constexpr int kMostSides = 1024;
    int32_t sides = 0;
    // Starting at 0 makes the prompt appear at least once. A number out of range repeats it.
    while (sides < 3 || sides > kMostSides) {
        xoedInitGet(XoInit::NoEmpty, nullptr);
        if (xoedGetShort(L"\nEnter number of sides (3 to 1024): ", sides) != XoResult::Normal)
            return;
    }
    XoGePoint3d center;
    double radius = 0;
    if (!askForCircle(L"\nSpecify center of polygon: ", L"\nSpecify radius of circle: ", center, radius))
        return;
    std::vector<XoGePoint3d> corners;
    // The lowest edge is horizontal.
    const double step = 2 * std::numbers::pi / sides, first = -std::numbers::pi / 2 - step / 2;
    // With 4 sides, the step is 90 degrees and the corners lie at -135, -45, 45 and 135 degrees.
    // The first two have the same y and form the lowest edge.
    for (int i = 0; i < sides; ++i)
        corners.push_back(center + XoGeVector3d(std::cos(first + i * step), std::sin(first + i * step), 0) * radius);
    xoedAddToCurrentSpace(polylineThrough(corners, true));
}

void drawRectangle() {
    XoGePoint3d first, second;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(nullptr, L"\nSpecify first corner point: ", first) != XoResult::Normal)
        return;
    for (;;) {
        xoedInitGet(XoInit::NoEmpty, nullptr);
        if (xoedGetCorner(&first, L"\nSpecify other corner point: ", second) != XoResult::Normal)
            return;
        // In a rotated UCS, equal coordinates can differ by rounding errors.
        const double tolerance = XoGeContext::gTol.at(xoedUcsToWorld(second)).equalPoint;
        // Both differences must be large enough: (0,0) and (5,0) are refused, as the height is 0.
        if (std::abs(first.x - second.x) > tolerance && std::abs(first.y - second.y) > tolerance)
            break;
        xoutPrint(L"\nA rectangle needs a width and a height.");
    }
    // The corners follow each other around the rectangle, all at the z of the first one.
    xoedAddToCurrentSpace(polylineThrough(
        {first, {second.x, first.y, first.z}, {second.x, second.y, first.z}, {first.x, second.y, first.z}}, true));
}

constexpr XoEdHostCommand kDrawCommands[] = {
    {L"LINE", XoEdCommandFlag::Modal, &drawLines},        {L"CIRCLE", XoEdCommandFlag::Modal, &drawCircle},
    {L"POLYGON", XoEdCommandFlag::Modal, &drawPolygon},   {L"PLINE", XoEdCommandFlag::Modal, &drawPolyline},
    {L"RECTANG", XoEdCommandFlag::Modal, &drawRectangle},
};

}  // namespace

constinit const XoEdHostCommands xoedDrawCommands = kDrawCommands;
