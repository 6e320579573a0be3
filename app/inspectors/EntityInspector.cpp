/*
 * Finds the object under the cursor, asks the inspectors registered for its class about it and
 * puts their answers into the tooltip. The monitor runs these steps in order: it selects the
 * object and the references around it, opens the object, gets the inspectors from the registry and
 * collects one shared title and a list of properties. The registry's flags link the two sides
 * during a run: the monitor sets isBusy, an inspector may set isOverridden, and the monitor resets
 * both at the end.
 */
#include "app/inspectors/EntityInspector.h"

#include "app/CoreServices.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/rx/CaughtException.h"

using Volo::ErrorStatus;

// Each line after the first adds a break only if the line before it has text, because an empty
// line has already added its own. For example, "A", "" and "B" give "A", then two breaks, then
// "B", which shows one blank line between them.
void ZelEntityInspectorBase::joinLines(const ZelRmCStringArray& lines, ZelRmCString& text) {
    for (size_t i = 0; i < lines.size(); ++i) {
        if (i == 0) {
            if (!lines[0].empty())
                text = lines[0];
            continue;
        }
        if (!lines[i - 1].empty())
            text += L"\n";
        text += lines[i].empty() ? L"\n" : lines[i].c_str();
    }
}

// --- The registry ---

ErrorStatus ZelEntityInspectorRegistry::addInspector(ZelEntityInspectorBase* inspector,
                                                     const XoArray<XoRxClass*>& classes) {
    // The entry of a destroyed inspector stays in the list with a null pointer until the next
    // addition drops it here. The loops over the entries must therefore check the pointer.
    std::erase_if(m_entries, [](const Entry& entry) { return !entry.inspector; });
    if (std::ranges::any_of(m_entries, [&](const Entry& entry) { return entry.inspector == inspector; }))
        return ErrorStatus::DuplicateKey;
    m_entries.push_back({inspector, classes});
    return ErrorStatus::Ok;
}

ErrorStatus ZelEntityInspectorRegistry::removeInspector(const ZelEntityInspectorBase* inspector) {
    const auto removed = std::erase_if(m_entries, [&](const Entry& entry) { return entry.inspector == inspector; });
    return removed ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

ErrorStatus ZelEntityInspectorRegistry::inspectorsFor(const XoRxClass* objectClass,
                                                      XoArray<ZelEntityInspectorBase*>& found) const {
    if (!objectClass)
        return ErrorStatus::InvalidInput;
    found.clear();
    // A null class in an entry matches nothing. An inspector whose list has several parents of the
    // class is still found only once.
    const auto isServed = [&](const XoRxClass* served) { return served && objectClass->isDerivedFrom(served); };
    for (const Entry& entry : m_entries)
        if (entry.inspector && std::ranges::any_of(entry.classes, isServed))
            found.append(entry.inspector.get());
    return found.isEmpty() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

void ZelEntityInspectorRegistry::notifyAll(void* argument) const {
    // The loop runs over a copy, so an inspector can add or remove entries in its notify() without
    // invalidating the iteration.
    for (const Entry& entry : std::vector(m_entries))
        if (entry.inspector)
            entry.inspector->notify(argument);
}

// --- The object under the cursor ---

static bool isReferenceToDrawing(const XoDbObject& object) {
    const auto* reference = xoCast<XoDbBlockReference>(&object);
    const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
    return block && block->isFromExternalReference();
}

// A nested path runs from the outermost reference to the picked object. With the path R1, R2, W
// and W a product object, the result is W with the containers R1 and R2. If W is a plain line, R1
// refers to another drawing and R2 to an ordinary block, the result is R2 with the container R1.
ErrorStatus ZelEntityInspectorPointMonitor::selectInspectedEntity(const XoDbObjectIdArray& picked,
                                                                  const XoArray<XoDbObjectIdArray>& nestedPicked,
                                                                  XoDbObjectId& id, XoDbObjectIdArray& containers) {
    if (picked.isEmpty())
        return ErrorStatus::NotApplicable;
    id = picked[0];
    containers.clear();
    // Without a nested path the object lies directly in the drawing, so the first picked id is the
    // answer and `containers` stays empty.
    if (nestedPicked.isEmpty() || nestedPicked[0].isEmpty())
        return ErrorStatus::Ok;
    const XoDbObjectIdArray& path = nestedPicked[0];
    if (const XoDbOpened<ZelDbEntity> entity(path.back()); entity) {
        id = path.back();
        containers.assign(path.begin(), path.end() - 1);
        return ErrorStatus::Ok;
    }
    // References to other drawings are passed over and collected as containers. The first level
    // that is something else ends the search, even if more levels follow.
    for (const XoDbObjectId level : path) {
        const XoDbOpened<XoDbObject> object(level);
        if (!object)
            return ErrorStatus::NotApplicable;
        if (!isReferenceToDrawing(*object)) {
            id = level;
            return ErrorStatus::Ok;
        }
        containers.append(level);
    }
    return ErrorStatus::NotApplicable;
}

// --- The monitor ---

namespace {

ZelInspectorTooltipData askInspectors(const XoArray<ZelEntityInspectorBase*>& inspectors, const XoDbObject& object,
                                      const XoDbObjectIdArray& containers, const XoEdInputPoint& input) {
    ZelInspectorTooltipData said;
    bool stop = false;
    for (ZelEntityInspectorBase* inspector : inspectors) {
        XoArray<ZelInspectorProperty> properties;
        // This status stays if inspect() throws, so the properties of a failed inspector are not
        // added.
        ErrorStatus status = ErrorStatus::NotDone;
        try {
            status = inspector->inspect(object, containers, input.pickedEntities(), input.nestedPickedEntities(),
                                        properties, said.title, stop);
        } catch (...) {  // The other inspectors still describe the object.
            xorxBreakOffCommand();
        }
        if (status == ErrorStatus::Ok) {
            // The earlier properties go before this inspector's own are appended, so its own are
            // the only ones left.
            if (stop)
                said.properties.clear();
            said.properties.append(properties);
        }
        // `stop` counts whatever the status is. An inspector that fails but sets it ends the
        // round, and the earlier properties are kept.
        if (stop)
            break;
    }
    return said;
}

}  // namespace

int ZelEntityInspectorPointMonitor::monitorInputPoint(const XoEdInputPoint&, XoEdInputPointMonitorResult&) {
    return 1;
}

int ZelEntityInspectorPointMonitor::monitor(ZelRolloverContext& context) {
    const XoEdInputPoint& input = context.inputPoint();
    XoDbObjectId id;
    XoDbObjectIdArray containers;
    if (!input.document() ||  // the input doesn't come from the cursor
        selectInspectedEntity(input.pickedEntities(), input.nestedPickedEntities(), id, containers) != ErrorStatus::Ok)
        return 0;
    const XoDbOpened<XoDbObject> object(id);
    ZelCoreServices* services = zelCoreServices();
    if (!object || !services)
        return 0;

    ZelEntityInspectorRegistry& registry = *services->inspectors();
    // Exceptions from inspectors are caught in askInspectors(), so they can't skip the reset of
    // the flags at the end.
    registry.isBusy = true;
    XoArray<ZelEntityInspectorBase*> inspectors;
    registry.inspectorsFor(object->isA(), inspectors);  // there may be none
    const ZelInspectorTooltipData said = askInspectors(inspectors, *object, containers, input);
    // This can be tested only after the inspectors have run, since one of them sets it. Otherwise
    // a tooltip needs both a title and at least one property.
    if (registry.isOverridden) {
        context.result().setAdditionalTooltipString(registry.overrideText);
    } else if (!said.title.empty() && !said.properties.isEmpty()) {
        context.format(said, m_text);
        context.result().setAdditionalTooltipString(m_text);
    }
    // Clearing isOverridden limits an override to the tooltip for which it was set.
    registry.isOverridden = registry.isBusy = false;
    return 0;
}
