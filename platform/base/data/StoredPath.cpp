#include "base/data/StoredPath.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

namespace {

XoDbObjectId blockShownBy(XoDbObjectId reference) {
    const XoDbOpened<XoDbBlockReference> opened(reference, XoDb::OpenMode::ForRead, {.erased = true});
    return opened ? opened->blockTableRecord() : XoDbObjectId();
}

// Returns the block with the objects that a reference shows, which is the model space of an external reference. Returns
// null if that is not loaded.
XoDbObjectId contentsOf(XoDbObjectId reference) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockShownBy(reference));
    const bool isLoaded = block && (!block->isFromExternalReference() || block->referenceDatabase());
    return isLoaded ? block->shownBlock().id() : XoDbObjectId();
}

bool showsModelSpace(XoDbObjectId reference) {
    const XoDbOpened<XoDbBlockTableRecord> contents(contentsOf(reference));
    return contents && contents->isLayout();
}

// Whether the entity lies in another space than the block. It can also be in a block that the reference showed before.
bool isInOtherSpace(XoDbObjectId entity, XoDbObjectId block) {
    const XoDbOpened<XoDbObject> opened(entity, XoDb::OpenMode::ForRead, {.erased = true});
    const XoDbOpened<XoDbBlockTableRecord> owner(opened ? opened->ownerId() : XoDbObjectId());
    return owner && owner->isLayout() && owner->id() != block;
}

bool isShownBy(XoDbObjectId entity, XoDbObjectId reference) {
    const XoDbOpened<XoDbObject> opened(entity);
    return opened && opened->ownerId() == blockShownBy(reference);
}

// Returns the object with that handle that a reference shows from another drawing than `home`, or null.
XoDbObjectId foreignObject(uint64_t handle, XoDbObjectId reference, const XoDbDatabase* home) {
    const XoDbObjectId block = contentsOf(reference);
    if (block.isNull() || block.database() == home)
        return {};
    // If the other drawing has bound a reference since, another object of it can have the same handle.
    const XoDbObjectId id = block.database()->idOfHandle(XoDbHandle(handle));
    return isInOtherSpace(id, block) ? XoDbObjectId() : id;
}

// Returns the object with that handle in an external reference that is being bound, or null if this reference does not
// show a copy of it. Several external references can use the same handle.
XoDbObjectId boundObject(uint64_t handle, XoDbObjectId reference, const XoDbIdMapping& mapping) {
    const XoDbObjectId original = mapping.originDatabase()->idOfHandle(XoDbHandle(handle));
    return isShownBy(mapping.valueOf(original), reference) ? original : XoDbObjectId();
}

}  // namespace

ZelStoredPath::ZelStoredPath(const XoDbObjectIdArray& references, XoDbObjectId object) {
    const uint32_t home = (references.isEmpty() ? object : references.front()).drawingNumber();
    const auto addStep = [&](XoDbObjectId id) {
        m_steps.push_back(id.drawingNumber() == home ? Step{id, 0} : Step{{}, id.handle().value()});
    };
    std::ranges::for_each(references, addStep);
    addStep(object);
}

XoDbObjectId ZelStoredPath::outermost() const {
    return isEmpty() ? XoDbObjectId() : m_steps.front().id;
}

bool ZelStoredPath::entersExternalReference() const {
    return !isEmpty() && m_steps.back().foreignHandle != 0;
}

bool ZelStoredPath::isGone() const {
    XoDbObjectId reference;
    for (const Step& step : m_steps) {
        const XoDbObjectId id =
            step.foreignHandle == 0 ? step.id : foreignObject(step.foreignHandle, reference, outermost().database());
        if (id.isNull())
            return showsModelSpace(reference);
        if (id.isErased())
            return true;
        reference = id;
    }
    return false;
}

std::optional<ZelObjectEntry> ZelStoredPath::resolve(const XoDbIdMapping* binding) const {
    ZelObjectEntry entry;
    for (const Step& step : m_steps) {
        const XoDbObjectId reference = entry.id;
        if (!reference.isNull())
            entry.path.append(reference);
        entry.id = step.id;
        if (step.foreignHandle != 0 && binding)
            entry.id = boundObject(step.foreignHandle, reference, *binding);
        if (step.foreignHandle != 0 && entry.id.isNull())
            entry.id = foreignObject(step.foreignHandle, reference, outermost().database());
        if (!entry.id.isValid())
            return std::nullopt;
    }
    return isEmpty() ? std::nullopt : std::optional(entry);
}

bool ZelStoredPath::adoptBoundObjects(const XoDbIdMapping& mapping) {
    bool isChanged = false;
    for (size_t i = 1; i < m_steps.size(); ++i) {
        if (m_steps[i].foreignHandle == 0)
            continue;
        const XoDbObjectId original = boundObject(m_steps[i].foreignHandle, m_steps[i - 1].id, mapping);
        if (original.isNull())
            break;
        m_steps[i] = {mapping.valueOf(original), 0};
        isChanged = true;
    }
    return isChanged;
}

bool ZelStoredPath::adoptPieces(const XoDbIdMapping& mapping) {
    const bool leadsThrough = m_steps.size() > 1 && outermost() == mapping.explodedReference();
    const XoDbObjectId piece = leadsThrough ? mapping.valueOf(m_steps[1].id) : XoDbObjectId();
    if (piece.isNull())
        return false;
    m_steps.erase(m_steps.begin());
    m_steps.front() = {piece, 0};
    return true;
}

bool ZelStoredPath::adoptCopies(XoDbObjectId reference, const XoDbIdMapping& mapping) {
    const auto through = std::ranges::find(m_steps, reference, &Step::id);
    const auto next = through == m_steps.end() ? through : std::next(through);
    const XoDbObjectId copy = next == m_steps.end() ? XoDbObjectId() : mapping.valueOf(next->id);
    if (!copy.isNull())
        next->id = copy;
    return !copy.isNull();
}

size_t ZelStoredPath::hash() const {
    constexpr size_t kMultiplier = 1'000'003;
    size_t value = 0;
    for (const Step& step : m_steps)
        value = value * kMultiplier + step.id.handle().value() + step.foreignHandle;
    return value;
}

ErrorStatus ZelStoredPath::fileOut(XoDbDwgFiler& filer) const {
    filer.writeCount(m_steps.size());
    for (const Step& step : m_steps) {
        filer.writeSoftPointerId(step.id);
        filer.writeInt64(static_cast<int64_t>(step.foreignHandle));
    }
    return filer.status();
}

ErrorStatus ZelStoredPath::fileIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    m_steps.assign(count, {});
    for (Step& step : m_steps) {
        int64_t handle = 0;
        filer.readSoftPointerId(step.id);
        filer.readInt64(handle);
        step.foreignHandle = static_cast<uint64_t>(handle);
    }
    return filer.status();
}
