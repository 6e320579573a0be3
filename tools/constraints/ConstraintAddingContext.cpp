/*
 * Keeps the state of a running constraint command and answers which parts of an entity can be
 * picked or highlighted. The host asks through isSubentSelectable, which is registered while the
 * filter is on; it runs the selection filters and caches their answer for each part. Changing the
 * candidate or switching the filter clears that cache, since the answers may then differ. Picked
 * paths gather in the command state, where addTempFixConstraint reads the first two. The nodes it
 * creates are remembered until deleteTempConstraints removes them, which the evaluation callback
 * triggers.
 */
#include "tools/constraints/ConstraintAddingContext.h"

#include <algorithm>

#include "app/DebugSwitches.h"
#include "app/subsystems/Tools.h"
#include "base/constraints/ConstraintSupport.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/objects/Assoc.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/rx/LibraryRange.h"

using XoDb::OpenMode;

namespace {

template <class T>
void addOnce(std::vector<T>& list, T item) {
    if (std::ranges::find(list, item) == list.end())
        list.push_back(item);
}

// Reads the class from the id, so the entity need not be opened.
bool isProductEntity(XoDbObjectId id) {
    return id.runtimeClass() && id.runtimeClass()->isDerivedFrom(ZelDbEntity::desc());
}

class ZelDbAssocTemporaryConstraintRemover : public XoDbAssocEvaluationCallback {
public:
    void evaluationEnded(XoDbObjectId) override {
        // Temporary constraints have served their purpose once an evaluation has ended. They are
        // kept while the current view is busy; without a session they are deleted at once.
        if (ZelBaseSession* const session = zelBaseSession(); !session || !session->currentView()->isBusy)
            ZelConstraintAddingContext::instance().deleteTempConstraints();
    }
};

ZelDbAssocTemporaryConstraintRemover temporaryConstraintRemover;

// Filters are plain function pointers and would point nowhere after their library is unloaded, so
// those within its range are dropped.
const XoRxLeftoverCheck kForgetsFilters(L"a filter for edges", [](const XoRxLibraryRange& library) {
    return ZelConstraintAddingContext::instance().removeThoseOf(library);
});

}  // namespace

void addTemporaryConstraintRemover() {
    XoDbAssocManager::addGlobalEvaluationCallback(&temporaryConstraintRemover, 0);
}

void removeTemporaryConstraintRemover() {
    XoDbAssocManager::removeGlobalEvaluationCallback(&temporaryConstraintRemover);
}

ZelConstraintAddingContext& ZelConstraintAddingContext::instance() {
    static ZelConstraintAddingContext context;
    return context;
}

XoEdSwappedState::Restore ZelConstraintAddingContext::putAway() {
    // The copy has to come first, because switching the filter off already changes the pick mode
    // and the filter flag.
    const CommandState own = m_command;
    setSubentFilterOn(false);
    reset();
    return [this, own] {
        // Assigning the state alone would not register the filter again. The state follows
        // afterwards, because switching the filter off would reset the restored pick mode.
        setSubentFilterOn(own.isFilterOn);
        m_command = own;
    };
}

void ZelConstraintAddingContext::setCommandFamily(ZelConstraintFamily family) {
    m_command.family = family;
    m_command.geometric = ZelGeomConstraint::None;
    m_command.dimensional = ZelDimConstraint::None;
}

int32_t ZelConstraintAddingContext::getCandidateIndex(int32_t count) const {
    // The stored index grows without a limit and is wrapped only here: candidate 4 of 3 edges is
    // number 1.
    return count > 0 ? m_command.candidate % count : 0;
}

void ZelConstraintAddingContext::setCandidateIndex(int32_t index) {
    m_command.candidate = index;
    m_selectability.clear();
}

// --- Filters ---

void ZelConstraintAddingContext::addSubentFilter(Filter filter) {
    addOnce(m_selectFilters, filter);
}

void ZelConstraintAddingContext::addSubentDisplayFilter(Filter filter) {
    addOnce(m_displayFilters, filter);
}

size_t ZelConstraintAddingContext::removeThoseOf(const XoRxLibraryRange& library) {
    // A function that is in both lists counts twice.
    return library.eraseFrom(m_selectFilters) + library.eraseFrom(m_displayFilters);
}

// The list is a copy, because a filter may remove itself.
bool ZelConstraintAddingContext::allAccept(std::vector<Filter> filters, const XoDbEntity& entity,
                                           const XoDbSubentId& part) {
    return std::ranges::all_of(filters, [&](Filter filter) { return filter(entity, part, *this); });
}

bool ZelConstraintAddingContext::isSubentDisplayable(const XoDbEntity& entity, const XoDbSubentId& part) {
    return !entity.id().isNull() && allAccept(m_displayFilters, entity, part);
}

// Static, because it is registered as a plain function, and so it fetches the context itself. An
// entity without an id is rejected before the cache is touched, since the id is the key.
bool ZelConstraintAddingContext::isSubentSelectable(const XoDbEntity& entity, const XoDbSubentId& part) {
    if (entity.id().isNull())
        return false;
    ZelConstraintAddingContext& context = instance();
    if (const auto& answers = context.m_selectability[entity.id()]; answers.contains(part.index))
        return answers.at(part.index);
    const bool isSelectable = context.allAccept(context.m_selectFilters, entity, part);
    // The entry is looked up again, because a filter receives the context and may have cleared the
    // cache by changing the candidate.
    context.m_selectability[entity.id()][part.index] = isSelectable;
    return isSelectable;
}

void ZelConstraintAddingContext::setSubentFilterOn(bool on) {
    m_command.isFilterOn = on;
    if (on) {
        ZelSubentityFilters::add(&isSubentSelectable);
    } else {
        // The pick mode holds only while the filter is on, so each pick has to set it anew.
        m_command.pickMode = ZelConstraintPickMode::None;
        ZelSubentityFilters::remove(&isSubentSelectable);
    }
    m_selectability.clear();
}

// --- What was picked ---

bool ZelConstraintAddingContext::getSubentPaths(XoArray<XoDbFullSubentPath>& paths) const {
    paths.append(m_command.paths);
    return !m_command.paths.isEmpty();
}

bool ZelConstraintAddingContext::getPath(size_t index, XoDbFullSubentPath& path) const {
    if (index >= m_command.paths.size())
        return false;
    // The path is written even if it names no part and the result is false.
    path = m_command.paths[index];
    return !path.subentId.isNull();
}

// --- Temporary constraints ---

void ZelConstraintAddingContext::addTempFixConstraint() {
    XoDbFullSubentPath first, second;
    // With fewer than two picked parts the second path is missing, and nothing happens.
    if (!zelFixFirstSubentity.isOn() || !getFirstSubentPath(first) || !getSecondSubentPath(second))
        return;
    // Two parts of the same entity need no fixing against each other, and both entities must be of
    // the product's own classes.
    if (first.entityId() == second.entityId() || !isProductEntity(first.entityId()) ||
        !isProductEntity(second.entityId()))
        return;
    const XoDbOpened<XoDbAssoc2dConstraintGroup> group(xodbConstraintGroupId(currentSpaceId(), true),
                                                       OpenMode::ForWrite);
    // The group may answer with several nodes; each is remembered so that deleteTempConstraints
    // can remove it.
    if (XoArray<int> nodes; group && group->addFixConstraint(first, nodes) == Volo::ErrorStatus::Ok)
        for (const int node : nodes)
            addTempConstraintId(node);
}

void ZelConstraintAddingContext::addTempConstraintId(int32_t node) {
    addOnce(m_command.temporaryNodes, node);
}

int32_t ZelConstraintAddingContext::getTempConstraintId(int32_t index) const {
    return index >= 0 && index < getTempConstraintCount() ? m_command.temporaryNodes[static_cast<size_t>(index)] : 0;
}

void ZelConstraintAddingContext::deleteTempConstraints() {
    std::vector<int32_t>& nodes = m_command.temporaryNodes;
    if (nodes.empty())
        return;
    const XoDbOpened<XoDbAssoc2dConstraintGroup> group(xodbConstraintGroupId(currentSpaceId(), false),
                                                       OpenMode::ForWrite);
    // The node leaves the list after each call whatever the group answers, so the loop ends even
    // if a node is refused.
    for (; group && !nodes.empty(); nodes.pop_back())
        group->deleteConstraint(nodes.back());  // It refuses nodes that are not geometric constraints; they stay.
}
