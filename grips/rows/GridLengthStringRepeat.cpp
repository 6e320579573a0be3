/*
 * Keeps the row of dimensions shown while a grip of a line with repeating nodes is dragged. The
 * layout works in distances from the start of the line; pointAt turns them into points, and
 * placeBayDimensions moves the dimensions of the bays there. The setters change nothing but the
 * layout, so a new value shows up at the next update. updateSpacingDrag instead computes its nodes
 * from the cursor and leaves the layout alone. It has to follow update, which sets the current
 * spacing back to that of the layout.
 */
#include "grips/rows/GridLengthStringRepeat.h"

#include <set>

#include "base/grip/Grip.h"
#include "base/layout/LayoutAxis.h"
#include "host/db/entities/Dimension.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsGridLengthStringRepeat, ZelGripDimensionsGridLengthString, nullptr)

using RepeatRow = ZelGripDimensionsGridLengthStringRepeat;

namespace {

constexpr double kMostPreviewNodes = 10'000;
constexpr size_t kSecondNode = 2;    // the point at which the spacing grip is
constexpr size_t kFirstSpacing = 1;  // the dimension of the chain that ends there

bool isZero(const ZelEditDimensionLength& dimension) {
    return !(dimension.startPoint().distanceTo(dimension.endPoint()) > 0);
}

void suppressExtensionLinesIfZero(ZelEditDimensionLength& dimension) {
    dimension.setExtensionLineSuppression(isZero(dimension), isZero(dimension));
}

}  // namespace

RepeatRow::ZelGripDimensionsGridLengthStringRepeat(ZelGrip* grip, Handler handler, const Points& points,
                                                   int32_t gripKind, const Layout& layout,
                                                   const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                                   const XoGeVector3d& facingDirection, double gap)
    : ZelGripDimensionsGridLengthString(grip, handler, points, gripKind, offsetDirection, normal, facingDirection, gap),
      m_layout(layout) {
    initViewDirection();
}

RepeatRow::~ZelGripDimensionsGridLengthStringRepeat() = default;

void RepeatRow::setStartOffset(double offset) {
    if (offset >= 0)
        m_layout.setStartOffset(offset);
}

void RepeatRow::setEndOffset(double offset) {
    if (offset >= 0)
        m_layout.setEndOffset(offset);
}

void RepeatRow::setSpacing(double spacing) {
    if (spacing >= 0)
        m_layout.setSpacing(spacing);
}

// --- Creating the rows ---

void RepeatRow::deleteDimensions() {
    m_spacing.reset();
    m_toFirstNode.reset();
    m_oddBays = {};
    ZelGripDimensionsGridLengthString::deleteDimensions();
}

void RepeatRow::createFixedDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    m_isHot = false;
    ZelGripDimensionsGridLengthString::createFixedDimension(object, lineOffset, list);
}

void RepeatRow::createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsEditableDimensions() || !hasRow())
        return;
    ZelGripDimensionsGridLengthString::createEditableDimension(object, lineOffset, list);
    m_spacing = makeDimension(pointAt(m_layout.spacingBayFrom()), pointAt(m_layout.spacingBayTo()), Sense::Own);
    // These dimensions start with no length at the start point; placeBayDimensions gives them
    // their ends and hides those without a bay.
    m_toFirstNode = makeDimension(startPoint(), startPoint(), Sense::Own, 2);
    for (auto& bay : m_oddBays)
        bay = makeDimension(startPoint(), startPoint(), Sense::Own);
    showOffsets();
    placeBayDimensions();
    editOffsetOfGrip();
    if (m_gripKind == kOwnGrip)
        m_spacing->makeEditable(m_handler.get(), true);

    appendChain(list);
    m_spacing->appendHostDimension(list);
    m_toFirstNode->appendHostDimension(list);
    for (const auto& bay : m_oddBays)
        bay->appendHostDimension(list);

    // Both sizes are multiplied by the line offset: an arrow size of 0.2 at an offset of 500 gives
    // half an arrow of 50.
    const XoDbDimensionData sizes = m_chain.front()->hostData()->dimension->data();
    m_halfArrowSize = dimensionLineOffset() * sizes.arrowSize / 2;
    m_halfTextHeight = dimensionLineOffset() * sizes.textHeight / 2;

    // Leaves out the second node and the node before the last, as previewBays does. If the last
    // node is point 7, the points 3, 4 and 5 are flagged.
    for (size_t point = kSecondNode + 1; point + 1 < lastNodeIndex(); ++point)
        m_previewFlags[point] = true;
    m_isHot = true;
}

void RepeatRow::showOffsets() {
    show(*m_chain.front(), hasStartOffset());
    show(*m_chain.back(), hasEndOffset());
}

// A bay that is odd for two reasons is shown once.
void RepeatRow::placeBayDimensions() {
    m_currentSpacing = m_layout.spacing();
    m_spacing->runBetween(pointAt(m_layout.spacingBayFrom()), pointAt(m_layout.spacingBayTo()));
    m_toFirstNode->runBetween(startPoint(), pointAt(m_layout.firstNodeDistance()));
    show(*m_spacing);
    show(*m_toFirstNode);
    // Holds the indices already shown. In a layout of one bay that is odd at the start and the
    // end, both entries have index 0, and the second is hidden. A missing bay is never inserted.
    std::set<int32_t> shown;
    for (size_t which = 0; which < m_oddBays.size(); ++which) {
        double from = 0, to = 0;
        int32_t index = 0;
        const bool exists =
            m_layout.getSpecialBay(static_cast<int32_t>(which), from, to, index) == Volo::ErrorStatus::Ok;
        m_oddBays[which]->runBetween(pointAt(from), pointAt(to));
        show(*m_oddBays[which], exists && shown.insert(index).second);
    }
}

// --- Following the grip ---

void RepeatRow::update() {
    if (!wantsEditableDimensions() || !m_spacing || !(isOffsetGrip() || m_gripKind == kOwnGrip))
        return;
    // Puts both offsets back on their nodes, each running from the outer end inwards. A dragged
    // offset is then moved to the grip, so this has to come before the drag methods.
    m_chain.front()->runBetween(startPoint(), firstNode());
    m_chain.back()->runBetween(endPoint(), lastNode());
    suppressExtensionLinesIfZero(*m_chain.front());
    suppressExtensionLinesIfZero(*m_chain.back());
    showOffsets();
    if (m_gripKind == kStartOffsetGrip)
        updateStartOffsetDrag();
    else if (m_gripKind == kEndOffsetGrip)
        updateEndOffsetDrag();
    placeBayDimensions();
}

void RepeatRow::updateStartOffsetDrag() {
    if (m_chain.empty())
        return;
    Dimension& offset = *m_chain.front();
    offset.setMovingPoint(grip->currentPoint());
    show(offset);
    suppressExtensionLinesIfZero(offset);
}

void RepeatRow::updateEndOffsetDrag() {
    if (m_chain.empty())
        return;
    Dimension &offset = *m_chain.back(), &startOffset = *m_chain.front();
    offset.setMovingPoint(grip->currentPoint());
    show(offset);
    // If both offsets end at the same point, the start offset already draws the extension line
    // there.
    const bool meetsStartOffset = !isZero(startOffset) && offset.endPoint().isEqualTo(startOffset.endPoint());
    offset.setExtensionLineSuppression(isZero(offset), isZero(offset) || meetsStartOffset);
}

void RepeatRow::updateSpacingDrag() {
    if (m_chain.size() <= kSecondNode)
        return;  // there is no spacing between two nodes, or no drag
    const XoGePoint3d cursor = cursorBetween(startPoint(), lastNode());
    // If the return below is taken, these two points are the whole preview.
    m_previewPoints = {startPoint(), firstNode()};
    m_previewFlags = {false, false};
    const bool isAtLastNode = along(cursor) >= along(lastNode());
    const bool isUnmoved = along(cursor) == along(m_points[kSecondNode]);
    if (!isAtLastNode && (isUnmoved || along(cursor) - along(firstNode()) <= XoGeContext::gTol.equalPoint))
        return;

    m_currentSpacing = lastNode().distanceTo(startPoint());
    size_t count = 0;
    if (!isAtLastNode) {
        m_currentSpacing = cursor.distanceTo(firstNode());
        // With 1000 between the first and the last node and a spacing of 300, three whole bays fit
        // and 100 is left. The limit is tested before the conversion, so a number too large for
        // size_t is not converted; beyond the limit, no new nodes are previewed.
        const double whole = Zel::wholeBays(firstNode().distanceTo(lastNode()), m_currentSpacing);
        count = whole <= kMostPreviewNodes ? static_cast<size_t>(whole) : 0;
    }
    previewBays(count);

    Dimension& spacing = *m_chain[kFirstSpacing];
    spacing.setMovingPoint(cursor);
    show(spacing);
    if (isZero(spacing))
        return;
    // Unless the start offset is zero, it already draws the extension line at the first node.
    spacing.setExtensionLineSuppression(!isZero(*m_chain.front()), false);
    if (m_remainder) {
        // Index 0 is the start point and 1 the first node, so count + 1 is the last new node.
        m_remainder->runBetween(m_previewPoints[count + 1], lastNode());
        show(*m_remainder, count > 0);
    }
}

void RepeatRow::previewBays(size_t count) {
    for (size_t k = 1; k <= count; ++k) {
        // Each node is computed from the first one, so rounding errors do not add up along the
        // line.
        m_previewPoints.push_back(firstNode() + getLineDirection() * (static_cast<double>(k) * m_currentSpacing));
        m_previewFlags.push_back(k != 1 && k != count);
    }
    m_previewPoints.insert(m_previewPoints.end(), {lastNode(), endPoint()});
    // Adds false for the last node and the end point, which keeps one flag for each point.
    m_previewFlags.resize(m_previewPoints.size(), false);
}
