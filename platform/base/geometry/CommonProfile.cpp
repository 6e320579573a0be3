#include <algorithm>

#include "base/geometry/EntityGeometry.h"
#include "base/geometry/LoopFinder.h"
#include "base/geometry/Union.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockWalk.h"

using Volo::ErrorStatus;

bool Zel::isProfileCurve(XoDbObjectId id) {
    XoGeMatrix3d worldToPlane;
    const auto ring = ZelGeRing::fromCurve(id, worldToPlane, true);
    return ring && !ring->selfIntersects();
}

namespace {

constexpr int kDeepestNesting = 32;

// The contribution of one object to a common profile.
struct Part {
    XoGeMatrix3d toWorld;
    ZelGeProfile area;
    std::unique_ptr<ZelGeLinework> linework;  // null if the object has an area
    bool isStraight = false;                  // a straight line is in many planes; toWorld is only one of them
    bool isPiece = false;                     // whether it comes from an exploded object
};

bool partOf(const XoDbEntity& entity, Part& part) {
    part.linework = Zel::lineworkFromEntity(entity, part.toWorld);
    if (!part.linework)
        return Zel::profileFromEntity(entity, part.area, part.toWorld) == ErrorStatus::Ok;
    XoGePlane plane;
    int planarity = XoDbEntity::kNonPlanar;
    entity.plane(plane, planarity);
    part.isStraight = planarity == XoDbEntity::kStraight;
    return true;
}

// An object that is neither linework nor a closed shape, such as a block reference or a wall, is exploded. Its pieces
// are added instead, except for invisible ones and single-line texts.
void addParts(const XoDbEntity& entity, int depth, std::vector<Part>& parts) {
    if (Part part; partOf(entity, part)) {
        part.isPiece = depth > 0;
        return parts.push_back(std::move(part));
    }
    const XoDbBlockWalk walk(entity.shownBlockId());
    XoArray<XoDbEntity*> pieces;
    if (depth < kDeepestNesting)
        entity.explode(pieces);  // an object that cannot be exploded adds nothing
    for (XoDbEntity* const exploded : pieces)
        if (const std::unique_ptr<XoDbEntity> piece(exploded);
            walk.goesOn() && piece->isVisible() && !xoCast<XoDbText>(exploded))
            addParts(*piece, depth + 1, parts);
}

bool isParallelToPlane(const Part& part, const XoGeMatrix3d& toPlane) {
    if (!part.isStraight)
        return (toPlane * XoGeVector3d::kZAxis).isParallelTo(XoGeVector3d::kZAxis);
    const XoGeVector2d along = part.linework->end() - part.linework->start();
    return (toPlane * XoGeVector3d(along.x, along.y, 0)).isPerpendicularTo(XoGeVector3d::kZAxis);
}

}  // namespace

ErrorStatus Zel::profileFromObjects(const XoDbObjectIdArray& ids, ZelGeProfile& profile, XoGeMatrix3d& planeToWorld) {
    std::vector<Part> parts;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (!entity)
            return entity.status();
        addParts(*entity, 0, parts);
    }
    std::stable_partition(parts.begin(), parts.end(), [](const Part& part) { return !part.isPiece; });
    if (parts.empty())
        return ErrorStatus::InvalidInput;
    auto leading = std::find_if(parts.begin(), parts.end(), [](const Part& part) { return !part.isStraight; });
    if (leading == parts.end())
        leading = parts.begin();
    const XoGeMatrix3d toWorld = leading->toWorld;

    std::vector<ZelGeProfile> areas;
    std::vector<ZelGeSegment> open;
    for (Part& part : parts) {
        const XoGeMatrix3d toPlane = toWorld.inverse() * part.toWorld;
        if (!isParallelToPlane(part, toPlane)) {
            if (part.isPiece)
                continue;
            return ErrorStatus::InvalidInput;
        }
        if (part.linework) {
            part.linework->transformBy(toPlane);
            open.insert(open.end(), part.linework->segments().begin(), part.linework->segments().end());
        } else if (part.area.transformBy(toPlane)) {
            areas.push_back(std::move(part.area));
        } else {
            return ErrorStatus::InvalidInput;
        }
    }
    if (const auto loops = findLoops(open, 0); !loops.empty())
        areas.push_back(std::move(*loops.front()));
    ZelGeProfile all;
    if (uniteAll(std::move(areas), all) != XoGeOutcome::done)
        return ErrorStatus::InvalidInput;
    profile.replaceRings(all);
    planeToWorld = toWorld;
    return ErrorStatus::Ok;
}
