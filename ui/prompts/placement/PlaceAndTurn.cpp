#include "ui/prompts/placement/PlaceAndTurn.h"

#include "base/entity/DbEntity.h"
#include "host/db/entities/BlockReference.h"
#include "ui/prompts/placement/LocateJigs.h"
#include "ui/prompts/placement/RotateJigs.h"

namespace {

bool isSettled(int32_t dragStatus) {
    return dragStatus == XoEdJig::kNormal || dragStatus == XoEdJig::kOther;
}

// Each jig turns the entity into the UCS. This reverses the first turn, so that the entity has the same rotation in
// both drags.
template <class Entity>
void turnOutOfUcs(Entity& entity) {
    entity.setRotation(entity.rotation() + Zel::ucsAngle());
}

}  // namespace

bool Zelu::jigLocateAndRotate(ZelDbEntity* entity, bool usesOrtho) {
    ZelEdGeoLocateJig place(entity);
    place.setOrthoMode(usesOrtho);
    if (!isSettled(place.drag()))
        return false;
    turnOutOfUcs(*entity);
    ZelEdGeoRotateJig turn(entity, entity->location());
    return isSettled(turn.drag());
}

bool Zelu::jigBlockRefLocateAndRotate(XoDbBlockReference* reference, bool usesOrtho, bool offersFlips) {
    ZelEdBlocRefLocateJig place(reference);
    place.setOrthoMode(usesOrtho);
    place.setFlipKeywordsOnly(offersFlips);
    if (!isSettled(place.drag()))
        return false;
    turnOutOfUcs(*reference);
    ZelEdBlockRefRotateJig turn(reference, reference->position());
    return isSettled(turn.drag());
}
