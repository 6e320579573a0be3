// Owns the grip factories, gets the grips of selected objects from them, and handles the host's events for these grips.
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

    void addFactory(ZelGripFactory* factory);  // takes ownership; grips appear in the order of the factories
    void removeFactories(std::wstring_view application);
    void removeThoseOf(const XoRxLibraryRange& library);  // factories and edit states
    const std::vector<std::unique_ptr<ZelGripFactory>>& factories() const { return m_factories; }
    ZelEditStateRegistry& editStates() { return m_editStates; }
    bool isGripClassEnabled(const XoRxClass* gripClass) const { return !m_disabledClasses.contains(gripClass); }
    void setGripClassEnabled(const XoRxClass* gripClass, bool enabled);
    int hoverColor() const { return m_hoverColor; }  // colour indices
    int hotColor() const { return m_hotColor; }
    void setColors(int hover, int hot) { m_hoverColor = hover, m_hotColor = hot; }

    // Returns the current grips of an object. They are cached until the object, an edit state or the view changes.
    const ZelGripPointArray2& grips(XoDbObjectId object);
    void forget(XoDbObjectId object);  // deletes the cached grips of the object
    void forgetAll();
    const XoEdDimDataArray& hoverDimensions() const { return m_hoverDimensions; }  // of the grip under the cursor

    // The grip points for STRETCH. If no factory serves the object, its location is the only one.
    Volo::ErrorStatus gripPoints(const XoDbEntity* object, XoArray<XoGePoint3d>& points);
    Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const XoArray<int>& picked, const XoGeVector3d& offset);

    int32_t gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) override;
    void hover(XoDbObjectId object, int32_t index) override;
    std::optional<XoEdGivenMove> click(XoDbObjectId object, const XoArray<int32_t>& hot, XoEdInputWait& wait) override;
    void follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoEdGivenMove& move) override;

private:
    struct Request;

    ZelGripManager();
    ~ZelGripManager() override;
    // Drags the clicked grips until the user is done. If the palette changes the object meanwhile, goes on with its new
    // grips at the indices `hot`.
    std::optional<XoEdGivenMove> drag(XoDbObjectId object, const XoArray<int32_t>& hot,
                                      const ZelGripPointArray2& clicked, XoEdInputWait& wait);
    void removeFactories(const std::function<bool(const ZelGripFactory&)>& isGone);
    bool serves(const ZelGripFactory& factory, const XoDbEntity& object) const;
    // Calls the function for each factory, with its grips for STRETCH. Returns NotApplicable if none serves the object.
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
