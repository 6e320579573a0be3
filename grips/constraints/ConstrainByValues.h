// Called only by other modules.
// The stops on a ray or a segment: a grip can only be at given distances from the start. The stops are drawn as pairs
// of ticks:
//
//        |      |      |            tick direction
//   o----+------+------+------>           ^
//        |      |      |
#pragma once

#include "grips/constraints/ConstrainToLinePiece.h"
#include "system/text/Arrays.h"

class ZelGripStops {
public:
    // Negative distances mean the same places as positive ones, but have short red ticks.
    explicit ZelGripStops(const XoArray<double>& distances);

    // Moves the point to the nearest stop; of two equally near ones, to the first. Returns InvalidInput if there are no
    // stops.
    Volo::ErrorStatus snap(const ZelGripConstrainToLinePiece& way, XoGePoint3d& point) const;
    void draw(ZelGripConstrainToLinePiece& way, ZelStreamVolo* stream) const;

    void shift(double distance);  // moves all stops
    // Sets the distances between the line and the ticks on its first and its second side.
    void setTicks(double first, double second, const XoGeVector3d& direction);

    static XoGeVector3d across(const ZelGripConstrainToLinePiece& way);

    bool drawsTicks = true, drawsGuide = true;
    double tickLength = 6, lastShift = 0;

private:
    struct Stop {
        double distance;
        bool wasNegative;
    };
    std::vector<Stop> m_stops;
    double m_firstOffset = 0, m_secondOffset = 0;
    XoGeVector3d m_tickDirection;  // zero until it is set; ticks are then points
};

// A ray or a segment with stops.
template <class Way>
class ZelGripConstrainByValues : public Way {
public:
    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override {
        XoGePoint3d onWay;
        Volo::ErrorStatus status = Way::constrainPoint(onWay);
        if (status == Volo::ErrorStatus::Ok)
            status = stops.snap(*this, onWay);
        if (status == Volo::ErrorStatus::Ok)
            point = onWay;
        return status;
    }
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override {
        const Volo::ErrorStatus status = Way::drawFeedback(stream);
        stops.draw(*this, stream);
        return status;
    }
    void shiftValues(double distance) { stops.shift(distance); }
    void setTickOffset(double offset) { stops.setTicks(offset, offset, ZelGripStops::across(*this)); }  // on both sides
    void setTicks(double first, double second, const XoGeVector3d& direction) {
        stops.setTicks(first, second, direction);
    }

    ZelGripStops stops;

protected:
    template <class... Arguments>
    explicit ZelGripConstrainByValues(const XoArray<double>& distances, const Arguments&... way)
        : Way(way...), stops(distances) {
        this->drawsPlaneToGrip = false;
    }
};

class ZelGripConstrainToLineRayByValues : public ZelGripConstrainByValues<ZelGripConstrainToLineRay> {
    XO_CLASS(ZelGripConstrainToLineRayByValues)

public:
    ZelGripConstrainToLineRayByValues(ZelGrip* grip, const XoGePoint3d& origin, const XoGeVector3d& direction,
                                      const XoGeVector3d& planeNormal, const XoArray<double>& distances)
        : ZelGripConstrainByValues(distances, grip, origin, direction, planeNormal) {}
};

class ZelGripConstrainToLineSegmentByValues : public ZelGripConstrainByValues<ZelGripConstrainToLineSegment> {
    XO_CLASS(ZelGripConstrainToLineSegmentByValues)

public:
    ZelGripConstrainToLineSegmentByValues(ZelGrip* grip, const XoGePoint3d& start, const XoGePoint3d& end,
                                          const XoGeVector3d& planeNormal, const XoArray<double>& distances)
        : ZelGripConstrainByValues(distances, grip, start, end, planeNormal) {}
};
