/*
 * Wraps each of an entity's own grip points in a grip that carries the point's index, so that
 * moving the grip goes back to the entity as a move of that one point.
 */
#include "base/grip/PlainGrips.h"

#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

namespace {

class PlainGrip : public ZelGrip {
public:
    using ZelGrip::ZelGrip;

    ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override {
        return object ? object->moveGripPoints({elementNumber()}, offset) : ErrorStatus::NullObject;
    }
};

}  // namespace

ErrorStatus ZelGripFactoryPlain::createGrips(XoDbEntity* object, double, const XoGeVector3d&,
                                             ZelGripPointArray2& grips) {
    XoArray<XoGePoint3d> points;
    const ErrorStatus status = object->gripPoints(points);
    for (int32_t i = 0; i < points.length(); ++i)
        grips.emplace_back(new PlainGrip(this, object, i))->setPoint(points[i]);
    return status;
}
