#include "layout/curves/LayoutCurveGrips.h"

#include "base/display/DisplayObjects.h"
#include "base/layout/LayoutCurve.h"
#include "layout/LayoutPrompts.h"
#include "layout/curves/LayoutCurveTexts.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelLayoutCurveText;

ZEL_CORE_CLASS_BODY(ZelGripLayoutCurveManualNodeAddRemove, ZelGrip, xorxMake<ZelGripLayoutCurveManualNodeAddRemove>,
                    ZelLayoutCurveText::GripName::kManualAddRemove)
ZEL_CORE_CLASS_BODY(ZelGripLayoutCurveSpaceOutNodeAddRemove, ZelGrip, xorxMake<ZelGripLayoutCurveSpaceOutNodeAddRemove>,
                    ZelLayoutCurveText::GripName::kEvenAddRemove)
ZEL_CORE_CLASS_BODY(ZelGripLayoutCurveManualNodeDistance, ZelGrip, xorxMake<ZelGripLayoutCurveManualNodeDistance>,
                    ZelLayoutCurveText::GripName::kNodeDistance)
ZEL_CORE_CLASS_BODY(ZelGripLayoutCurveOffsetStartAndEnd, ZelGrip, xorxMake<ZelGripLayoutCurveOffsetStartAndEnd>,
                    ZelLayoutCurveText::GripName::kOffset)
ZEL_CORE_CLASS_BODY(ZelGripLayoutCurveRepeatNodeSpacing, ZelGrip, xorxMake<ZelGripLayoutCurveRepeatNodeSpacing>,
                    ZelLayoutCurveText::GripName::kSpacing)

namespace {

struct Look {
    int32_t shape, style, variant;
    uint16_t flags;
};
constexpr Look kClickLook{1, 2, 2, 106}, kNodeLook{0, 2, 1, 66}, kOffsetLook{4, 2, 3, 66};

ZelGripData dataFor(const Look& look) {
    ZelGripData data(look.shape, look.style, look.variant, look.flags);
    data.classes.push_back(ZelDbDispRep::desc());
    return data;
}

void setGlyph(ZelGrip& grip, int32_t glyph) {
    grip.setDisplay(ZelRefPtr<ZelGripDisplay>(new ZelGripDisplay(&grip, glyph)));
}

template <class Move>
ErrorStatus moveCurve(XoDbEntity* object, const XoGeVector3d& offset, const Move& move) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    auto* const curve = xoCast<ZelDbLayoutCurve>(object);
    return curve ? move(*curve) : ErrorStatus::NullObject;
}

double lengthOf(const ZelDbLayoutCurve& curve) {
    double length = 0;
    return curve.length(length) == ErrorStatus::Ok ? length : 0;
}

}  // namespace

// --- Adding and removing nodes ---

ZelGripLayoutCurveAddRemove::ZelGripLayoutCurveAddRemove(ZelGripFactory* factory, XoDbEntity* curve, bool removes,
                                                         int32_t index, double distance)
    : ZelGrip(factory, curve), m_removes(removes), m_index(index), m_distance(distance) {
    setGlyph(*this, removes ? ZelGripGlyph::Minus : ZelGripGlyph::Plus);
}

int32_t ZelGripLayoutCurveAddRemove::onClick() {
    ZelLayout::changeEach<ZelDbLayoutCurve>({objectId()}, [this](ZelDbLayoutCurve& curve) {
        return m_removes ? curve.removeNode(m_index) : curve.addNode(m_distance);
    });
    return kRebuild;
}

const wchar_t* ZelGripLayoutCurveAddRemove::toolTip() {
    m_toolTip = zelText(m_removes ? ToolTip::kRemoveNode : ToolTip::kAddNode);
    return m_toolTip.c_str();
}

const ZelGripData& ZelGripLayoutCurveAddRemove::appearance() {
    static const ZelGripData data = dataFor(kClickLook);
    return data;
}

// --- Manual nodes ---

ZelGripLayoutCurveManualNodeDistance::ZelGripLayoutCurveManualNodeDistance(ZelGripFactory* factory, XoDbEntity* curve,
                                                                           int32_t nodeIndex)
    : ZelGrip(factory, curve), m_nodeIndex(nodeIndex) {
    setGlyph(*this, ZelGripGlyph::Stretch);
}

ErrorStatus ZelGripLayoutCurveManualNodeDistance::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    return moveCurve(object, offset, [&](ZelDbLayoutCurve& curve) {
        const std::optional<ZelLayoutNode> node = curve.nodeAtIndex(m_nodeIndex);
        XoGePoint3d place;
        if (!node || curve.nodePoint(node->key, place) != ErrorStatus::Ok)
            return ErrorStatus::Ok;
        return curve.moveNode(*node, place + offset);
    });
}

const wchar_t* ZelGripLayoutCurveManualNodeDistance::toolTip() {
    m_toolTip = xoFormat(zelText(ToolTip::kNode), m_nodeIndex);
    return m_toolTip.c_str();
}

const ZelGripData& ZelGripLayoutCurveManualNodeDistance::appearance() {
    static const ZelGripData data = dataFor(kNodeLook);
    return data;
}

ErrorStatus ZelGripDimSetValueLinearLayoutCurveManualNodeDistance::setValue(XoDbEntity* object, double value) {
    const auto* const nodeGrip = xoCast<ZelGripLayoutCurveManualNodeDistance>(grip);
    auto* const curve = xoCast<ZelDbLayoutCurve>(object);
    if (!nodeGrip || !curve || value <= 0 || value > lengthOf(*curve) + XoGeContext::gTol.at(grip->point()).equalPoint)
        return ErrorStatus::InvalidInput;
    const std::optional<ZelLayoutNode> node = curve->nodeAtIndex(nodeGrip->nodeIndex());
    XoGePoint3d start;
    if (!node || curve->startPoint(start) != ErrorStatus::Ok)
        return ErrorStatus::InvalidInput;
    return curve->moveNode(*node, start + grip->xDirection() * value);
}

// --- Offsets ---

ZelGripLayoutCurveOffsetStartAndEnd::ZelGripLayoutCurveOffsetStartAndEnd(ZelGripFactory* factory, XoDbEntity* curve,
                                                                         bool isEnd)
    : ZelGrip(factory, curve), m_isEnd(isEnd) {
    setGlyph(*this, ZelGripGlyph::Stretch);
}

ErrorStatus ZelGripLayoutCurveOffsetStartAndEnd::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    return moveCurve(object, offset, [&](ZelDbLayoutCurve& curve) {
        double distance = 0;
        if (curve.distanceAtPoint(point() + offset, distance) != ErrorStatus::Ok)
            return ErrorStatus::Ok;
        if (!m_isEnd)
            return curve.setStartOffset(distance);
        const bool isAtClosedEnd = distance <= XoGeContext::gTol.at(point()).equalPoint && curve.isClosed();
        return curve.setEndOffset(isAtClosedEnd ? 0 : std::max(lengthOf(curve) - distance, 0.0));
    });
}

const wchar_t* ZelGripLayoutCurveOffsetStartAndEnd::toolTip() {
    m_toolTip = zelText(m_isEnd ? ToolTip::kEndOffset : ToolTip::kStartOffset);
    return m_toolTip.c_str();
}

const ZelGripData& ZelGripLayoutCurveOffsetStartAndEnd::appearance() {
    static const ZelGripData data = dataFor(kOffsetLook);
    return data;
}

ErrorStatus ZelGripDimSetValueLinearLayoutCurveOffset::setValue(XoDbEntity* object, double value) {
    const auto* const offsetGrip = xoCast<ZelGripLayoutCurveOffsetStartAndEnd>(grip);
    auto* const curve = xoCast<ZelDbLayoutCurve>(object);
    if (!offsetGrip || !curve)
        return ErrorStatus::InvalidInput;
    const double limit = lengthOf(*curve) - (offsetGrip->isEnd() ? curve->startOffset() : 0);
    if (value < 0 || value >= limit)
        return ErrorStatus::InvalidInput;
    return offsetGrip->isEnd() ? curve->setEndOffset(value) : curve->setStartOffset(value);
}

// --- The spacing ---

ZelGripLayoutCurveRepeatNodeSpacing::ZelGripLayoutCurveRepeatNodeSpacing(ZelGripFactory* factory, XoDbEntity* curve)
    : ZelGrip(factory, curve) {
    setGlyph(*this, ZelGripGlyph::Stretch);
}

ErrorStatus ZelGripLayoutCurveRepeatNodeSpacing::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    return moveCurve(object, offset, [&](ZelDbLayoutCurve& curve) {
        double distance = 0;
        const ErrorStatus status = curve.distanceAtPoint(point() + offset, distance);
        return status == ErrorStatus::Ok ? curve.setSpacing(distance - curve.startOffset()) : status;
    });
}

const ZelGripData& ZelGripLayoutCurveRepeatNodeSpacing::appearance() {
    static const ZelGripData data = dataFor(kNodeLook);
    return data;
}

// With a single node the grip is not one spacing away from the start offset, so the value cannot be a move of the grip.
ErrorStatus ZelGripDimSetValueLinearLayoutCurveRepeatNodeSpacing::setValue(XoDbEntity* object, double value) {
    auto* const curve = xoCast<ZelDbLayoutCurve>(object);
    if (!xoCast<ZelGripLayoutCurveRepeatNodeSpacing>(grip) || !curve || value <= 0)
        return ErrorStatus::InvalidInput;
    if (!curve->nodeAtIndex(1))
        return curve->setSpacing(value);
    return grip->moveObject(curve, grip->xDirection() * (value - curve->spacing()));
}
