// Entities that can be travelled along. A class supplies its geometry as one XoGeCurve3d and says how its parameters
// map to that curve's; everything else is answered here.
//
//   line               0 to its length; xline and ray: the distance from the base point
//   arc, circle        the angle
//   polylines          number of the vertex + share of the segment
//   ellipse, spline    their own range
#pragma once

#include "host/db/entities/Entity.h"
#include "host/ge/Curves3d.h"

class XoDbCurve : public XoDbEntity {
    XO_CLASS(XoDbCurve)

public:
    // Null for what has no length or isn't known. All answers below are then NotApplicable.
    virtual std::unique_ptr<XoGeCurve3d> geCurve() const { return nullptr; }

    virtual bool isClosed() const;    // ends where it starts
    virtual bool isPeriodic() const;  // a full circle or ellipse
    virtual Volo::ErrorStatus startParam(double& parameter) const;
    virtual Volo::ErrorStatus endParam(double& parameter) const;
    virtual Volo::ErrorStatus startPoint(XoGePoint3d& point) const;
    virtual Volo::ErrorStatus endPoint(XoGePoint3d& point) const;
    virtual Volo::ErrorStatus length(double& length) const;  // NotApplicable for endless ones

    // A parameter outside the range: InvalidInput.
    virtual Volo::ErrorStatus pointAtParam(double parameter, XoGePoint3d& point) const;
    // Distances count along the curve from its start.
    virtual Volo::ErrorStatus distanceAtParam(double parameter, double& distance) const;
    virtual Volo::ErrorStatus paramAtDistance(double distance, double& parameter) const;
    virtual Volo::ErrorStatus firstDeriv(double parameter, XoGeVector3d& derivative) const;
    virtual Volo::ErrorStatus secondDeriv(double parameter, XoGeVector3d& derivative) const;

    // A point that isn't on the curve: InvalidInput. A line still gives the parameter of the place beside it.
    virtual Volo::ErrorStatus paramAtPoint(const XoGePoint3d& point, double& parameter) const;
    virtual Volo::ErrorStatus distanceAtPoint(const XoGePoint3d& point, double& distance) const;
    virtual Volo::ErrorStatus firstDeriv(const XoGePoint3d& point, XoGeVector3d& derivative) const;
    virtual Volo::ErrorStatus secondDeriv(const XoGePoint3d& point, XoGeVector3d& derivative) const;

    // With `extend` the curve goes on beyond its ends: lines straight on, arcs round their circle.
    virtual Volo::ErrorStatus closestPoint(const XoGePoint3d& point, XoGePoint3d& closest, bool extend = false) const;

    // Makes it longer, up to the place nearest to `point`; InvalidInput when that lies on the curve already.
    virtual Volo::ErrorStatus extend(bool atStart, const XoGePoint3d& point);
    // The pieces between the parameters, in order, outside the drawing and with the same properties; the curve itself
    // stays as it is. A closed curve gives one piece from each parameter to the next.
    virtual Volo::ErrorStatus split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const;
    virtual Volo::ErrorStatus reverse();  // NotApplicable for a circle: its normal says where it starts
    // New curves at that distance, to the right of the direction of travel when it is above 0. None when nothing is
    // left.
    virtual Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const;
    virtual Volo::ErrorStatus area(double& area) const;  // enclosed; an open curve is closed by a straight line

    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;

protected:
    // The parameter of geCurve(), and by how much it grows with the own one.
    struct GeParam {
        double value;
        double rate;
    };
    virtual GeParam toGe(const XoGeCurve3d& curve, double parameter) const;
    virtual double fromGe(const XoGeCurve3d& curve, double geParameter) const;
    // The part between two own parameters; `to` below `from` runs across the start of a closed curve.
    virtual XoDbEntity* piece(double from, double to) const;
};
