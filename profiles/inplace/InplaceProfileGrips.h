// The grips of a profile that is edited in place: those of every profile, and one at its insertion point.
#pragma once

#include "base/grip/EditState.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "profiles/grips/GripFactoryProfile.h"
#include "profiles/grips/GripProfile.h"

// Adds no behaviour, only a runtime class of its own by which this state can be told from other
// grip states.
class ZelEditStateInPlaceEdit : public ZelEditStateGrip {
    XO_CLASS(ZelEditStateInPlaceEdit)
};

// The state that the factory below installs in its constructor. As it derives from
// ZelEditStateInPlaceEdit, a test for that class covers it too.
class ZelEditStateInPlaceEditProfile : public ZelEditStateInPlaceEdit {
    XO_CLASS(ZelEditStateInPlaceEditProfile)
};

// Differs from the template's other vertex grips by its display representation and runtime class;
// it takes over the template's constructors, which makeVertexGrip relies on.
class ZelGripInPlaceEditProfileVertex : public ZelGripProfileTemplateVertex<ZelDbDispRepEditInPlaceProfile> {
    XO_CLASS(ZelGripInPlaceEditProfileVertex)

public:
    using ZelGripProfileTemplate::ZelGripProfileTemplate;
};

// The counterpart for edges, made by makeEdgeGrip.
class ZelGripInPlaceEditProfileEdge : public ZelGripProfileTemplateEdge<ZelDbDispRepEditInPlaceProfile> {
    XO_CLASS(ZelGripInPlaceEditProfileEdge)

public:
    using ZelGripProfileTemplate::ZelGripProfileTemplate;
};

// Moves the insertion point and leaves the rings where they are.
class ZelGripInPlaceEditProfileInsertionPoint : public ZelGrip {
    XO_CLASS(ZelGripInPlaceEditProfileInsertionPoint)

public:
    ZelGripInPlaceEditProfileInsertionPoint() = default;
    // Reads the component's profile without a test, so the caller has to make sure that there is
    // one.
    ZelGripInPlaceEditProfileInsertionPoint(ZelGripFactory* factory, ZelDbEditInPlaceProfile& component);

    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override;

private:
    // Kept as a member because toolTip hands out a pointer into it.
    ZelRmCString m_toolTip;
};

// Extends the profile factory by the insertion point. Since glyphVariant depends on what
// createGrips last found, the grips of one component have to be finished before those of the next
// are begun.
class ZelGripFactoryInPlaceEditProfile : public ZelGripFactoryProfile {
public:
    ZelGripFactoryInPlaceEditProfile();

    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                   ZelGripPointArray2& grips) override;
    // Appends to the array and leaves what is already in it.
    void gripClasses(XoArray<XoRxClass*>& classes) override;
    std::shared_ptr<const ZelGeProfile> profile(XoDbEntity* object) override;
    // An invalid profile is only shown beside the component's own.
    Volo::ErrorStatus setProfile(XoDbEntity* object, const ZelGeProfile& profile) override;
    int32_t glyphVariant(int32_t profileIndex) const override;
    ZelGripProfileVertex* makeVertexGrip(XoDbEntity* object, int32_t pointIndex) override;
    ZelGripProfileEdge* makeEdgeGrip(XoDbEntity* object, int32_t pointIndex) override;

private:
    void addInsertionPointGrip(ZelDbEditInPlaceProfile& component, const XoGeVector3d& viewDirection,
                               ZelGripPointArray2& grips);

    // Set anew by each createGrips call that gets past its early returns; otherwise the value of
    // the previous component stays.
    bool m_editsStyles = false;  // the grips being made belong to a ZelDbKeptListsEditor
};
