// Stands in for GripPicture.cpp until display streams can be linked; this file goes when that one comes.
#include "base/grip/GripDrag.h"
#include "base/grip/GripGraphics.h"

void ZelGripDisplay::draw(ZelStreamVolo*, ZelGripDrawKind, double) {}
void ZelGrip::draw(ZelStreamVolo*, ZelGripDrawKind, double) {}
void ZelGrip::viewportDraw(XoGiViewportDraw*) {}
void ZelGripAdditionalGraphics::beginDraw(ZelStreamVolo*, bool) {}
void ZelGripAdditionalGraphics::endDraw(ZelStreamVolo*) {}
void ZelGripDrag::drawFeedback() {}
