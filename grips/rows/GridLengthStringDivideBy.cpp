#include "grips/rows/GridLengthStringDivideBy.h"

#include "grips/GripTexts.h"
#include "host/db/entities/Dimension.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsGridLengthStringDivideBy, ZelGripDimensionsGridLengthString, nullptr)

using DivideByRow = ZelGripDimensionsGridLengthStringDivideBy;

namespace {

// The texts of the two rows are moved back by different shares of the span, so that they do not cover each other.
constexpr double kSpanTextShare = 1.0 / 3, kOtherTextShare = 1.0 / 6;
constexpr double kTextShiftPerWidth = 0.4;

std::wstring baysText(int32_t message, int32_t count, double size = 0) {
    return xoFormat(zelText(message), xoFormat(L"%d", count), xoFormat(L"%.2f", size));
}

}  // namespace

DivideByRow::ZelGripDimensionsGridLengthStringDivideBy(ZelGrip* grip, Handler handler, const Points& points,
                                                       int32_t gripKind, const XoGeVector3d& offsetDirection,
                                                       const XoGeVector3d& normal, const XoGeVector3d& facingDirection,
                                                       double gap, bool offersFewerBays)
    : ZelGripDimensionsGridLengthString(grip, handler, points, gripKind, offsetDirection, normal, facingDirection, gap),
      m_offersFewerBays(offersFewerBays) {}

DivideByRow::~ZelGripDimensionsGridLengthStringDivideBy() = default;

int32_t DivideByRow::bayCount() const {
    return lastNodeIndex() < 1 || coincide(firstNode(), lastNode()) ? 0 : static_cast<int32_t>(lastNodeIndex()) - 1;
}

double DivideByRow::baySize() const {
    return m_points.size() > 2 ? firstNode().distanceTo(m_points[2]) : 0;
}

void DivideByRow::placeText(const Dimension& dimension, double shareBack) const {
    XoDbDimension& shown = *dimension.hostData()->dimension;
    const XoGeVector3d line = dimension.endPoint() - dimension.startPoint();
    const XoGePoint3d middle = dimension.startPoint() + line / 2 + secondRowShift();
    XoEdPixelBox box;
    if (!xoedDynDimTextData(&shown, middle, shown.dimensionText().c_str(), nullptr, false, box))
        return;
    const XoGeVector3d view = Zelu::viewDirection();
    const double shift = Zelu::pixelSize() * (box.right - box.left) * kTextShiftPerWidth;
    const XoGePoint3d place = middle - line * shareBack - view.perpVector().normal() * shift;
    shown.setTextPosition(place.project(XoGePlane(middle, getNormal()), view));
}

// --- While the grip is hovered ---

void DivideByRow::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions() || !hasRow())
        return;
    storeLineOffset(lineOffset);
    const auto startOffset = makeDimension(startPoint(), firstNode(), Sense::Forward);
    const auto span = makeDimension(firstNode(), lastNode(), Sense::Own);
    const auto endOffset = makeDimension(endPoint(), lastNode(), Sense::Backward);
    const auto overall = makeDimension(startPoint(), endPoint(), Sense::Own, 2);
    startOffset->setExtensionLineSuppression(true, !hasStartOffset());
    span->setExtensionLineSuppression(true, false);
    endOffset->setExtensionLineSuppression(true, true);
    for (Dimension* const dimension : {startOffset.get(), span.get(), endOffset.get(), overall.get()})
        dimension->appendHostDimension(list);
    span->setDimensionText(baysText(ZelGripText::kBaysOfSize, bayCount(), baySize()));
    placeText(*span, kSpanTextShare);

    if (!appendOtherDivision(list))
        return;
    setLevel(*overall, 3);
    const bool endsAreTaken = coincide(firstNode(), lastNode()) || !hasEndOffset();
    span->setExtensionLineSuppression(endsAreTaken || !hasStartOffset(), endsAreTaken);
}

bool DivideByRow::appendOtherDivision(XoEdDimDataArray& list) const {
    const int32_t nodeCount = static_cast<int32_t>(lastNodeIndex());
    const int32_t count = m_offersFewerBays ? nodeCount - 2 : nodeCount;
    if (m_gripKind != kOwnGrip || count < 1)
        return false;
    const auto other = makeDimension(firstNode() + secondRowShift(), lastNode() + secondRowShift(), Sense::Own);
    other->setDimensionText(baysText(ZelGripText::kOtherDivision, count, bayCount() * baySize() / count));
    other->appendHostDimension(list);
    placeText(*other, kOtherTextShare);
    return true;
}

// --- While the grip is dragged ---

void DivideByRow::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions() || !hasRow())
        return;
    storeLineOffset(lineOffset);
    if (!m_span) {
        m_startOffset = makeDimension(startPoint(), firstNode(), Sense::Forward);
        m_span = makeDimension(firstNode(), lastNode(), Sense::Own);
        m_endOffset = makeDimension(endPoint(), lastNode(), Sense::Backward);
    }
    m_startOffset->setExtensionLineSuppression(!hasStartOffset(), !hasStartOffset());
    m_span->setExtensionLineSuppression(true, false);
    m_endOffset->setExtensionLineSuppression(!hasEndOffset(), true);
    if (isOffsetGrip())
        (m_gripKind == kStartOffsetGrip ? m_startOffset : m_endOffset)->makeEditable(m_handler.get(), true);
    for (Dimension* const dimension : {m_startOffset.get(), m_span.get(), m_endOffset.get()})
        dimension->appendHostDimension(list);
    m_span->setDimensionText(baysText(ZelGripText::kBays, bayCount()));
}

void DivideByRow::update() {
    if (!wantsEditableDimensions() || !isOffsetGrip() || !m_span)
        return;
    const bool movesFirst = m_gripKind == kStartOffsetGrip;
    const XoGePoint3d first = movesFirst ? cursorBetween(startPoint(), lastNode()) : firstNode();
    const XoGePoint3d last = movesFirst ? lastNode() : cursorBetween(firstNode(), endPoint());
    m_startOffset->runBetween(startPoint(), first);
    m_span->runBetween(first, last);
    m_endOffset->runBetween(endPoint(), last);

    const bool hasNoBays = coincide(firstNode(), lastNode());
    m_span->setExtensionLineSuppression(hasNoBays || hasStartOffset(), hasNoBays);
    show(*m_startOffset);
    show(*m_span, !coincide(first, last));
    show(*m_endOffset);
    placeText(*m_span, 0);
}

void DivideByRow::deleteDimensions() {
    m_startOffset.reset();
    m_span.reset();
    m_endOffset.reset();
    ZelGripDimensionsGridLengthString::deleteDimensions();
}

void DivideByRow::setInactive(bool isInactive) {
    ZelGripDimensionsGridLengthString::setInactive(isInactive);
    for (Dimension* const dimension : {m_startOffset.get(), m_span.get(), m_endOffset.get()})
        if (dimension)
            show(*dimension);
}
