/*
 * Sets up a grip for editing: its working plane, directions and glyph, and the list of modes the
 * user can switch between. addEditModes finds the grip's segment in the placed profile, sets the
 * directions and then adds the modes that suit a vertex, a line or an arc. Each mode takes its
 * texts from a table and gets a constraint and, for offsets, dimensions. The directions must be
 * set before the modes are added, because constraints and dimensions are built from them.
 */
#include "profiles/grips/ProfileGripModes.h"

#include <span>

#include "grips/GripEditModeSwitch.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/constraints/ConstrainToLine.h"
#include "grips/constraints/ConstrainToRadialRay.h"
#include "grips/dimensions/DimensionsLength.h"
#include "profiles/grips/GripFactoryProfile.h"
#include "profiles/grips/GripProfile.h"
#include "profiles/grips/ProfileEdits.h"
#include "profiles/grips/ProfileGripTexts.h"
#include "util/text/CoreTexts.h"

namespace {

using Edge = ZelGripProfileEdge;
using Vertex = ZelGripProfileVertex;
namespace Text = ZelProfileGripText;
using ZelProfileEdits::Place;

// A row is found by its mode number and not by its position, so the order of the rows in the
// tables doesn't matter.
struct ModeText {
    int32_t mode, name, description = 0;  // `name` and `description` are numbers of texts; 0 means no text
    bool hidesDimensions = false;
};
constexpr ModeText kVertexModes[] = {
    {Vertex::kMove, Text::kMove, Text::kToRemoveOrMoveWithEdges},
    {.mode = Vertex::kRemove, .name = Text::kRemove, .hidesDimensions = true},
    {Vertex::kOffsetEdges, Text::kMoveWithEdges, Text::kToMoveAlone},
};
// One table serves lines and arcs; addLineModes and addArcModes each use their own part of it, and
// both use kOffsetRing.
constexpr ModeText kEdgeModes[] = {
    {Edge::kOffsetLine, Text::kOffset, Text::kLineToAddVertex},
    {Edge::kSplitLine, Text::kAddVertex, Text::kLineToMakeArc},
    {Edge::kConvertToArc, Text::kMakeArc, Text::kLineToOffsetAllEdges},
    {Edge::kOffsetArc, Text::kOffset, Text::kArcToBend},
    {Edge::kBendArc, Text::kBend, Text::kArcToStraightenOrAddVertex},
    {.mode = Edge::kStraighten, .name = Text::kStraighten, .hidesDimensions = true},
    {Edge::kSplitArc, Text::kAddVertex, Text::kArcToOffsetAllEdges},
    {Edge::kOffsetRing, Text::kOffsetAllEdges, Text::kToOffsetOneEdge},
};

// Creates the mode switch, installs it on the grip at once and then fills it. It is a helper for
// the time of the setup and keeps only a plain pointer to the switch.
class ModeList {
public:
    ModeList(ZelGrip& grip, std::span<const ModeText> texts)
        : m_modes(new ZelGripEditModeSwitch(&grip)), m_texts(texts) {
        grip.setEditModeSwitch(m_modes);
    }
    void add(int32_t number, const ZelRefPtr<ZelGripConstraint>& constraint,
             std::initializer_list<ZelGripDimensions*> dimensions = {}) {
        // Every number passed to add() needs a row in the table, because the result is used
        // without a test.
        const auto text =
            std::find_if(m_texts.begin(), m_texts.end(), [&](const ModeText& each) { return each.mode == number; });
        auto mode = std::make_unique<ZelGripEditMode>();
        mode->setName(zelText(text->name));
        if (text->description)
            mode->setDescription(zelText(text->description));
        mode->setHidesDimensions(text->hidesDimensions);
        mode->setConstraint(constraint);
        // The list can hold null, which is what newParallelDimensions returns when there is
        // nothing to show.
        for (ZelGripDimensions* const set : dimensions)
            mode->addDimensions(set);
        m_modes->takeMode(number, std::move(mode));
    }

private:
    ZelGripEditModeSwitch* m_modes;
    std::span<const ModeText> m_texts;
};

// The result has the length that the matrix gives it, so callers that need a unit vector normalize
// it.
XoGeVector3d toWorld(const ZelPlacedProfile& placed, const XoGeVector2d& direction) {
    return placed.toWorld * XoGeVector3d(direction.x, direction.y, 0);
}

void setWorkingPlane(ZelGrip& grip, const ZelPlacedProfile& placed) {
    const XoGePlane plane(grip.point(), placed.xAxis, placed.yAxis);
    grip.setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(new ZelWorkingPlaneUCS(plane)));
}

// A vertex can only be removed if the remaining segments still enclose an area.
bool offersRemoval(const ZelGeProfile& profile, const Place& vertex) {
    const int count = profile.segmentCount();
    // Removing a vertex joins its two segments. Of three segments, that leaves the joined one and
    // the next one, and two straight lines between the same ends enclose nothing. If the next one
    // is an arc, there is still an area.
    return count > 3 || (count == 3 && vertex.next().isArc());
}
bool offersStraightening(const Place& arc) {
    // In a ring of two segments, straightening one while the other is a line would put both on the
    // same chord.
    return arc.ring->segmentCount() != 2 || arc.next().isArc();
}

// ---- dimensions of edges ----

ZelGripDimensions* newOffsetDimensions(Edge& grip, const ZelPlacedProfile& placed) {
    using Length = ZelGripDimensionsLength;
    auto* const set =
        new Length(&grip, ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValueEdgeStretchOffset(&grip)), grip.point(),
                   grip.xDirection(), placed.zAxis, placed.viewDirection, 0, 0, Length::kEditable | Length::kFocal);
    // Measures along offsetDirection, so that a typed value and a drag mean the same distance.
    // That direction must have its final value before this is called.
    set->setMeasureDirection(grip.offsetDirection);
    return set;
}

// Returns null if the neighbours are perpendicular to the edge, because the dimension would only repeat the offset.
ZelGripDimensions* newParallelDimensions(Edge& grip, const ZelPlacedProfile& placed, const Place& edge) {
    using Length = ZelGripDimensionsLength;
    XoGeVector2d direction;
    if (!ZelGripFactoryProfile::adjacentSegmentsParallel(*edge.ring, edge.index, direction) ||
        toWorld(placed, direction).isEqualTo(-grip.offsetDirection))
        return nullptr;
    // The typed value and updateParallelDimensions read this direction and the end vector below,
    // so both are set along with the dimensions. If there are none, they keep their former values.
    grip.parallelDirection = toWorld(placed, direction).normal();
    const XoGePoint2d& end = edge.segment().end();
    grip.endVertexVector = placed.toWorld * XoGePoint3d(end.x, end.y, 0) - grip.point();
    XoGeVector3d aside = grip.parallelDirection.crossProduct(placed.zAxis);
    // Turns the vector to the side where the segment ends. With parallelDirection (0, 1, 0) and
    // the z axis (0, 0, 1) it starts as (1, 0, 0); for an end at (-5, 0, 0) from the grip it
    // becomes (-1, 0, 0).
    if (aside.dotProduct(grip.endVertexVector) < 0)
        aside = -aside;
    auto* const set =
        new Length(&grip, ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValueEdgeStretchParallel(&grip)), grip.point(),
                   grip.point(), aside, placed.zAxis, placed.viewDirection, 0, 0, Length::kEditable);
    set->setMeasureDirection(grip.parallelDirection);
    return grip.parallelDimensions = set;
}

// ---- modes of edges ----

void addLineModes(Edge& grip, const ZelPlacedProfile& placed, const Place& edge) {
    // The constraint the grip already has is kept for the modes in which the point moves freely;
    // offsets are held to the line along offsetDirection.
    const ZelRefPtr<ZelGripConstraint> plane = grip.constraint(),
                                       across(new ZelGripConstrainToLine(&grip, grip.offsetDirection));
    ModeList modes(grip, kEdgeModes);
    modes.add(Edge::kOffsetLine, across,
              {newOffsetDimensions(grip, placed), newParallelDimensions(grip, placed, edge)});
    modes.add(Edge::kSplitLine, plane);
    modes.add(Edge::kConvertToArc, plane);
    // The ring offset gets a dimension set of its own and doesn't share the one of the first mode.
    if (grip.offersRingOffset())
        modes.add(Edge::kOffsetRing, across, {newOffsetDimensions(grip, placed)});
}

void addArcModes(Edge& grip, const ZelPlacedProfile& placed, const Place& edge) {
    XoGeCircArc2d arc;
    // The result needs no test, because the caller has checked that the segment is an arc.
    edge.segment().toCircArc(arc);
    const XoGePoint3d centre = placed.toWorld * XoGePoint3d(arc.center().x, arc.center().y, 0);
    const XoGeVector3d outward = (grip.point() - centre).normal();
    // A positive distance has to lead to the right of the segment's direction, as in
    // ZelProfileEdits::distanceFrom. On a clockwise arc that is towards the centre, so dragging
    // the grip outwards by 2 gives a distance of -2.
    grip.offsetDirection = arc.isClockwise() ? -outward : outward;

    const ZelRefPtr<ZelGripConstraint> plane = grip.constraint(),
                                       radius(new ZelGripConstrainToRadialRay(&grip, centre, outward, placed.zAxis));
    ModeList modes(grip, kEdgeModes);
    modes.add(Edge::kOffsetArc, radius, {newOffsetDimensions(grip, placed)});
    modes.add(Edge::kBendArc, plane);
    // Offered only if the ring would still enclose an area. The other modes don't depend on the
    // neighbours.
    if (offersStraightening(edge))
        modes.add(Edge::kStraighten, plane);
    modes.add(Edge::kSplitArc, plane);
    if (grip.offersRingOffset())
        modes.add(Edge::kOffsetRing, radius, {newOffsetDimensions(grip, placed)});
}

}  // namespace

void addEditModes(Vertex& grip, const ZelPlacedProfile& placed) {
    // The grip must have been made from this very profile, because the result of the search is
    // used without a test.
    const Place vertex = *ZelProfileEdits::find(placed.profile, grip.segmentNumber());
    setWorkingPlane(grip, placed);
    grip.setXDirection(placed.xAxis);
    grip.setYDirection(placed.yAxis);
    // The glyph points into the corner.
    const XoGeVector3d back = -toWorld(placed, vertex.previous().edge().directionAt(1));
    const XoGeVector3d onward = toWorld(placed, vertex.segment().edge().directionAt(0));
    // Turning by half the angle gives the direction midway between the two edges. It also works
    // for edges in a straight line: they are 180 degrees apart and the glyph stands at 90 degrees
    // to both, whereas adding the two vectors would give zero.
    grip.setGlyphDirection(back.rotateBy(back.angleTo(onward, placed.zAxis) / 2, placed.zAxis));

    const ZelRefPtr<ZelGripConstraint> plane = grip.constraint();
    ModeList modes(grip, kVertexModes);
    modes.add(Vertex::kMove, plane);
    // The check is made now, for the profile as it was when the modes were set up, and not during
    // the drag.
    if (offersRemoval(placed.profile, vertex))
        modes.add(Vertex::kRemove, plane);
    modes.add(Vertex::kOffsetEdges, plane);
}

void addEditModes(Edge& grip, const ZelPlacedProfile& placed) {
    const Place edge = *ZelProfileEdits::find(placed.profile, grip.segmentNumber());
    setWorkingPlane(grip, placed);
    // Taken at the middle of the segment, where the grip sits; for an arc this is the tangent
    // there.
    const XoGeVector2d direction = edge.segment().edge().directionAt(0.5);
    const XoGeVector3d along = toWorld(placed, direction);
    grip.setXDirection(along);
    // If the edge points along the view direction, the cross product would be zero and give no
    // direction, so the edge's own direction is used.
    grip.setYDirection(along.isParallelTo(placed.viewDirection) ? along : placed.viewDirection.crossProduct(along));
    // The minus sign selects the right side of the segment: (1, 0) gives (0, -1). For a
    // counterclockwise outline that is the outside.
    grip.offsetDirection = -toWorld(placed, direction.perpVector()).normal();
    grip.setGlyphDirection(grip.offsetDirection);
    // Comes last because both functions read the directions set above; addArcModes also replaces
    // offsetDirection with one taken from the arc's centre.
    if (edge.segment().isArc())
        addArcModes(grip, placed, edge);
    else
        addLineModes(grip, placed, edge);
}
