#include "base/display/StreamXoGi.h"

#include "base/app/Decorators.h"
#include "host/gs/View.h"
#include "siblings/modeler/Ostrel.h"

ZEL_CLASS_BODY(ZelStreamXoGi, ZelStreamVolo, xorxMake<ZelStreamXoGi>)

ZelStreamXoGi::ZelStreamXoGi() {
    setHonourLayers(false);
}

ZelStreamXoGi::ZelStreamXoGi(XoDbDatabase* database, XoGiCommonDraw* context) : ZelStreamVolo(database) {
    setHonourLayers(false);
    setContext(context);
}

ZelStreamXoGi::~ZelStreamXoGi() {
    ZelStreamXoGi::flush();
}

bool ZelStreamXoGi::styleQuery() const {
    return false;
}

void ZelStreamXoGi::setContext(XoGiCommonDraw* context) {
    ZelStreamXoGi::flush();
    m_context = context;
    if (!context)
        return;
    m_contextTraits = context->traits();
    if (const auto* inViewport = dynamic_cast<XoGiViewportDraw*>(context))
        setView(inViewport->viewportId(), inViewport->viewDirection());
    setBaseTraits(m_contextTraits);
}

void ZelStreamXoGi::flush() {
    if (m_context)
        m_context->traits() = m_contextTraits;
}

XoGiGeometry* ZelStreamXoGi::prepare(int64_t marker) {
    if (!m_context)
        return nullptr;
    XoGiTraits traits = currentTraits();
    if (marker)
        traits.marker = marker;
    m_context->traits() = traits;
    return &m_context->geometry();
}

void ZelStreamXoGi::text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                         const wchar_t* string, int length, bool, double height, double widthFactor, double oblique) {
    const std::wstring shown = length < 0 ? std::wstring(string) : std::wstring(string, length);
    if (auto* geometry = prepare())
        geometry->text({position, normal, direction, height, widthFactor, oblique, shown});
}

void ZelStreamXoGi::body(const Ostrel::Body& body) {
    if (auto* geometry = prepare())
        geometry->solid(body.polyhedron());
}

void ZelStreamXoGi::circularArc(const XoGeCircArc3d& arc) {
    if (auto* geometry = prepare())
        geometry->circularArc(arc);
}

void ZelStreamXoGi::polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) {
    if (auto* geometry = prepare())
        geometry->polygon(vertices, edgeFlags, count);
}

void ZelStreamXoGi::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) {
    auto* geometry = prepare(marker);
    if (!geometry)
        return;
    if (kind != kFilledArea)
        return geometry->polyline(vertices, count, isClosed);
    m_context->traits().fillType = XoGiFillType::Filled;
    geometry->polygon(vertices, nullptr, count);
}

int ZelStreamXoGi::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    if (auto* geometry = prepare())
        geometry->lineSegment(start, end);
    return 0;
}

void ZelStreamXoGi::endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay) {
    auto* geometry = prepare();
    if (geometry && isRay)
        geometry->ray(point, point + direction);
    else if (geometry)
        geometry->xline(point, point + direction);
}

int ZelStreamXoGi::regenType() const {
    return m_context ? m_context->regenType() : ZelStreamVolo::regenType();
}

bool ZelStreamXoGi::isPerspective() const {
    return m_context && m_context->view() && m_context->view()->isPerspective();
}

int ZelStreamXoGi::visualStyleType() const {
    XoGiVisualStyle style;
    if (m_context && m_context->view())
        m_context->view()->visualStyle(style);
    return Zel::visualStyleKind(style);
}

bool ZelStreamXoGi::isStopped() const {
    return m_context && m_context->regenAbort();
}
