#include "base/grip/WorkingPlane.h"

#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/ed/Ucs.h"
#include "host/ge/Plane.h"

using Volo::ErrorStatus;

namespace {

// Turns undo recording off, because activating a plane for a drag is not an undo step.
class Unrecorded {
public:
    Unrecorded() : m_journal(xodbWorkingDatabase() ? xodbWorkingDatabase()->journal() : nullptr) {
        if (m_journal)
            m_wasRecording = m_journal->setRecording(false);
    }
    ~Unrecorded() {
        if (m_journal)
            m_journal->setRecording(m_wasRecording);
    }
    Unrecorded(const Unrecorded&) = delete;
    Unrecorded& operator=(const Unrecorded&) = delete;

private:
    ChangeJournal* m_journal;
    bool m_wasRecording = false;
};

}  // namespace

ErrorStatus ZelWorkingPlane::activate() {
    if (m_isActive)
        return ErrorStatus::Ok;
    if (xoedGetCurrentUCS(m_formerUcs) != XoResult::Normal)
        return ErrorStatus::NoDatabase;
    const Unrecorded unrecorded;
    XoGePlane plane({}, XoGeVector3d::kZAxis);
    ErrorStatus status = getPlane(plane);
    if (status == ErrorStatus::Ok)
        status = setPlane(plane);
    m_isActive = status == ErrorStatus::Ok;
    if (m_isActive)
        m_temporaryUcs.emplace(m_formerUcs);
    return status;
}

ErrorStatus ZelWorkingPlane::deactivate() {
    if (!m_isActive)
        return ErrorStatus::Ok;
    m_isActive = false;
    m_temporaryUcs.reset();
    const Unrecorded unrecorded;
    return xoedSetCurrentUCS(m_formerUcs) == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::NoDatabase;
}

ZelWorkingPlane::~ZelWorkingPlane() = default;
