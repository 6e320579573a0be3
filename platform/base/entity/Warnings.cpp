/*
 * Draws a triangle that marks an entity with warnings and keeps its size on the screen at
 * different zooms.
 */
#include "base/entity/Warnings.h"

#include "base/display/Markers.h"
#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "host/gs/ViewState.h"

namespace {
constexpr double kSize = 16;  // pixels
constexpr int kColor = 2;
}  // namespace

void Zel::drawWarningSymbol(const ZelDbEntity& entity, ZelStreamVolo& stream) {
    XoArray<ZelWarning*> warnings;
    entity.warnings(warnings);
    if (warnings.empty() || !stream.streamQuery5() || stream.regenType() != kXoGiStandardDisplay)
        return;
    const XoGsViewState view = XoGsViewState::current(stream.database());
    // Half of 16 pixels, in drawing units: at 0.5 units per pixel this is 4. The view's right and
    // up vectors then turn the triangle towards the viewer.
    const double half = kSize / 2 * view.pixelSize();
    const XoGeVector3d right = view.rightVector() * half, up = view.upVector() * half;
    const XoGePoint3d place = entity.location();
    const XoGePoint3d corners[] = {place - right - up, place + right - up, place + up};
    stream.pushMarker(ZelMarker::kWarningSymbol);
    stream.pushColor(kColor);
    stream.drawPolygon(corners, nullptr, 3);
    stream.popColor();
    stream.popMarker();
}
