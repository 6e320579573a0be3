// Called only by other modules.
// Shows the new length and its change during a drag, and takes typed values for both. The longest of the three
// dimensions is outermost, and each point has one extension line.
//
//   |<----------------- total ----------------->|
//   |<------- reference ------->|<-- change --->|
//   start                   base point         grip
#pragma once

#include "grips/dimensions/DimensionsLength.h"
#include "host/ge/Plane.h"

class ZelGripDimensionsLengthDelta : public ZelGripDimensionsLength {
    XO_CLASS(ZelGripDimensionsLengthDelta)

public:
    enum DeltaMode : int32_t {
        kStretch = 0,
        kTurnApart = 1,      // the grip turns about the start; the reference stays where it was
        kTurnTogether = 2,   // the grip turns about the start, and all three dimensions turn with it
        kShift = 3,          // the grip also moves along the offset direction, and the dimensions move with it
        kShiftOutermost = 4  // the same, but the dimensions never move inwards
    };

    // Typed totals go to `valueSetter` and typed changes to `changeSetter`; either can be null.
    ZelGripDimensionsLengthDelta(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                 ZelRefPtr<ZelGripDimSetValue> changeSetter, const XoGePoint3d& base,
                                 const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                 const XoGeVector3d& viewDirection, double lineOffset, bool isChangeFocal);
    ~ZelGripDimensionsLengthDelta() override;

    void directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) override;
    void deleteDimensions() override;
    void createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) override;
    void update() override;
    void setInactive(bool isInactive) override;
    void setFocal(bool isFocal) override;

    int32_t deltaMode = kStretch;
    double changeLineOffset;  // with kTurnApart, the gap of a dimension on the other side

private:
    using Dimension = ZelEditDimensionLength;

    XoGePoint3d extendedBasePoint() const;
    std::unique_ptr<Dimension> makeBetween(const XoGePoint3d& start, const XoGePoint3d& end,
                                           ZelGripDimSetValue* handler) const;
    double turnFrom(const XoGeVector3d& direction) const;
    XoGePoint3d turnedAboutStart(const XoGePoint3d& point, double angle) const;

    void updateStretch();
    void updateTurnApart();
    void updateTurnTogether();
    void updateShift();
    void stack();
    void stackAround(Dimension& outermost);

    ZelRefPtr<ZelGripDimSetValue> m_changeSetter;
    std::unique_ptr<Dimension> m_reference, m_change;  // the total is the base class's editable dimension
    bool m_isChangeFocal, m_startsAtGrip;
};

// The same for a grip that leaves a plane: it measures the projections of its points into that plane.
class ZelGripDimensionsLengthDeltaProjected : public ZelGripDimensionsLengthDelta {
    XO_CLASS(ZelGripDimensionsLengthDeltaProjected)

public:
    // The plane runs through `base`.
    ZelGripDimensionsLengthDeltaProjected(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                          ZelRefPtr<ZelGripDimSetValue> changeSetter, const XoGePoint3d& base,
                                          const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                          const XoGeVector3d& viewDirection, const XoGeVector3d& planeNormal,
                                          double lineOffset, bool isChangeFocal);

    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;  // the triangle of start, grip and projection
    XoGeVector3d getNormal() const override { return m_plane.normal(); }
    XoGeVector3d getOffsetDirection() const override;
    XoGePoint3d getEndPoint() const override;
    XoGePoint3d getGripBasePoint() const override;

private:
    XoGePlane m_plane;
    XoGeVector3d m_givenOffsetDirection, m_givenNormal;
};
