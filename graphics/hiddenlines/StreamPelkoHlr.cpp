// Settings, the renderer's set-up and the primitives. StreamPelkoHlrResults.cpp reads the results.
#include "graphics/hiddenlines/StreamPelkoHlr.h"

#include "app/DialogPositions.h"
#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/app/VariableNames.h"
#include "base/display/BodyDrawer.h"
#include "host/db/Database.h"
#include "host/db/entities/Hatch.h"
#include "siblings/modeler/SolidModeler.h"
#include "util/ClassAnnouncement.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;
using namespace PT_Option_Name;

ZEL_CORE_CLASS_BODY(ZelStreamPelkoHlr, ZelStreamVolo, xorxMake<ZelStreamPelkoHlr>)

namespace {

constexpr int kHiddenLineDisplay = 8;
// setExtents maps x and y onto a square of this size, inside a margin; the depth gets a little room at the far end.
constexpr double kDeviceSize = 100000, kDeviceMargin = 50, kDepthRoom = 1.0 / 1000;

// Drops the fraction and clamps to the range of int32_t, because casting a larger double is
// undefined. Zero, negative values and NaN all give 0.
int32_t truncated(double value) {
    constexpr double kLargest = std::numeric_limits<int32_t>::max();
    return value > 0 ? static_cast<int32_t>(std::min(value, kLargest)) : 0;
}

}  // namespace

// Two primitives with equal keys share one entry in m_attributeSets, so a trait left out of the
// key would be lost for the later primitive.
ZelHlrAttributeKey ZelStreamPelkoHlr::attributeKey(const ZelHlrAttributes& a) {
    return {a.marker,     a.color.color(), a.layer,         a.linetype,          a.material,        a.linetypeScale,
            a.lineweight, a.plotStyle,     a.plotStyleType, a.color.colorName(), a.color.bookName()};
}

// --- Life ---

ZelStreamPelkoHlr::ZelStreamPelkoHlr(XoDbDatabase* database) : ZelStreamPelkoHlr(database, nullptr) {}

// The output stream is kept only together with a database. The destructor tests m_outputStream
// alone, so this keeps its pops matched to the pushes made here.
ZelStreamPelkoHlr::ZelStreamPelkoHlr(XoDbDatabase* database, ZelStreamVolo* outputStream)
    : ZelStreamVolo(database), m_outputStream(database ? outputStream : nullptr) {
    setStreamSwitch1(true);
    loadSettings();
    if (database && outputStream)
        pushCurrentTraits(*outputStream, *database);
}

ZelStreamPelkoHlr::~ZelStreamPelkoHlr() {
    if (m_outputStream)
        popCurrentTraits(*m_outputStream);
}

void ZelStreamPelkoHlr::pushCurrentTraits(ZelStreamVolo& stream, const XoDbDatabase& database) {
    const XoDbDrawingHeader& header = database.header();
    stream.pushLayer(header.id(XoDbSetting::CurrentLayer));
    // Falls back to ByLayer when the header's number isn't accepted as a colour.
    XoCmColor color;
    stream.pushColor(color.setColor(static_cast<uint32_t>(header.integer(XoDbSetting::CurrentColor)))
                         ? color
                         : XoCmColor::byLayer());
    stream.pushLinetype(header.id(XoDbSetting::CurrentLinetype));
    stream.pushLinetypeScale(header.real(XoDbSetting::CurrentLinetypeScale));
    stream.pushLineweight(header.integer(XoDbSetting::CurrentLineweight));
}

void ZelStreamPelkoHlr::popCurrentTraits(ZelStreamVolo& stream) {
    stream.popLayer();
    stream.popColor();
    stream.popLinetype();
    stream.popLineweight();
    stream.popLinetypeScale();
}

// --- Settings ---

void ZelStreamPelkoHlr::loadSettings() {
    int32_t precision = kDefaultPrecision;
    if (const ZelRegistryInfo* settings = zelBaseAppSettings()) {
        precision = settings->getInt(zelPreferencesSection(), L"HLRPrecision", precision);
        faceIntersections = settings->getBool(zelPreferencesSection(), L"HLRDoFaceIntersections", faceIntersections);
    }
    int cleanup = 0;
    // Clean-up runs only if the variable can be read and isn't zero.
    m_skipsCleanup = Zelu::getSysVar(L"ZELENABLESECTIONCLEANUP", cleanup) != ErrorStatus::Ok || cleanup == 0;
    setPrecision(precision >= 1 ? precision : kDefaultPrecision);
}

void ZelStreamPelkoHlr::setPrecision(int32_t precision) {
    if (precision < 1)
        return;
    m_precision = precision;
    computeWindow();
}

// Sizes the window as precision times the screen size, and keeps the former values if the screen
// size can't be read or is below one pixel. A screen of 1920 by 1080 at precision 5000 gives
// 9,600,000 by 5,400,000 pixels.
void ZelStreamPelkoHlr::computeWindow() {
    XoGePoint2d screen;
    if (Zelu::getSysVar(Zel::Variable::kScreenSize, screen) != ErrorStatus::Ok || std::min(screen.x, screen.y) < 1)
        return;
    // Caps the precision so that the longer side still fits an int32_t; for 1920 pixels the limit
    // is 1,118,481. m_precision keeps the value that was asked for.
    const double mostThatFits = std::floor(std::numeric_limits<int32_t>::max() / std::max(screen.x, screen.y));
    const double precision = std::min<double>(m_precision, mostThatFits);
    m_windowSize = {precision * screen.x, precision * screen.y};
    // With 1080 screen pixels, a view height of 10 and precision 5000 this gives 540,000 window
    // pixels for each drawing unit. computeOutputTransform divides by it.
    if (double height = 0; Zelu::getSysVar(Zel::Variable::kViewHeight, height) == ErrorStatus::Ok && height > 0)
        m_pixelsPerUnit = screen.y / height * precision;
}

void ZelStreamPelkoHlr::setCamera(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& up,
                                  double fieldWidth, double fieldHeight, bool isPerspective) {
    m_rendition.camera = HiddenLineCamera(position, target, up, isPerspective);
    m_field = {fieldWidth, fieldHeight};
    m_isPerspective = isPerspective;
}

// Each axis gets its own scale and offset, so proportions aren't kept in the window; fromDevice
// undoes this. For x from 10 to 210 the scale is 99900 / 200 = 499.5 and the offset 50 - 4995 =
// -4945, which puts 10 at 50 and 210 at 99950.
void ZelStreamPelkoHlr::setExtents(const XoDbExtents& extents) {
    m_deviceTransform = {};
    const auto mapAxis = [&](int axis, double least, double size, double deviceStart, double deviceSize) {
        // A flat axis keeps the default entries, since dividing by its size would give a huge or
        // infinite scale.
        if (size <= XoGeContext::gTol.equalPoint)
            return;
        m_deviceTransform(axis, axis) = deviceSize / size;
        m_deviceTransform(axis, 3) = deviceStart - deviceSize / size * least;
    };
    const XoGePoint3d& least = extents.minPoint();
    const XoGeVector3d size = extents.size();
    mapAxis(0, least.x, size.x, kDeviceMargin, kDeviceSize - 2 * kDeviceMargin);
    mapAxis(1, least.y, size.y, kDeviceMargin, kDeviceSize - 2 * kDeviceMargin);
    mapAxis(2, least.z, size.z, 0, kDeviceSize / (1 + kDepthRoom));
}

int ZelStreamPelkoHlr::visualStyleType() const {
    return kHiddenLineDisplay;
}

// --- The renderer ---

void ZelStreamPelkoHlr::initRenderer(bool forceHidden) {
    // If one of the drivers can't be loaded, no renderer is made. Without one, recordAttributes
    // refuses primitives and getResults returns false.
    const PD_Routine makeRenderer = PD_Load_Dynamic_Routine("hlr17.pdi", "PD_Renderer");
    const PD_Routine makeCapture = PD_Load_Dynamic_Routine("CaptureLines.pdi", "PD_Renderer");
    const PD_Routine makeDevice = PD_Load_Dynamic_Routine("null17.pdi", "PD_Device");
    if (!makeRenderer || !makeCapture || !makeDevice)
        return;

    const auto device = makeDevice(nullptr);
    // The renderer's window has whole pixels, and its field is what these show. So the scale doesn't depend on them.
    const XoGeVector2d window = m_outputStream ? m_windowSize : m_field;
    const std::pair pixels(truncated(window.x), truncated(window.y));
    // Shrinks the field by what truncation took from the window. A window 300.6 pixels wide
    // becomes 300, and a field of 10 becomes about 9.98, so a unit still covers 30.06 pixels.
    m_rendition.field = {window.x > 0 ? m_field.x * pixels.first / window.x : 0,
                         window.y > 0 ? m_field.y * pixels.second / window.y : 0};
    device->options().set(kWindowSize, pixels);
    device->options().set(kWindowOrigin, std::pair(0, 0));
    device->establish();
    // The capture driver sits directly behind the renderer, where readSegments and readPoints look
    // for it through next().
    const auto capture = makeCapture(device);
    capture->establish();

    m_renderer = makeRenderer(capture);
    // Hidden lines have to be reported as soon as one setting might keep some of them; survives()
    // sorts out the rest afterwards.
    const bool wantsHidden = forceHidden || showHidden || !keepHiddenColors.empty() || !keepHiddenMaterials.isEmpty();
    m_renderer->options().set(kDisplayHiddenLines, wantsHidden);
    m_renderer->options().set(kDisplayIntersections, faceIntersections);
    m_renderer->options().set(kResolution, m_deviceResolution);
    m_renderer->establish();
}

// Tags lose their meaning here: the pointers in m_attributesByTag lead into m_attributeSets, so
// both are emptied together.
void ZelStreamPelkoHlr::releaseRenderer() {
    m_renderer.reset();
    m_rawSegments = {};
    m_curves = {};
    m_points = {};
    m_attributesByTag.clear();
    m_attributeSets.clear();
}

// The tag is the index in m_attributesByTag and travels through the renderer as the colour of the
// rendition. The third primitive gets tag 2, and if its traits equal those of the first, both tags
// point to the same set. The pointers stay valid because a std::map doesn't move its elements when
// others are inserted.
bool ZelStreamPelkoHlr::recordAttributes(const XoGePoint3d& point) {
    if (!m_renderer)
        return false;
    ZelHlrAttributes attributes{currentColor(),         currentLayer(),      currentLinetype(), currentMaterial(),
                                currentLinetypeScale(), currentLineweight(), currentMarker()};
    attributes.plotStyleType = currentPlotStyle(attributes.plotStyle);
    m_rendition.setColor(static_cast<uint32_t>(m_attributesByTag.size()));
    m_attributesByTag.push_back(&m_attributeSets.try_emplace(attributeKey(attributes), attributes).first->second);
    // Only this one point of the primitive is looked at, which is enough for the order of
    // magnitude that resultTolerance needs.
    m_largestCoordinate = std::max({m_largestCoordinate, std::abs(point.x), std::abs(point.y), std::abs(point.z)});
    return true;
}

void ZelStreamPelkoHlr::sendPolygon(PT_Polygon outline) {
    m_renderer->polygon(m_rendition, outline);
}

void ZelStreamPelkoHlr::sendSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    m_renderer->polyline(m_rendition, start, end);
}

void ZelStreamPelkoHlr::sendPoint(const XoGePoint3d& point) {
    m_renderer->marker(m_rendition, point);
}

// --- Primitives ---

int ZelStreamPelkoHlr::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    if (recordAttributes(start))
        sendSegment(start, end);
    return 0;
}

// The face and its edges share one tag, as recordAttributes is called once. Null edge flags mean
// that every edge is drawn.
void ZelStreamPelkoHlr::polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) {
    if (count <= 0 || !recordAttributes(vertices[0]))
        return;
    sendPolygon({vertices, static_cast<size_t>(count)});
    for (int i = 0; i < count && !m_isFillsOnly; ++i)
        if (!edgeFlags || edgeFlags[i])
            sendSegment(vertices[i], vertices[(i + 1) % count]);
}

void ZelStreamPelkoHlr::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) {
    if (kind == kFilledArea && count > 0 && recordAttributes(vertices[0]))
        sendPolygon({vertices, static_cast<size_t>(count)});
    // Hatch patterns draw dots as lines without length. readSegments drops such segments, so a dot
    // goes out as a marker instead.
    const bool isDot =
        kind == kLines && count == 2 && vertices[0].isEqualTo(vertices[1]) && xoCast<XoDbHatch>(currentEntity());
    if (!isDot)
        ZelStreamVolo::polyline(vertices, count, isClosed, kind, marker);
    else if (recordAttributes(vertices[0]))
        sendPoint(vertices[0]);
}

void ZelStreamPelkoHlr::body(const Ostrel::Body& body) {
    const HiddenLineCamera& camera = m_rendition.camera;
    ZelBodyDrawer& drawer = bodyDrawer();
    drawer.reset();
    // In a parallel view, faces that fail the facing test are left out. In perspective all are
    // sent.
    for (const Ostrel::Face* face = body.firstFace(); face; face = face->next())
        if (m_isPerspective || camera.isFacedBy(face->plane().origin(), face->plane().normal()))
            drawer.bridgedFace(body.polyhedron(), face->index());
    // If hidden edges may be kept, all edges are drawn and the renderer decides which are hidden;
    // otherwise the body's own hidden-line display suffices.
    if (showHidden || keepHiddenMaterials.contains(currentMaterial())) {
        bodyEdges(body);
        body.silhouettes(camera, drawer);
    } else {
        body.hideDisplay(camera, drawer);
    }
}

void ZelStreamPelkoHlr::solid(const ZelSolidBody& solid) {
    if (!solid.isConverted())
        return body(solid.facetBody());
    // The facets only serve to hide what lies behind them. Their edges are suppressed, and the
    // solid's real edges follow below.
    m_isFillsOnly = true;
    solid.facetInto(*this);
    // Has to be cleared before the edges are sent, because ZelStream2dSection::polyline draws no
    // lines while it is set.
    m_isFillsOnly = false;
    pushStreamMode(0);  // remains in force for the rest of the pass
    solid.edgePolylines([&](const XoGePoint3d* points, int count, int64_t marker) {
        // Edges whose marker lies in the hidden range, both ends included, are not drawn.
        if (marker < ZelMarker::kFirstHiddenEdge || marker > ZelMarker::kLastHiddenEdge)
            polyline(points, count, false, kLines, marker);
    });
    solid.facetBody().silhouettes(m_rendition.camera, bodyDrawer());
}
