/*
 * Supplies the default behaviour of grip factories. `createGrips2` forwards to `createGrips`, and
 * `moveGripPoints` turns picked indices into grips for `dragGrips`, so a class that overrides the
 * two basic methods serves STRETCH as well. The moving itself is done by each grip's `moveObject`.
 */
#include "base/grip/GripFactory.h"

#include "base/grip/EditState.h"
#include "base/grip/GripManager.h"

using Volo::ErrorStatus;

ZelGripFactory::ZelGripFactory(const wchar_t* application, XoRxClass* served, uint32_t flag)
    : m_application(application ? application : L""), m_served(served), m_flag(flag) {}
ZelGripFactory::~ZelGripFactory() = default;

ErrorStatus ZelGripFactory::createGrips(XoDbEntity*, double, const XoGeVector3d&, ZelGripPointArray2&) {
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripFactory::dragGrips(XoDbEntity* object, const ZelGripPointArray2& hot, const XoGeVector3d& offset) {
    ErrorStatus first = ErrorStatus::Ok;
    // Goes on after a failure, so the remaining grips are still moved, but returns the first
    // status that isn't Ok.
    for (const ZelRefPtr<ZelGrip>& grip : hot) {
        const ErrorStatus status = grip->moveObject(object, offset);
        if (first == ErrorStatus::Ok)
            first = status;
    }
    return first;
}

ErrorStatus ZelGripFactory::createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                         ZelGripPointArray2& grips) {
    return createGrips(object, gripSize, viewDirection, grips);
}

ErrorStatus ZelGripFactory::moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all,
                                           const XoArray<int32_t>& picked, const XoGeVector3d& offset) {
    ZelGripPointArray2 hot;
    for (const int32_t index : picked) {
        // Skips indices that no grip has: with three grips, {-1, 2, 3} leaves just the third grip.
        if (index >= 0 && static_cast<size_t>(index) < all.size())
            hot.push_back(all[static_cast<size_t>(index)]);
    }
    return dragGrips(object, hot, offset);
}

bool ZelGripFactory::isGripClassEnabled(const XoRxClass* gripClass) const {
    return ZelGripManager::instance().isGripClassEnabled(gripClass);
}
void ZelGripFactory::setEditState(ZelEditState* state) {
    m_editState.reset(state);
}
