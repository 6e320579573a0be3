// The grips of layout curves, and the handlers of the lengths that can be typed while one is dragged.
// A move by a zero offset changes nothing; a move of another kind of object returns NullObject.
#pragma once

#include "base/grip/Grip.h"

// Adds a node at its distance or removes the node of its index when it is clicked. It cannot be dragged.
class ZelGripLayoutCurveAddRemove : public ZelGrip {
public:
    ZelGripLayoutCurveAddRemove() = default;
    ZelGripLayoutCurveAddRemove(ZelGripFactory* factory, XoDbEntity* curve, bool removes, int32_t index,
                                double distance);

    int32_t onClick() override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override;

private:
    bool m_removes = false;
    int32_t m_index = -1;
    double m_distance = 0;
    std::wstring m_toolTip;
};

// These two behave alike. They are separate classes so that each can be switched off by itself.
class ZelGripLayoutCurveManualNodeAddRemove : public ZelGripLayoutCurveAddRemove {
    XO_CLASS(ZelGripLayoutCurveManualNodeAddRemove)

public:
    using ZelGripLayoutCurveAddRemove::ZelGripLayoutCurveAddRemove;
};

class ZelGripLayoutCurveSpaceOutNodeAddRemove : public ZelGripLayoutCurveAddRemove {
    XO_CLASS(ZelGripLayoutCurveSpaceOutNodeAddRemove)

public:
    using ZelGripLayoutCurveAddRemove::ZelGripLayoutCurveAddRemove;
};

class ZelGripLayoutCurveManualNodeDistance : public ZelGrip {
    XO_CLASS(ZelGripLayoutCurveManualNodeDistance)

public:
    ZelGripLayoutCurveManualNodeDistance() = default;
    ZelGripLayoutCurveManualNodeDistance(ZelGripFactory* factory, XoDbEntity* curve, int32_t nodeIndex);

    int32_t nodeIndex() const { return m_nodeIndex; }
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override;

private:
    int32_t m_nodeIndex = -1;
    std::wstring m_toolTip;
};

class ZelGripLayoutCurveOffsetStartAndEnd : public ZelGrip {
    XO_CLASS(ZelGripLayoutCurveOffsetStartAndEnd)

public:
    ZelGripLayoutCurveOffsetStartAndEnd() = default;
    ZelGripLayoutCurveOffsetStartAndEnd(ZelGripFactory* factory, XoDbEntity* curve, bool isEnd);

    bool isEnd() const { return m_isEnd; }
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override;

private:
    bool m_isEnd = false;
    std::wstring m_toolTip;
};

// The spacing becomes the distance from the start offset to the dragged grip.
class ZelGripLayoutCurveRepeatNodeSpacing : public ZelGrip {
    XO_CLASS(ZelGripLayoutCurveRepeatNodeSpacing)

public:
    ZelGripLayoutCurveRepeatNodeSpacing() = default;
    ZelGripLayoutCurveRepeatNodeSpacing(ZelGripFactory* factory, XoDbEntity* curve);

    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    const ZelGripData& appearance() override;
};

// The handlers return InvalidInput for a value that they refuse.

// A start offset must be less than the length of the curve, and an end offset less than what the start offset leaves.
class ZelGripDimSetValueLinearLayoutCurveOffset : public ZelGripDimSetValue {
public:
    using ZelGripDimSetValue::ZelGripDimSetValue;
    Volo::ErrorStatus setValue(XoDbEntity* object, double value) override;
};

class ZelGripDimSetValueLinearLayoutCurveRepeatNodeSpacing : public ZelGripDimSetValue {
public:
    using ZelGripDimSetValue::ZelGripDimSetValue;
    Volo::ErrorStatus setValue(XoDbEntity* object, double value) override;
};

class ZelGripDimSetValueLinearLayoutCurveManualNodeDistance : public ZelGripDimSetValue {
public:
    using ZelGripDimSetValue::ZelGripDimSetValue;
    Volo::ErrorStatus setValue(XoDbEntity* object, double value) override;
};
