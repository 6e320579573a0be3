/*
 * Makes the derived class's plane the current coordinate system and later puts the saved one back,
 * with m_isActive turning a repeated call in the same state into a no-op.
 */
#include "base/grip/WorkingPlane.h"

#include "base/data/Dictionaries.h"
#include "host/db/Database.h"
#include "host/ed/Ucs.h"
#include "host/ge/Plane.h"

using Volo::ErrorStatus;

ErrorStatus ZelWorkingPlane::activate() {
    if (m_isActive)
        return ErrorStatus::Ok;
    if (xoedGetCurrentUCS(m_formerUcs) != XoResult::Normal)
        return ErrorStatus::NoDatabase;
    const Zel::Unrecorded unrecorded(xodbWorkingDatabase());
    XoGePlane plane({}, XoGeVector3d::kZAxis);
    ErrorStatus status = getPlane(plane);
    if (status == ErrorStatus::Ok)
        status = setPlane(plane);
    // If getPlane() or setPlane() fails, the plane stays inactive, and deactivate() then restores
    // nothing.
    m_isActive = status == ErrorStatus::Ok;
    if (m_isActive)
        m_temporaryUcs.emplace(m_formerUcs);
    return status;
}

ErrorStatus ZelWorkingPlane::deactivate() {
    if (!m_isActive)
        return ErrorStatus::Ok;
    // Cleared before the restore is tried, so a second call returns Ok even if this one fails.
    m_isActive = false;
    m_temporaryUcs.reset();
    if (!xodbWorkingDatabase())
        return ErrorStatus::NoDatabase;
    const Zel::Unrecorded unrecorded(xodbWorkingDatabase());
    return xoedSetCurrentUCS(m_formerUcs) == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::NoDatabase;
}

ZelWorkingPlane::~ZelWorkingPlane() = default;
