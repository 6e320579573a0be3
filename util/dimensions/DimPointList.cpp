/*
 * Turns points along a line or an arc into rows of dimensions in the current space of the working
 * drawing. Inserting keeps the points sorted, and drawDimensions relies on that order to pair
 * neighbours. It gathers style, scale, row spacing and precision once in an Appearance, then
 * passes each pair with the offset of its row to drawDimension, which builds a rotated or an
 * angular dimension, sets its properties and appends it. The curve must be set before drawing, and
 * before inserting if the distance is to decide between duplicates.
 */
#include "util/dimensions/DimPointList.h"

#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

namespace {

constexpr wchar_t kLayerKey[] = L"DIMLINE";
constexpr double kZeroTolerance = 1e-8;

// The appearance shared by all dimensions of one call.
struct Appearance {
    Appearance(XoDbDatabase& database, int styleKind);

    XoDbDimensionStyleTableRecord style;
    double rowStep = 0;
    double scale = 0;  // 0 means that of the style
    int lengthPrecision = 4, anglePrecision = 2;
};

// Returns how many drawing units one unit of the sheet shows in the current viewport, or `otherwise` without a
// viewport.
double viewportFactor(double otherwise) {
    const XoDbObjectId id = xoedGetCurViewportObjectId();
    const XoDbOpened<XoDbViewport> viewport(id);
    if (!viewport) {
        // A null id or an object of another class just means that there is no viewport. Other
        // failures are reported, but the fallback is still returned.
        if (!id.isNull() && viewport.status() != ErrorStatus::WrongClass)
            zelBaseReportStatus(viewport.status());
        return otherwise;
    }
    // A view 480 units high in a viewport 10 high gives 48.
    return viewport->view().height / viewport->height();
}

Appearance::Appearance(XoDbDatabase& database, int styleKind) {
    // 12 inches / (1/8 inch) = 96.
    double paperScale = 96;  // the default without a setup: 1/8 inch = 1 foot
    if (!Zel::setupId(&database).isNull()) {
        const ZelDwgSetupValues setup = Zel::setupValues(&database);
        paperScale = setup.scaleValue;
        lengthPrecision = setup.precision;
        anglePrecision = setup.anglePrecision;
    }
    currentDimensionData(&database, style);
    // A copy, because setData below replaces the contents of the style while the scale and row
    // increment are still needed.
    const XoDbDimensionData drawing = style.data();
    if (const XoDbOpened<XoDbDimensionStyleTableRecord> current(
            database.header().id(XoDbSetting::CurrentDimensionStyle));
        current) {
        // The values for this kind of dimension replace the general ones, except for the scale,
        // which stays that of the drawing. If the current style can't be opened, the general
        // values remain.
        XoDbDimensionData ofKind = current->childData(styleKind);
        ofKind.scale = drawing.scale;
        style.setData(ofKind);
    }

    const bool isOnSheet = Zelu::isPaperSpaceActive(&database);
    double factor = drawing.scale;
    scale = isOnSheet ? 1 : factor;
    // A scale of about 0 can't serve as a factor, so the row spacing follows the viewport instead.
    // With a row increment of 0.375, a drawing scale of 48 gives rows 18 apart; with scale 0 and a
    // viewport factor of 96, they are 36 apart.
    if (std::abs(drawing.scale) <= kZeroTolerance) {
        factor = std::abs(viewportFactor(drawing.fallbackFactor));
        if (factor <= kZeroTolerance)
            factor = 1;
        scale = isOnSheet ? 0 : paperScale;
    }
    rowStep = drawing.rowIncrement * factor;
}

}  // namespace

// ---- points ----

void ZelDimPointList::setCurve(std::unique_ptr<XoGeCurve3d> curve, const XoGeVector3d& normal) {
    m_curve = std::move(curve);
    m_normal = normal;
}

double ZelDimPointList::distanceOf(const ZelDimPoint& point) const {
    // Without a curve all points count as equally near, so insert keeps the earlier of two
    // duplicates.
    return m_curve ? m_curve->distanceTo(point.point()) : 0;
}

void ZelDimPointList::insert(std::unique_ptr<ZelDimPoint> point) {
    // Points of different kinds may share a parameter, so a main point doesn't displace a detail
    // point at the same place.
    const auto same = std::find_if(m_points.begin(), m_points.end(), [&](const auto& other) {
        return std::abs(other->param() - point->param()) <= XoGeContext::gTol.equalPoint &&
               other->kind() == point->kind();
    });
    if (same != m_points.end()) {
        if (distanceOf(**same) <= distanceOf(*point))
            return;
        *same = std::move(point);
        return;
    }
    const auto place = std::find_if(m_points.begin(), m_points.end(),
                                    [&](const auto& other) { return other->param() >= point->param(); });
    m_points.insert(place, std::move(point));
}

void ZelDimPointList::merge(ZelDimPointList& other) {
    // The other list is emptied before the first insertion, so even merging a list with itself
    // doesn't iterate over a vector that is changing.
    for (auto& point : std::exchange(other.m_points, {}))
        insert(std::move(point));
}

bool ZelDimPointList::hasDetailPoints() const {
    return std::any_of(m_points.begin(), m_points.end(), [](const auto& point) { return point->isDetail(); });
}

// ---- dimensions ----

void ZelDimPointList::drawDimensions(bool onLeft) const {
    XoDbDatabase* const database = xodbWorkingDatabase();
    if (count() < 2 || !m_curve || !database)
        return;
    // Every curve other than an arc is measured as a length.
    const bool isLinear = m_curve->kind() != XoGeCurveKind::circArc;
    const Appearance appearance(*database, isLinear ? XoDbDimension::kLinear : XoDbDimension::kAngular);
    double offset = 0;
    // The offset is captured by reference, so each dimension gets that of the row being drawn.
    const auto draw = [&](const ZelDimPoint& first, const ZelDimPoint& second) {
        drawDimension(first, second, offset, appearance.scale, appearance.lengthPrecision, appearance.anglePrecision,
                      &appearance.style);
    };
    // Connects each point that qualifies with the one drawn before it, starting at the first point
    // of the list, then moves the offset on by one row. Points of kinds 0, 2, 1, 0 at parameters
    // 0, 2, 5, 9 give 0-2, 2-5, 5-9 with details and 0-5, 5-9 without. The overall dimension 0-9
    // then lands at two row steps.
    const auto drawChain = [&](bool withDetails) {
        const ZelDimPoint* last = m_points.front().get();
        for (const auto& point : m_points)
            if (point != m_points.front() && (withDetails || !point->isDetail()))
                draw(*std::exchange(last, point.get()), *point);
        offset += onLeft ? appearance.rowStep : -appearance.rowStep;
    };

    if (hasDetailPoints())
        drawChain(true);
    drawChain(false);
    // With only two main points the row before already shows this length.
    if (std::count_if(m_points.begin(), m_points.end(), [](const auto& point) { return point->isMain(); }) > 2)
        draw(*m_points.front(), *m_points.back());
}

void ZelDimPointList::drawDimension(const ZelDimPoint& first, const ZelDimPoint& second, double offset, double scale,
                                    int lengthPrecision, int anglePrecision,
                                    const XoDbDimensionStyleTableRecord* style) const {
    // Neighbours of different kinds can have the same parameter; a dimension between them would
    // measure nothing.
    if (!m_curve || std::abs(first.param() - second.param()) <= XoGeContext::gTol.equalPoint)
        return;
    const double middle = (first.param() + second.param()) / 2;
    std::unique_ptr<XoDbDimension> dimension = m_curve->kind() == XoGeCurveKind::circArc
                                                   ? angleBetween(first, second, middle, offset)
                                                   : lengthBetween(first, second, middle, offset);
    // The order matters: defaults first, then the style, then the scale and precision, which
    // override what the style brought.
    dimension->setDatabaseDefaults();
    if (style)
        dimension->setDimensionStyleData(*style);
    dimension->setNormal(m_normal);
    if (std::abs(scale) > kZeroTolerance)
        dimension->setDimscale(scale);
    if (dimension->isAngular())
        dimension->setDimadec(anglePrecision);
    else
        dimension->setDimdec(lengthPrecision);

    if (Zel::appendToCurrentSpace(dimension.get(), true) != ErrorStatus::Ok)
        return;
    // Once appended, the dimension belongs to the drawing, so it must be released here and closed
    // below. On failure the unique_ptr still deletes it.
    XoDbDimension* const drawn = dimension.release();
    Zel::applyLayerKey(*drawn, kLayerKey, drawn->database());
    drawn->close();
}

std::unique_ptr<XoDbDimension> ZelDimPointList::lengthBetween(const ZelDimPoint& first, const ZelDimPoint& second,
                                                              double middle, double offset) const {
    const XoGeVector3d along = m_curve->derivative(middle).normal();
    auto dimension = std::make_unique<XoDbRotatedDimension>();
    dimension->setXLine1Point(first.point());
    dimension->setXLine2Point(second.point());
    dimension->setDimLinePoint(m_curve->evalPoint(middle) + m_normal.crossProduct(along).normal() * offset);
    dimension->setRotation(m_normal.perpVector().angleTo(along, m_normal));
    return dimension;
}

std::unique_ptr<XoDbDimension> ZelDimPointList::angleBetween(const ZelDimPoint& first, const ZelDimPoint& second,
                                                             double middle, double offset) const {
    // Valid only because drawDimension has checked for circArc.
    const auto& arc = static_cast<const XoGeCircArc3d&>(*m_curve);
    // An inward offset can exceed the radius: 10 - 18 = -8 would put the arc point beyond the
    // center and measure the opposite angle, so 1 is used.
    const double radius = arc.radius() + offset > 0 ? arc.radius() + offset : 1;
    auto dimension = std::make_unique<XoDb3PointAngularDimension>();
    dimension->setCenterPoint(arc.center());
    dimension->setXLine1Point(first.point());
    dimension->setXLine2Point(second.point());
    dimension->setArcPoint(arc.center() + (arc.evalPoint(middle) - arc.center()).normal() * radius);
    return dimension;
}
