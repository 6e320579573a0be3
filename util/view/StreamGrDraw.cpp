/*
 * Draws streamed line segments as temporary graphics, after moving their ends to the UCS with a
 * matrix taken when the database was last set.
 */
#include "util/view/StreamGrDraw.h"

#include "base/units/Ucs.h"
#include "host/gs/Screen.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamGrDraw, ZelStreamVolo, xorxMake<ZelStreamGrDraw>)

static XoGeMatrix3d worldToUcs(const XoDbDatabase* database) {
    return database ? Zel::worldToUcsMatrix(database) : XoGeMatrix3d();
}

ZelStreamGrDraw::ZelStreamGrDraw(XoDbDatabase* database)
    : ZelStreamVolo(database), m_worldToUcs(worldToUcs(database)) {}

void ZelStreamGrDraw::setDatabase(XoDbDatabase* database) {
    ZelStreamVolo::setDatabase(database);
    // The matrix is renewed only here, so a UCS that changes later needs another call.
    m_worldToUcs = worldToUcs(database);
}

void ZelStreamGrDraw::reset() {
    ZelStreamVolo::reset();
    exclusiveOr = highlight = {false};
}

int ZelStreamGrDraw::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    const auto isOn = [](const std::vector<bool>& modes) { return !modes.empty() && modes.back(); };
    // Exclusive-or is passed in place of a color, so the current color has no effect in that mode.
    const int color = isOn(exclusiveOr) ? XoGsScreen::kExclusiveOr : currentColorIndex();
    return xoedGrDraw(m_worldToUcs * start, m_worldToUcs * end, color, isOn(highlight) ? -1 : 0);
}
