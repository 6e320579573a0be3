// The base of the factories that make grips for objects whose shape is one or more profiles. A derived factory reads
// and writes the profiles of its objects and creates the grip objects. This class places the grips and gives them their
// edit modes.
#pragma once

#include "base/grip/GripFactory.h"
#include "host/ed/selection/GripEdit.h"

class ZelGeProfile;
class ZelGeRing;
class ZelGripProfile;
class ZelGripProfileEdge;
class ZelGripProfileVertex;
struct ZelPlacedProfile;

class ZelGripFactoryProfile : public ZelGripFactory {
public:
    static constexpr int32_t kSingle = -1;  // The profile index for objects that have a single profile.
    struct IndexedProfile {
        std::shared_ptr<const ZelGeProfile> profile;
        int32_t index = kSingle;
    };

    // With `applyInvalidProfiles`, profiles that are not valid are passed to `setProfileAt` instead of `rejectProfile`.
    ZelGripFactoryProfile(const wchar_t* application, XoRxClass* served, uint32_t flag, bool applyInvalidProfiles);

    // Returns NullObject for an object of another class. Profiles seen from the side get no grips.
    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    Volo::ErrorStatus dragGrips(XoDbEntity* object, const ZelGripPointArray2& hot, const XoGeVector3d& offset) override;
    // Makes grips that move parallel to the world's XY plane, also if that plane is seen from the side.
    Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                   ZelGripPointArray2& grips) override;
    // Moves the picked vertices, and with them the ends of their edges. Picked edge grips are ignored.
    Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all, const XoArray<int32_t>& picked,
                                     const XoGeVector3d& offset) override;

    // ---- the object's profiles and grips, supplied by derived factories ----
    // Returns null if the object has no profile of that index.
    virtual std::shared_ptr<const ZelGeProfile> profileAt(XoDbEntity* object, int32_t profileIndex);
    // Returns the object's single profile, or null if `profiles` must be called instead.
    virtual std::shared_ptr<const ZelGeProfile> profile(XoDbEntity* object) = 0;
    // Appends the profiles of an object that has several. `forStretching` is true for the grips of the STRETCH command.
    virtual Volo::ErrorStatus profiles(XoDbEntity* object, std::vector<IndexedProfile>& list, bool forStretching);
    virtual Volo::ErrorStatus setProfileAt(XoDbEntity* object, const ZelGeProfile& profile, int32_t profileIndex);
    // Returns Ok only if the object has accepted the profile.
    virtual Volo::ErrorStatus setProfile(XoDbEntity* object, const ZelGeProfile& profile) = 0;
    // Called in place of `setProfileAt` when a drag results in a profile that is not valid.
    virtual Volo::ErrorStatus rejectProfile(XoDbEntity* object, const ZelGeProfile& profile);
    // Called when all vertices of the single profile move equally far. Returns NotApplicable if the object stays where
    // it is and takes the moved profile.
    virtual Volo::ErrorStatus moveWhole(XoDbEntity* object, const XoGeVector3d& offset);
    virtual int32_t glyphVariant(int32_t profileIndex) const;
    virtual Volo::ErrorStatus profileToWorld(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                             int32_t profileIndex, XoGeMatrix3d& matrix);
    virtual Volo::ErrorStatus worldToProfile(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                             int32_t profileIndex, XoGeMatrix3d& matrix);
    virtual ZelGripProfileVertex* makeVertexGrip(XoDbEntity* object, int32_t pointIndex) = 0;
    virtual ZelGripProfileEdge* makeEdgeGrip(XoDbEntity* object, int32_t pointIndex) = 0;
    virtual bool acceptsEntity(XoDbEntity* object) const;

    bool applyInvalidProfiles() const { return m_applyInvalidProfiles; }
    // The view direction for which grips were last made.
    const XoGeVector3d& viewDirection() const { return m_viewDirection; }

    bool flipGlyphsSeenFromBehind = false;

    // ---- the steps of the functions above, for factories that place grips in another way ----
    // Takes the axes of the plane in which the grips that are added next can move. Returns false if that plane is seen
    // from the side.
    bool takeCoordinateSystem(const XoGeMatrix3d& frame, const XoGeVector3d& viewDirection);
    // These append a grip for each vertex or each edge. Without modes, the grips can only be moved. `ordinal` is that
    // of ZelGripProfile::profileOrdinal.
    void addVertexGrips(XoDbEntity* object, const IndexedProfile& profile, int32_t ordinal, const XoGeMatrix3d& toWorld,
                        ZelGripPointArray2& grips, bool withModes);
    void addEdgeGrips(XoDbEntity* object, const IndexedProfile& profile, int32_t ordinal, const XoGeMatrix3d& toWorld,
                      ZelGripPointArray2& grips, bool withModes);
    static void flipGlyphIfSeenFromBehind(const XoGeVector3d& viewDirection, const XoGeVector3d& normal, ZelGrip& grip);
    // Returns whether the neighbours of a segment are parallel lines, and gets their direction.
    static bool adjacentSegmentsParallel(const ZelGeRing& ring, int segment, XoGeVector2d& direction);
    // Moves points of the profile in its plane and passes the result to the object. If the object does not accept it,
    // it is moved into `refused`, which is null otherwise. Points are numbered as in ZelGeProfile::gripPoints. Returns
    // MissingArgument without a profile.
    Volo::ErrorStatus applyOffsetToProfile(XoDbEntity* object, const IndexedProfile& profile,
                                           const XoArray<int>& points, const XoEdGivenMove& move,
                                           std::unique_ptr<ZelGeProfile>& refused);

private:
    Volo::ErrorStatus collectProfiles(XoDbEntity* object, std::vector<IndexedProfile>& list, bool forStretching);
    bool wantsGrips(const XoRxClass* kind);
    ZelPlacedProfile placedProfile(XoDbEntity* object, const IndexedProfile& profile, int32_t ordinal,
                                   const XoGeMatrix3d& toWorld) const;
    void place(ZelGripProfile& grip, const ZelPlacedProfile& placed, int32_t glyphKind, double glyphScale) const;

    XoGeVector3d m_viewDirection, m_xAxis, m_yAxis, m_zAxis;
    bool m_applyInvalidProfiles;
};
