// Stands in for views and picking until their own files are here: weak, so that those take over by being linked. A plain
// view from above, in which nothing can be picked. This file goes with their coming.
#include "host/gs/DrawnScene.h"
#include "host/gs/PickEngine.h"
#include "host/gs/Screen.h"
#include "host/gs/ViewState.h"
#include "host/rx/ResultBuffer.h"

// An ordinary definition of the same function wins over a weak one at link time, without a
// duplicate-symbol error. The linker chooses function by function, so if only some real ones are
// linked, they work alongside the rest of these.
#define XO_WEAK __attribute__((weak))

XO_WEAK XoGsViewState XoGsViewState::current(XoDbDatabase*) { return {}; }
// The failing status tells a caller that nothing was saved.
XO_WEAK Volo::ErrorStatus XoGsViewState::store() const { return Volo::ErrorStatus::NotBuiltYet; }
XO_WEAK XoGeVector3d XoGsViewState::viewDirection() const { return direction; }
XO_WEAK XoGePoint3d XoGsViewState::centrePoint() const { return target; }
// The three matrices are default-constructed, the value that `ucsIsWorld` in Variables.cpp takes
// for the world system, so world, display and pixel coordinates coincide.
XO_WEAK XoGeMatrix3d XoGsViewState::worldToDisplay() const { return {}; }
XO_WEAK XoGeMatrix3d XoGsViewState::displayToWorld() const { return {}; }
XO_WEAK XoGeMatrix3d XoGsViewState::worldToPixels() const { return {}; }
XO_WEAK double XoGsViewState::pixelSize() const { return 1; }
XO_WEAK XoGiViewInfo XoGsViewState::viewInfo() const { return {}; }
XO_WEAK void XoGsViewState::zoomTo(const XoDbExtents&, double) {}
// One by one rather than zero, so that a division by the size stays finite.
XO_WEAK XoGePoint2d XoGsViewState::screenSize() { return {1, 1}; }

XO_WEAK XoGsPickEngine::XoGsPickEngine(XoDbObjectId space) : m_space(space) {}
// The view is dropped; only the space is kept, as in the constructor above.
XO_WEAK XoGsPickEngine::XoGsPickEngine(XoDbObjectId space, const XoGsViewState&) : m_space(space) {}
XO_WEAK XoGsPickEngine::~XoGsPickEngine() = default;
XO_WEAK std::vector<XoGsHit> XoGsPickEngine::at(const XoGePoint3d&, double, bool, bool) const { return {}; }
XO_WEAK std::vector<XoGsHit> XoGsPickEngine::window(const XoGePoint3d&, const XoGePoint3d&, bool, bool) const { return {}; }
XO_WEAK std::vector<XoGsHit> XoGsPickEngine::polygon(const std::vector<XoGePoint3d>&, bool, bool) const { return {}; }
XO_WEAK std::vector<XoGsHit> XoGsPickEngine::fence(const std::vector<XoGePoint3d>&, bool) const { return {}; }
XO_WEAK std::vector<XoGsHit> XoGsPickEngine::last() const { return {}; }
XO_WEAK std::vector<XoGsHit> XoGsPickEngine::all() const { return {}; }
// Returns false without writing to the point, so the caller's value stays as it was.
XO_WEAK bool XoGsPickEngine::near(const XoGsHit&, XoGePoint3d&) { return false; }
XO_WEAK double XoGsPickEngine::pickAperture() const { return 1; }

// Callers must be ready for null here, which means that there is no scene to search.
XO_WEAK const XoGsDrawnScene* XoGsDrawnScene::of(XoDbObjectId, const XoGsViewState&) { return nullptr; }
XO_WEAK const XoGsDrawnScene::Entity* XoGsDrawnScene::find(XoDbObjectId) const { return nullptr; }
XO_WEAK void XoGsDrawnScene::markAll(XoDbDatabase*) {}
XO_WEAK int xoedRedraw(const XoDbEntityName*, int) { return XoResult::Error; }
