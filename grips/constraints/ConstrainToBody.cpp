#include "grips/constraints/ConstrainToBody.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/BodyTools.h"
#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToBody, ZelGripConstraintCursorBased, nullptr)

namespace {

// Returns the point where the line from an outside point to the origin enters the body. If the point is the origin, or
// the line misses the body, returns the nearest point on the body.
XoGePoint3d surfacePoint(const Ostrel::Body& body, const XoGePoint3d& outside) {
    const Ostrel::Entity* part = nullptr;
    const XoGeVector3d inwards = XoGePoint3d() - outside;
    double distance = 0;
    if (!inwards.isZeroLength()) {
        const Ostrel::Line way(outside, inwards);
        if (body.rayIntersection(way, XoGeContext::gTol.equalPoint, part, distance) != Ostrel::Hit::None)
            return way.at(distance);
    }
    return body.closestPointOnBody(outside, part);
}

}  // namespace

ZelGripConstrainToBody::ZelGripConstrainToBody(ZelGrip* grip, const Ostrel::Body& body, const XoGeMatrix3d& toWorld)
    : ZelGripConstraintCursorBased(grip), m_body(body), m_toWorld(toWorld), m_toBody(toWorld.inverse()) {}

ErrorStatus ZelGripConstrainToBody::constrainPoint(XoGePoint3d& point) {
    if (m_body.faceCount() == 0)
        return ErrorStatus::InvalidInput;
    const XoGePoint3d cursor = m_toBody * rawPoint;
    try {
        const bool isOutside = m_body.contains(cursor) == Ostrel::Place::Outside;
        point = isOutside ? m_toWorld * surfacePoint(m_body, cursor) : rawPoint;
        return ErrorStatus::Ok;
    } catch (const Ostrel::ErrorCode& error) {
        Zel::reportModelerError(error.code());
        return ErrorStatus::InvalidInput;
    }
}

ErrorStatus ZelGripConstrainToBody::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    beginFeedback(stream, false);
    stream->drawLineSegment(m_toWorld * XoGePoint3d(), rawPoint);
    return endFeedback(stream);
}
