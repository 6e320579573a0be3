// Edit modes are different ways to drag the same grip. The user switches between them during a drag.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/grip/GripConstraint.h"
#include "base/grip/GripDimensions.h"
#include "base/grip/WorkingPlane.h"

class XoResourceModule;
class ZelGrip;

// The properties that a grip has in one edit mode. Without a constraint the grip follows the cursor. Without a working
// plane the grip keeps its own.
class ZelGripEditMode {
public:
    ZelGripEditMode() = default;
    ~ZelGripEditMode();
    ZelGripEditMode(const ZelGripEditMode&) = delete;
    ZelGripEditMode& operator=(const ZelGripEditMode&) = delete;

    const std::wstring& name() const { return m_name; }
    void setName(const std::wstring& name) { m_name = name; }
    const std::wstring& description() const { return m_description; }
    void setDescription(const std::wstring& description) { m_description = description; }
    const ZelRefPtr<ZelGripConstraint>& constraint() const { return m_constraint; }
    void setConstraint(ZelRefPtr<ZelGripConstraint> constraint) { m_constraint = constraint; }
    const ZelRefPtr<ZelWorkingPlane>& workingPlane() const { return m_workingPlane; }
    void setWorkingPlane(ZelRefPtr<ZelWorkingPlane> plane) { m_workingPlane = plane; }
    const ZelRefPtr<ZelGripDimSetValueSet>& valueSetters() const { return m_valueSetters; }
    void setValueSetters(ZelRefPtr<ZelGripDimSetValueSet> setters) { m_valueSetters = setters; }
    const std::vector<ZelGripDimensions*>& dimensions() const { return m_dimensions; }
    void addDimensions(ZelGripDimensions* set);

    bool hasBadge() const { return m_hasBadge; }
    uint16_t badgeBitmap() const { return m_badgeBitmap; }
    XoResourceModule* badgeResources() const { return m_badgeResources; }
    void setBadge(uint16_t bitmap, XoResourceModule* resources);
    bool hidesDimensions() const { return m_hidesDimensions; }  // true if distances have no meaning in this mode
    void setHidesDimensions(bool hides) { m_hidesDimensions = hides; }

private:
    std::wstring m_name, m_description;
    ZelRefPtr<ZelGripConstraint> m_constraint;
    ZelRefPtr<ZelWorkingPlane> m_workingPlane;
    ZelRefPtr<ZelGripDimSetValueSet> m_valueSetters;
    std::vector<ZelGripDimensions*> m_dimensions;
    XoResourceModule* m_badgeResources = nullptr;
    uint16_t m_badgeBitmap = 0;
    bool m_hasBadge = false, m_hidesDimensions = false;
};

// Owns the edit modes of a grip and applies the current one to it. A drag calls activate, begin and end.
class ZelGripEditModeSwitchBase {
public:
    static constexpr int32_t kNoMode = -1;

    explicit ZelGripEditModeSwitchBase(ZelGrip* grip) : m_grip(grip) {}
    virtual ~ZelGripEditModeSwitchBase();
    ZelGripEditModeSwitchBase(const ZelGripEditModeSwitchBase&) = delete;
    ZelGripEditModeSwitchBase& operator=(const ZelGripEditModeSwitchBase&) = delete;

    virtual Volo::ErrorStatus activate() { return Volo::ErrorStatus::Ok; }  // after a failure, the drag uses no modes
    virtual void begin();                                                   // applies the mode startModeNumber()
    virtual void end();
    // Takes ownership of the mode. By default, modes are numbered from 0 in the order they are added. Returns
    // InvalidInput if the number is in use; the caller then still owns the mode.
    virtual Volo::ErrorStatus addMode(ZelGripEditMode* mode);
    virtual Volo::ErrorStatus addMode(int32_t number, ZelGripEditMode* mode);
    // The same, but the mode is deleted if its number is in use.
    Volo::ErrorStatus takeMode(int32_t number, std::unique_ptr<ZelGripEditMode> mode);
    virtual void* query() { return nullptr; }
    virtual Volo::ErrorStatus applyCurrentMode();

    void setCurrentMode(int32_t number);  // applies the mode even if it is already the current one
    // For a grip that moves together with others: it keeps the properties of the default mode, but is in no mode. The
    // drawing's last mode stays.
    void applyNoMode();
    void leaveMode() { m_currentMode = kNoMode; }  // keeps all properties
    void nextMode() { step(1); }  // goes to the next higher number; after the last mode comes the first
    void previousMode() { step(-1); }
    int32_t currentModeNumber() const { return m_currentMode; }
    ZelGripEditMode* currentMode() const { return mode(m_currentMode); }
    ZelGripEditMode* mode(int32_t number) const;  // null if there is none with the number
    const std::map<int32_t, std::unique_ptr<ZelGripEditMode>>& modes() const { return m_modes; }
    ZelGrip* grip() const { return m_grip; }
    // Returns the mode in which a drag starts. This is the one that was last used with any grip in the drawing, or else
    // the default mode.
    int32_t startModeNumber() const;
    int changes() const { return m_changes; }  // counts how often a mode was applied

protected:
    void step(int direction);

    ZelGrip* m_grip;
    std::map<int32_t, std::unique_ptr<ZelGripEditMode>> m_modes;
    ZelRefPtr<ZelGripConstraint> m_activeConstraint;
    ZelRefPtr<ZelWorkingPlane> m_activePlane;
    ZelRefPtr<ZelGripDimSetValueSet> m_activeSetters;
    int32_t m_currentMode = 0, m_defaultMode = 0;
    int m_changes = 0;
    bool m_isEnabled = false, m_hasBegun = false;
};
