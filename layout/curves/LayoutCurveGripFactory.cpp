/*
 * Builds the grips of a layout curve. compute() turns the curve into a record of points,
 * directions and distances, and createGrips() chooses by layout mode which groups of grips
 * GripBuilder makes from it. Each grip starts in makeGrip() and ends in offer(), which drops it if
 * it does not accept the view direction. Draggable grips are held to a line segment on a straight
 * base and to the curve itself on a curved one; only straight bases get dimensions.
 * addLayoutCurveGrips() registers the factory with the grip manager.
 */
#include "layout/curves/LayoutCurveGripFactory.h"

#include "app/subsystems/Layout.h"
#include "base/grip/EditState.h"
#include "base/grip/GripManager.h"
#include "base/layout/LayoutCurve.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/constraints/ConstrainToLinePiece.h"
#include "grips/constraints/ConstrainToXoDbCurve.h"
#include "grips/dimensions/DimensionsLength.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "layout/curves/LayoutCurveGrips.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

using Sites = ZelGripFactoryLayoutCurvePickTData;
using GripSite = Sites::GripSite;

// `distance` is measured along the path from its start. A parameter outside the path's interval is
// clamped to the nearer end, while the stored distance stays as given. The side direction is
// normal x tangent: with the normal along Z and the tangent along X it is Y. An index of -1 marks
// a site that is not a node.
GripSite siteAt(const XoGeCurve3d& path, const XoGeVector3d& normal, double distance, int32_t index = -1) {
    const XoGeInterval range = path.interval();
    const double parameter =
        std::clamp(path.paramAtLength(range.lowerBound(), distance), range.lowerBound(), range.upperBound());
    const XoGeVector3d tangent = path.derivative(parameter).normal();
    return {path.evalPoint(parameter), tangent, normal.crossProduct(tangent), index, distance};
}

// Returns the middle of each gap that the nodes leave between `from` and `to`.
std::vector<double> gapMiddles(const std::vector<GripSite>& nodes, double from, double to) {
    std::vector<double> stops;
    for (const GripSite& node : nodes)
        stops.push_back(node.distance);
    // Middles are taken between neighbours, so the stops must ascend. Nodes at 10 and 4 between 0
    // and 12 give the stops 0, 4, 10, 12 and the middles 2, 7, 11.
    std::sort(stops.begin(), stops.end());
    const double tolerance = XoGeContext::gTol.equalPoint;
    // An end is added only if no node lies on it within tolerance; otherwise a gap of almost no
    // length would get a grip. Without nodes both ends are added, which gives one middle, and
    // testing for that first keeps front() from being called on an empty vector.
    if (nodes.empty() || stops.front() > from + tolerance)
        stops.insert(stops.begin(), from);
    if (nodes.empty() || to > stops.back() + tolerance)
        stops.push_back(to);
    std::vector<double> middles;
    for (size_t i = 1; i < stops.size(); ++i)
        middles.push_back((stops[i - 1] + stops[i]) / 2);
    return middles;
}

// Grips that are only clicked lie along the world's axes.
GripSite withoutTangent(GripSite site) {
    site.direction = XoGeVector3d::kXAxis;
    site.sideDirection = XoGeVector3d::kYAxis;
    return site;
}

// Builds the grips of one request.
class GripBuilder {
public:
    // The sites and the grip array are held by reference, so a builder must not outlive the
    // request it serves.
    GripBuilder(ZelGripFactory& factory, ZelDbLayoutCurve& curve, const Sites& sites, const XoGeVector3d& viewDirection,
                ZelGripPointArray2& grips)
        : m_factory(factory), m_curve(curve), m_sites(sites), m_viewDirection(viewDirection), m_grips(grips) {}

    void addOffsetGrips() {
        using Grip = ZelGripLayoutCurveOffsetStartAndEnd;
        using Handler = ZelGripDimSetValueLinearLayoutCurveOffset;
        if (!m_factory.isGripClassEnabled(Grip::desc()))
            return;
        const GripSite &start = m_sites.startOffsetSite, &end = m_sites.endOffsetSite;

        const auto startGrip = makeGrip<Grip>(start, false);
        // The start grip can go no further than the end offset, and the end grip no further than
        // the start offset, so dragging cannot make the two cross.
        keepBetween(*startGrip, m_sites.startPoint, end.point);
        addDimension<Handler>(*startGrip, m_sites.startPoint, m_sites.xDirection);
        standOff(*startGrip, -start.direction);
        offer(startGrip);

        const auto endGrip = makeGrip<Grip>(end, true);
        if (m_sites.isCurved)
            keepBetween(*endGrip, start.point, m_sites.endPoint);
        else
            keepBetween(*endGrip, m_sites.endPoint, start.point);
        // The end offset is measured backwards from the end point, hence the negated direction.
        addDimension<Handler>(*endGrip, m_sites.endPoint, -m_sites.xDirection);
        // compute() has already reversed end.direction to point back along the curve, so the minus
        // makes the glyph point outwards, past the end. At the start the same minus points away
        // from the curve as well.
        standOff(*endGrip, -end.direction);
        offer(endGrip);
    }

    void addSpacingGrip() {
        using Grip = ZelGripLayoutCurveRepeatNodeSpacing;
        const std::vector<GripSite>& nodes = m_sites.nodeSites;
        if (nodes.empty() || !m_factory.isGripClassEnabled(Grip::desc()))
            return;
        const XoGePoint3d& from = m_sites.startOffsetSite.point;
        // The grip sits on the second node, or on the only one if there is just one. Its dimension
        // runs from the start offset.
        const auto grip = makeGrip<Grip>(nodes.size() == 1 ? nodes[0] : nodes[1]);
        keepBetween(*grip, from, m_sites.endOffsetSite.point);
        addDimension<ZelGripDimSetValueLinearLayoutCurveRepeatNodeSpacing>(*grip, from, m_sites.xDirection);
        offer(grip);
    }

    void addNodeGrips() {
        using Grip = ZelGripLayoutCurveManualNodeDistance;
        if (!m_factory.isGripClassEnabled(Grip::desc()))
            return;
        for (const GripSite& site : m_sites.nodeSites) {
            const auto grip = makeGrip<Grip>(site, site.index);
            // A manual node may slide along the whole path and past its neighbours, so the limits
            // are the path's ends and not the adjacent nodes.
            if (m_sites.isCurved)
                constrain(*grip, new ZelGripConstrainToXoDbCurve(grip.get(), &m_curve, m_sites.zDirection));
            else
                keepBetween(*grip, m_sites.startPoint, m_sites.endPoint);
            addDimension<ZelGripDimSetValueLinearLayoutCurveManualNodeDistance>(*grip, m_sites.startPoint,
                                                                                m_sites.xDirection);
            offer(grip);
        }
    }

    template <class Grip>
    void addAddAndRemoveGrips() {
        if (!m_factory.isGripClassEnabled(Grip::desc()))
            return;
        // Add grips are numbered by gap, in the ascending order of addSites. Remove grips carry
        // the node's own index instead, and the flag before the number tells the two kinds apart.
        int32_t gap = 0;
        for (const GripSite& site : m_sites.addSites)
            offer(makeGrip<Grip>(site, false, gap++, site.distance));
        for (const GripSite& site : m_sites.nodeSites) {
            const auto grip = makeGrip<Grip>(withoutTangent(site), true, site.index, site.distance);
            // Uses the side direction of the original site, because withoutTangent() replaced it
            // in the copy that the grip was made from.
            standOff(*grip, site.sideDirection);
            offer(grip);
        }
    }

private:
    template <class Grip, class... Arguments>
    ZelRefPtr<ZelGrip> makeGrip(const GripSite& site, Arguments... arguments) {
        ZelRefPtr<ZelGrip> grip(new Grip(&m_factory, &m_curve, arguments...));
        grip->setPoint(site.point);
        grip->setXDirection(site.direction);
        grip->setYDirection(site.sideDirection);
        grip->setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(
            new ZelWorkingPlaneUCS(XoGePlane(site.point, site.direction, site.sideDirection))));
        return grip;
    }

    static void constrain(ZelGrip& grip, ZelGripConstraint* constraint) {
        grip.setConstraint(ZelRefPtr<ZelGripConstraint>(constraint));
    }

    void keepBetween(ZelGrip& grip, const XoGePoint3d& from, const XoGePoint3d& to) {
        // Relies on the directions that makeGrip() has set, so a grip must come from there before
        // it is constrained.
        const XoGeVector3d normal = grip.xDirection().crossProduct(grip.yDirection());
        if (m_sites.isCurved)
            constrain(grip, new ZelGripConstrainToXoDbCurveSegment(&grip, &m_curve, m_sites.zDirection, from, to));
        else
            constrain(grip, new ZelGripConstrainToLineSegment(&grip, from, to, normal));
    }

    template <class Handler>
    void addDimension(ZelGrip& grip, const XoGePoint3d& from, const XoGeVector3d& measureDirection) {
        // The dimension measures along one fixed direction, which would not equal the distance
        // along a curved path.
        if (m_sites.isCurved)
            return;
        constexpr double kGap = 0;
        constexpr uint16_t kNoFlags = 0;
        auto* const set = new ZelGripDimensionsLength(
            &grip, ZelRefPtr<ZelGripDimSetValue>(new Handler(&grip)), from, m_sites.yDirection, m_sites.zDirection,
            m_viewDirection, kGap, kNoFlags, ZelGripDimensionsLength::kEditable | ZelGripDimensionsLength::kFocal);
        set->setMeasureDirection(measureDirection);
        grip.addDimensions(set);
    }

    static void standOff(ZelGrip& grip, const XoGeVector3d& direction) {
        grip.setGlyphDirection(direction);
        grip.setStandsOff(true);
    }

    void offer(const ZelRefPtr<ZelGrip>& grip) {
        if (grip->accept(m_viewDirection))
            m_grips.push_back(grip);
    }

    ZelGripFactory& m_factory;
    ZelDbLayoutCurve& m_curve;
    const Sites& m_sites;
    XoGeVector3d m_viewDirection;
    ZelGripPointArray2& m_grips;
};

}  // namespace

// Answers true whenever straightness cannot be shown: for a base of another type and for one that
// yields no path. A composite path of one piece is judged by that piece, so a polyline with a
// single straight segment is straight, while one with two segments in line counts as curved.
bool isCurvedBaseCurve(const ZelDbLayoutCurve& curve) {
    const XoDbOpened<XoDbCurve> base(curve.baseCurveId());
    const bool canBeStraight =
        xoCast<XoDbLine>(base.get()) || xoCast<XoDbPolyline>(base.get()) || xoCast<ZelDbEntity>(base.get());
    const auto path = canBeStraight ? base->geCurve() : nullptr;
    if (!path)
        return true;
    const auto* const chain = dynamic_cast<const XoGeCompositeCurve3d*>(path.get());
    return (chain && chain->curveCount() == 1 ? chain->curveAt(0) : *path).kind() != XoGeCurveKind::lineSeg;
}

ErrorStatus ZelGripFactoryLayoutCurvePickTData::compute(const XoDbEntity* entity) {
    *this = {};
    const auto* const curve = xoCast<ZelDbLayoutCurve>(entity);
    if (!curve)
        return ErrorStatus::NullObject;
    const auto path = curve->getCurve();
    // Without a path the status is Ok but isValid stays false. That is why createGrips() tests
    // isValid and not the status: the curve gets no grips and no error.
    if (!path)
        return ErrorStatus::Ok;

    mode = curve->layoutMode();
    isCurved = isCurvedBaseCurve(*curve);
    xDirection = curve->xDirection();
    yDirection = curve->yDirection();
    zDirection = curve->zDirection();
    startPoint = path->startPoint();
    endPoint = path->endPoint();

    const double length = path->length();
    // Manual layouts ignore the offsets, so their two offset sites fall on the ends of the path.
    const bool hasOffsets = mode != ZelLayoutMode::Manual;
    startOffsetSite = siteAt(*path, zDirection, hasOffsets ? curve->startOffset() : 0);
    // siteAt() measures from the start, so the end offset is subtracted: a length of 100 with an
    // end offset of 10 gives a distance of 90.
    endOffsetSite = siteAt(*path, zDirection, length - (hasOffsets ? curve->endOffset() : 0));
    // Both directions are reversed together, which leaves their cross product, the normal used by
    // keepBetween(), unchanged.
    endOffsetSite.direction = -endOffsetSite.direction;
    endOffsetSite.sideDirection = -endOffsetSite.sideDirection;

    const std::vector<ZelLayoutNode> nodes = curve->layoutNodes();
    // Nodes beyond the end of the path get no site, so a position in nodeSites can differ from the
    // node's index. With a length of 20 and nodes at 30 and 5, the only site is that of node 1.
    // The index is stored for this reason.
    for (size_t i = 0; i < nodes.size(); ++i)
        if (nodes[i].distance <= length + XoGeContext::gTol.at(endPoint).equalPoint)
            nodeSites.push_back(siteAt(*path, zDirection, nodes[i].distance, static_cast<int32_t>(i)));
    // Needs the node sites and both offset sites, so it comes after them. The distance of
    // endOffsetSite still counts from the start, although its directions are reversed.
    for (const double middle : gapMiddles(nodeSites, startOffsetSite.distance, endOffsetSite.distance))
        addSites.push_back(withoutTangent(siteAt(*path, zDirection, middle)));
    isValid = true;
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripFactoryLayoutCurvePick::createGrips(XoDbEntity* object, double, const XoGeVector3d& viewDirection,
                                                       ZelGripPointArray2& grips) {
    Sites sites;
    if (const ErrorStatus status = sites.compute(object); !sites.isValid)
        return status;
    // The cast cannot give null here: compute() sets isValid only after the same cast has
    // succeeded.
    GripBuilder builder(*this, *xoCast<ZelDbLayoutCurve>(object), sites, viewDirection, grips);
    switch (sites.mode) {
        case ZelLayoutMode::Manual:
            builder.addNodeGrips();
            builder.addAddAndRemoveGrips<ZelGripLayoutCurveManualNodeAddRemove>();
            break;
        case ZelLayoutMode::Repeat:
            builder.addOffsetGrips();
            builder.addSpacingGrip();
            break;
        case ZelLayoutMode::SpaceEvenly:
            builder.addOffsetGrips();
            builder.addAddAndRemoveGrips<ZelGripLayoutCurveSpaceOutNodeAddRemove>();
            break;
    }
    return ErrorStatus::Ok;
}

// Adds no grips and still returns Ok.
ErrorStatus ZelGripFactoryLayoutCurvePick::createGrips2(XoDbEntity*, double, const XoGeVector3d&, ZelGripPointArray2&) {
    return ErrorStatus::Ok;
}

void ZelGripFactoryLayoutCurvePick::gripClasses(XoArray<XoRxClass*>& classes) {
    ZelGripFactory::gripClasses(classes);
    // These are the classes that GripBuilder checks with isGripClassEnabled(); a new kind of grip
    // has to be listed here too.
    for (XoRxClass* const gripClass :
         {ZelGripLayoutCurveOffsetStartAndEnd::desc(), ZelGripLayoutCurveRepeatNodeSpacing::desc(),
          ZelGripLayoutCurveSpaceOutNodeAddRemove::desc(), ZelGripLayoutCurveManualNodeDistance::desc(),
          ZelGripLayoutCurveManualNodeAddRemove::desc()})
        classes.append(gripClass);
}

void addLayoutCurveGrips() {
    auto* const factory = new ZelGripFactoryLayoutCurvePick(kZelCoreName, ZelDbLayoutCurve::desc(), 0);
    // The edit state is set before the factory is handed to the manager.
    factory->setEditState(new ZelEditStateGripPick);
    ZelGripManager::instance().addFactory(factory);
}
