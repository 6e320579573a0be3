// Finds the curve that the user picked where the graphics of several objects, or of several components of one object,
// overlap.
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

// Counts how often each component of each owner was drawn.
class ZelOverlappingGraphicsDisplayCompInfo {
public:
    virtual ~ZelOverlappingGraphicsDisplayCompInfo() = default;
    XoDbObjectId owner;
    ZelRmCString name;
    int32_t drawCount = 1;
};
class ZelOverlappingGraphicsDisplayCompInfoArray {
public:
    int addOrCount(XoDbObjectId owner, const ZelRmCString& name);  // returns its index; names are case-sensitive
    int32_t drawCount(XoDbObjectId owner, const ZelRmCString& name) const;  // 0 if it was never drawn

private:
    std::vector<ZelOverlappingGraphicsDisplayCompInfo> m_infos;
};

// The hit is the line or arc nearest to the pick ray. Of several at the same distance, it is the one that the ray meets
// first, and of those the last one drawn.
class ZelStreamDisplayResolveOverlappingGraphics : public ZelStreamVolo {
    XO_CLASS(ZelStreamDisplayResolveOverlappingGraphics)

public:
    using ZelStreamVolo::ZelStreamVolo;

    void setPickRay(const XoGePoint3d& from, const XoGeVector3d& direction) { m_ray.set(from, direction); }

    bool isFound() const { return m_candidateCount > 0; }
    // The number of curves as near as the hit, including the hit.
    int32_t candidateCount() const { return m_candidateCount; }
    // The component that drew the hit. Without a hit, these return null, -1, an empty text and -1.
    XoDbObjectId hitOwner() const { return m_hit.owner; }
    // The position of the component among those of its representation.
    int32_t hitComponentIndex() const { return m_hit.index; }
    const ZelRmCString& hitComponentName() const { return m_hit.name; }
    // How often the component had been drawn when the hit was found.
    int32_t hitDrawCount() const { return m_hitDrawCount; }

    void streamEntity(XoDbEntity* entity, bool flag = false) override;
    void drawItem(ZelDispItem* item) override;
    void pushDisplayRep(ZelDbDispRep* representation) override;
    void popDisplayRep() override;
    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;

private:
    struct Component {
        XoDbObjectId owner;
        ZelRmCString name;
        int32_t index = -1;
    };
    void test(const XoGeCurve3d& curve);

    XoGeRay3d m_ray;
    // Of the hit: its distance from the ray, and along the ray.
    double m_distance = ZelGe::noDistance, m_depth = ZelGe::noDistance;
    int32_t m_candidateCount = 0, m_hitDrawCount = -1;
    Component m_hit;
    std::vector<Component> m_components;  // those being drawn, innermost last
    std::vector<int32_t> m_itemCounts;    // the components that each representation being drawn has begun
    ZelOverlappingGraphicsDisplayCompInfoArray m_drawn;
};
