// Grips on the outline of an object that has a profile: one at each vertex and one in the middle of each segment.
//
// A drag changes a copy of the profile and then sets it on the object. If the copy is not a valid profile, it is drawn
// at the cursor and the object stays unchanged, unless the factory applies invalid profiles.
#pragma once

#include "base/grip/Grip.h"
#include "graphics/faces/FaceHover.h"

class ZelGeProfile;
class ZelGeRing;
class ZelGeSegment;
class ZelGripAdditionalGraphicsProfile;
class ZelGripFactoryProfile;

class ZelGripProfile : public ZelGrip {
    XO_CLASS(ZelGripProfile)

public:
    ZelGripProfile() = default;
    // Points are numbered as in ZelGeProfile::gripPoints.
    ZelGripProfile(ZelGripFactoryProfile* factory, XoDbEntity* object, int32_t pointIndex);
    ~ZelGripProfile() override;

    // Moves only this grip's point. Returns InvalidInput if the point cannot be moved there.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    virtual XoGeMatrix3d worldToProfile(XoDbEntity* object) const;
    // Sets the grip's status and, while the grip is hovered, highlights the given edges.
    enum class Hover : int32_t { EdgesAtVertex = 0, Edge = 1, WholeProfile = 2 };
    virtual void updateHoverGraphics(XoDbEntity* object, ZelGripStatus status, Hover edges);

    int32_t pointIndex() const { return elementNumber(); }
    int32_t segmentNumber() const { return pointIndex() / 2; }            // for a vertex, the segment that starts there
    ZelGripAdditionalGraphicsProfile* profileAdditionalGraphics() const;  // null while there are none

    // ---- the steps of a drag ----
    // Sets the profile on the object as described above. Does nothing for null.
    Volo::ErrorStatus applyProfile(XoDbEntity* object, std::unique_ptr<ZelGeProfile> profile);
    // Moves the grip's segment, or its whole ring, along `offsetDirection`. Returns InvalidInput if the object has no
    // profile.
    Volo::ErrorStatus offsetEdge(XoDbEntity* object, const XoGeVector3d& offset, bool wholeRing);
    void updateParallelDimensions(const XoGeVector3d& offset);
    // See ZelProfileEdits::offsetSegment. Also returns null if the profile has no such ring or segment.
    static std::unique_ptr<ZelGeProfile> offsetSegment(const ZelGeProfile& profile, const ZelGeRing* ring, int index,
                                                       double distance);

    // ---- highlighting ----
    static void buildHoverGraphics(Hover edges, const ZelGeProfile& profile, int32_t pointIndex,
                                   ZelFaceHoverList& hovers, const XoGeMatrix3d& profileToWorld);
    // These append low upright faces along a segment or a line, because highlights are made from faces.
    static void addSegmentFaces(std::vector<Ostrel::Face>& faces, const ZelGeSegment& segment);
    static void addFenceFace(std::vector<Ostrel::Face>& faces, const XoGePoint2d& from, const XoGePoint2d& to,
                             double height);

    int32_t profileIndex = -1;   // the index of the object's profile; -1 if the object has a single profile
    int32_t profileOrdinal = 1;  // the position of the profile among those that have grips, counted from 1

    // The factory sets these for the grips of edges. The directions are unit vectors in world coordinates. A positive
    // distance moves the edge along `offsetDirection`. `parallelDirection` is the common direction of the neighbouring
    // edges if they are parallel.
    XoGeVector3d offsetDirection, parallelDirection;
    XoGeVector3d endVertexVector;                     // from the grip to the end of its segment
    ZelGripDimensions* parallelDimensions = nullptr;  // how far that end slides along its neighbour; not owned

protected:
    ZelGripFactoryProfile* profileFactory() const;
    std::shared_ptr<const ZelGeProfile> objectProfile(XoDbEntity* object) const;  // null if the object has no profile
    XoGeVector2d toProfile(XoDbEntity* object, const XoGeVector3d& offset) const;
    void clearRefused();

private:
    ZelFaceHoverList m_hovers;
};

class ZelGripProfileVertex : public ZelGripProfile {
    XO_CLASS(ZelGripProfileVertex)

public:
    enum Mode : int32_t { kMove = 0, kRemove = 1, kOffsetEdges = 2 };

    using ZelGripProfile::ZelGripProfile;
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    XoRxClass* additionalGraphicsClass() override;
    void setGripStatus(XoDbEntity* object, ZelGripStatus status) override;

    // These do what a drag does in the grip's modes. They return InvalidInput if the object has no profile, and the
    // second one also if the profile no longer has the vertex.
    Volo::ErrorStatus removeVertex(XoDbEntity* object);
    Volo::ErrorStatus offsetAdjacentEdges(XoDbEntity* object, const XoGeVector3d& offset);
    // Returns a changed copy, or null if the vertex can't be removed.
    std::unique_ptr<ZelGeProfile> profileWithoutVertex(const ZelGeProfile& profile) const;
    // Returns how far the segment must be offset to pass through `base` + `offset`.
    static double signedDistanceToSegment(const ZelGeSegment& segment, const XoGePoint2d& base,
                                          const XoGeVector2d& offset);
};

class ZelGripProfileEdge : public ZelGripProfile {
    XO_CLASS(ZelGripProfileEdge)

public:
    enum Mode : int32_t {
        kOffsetLine = 0,
        kSplitLine = 1,
        kConvertToArc = 2,
        kOffsetArc = 3,
        kBendArc = 4,
        kStraighten = 5,
        kSplitArc = 6,
        kOffsetRing = 7
    };

    using ZelGripProfile::ZelGripProfile;
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    XoRxClass* additionalGraphicsClass() override;
    void setGripStatus(XoDbEntity* object, ZelGripStatus status) override;
    virtual bool offersRingOffset() const { return true; }

    // These do what a drag does in the grip's modes. The offset leads from the middle of the segment, in the profile's
    // coordinates. They return InvalidInput if the object has no profile.
    Volo::ErrorStatus addVertex(XoDbEntity* object, const XoGeVector2d& offset);
    Volo::ErrorStatus convertToArc(XoDbEntity* object, const XoGeVector2d& offset);
    Volo::ErrorStatus straighten(XoDbEntity* object);
};

// A typed value moves the edge along its offset direction.
class ZelGripDimSetValueEdgeStretchOffset : public ZelGripDimSetValue {
public:
    explicit ZelGripDimSetValueEdgeStretchOffset(ZelGripProfileEdge* edge) : ZelGripDimSetValue(edge), m_edge(*edge) {}
    Volo::ErrorStatus setValue(XoDbEntity* object, double value) override;

private:
    ZelGripProfileEdge& m_edge;
};

// A typed value slides the ends of the edge by that distance along the parallel neighbours.
class ZelGripDimSetValueEdgeStretchParallel : public ZelGripDimSetValue {
public:
    explicit ZelGripDimSetValueEdgeStretchParallel(ZelGripProfileEdge* edge)
        : ZelGripDimSetValue(edge), m_edge(*edge) {}
    Volo::ErrorStatus setValue(XoDbEntity* object, double value) override;

private:
    ZelGripProfileEdge& m_edge;
};

// A grip that belongs to a single display representation.
template <class Grip, class Representation>
class ZelGripProfileTemplate : public Grip {
public:
    using Grip::Grip;
    const ZelGripData& appearance() override {
        m_data.index = this->profileOrdinal;
        m_data.classes = {Representation::desc()};
        return m_data;
    }

private:
    static constexpr int32_t kShape = 0, kStyle = 2, kVariant = 1;
    static constexpr uint16_t kFlags = 81;
    ZelGripData m_data{kShape, kStyle, kVariant, kFlags};
};
template <class Representation>
using ZelGripProfileTemplateVertex = ZelGripProfileTemplate<ZelGripProfileVertex, Representation>;
template <class Representation>
using ZelGripProfileTemplateEdge = ZelGripProfileTemplate<ZelGripProfileEdge, Representation>;
