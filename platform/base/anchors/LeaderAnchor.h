// Ties an entity to a node by a leader, which the entity draws. The leader lies in the plane of the host. It keeps its
// shape when the host is turned, so the offset of the entity turns too.
//
//            +-- second extension --o entity
//           /
//          / first extension, in the direction
//   node  o
#pragma once

#include "base/anchors/NodeAnchor.h"

class ZelDbLeaderAnchor : public ZelDbNodeAnchor {
    XO_CLASS(ZelDbLeaderAnchor)

public:
    double direction() const { return m_direction; }  // from the host's X axis
    Volo::ErrorStatus setDirection(double angle) { return assign(m_direction, angle); }
    double firstExtension() const { return m_firstExtension; }
    Volo::ErrorStatus setFirstExtension(double length) { return assign(m_firstExtension, length); }
    Volo::ErrorStatus setSecondExtension(double length) { return assign(m_secondExtension, length); }

    void initFromDatabase(XoDbDatabase* db) override;  // sizes the leader for the drawing's annotation
    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;
    // An entity on another node takes that node. Anywhere else it keeps its own, and the first extension is redirected.
    Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) override;
    void draw(const ZelDbAnchorableEntity& entity, ZelStreamVolo& stream) const override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Volo::ErrorStatus takeNewPlaceOf(const ZelDbAnchorableEntity& entity, const std::optional<XoGeMatrix3d>& onHost);
    Volo::ErrorStatus turnOffset(const XoGeMatrix3d& onHost);
    XoGeVector3d toBend() const;  // from the node, in the host's axes
    XoGeMatrix3d frameAtEnd(const XoGeMatrix3d& onHost) const;

    double m_direction = 0, m_firstExtension = 0, m_secondExtension = 0;
    std::optional<XoGeMatrix3d> m_hostAxes;  // for which the offset holds
};
