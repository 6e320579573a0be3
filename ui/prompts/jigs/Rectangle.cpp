/*
 * Asks for two corners with a single point field and turns them into a rectangle on a plane. The
 * corners are stored in plane coordinates, and the results in world coordinates. During the drag,
 * fieldDraw() keeps the cursor as a provisional second corner and draws the rubber band. When a
 * point is picked, onValue() makes that corner final, computes the results and calls
 * onRectangle(). The plane must be set before points are read, which the derived classes do in
 * their constructors.
 */
#include "ui/prompts/jigs/Rectangle.h"

#include "base/display/StreamVolo.h"
#include "host/db/entities/Polyline.h"
#include "host/gs/ViewState.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

namespace {

constexpr int32_t kWithOptions = 11932, kFirstCorner = 11933, kSecondCorner = 11934;

struct Bounds {
    XoGePoint2d low, high;
    // Accepts the corners in any order: (5,1) and (2,4) give low (2,1) and high (5,4). Both
    // corners must exist.
    explicit Bounds(const XoArray<XoGePoint2d>& corners)
        : low(std::min(corners[0].x, corners[1].x), std::min(corners[0].y, corners[1].y)),
          high(std::max(corners[0].x, corners[1].x), std::max(corners[0].y, corners[1].y)) {}
};

}  // namespace

ZelUiPromptCorners::ZelUiPromptCorners(const ZelRmCString& firstMessage, const ZelRmCString& secondMessage,
                                       const wchar_t* keywordAppName)
    : keywords(keywordAppName),
      m_point(firstMessage.c_str(), nullptr, this),
      m_firstMessage(firstMessage),
      m_secondMessage(secondMessage) {
    addPrompt(&m_point, &m_point, nullptr);
    m_point.setUserInputControls(XoEdJig::kBlankEnds | XoEdJig::k3d);
}

ZelUiPromptCorners::~ZelUiPromptCorners() = default;

void ZelUiPromptCorners::setPlane(const XoGeMatrix3d& planeToWorld) {
    m_planeToWorld = planeToWorld;
    // Both matrices change together, since points are read with one and drawn with the other.
    m_worldToPlane = planeToWorld.inverse();
}

void ZelUiPromptCorners::updatePrompt() {
    // The number of corners tells which question is next. Keywords are offered only with the first
    // one.
    const bool isFirst = corners.isEmpty();
    const ZelRmCString options = isFirst ? keywords.displayList() : ZelRmCString();
    ZelRmCString text = isFirst ? m_firstMessage : m_secondMessage;
    if (!options.isEmpty())
        text += xoFormat(zelText(kWithOptions), options);
    m_point.setMessage(text.c_str());
    m_point.setKeywords(isFirst ? keywords.initGetString().c_str() : L"");
}

XoGePoint2d ZelUiPromptCorners::fieldPoint() {
    XoGePoint3d point;
    // Dropping Z projects the point onto the plane along its normal.
    return (m_worldToPlane * m_point.value(point)).convert2d();
}

int ZelUiPromptCorners::fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream) {
    if (field != &m_point || corners.isEmpty())
        return 1;
    const XoGePoint2d point = fieldPoint();
    if (corners.length() == 1 && corners[0].distanceTo(point) == 0)
        return 1;  // the cursor has not left the first corner
    // From here on there are two corners, although the user may have picked only one. onValue()
    // relies on this and overwrites the second.
    corners.resize(2);
    corners[1] = point;
    buildRubberBand();
    // The polyline is built in plane coordinates, so the transform must surround the drawing.
    stream.pushModelTransform(m_planeToWorld);
    stream.drawDrawable(m_rubberBand.get());
    stream.popModelTransform();
    return 1;
}

void ZelUiPromptCorners::buildRubberBand() {
    const XoGePoint2d &a = corners[0], &b = corners[1];
    m_rubberBand = std::make_unique<XoDbPolyline>();
    m_rubberBand->setDatabaseDefaults();
    int index = 0;
    // The vertices run around the outline, unlike those of computeCorners(), which would give a
    // crossed shape here.
    for (const XoGePoint2d& vertex : {a, XoGePoint2d(b.x, a.y), b, XoGePoint2d(a.x, b.y)})
        m_rubberBand->insertVertex(index++, vertex);
    m_rubberBand->setClosed(true);
}

int ZelUiPromptCorners::onFieldBegin(ZelUiPrompt*) {
    updatePrompt();
    return 0;
}

int ZelUiPromptCorners::onValue(ZelUiPrompt* field) {
    if (field != &m_point)
        return 0;
    const XoGePoint2d point = fieldPoint();
    // Usually the preview has already added a second corner. Without one, the point is appended,
    // unless it repeats the first corner.
    if (corners.length() == 2)
        corners[1] = point;
    else if (corners.isEmpty() || corners[0].distanceTo(point) > 0)
        corners.append(point);
    if (corners.length() < 2)
        return 1;
    computeCorners();
    // The same field asks for both corners, so the repetition has to be ended explicitly.
    setNext(nullptr);
    onRectangle();
    return 1;
}

void ZelUiPromptCorners::computeCorners() {
    result.clear();
    // This happens if the cursor leaves the first corner and returns to it for the second pick.
    // The result stays empty, and onRectangle() is called all the same, so it must check the
    // length.
    if (corners.length() < 2 || corners[0].isEqualTo(corners[1]))
        return;
    const auto [low, high] = Bounds(corners);
    // Opposite corners come first: from (5,1) and (2,4), the order is (2,1), (5,4), (5,1), (2,4).
    // Callers that need only a window can use the first two.
    for (const XoGePoint2d& corner : {low, high, XoGePoint2d(high.x, low.y), XoGePoint2d(low.x, high.y)})
        result.append(m_planeToWorld * XoGePoint3d(corner.x, corner.y, 0));
}

ZelUiPromptRectangle::ZelUiPromptRectangle(bool viewAligned)
    : ZelUiPromptRectangle(zelText(kFirstCorner), zelText(kSecondCorner), viewAligned) {}

ZelUiPromptRectangle::ZelUiPromptRectangle(const ZelRmCString& firstMessage, const ZelRmCString& secondMessage,
                                           bool viewAligned)
    : ZelUiPromptCorners(firstMessage, secondMessage, kZelCoreName), isViewAligned(viewAligned) {
    captureViewTransform();
}

void ZelUiPromptRectangle::captureViewTransform() {
    XoGeMatrix3d matrix;
    // The plane is that of the screen or that of the current elevation. It is a snapshot, so a
    // later change of view counts only after another call.
    setPlane(isViewAligned ? XoGsViewState::current().displayToWorld() : Zelu::elevationMatrix(matrix));
}
