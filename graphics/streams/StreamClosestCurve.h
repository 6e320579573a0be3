// Finds the line segment and the arc nearest to a point among everything that is drawn into it.
#pragma once

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "host/ge/Curves3d.h"

// Of equally near curves the first one stays.
class ZelStreamClosestCurve : public ZelStreamVolo {
    XO_CLASS(ZelStreamClosestCurve)

public:
    enum class Kind : int32_t { None = 0, Line = 1, Arc = 2 };

    ZelStreamClosestCurve() = default;  // Finds nothing, because both distances start at 0.
    ZelStreamClosestCurve(XoDbDatabase* database, const XoGePoint3d& point);

    // Examines only these entities, also inside block references. An empty list means all entities.
    void setObjectIds(const XoDbObjectIdArray& ids) { objectIds = ids; }
    double closestDistance() const;  // ZelGe::noDistance while nothing is found.

    void streamEntity(XoDbEntity* entity, bool flag = false) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void circularArc(const XoGeCircArc3d& arc) override;

    // Options.
    XoGePoint3d pickPoint;
    // Distances are measured in projection onto it. It faces the viewer at the world origin.
    XoGePlane projectionPlane;
    XoDbObjectIdArray objectIds;
    bool skipHatches = true, skipMText = true;

    // Results, as drawn.
    XoGeLineSeg3d closestLine;
    XoGeCircArc3d closestArc;
    double lineDistance = 0, arcDistance = 0;
    Kind closestKind = Kind::None;  // Which of the two is nearer.

private:
    bool isExamined(const XoDbEntity& entity) const;
};
