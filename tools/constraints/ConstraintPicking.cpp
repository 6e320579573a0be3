/*
 * Connects the host's constraint picking with ZelConstraintAddingContext. When a nested pick
 * begins, the reactor switches the selection filter on and installs a point monitor; the end of
 * the pick undoes both. Meanwhile the monitor looks for the constrainable part under the cursor at
 * each input point and shows it as a transient, which asks the display filters before it draws.
 * The selection callback stores the kind of constraint, the pick mode and the picked paths in the
 * context, and the monitor reads the pick mode to choose between an edge and its end.
 */
#include "tools/constraints/ConstraintPicking.h"

#include <optional>
#include <sstream>

#include "app/subsystems/Tools.h"
#include "base/constraints/ConstraintSupport.h"
#include "base/display/StreamXoGi.h"
#include "base/display/SubentityPicker.h"
#include "base/entity/DbEntity.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Assoc.h"
#include "host/gi/TransientManager.h"
#include "host/gs/ViewState.h"
#include "system/resources/ResourceModule.h"
#include "tools/constraints/ConstraintAddingContext.h"
#include "util/ClassAnnouncement.h"

using ZelUiConstraintUtils::ZelDbEntityConstrBarVisibilityPE;

ZEL_CORE_CLASS_BODY(ZelConstraintAddingPointMonitor, XoEdInputPointMonitor, nullptr)
ZEL_CORE_CLASS_BODY(ZelDimAddingPointMonitor, XoEdInputPointMonitor, nullptr)
ZEL_CORE_CLASS_BODY(ZelDbEntityConstrBarVisibilityPE, xoedConstrBarVisibilityPE,
                    xorxMake<ZelDbEntityConstrBarVisibilityPE>)

namespace {

constexpr int kTopmostDrawingMode = 4;

// Pairs a constraint type of the host with the code that the context uses for it.
template <class Code>
struct TypeRow {
    XoConstraintType type;
    Code code;
};

// No type appears in both tables, so selectionStarted sets at most one of the two codes and leaves
// the other as it was.
constexpr TypeRow<ZelGeomConstraint> kGeometricTypes[] = {
    {XoConstraintType::Horizontal, ZelGeomConstraint::Horizontal},
    {XoConstraintType::Vertical, ZelGeomConstraint::Vertical},
    {XoConstraintType::Perpendicular, ZelGeomConstraint::Perpendicular},
    {XoConstraintType::Tangent, ZelGeomConstraint::Tangent},
    {XoConstraintType::Parallel, ZelGeomConstraint::Parallel},
    {XoConstraintType::Smooth, ZelGeomConstraint::Smooth},
    {XoConstraintType::Coincident, ZelGeomConstraint::Coincident},
    {XoConstraintType::Collinear, ZelGeomConstraint::Collinear},
    {XoConstraintType::Concentric, ZelGeomConstraint::Concentric},
    {XoConstraintType::Symmetric, ZelGeomConstraint::Symmetric},
    {XoConstraintType::Equal, ZelGeomConstraint::Equal},
    {XoConstraintType::Fix, ZelGeomConstraint::Fix},
};

constexpr TypeRow<ZelDimConstraint> kDimensionalTypes[] = {
    {XoConstraintType::LinearDimension, ZelDimConstraint::Linear},
    {XoConstraintType::AlignedDimension, ZelDimConstraint::Aligned},
    {XoConstraintType::HorizontalDimension, ZelDimConstraint::Horizontal},
    {XoConstraintType::VerticalDimension, ZelDimConstraint::Vertical},
    {XoConstraintType::AngularDimension, ZelDimConstraint::Angular},
    {XoConstraintType::RadiusDimension, ZelDimConstraint::Radius},
    {XoConstraintType::DiameterDimension, ZelDimConstraint::Diameter},
};

ZelConstraintAddingContext& context() {
    return ZelConstraintAddingContext::instance();
}

// Returns the transform from the coordinates of the path's last object to the world.
std::optional<XoGeMatrix3d> transformOf(const XoDbObjectIdArray& path) {
    XoGeMatrix3d transform;
    // All objects but the last must be block references, outermost first. For the path {A, B,
    // line} the result is A * B, which applies the transform of B first. The condition i + 1 <
    // size also holds off an empty path, where size - 1 would wrap around.
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const XoDbOpened<XoDbBlockReference> reference(path[i]);
        if (!reference)
            return std::nullopt;
        transform = transform * reference->blockTransform();
    }
    return transform;
}

// Returns nothing for an object that has no parts that can be constrained.
std::optional<int> nestingOf(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id);
    // Having this extension is what marks an object as one with constrainable parts.
    const auto* const extension =
        object ? xoCast<XoDbAssocPersSubentIdPE>(object->queryX(XoDbAssocPersSubentIdPE::desc())) : nullptr;
    return extension ? std::optional(extension->nesting(object.get())) : std::nullopt;
}

// Returns the picked path, or only its first object if that has the parts itself. Returns an empty path without parts.
XoDbObjectIdArray pathToParts(const XoDbObjectIdArray& picked) {
    const std::optional<int> nesting = picked.isEmpty() ? std::nullopt : nestingOf(picked.front());
    if (!nesting)
        return {};
    // A nesting of 0 means that the first object holds the parts itself, so whatever was picked
    // inside it is cut off.
    const XoDbObjectIdArray path = *nesting != 0 ? picked : XoDbObjectIdArray{picked.front()};
    // The last object is the one whose parts are searched, so it needs the extension as well.
    return nestingOf(path.back()) ? path : XoDbObjectIdArray();
}

// The path must not be empty, because its last object is opened. partUnderCursor makes sure of
// that.
XoDbSubentId partAt(const XoDbObjectIdArray& path, const XoGePoint3d& cursor, int64_t marker) {
    const XoDbOpened<XoDbEntity> entity(path.back());
    const std::optional<XoGeMatrix3d> toWorld = transformOf(path);
    if (!entity || !toWorld)
        return {};
    // The picker works in the coordinates of the entity, so the cursor is brought there from the
    // world.
    const XoGePoint3d point = toWorld->inverse() * cursor;
    const ZelSubentityPicker parts(*entity);
    const XoDbSubentId edge = parts.nearestEdge(point, marker);
    // A point constraint needs the end of the edge that is nearest to the cursor, and any other
    // the edge itself.
    return context().getPickMode() == ZelConstraintPickMode::Point ? parts.nearestEnd(edge, point) : edge;
}

// The first picked object with parts decides. The result has a null part if there is none.
XoDbFullSubentPath partUnderCursor(const XoEdInputPoint& input) {
    const XoArray<XoDbObjectIdArray>& picked = input.nestedPickedEntities();
    // The two arrays belong together by index, so the loop stops at the end of the shorter one.
    // Once a path has parts, later objects are not tried, even if partAt finds nothing on it.
    for (size_t i = 0; i < picked.size() && i < input.gsSelectionMarks().size(); ++i)
        if (const XoDbObjectIdArray path = pathToParts(picked[i]); !path.isEmpty())
            return {path, partAt(path, input.rawPoint(), input.gsSelectionMarks()[i])};
    return {};
}

// The second keyword of the coincident constraint switches to automatic constraining.
bool startsAutoConstraining(const wchar_t* keyword) {
    if (!keyword || !*keyword || context().getGeomConstraintType() != ZelGeomConstraint::Coincident)
        return false;
    const XoResourceModule* const texts = ZelRm::GetResourceHandle(kXoEdConstraintResources);
    // Without the resources the text is empty, no second word can be read and the result is false.
    // For the text "A B" only B matches, in upper or lower case.
    std::wistringstream keywords(texts ? texts->loadString(kXoEdCoincidentKeywords).c_str() : L"");
    std::wstring first, second;
    return keywords >> first >> second && xoEqualNoCase(second, keyword);
}

XoEdInputPointManager* currentInputPoints() {
    XoApDocument* const document = xoapCurrentDocument();
    return document ? document->inputPointManager() : nullptr;
}

// The class descriptor gets the address of this object, so it must live until
// removeConstraintBarExtension has run.
ZelDbEntityConstrBarVisibilityPE barVisibility;

}  // namespace

// --- The highlight ---

void ZelConstraintAddingEdgeSubentDisplay::subViewportDraw(XoGiViewportDraw* drawContext) {
    // The entity and its transform are fetched anew for each drawing, so a highlight whose entity
    // can no longer be opened draws nothing.
    const XoDbOpened<XoDbEntity> entity(m_path.entityId());
    const std::optional<XoGeMatrix3d> toWorld = transformOf(m_path.objectIds);
    if (m_path.subentId.isNull() || !entity || !toWorld || !context().isSubentDisplayable(*entity, m_path.subentId))
        return;
    ZelStreamXoGi stream(xodbWorkingDatabase(), drawContext);
    // The part is drawn in the coordinates of its entity, so the transform has to be in place
    // before draw and removed after it.
    stream.pushModelTransform(*toWorld);
    ZelSubentityPicker(*entity).draw(m_path.subentId, stream);
    stream.popModelTransform();
    stream.flush();
}

ZelConstraintAddingPointMonitor::~ZelConstraintAddingPointMonitor() {
    // The transient manager holds a bare pointer to the highlight, which must be withdrawn before
    // the member is destroyed.
    removeHighlight();
}

Volo::ErrorStatus ZelConstraintAddingPointMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                                     XoEdInputPointMonitorResult&) {
    if (!input.drawContext())
        return Volo::ErrorStatus::Ok;
    // Without any marks under the cursor the highlight goes away. Over objects without a suitable
    // part it stays and only the last path is forgotten, so the next part found is highlighted
    // anew, even if it is the same one. An unchanged path needs no work, which avoids rebuilding
    // the transient on each move of the cursor.
    if (input.gsSelectionMarks().isEmpty())
        removeHighlight();
    else if (const XoDbFullSubentPath path = partUnderCursor(input); path.subentId.isNull())
        m_lastPath = {};
    else if (path != m_lastPath)
        highlight(path);
    return Volo::ErrorStatus::Ok;
}

void ZelConstraintAddingPointMonitor::highlight(const XoDbFullSubentPath& path) {
    // This must come before the path is stored, because it also clears m_lastPath.
    removeHighlight();
    m_lastPath = path;
    m_highlight = std::make_unique<ZelConstraintAddingEdgeSubentDisplay>(path);
    // The manager gets a bare pointer while m_highlight keeps the ownership. The highlight is
    // added only for the current viewport.
    if (XoGiTransientManager* const transients = xogiGetTransientManager())
        transients->add(m_highlight.get(), kTopmostDrawingMode, 0, {XoGsViewState::current().viewportNumber});
}

void ZelConstraintAddingPointMonitor::removeHighlight() {
    // Erased from the manager before the reset deletes the object. The manager is not fetched when
    // there is no highlight.
    if (XoGiTransientManager* const transients = m_highlight ? xogiGetTransientManager() : nullptr)
        transients->erase(m_highlight.get(), {});
    m_highlight.reset();
    m_lastPath = {};
}

// --- The picks ---

void ZelConstraintInputContextReactor::beginNestedPick(const wchar_t*) {
    // Also clears the cached answers, so each pick asks the filters again.
    context().setSubentFilterOn(true);
    m_monitor.removeHighlight();
    if (XoEdInputPointManager* const inputPoints = currentInputPoints())
        inputPoints->addPointMonitor(&m_monitor);
}

void ZelConstraintInputContextReactor::endNestedPick(int, XoDbObjectId, const XoGePoint3d&, const XoGeMatrix3d&,
                                                     const wchar_t* keyword) {
    // Of all that the host reports about the pick, only the keyword matters here. The cleanup
    // below runs however the pick ended.
    if (startsAutoConstraining(keyword))
        ZelConstraintSupport::beginAutoConstraining();
    // This also sets the pick mode back to None, so selectionStarted has to set it for the next
    // pick.
    context().setSubentFilterOn(false);
    if (XoEdInputPointManager* const inputPoints = currentInputPoints())
        inputPoints->removePointMonitor(&m_monitor);
    m_monitor.removeHighlight();
}

void ZelConstraintSelectionCallback::selectionStarted(const XoGePoint3d& point, XoConstraintType type, uint8_t flags) {
    context().setPickPoint(point);
    // Only the kWantsPoint bit of the flags is looked at; without it an edge is wanted.
    context().setPickMode(flags & kWantsPoint ? ZelConstraintPickMode::Point : ZelConstraintPickMode::Edge);
    for (const auto& row : kGeometricTypes)
        if (row.type == type)
            context().setGeomConstraintType(row.code);
    for (const auto& row : kDimensionalTypes)
        if (row.type == type)
            context().setDimConstraintType(row.code);
}

void ZelConstraintSelectionCallback::subentityPicked(const XoDbFullSubentPath& path) {
    // The path has to be stored first, because addTempFixConstraint reads both parts from the
    // context.
    context().addSubentPath(path);
    context().addTempFixConstraint();  // It does nothing before the second pick.
}

// --- Constraint bars ---

bool ZelDbEntityConstrBarVisibilityPE::isBarVisible(const XoDbObject* object) const {
    return ZelConstraintSupport::isConstraintBarVisible(object);
}

void addConstraintBarExtension() {
    // The descriptor of the host's base class is the key under which the extension is found, and
    // the removal must use the same one.
    ZelDbEntity::desc()->addExtension(xoedConstrBarVisibilityPE::desc(), &barVisibility);
}

void removeConstraintBarExtension() {
    ZelDbEntity::desc()->removeExtension(xoedConstrBarVisibilityPE::desc());
}
