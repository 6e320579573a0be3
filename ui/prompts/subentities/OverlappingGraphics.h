// Finds the curve that a pick means where the graphics of several objects, or of several components of one, lie on one
// another.
//
//   ZelStreamDisplayResolveOverlappingGraphics stream(database);
//   stream.setPickRay(eye, direction);
//   stream.streamEntity(entity);
//   if (stream.isFound()) use(stream.hitOwner(), stream.hitComponentName());
#pragma once

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "host/ge/Curves3d.h"
#include "system/text/Text.h"

// How often each component of each owner was drawn.
class ZelOverlappingGraphicsDisplayCompInfo {
public:
    virtual ~ZelOverlappingGraphicsDisplayCompInfo() = default;
    XoDbObjectId owner;
    ZelRmCString name;
    int32_t drawCount = 1;
};
class ZelOverlappingGraphicsDisplayCompInfoArray {
public:
    int addOrCount(XoDbObjectId owner, const ZelRmCString& name);           // its index; names count with case
    int32_t drawCount(XoDbObjectId owner, const ZelRmCString& name) const;  // 0 for one that was never drawn

private:
    std::vector<ZelOverlappingGraphicsDisplayCompInfo> m_infos;
};

// Of all lines and arcs drawn the nearest to the ray is the hit; of equally near ones that which the ray meets first,
// of these the last one drawn.
class ZelStreamDisplayResolveOverlappingGraphics : public ZelStreamVolo {
    XO_CLASS(ZelStreamDisplayResolveOverlappingGraphics)

public:
    using ZelStreamVolo::ZelStreamVolo;

    void setPickRay(const XoGePoint3d& from, const XoGeVector3d& direction) { m_ray.set(from, direction); }

    bool isFound() const { return m_candidateCount > 0; }
    int32_t candidateCount() const { return m_candidateCount; }  // curves as near as the hit, itself included
    // The component that drew the hit. Null, empty and -1 without one.
    XoDbObjectId hitOwner() const { return m_hit.owner; }
    const ZelRmCString& hitComponentName() const { return m_hit.name; }
    int32_t hitComponentIndex() const;                       // among those of its owner
    int32_t hitDrawCount() const { return m_hitDrawCount; }  // how often it had been drawn by then

    void streamEntity(XoDbEntity* entity, bool flag = false) override;
    void drawItem(ZelDispItem* item) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;

private:
    struct Component {
        XoDbObjectId owner;
        ZelRmCString name;
        int64_t marker = 0;
    };
    void test(const XoGeCurve3d& curve);

    XoGeRay3d m_ray;
    double m_distance = ZelGe::noDistance, m_depth = ZelGe::noDistance;  // of the hit: from the ray, and along it
    int32_t m_candidateCount = 0, m_hitDrawCount = -1;
    Component m_hit;
    std::vector<Component> m_components;  // being drawn, innermost last
    ZelOverlappingGraphicsDisplayCompInfoArray m_drawn;
};
