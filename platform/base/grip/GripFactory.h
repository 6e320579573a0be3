#pragma once

#include <memory>
#include <string>

#include "base/grip/Grip.h"

class ZelEditState;

// Creates the grips for the objects of a class. Factories are added to the grip manager, which owns them.
class ZelGripFactory {
public:
    // The flag is stored for the caller.
    ZelGripFactory(const wchar_t* application, XoRxClass* served, uint32_t flag);
    virtual ~ZelGripFactory();
    ZelGripFactory(const ZelGripFactory&) = delete;
    ZelGripFactory& operator=(const ZelGripFactory&) = delete;

    // Appends the grips of the object, which is open for read. `gripSize` is in drawing units. The view direction
    // points towards the viewer.
    virtual Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                          ZelGripPointArray2& grips);
    virtual Volo::ErrorStatus dragGrips(XoDbEntity* object, const ZelGripPointArray2& hot, const XoGeVector3d& offset);
    // These two are used by STRETCH: the first creates grips without edit modes, the second moves the picked ones.
    virtual Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                           ZelGripPointArray2& grips);
    virtual Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all,
                                             const XoArray<int32_t>& picked, const XoGeVector3d& offset);
    virtual bool query() const { return false; }
    // A supplement adds grips to those that the object has without it. STRETCH ignores it.
    virtual bool isSupplement() const { return false; }
    virtual void gripClasses(XoArray<XoRxClass*>& /*classes*/) {}

    bool isGripClassEnabled(const XoRxClass* gripClass) const;  // asks the grip manager
    XoRxClass* servedClass() const { return m_served; }
    const std::wstring& application() const { return m_application; }
    uint32_t flag() const { return m_flag; }
    ZelEditState* editState() const { return m_editState.get(); }  // null if the factory serves objects without a state
    void setEditState(ZelEditState* state);                        // takes ownership

private:
    std::wstring m_application;
    XoRxClass* m_served;
    uint32_t m_flag;
    std::unique_ptr<ZelEditState> m_editState;
};
