// The commands for the origin and the boundary of hatches.
#include <numeric>

#include "base/data/Append.h"
#include "base/geometry/EntityGeometry.h"
#include "base/geometry/Union.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "host/db/Database.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/MText.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Text.h"
#include "host/ge/BoxTree.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/linework/LineworkEngine.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using namespace ZelDrafting;
using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Makes one polygon per ring, so an outer loop and its holes come out as separate objects. A hatch
// without a profile adds nothing.
void addPolygonsOf(const XoDbHatch& hatch, XoDbObjectIdArray& polygons) {
    const auto profile = Zel::hatchProfile(hatch);
    ZelDbPolygonStyleDictionary(xodbWorkingDatabase()).open();  // A new drawing gets its style "Standard" here.
    for (int i = 0; profile && i < profile->ringCount(); ++i) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        if (polygon->setProfile(std::make_unique<ZelGeProfile>(*profile->ringAt(i))) != ErrorStatus::Ok)
            continue;
        polygon->initFromDatabase(xodbWorkingDatabase());
        polygon->setCoordinateSystem(hatch.getEcs());
        // Moves the polygon along the hatch normal to the height of the hatch: normal (0,0,1) and
        // elevation 5 give (0,0,5).
        polygon->setLocation(XoGePoint3d::kOrigin + hatch.normal() * hatch.elevation());
        // Only polygons that really entered the drawing are listed, because the caller selects
        // them afterwards.
        if (XoDbObjectId id; Zel::appendToCurrentSpace(std::move(polygon), &id) == ErrorStatus::Ok)
            polygons.append(id);
    }
}

// Returns nothing for an object that has no area or is tilted against the hatch.
std::optional<ZelGeProfile> shapeInHatchPlane(XoDbObjectId id, const XoGeMatrix3d& hatchPlane) {
    const XoDbOpened<XoDbEntity> entity(id);
    ZelGeProfile shape;
    XoGeMatrix3d plane;
    bool isSameSense = true;
    // The order matters: profileFromEntity() fills `shape` and `plane`, which the later tests use.
    // The product of matrices leads from the object's plane to the world and from there into the
    // hatch plane. With origins at x = 10 and x = 4, the point x = 1 becomes 11 and then 7.
    if (!entity || Zel::profileFromEntity(*entity, shape, plane) != ErrorStatus::Ok ||
        !comparePlaneMatrices(hatchPlane, plane, isSameSense) || !shape.transformBy(hatchPlane.inverse() * plane))
        return {};
    shape.normalise();
    return shape;
}

// Subtracts `outer` from `inner` and expects nothing to remain. Any other outcome, a failure
// included, counts as not within.
bool liesWithin(const ZelGeProfile& inner, const ZelGeProfile& outer) {
    ZelGeProfile rest;
    return ZelGeProfile::subtract(inner, outer, XoGeContext::gTol, rest) == XoGeOutcome::empty;
}

// Equal shapes count as crossing, so that one does not cancel the other.
bool cross(const ZelGeProfile& a, const ZelGeProfile& b) {
    // Squares from 0 to 10 and from 5 to 15 cross, since neither contains the other (false ==
    // false). A square from 2 to 4 inside the first does not (true != false), and so can become a
    // hole.
    return hasProfileOverlap(a, b) && liesWithin(a, b) == liesWithin(b, a);
}

// Sorts the shapes into clusters whose members cross each other, directly or through others.
std::map<size_t, std::vector<ZelGeProfile>> crossingClusters(const std::vector<ZelGeProfile>& shapes) {
    // Each shape starts as the root of its own cluster; joining two clusters points one root at
    // the other.
    std::vector<size_t> parent(shapes.size());
    std::iota(parent.begin(), parent.end(), size_t{0});
    const auto rootOf = [&](size_t shape) {
        // Each step also points the shape at its grandparent, which shortens later searches. With
        // 3 -> 2 -> 1, a search from 3 links 3 directly to 1.
        while (parent[shape] != shape)
            shape = parent[shape] = parent[parent[shape]];
        return shape;
    };
    // Box i must belong to shape i, because the tree reports pairs by index and these indices are
    // used for `shapes` too.
    std::vector<XoGeBox2d> boxes;
    for (const ZelGeProfile& shape : shapes)
        boxes.push_back(shape.box());
    XoGeBoxTree(boxes).visitPairs([&](size_t i, size_t j) {
        const size_t first = rootOf(i), second = rootOf(j);
        // Comparing the roots first spares the costly profile test for shapes that are already
        // joined.
        if (first != second && cross(shapes[i], shapes[j]))
            parent[second] = first;
    });
    std::map<size_t, std::vector<ZelGeProfile>> clusters;
    for (size_t i = 0; i < shapes.size(); ++i)
        clusters[rootOf(i)].push_back(shapes[i]);
    return clusters;
}

// Shapes that cross are united; a shape inside another becomes a hole. Returns an empty profile on failure.
ZelGeProfile boundaryOf(const std::vector<ZelGeProfile>& shapes) {
    // Shapes of different clusters do not cross, so only the members of one cluster need uniting
    // and the resulting rings can simply be collected. Without shapes the boundary stays empty.
    ZelGeProfile boundary;
    for (auto& [root, cluster] : crossingClusters(shapes)) {
        ZelGeProfile united;
        if (Zel::uniteAll(std::move(cluster), united) != XoGeOutcome::done)
            return {};
        for (int i = 0; i < united.ringCount(); ++i)
            boundary.addRing(*united.ringAt(i));
    }
    // Runs after the rings of all clusters are in, since a ring of one cluster can be a hole in
    // another.
    boundary.orient();
    return boundary;
}

}  // namespace

void ZelUiCmdDraftingTools::hatchSetOrigin() {
    XoDbObjectIdArray ids;
    // The point is asked for only if the selection succeeded.
    const auto origin =
        selectObjectsToChange(SelectHatches, ids, {XoDbHatch::desc()}) ? askPoint(HatchOrigin) : std::nullopt;
    if (!origin)
        return;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbHatch> hatch(id, OpenMode::ForWrite);
        if (!hatch || hatch->isGradient())
            continue;
        // Brings the world point into the coordinates of each hatch, so hatches in different
        // planes get different 2D origins. The hatch is then evaluated again so that its lines
        // follow the new origin.
        hatch->setPatternOrigin((hatch->getEcs().inverse() * *origin).convert2d());
        hatch->evaluateHatch();
    }
}

void ZelUiCmdDraftingTools::hatchGenerateBoundary() {
    XoDbObjectIdArray ids, polygons;
    if (!selectObjects(SelectHatches, ids, {XoDbHatch::desc()}))
        return;
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbHatch> hatch(id); hatch)
            addPolygonsOf(*hatch, polygons);
    // Leaves the new polygons selected for the next command.
    Zelu::setPickfirstIds(polygons);
}

void ZelUiCmdDraftingTools::hatchSetBoundary() {
    ZelUiPrEntitySetSingle prompt(zelText(SelectHatch));
    prompt.addAllowedClass(XoDbHatch::desc());
    prompt.setRejectLocked(true);
    if (prompt.go() != PromptResult::Value)
        return;
    const XoDbObjectId hatchId = prompt.selectedIds().front();
    XoGeMatrix3d plane;
    // Opens the hatch only to read its plane. The wrapper goes out of scope before the next
    // prompt, and the hatch is opened for writing once the answers are in.
    if (const XoDbOpened<XoDbHatch> hatch(hatchId); hatch)
        plane = hatch->getEcs();
    else
        return;

    XoDbObjectIdArray selected, used;
    if (!selectObjects(
            SelectHatchBoundary, selected,
            {ZelDbPolygon::desc(), XoDbPolyline::desc(), XoDbCircle::desc(), XoDbText::desc(), XoDbMText::desc()}))
        return;
    std::vector<ZelGeProfile> shapes;
    for (const XoDbObjectId id : selected) {
        // Objects without a usable shape are left out of `used` as well, so they are not erased
        // later.
        if (auto shape = shapeInHatchPlane(id, plane)) {
            shapes.push_back(std::move(*shape));
            used.append(id);
        }
    }
    const ZelGeProfile boundary = boundaryOf(shapes);
    if (boundary.isEmpty())
        return zelPrintFailure(NoHatchBoundary);

    bool erases = false;
    // Asked before the hatch is changed, so cancelling here leaves the drawing untouched.
    if (Zelu::getYesNo(zelText(EraseBoundary).c_str(), erases) != PromptResult::Value)
        return;
    if (const XoDbOpened<XoDbHatch> hatch(hatchId, OpenMode::ForWrite); hatch)
        Zel::setHatchBoundary(*hatch, boundary);
    else
        return zelBaseReportStatus(hatch.status());
    // Comes last: if the hatch cannot be opened for writing, the function has returned and the
    // boundary objects are kept.
    if (erases)
        eraseObjects(used);
}
