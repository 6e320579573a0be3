#include "grips/rows/GridLengthStringManual.h"

#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsGridLengthStringManual, ZelGripDimensionsGridLengthString, nullptr)

using ManualRow = ZelGripDimensionsGridLengthStringManual;

ManualRow::ZelGripDimensionsGridLengthStringManual(ZelGrip* grip, Handler handler, const Points& points,
                                                   int32_t gripKind, const XoGeVector3d& offsetDirection,
                                                   const XoGeVector3d& normal, const XoGeVector3d& facingDirection,
                                                   double gap)
    : ZelGripDimensionsGridLengthString(grip, handler, points, gripKind, offsetDirection, normal, facingDirection,
                                        gap) {}

ManualRow::ZelGripDimensionsGridLengthStringManual(ZelGrip* grip, Handler fromFirst, Handler fromMiddle,
                                                   Handler fromLast, const Points& points, int32_t nodeIndex,
                                                   const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                                   const XoGeVector3d& facingDirection, double gap)
    : ZelGripDimensionsGridLengthString(grip, Handler(), points, kOwnGrip, offsetDirection, normal, facingDirection,
                                        gap),
      m_firstHandler(fromFirst),
      m_middleHandler(fromMiddle),
      m_lastHandler(fromLast) {
    if (hasRow() && nodeIndex > 1 && static_cast<size_t>(nodeIndex) < lastNodeIndex())
        m_node = nodeIndex;
}

ManualRow::ZelGripDimensionsGridLengthStringManual(ZelGrip* grip, Handler fromPrevious, Handler fromNext,
                                                   const Points& points, int32_t nodeIndex,
                                                   const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                                   const XoGeVector3d& facingDirection, double gap)
    : ZelGripDimensionsGridLengthStringManual(grip, fromPrevious, Handler(), fromNext, points, nodeIndex,
                                              offsetDirection, normal, facingDirection, gap) {
    m_placesNode = true;
}

ManualRow::~ZelGripDimensionsGridLengthStringManual() = default;

XoGePoint3d ManualRow::middlePoint() const {
    return firstNode() + getLineDirection() * (firstNode().distanceTo(lastNode()) / 2);
}

void ManualRow::deleteDimensions() {
    m_fromFirst.reset();
    m_fromMiddle.reset();
    m_fromLast.reset();
    ZelGripDimensionsGridLengthString::deleteDimensions();
}

void ManualRow::setInactive(bool isInactive) {
    ZelGripDimensionsGridLengthString::setInactive(isInactive);
    for (Dimension* const dimension : {m_fromFirst.get(), m_fromMiddle.get(), m_fromLast.get()})
        if (dimension)
            show(*dimension);
}

// --- Creating the rows ---

void ManualRow::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions() || !hasRow())
        return;
    storeLineOffset(lineOffset);
    std::unique_ptr<Dimension> toNode;
    if (m_node) {
        toNode = makeDimension(firstNode() + secondRowShift(), m_points[*m_node] + secondRowShift(), Sense::Forward);
        toNode->setExtensionLineSuppression(true, !hasEndOffset());
    }
    appendFixedRow(list, toNode.get());
}

void ManualRow::createEditableDimension(XoDbObjectId object, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsEditableDimensions() || !hasRow())
        return;
    ZelGripDimensionsGridLengthString::createEditableDimension(object, lineOffset, list);
    if (isOffsetGrip())
        createOffsetRow(list);
    else if (m_node && m_placesNode)
        createPlacingRow(list);
    else if (m_node)
        createMovingRow(list);
}

void ManualRow::createOffsetRow(XoEdDimDataArray& list) {
    for (const auto& dimension : m_chain)
        show(*dimension);
    editOffsetOfGrip();
    appendChain(list);
}

void ManualRow::createMovingRow(XoEdDimDataArray& list) {
    const XoGePoint3d& node = m_points[*m_node];
    Dimension &startOffset = *m_chain.front(), &endOffset = *m_chain.back();
    m_fromFirst = makeDimension(firstNode(), node, Sense::Forward, 2);
    m_fromMiddle = makeDimension(middlePoint(), node, Sense::Forward);
    m_fromLast = makeDimension(lastNode(), node, Sense::Backward, 2);
    setLevel(startOffset, 2);
    setLevel(endOffset, 2);

    startOffset.setExtensionLineSuppression(hasStartOffset(), false);
    m_fromMiddle->setExtensionLineSuppression(false, true);
    setNodeExtensionLines(coincide(firstNode(), node), coincide(lastNode(), node));
    m_fromFirst->makeEditable(m_firstHandler.get(), true);
    m_fromMiddle->makeEditable(m_middleHandler.get(), false);
    m_fromLast->makeEditable(m_lastHandler.get(), false);
    for (Dimension* const dimension :
         {&startOffset, m_fromFirst.get(), m_fromMiddle.get(), m_fromLast.get(), &endOffset})
        dimension->appendHostDimension(list);
}

void ManualRow::createPlacingRow(XoEdDimDataArray& list) {
    const size_t bay = *m_node;
    const XoGePoint3d &node = m_points[bay], &next = m_points[bay + 1];
    for (size_t i = 0; i < m_chain.size(); ++i)
        show(*m_chain[i], i != bay);
    m_fromFirst = makeDimension(node, node, Sense::Forward);
    m_fromLast = makeDimension(next, node, Sense::Backward);

    setNodeExtensionLines(coincide(m_points[bay - 1], node), coincide(next, node));
    m_fromFirst->makeEditable(m_firstHandler.get(), true);
    m_fromLast->makeEditable(m_lastHandler.get(), false);
    appendChain(list);
    m_fromFirst->appendHostDimension(list);
    m_fromLast->appendHostDimension(list);
}

// Before the grip moves. The flags say whether the node coincides with the one before it and with the one after it.
void ManualRow::setNodeExtensionLines(bool isOnFirst, bool isOnLast) {
    m_fromFirst->setExtensionLineSuppression(isOnFirst || hasStartOffset(), isOnFirst);
    m_fromLast->setExtensionLineSuppression(isOnLast || hasEndOffset(), isOnLast || !isOnFirst || hasStartOffset());
}

// --- Following the grip ---

void ManualRow::update() {
    if (!wantsEditableDimensions() || m_chain.empty())
        return;
    if (isOffsetGrip())
        updateOffsetRow();
    else if (m_fromFirst && m_placesNode)
        updatePlacingRow();
    else if (m_fromFirst)
        updateMovingRow();
}

// All nodes move with the grip, except the one at the other end, on which they pile up when they reach it.
void ManualRow::updateOffsetRow() {
    const bool movesFirst = m_gripKind == kStartOffsetGrip;
    const XoGePoint3d& stop = movesFirst ? lastNode() : firstNode();
    const XoGePoint3d cursor = movesFirst ? cursorBetween(startPoint(), stop) : cursorBetween(stop, endPoint());
    const size_t dragged = movesFirst ? 1 : lastNodeIndex(), staying = movesFirst ? lastNodeIndex() : 1;

    Points moved = m_points;
    std::vector<bool> hasStopped(moved.size());
    for (size_t node = 1; node <= lastNodeIndex(); ++node) {
        const XoGePoint3d place = cursor + (m_points[node] - m_points[dragged]);
        hasStopped[node] = node == staying || (movesFirst ? along(place) >= along(stop) : along(place) <= along(stop));
        moved[node] = hasStopped[node] ? stop : place;
    }
    layChainOver(moved);
    for (size_t spacing = 1; spacing < lastNodeIndex(); ++spacing)
        show(*m_chain[spacing], !(hasStopped[spacing] && hasStopped[spacing + 1]));

    resetExtensionLines();
    const bool startIsZero = coincide(startPoint(), moved[1]), endIsZero = coincide(moved[lastNodeIndex()], endPoint());
    m_chain.front()->setExtensionLineSuppression(startIsZero, startIsZero);
    m_chain.back()->setExtensionLineSuppression(endIsZero,
                                                endIsZero || !movesFirst || !coincide(startPoint(), lastNode()));
    if (movesFirst && endIsZero && lastNodeIndex() > 1)
        m_chain[lastNodeIndex() - 1]->setExtensionLineSuppression(true, true);
}

void ManualRow::updateMovingRow() {
    const XoGePoint3d cursor = cursorBetween(firstNode(), lastNode());
    m_chain.front()->setExtensionLineSuppression(!hasStartOffset(), !hasStartOffset());
    m_fromMiddle->setMovingPoint(cursor);
    runToCursor(cursor, hasStartOffset());
}

// With the cursor outside all bays the dimensions stay as they are.
void ManualRow::updatePlacingRow() {
    const XoGePoint3d& cursor = grip->currentPoint();
    size_t bay = 1;
    while (bay < lastNodeIndex() &&
           !(along(m_points[bay]) <= along(cursor) && along(cursor) < along(m_points[bay + 1])))
        ++bay;
    if (bay == lastNodeIndex())
        return;
    for (size_t i = 0; i < m_chain.size(); ++i)
        show(*m_chain[i], i != bay);

    // A typed distance is measured from an end of this bay into the bay, wherever the drag began.
    restart(*m_fromFirst, m_points[bay], grip->basePoint(), Sense::Own);
    restart(*m_fromLast, m_points[bay + 1], grip->basePoint(), Sense::Own);
    m_fromFirst->setMeasureDirection(getLineDirection());
    m_fromLast->setMeasureDirection(-getLineDirection());
    runToCursor(cursor, !coincide(startPoint(), m_points[bay]));
}

// `hasLengthBefore` says that an earlier dimension already draws the extension line where m_fromFirst begins.
void ManualRow::runToCursor(const XoGePoint3d& cursor, bool hasLengthBefore) {
    m_fromFirst->setMovingPoint(cursor);
    m_fromLast->setMovingPoint(cursor);
    const bool isOnFirst = coincide(m_fromFirst->startPoint(), cursor),
               isOnLast = coincide(m_fromLast->startPoint(), cursor);
    m_fromFirst->setExtensionLineSuppression(isOnFirst || hasLengthBefore, isOnFirst);
    m_fromLast->setExtensionLineSuppression(isOnLast, isOnLast || !isOnFirst || hasLengthBefore);
}
