// The commands that inspect and repair property set definitions and their sets.
#include "base/data/Access.h"
#include "base/properties/Maintenance.h"
#include "base/properties/PropertySet.h"
#include "host/db/AllOrNothing.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/commands/DataPrompts.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using namespace ZelSchedule;
using Volo::ErrorStatus;

namespace {

void forEachChosenDefinition(const std::function<ErrorStatus(const ZelRmCString& name, XoDbObjectId id)>& step) {
    const ZelStrObjIdList chosen = chooseDefinitionsByPattern();
    XoDbTransactionScope transaction(*xodbWorkingDatabase());
    for (ZelStrObjIdListIterator entry(chosen); !entry.done(); entry.next())
        zelBaseReportStatus(step(entry.name(), entry.id()));
    transaction.end();
}

void dumpChosenSetsOf(XoDbObjectId object) {
    forEachChosenDefinition([object](const ZelRmCString& name, XoDbObjectId definition) {
        if (const XoDbObjectId set = Zel::findPropertySet(object, definition); !set.isNull())
            return Zel::dumpPropertySet(set);
        zelPrint(ObjectLacksSet, name);
        return ErrorStatus::Ok;
    });
}

void dumpModelSpaceSets() {
    XoDbObjectIdArray entities;
    Zel::blockEntityIds(xodbWorkingDatabase()->modelSpaceId(), entities);
    for (const XoDbObjectId entity : entities)
        for (const XoDbObjectId set : Zel::propertySetsOf(entity))
            zelBaseReportStatus(Zel::dumpPropertySet(set));
}

void reportUnfitValues(XoDbObjectId definition) {
    for (const Zel::UnfitValues& values : Zel::unfitValuesOf(definition))
        zelPrint(ValuesUnfit, values.count, values.property.text(), Zel::propertyTypeName(values.type));
}

bool askYesNo(Text question, bool& answer, bool byDefault) {
    return Zelu::getYesNo(zelText(question).c_str(), answer, byDefault) == PromptResult::Value;
}

// Returns false if the user cancels.
bool editAccessOf(XoDbObjectId id) {
    bool showsValues = true, allowsEdits = true;
    if (const XoDbOpened<ZelDbPropertySetDef> definition(id); definition) {
        showsValues = definition->showsValues();
        allowsEdits = definition->allowsEdits();
    }
    if (!askYesNo(AccessShows, showsValues, showsValues) || !askYesNo(AccessEdits, allowsEdits, allowsEdits))
        return false;
    const XoDbOpened<ZelDbPropertySetDef> definition(id, XoDb::OpenMode::ForWrite);
    zelBaseReportStatus(definition ? definition->setAccess(showsValues, allowsEdits) : definition.status());
    return true;
}

}  // namespace

void ZelUiCmdScheduleData::dumpDefinitions() {
    forEachChosenDefinition([](const ZelRmCString&, XoDbObjectId id) { return Zel::dumpPropertySetDef(id); });
}

void ZelUiCmdScheduleData::dumpSets() {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword(L"All", L"All");
    const std::wstring message = xoFormatMessage(L"%1!s! %2!s!", {zelText(PickToDump), keywords.displayList()});
    ZelUiPrEntity prompt(message, keywords.initGetString());
    const int result = prompt.go();
    if (result == PromptResult::Value)
        dumpChosenSetsOf(prompt.objectId());
    else if (result == PromptResult::Keyword && prompt.inputText.equalsNoCase(L"All"))
        dumpModelSpaceSets();
}

void ZelUiCmdScheduleData::syncDefinitions() {
    bool isConfirmed = false;
    if (Zelu::getYesNoPrompt(zelText(ConfirmSync).c_str(), isConfirmed) != PromptResult::Value)
        return;
    if (isConfirmed)
        forEachChosenDefinition([](const ZelRmCString&, XoDbObjectId id) {
            reportUnfitValues(id);
            return Zel::syncPropertySetDef(id);
        });
    else
        zelPrint(SyncDeclined);
}

void ZelUiCmdScheduleData::purgeSets() {
    for (const XoDbObjectId id : selectDataLocations())
        if (const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite); object)
            zelBaseReportStatus(Zel::purgePropertySets(*object));
}

void ZelUiCmdScheduleData::cleanDefinitions() {
    forEachChosenDefinition([](const ZelRmCString& name, XoDbObjectId id) {
        zelPrint(Cleaning, name);
        int removedSets = 0;
        const ErrorStatus status = Zel::cleanPropertySetDef(id, removedSets);
        if (status == ErrorStatus::Ok)
            zelPrint(Cleaned, removedSets);
        return status;
    });
}

void ZelUiCmdScheduleData::mergeDefinitions() {
    const std::optional<XoDbObjectId> source = promptDefinitionName(MergeSource, NoDefinitionNamed);
    if (!source)
        return;
    std::optional<XoDbObjectId> target;
    while ((target = promptDefinitionName(MergeTarget, NoDefinitionNamed)) == source)
        zelPrint(SameDefinition);
    Zel::MergeOptions options;
    if (!target || !askYesNo(MergeOverwrites, options.overwriteExisting, false) ||
        !askYesNo(MergeDeletesSource, options.deleteSource, false))
        return;
    zelBaseReportStatus(
        xodbAllOrNothing(*xodbWorkingDatabase(), [&] { return Zel::mergePropertySetDefs(*source, *target, options); }));
    reportUnfitValues(*target);
}

void ZelUiCmdScheduleData::editAccess() {
    while (const std::optional<XoDbObjectId> id = promptDefinitionName(AccessDefinition, AccessUnknownDefinition))
        if (!editAccessOf(*id))
            return;
}
