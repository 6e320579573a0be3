/*
 * Spreads nodes along a base curve that belongs to another entity and offers them as numbered
 * places for anchors. The base is opened anew whenever it is needed: getCurve measures it,
 * nodeCountOn and nodeOn turn its length into keys and distances, and nodesOn turns these into
 * points. What m_nodes means depends on the mode. Manual nodes use their stored distances, evenly
 * spaced ones take just their order and keys from it, and repeated ones at most the keys of the
 * first nodes. A key identifies a node for its anchors, so changes to the layout try to preserve
 * keys, with m_lastKey as the source of new ones.
 */
#include "base/layout/LayoutCurve.h"

#include <unordered_map>
#include <unordered_set>

#include "base/anchors/Frames.h"
#include "base/anchors/HostCurve.h"
#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/units/Units.h"
#include "host/db/Opened.h"
#include "system/objects/FlagScope.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbLayoutCurve, ZelDbNodeHost, xorxMake<ZelDbLayoutCurve>, L"ZEL_LAYOUT_CURVE")

namespace {

const ZelStandardRepresentation kCurveRepresentation(
    L"LayoutCurve", ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet,
    [] { return new ZelDbDispRep(L"ZelDbLayoutCurve", ZelDbDispRep::View::Plan); });

constexpr double kDefaultSpacingInInches = 12;
constexpr double kCrossShareOfLength = 0.01;  // from a node to the tips of its cross
// On a base of length 1000 a distance may exceed the end by 0.000001.
constexpr double kLengthRounding = 1e-9;      // relative

// The upper bound keeps out noDistance, which marks a node without a place on the base. NaN fails
// both comparisons and is refused too.
bool isNodeOffset(double value) {
    return value >= 0 && value < ZelGe::noDistance;
}

// The slack applies at the far end alone, where sums of offsets and bays gather rounding errors.
bool liesOn(double length, double distance) {
    return distance >= 0 && distance <= length * (1 + kLengthRounding);
}

// A distance that liesOn accepts can be slightly longer than the curve, so the parameter is held
// to the end of the range.
XoGePoint3d pointAtDistance(const XoGeCurve3d& curve, double distance) {
    const XoGeInterval range = curve.interval();
    return curve.evalPoint(std::min(curve.paramAtLength(range.lowerBound(), distance), range.upperBound()));
}

// Refuses a missing curve, one shrunk to a point and an endless one, since none of them can be
// divided into bays.
bool hasFiniteLength(const XoGeCurve3d* curve) {
    return curve && curve->length() > ZelGe::smallLength && curve->length() < kXoGeEndless;
}

// The centre is in the coordinates of the entity, and the tips have no z part, so the cross lies
// in the entity's own xy plane.
void drawCross(ZelStreamVolo& stream, const XoGePoint3d& centre, double reach) {
    for (const XoGeVector3d& tip : {XoGeVector3d(reach, reach, 0), XoGeVector3d(reach, -reach, 0)})
        stream.drawLineSegment(centre - tip, centre + tip);
}

}  // namespace

// --- The base ---

ErrorStatus ZelDbLayoutCurve::setBaseCurve(XoDbObjectId id) {
    // This has to come before the base is stored, because a ring of layout curves would have no
    // curve at its end to measure.
    if (leadsBackHere(id))
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbCurve> base(id);
    if (!base)
        return base.status();
    if (!hasFiniteLength(base->geCurve().get()))
        return ErrorStatus::InvalidInput;
    // The id is stored first because frameOnBase finds the base through m_baseId.
    const ErrorStatus status = assign(m_baseId, id);
    return status == ErrorStatus::Ok ? returnToBase() : status;
}

// Walks from base to base until it meets a curve that is no layout curve, or a null id. If B lies
// on A, giving A the base B is refused: the walk goes from B to A, which is this curve. The set
// ends the walk in a ring that does not include this curve.
bool ZelDbLayoutCurve::leadsBackHere(XoDbObjectId base) const {
    for (std::unordered_set<XoDbObjectId> seen; !base.isNull() && seen.insert(base).second;) {
        if (base == id())
            return true;
        const XoDbOpened<ZelDbLayoutCurve> next(base);
        base = next ? next->baseCurveId() : XoDbObjectId();
    }
    return false;
}

template <class Read>
auto ZelDbLayoutCurve::readBase(const Read& read) const {
    using Result = decltype(read(std::declval<const XoDbCurve&>()));
    // Reading the base can lead back to this curve when bases form a ring. The inner call then
    // gets an empty result instead of recursing without end. Callers must therefore treat a
    // default Result (null, false or an empty optional) as "no base".
    const XoFlagScope reading(m_isReadingBase);
    if (reading.wasSet())
        return Result();
    const XoDbOpened<XoDbCurve> base(m_baseId);
    // The base is open just for the duration of this call, so a result must not refer to anything
    // inside it.
    return base ? read(*base) : Result();
}

std::unique_ptr<XoGeCurve3d> ZelDbLayoutCurve::getCurve() const {
    std::unique_ptr<XoGeCurve3d> curve = readBase([](const XoDbCurve& base) { return Zel::measuredCurve(base); });
    // Callers need to test for null only; a curve they receive has a usable length.
    return hasFiniteLength(curve.get()) ? std::move(curve) : nullptr;
}

ZelDbLayoutCurve::BaseSize ZelDbLayoutCurve::sizeOf(const XoGeCurve3d* base) {
    // Without a curve the size is the default one, which nodeCountOn takes as having no nodes.
    // That lets nodePoint reject a missing base before it uses the curve.
    return base ? BaseSize{base->length(), base->isClosed()} : BaseSize();
}

ErrorStatus ZelDbLayoutCurve::plane(XoGePlane& plane, int& planarity) const {
    planarity = kNonPlanar;
    // The optional separates a base that could not be read from a status that the base itself
    // returned.
    const auto status = readBase([&](const XoDbCurve& base) { return std::optional(base.plane(plane, planarity)); });
    return status.value_or(ErrorStatus::NotApplicable);
}

// Returns the direction that is up on the base. A base without a plane keeps the present one, and so does one whose
// plane is only known from its points, as far as these allow it.
XoGeVector3d ZelDbLayoutCurve::upOnBase() const {
    XoGePlane found;
    int planarity = kNonPlanar;
    if (plane(found, planarity) != ErrorStatus::Ok || planarity != kPlanar)
        return normal();
    const XoGeVector3d up = found.normal();
    // A normal that equals the z axis of the base's own coordinate system is deliberate and is
    // taken as it is. Otherwise its sign is arbitrary, so it is turned to the side of the present
    // normal: with (0, 0, 1) at present, a found (0, 0, -1) is reversed. The tolerance prevents
    // rounding from flipping a normal that is perpendicular to the present one.
    const bool isOwn =
        readBase([&](const XoDbCurve& base) { return up.isEqualTo(base.getEcs() * XoGeVector3d::kZAxis); });
    return !isOwn && up.dotProduct(normal()) < -XoGeContext::gTol.equalVector ? -up : up;
}

XoGeMatrix3d ZelDbLayoutCurve::frameOnBase() const {
    const auto curve = getCurve();
    // The x axis follows the tangent at the start of the base. Without a curve or a tangent the
    // present frame stays.
    const XoGeVector3d x = curve ? curve->derivative(curve->interval().lowerBound()).normal() : XoGeVector3d();
    if (x.isZeroLength())
        return localToWorld();
    // The up direction need not be perpendicular to the tangent, so its part along x is removed.
    // If nothing is left, the base starts straight up and any perpendicular will do.
    XoGeVector3d z = upOnBase().orthoProject(x).normal();
    if (z.isZeroLength())
        z = x.perpVector();
    return XoGeMatrix3d().setCoordSystem(curve->startPoint(), x, z.crossProduct(x), z);
}

bool ZelDbLayoutCurve::isOnBase() const {
    // Also true when the base cannot be read, as frameOnBase then returns the present frame.
    return Zel::isSameFrame(frameOnBase(), localToWorld());
}

XoGeVector3d ZelDbLayoutCurve::xDirection() const {
    return frameOnBase() * XoGeVector3d::kXAxis;
}

XoGeVector3d ZelDbLayoutCurve::yDirection() const {
    return frameOnBase() * XoGeVector3d::kYAxis;
}

XoGeVector3d ZelDbLayoutCurve::zDirection() const {
    return frameOnBase() * XoGeVector3d::kZAxis;
}

void ZelDbLayoutCurve::relations(ZelRelations& out) const {
    ZelDbNodeHost::relations(out);
    if (!m_baseId.isNull())
        out.append({m_baseId, ZelRelationKind::AnchorHost});
}

void ZelDbLayoutCurve::follow(XoDbObjectId) {
    noteChangedSource();
    returnToBase();
}

// --- The layout ---

ErrorStatus ZelDbLayoutCurve::setLayoutMode(ZelLayoutMode mode) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok || mode == m_mode)
        return status;
    // Fixes the nodes as the old mode shows them, because repeated and evenly spaced nodes have no
    // current distances in m_nodes. If the base gives no nodes at the moment, the stored ones are
    // kept.
    if (std::vector<ZelLayoutNode> present = layoutNodes(); !present.empty())
        m_nodes = std::move(present);
    // Repeated nodes can have keys that were counted on and never stored. Without this step a
    // later node could receive one of them again.
    for (const ZelLayoutNode& node : m_nodes)
        m_lastKey = std::max(m_lastKey, node.key);
    if (mode == ZelLayoutMode::Repeat) {
        // The mode must change first: takeKeysByPlace does nothing in another mode, and it asks
        // layoutNodes for the new places.
        m_mode = mode;
        takeKeysByPlace(std::move(m_nodes));
    } else if (mode == ZelLayoutMode::SpaceEvenly)
        std::stable_sort(m_nodes.begin(), m_nodes.end(), [](auto a, auto b) { return a.distance < b.distance; });
    m_mode = mode;
    return ErrorStatus::Ok;
}

// Gives repeated nodes the keys of the former nodes at their places. Former nodes at 0, 5 and 10
// with keys 1, 2 and 3, replaced by nodes at 0, 10, 20 and 30, give the keys 1, 3, 5 and 4: the
// third node cannot use its usual 3, which is taken, and gets a new key. m_lastKey must not be
// below any former key on entry.
void ZelDbLayoutCurve::takeKeysByPlace(std::vector<ZelLayoutNode> former) {
    if (m_mode != ZelLayoutMode::Repeat || assertWritable() != ErrorStatus::Ok)
        return;
    // With no stored keys, layoutNodes returns the usual ones.
    m_nodes.clear();
    std::vector<ZelLayoutNode> nodes = layoutNodes();
    std::ranges::sort(former, {}, &ZelLayoutNode::distance);
    const double tolerance = kLengthRounding * (baseLength() + m_spacing);
    std::unordered_set<int32_t> formerKeys;
    for (const ZelLayoutNode& node : former)
        formerKeys.insert(node.key);
    // New keys must also stay clear of the usual keys of the nodes.
    m_lastKey = std::max(m_lastKey, static_cast<int32_t>(nodes.size()));

    // Between the nodes that stay, the others keep their order along the curve.
    auto next = former.cbegin();
    size_t done = 0;
    // Fills the nodes before end with the former keys before formerEnd, in order. When these run
    // out, a node keeps its usual key unless a former node had it.
    const auto takeKeysUpTo = [&](size_t end, auto formerEnd) {
        for (; done < end; ++done)
            if (next != formerEnd)
                nodes[done].key = (next++)->key;
            else if (formerKeys.contains(nodes[done].key))
                nodes[done].key = ++m_lastKey;
    };
    for (size_t i = 0; i < nodes.size(); ++i) {
        // Searching from next on means that a former node is matched at most once and that the
        // order along the curve is kept.
        const auto there =
            std::lower_bound(next, former.cend(), nodes[i].distance - tolerance,
                             [](const ZelLayoutNode& node, double distance) { return node.distance < distance; });
        if (there == former.cend() || there->distance > nodes[i].distance + tolerance)
            continue;
        takeKeysUpTo(i, there);
        nodes[done++].key = there->key;
        // Former nodes skipped here had no new node to go to, and their keys are given up.
        next = there + 1;
    }
    takeKeysUpTo(nodes.size(), former.cend());
    // Keys that simply run 1, 2, 3 need no storage, so m_nodes then stays empty.
    const auto isUsual = [&](const ZelLayoutNode& node) { return node.key == &node - nodes.data() + 1; };
    if (!std::ranges::all_of(nodes, isUsual))
        m_nodes = std::move(nodes);
}

bool ZelDbLayoutCurve::hasRoomBetween(double startOffset, double endOffset) const {
    const double length = baseLength();
    // Without a measurable base there is nothing to compare with, and the offsets are accepted.
    return length <= 0 || liesOn(length, startOffset + endOffset);
}

ErrorStatus ZelDbLayoutCurve::setStartOffset(double offset) {
    // Checks the offset by itself. If both offsets together exceed the base, nodeCountOn returns
    // no nodes outside manual mode.
    return isNodeOffset(offset) ? assign(m_startOffset, offset) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelDbLayoutCurve::setEndOffset(double offset) {
    return isNodeOffset(offset) ? assign(m_endOffset, offset) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelDbLayoutCurve::setSpacing(double spacing) {
    if (!isNodeOffset(spacing) || spacing == 0)
        return ErrorStatus::InvalidInput;
    // There is one node more than there are bays, so 99,999 bays are the most that fit the limit
    // of 100,000 nodes.
    if (Zel::wholeBays(baseLength() - m_startOffset - m_endOffset, spacing) >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    return assign(m_spacing, spacing);
}

ErrorStatus ZelDbLayoutCurve::copyLayoutFrom(const ZelDbLayoutCurve& other) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_mode = other.m_mode;
    m_startOffset = other.m_startOffset;
    m_endOffset = other.m_endOffset;
    m_spacing = other.m_spacing;
    m_nodes = other.m_nodes;
    // Must go with the nodes, or addNode could hand out a key that a copied node already has.
    m_lastKey = other.m_lastKey;
    return ErrorStatus::Ok;
}

size_t ZelDbLayoutCurve::nodeCountOn(double length) const {
    // Manual nodes are counted even where they lie beyond the base; nodesOn and nodePoint leave
    // those out.
    if (length <= 0 || (m_mode != ZelLayoutMode::Manual && !liesOn(length, m_startOffset + m_endOffset)))
        return 0;
    if (m_mode != ZelLayoutMode::Repeat)
        return m_nodes.size();
    // With length 100, offsets of 5 and spacing 30, the room of 90 holds 3 bays and so 4 nodes.
    // The limit is applied before the conversion, because the base can have grown since setSpacing
    // and the number of bays can exceed an integer.
    const double bays = Zel::wholeBays(length - m_startOffset - m_endOffset, m_spacing);
    return static_cast<size_t>(std::clamp(bays + 1, 1.0, double{Zel::kMaxLayoutLines}));
}

// The index must be below nodeCountOn for the same base, which also ensures that m_nodes is not
// empty where its size is reduced by one.
ZelLayoutNode ZelDbLayoutCurve::nodeOn(const BaseSize& base, size_t index) const {
    if (m_mode == ZelLayoutMode::Manual)
        return m_nodes[index];
    const double room = base.length - m_startOffset - m_endOffset;
    const auto position = static_cast<double>(index);
    if (m_mode == ZelLayoutMode::Repeat) {
        // Nodes past the stored keys are numbered on from firstOtherKey; nodePoint reverses this
        // calculation.
        const int32_t key = index < m_nodes.size() ? m_nodes[index].key
                                                   : firstOtherKey() + static_cast<int32_t>(index - m_nodes.size());
        // wholeBays allows for rounding, so the last node could otherwise land slightly past the
        // end offset.
        return {key, m_startOffset + std::min(position * m_spacing, room)};
    }
    // On a closed base without offsets the start and end are one point, and a node at each would
    // coincide. Four nodes on a length of 100 then stand at 0, 25, 50 and 75, but on an open base
    // at 0, 33.3, 66.7 and 100. A single node on an open base goes to the middle.
    const bool goesRound = base.isClosed && room >= base.length * (1 - kLengthRounding);
    const auto bays = static_cast<double>(goesRound ? m_nodes.size() : m_nodes.size() - 1);
    return {m_nodes[index].key, m_startOffset + (bays > 0 ? room * position / bays : room / 2)};
}

std::vector<ZelLayoutNode> ZelDbLayoutCurve::layoutNodes() const {
    return layoutNodesOn(baseSize());
}

std::vector<ZelLayoutNode> ZelDbLayoutCurve::layoutNodesOn(const BaseSize& base) const {
    std::vector<ZelLayoutNode> all(nodeCountOn(base.length));
    for (size_t i = 0; i < all.size(); ++i)
        all[i] = nodeOn(base, i);
    return all;
}

std::optional<ZelLayoutNode> ZelDbLayoutCurve::nodeAtIndex(int32_t index) const {
    // The size is read once, so that the count and the node refer to the same state of the base.
    const BaseSize base = baseSize();
    if (index < 0 || static_cast<size_t>(index) >= nodeCountOn(base.length))
        return std::nullopt;
    return nodeOn(base, static_cast<size_t>(index));
}

ErrorStatus ZelDbLayoutCurve::addNode(double distance) {
    if (m_mode == ZelLayoutMode::Repeat)
        return ErrorStatus::NotApplicable;
    if (!liesOn(baseLength(), distance) || m_nodes.size() >= Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    const ErrorStatus status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    auto next = m_nodes.end();  // manual nodes stay in the order in which they were added
    // Evenly spaced nodes ascend, so stepping back over those beyond the distance finds the place.
    // Between nodes at 0, 50 and 100, a new one at 60 becomes the third, and the four then stand
    // at 0, 33.3, 66.7 and 100. The stored distances cannot be used here, as this mode does not
    // update them.
    if (m_mode == ZelLayoutMode::SpaceEvenly)
        next -= std::ranges::count_if(layoutNodes(), [&](auto node) { return node.distance > distance; });
    m_nodes.insert(next, {++m_lastKey, distance});
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbLayoutCurve::removeNode(int32_t index) {
    if (m_mode == ZelLayoutMode::Repeat)
        return ErrorStatus::NotApplicable;
    if (!nodeAtIndex(index))
        return ErrorStatus::OutOfRange;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_nodes.erase(m_nodes.begin() + index);
    return status;
}

ErrorStatus ZelDbLayoutCurve::setNodeCount(int32_t count) {
    if (m_mode != ZelLayoutMode::SpaceEvenly)
        return ErrorStatus::NotApplicable;
    if (count < 0 || count > Zel::kMaxLayoutLines)
        return ErrorStatus::OutOfRange;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Nodes are dropped from the end. Added ones count on from the highest key before them, not
    // from m_lastKey, so going from keys 1 to 5 down to three nodes and back restores 4 and 5.
    m_nodes.resize(static_cast<size_t>(count));
    int32_t highest = kNone;
    for (ZelLayoutNode& node : m_nodes) {
        if (node.key == kNone)
            node.key = highest + 1;
        highest = std::max(highest, node.key);
    }
    m_lastKey = std::max(m_lastKey, highest);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbLayoutCurve::moveNode(const ZelLayoutNode& node, const XoGePoint3d& point) {
    const auto curve = getCurve();
    if (!curve || m_mode != ZelLayoutMode::Manual)
        return ErrorStatus::NotApplicable;
    // The caller has a copy of the node, so the stored one is found by its key; the distance in
    // the copy plays no part.
    const auto stored = std::find_if(m_nodes.begin(), m_nodes.end(), [&](auto one) { return one.key == node.key; });
    if (stored == m_nodes.end())
        return ErrorStatus::KeyNotFound;
    return assign(stored->distance, curve->length(curve->interval().lowerBound(), curve->paramOf(point)));
}

// --- The nodes as places for anchors ---

std::vector<ZelDbLayoutCurve::PlacedNode> ZelDbLayoutCurve::nodesOn(const XoGeCurve3d& base) const {
    std::vector<PlacedNode> placed;
    const BaseSize size = sizeOf(&base);
    for (const ZelLayoutNode& node : layoutNodesOn(size))
        if (liesOn(size.length, node.distance))
            placed.push_back({node, pointAtDistance(base, node.distance)});
    return placed;
}

std::vector<ZelDbLayoutCurve::PlacedNode> ZelDbLayoutCurve::placedNodes() const {
    const auto curve = getCurve();
    return curve ? nodesOn(*curve) : std::vector<PlacedNode>();
}

ErrorStatus ZelDbLayoutCurve::putNodesBack(const std::vector<PlacedNode>& former) {
    const auto base = ZelHostCurve::ofBase(m_baseId);
    if (!base)
        return ErrorStatus::NotApplicable;
    // Former nodes are compared by key with the present ones, after the base has changed.
    std::unordered_map<int32_t, XoGePoint3d> present;
    for (const PlacedNode& placed : placedNodes())
        present.emplace(placed.node.key, placed.point);
    const bool haveStayed = std::ranges::all_of(former, [&](const PlacedNode& placed) {
        const auto now = present.find(placed.node.key);
        // A node that has lost its point counts as unmoved if the base no longer passes through
        // its old place. If it still does, the node has to be put back there.
        return now == present.end() ? !base->contains(placed.point)
                                    : now->second.isEqualTo(placed.point, XoGeContext::gTol.at(placed.point));
    });
    if (haveStayed)
        return ErrorStatus::Ok;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Regular spacing cannot hold nodes at arbitrary places, so the layout becomes manual and
    // starts from the former nodes.
    if (std::exchange(m_mode, ZelLayoutMode::Manual) != ZelLayoutMode::Manual) {
        m_nodes.clear();
        for (const PlacedNode& placed : former)
            m_nodes.push_back(placed.node);
    }
    // Both lists are walked together, so former must be in the order of m_nodes, as placedNodes
    // returns it.
    auto next = former.begin();
    for (ZelLayoutNode& node : m_nodes) {
        if (next == former.end() || next->node.key != node.key)
            continue;  // it had no point before either
        const XoGePoint3d& point = next++->point;
        // A node whose place is gone keeps its key and its position in the list, but noDistance
        // leaves it without a point.
        node.distance = base->contains(point) ? base->distanceOf(point) : ZelGe::noDistance;
        m_lastKey = std::max(m_lastKey, node.key);
    }
    return ErrorStatus::Ok;
}

void ZelDbLayoutCurve::followStretch(const ZelHostCurve& formerBase, const ZelHostCurve& base) {
    if (m_mode != ZelLayoutMode::Manual || assertWritable() != ErrorStatus::Ok)
        return;
    for (ZelLayoutNode& node : m_nodes) {
        // A node beyond an end moves as far as that end does. If the end of a base of length 10
        // moves to 15, a node at 12 goes to 17.
        const double onBase = std::clamp(node.distance, 0.0, formerBase.length());
        node.distance += base.distanceAfter(formerBase, onBase) - onBase;
    }
}

int32_t ZelDbLayoutCurve::nodeAt(const XoGePoint3d& point) const {
    std::vector<PlacedNode> placed = placedNodes();
    if (placed.empty())
        return kNone;
    // Copied, because the sort below rearranges the elements.
    const PlacedNode nearest = *std::min_element(placed.begin(), placed.end(), [&](const auto& a, const auto& b) {
        return a.point.distanceTo(point) < b.point.distanceTo(point);
    });

    // Manual nodes can be in any order, and bays exist only between neighbours along the curve.
    std::sort(placed.begin(), placed.end(), [](auto& a, auto& b) { return a.node.distance < b.node.distance; });
    double smallestBay = baseLength();
    // Nodes that coincide are passed over, since a bay of almost no length would leave nodes with
    // hardly any reach.
    for (size_t i = 1; i < placed.size(); ++i)
        if (const double bay = placed[i].node.distance - placed[i - 1].node.distance; bay > ZelGe::smallLength)
            smallestBay = std::min(smallestBay, bay);
    return nearest.point.distanceTo(point) <= nodeReach(smallestBay, nearest.point) ? nearest.node.key : kNone;
}

ErrorStatus ZelDbLayoutCurve::nodes(XoArray<int32_t>& numbers) const {
    for (const PlacedNode& placed : placedNodes())
        numbers.append(placed.node.key);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbLayoutCurve::nodePoint(int32_t number, XoGePoint3d& point) const {
    const auto curve = getCurve();
    const BaseSize base = sizeOf(curve.get());
    // Finds the index from the key without building all the nodes, which can be very many.
    const auto stored = std::find_if(m_nodes.begin(), m_nodes.end(), [&](auto node) { return node.key == number; });
    auto index = static_cast<size_t>(stored - m_nodes.begin());
    // Reverses the numbering in nodeOn: with three stored keys, firstOtherKey() + 2 is index 5. A
    // lower unknown key becomes SIZE_MAX and fails the test below. In the other modes an unknown
    // key leaves the index at the size of m_nodes, which fails too.
    if (m_mode == ZelLayoutMode::Repeat && stored == m_nodes.end())
        index = number >= firstOtherKey() ? index + static_cast<size_t>(number - firstOtherKey()) : SIZE_MAX;
    if (index >= nodeCountOn(base.length) || !liesOn(base.length, nodeOn(base, index).distance))
        return ErrorStatus::KeyNotFound;
    point = pointAtDistance(*curve, nodeOn(base, index).distance);
    return ErrorStatus::Ok;
}

// --- As an entity ---

const wchar_t* ZelDbLayoutCurve::layerKeyName() const {
    return L"LAYOUTCURVE";
}

void ZelDbLayoutCurve::initFromDatabase(XoDbDatabase* db) {
    ZelDbNodeHost::initFromDatabase(db);
    // In a drawing in millimetres this is 304.8.
    if (db)
        m_spacing = Zel::convertUnits(kDefaultSpacingInInches, Zel::kInch, zelBaseUnitCode(db));
}

void ZelDbLayoutCurve::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    const std::shared_ptr<XoGeCurve3d> curve = getCurve();
    if (!curve)
        return;
    // The function holds its own copies of the points and the matrix and shares the curve, so it
    // can draw without opening the base again. Points on the base are in world coordinates and the
    // stream takes local ones.
    items.push_back(
        std::make_unique<ZelDispItem>(id(), L"Nodes", ZelMarker::kFirstComponent,
                                      [curve, placed = placedNodes(), toLocal = worldToLocal()](ZelStreamVolo& stream) {
                                          const double reach = curve->length() * kCrossShareOfLength;
                                          for (const PlacedNode& node : placed)
                                              drawCross(stream, toLocal * node.point, reach);
                                          // Without nodes the base itself is drawn, so that there
                                          // is still something to see and select.
                                          if (placed.empty()) {
                                              stream.pushModelTransform(toLocal);
                                              stream.drawCurve(*curve);
                                              stream.popModelTransform();
                                          }
                                      }));
}

void ZelDbLayoutCurve::scaleSizes(double factor) {
    // Offsets, spacing and distances scale together, so on a base scaled by the same factor the
    // nodes keep their number and relative places.
    for (double* const value : {&m_startOffset, &m_endOffset, &m_spacing})
        *value *= factor;
    for (ZelLayoutNode& node : m_nodes)
        node.distance *= factor;
}

ErrorStatus ZelDbLayoutCurve::fileOut(XoDbDwgFiler* filer) const {
    ZelDbNodeHost::fileOut(filer);
    // fileIn reads the values in exactly this order.
    ZelClassVersion::write(filer, 1);
    filer->writeSoftPointerId(m_baseId);
    filer->writeInt32(static_cast<int32_t>(m_mode));
    for (const double value : {m_startOffset, m_endOffset, m_spacing})
        filer->writeDouble(value);
    filer->writeInt32(m_lastKey);
    filer->writeCount(m_nodes.size());
    for (const ZelLayoutNode& node : m_nodes) {
        filer->writeInt32(node.key);
        filer->writeDouble(node.distance);
    }
    return filer->status();
}

ErrorStatus ZelDbLayoutCurve::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbNodeHost::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readSoftPointerId(m_baseId);
    if (const ErrorStatus status = Zel::readLayoutMode(*filer, m_mode); status != ErrorStatus::Ok)
        return status;
    for (double* const value : {&m_startOffset, &m_endOffset, &m_spacing})
        filer->readDouble(*value);
    filer->readInt32(m_lastKey);
    size_t count = 0;
    // The count must be known to be good before it sets the size of the list.
    if (const ErrorStatus status = filer->readCount(count); status != ErrorStatus::Ok)
        return status;
    m_nodes.resize(count);
    for (ZelLayoutNode& node : m_nodes) {
        filer->readInt32(node.key);
        filer->readDouble(node.distance);
    }
    // Written as conditions that must hold, so that NaN also counts as damage. A spacing of zero
    // would give no number of bays.
    const bool isSound = m_startOffset >= 0 && m_endOffset >= 0 && m_spacing > 0;
    return isSound ? filer->status() : ErrorStatus::DamagedDrawing;
}
