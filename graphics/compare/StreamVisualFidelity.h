// Records the lines and arcs that entities draw, with their traits, into a snapshot or its tree.
#pragma once

#include "base/display/StreamVolo.h"

class ZelGraphicsVectorCurve;
class ZelVDiffSpatialTree;
class ZelVisualFile;

class ZelStreamVisualFidelity : public ZelStreamVolo {
    XO_CLASS(ZelStreamVisualFidelity)

public:
    ZelStreamVisualFidelity();  // For the working drawing.
    ZelStreamVisualFidelity(ZelVisualFile* target, XoDbDatabase* database)
        : ZelStreamVolo(database), m_target(target) {}

    // Nothing is recorded without a target. In tree mode, the target's own tree is used unless another one is set.
    void setTarget(ZelVisualFile* target) { m_target = target; }
    void setTree(ZelVDiffSpatialTree* tree) { m_tree = tree; }
    ZelVDiffSpatialTree* tree() const { return m_tree; }

    // Pattern hatches and texts are left out if the settings say so. A filled hatch is recorded as its boundary.
    void streamEntity(XoDbEntity* entity, bool flag = false) override;
    using ZelStreamVolo::text;
    void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
              const wchar_t* string, int length, bool isRaw, double height, double widthFactor,
              double oblique) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;

private:
    void record(const ZelGraphicsVectorCurve& curve);

    ZelVisualFile* m_target = nullptr;
    ZelVDiffSpatialTree* m_tree = nullptr;
};
