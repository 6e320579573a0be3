// Commands that cut and combine polygons. Shapes are combined in the coordinates of the first polygon. If that one is
// to be replaced, it becomes the first area of the result, so that it keeps all that refers to it. Only tags that stand
// in another area go over to that one. New polygons copy its properties.
#include "base/anchors/TagAnchor.h"
#include "base/data/Append.h"
#include "base/entity/AnchorableEntity.h"
#include "base/geometry/Meetings.h"
#include "base/profiles/Polygon.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/relations/FollowingOrder.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gs/Screen.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/view/ClickInPlane.h"
#include "util/view/Highlight.h"

using Volo::ErrorStatus;
using namespace ZelPolygon;

namespace {

// polygonOp offers these keywords and runs the method of the chosen one. A new operation needs a
// row here and its texts in PolygonTexts.h.
constexpr ZelKeywordCommand kOperationKeywords[] = {
    {L"Divide", Keyword::kDivide, &ZelUiCmdPolygon::polygonOpDivide},
    {L"Join", Keyword::kJoin, &ZelUiCmdPolygon::polygonOpJoin},
    {L"Subtract", Keyword::kSubtract, &ZelUiCmdPolygon::polygonOpSubtract},
    {L"Intersect", Keyword::kIntersect, &ZelUiCmdPolygon::polygonOpIntersect},
    {L"Trim", Keyword::kTrim, &ZelUiCmdPolygon::polygonOpTrim},
};

// Allows for corners that a file has rounded. Far from the world's origin, this also allows for the rounding of what is
// moved into the polygon's coordinates.
XoGeTol toleranceOf(const ZelDbPolygon& polygon) {
    // The tolerance starts at the value for the polygon's location and can only grow from there:
    // with 0.000001 at the start and a ring rounded to 0.0001, the result is 0.0001. The polygon
    // must have a profile, which the callers check before they call this.
    XoGeTol tolerance = XoGeContext::gTol.at(polygon.location());
    const auto profile = polygon.profile();
    for (int i = 0; i < profile->ringCount(); ++i)
        tolerance.equalPoint = std::max(tolerance.equalPoint, zelRoundingOf(profile->ringAt(i)->edges()));
    return tolerance;
}

// --- Questions ---

struct Line {
    XoGePoint3d from, to;  // In the UCS.

    // Commands have to test this before they use the line as a cut, because two equal points give
    // it no direction.
    bool isPoint() const { return Zel::ucsToWcs(from).isEqualTo(Zel::ucsToWcs(to)); }
    // Brings both points into the plane of the polygon, where its profile is defined. The line
    // runs from the first point to the second, and that direction decides which side partLeftOf
    // takes as left.
    XoGeLine2d within(const ZelDbPolygon& polygon) const {
        const XoGeMatrix3d frame = polygon.localToWorld();
        return {Zelu::clickInPlane(Zel::ucsToWcs(from), frame), Zelu::clickInPlane(Zel::ucsToWcs(to), frame)};
    }
};

bool askLine(Text first, Text second, Line& line) {
    ZelUiPrPoint from(zelText(first));
    if (from.go() != PromptResult::Value)
        return false;
    ZelUiPrPoint to(zelText(second), {}, from.point());
    if (to.go() != PromptResult::Value)
        return false;
    // Set only when both points are known, so a cancelled prompt leaves the caller's line as it
    // was.
    line = {from.point(), to.point()};
    return true;
}

// Shows the line until this object is destroyed.
class ShownLine {
public:
    explicit ShownLine(const Line& line) : m_line(line) { draw(); }
    ~ShownLine() { draw(); }  // Drawing the line again removes it.
    // A copy would draw once more when it is destroyed. With exclusive-or drawing, an odd number
    // of draws leaves the line on the screen.
    ShownLine(const ShownLine&) = delete;
    ShownLine& operator=(const ShownLine&) = delete;

private:
    void draw() const { xoedGrDraw(m_line.from, m_line.to, XoGsScreen::kExclusiveOr, 1); }
    Line m_line;
};

// Two polygons that a command combines.
struct Pair {
    XoDbObjectId first, second;
    bool erases = false;  // The answer to the erase prompt; false if it was not asked.
};

struct PairMessages {
    Text first, second, same;
    // Left out, it is 0, which is not the number of any text in the enum, so askPair can test it
    // like a bool. polygonOpJoin leaves it out because it erases the second polygon without
    // asking.
    Text erases = {};  // Without this text the erase prompt is not shown.
};

// The highlights last as long as their scope: the first polygon stays marked while the second is
// selected, both are marked during the erase prompt, and every return removes the marks.
bool askPair(const PairMessages& messages, Pair& pair) {
    if (!ZelUiCmdPolygon::selectPolygon(messages.first, pair.first))
        return false;
    const ZelHighlight first(pair.first);
    if (!ZelUiCmdPolygon::selectPolygon(messages.second, pair.second))
        return false;
    // OpenPair opens both ids for write at the same time, which cannot work if they name one
    // object.
    if (pair.first == pair.second) {
        zelPrintFailure(messages.same);
        return false;
    }
    const ZelHighlight second(pair.second);
    return !messages.erases ||
           Zelu::getYesNo(zelText(messages.erases).c_str(), pair.erases, false) == PromptResult::Value;
}

// --- Shapes ---

// Both polygons, open for write, with their shapes in the coordinates of the first one.
class OpenPair {
public:
    // Every early return leaves m_isUsable false, so callers must test the object before they
    // touch its shapes. A polygon that cannot be opened is reported here, while a missing profile
    // ends the command without a message.
    explicit OpenPair(const Pair& pair)
        : first(pair.first, XoDb::OpenMode::ForWrite), second(pair.second, XoDb::OpenMode::ForWrite) {
        if (!first || !second) {
            zelBaseReportStatus(first ? second.status() : first.status());
            return;
        }
        const auto firstProfile = first->profile(), secondProfile = second->profile();
        if (!firstProfile || !secondProfile)
            return;
        firstShape = *firstProfile;
        firstShape.normalise();
        // Corners of both shapes are compared with each other, so the looser tolerance has to
        // serve for both: of 0.000001 and 0.0001 it takes 0.0001.
        tolerance = std::ranges::max(toleranceOf(*first), toleranceOf(*second), {}, &XoGeTol::equalPoint);
        secondShape = *secondProfile;
        // The matrices apply from right to left: from the second polygon to the world, then from
        // the world to the first polygon. The first shape stays where it is, so results can be
        // stored in the first polygon without another transformation.
        m_isUsable = secondShape.transformBy(first->worldToLocal() * second->localToWorld());
        if (!m_isUsable)
            zelBaseReportStatus(ErrorStatus::DegenerateGeometry);
        // Has to follow the transformation. A matrix that mirrors reverses the direction of a ring
        // and so the sign of its area, from which isHole tells holes from outlines.
        secondShape.normalise();
    }
    explicit operator bool() const { return m_isUsable; }

    // Both polygons stay open for write as long as this object lives, so the commands can change
    // and erase them through these members.
    XoDbOpened<ZelDbPolygon> first, second;
    ZelGeProfile firstShape, secondShape;
    XoGeTol tolerance;

private:
    bool m_isUsable = false;
};

// Tests each ring of one shape against each ring of the other and stops at the first success:
// shapes with 2 and 3 rings need at most 6 tests. A shape without rings gives false.
template <class Test>
bool anyRings(const ZelGeProfile& one, const ZelGeProfile& other, Test test) {
    for (int i = 0; i < one.ringCount(); ++i)
        for (int k = 0; k < other.ringCount(); ++k)
            if (test(*one.ringAt(i), *other.ringAt(k)))
                return true;
    return false;
}

// The direction of a ring gives its area a sign: a square hole with sides of 4 has -16, an outline
// of that size 16.
bool isHole(const ZelGeRing& ring) {
    return ring.signedArea() < 0;
}
bool isOneInOther(const ZelGeRing& one, const ZelGeRing& other, const XoGeTol& tol) {
    return one.contains(other, tol) || other.contains(one, tol);
}

// Returns true if the other shape lies in a hole or covers one.
bool isApartByHole(const ZelGeProfile& holed, const ZelGeProfile& other, const XoGeTol& tol) {
    // Looks only at the holes of the first shape, so polygonOpJoin calls it a second time with the
    // shapes swapped. A square with sides of 2 inside a hole with sides of 4 gives true: the rings
    // do not cross, and one contains the other. If the rings do cross, the other shape reaches
    // past the edge of the hole and the test fails.
    return anyRings(holed, other, [&](const ZelGeRing& hole, const ZelGeRing& outer) {
        return isHole(hole) && !isHole(outer) && !hole.intersects(outer, nullptr, tol) &&
               isOneInOther(hole, outer, tol);
    });
}
// Containment counts as meeting too, because the edges of a shape that lies wholly inside another
// need not cross.
bool doOutlinesMeet(const ZelGeProfile& one, const ZelGeProfile& other, const XoGeTol& tol) {
    return anyRings(one, other, [&](const ZelGeRing& a, const ZelGeRing& b) {
        return !isHole(a) && !isHole(b) && (a.intersects(b, nullptr, tol) || isOneInOther(a, b, tol));
    });
}

// Also reports a failure to the user.
bool hasFailed(XoGeOutcome outcome) {
    // An empty result is not a failure. Callers have to deal with it themselves, as
    // polygonOpSubtract does with the ring count and polygonOpIntersect with the outcome.
    if (outcome == XoGeOutcome::failed)
        zelBaseReportStatus(ErrorStatus::DegenerateGeometry);
    return outcome == XoGeOutcome::failed;
}

// Takes a point in world coordinates. Its height above the polygon's plane is dropped, and a point
// on an edge does not count as inside. The polygon must have a profile.
bool isInside(const ZelDbPolygon& polygon, const XoGePoint3d& point) {
    return polygon.profile()->place((polygon.worldToLocal() * point).convert2d()) == ZelGePlace::inside;
}

// Lets the polygon's tags that now stand in a piece of it show that piece. Tags in other spaces keep their polygon.
void giveTagsToPiece(const ZelDbPolygon& polygon, const ZelDbPolygon& piece) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(polygon.database());
    for (const XoDbObjectId id : graph ? Zel::directFollowers(polygon.id(), *graph) : XoDbObjectIdArray()) {
        const XoDbOpened<ZelDbAnchorableEntity> tag(id);
        // A tag goes over only if it has left the polygon and stands in the piece. For this to
        // work, the polygon must already have its reduced profile when pieces are added; with its
        // old one, it would still contain the tags and keep them all.
        if (!tag || tag->ownerId() != polygon.ownerId() || isInside(polygon, tag->location()) ||
            !isInside(piece, tag->location()))
            continue;
        const ZelOpenedAnchor<ZelDbTagAnchor> anchor(*tag, XoDb::OpenMode::ForWrite);
        // A tag may follow the polygon along a path that starts at another object. Such a tag
        // keeps its anchor.
        if (anchor && anchor->storedPath().outermost() == polygon.id())
            anchor->attachTo(piece.id());
    }
}

// Adds a copy of the polygon that has this profile, with its location at the profile's first vertex.
ErrorStatus addPiece(const ZelDbPolygon& polygon, const ZelGeProfile& profile, XoDbObjectId& id) {
    const ZelGeRing* const ring = profile.ringAt(0);
    const ZelGeSegment* const segment = ring ? ring->segmentAt(0) : nullptr;
    // The profile moves so that its first vertex becomes the origin, and the location makes up for
    // it. With a first vertex at (5, 3) the profile moves by (-5, -3) and the piece is placed at
    // the polygon's local point (5, 3, 0), so the shape stays where it was. Without a segment
    // nothing moves.
    const XoGeVector2d start = segment ? segment->start().asVector() : XoGeVector2d();
    auto moved = std::make_unique<ZelGeProfile>(profile);
    moved->moveBy(-start);

    // The clone brings along the polygon's properties. It belongs to this function until it is
    // appended, so a failure before that also frees it.
    std::unique_ptr<ZelDbPolygon> piece(xoCast<ZelDbPolygon>(polygon.clone()));
    ErrorStatus status = piece->setProfile(std::move(moved));
    if (status == ErrorStatus::Ok)
        status = piece->setLocation(polygon.localToWorld() * XoGePoint3d(start.x, start.y, 0));
    if (status == ErrorStatus::Ok)
        status = Zel::appendToCurrentSpace(std::move(piece), &id);
    if (status != ErrorStatus::Ok)
        return status;
    xodbTakePlaceInEdits({id}, {polygon.id()});
    // Tags and property sets are attached to the piece by way of the drawing, so this has to wait
    // until it has been appended and has an id.
    const XoDbOpened<ZelDbPolygon> added(id, XoDb::OpenMode::ForWrite);
    if (!added)
        return added.status();
    giveTagsToPiece(polygon, *added);
    return ZelScheduleDataUtils::copyPropertySets(polygon, *added);
}

}  // namespace

// With reuse, the polygon itself gets a copy of the profile, because the caller keeps the
// original. Otherwise the polygon stays as it is and a new one is added. A null profile changes
// nothing.
ErrorStatus ZelUiCmdPolygon::applyProfile(ZelDbPolygon& polygon, const ZelGeProfile* profile, bool reuse) {
    if (!profile)
        return ErrorStatus::NullProfile;
    XoDbObjectId id;
    return reuse ? polygon.setProfile(std::make_unique<ZelGeProfile>(*profile)) : addPiece(polygon, *profile, id);
}

ErrorStatus ZelUiCmdPolygon::applyProfilePieces(ZelDbPolygon& polygon, const ZelGeProfile* profile, bool reuseFirst) {
    if (!profile)
        return ErrorStatus::NullProfile;
    const XoDbObjectId space = currentSpaceId();
    // Read before any piece is added, so that the new polygons can be sorted in where the old one
    // stood.
    const XoDbObjectIdArray drawOrder = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(space));
    XoDbOrigins origins;
    for (const auto& piece : profile->splitAreas()) {
        XoDbObjectId id;
        // The exchange yields reuseFirst once and false from then on. With three areas and
        // reuseFirst true, the first goes into the polygon and two new polygons are added. The
        // reused polygon comes first, so that addPiece compares tags with its reduced shape. Its
        // id stays null here, as it already has its place in the draw order.
        const ErrorStatus status =
            std::exchange(reuseFirst, false) ? applyProfile(polygon, piece.get(), true) : addPiece(polygon, *piece, id);
        if (status != ErrorStatus::Ok)
            return status;
        if (!id.isNull())
            origins[id] = polygon.id();
    }
    return origins.empty() ? ErrorStatus::Ok : xodbTakePlacesOfOrigins(space, drawOrder, origins);
}

void ZelUiCmdPolygon::polygonOp() {
    zelRunKeywordCommands(Text::OperationKeywords, kOperationKeywords);
}

void ZelUiCmdPolygon::polygonOpTrim() {
    Line line;
    if (!askLine(Text::TrimFirstPoint, Text::TrimSecondPoint, line))
        return;
    if (line.isPoint())
        return zelPrintFailure(Text::TrimNoLine);
    // Keeps the line visible while the polygon is picked. Its destructor removes it on every way
    // out of the command.
    const ShownLine shown(line);
    ZelUiPrEntity pick(zelText(Text::SelectPolygon));
    pick.addAllowedClass(ZelDbPolygon::desc());
    if (pick.go() != PromptResult::Value)
        return;
    const XoDbOpened<ZelDbPolygon> polygon(pick.objectId(), XoDb::OpenMode::ForWrite);
    if (!polygon)
        return zelBaseReportStatus(polygon.status());

    // Removes the side on which the polygon was picked.
    XoGeLine2d cut = line.within(*polygon);
    const XoGePoint2d picked = Zelu::clickInPlane(Zel::ucsToWcs(pick.pickPoint()), polygon->localToWorld());
    // partLeftOf keeps what lies to the left of the cut, so the picked side has to be on the
    // right. For a cut along the x axis and a pick at (2, 3), the cross product is 1 * 3 - 0 * 2 =
    // 3, so the cut is reversed and the part below the axis remains.
    if (cut.direction().crossProduct(picked - cut.pointOnLine()) > 0)
        cut.reverse();
    ZelGeProfile rest;
    if (const auto profile = polygon->profile();
        !profile || profile->partLeftOf(cut, toleranceOf(*polygon), rest) != XoGeOutcome::done)
        return zelPrintFailure(Text::TrimsNothing);
    // A cut can leave several areas, as when the bottom of a U is trimmed off. The first stays in
    // the polygon and each other one becomes a new polygon.
    zelBaseReportStatus(applyProfilePieces(*polygon, &rest, true));
}

void ZelUiCmdPolygon::polygonOpDivide() {
    XoDbObjectId id;
    if (!selectPolygon(Text::SelectPolygon, id))
        return;
    Line line;
    {
        // The block ends the highlight before the polygon is opened for write.
        const ZelHighlight highlight(id);
        if (!askLine(Text::DivideFirstPoint, Text::DivideSecondPoint, line))
            return;
    }
    if (line.isPoint())
        return zelPrintFailure(Text::DivideNoLine);
    const XoDbOpened<ZelDbPolygon> polygon(id, XoDb::OpenMode::ForWrite);
    if (!polygon)
        return zelBaseReportStatus(polygon.status());

    XoGeLine2d cut = line.within(*polygon);
    ZelGeProfile left, right;
    const auto profile = polygon->profile();
    // Both parts are taken from the unchanged profile before the polygon is touched, so a line
    // that misses it changes nothing. Reversing the cut makes the same call return the other side.
    // If there is no profile, hasLeft is false and the second call is not reached.
    const bool hasLeft = profile && profile->partLeftOf(cut, toleranceOf(*polygon), left) == XoGeOutcome::done;
    cut.reverse();
    if (!hasLeft || profile->partLeftOf(cut, toleranceOf(*polygon), right) != XoGeOutcome::done)
        return zelPrintFailure(Text::DividesNothing);
    // Only what is no longer inside the polygon belongs to the new ones.
    ErrorStatus status = applyProfilePieces(*polygon, &right, true);
    // The first area on the right stays in the polygon, and those on the left all become new ones.
    // One area on the right and two on the left leave three polygons, two of them new.
    if (status == ErrorStatus::Ok)
        status = applyProfilePieces(*polygon, &left, false);
    zelBaseReportStatus(status);
}

void ZelUiCmdPolygon::polygonOpJoin() {
    Pair asked;
    if (!askPair({Text::JoinFirst, Text::JoinSecond, Text::JoinSame}, asked))
        return;
    OpenPair pair(asked);
    if (!pair)
        return;
    if (isApartByHole(pair.firstShape, pair.secondShape, pair.tolerance) ||
        isApartByHole(pair.secondShape, pair.firstShape, pair.tolerance))
        return zelPrintFailure(Text::ApartByHole);
    // Uniting shapes that do not meet would put two separate areas into one polygon.
    if (!doOutlinesMeet(pair.firstShape, pair.secondShape, pair.tolerance))
        return zelPrintFailure(Text::Apart);
    auto both = std::make_unique<ZelGeProfile>();
    if (hasFailed(ZelGeProfile::unite(pair.firstShape, pair.secondShape, pair.tolerance, *both)))
        return;
    ErrorStatus status = pair.first->setProfile(std::move(both));
    // The second polygon goes only after the first has taken over the joined shape, so a failure
    // does not lose its area.
    if (status == ErrorStatus::Ok)
        status = pair.second->erase();
    zelBaseReportStatus(status);
}

void ZelUiCmdPolygon::polygonOpSubtract() {
    Pair asked;
    if (!askPair({Text::SubtractFrom, Text::SubtractWhat, Text::SubtractSame, Text::SubtractErases}, asked))
        return;
    OpenPair pair(asked);
    ZelGeProfile rest;
    if (!pair || hasFailed(ZelGeProfile::subtract(pair.firstShape, pair.secondShape, pair.tolerance, rest)))
        return;
    // No rings are left if the second polygon covers the first completely. Then there is no shape
    // to store and the first polygon is erased.
    const bool isLeft = rest.ringCount() > 0;
    const ErrorStatus status = isLeft ? applyProfilePieces(*pair.first, &rest, true) : pair.first->erase();
    if (status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // Reached only after the first polygon was changed, so a failure keeps the second one.
    if (asked.erases)
        pair.second->erase();
}

void ZelUiCmdPolygon::polygonOpIntersect() {
    Pair asked;
    if (!askPair({Text::IntersectFirst, Text::IntersectSecond, Text::IntersectSame, Text::IntersectErases}, asked))
        return;
    OpenPair pair(asked);
    ZelGeProfile common;
    if (!pair)
        return;
    const XoGeOutcome outcome = ZelGeProfile::intersect(pair.firstShape, pair.secondShape, pair.tolerance, common);
    if (hasFailed(outcome))
        return;
    ErrorStatus status = ErrorStatus::Ok;
    // The common shape goes into one polygon, even if it has several areas. If the sources are to
    // be erased, the first one takes it over and the second goes below, so two polygons become
    // one; otherwise a new one is added and there are three. If nothing is in common, the message
    // appears in either case, and a yes to the erase prompt still removes both.
    if (outcome != XoGeOutcome::empty)
        status = applyProfile(*pair.first, &common, asked.erases);
    else if (zelPrintFailure(Text::Apart); asked.erases)
        status = pair.first->erase();
    if (status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    if (asked.erases)
        pair.second->erase();
}
