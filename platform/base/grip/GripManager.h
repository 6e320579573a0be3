// Knows the grip factories, asks them for the grips of selected objects, and drives those grips for the host.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "base/grip/EditState.h"
#include "base/grip/GripFactory.h"
#include "host/ed/selection/GripEdit.h"

class ZelGripManager : public XoEdGripProvider {
    XO_CLASS(ZelGripManager)

public:
    static ZelGripManager& instance();

    void addFactory(ZelGripFactory* factory);             // taken over; asked in order of adding
    void removeFactories(std::wstring_view application);  // its library goes
    const std::vector<std::unique_ptr<ZelGripFactory>>& factories() const { return m_factories; }
    ZelEditStateRegistry& editStates() { return m_editStates; }
    bool isGripClassEnabled(const XoRxClass* gripClass) const { return !m_disabledClasses.contains(gripClass); }
    void setGripClassEnabled(const XoRxClass* gripClass, bool enabled);
    int hoverColor() const { return m_hoverColor; }  // colour indices
    int hotColor() const { return m_hotColor; }
    void setColors(int hover, int hot) { m_hoverColor = hover, m_hotColor = hot; }

    // The grips of an object as it is now, made anew only after a change of object, edit state or view.
    const ZelGripPointArray2& grips(XoDbObjectId object);
    void forget(XoDbObjectId object);  // before the object's memory goes
    void forgetAll();
    const XoEdDimDataArray& hoverDimensions() const { return m_hoverDimensions; }  // shown beside the hovered grip

    // Through the factories, for STRETCH: without a factory, the location of the object alone.
    Volo::ErrorStatus gripPoints(const XoDbEntity* object, XoArray<XoGePoint3d>& points);
    Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const XoArray<int>& picked, const XoGeVector3d& offset);

    int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) override;
    void hover(XoDbObjectId object, int32_t index) override;
    std::optional<XoGeVector3d> click(XoDbObjectId object, const XoArray<int32_t>& hot, XoEdInputWait& wait) override;
    void follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoGeVector3d& offset) override;

private:
    struct Request;

    ZelGripManager();
    ~ZelGripManager() override;
    bool serves(const ZelGripFactory& factory, const XoDbEntity& object) const;
    // Calls it with the plain grips of each factory; NotApplicable when none serves the object.
    Volo::ErrorStatus forEachFactory(
        const XoDbEntity* object,
        const std::function<Volo::ErrorStatus(ZelGripFactory&, XoDbEntity*, const ZelGripPointArray2&)>& call);

    std::vector<std::unique_ptr<ZelGripFactory>> m_factories;
    ZelEditStateRegistry m_editStates;
    std::set<const XoRxClass*> m_disabledClasses;
    std::map<XoDbObjectId, std::unique_ptr<Request>> m_requests;
    ZelRefPtr<ZelGrip> m_hovered;
    XoEdDimDataArray m_hoverDimensions;
    int m_hoverColor = 11, m_hotColor = 12;
};
