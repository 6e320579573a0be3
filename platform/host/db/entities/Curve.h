// The base class of curves. A derived class only has to return its geometry as one XoGeCurve3d, and to convert its
// parameters to those of that curve if they differ. The parameters are:
//
//   line               the distance from the start
//   xline, ray         the distance from the base point
//   arc, circle        the angle
//   polylines          index of the vertex + relative position on the segment, from 0 to 1
//   ellipse, spline    the parameter of their formula
#pragma once

#include "host/db/entities/Entity.h"
#include "host/ge/Curves3d.h"

class XoDbCurve : public XoDbEntity {
    XO_CLASS(XoDbCurve)

public:
    // Null if there is no geometry, as for a polyline with one vertex. The functions below then return NotApplicable.
    virtual std::unique_ptr<XoGeCurve3d> geCurve() const { return nullptr; }
    // Whether other lines meet the entity on its curve. If not, they meet what it draws, and the curve is only a base
    // to which objects can be anchored.
    virtual bool hasEdgeOnCurve() const { return true; }

    virtual bool isClosed() const;    // whether it ends where it starts
    virtual bool isPeriodic() const;  // whether it is a full circle or ellipse
    virtual Volo::ErrorStatus startParam(double& parameter) const;
    virtual Volo::ErrorStatus endParam(double& parameter) const;
    virtual Volo::ErrorStatus startPoint(XoGePoint3d& point) const;
    virtual Volo::ErrorStatus endPoint(XoGePoint3d& point) const;
    virtual Volo::ErrorStatus length(double& length) const;  // returns NotApplicable if it is infinite

    // The functions with a parameter or distance return InvalidInput if it is out of range. Distances are measured
    // along the curve from its start.
    virtual Volo::ErrorStatus pointAtParam(double parameter, XoGePoint3d& point) const;
    virtual Volo::ErrorStatus distanceAtParam(double parameter, double& distance) const;
    virtual Volo::ErrorStatus paramAtDistance(double distance, double& parameter) const;
    virtual Volo::ErrorStatus firstDeriv(double parameter, XoGeVector3d& derivative) const;
    virtual Volo::ErrorStatus secondDeriv(double parameter, XoGeVector3d& derivative) const;

    // These return InvalidInput if the point is not on the curve. For a line, `parameter` is then still set to that of
    // the nearest point on its extension.
    virtual Volo::ErrorStatus paramAtPoint(const XoGePoint3d& point, double& parameter) const;
    virtual Volo::ErrorStatus distanceAtPoint(const XoGePoint3d& point, double& distance) const;
    virtual Volo::ErrorStatus firstDeriv(const XoGePoint3d& point, XoGeVector3d& derivative) const;
    virtual Volo::ErrorStatus secondDeriv(const XoGePoint3d& point, XoGeVector3d& derivative) const;

    // `extend` continues an open curve beyond its ends, lines in their direction and arcs on their circle.
    virtual Volo::ErrorStatus closestPoint(const XoGePoint3d& point, XoGePoint3d& closest, bool extend = false) const;

    // Extends the curve to the place nearest to `point`. Returns InvalidInput if that is on the curve already.
    virtual Volo::ErrorStatus extend(bool atStart, const XoGePoint3d& point);
    // Appends the pieces between the parameters in order, outside the drawing and with the properties of the curve,
    // which doesn't change. A closed curve is cut only at the parameters, not at its start.
    virtual Volo::ErrorStatus split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const;
    virtual Volo::ErrorStatus reverse();  // returns NotApplicable for a circle
    // Appends new curves at the given distance; positive distances are to the right of the curve's direction. There are
    // none if the curve vanishes.
    virtual Volo::ErrorStatus offset(double distance, XoArray<XoDbEntity*>& curves) const;
    virtual Volo::ErrorStatus area(double& area) const;  // an open curve is closed with a straight line

    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;

protected:
    // A parameter of geCurve(), and its derivative by the parameter of this class.
    struct GeParam {
        double value;
        double rate;
    };
    virtual GeParam toGe(const XoGeCurve3d& curve, double parameter) const;
    virtual double fromGe(const XoGeCurve3d& curve, double geParameter) const;
    // Returns a copy of the part between two parameters. It crosses the start of a closed curve if `to` is below
    // `from`.
    virtual XoDbEntity* piece(double from, double to) const;
};
