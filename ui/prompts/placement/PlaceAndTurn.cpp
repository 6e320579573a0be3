#include "ui/prompts/placement/PlaceAndTurn.h"

#include "base/entity/DbEntity.h"
#include "host/db/entities/BlockReference.h"
#include "ui/prompts/placement/LocateJigs.h"
#include "ui/prompts/placement/RotateJigs.h"

namespace {

// Each of the two jigs turns the entity into the user's system: in a turned one that happens twice.
bool isSettled(int32_t dragStatus) {
    return dragStatus == XoEdJig::kNormal || dragStatus == XoEdJig::kOther;
}

}  // namespace

bool Zelu::jigLocateAndRotate(ZelDbEntity* entity, bool usesOrtho) {
    ZelEdGeoLocateJig place(entity);
    place.setOrthoMode(usesOrtho);
    if (!isSettled(place.drag()))
        return false;
    ZelEdGeoRotateJig turn(entity, entity->location());
    return isSettled(turn.drag());
}

bool Zelu::jigBlockRefLocateAndRotate(XoDbBlockReference* reference, bool usesOrtho, bool offersFlips) {
    ZelEdBlocRefLocateJig place(reference);
    place.setOrthoMode(usesOrtho);
    place.setFlipKeywordsOnly(offersFlips);
    if (!isSettled(place.drag()))
        return false;
    ZelEdBlockRefRotateJig turn(reference, reference->position());
    return isSettled(turn.drag());
}
