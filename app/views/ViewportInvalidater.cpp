#include "app/views/ViewportInvalidater.h"

#include "app/DebugSwitches.h"
#include "base/app/VariableNames.h"
#include "base/display/DisplayManager.h"
#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gs/GraphicsManager.h"
#include "siblings/modeler/SolidModeler.h"
#include "util/documents/SysVarStack.h"

XoGsView* zelCurrentGraphicsView() {
    int viewport = 0;
    Zelu::getSysVar(Zel::Variable::kViewportNumber, viewport);
    return xogsGetManager()->currentView(viewport);
}

// --- Silhouettes ---

namespace {

class CurvedBodyFinder : public ZelStreamVolo {
public:
    using ZelStreamVolo::ZelStreamVolo;
    bool hasFound = false;
    void body(const Ostrel::Body& body) override { hasFound |= !body.polyhedron().cylinders.empty(); }
};

bool hasSilhouette(XoDbObjectId id) {
    const XoDbOpened<ZelDbEntity> entity(id);
    if (!entity)
        return false;
    CurvedBodyFinder finder(id.database());
    finder.streamEntity(entity.get());
    return finder.hasFound;
}

void refreshSilhouettes() {
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId());
    XoDbObjectIdArray ids;
    if (space)
        for (XoDbObjectId id : space->entityIds())
            if (hasSilhouette(id))
                ids.append(id);
    xodbQueueForRegen(ids);
}

bool showsSilhouettes(const XoGsView& view) {
    constexpr int kHiddenLines = 3;  // and above it the shaded ones; a wireframe shows every edge
    return zelBaseVisualStyleKind(&view) >= kHiddenLines;
}

}  // namespace

// --- How the view was ---

static XoGeVector3d currentDirection() {
    XoGePoint3d direction;
    Zelu::getSysVar(Zel::Variable::kViewDirection, direction);
    return XoGeVector3d(direction.x, direction.y, direction.z).normal();
}

static XoDbObjectId currentDisplayConfiguration() {
    const XoGsView* view = zelCurrentGraphicsView();
    const ZelDisplayManager* display = view ? zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase()) : nullptr;
    return display ? display->configurationOf(view->viewportId()) : XoDbObjectId();
}

ZelViewportInvalidaterStateViewChanged::ZelViewportInvalidaterStateViewChanged()
    : m_direction(currentDirection()), m_displayConfiguration(currentDisplayConfiguration()) {}

bool ZelViewportInvalidaterStateViewChanged::needsInvalidation() {
    constexpr double kSmallestChange = 1e-8;
    const bool hasTurned = (currentDirection() - m_direction).length() >= kSmallestChange;
    if (!hasTurned || !zelNoSilhouetteRefresh.isOn())
        return hasTurned;
    const XoDbObjectId configuration = currentDisplayConfiguration();
    if (configuration.isNull() || configuration != m_displayConfiguration)
        return !configuration.isNull();
    if (const XoGsView* view = zelCurrentGraphicsView(); view && showsSilhouettes(*view))
        refreshSilhouettes();
    return false;
}

// --- The invalidater ---

XoGsView* ZelViewportInvalidater::currentView() const {
    return zelCurrentGraphicsView();
}

void ZelViewportInvalidater::apply() {
    const std::unique_ptr<ZelViewportInvalidaterState> state = std::move(m_state);
    XoGsView* const view = state && state->needsInvalidation() ? currentView() : nullptr;
    if (view)
        view->invalidate();
}
