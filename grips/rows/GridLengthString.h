// The row of dimensions along one straight grid line. It is shown while a grip of that line is hovered or dragged.
// There is a subclass for each way in which nodes are laid out. These sets only show lengths: the handlers change the
// object.
//
//   |<------------------------ overall ------------------------>|   level 2, or 3 above a second row
//   |<- start offset ->|<- spacing ->|<- spacing ->|<- end offset -|   level 1: the chain
//   start point      first node     node      last node     end point
//
// Dimension i of the chain begins at point i. Only the end offset begins at the end point and runs backwards.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/grip/GripDimensions.h"
#include "grips/EditDimensionLength.h"

class ZelGripDimensionsGridLengthString : public ZelGripDimensions {
    XO_CLASS(ZelGripDimensionsGridLengthString)

public:
    // The start point, the nodes, the end point; with fewer than two points, there is no row.
    using Points = std::vector<XoGePoint3d>;
    using Handler = ZelRefPtr<ZelGripDimSetValue>;
    // The grip that the row belongs to. The description of each subclass explains its own grip. With any other number,
    // nothing can be edited.
    enum GripKind : int32_t { kOwnGrip = 0, kStartOffsetGrip = 1, kEndOffsetGrip = 2 };

    ~ZelGripDimensionsGridLengthString() override;

    void deleteDimensions() override;
    // A line offset of 0 or less means the previous one.
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    // Builds the chain with invisible spacings. The subclass decides which dimensions are shown, and appends them.
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override {}
    void setInactive(bool isInactive) override;

    // Lengths against this direction are negative; for the end offset, it is the other way round. A zero vector is
    // ignored.
    virtual void setMeasureDirection(const XoGeVector3d& direction);
    virtual XoGePoint3d getNodePoint(int32_t index) const { return m_points.at(static_cast<size_t>(index)); }
    virtual XoGePoint3d getGripBasePoint() const;
    virtual XoGeVector3d getNormal() const { return m_normal; }
    virtual XoGeVector3d getOffsetDirection() const { return m_offsetDirection; }
    virtual XoGeVector3d getLineDirection() const;  // zero if the two ends coincide

    // For owners that draw a preview of the line: its points, and which of them are inner nodes.
    const Points& previewPoints() const { return m_previewPoints; }
    const std::vector<bool>& previewFlags() const { return m_previewFlags; }

protected:
    using Dimension = ZelEditDimensionLength;
    using Chain = std::vector<std::unique_ptr<Dimension>>;
    enum class Sense { Forward, Backward, Own };  // how a dimension uses the measure direction; Own: not at all

    // The dimension lines are offset towards `offsetDirection`, and their extension lines begin `gap` from the points.
    // The normal is turned towards `facingDirection`.
    ZelGripDimensionsGridLengthString(ZelGrip* grip, Handler handler, const Points& points, int32_t gripKind,
                                      const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                      const XoGeVector3d& facingDirection, double gap);

    bool hasRow() const { return m_points.size() >= 2; }
    size_t lastNodeIndex() const { return m_points.size() - 2; }  // also that of the end offset in the chain
    const XoGePoint3d& startPoint() const { return m_points.front(); }
    const XoGePoint3d& firstNode() const { return m_points[1]; }
    const XoGePoint3d& lastNode() const { return m_points[lastNodeIndex()]; }
    const XoGePoint3d& endPoint() const { return m_points.back(); }
    static bool coincide(const XoGePoint3d& a, const XoGePoint3d& b) { return !(a.distanceTo(b) > 0); }
    bool hasStartOffset() const { return !coincide(startPoint(), firstNode()); }
    bool hasEndOffset() const { return !coincide(lastNode(), endPoint()); }
    bool isOffsetGrip() const { return m_gripKind == kStartOffsetGrip || m_gripKind == kEndOffsetGrip; }
    // Returns the signed distance of a point from the start point, along the line.
    double along(const XoGePoint3d& point) const { return (point - startPoint()).dotProduct(getLineDirection()); }
    // Returns the grip's current point, or the limit that it has reached or passed.
    XoGePoint3d cursorBetween(const XoGePoint3d& lower, const XoGePoint3d& upper) const;

    void storeLineOffset(double lineOffset);
    std::unique_ptr<Dimension> makeDimension(const XoGePoint3d& from, const XoGePoint3d& to, Sense sense,
                                             int level = 1) const;
    void restart(Dimension& dimension, const XoGePoint3d& from, const XoGePoint3d& to, Sense sense) const;
    void setLevel(Dimension& dimension, int level) const;
    void show(Dimension& dimension, bool isShown = true) const;  // nothing shows while the set is inactive
    XoGeVector3d secondRowShift() const { return m_offsetDirection * textDistance(); }

    // Appends the chain of the hover row, then `extra` if there is one, then the overall dimension.
    void appendFixedRow(XoEdDimDataArray& list, Dimension* extra) const;
    void layChainOver(const Points& points);
    void resetExtensionLines();
    void appendChain(XoEdDimDataArray& list) const;
    void editOffsetOfGrip();  // makes the offset that the grip moves editable

    Points m_points, m_previewPoints;
    std::vector<bool> m_previewFlags;
    int32_t m_gripKind;
    Handler m_handler;
    Chain m_chain;  // empty outside drags

private:
    Chain makeChain() const;
    void applyMeasureDirection(Dimension& dimension, Sense sense) const;

    XoGeVector3d m_offsetDirection, m_normal;
    std::optional<XoGeVector3d> m_measureDirection;
    double m_gap;
};
