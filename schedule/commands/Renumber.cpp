#include "schedule/commands/Renumber.h"

#include <set>
#include <utility>

#include "base/data/Access.h"
#include "base/properties/Numbering.h"
#include "base/properties/PropertySet.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/autoattach/EditContext.h"
#include "schedule/autoattach/ScheduleDataXref.h"
#include "schedule/autoattach/XrefEdit.h"
#include "schedule/commands/DataPrompts.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "schedule/commands/ScheduleDataSupport.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/text/CoreTexts.h"

using namespace ZelSchedule;
using Volo::ErrorStatus;

namespace {

// The objects that have been numbered in this run. They are highlighted until it ends, and are then marked as changed
// if they lie in the drawing itself.
class NumberedObjects {
public:
    ~NumberedObjects() {
        for (const ZelObjectEntry& object : m_objects) {
            setHighlight(object, false);
            if (const XoDbOpened<XoDbEntity> entity(object.path.isEmpty() ? object.id : XoDbObjectId(),
                                                    XoDb::OpenMode::ForWrite);
                entity)
                entity->assertWritable();
        }
    }

    bool contains(const ZelObjectEntry& object) const { return m_objects.contains(object); }
    void add(const ZelObjectEntry& object) {
        if (m_objects.insert(object).second)
            setHighlight(object, true);
    }

private:
    static void setHighlight(const ZelObjectEntry& object, bool isOn) {
        XoDbFullSubentPath path;
        path.objectIds = object.path;
        path.objectIds.append(object.id);
        if (const XoDbOpened<XoDbEntity> outermost(path.objectIds.front()); outermost)
            isOn ? outermost->highlight(path) : outermost->unhighlight(path);
    }

    std::set<ZelObjectEntry> m_objects;
};

ZelStrObjIdList numberableDefinitions(const ZelDict& definitions) {
    ZelStrObjIdList all, candidates;
    definitions.fill(all);
    for (ZelStrObjIdListIterator entry(all); !entry.done(); entry.next()) {
        const XoDbOpened<ZelDbPropertySetDef> definition(entry.id());
        zelBaseReportStatus(definition.status());
        if (definition && std::ranges::any_of(definition->properties(), &ZelUiPrScheduleRenumber::canNumber))
            candidates.append(entry.name(), entry.id());
    }
    return candidates;
}

}  // namespace

void ZelUiCmdScheduleData::renumber() {
    const ZelStrObjIdList candidates = numberableDefinitions(ZelDbPropertySetDefDictionary(xodbWorkingDatabase()));
    if (candidates.isEmpty())
        return Zel::showFailure(zelText(NoNumberableProperty));
    ZelUiDlgScheduleRenumberParams record(&candidates);
    if (XoApHostDialogZelUiDlgScheduleRenumber::instance()->showDialog(&record) != ErrorStatus::Ok)
        return;
    ZelUiPrScheduleRenumber prompt;
    prompt.definitionId = record.definition;
    prompt.propertyId = static_cast<uint32_t>(record.propertyId);
    prompt.currentNumber = record.startNumber;
    prompt.increment = record.increment;
    prompt.attachMissing = record.attachMissing != 0;
    prompt.definitionName = ZelDbPropertySetDefDictionary(record.definition.database()).nameOf(record.definition);
    prompt.go();
}

bool ZelUiPrScheduleRenumber::canNumber(const ZelPropertyDef& property) {
    return !property.isAutomatic && (property.type == ZelPropertyType::Integer || Zel::isIncrement(property.type));
}

void ZelUiPrScheduleRenumber::go() {
    ZelUiPrNestedEntity prompt(xoFormat(zelText(PickToNumber), currentNumber));
    if (!limitClasses(prompt))
        return;
    ZelScheduleDataEditContext context(xoapCurrentDocument());
    NumberedObjects numbered;
    while (prompt.go() == PromptResult::Value) {
        const std::optional<ZelObjectEntry> object = forwardedPick(prompt);
        bool isWanted = object.has_value();
        if (object && numbered.contains(*object) &&
            Zelu::getYesNo(zelText(NumberAgain).c_str(), isWanted, false) != PromptResult::Value)
            break;
        if (!isWanted || Zel::isLocked(*object, true) || !numberObject(context, *object))
            continue;
        numbered.add(*object);
        if (!advanceNumber())
            break;
        prompt.setMessage(xoFormat(zelText(PickToNumber), currentNumber).c_str());
    }
    context.xrefLocks().saveAndReleaseAll();
}

// Returns false if the definition cannot be read.
bool ZelUiPrScheduleRenumber::limitClasses(ZelUiPrNestedEntity& prompt) const {
    const XoDbOpened<ZelDbPropertySetDef> definition(definitionId);
    if (definition && attachMissing && !definition->appliesToAll())
        for (XoRxClass* const allowed : classesFromNames(definition->appliesTo()))
            prompt.addAllowedClass(allowed);
    return static_cast<bool>(definition);
}

bool ZelUiPrScheduleRenumber::numberObject(ZelScheduleDataEditContext& context, const ZelObjectEntry& object) const {
    using namespace ZelScheduleDataXref;
    int level = 0;
    if (findEligibleLevel(context.document(), context.mode(), object.id, object.path, level) != ErrorStatus::Ok) {
        zelPrintFailure(NoWritableLevel);
        zelPrint(ObjectNotNumbered);
        return false;
    }
    const ErrorStatus attached = attachMissing
                                     ? attachPropertySet(context, definitionName, object.id, object.path, level, true)
                                     : ErrorStatus::Ok;
    if (attached != ErrorStatus::Ok && attached != ErrorStatus::DuplicateKey) {
        zelPrintFailure(SetNotAttached, voloErrorStatusText(attached));
        return false;
    }
    XoDbObjectId set;
    if (findPropertySet(definitionName, object.id, object.path, level, set) != ErrorStatus::Ok) {
        zelPrintFailure(NothingToNumber);
        return false;
    }
    return setNumber(set, context.xrefLocks());
}

bool ZelUiPrScheduleRenumber::setNumber(XoDbObjectId set, ZelXrefWriteLockSet& locks) const {
    if (!set.isValid() || set.database()->rootDatabase() != xodbWorkingDatabase())
        return false;
    ZelXrefEdit edit(&locks, set.database());
    if (edit.isRefused())
        return false;  // the lock set has reported it
    ErrorStatus status = writeNumber(set);
    if (status == ErrorStatus::Ok)
        status = Zel::skipNumbersOf({set});
    status = edit.finish(status);
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

// The set may belong to another drawing's definition of the same name, in which the property has another id.
ErrorStatus ZelUiPrScheduleRenumber::writeNumber(XoDbObjectId setId) const {
    const XoDbOpened<ZelDbPropertySet> set(setId, XoDb::OpenMode::ForWrite);
    if (!set)
        return set.status();
    const XoDbOpened<ZelDbPropertySetDef> chosen(definitionId), own(set->definitionId());
    const ZelPropertyDef* const named = chosen ? chosen->property(propertyId) : nullptr;
    const ZelPropertyDef* const property = named && own ? own->property(named->name) : nullptr;
    return property ? set->setAt(property->id, currentNumber) : ErrorStatus::KeyNotFound;
}

// Returns false if there is no next number.
bool ZelUiPrScheduleRenumber::advanceNumber() {
    const int64_t next = int64_t{currentNumber} + increment;
    if (!std::in_range<int32_t>(next))
        return false;
    currentNumber = static_cast<int32_t>(next);
    return true;
}
