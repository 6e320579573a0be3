// Numbered ways to drag one grip, through which the user steps.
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

// What one mode changes of its grip. Without a constraint the grip follows the cursor, without a plane its own stays.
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
    bool hidesDimensions() const { return m_hidesDimensions; }  // a distance means nothing in this mode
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

// Holds the modes of a grip and hands the parts of the current one to it. A drag calls activate, begin and end.
class ZelGripEditModeSwitchBase {
public:
    explicit ZelGripEditModeSwitchBase(ZelGrip* grip) : m_grip(grip) {}
    virtual ~ZelGripEditModeSwitchBase();
    ZelGripEditModeSwitchBase(const ZelGripEditModeSwitchBase&) = delete;
    ZelGripEditModeSwitchBase& operator=(const ZelGripEditModeSwitchBase&) = delete;

    virtual Volo::ErrorStatus activate() { return Volo::ErrorStatus::Ok; }  // anything else: no modes in this drag
    virtual void begin();  // goes to the mode used last in this drawing, else to the default one
    virtual void end();
    // Numbered in order of adding. InvalidInput, and the mode stays the caller's, when the number is taken.
    virtual Volo::ErrorStatus addMode(ZelGripEditMode* mode);
    virtual Volo::ErrorStatus addMode(int32_t number, ZelGripEditMode* mode);
    virtual void* query() { return nullptr; }
    virtual Volo::ErrorStatus applyCurrentMode();

    void setCurrentMode(int32_t number);  // applies it, also when it is current
    void nextMode() { step(1); }          // through the existing numbers in order, then round
    void previousMode() { step(-1); }
    int32_t currentModeNumber() const { return m_currentMode; }
    int32_t defaultModeNumber() const { return m_defaultMode; }  // the first one added
    ZelGripEditMode* currentMode() const { return mode(m_currentMode); }
    ZelGripEditMode* mode(int32_t number) const;  // null without it
    const std::map<int32_t, std::unique_ptr<ZelGripEditMode>>& modes() const { return m_modes; }
    ZelGrip* grip() const { return m_grip; }
    // The mode that a drag would start with: remembered for the drawing, shared by all its grips.
    int32_t startModeNumber() const;
    int changes() const { return m_changes; }  // grows whenever a mode is applied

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
