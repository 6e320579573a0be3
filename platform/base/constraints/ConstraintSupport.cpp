/*
 * Holds state that the whole module shares for constraining: a list of edge filters, and a flag
 * that is set during automatic constraining and cleared at the end of a command. It also adds the
 * host's subentity extension to the product entity class.
 */
#include "base/constraints/ConstraintSupport.h"

#include <algorithm>

#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "host/db/objects/Assoc.h"
#include "host/ed/CommandStack.h"
#include "host/ed/CommandVariable.h"
#include "host/rx/LibraryRange.h"

namespace {

std::vector<ZelSubentityFilters::Filter> filters;
// Filters are plain function pointers, so those inside a library must go before its code does.
const XoRxLeftoverCheck kForgetsFilters(L"a filter for edges",
                                        [](const XoRxLibraryRange& library) { return library.eraseFrom(filters); });
XoEdCommandVariable<bool> isAutomatic;

}  // namespace

void ZelSubentityFilters::add(Filter filter) {
    // Keeps each filter in the list once, so a single removal is enough.
    remove(filter);
    filters.push_back(filter);
}

void ZelSubentityFilters::remove(Filter filter) {
    std::erase(filters, filter);
}

bool ZelSubentityFilters::isEmpty() {
    return filters.empty();
}

bool ZelSubentityFilters::accept(const XoDbEntity& entity, const XoDbSubentId& part) {
    // Stops at the first refusal; an empty list accepts everything.
    return std::ranges::all_of(filters, [&](Filter filter) { return filter(entity, part); });
}

void ZelConstraintSupport::attachToEntities() {
    // Static because the class is given its address, which must outlive this call.
    static XoDbAssocPersSubentIdPE extension;
    ZelDbEntity::desc()->addExtension(XoDbAssocPersSubentIdPE::desc(), &extension);
}

void ZelConstraintSupport::detachFromEntities() {
    ZelDbEntity::desc()->removeExtension(XoDbAssocPersSubentIdPE::desc());
}

void ZelConstraintSupport::beginAutoConstraining() {
    *isAutomatic = true;
}

bool ZelConstraintSupport::isAutoConstraining() {
    return *isAutomatic;
}

void ZelConstraintSupport::endConstraining() {
    *isAutomatic = false;
}

void ZelConstraintSupport::commandEnded(const XoEdCommand* command) {
    // A transparent command runs inside another one, whose flag must survive it.
    if (command && !(command->flags() & XoEdCommandFlag::Transparent))
        endConstraining();
}

bool ZelConstraintSupport::isConstraintBarVisible(const XoDbObject* object) {
    const auto* const entity = xoCast<XoDbEntity>(object);
    return entity && entity->isVisible() && !Zel::isLayerHidden(entity->layerId());
}
