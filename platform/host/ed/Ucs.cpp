#include "host/ed/Ucs.h"

#include "host/db/Database.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/Tolerance.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"
#include "system/text/Text.h"

namespace {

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
    const XoGeMatrix3d conversion = toWorld(to).inverse() * toWorld(from);
    if (!isDisplacement)
        return conversion * point;
    const XoGeVector3d moved = conversion * point.asVector();
    return {moved.x, moved.y, moved.z};
}

int xoedTrans(const XoGePoint3d& point, const resbuf* from, const resbuf* to, bool isDisplacement, XoGePoint3d& out) {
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
    const XoDbDrawingHeader& header = database->header();
    const XoGeVector3d x = header.point(XoDbSetting::UcsXAxis).asVector(),
                       y = header.point(XoDbSetting::UcsYAxis).asVector();
    ucsToWorld.setCoordSystem(header.point(XoDbSetting::UcsOrigin), x, y, x.crossProduct(y));
    return XoResult::Normal;
}

int xoedSetCurrentUCS(const XoGeMatrix3d& ucsToWorld) {
    XoDbDatabase* const database = xodbWorkingDatabase();
    if (!database)
        return XoResult::Error;
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    ucsToWorld.getCoordSystem(origin, x, y, z);
    const XoGeTol tolerance{1e-6, 1e-6};
    const bool isFrame = std::abs(x.length() - 1) < 1e-6 && std::abs(y.length() - 1) < 1e-6 &&
                         x.isPerpendicularTo(y, tolerance) && x.crossProduct(y).isEqualTo(z, tolerance);
    if (!isFrame)
        return XoResult::Error;
    XoDbDrawingHeader& header = database->header();
    for (const auto& [setting, value] :
         {std::pair(XoDbSetting::UcsOrigin, origin), std::pair(XoDbSetting::UcsXAxis, XoGePoint3d(x.x, x.y, x.z)),
          std::pair(XoDbSetting::UcsYAxis, XoGePoint3d(y.x, y.y, y.z))}) {
        if (header.set(setting, value) != Volo::ErrorStatus::Ok)
            return XoResult::Error;
    }
    return XoResult::Normal;
}

double xoedElevation() {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    if (!database)
        return 0;
    const bool isModel = currentSpaceId(database) == database->modelSpaceId();
    return database->header().real(isModel ? XoDbSetting::ModelElevation : XoDbSetting::PaperElevation);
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
    for (const XoGsHit& hit : engine.at(xoedUcsToWorld(point), engine.pickAperture())) {
        if (XoGePoint3d nearest; XoGsPickEngine::near(hit, nearest)) {
            out = xoedWorldToUcs(nearest);
            return XoResult::Normal;
        }
    }
    return XoResult::Error;
}
