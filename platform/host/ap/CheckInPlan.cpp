#include "host/ap/CheckInPlan.h"

#include "host/db/ObjectAccess.h"
#include "host/db/cloning/CloneTracker.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/xref/AlikeObjects.h"
#include "host/db/xref/DependentSymbols.h"

static std::wstring nameInFile(const XoDbObject&, const std::wstring& name) {
    return xodbNameInReference(name);
}

XoApCheckInPlan::XoApCheckInPlan(XoDbDatabase* source, XoDbDatabase* target, XoDbTrialCopies::Finish convertAdded)
    : m_trial(*source, &nameInFile, std::move(convertAdded)) {
    primary.source = source;
    primary.target = target;
    primary.rename = [this](const XoDbObject& object, const std::wstring& name) {
        const auto* block = xoCast<XoDbBlockTableRecord>(&object);
        const bool isNewBlock =
            block && primary.source != primary.target && !block->isLayout() && !block->isFromExternalReference();
        return isNewBlock ? blockNameInTarget(*block, name) : nameInFile(object, name);
    };
    primary.renameTaken = [this](const XoDbObject& definition, const XoDbObject& present, const std::wstring& name) {
        const bool canHaveOthers = xodbCloneTracker() && xodbCloneTracker()->keepsBoth(definition);
        return canHaveOthers && !isSame(definition, present) ? name : std::wstring();
    };
    definitions = secondary = primary;
}

void XoApCheckInPlan::addRecord(XoDbObjectId copy, XoDbObjectId original, XoDbIdMapping& mapping) {
    if (!changed.contains(copy) || copy.isKindOf(XoDbSymbolTableRecord::desc())) {
        mapping.assign({.key = copy, .value = original, .isCloned = false});
        return;
    }
    definitions.ids.push_back(copy);
    definitions.inPlace[copy] = original;
}

void XoApCheckInPlan::mapPointers(XoDbIdMapping& mapping) {
    if (primary.source == primary.target)
        return;
    std::unordered_set<XoDbObjectId> known, visited;  // an object of a damaged drawing can own itself
    std::vector<XoDbObjectId> waiting(primary.ids.begin(), primary.ids.end());
    waiting.insert(waiting.end(), secondary.ids.begin(), secondary.ids.end());
    while (!waiting.empty()) {
        const bool isNew = visited.insert(waiting.back()).second;
        const XoDbObject* const object = isNew ? XoDbObjectAccess::peek(waiting.back()) : nullptr;
        waiting.pop_back();
        XoDbIdCollector found;
        if (object)
            object->dwgOut(&found);
        waiting.insert(waiting.end(), found.hardOwned.begin(), found.hardOwned.end());
        for (const XoDbObjectId id : found.softPointers)
            if (known.insert(id).second && !mapping.contains(id) && !id.isKindOf(XoDbSymbolTableRecord::desc()))
                if (const XoDbObjectId present = sameInTarget(id); !present.isNull())
                    mapping.assign({.key = id, .value = present, .isCloned = false});
    }
}

XoDbObjectId XoApCheckInPlan::sameInTarget(XoDbObjectId id) {
    const auto* const object = id.isErased() ? nullptr : XoDbObjectAccess::peek(id);
    const auto* const home = object ? XoDbObjectAccess::peek<XoDbDictionary>(object->ownerId()) : nullptr;
    const auto* const root = XoDbObjectAccess::peek<XoDbDictionary>(primary.source->rootDictionaryId());
    if (!home || home->ownerId() != root->id())
        return {};
    XoDbObjectId found = primary.target->rootDictionaryId();
    for (const std::wstring& key : {root->nameOf(home->id()), home->nameOf(id)})
        if (const auto* const step = XoDbObjectAccess::peek<XoDbDictionary>(found);
            !step || step->find(key.c_str(), found) != Volo::ErrorStatus::Ok)
            return {};
    return xoapIsFoundByName(id) || isSame(*object, *XoDbObjectAccess::peek(found)) ? found : XoDbObjectId();
}
bool XoApCheckInPlan::isSame(const XoDbObject& record, const XoDbObject& present) {
    const XoDbObject* copy = m_trial.copyOf(record);
    return copy && xodbAreAlike(*copy, present, XoDbCompared::ByContents);
}
std::wstring XoApCheckInPlan::blockNameInTarget(const XoDbBlockTableRecord& block, const std::wstring& name) {
    return xodbNumberedName(name, [&](const std::wstring& chosen) {
        const XoDbObjectId present = xodbFindRecord(*primary.target, XoDbTable::Blocks, chosen.c_str());
        return present.isNull() || isSame(block, *XoDbObjectAccess::peek(present));
    });
}

bool xoapIsNamedRecord(XoDbObjectId id) {
    const auto* object = XoDbObjectAccess::peek(id);
    const auto* owner = object ? XoDbObjectAccess::peek(object->ownerId()) : nullptr;
    if (!owner || object->isKindOf(XoDbDictionary::desc()))
        return false;
    if (owner->isKindOf(XoDbSymbolTable::desc()))
        return true;
    while (owner && owner->isKindOf(XoDbDictionary::desc()) && owner->id() != owner->database()->rootDictionaryId())
        owner = XoDbObjectAccess::peek(owner->ownerId());
    return owner && owner->isKindOf(XoDbDictionary::desc());
}

bool xoapIsFoundByName(XoDbObjectId id) {
    XoDbCloneTracker* const tracker = xodbCloneTracker();
    return tracker && !id.isKindOf(XoDbBlockTableRecord::desc()) && xoapIsNamedRecord(id) &&
           !tracker->keepsBoth(*XoDbObjectAccess::peek(id));
}
