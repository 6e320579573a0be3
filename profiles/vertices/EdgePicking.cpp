/*
 * Lets the user pick edges of a polygon and keeps their new visibility in a copy of its profile.
 * The monitor takes the copy when it is built, draws it at each input point and changes it in
 * setEdgeVisibleAt(); the polygon itself changes in commitEdgeVisibility(). The prompt supplies
 * the clicked points.
 */
#include "profiles/vertices/EdgePicking.h"

#include "base/display/StreamXoGi.h"
#include "base/profiles/Polygon.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "profiles/polygons/PolygonTexts.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"
#include "util/view/ClickInPlane.h"

using Volo::ErrorStatus;
using namespace ZelPolygon;

ZEL_CORE_CLASS_BODY(ZelPolygonProfileEdgeMonitor, XoEdInputPointMonitor, nullptr)

namespace {
constexpr int kRed = 1, kGreen = 3;
}  // namespace

ZelPolygonProfileEdgeMonitor::ZelPolygonProfileEdgeMonitor(XoDbObjectId polygon)
    : m_document(xoapDocManager()->curDocument()), m_polygon(polygon) {
    // If the polygon can't be opened or has no profile, the copy keeps its default state.
    if (const XoDbOpened<ZelDbPolygon> opened(polygon); opened && opened->profile()) {
        m_profile = *opened->profile();
        m_profileToWorld = opened->localToWorld();
    }
    m_document->inputPointManager()->addPointMonitor(this);
    m_document->inputPointManager()->forcePicking(true);
}
ZelPolygonProfileEdgeMonitor::~ZelPolygonProfileEdgeMonitor() {
    // Undoes both calls of the constructor on the same document, which m_document remembers even
    // if another has become current. The document must outlive this object.
    m_document->inputPointManager()->removePointMonitor(this);
    m_document->inputPointManager()->forcePicking(false);
}

ErrorStatus ZelPolygonProfileEdgeMonitor::monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult&) {
    if (!input.drawContext())
        return ErrorStatus::Ok;
    ZelStreamXoGi stream(m_document->database(), input.drawContext());
    // The segments are in the profile's own coordinates. Each push needs its pop, or later drawing
    // would inherit the transform or color.
    stream.pushModelTransform(m_profileToWorld);
    for (int i = 0; i < m_profile.ringCount(); ++i)
        for (const ZelGeSegment& edge : m_profile.ringAt(i)->segments()) {
            stream.pushColor(edge.visible() ? kGreen : kRed);
            edge.draw(stream);
            stream.popColor();
        }
    stream.popModelTransform();
    return ErrorStatus::Ok;
}

void ZelPolygonProfileEdgeMonitor::setEdgeVisibleAt(const XoGePoint3d& point, bool hide) {
    int ring = 0, segment = 0;
    double distance = 0;
    if (!m_profile.nearestSegment(Zelu::clickInPlane(point, m_profileToWorld), ring, segment, distance))
        return;
    ZelGeSegment& edge = *m_profile.ringAt(ring)->segmentAt(segment);
    // Equal values mean there is something to change: to hide (true) a visible edge (true), or to
    // show (false) a hidden one (false).
    if (edge.visible() == hide)
        edge.setVisible(!hide);
    else
        zelPrint(hide ? Text::EdgeIsHidden : Text::EdgeIsShown);
}

ErrorStatus ZelPolygonProfileEdgeMonitor::commitEdgeVisibility() const {
    const XoDbOpened<ZelDbPolygon> polygon(m_polygon, XoDb::OpenMode::ForWrite);
    // Writes a copy of the whole profile, so it replaces whatever the polygon's profile has become
    // since the constructor read it.
    return polygon ? polygon->setProfile(std::make_unique<ZelGeProfile>(m_profile)) : polygon.status();
}

// --- The prompt ---

ZelUiPromptPickPolygonEdge::ZelUiPromptPickPolygonEdge(const ZelRmCString& message) : m_point(message, L"", this) {
    constexpr int32_t kPickCursor = 8;
    // Accepting empty input lets Enter end the picking, upon which the caller commits.
    m_point.setUserInputControls(XoEdJig::kEmptyAccepted | XoEdJig::k3d | XoEdJig::kBlankEnds);
    m_point.setSpecialCursorType(kPickCursor);
    addPrompt(&m_point);
}

int ZelUiPromptPickPolygonEdge::onValue(ZelUiPrompt* field) {
    if (field == &m_point)
        m_pickedPoint = m_point.point();
    return 1;
}
