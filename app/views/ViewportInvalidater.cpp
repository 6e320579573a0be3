/*
 * Compares the view before a change with the view after it, to find out how much must be redrawn.
 * The state's constructor records direction and display configuration, so it has to be made before
 * the change. A turned view is normally invalidated as a whole; with zelNoSilhouetteRefresh on and
 * an unchanged configuration, only the objects with silhouettes are queued for regeneration.
 */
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

class ZelEntityHasSilhouetteCollector : public ZelStreamVolo {
public:
    using ZelStreamVolo::ZelStreamVolo;
    bool hasFound = false;
    // An entity may stream several bodies; one with a cylinder is enough, and later bodies without
    // any don't reset the result.
    void body(const Ostrel::Body& body) override { hasFound |= !body.polyhedron().cylinders.empty(); }
};

// An id that can't be opened as a ZelDbEntity counts as having no silhouette.
bool hasSilhouette(XoDbObjectId id) {
    const XoDbOpened<ZelDbEntity> entity(id);
    if (!entity)
        return false;
    ZelEntityHasSilhouetteCollector finder(id.database());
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
    constexpr int kHiddenLines = 3;  // higher kinds are shaded; a wireframe shows every edge anyway
    return zelBaseVisualStyleKind(&view) >= kHiddenLines;
}

}  // namespace

// --- Comparing the view ---

static XoGeVector3d currentViewDirection() {
    // Normalized so that only the direction counts: (0, 0, 1) and (0, 0, 5) compare as equal.
    XoGePoint3d direction;
    Zelu::getSysVar(Zel::Variable::kViewDirection, direction);
    return XoGeVector3d(direction.x, direction.y, direction.z).normal();
}

// Null when there is no 3D view or no display manager; needsInvalidation relies on this.
static XoDbObjectId displayConfigurationOfCurrentView() {
    const XoGsView* view = zelCurrentGraphicsView();
    const ZelDisplayManager* display = view ? zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase()) : nullptr;
    return display ? display->configurationOf(view->viewportId()) : XoDbObjectId();
}

ZelViewportInvalidaterStateViewChanged::ZelViewportInvalidaterStateViewChanged()
    : m_direction(currentViewDirection()), m_displayConfiguration(displayConfigurationOfCurrentView()) {}

bool ZelViewportInvalidaterStateViewChanged::viewDirectionChanged() const {
    // Both vectors have length 1, so for small turns the difference is about the angle in radians;
    // a quarter turn gives about 1.41.
    constexpr double kSmallestChange = 1e-8;
    return (currentViewDirection() - m_direction).length() >= kSmallestChange;
}

bool ZelViewportInvalidaterStateViewChanged::needsInvalidation() {
    const bool hasTurned = viewDirectionChanged();
    if (!hasTurned || !zelNoSilhouetteRefresh.isOn())
        return hasTurned;
    const XoDbObjectId configuration = displayConfigurationOfCurrentView();
    // Requeuing silhouettes is enough only under the same configuration. A change from one
    // configuration to another invalidates the view; if there is none now, nothing is redrawn.
    if (configuration.isNull() || configuration != m_displayConfiguration)
        return !configuration.isNull();
    if (const XoGsView* view = zelCurrentGraphicsView(); view && showsSilhouettes(*view))
        refreshSilhouettes();
    // The queued objects are regenerated on their own, so the view as a whole stays valid.
    return false;
}

// --- The invalidater ---

XoGsView* ZelViewportInvalidater::currentView() const {
    return zelCurrentGraphicsView();
}

void ZelViewportInvalidater::apply() {
    // Moved out first, so that a second call without a new arm does nothing, and a state armed
    // while this one is being evaluated isn't dropped.
    const std::unique_ptr<ZelViewportInvalidaterState> state = std::move(m_state);
    XoGsView* const view = state && state->needsInvalidation() ? currentView() : nullptr;
    if (view)
        view->invalidate();
}
