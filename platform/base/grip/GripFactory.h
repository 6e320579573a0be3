#pragma once

#include <memory>
#include <string>

#include "base/grip/Grip.h"

class ZelEditState;

// Makes the grips of a class of objects. Handed to the grip manager, which then owns it.
class ZelGripFactory {
public:
    // The flag is the caller's own.
    ZelGripFactory(const wchar_t* application, XoRxClass* served, uint32_t flag);
    virtual ~ZelGripFactory();
    ZelGripFactory(const ZelGripFactory&) = delete;
    ZelGripFactory& operator=(const ZelGripFactory&) = delete;

    // Appends the grips of the object, open for read. `gripSize` in drawing units; the view direction points to the
    // viewer.
    virtual Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                          ZelGripPointArray2& grips);
    virtual Volo::ErrorStatus dragGrips(XoDbEntity* object, const ZelGripPointArray2& hot, const XoGeVector3d& offset);
    // For commands that stretch: grips without edit modes, and the move of the picked ones.
    virtual Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                           ZelGripPointArray2& grips);
    virtual Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all,
                                             const XoArray<int32_t>& picked, const XoGeVector3d& offset);
    virtual bool query() const { return false; }
    // A supplement adds grips to those that the object has anyway, and takes no part in STRETCH.
    virtual bool isSupplement() const { return false; }
    virtual void gripClasses(XoArray<XoRxClass*>& /*classes*/) {}

    bool isGripClassEnabled(const XoRxClass* gripClass) const;  // as the grip manager has it
    XoRxClass* servedClass() const { return m_served; }
    const std::wstring& application() const { return m_application; }
    uint32_t flag() const { return m_flag; }
    ZelEditState* editState() const { return m_editState.get(); }  // null: objects without a state
    void setEditState(ZelEditState* state);                        // taken over

private:
    std::wstring m_application;
    XoRxClass* m_served;
    uint32_t m_flag;
    std::unique_ptr<ZelEditState> m_editState;
};
