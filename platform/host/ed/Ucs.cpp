/*
 * Converts points between the world, the UCS and the display, with world coordinates as the common
 * step, and reads or sets the UCS of the working database. The other functions get the UCS through
 * xoedGetCurrentUCS, so they follow the database that is current at the time of the call.
 */
#include "host/ed/Ucs.h"

#include "host/db/Database.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/Tolerance.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"
#include "system/text/Text.h"

namespace {

// Without a working database the frame keeps its default value, the same that toWorld returns for
// World.
XoGeMatrix3d ucsToWorld() {
    XoGeMatrix3d frame;
    xoedGetCurrentUCS(frame);
    return frame;
}

XoGeMatrix3d toWorld(XoEdSystem system) {
    switch (system) {
        case XoEdSystem::Ucs:
            return ucsToWorld();
        case XoEdSystem::Display:
            return XoGsViewState::current().displayToWorld();
        default:
            return {};
    }
}

}  // namespace

XoGePoint3d xoedTrans(const XoGePoint3d& point, XoEdSystem from, XoEdSystem to, bool isDisplacement) {
    if (from == to)
        return point;
    // Applied from right to left: first into the world, then into the target system. With a UCS
    // whose origin is at (10,0,0) and whose axes are parallel to the world's, the world point
    // (12,0,0) becomes (2,0,0), but as a displacement it stays (12,0,0).
    const XoGeMatrix3d conversion = toWorld(to).inverse() * toWorld(from);
    if (!isDisplacement)
        return conversion * point;
    const XoGeVector3d moved = conversion * point.asVector();
    return {moved.x, moved.y, moved.z};
}

int xoedTrans(const XoGePoint3d& point, const resbuf* from, const resbuf* to, bool isDisplacement, XoGePoint3d& out) {
    // Both values must be checked before the casts below, which accept only 0 to 2. On an error
    // `out` is left as it was.
    for (const resbuf* system : {from, to}) {
        if (!system || system->type != XoRb::Short || system->int16 < 0 || system->int16 > 2)
            return XoResult::Error;
    }
    out = xoedTrans(point, static_cast<XoEdSystem>(from->int16), static_cast<XoEdSystem>(to->int16), isDisplacement);
    return XoResult::Normal;
}

int xoedGetCurrentUCS(XoGeMatrix3d& ucsToWorld) {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    if (!database)
        return XoResult::Error;
    ucsToWorld = database->spaces().ucs();
    return XoResult::Normal;
}

int xoedSetCurrentUCS(const XoGeMatrix3d& ucsToWorld) {
    XoDbDatabase* const database = xodbWorkingDatabase();
    const bool isSet = database && database->spaces().setUcs(ucsToWorld) == Volo::ErrorStatus::Ok;
    return isSet ? XoResult::Normal : XoResult::Error;
}

double xoedElevation() {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    return database ? database->spaces().elevation() : 0;
}

XoGePoint3d xoedUcsToWorld(const XoGePoint3d& point) {
    return ucsToWorld() * point;
}
XoGePoint3d xoedWorldToUcs(const XoGePoint3d& point) {
    return ucsToWorld().inverse() * point;
}

int xoedSnapToObject(const XoGePoint3d& point, const wchar_t* snap, XoGePoint3d& out) {
    if (!snap || !(xoEqualNoCase(snap, L"_Near") || xoEqualNoCase(snap, L"Near")))
        return XoResult::Error;
    const XoGsPickEngine engine(currentSpaceId());
    // Picking works in world coordinates, so the point is converted on the way in and the result
    // on the way out. A hit that yields no near point is passed over for the next one.
    for (const XoGsHit& hit : engine.at(xoedUcsToWorld(point), engine.pickAperture())) {
        if (XoGePoint3d nearest; XoGsPickEngine::near(hit, nearest)) {
            out = xoedWorldToUcs(nearest);
            return XoResult::Normal;
        }
    }
    return XoResult::Error;
}
