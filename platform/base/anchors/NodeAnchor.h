// Ties an entity to a numbered node of a ZelDbNodeHost.
//
// The entity's location is the node plus an offset in world coordinates. Its axes start as those of the host, or as
// those of the anchor's own normal; they are then turned about their X, Y and Z axis in this order, and flipped.
//
// A flat grid holds entities in plan only: their height above it is part of the offset.
#pragma once

#include <array>
#include <optional>

#include "base/anchors/Anchor.h"

class ZelDbNodeAnchor : public ZelDbAnchor {
    XO_CLASS(ZelDbNodeAnchor)

public:
    static constexpr int32_t kNoNode = 0;  // an anchor with this index leaves its entity where it is

    // Another host drops the height above a flat one. Pass the anchored entity, or null for a new anchor. The entity is
    // not mirrored, even if the axes of only one of the two hosts are left-handed.
    Volo::ErrorStatus setHost(XoDbObjectId host, const ZelDbAnchorableEntity* entity = nullptr);
    int32_t hostIndex() const { return m_hostIndex; }
    Volo::ErrorStatus setHostIndex(int32_t index);
    virtual int32_t indexAt(const XoGePoint3d& point) const;  // the host's place there, or kNoNode

    const XoGeVector3d& offset() const { return m_offset; }
    Volo::ErrorStatus setOffset(const XoGeVector3d& offset) { return assign(m_offset, offset); }
    const XoGeVector3d& normal() const { return m_normal; }
    Volo::ErrorStatus setNormal(const XoGeVector3d& normal);  // InvalidInput for a zero vector
    Volo::ErrorStatus setUseHostNormal(bool on);

    double rotationX() const { return m_rotation.x; }
    double rotationY() const { return m_rotation.y; }
    double rotationZ() const { return m_rotation.z; }
    Volo::ErrorStatus setRotationX(double angle) { return assign(m_rotation.x, angle); }
    Volo::ErrorStatus setRotationY(double angle) { return assign(m_rotation.y, angle); }
    Volo::ErrorStatus setRotationZ(double angle) { return assign(m_rotation.z, angle); }

    bool flipX() const { return m_flips[0]; }
    bool flipY() const { return m_flips[1]; }
    bool flipZ() const { return m_flips[2]; }
    Volo::ErrorStatus setFlipX(bool on) { return assign(m_flips[0], on); }
    Volo::ErrorStatus setFlipY(bool on) { return assign(m_flips[1], on); }
    Volo::ErrorStatus setFlipZ(bool on) { return assign(m_flips[2], on); }

    ZelRmCString describe() const override;
    // If the host lacks the node, another one at the entity's place stands in for it until the host has it again.
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;
    // Takes the node at the entity's location, and the entity's present axes. Away from all nodes, an entity with an
    // offset keeps its node and gets a new offset; one without, or with only a height above a flat grid, gets kNoNode.
    Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) override;
    Volo::ErrorStatus takeRotationOf(const ZelDbAnchorableEntity& entity);  // only the axes
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    // Anchors to other kinds of places on a host override this and indexAt.
    // Returns the host's axes with the indexed place as origin, or nothing if the host does not have that place.
    virtual std::optional<XoGeMatrix3d> hostFrame() const;

    bool isNode(int32_t index, const XoGePoint3d& point) const;  // whether exactly this point is that node of the host
    // Whether the entity is beside its place. A height above a flat host doesn't count.
    bool isBesidePlace() const { return !offsetInPlan().isZeroLength(); }
    // Whether this is the anchor's offset in another direction, as after the entity was rotated or mirrored together
    // with its host.
    bool isTurnedOffset(const XoGeVector3d& offset) const;
    // Sets the host index, and on a flat host also the height of the location above the new place.
    Volo::ErrorStatus setIndexAndHeight(int32_t index, const XoGePoint3d& location);
    // Returns whether the place on the host is missing, and the host has changed in the same command as the entity. If
    // both were moved, no other place must be looked for.
    bool hasLostPlace() const;
    // The entity's frame for a frame that hostFrame returned.
    XoGeMatrix3d entityFrame(const XoGeMatrix3d& onHost) const;

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::optional<XoGePoint3d> nodePoint(int32_t index) const;  // nothing if the host lacks that node
    XoGeVector3d flatHostNormal() const;                        // zero for other hosts
    XoGeVector3d offsetInPlan() const;                          // without the height above a flat host
    XoGeMatrix3d baseAxes(const XoGeMatrix3d& onHost) const;    // before the rotations
    XoGeMatrix3d flipping() const;
    bool hasLeftHandedBase() const;  // whether the axes before the rotations are left-handed
    // If hasLeftHandedBase() is no longer `wasLeftHanded`, changes the rotations and flips so that the entity isn't
    // mirrored.
    void keepHand(bool wasLeftHanded);

    int32_t m_hostIndex = kNoNode;
    int32_t m_missingIndex = kNoNode;  // the node for which m_hostIndex stands in
    XoGeVector3d m_offset, m_normal{0, 0, 1}, m_rotation;
    bool m_usesHostNormal = false;
    std::array<bool, 3> m_flips{};
};
