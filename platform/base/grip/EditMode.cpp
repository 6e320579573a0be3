/*
 * Lets a grip switch between numbered edit modes, each with its own constraint, working plane,
 * value setters and dimensions. Beginning a drag picks the drawing's last used mode if the grip
 * has it, and stepping or setting a mode applies it to the grip and remembers it for the drawing.
 * The modes hold references to their dimension sets, which several modes can share.
 */
#include "base/grip/EditMode.h"

#include "base/grip/Grip.h"
#include "base/session/Session.h"

using Volo::ErrorStatus;

namespace {

// Returns the data of the drawing that contains the grip's object. All grips of the drawing share the last edit mode.
ZelDatabaseDataZelBase* dataOf(const ZelGrip& grip) {
    ZelBaseSession* const session = zelBaseSession();
    return session ? zelBaseDatabaseData(session, grip.objectId().database()) : nullptr;
}

}  // namespace

ZelGripEditMode::~ZelGripEditMode() {
    for (ZelGripDimensions* const set : m_dimensions)
        set->release();
}

void ZelGripEditMode::addDimensions(ZelGripDimensions* set) {
    // A set is held once per entry, to match the single release in the destructor.
    if (!set || std::find(m_dimensions.begin(), m_dimensions.end(), set) != m_dimensions.end())
        return;
    set->hold();
    m_dimensions.push_back(set);
}

void ZelGripEditMode::setBadge(uint16_t bitmap, XoResourceModule* resources) {
    m_hasBadge = true;
    m_badgeBitmap = bitmap;
    m_badgeResources = resources;
}

ZelGripEditModeSwitchBase::~ZelGripEditModeSwitchBase() = default;

ZelGripEditMode* ZelGripEditModeSwitchBase::mode(int32_t number) const {
    const auto at = m_modes.find(number);
    return at == m_modes.end() ? nullptr : at->second.get();
}

ErrorStatus ZelGripEditModeSwitchBase::addMode(ZelGripEditMode* mode) {
    // Numbers modes 0, 1, 2 in the order of adding. If the number is taken, as 2 is when the modes
    // are 0 and 2, the result is InvalidInput.
    return addMode(static_cast<int32_t>(m_modes.size()), mode);
}

// The switch owns the mode after success; if the input is refused, it stays with the caller. The
// first mode added becomes the default.
ErrorStatus ZelGripEditModeSwitchBase::addMode(int32_t number, ZelGripEditMode* mode) {
    if (!mode || m_modes.contains(number))
        return ErrorStatus::InvalidInput;
    if (m_modes.empty())
        m_defaultMode = number;
    m_modes.emplace(number, mode);
    for (ZelGripDimensions* const set : mode->dimensions())
        m_grip->addDimensions(set);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripEditModeSwitchBase::takeMode(int32_t number, std::unique_ptr<ZelGripEditMode> mode) {
    const ErrorStatus status = addMode(number, mode.get());
    // Looks in the map rather than at the status, so that the mode has exactly one owner. A
    // refused mode is deleted with the parameter.
    if (mode && this->mode(number) == mode.get())
        mode.release();  // It is owned by m_modes now, even if its badge is missing.
    return status;
}

int32_t ZelGripEditModeSwitchBase::startModeNumber() const {
    const ZelDatabaseDataZelBase* const data = dataOf(*m_grip);
    return data && m_modes.contains(data->lastEditMode) ? data->lastEditMode : m_defaultMode;
}

void ZelGripEditModeSwitchBase::begin() {
    if (!m_modes.empty())
        setCurrentMode(startModeNumber());
    m_hasBegun = true;
}
void ZelGripEditModeSwitchBase::end() {
    m_hasBegun = false;
}

void ZelGripEditModeSwitchBase::setCurrentMode(int32_t number) {
    m_currentMode = number;
    // An unknown number becomes current, but isn't remembered for the drawing.
    if (applyCurrentMode() != ErrorStatus::Ok || !currentMode())
        return;
    if (ZelDatabaseDataZelBase* const data = dataOf(*m_grip))
        data->lastEditMode = m_currentMode;
}

void ZelGripEditModeSwitchBase::applyNoMode() {
    m_currentMode = m_defaultMode;
    // Bypasses setCurrentMode, so that the drawing's last mode is kept for the next grip.
    applyCurrentMode();
    leaveMode();
}

void ZelGripEditModeSwitchBase::step(int direction) {
    if (m_modes.empty())
        return;
    auto at = m_modes.find(m_currentMode);
    if (direction > 0)
        at = at == m_modes.end() || std::next(at) == m_modes.end() ? m_modes.begin() : std::next(at);
    else
        at = std::prev(at == m_modes.begin() ? m_modes.end() : at);
    setCurrentMode(at->first);
}

ErrorStatus ZelGripEditModeSwitchBase::applyCurrentMode() {
    ++m_changes;
    const ZelGripEditMode* const current = currentMode();
    // Without a current mode, the constraint, plane and setters stay as they are, but all
    // dimensions become inactive below.
    if (current) {
        if (m_activeConstraint)
            m_activeConstraint->deactivate();
        m_grip->setConstraint(m_activeConstraint = current->constraint());
        // A plane shared by the old and the new mode stays active instead of being switched off
        // and on.
        if (!(m_activePlane == current->workingPlane())) {
            if (m_activePlane && m_activePlane->isActive())
                m_activePlane->deactivate();
            m_activePlane = current->workingPlane();
            if (m_activePlane && !m_activePlane->isActive()) {
                m_grip->setWorkingPlane(m_activePlane);
                m_activePlane->activate();
            }
        }
        m_grip->setValueSetters(m_activeSetters = current->valueSetters());
    }
    for (const auto& [number, mode] : m_modes)
        for (ZelGripDimensions* const set : mode->dimensions())
            set->setInactive(true);
    if (current && !current->hidesDimensions())
        for (ZelGripDimensions* const set : current->dimensions())
            set->setInactive(false);  // last, since modes can share a set
    return ErrorStatus::Ok;
}
