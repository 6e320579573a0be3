/*
 * Draws two crossing lines through the origin given to setAxes(), in a style of their own. The
 * style is computed on construction and then kept, so a later zoom only counts after
 * refreshStyle() or computeStyle(). Other code can borrow the style, but has to pair pushStyle()
 * with popStyle().
 */
#include "grips/GripLocationMarker.h"

#include "base/app/VariableNames.h"
#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "host/db/Database.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/Variables.h"

namespace {
constexpr int kMarkerColor = 254, kLineweight = 5;
constexpr double kHalfLength = 5;            // in grip sizes
constexpr double kShareOfViewHeight = 0.05;  // the length of the linetype's pattern
constexpr double kUnknownViewHeight = 100;
}  // namespace

ZelGripAdditionalGraphicsLocationStandardMarker::ZelGripAdditionalGraphicsLocationStandardMarker(ZelGrip* grip)
    : m_grip(grip) {
    // A constructor can't reach an override in a derived class, so such a class has to call its
    // own version.
    ZelGripAdditionalGraphicsLocationStandardMarker::refreshStyle();
}

void ZelGripAdditionalGraphicsLocationStandardMarker::refreshStyle() {
    XoDbDatabase* const db = m_grip->objectId().database();
    computeStyle(db ? db : xodbWorkingDatabase());
}

void ZelGripAdditionalGraphicsLocationStandardMarker::computeStyle(XoDbDatabase* db) {
    m_linetypeScale = kShareOfViewHeight *
                      XoRxVariablesDictionary::theDictionary()->getReal(Zel::Variable::kViewHeight, kUnknownViewHeight);
    m_linetype = {};
    if (!db)
        return;
    m_linetype = xodbFindRecord(*db, XoDbTable::Linetypes, L"Continuous");
    // A view height of 200 gives 10, and a linetype scale of 4 in the drawing reduces that to 2.5.
    // The test also prevents a division by zero.
    if (const double scale = db->header().real(XoDbSetting::LinetypeScale); scale > 0)
        m_linetypeScale /= scale;
}

void ZelGripAdditionalGraphicsLocationStandardMarker::setAxes(const XoGePoint3d& origin, const XoGeVector3d& xAxis,
                                                              const XoGeVector3d& yAxis, const XoGeVector3d&) {
    m_origin = origin;
    m_xAxis = xAxis;
    m_yAxis = yAxis;
}

void ZelGripAdditionalGraphicsLocationStandardMarker::draw(ZelStreamVolo* stream, ZelGripDrawKind, double gripSize) {
    // With a grip size of 2, each line reaches 10 times its axis vector to both sides of the
    // origin.
    const double half = kHalfLength * gripSize;
    pushStyle(stream);
    stream->drawLineSegment(m_origin - m_xAxis * half, m_origin + m_xAxis * half);
    stream->drawLineSegment(m_origin - m_yAxis * half, m_origin + m_yAxis * half);
    popStyle(stream);
}

void ZelGripAdditionalGraphicsLocationStandardMarker::pushStyle(ZelStreamVolo* stream) const {
    stream->pushColor(kMarkerColor);
    stream->pushLinetype(m_linetype);
    stream->pushLinetypeScale(m_linetypeScale);
    stream->pushLineweight(kLineweight);
}
void ZelGripAdditionalGraphicsLocationStandardMarker::popStyle(ZelStreamVolo* stream) const {
    // Popped in the reverse order of pushStyle(); a style added there needs its counterpart here.
    stream->popLineweight();
    stream->popLinetypeScale();
    stream->popLinetype();
    stream->popColor();
}
