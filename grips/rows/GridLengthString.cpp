#include "grips/rows/GridLengthString.h"

#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsGridLengthString, ZelGripDimensions, nullptr)

using Row = ZelGripDimensionsGridLengthString;

Row::ZelGripDimensionsGridLengthString(ZelGrip* grip, Handler handler, const Points& points, int32_t gripKind,
                                       const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                       const XoGeVector3d& facingDirection, double gap)
    : ZelGripDimensions(grip, 0),
      m_points(points),
      m_previewPoints(points),
      m_previewFlags(points.size()),
      m_gripKind(gripKind),
      m_handler(handler),
      m_offsetDirection(offsetDirection.normal()),
      m_normal(normal.dotProduct(facingDirection) < 0 ? -normal.normal() : normal.normal()),
      m_gap(gap) {}

Row::~ZelGripDimensionsGridLengthString() = default;

void Row::setMeasureDirection(const XoGeVector3d& direction) {
    if (!direction.isZeroLength())
        m_measureDirection = direction.normal();
}

XoGePoint3d Row::getGripBasePoint() const {
    return grip->basePoint();
}

XoGeVector3d Row::getLineDirection() const {
    return hasRow() ? (endPoint() - startPoint()).normal() : XoGeVector3d();
}

XoGePoint3d Row::cursorBetween(const XoGePoint3d& lower, const XoGePoint3d& upper) const {
    const XoGePoint3d& cursor = grip->currentPoint();
    if (getLineDirection().isZeroLength())
        return cursor;
    return along(cursor) >= along(upper) ? upper : along(cursor) <= along(lower) ? lower : cursor;
}

// --- Single dimensions ---

void Row::storeLineOffset(double lineOffset) {
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
}

std::unique_ptr<ZelEditDimensionLength> Row::makeDimension(const XoGePoint3d& from, const XoGePoint3d& to, Sense sense,
                                                           int level) const {
    auto dimension = std::make_unique<Dimension>();
    restart(*dimension, from, to, sense);
    setLevel(*dimension, level);
    show(*dimension);
    return dimension;
}

// Typed values are then measured from these two points.
void Row::restart(Dimension& dimension, const XoGePoint3d& from, const XoGePoint3d& to, Sense sense) const {
    dimension.set(from, to, m_offsetDirection, m_normal, m_gap, dimension.handler(), grip->objectId(), false);
    applyMeasureDirection(dimension, sense);
}

void Row::applyMeasureDirection(Dimension& dimension, Sense sense) const {
    if (m_measureDirection && sense != Sense::Own)
        dimension.setMeasureDirection(sense == Sense::Forward ? *m_measureDirection : -*m_measureDirection);
}

void Row::setLevel(Dimension& dimension, int level) const {
    dimension.setDimensionLineOffset(level * dimensionLineOffset());
}

void Row::show(Dimension& dimension, bool isShown) const {
    dimension.setFlag(Dimension::kInvisible, !isShown || isInactive());
}

// --- The chain ---

Row::Chain Row::makeChain() const {
    Chain chain;
    chain.push_back(makeDimension(startPoint(), firstNode(), Sense::Forward));
    for (size_t node = 1; node < lastNodeIndex(); ++node)
        chain.push_back(makeDimension(m_points[node], m_points[node + 1], Sense::Forward));
    chain.push_back(makeDimension(endPoint(), lastNode(), Sense::Backward));
    return chain;
}

void Row::layChainOver(const Points& points) {
    for (size_t i = 0; i + 1 < m_chain.size(); ++i)
        m_chain[i]->runBetween(points[i], points[i + 1]);
    m_chain.back()->runBetween(points.back(), points[lastNodeIndex()]);
}

// Each point gets one extension line, from the first dimension with a length that touches it.
void Row::resetExtensionLines() {
    bool hadLength = false;
    for (size_t i = 0; i + 1 < m_chain.size(); ++i) {
        const bool isZero = coincide(m_points[i], m_points[i + 1]);
        m_chain[i]->setExtensionLineSuppression(isZero || hadLength, isZero);
        hadLength = hadLength || !isZero;
    }
    m_chain.back()->setExtensionLineSuppression(!hasEndOffset(), true);
}

void Row::appendChain(XoEdDimDataArray& list) const {
    for (const auto& dimension : m_chain)
        dimension->appendHostDimension(list);
}

void Row::editOffsetOfGrip() {
    if (isOffsetGrip())
        m_chain[m_gripKind == kStartOffsetGrip ? 0 : lastNodeIndex()]->makeEditable(m_handler.get(), true);
}

void Row::appendFixedRow(XoEdDimDataArray& list, Dimension* extra) const {
    const Chain chain = makeChain();
    for (const auto& dimension : chain) {
        // The overall dimension has the extension lines of the two ends.
        const bool isZero = coincide(dimension->startPoint(), dimension->endPoint());
        dimension->setExtensionLineSuppression(true, isZero || dimension == chain.back());
        dimension->appendHostDimension(list);
    }
    if (extra)
        extra->appendHostDimension(list);
    makeDimension(startPoint(), endPoint(), Sense::Own, extra ? 3 : 2)->appendHostDimension(list);
}

// --- What the drag calls ---

void Row::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions() || !hasRow())
        return;
    storeLineOffset(lineOffset);
    appendFixedRow(list, nullptr);
}

void Row::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray&) {
    if (!hasRow())
        return;
    storeLineOffset(lineOffset);
    m_chain = makeChain();
    for (size_t spacing = 1; spacing + 1 < m_chain.size(); ++spacing)
        show(*m_chain[spacing], false);
    resetExtensionLines();
    m_previewPoints = m_points;
    m_previewFlags.assign(m_points.size(), false);
}

void Row::deleteDimensions() {
    m_previewPoints.clear();
    m_previewFlags.clear();
    m_chain.clear();
}

void Row::setInactive(bool isInactive) {
    m_isInactive = isInactive;
    for (const auto& dimension : m_chain)
        show(*dimension);
}
