// Called only by other modules.
#pragma once

#include "grips/rows/GridLengthString.h"

// The row of a line whose nodes were placed one by one. An offset grip also moves the inner nodes. The row's own grip
// moves one inner node or places a new one, and the distances to that node can be typed.
class ZelGripDimensionsGridLengthStringManual : public ZelGripDimensionsGridLengthString {
    XO_CLASS(ZelGripDimensionsGridLengthStringManual)

public:
    // For an offset grip.
    ZelGripDimensionsGridLengthStringManual(ZelGrip* grip, Handler handler, const Points& points, int32_t gripKind,
                                            const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                            const XoGeVector3d& facingDirection, double gap);
    // For a grip that moves a node: shows its distance from the first node, the middle and the last node. The index
    // counts points and must be that of an inner node; otherwise, nothing can be edited.
    ZelGripDimensionsGridLengthStringManual(ZelGrip* grip, Handler fromFirst, Handler fromMiddle, Handler fromLast,
                                            const Points& points, int32_t nodeIndex,
                                            const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                            const XoGeVector3d& facingDirection, double gap);
    // For a grip that places a new node, starting at an inner one: shows its distance from both ends of its bay.
    ZelGripDimensionsGridLengthStringManual(ZelGrip* grip, Handler fromPrevious, Handler fromNext, const Points& points,
                                            int32_t nodeIndex, const XoGeVector3d& offsetDirection,
                                            const XoGeVector3d& normal, const XoGeVector3d& facingDirection,
                                            double gap);
    ~ZelGripDimensionsGridLengthStringManual() override;

    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;

private:
    XoGePoint3d middlePoint() const;
    void createOffsetRow(XoEdDimDataArray& list);
    void createMovingRow(XoEdDimDataArray& list);
    void createPlacingRow(XoEdDimDataArray& list);
    void setNodeExtensionLines(bool isOnFirst, bool isOnLast);
    void updateOffsetRow();
    void updateMovingRow();
    void updatePlacingRow();
    void runToCursor(const XoGePoint3d& cursor, bool hasLengthBefore);

    std::optional<size_t> m_node;  // empty unless the grip belongs to an inner node
    bool m_placesNode = false;
    Handler m_firstHandler, m_middleHandler, m_lastHandler;
    std::unique_ptr<Dimension> m_fromFirst, m_fromMiddle, m_fromLast;
};
