// The grips of objects whose shape is one profile or several. A derived factory says how to get at the profiles and
// which grips to make; where these stand, and in which ways they can be dragged, is the same for all.
#pragma once

#include "base/grip/GripFactory.h"

class ZelGeProfile;
class ZelGripProfile;
class ZelGripProfileEdge;
class ZelGripProfileVertex;
struct ZelPlacedProfile;

class ZelGripFactoryProfile : public ZelGripFactory {
public:
    static constexpr int32_t kSingle = -1;  // index of the profile of an object that has but one
    struct IndexedProfile {
        std::shared_ptr<const ZelGeProfile> profile;
        int32_t index = kSingle;
    };

    // With `applyInvalidProfiles` objects are offered also what is no valid shape.
    ZelGripFactoryProfile(const wchar_t* application, XoRxClass* served, uint32_t flag, bool applyInvalidProfiles);

    // NullObject for an object of another class. Profiles seen from the side have no grips.
    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    Volo::ErrorStatus dragGrips(XoDbEntity* object, const ZelGripPointArray2& hot, const XoGeVector3d& offset) override;
    // The grips keep to planes parallel to the world's, and there are none while that is seen from the side.
    Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                   ZelGripPointArray2& grips) override;
    // Vertices move and take their edges along; a picked edge without its ends stays.
    Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all, const XoArray<int32_t>& picked,
                                     const XoGeVector3d& offset) override;

    // ---- what a derived factory says ----
    virtual std::shared_ptr<const ZelGeProfile> profileAt(XoDbEntity* object, int32_t profileIndex);  // null: none
    virtual std::shared_ptr<const ZelGeProfile> profile(XoDbEntity* object) = 0;  // null unless there is just one
    // Appends them; `forStretching` while a command asks.
    virtual Volo::ErrorStatus profiles(XoDbEntity* object, std::vector<IndexedProfile>& list, bool forStretching);
    virtual Volo::ErrorStatus setProfileAt(XoDbEntity* object, const ZelGeProfile& profile, int32_t profileIndex);
    virtual Volo::ErrorStatus setProfile(XoDbEntity* object, const ZelGeProfile& profile) = 0;  // Ok: the object has it
    virtual Volo::ErrorStatus rejectProfile(XoDbEntity* object, const ZelGeProfile& profile);   // not valid
    virtual int32_t glyphVariant(int32_t profileIndex) const;
    virtual Volo::ErrorStatus profileToWorld(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                             int32_t profileIndex, XoGeMatrix3d& matrix);
    virtual Volo::ErrorStatus worldToProfile(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                             int32_t profileIndex, XoGeMatrix3d& matrix);
    virtual ZelGripProfileVertex* makeVertexGrip(XoDbEntity* object, int32_t pointIndex) = 0;
    virtual ZelGripProfileEdge* makeEdgeGrip(XoDbEntity* object, int32_t pointIndex) = 0;
    virtual bool acceptsEntity(XoDbEntity* object) const;

    bool applyInvalidProfiles() const { return m_applyInvalidProfiles; }
    const XoGeVector3d& viewDirection() const { return m_viewDirection; }  // for which grips were made last

    bool flipGlyphsSeenFromBehind = false;

private:
    Volo::ErrorStatus collectProfiles(XoDbEntity* object, std::vector<IndexedProfile>& list, bool forStretching);
    bool wantsGrips(const XoRxClass* kind);
    void addVertexGrips(const ZelPlacedProfile& placed, bool withModes, ZelGripPointArray2& grips);
    void addEdgeGrips(const ZelPlacedProfile& placed, bool withModes, ZelGripPointArray2& grips);
    void place(ZelGripProfile& grip, const ZelPlacedProfile& placed, int32_t glyphKind, double glyphScale) const;
    Volo::ErrorStatus applyOffsetToProfile(XoDbEntity* object, const IndexedProfile& profile,
                                           const XoArray<int>& points, const XoGeVector3d& offset,
                                           std::unique_ptr<ZelGeProfile>& refused);

    XoGeVector3d m_viewDirection;
    bool m_applyInvalidProfiles;
};
