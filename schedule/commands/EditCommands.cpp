// The commands that edit property values and open the property data dialogs.
#include "base/properties/PropertyDataRegistry.h"
#include "base/properties/ScheduleDataFormat.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/Tags.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/TransactionScope.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/commands/DataPrompts.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/PrNestedEntitySet.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/text/CoreTexts.h"

using namespace ZelSchedule;
using Volo::ErrorStatus;

namespace {

// The nested objects of selected tags come first, then the other objects that can be edited.
std::vector<ZelObjectEntry> editableObjectsOf(const XoDbObjectIdArray& selection) {
    const ZelScheduleDataUtils::WeededSelection weeded = ZelScheduleDataUtils::weedOutOverrides(selection);
    std::vector<ZelObjectEntry> objects = withoutLocked(weeded.overrides);
    for (const XoDbObjectId location : dataLocationsOf(weeded.plainObjects))
        objects.push_back({location, {}});
    return objects;
}

void showWorksheet(int32_t mode, const std::vector<ZelObjectEntry>& objects) {
    ZelUiWshtEditScheduleDataContainerParams record(mode);
    record.objects->entries = objects;
    XoApHostDialogZelUiWshtEditScheduleData::instance()->showDialog(&record);
}

void setValueAndReport(const XoDbObjectIdArray& locations, const PropertyRef& property, const ZelVariant& value) {
    int set = 0, refused = 0, failed = 0;
    XoDbTransactionScope transaction(*xodbWorkingDatabase());
    for (const XoDbObjectId id : locations) {
        const XoDbOpened<XoDbObject> object(id);
        if (!object)
            continue;
        const ErrorStatus status =
            ZelScheduleDataUtils::setPropertyValueExt(*object, property.definition, property.propertyId, value);
        ++(status == ErrorStatus::Ok ? set : status == ErrorStatus::KeyNotFound ? refused : failed);
    }
    transaction.end();
    if (refused > 0)
        zelPrintFailure(ValuesRefused, refused);
    if (failed > 0)
        zelPrintFailure(ValuesFailed, failed);
    zelPrint(ValuesSet, set);
}

std::optional<ZelObjectEntry> pickForExternalData() {
    ZelUiPrNestedEntity prompt(zelText(PickForExternalData));
    prompt.setChooseLevel(true);
    while (prompt.go() == PromptResult::Value) {
        if (!prompt.containers().isEmpty())
            return forwardedPick(prompt);
        if (const std::vector<ZelObjectEntry> objects = editableObjectsOf({prompt.objectId()}); !objects.empty())
            return objects.front();
    }
    return std::nullopt;
}

}  // namespace

void ZelUiCmdScheduleData::editData() {
    ZelUiPrEntitySet prompt;
    while (prompt.go() == PromptResult::Value)
        if (const std::vector<ZelObjectEntry> objects = editableObjectsOf(prompt.selectedIds()); !objects.empty())
            return showWorksheet(ZelUiWshtEditScheduleDataParams::kPicked, objects);
}

void ZelUiCmdScheduleData::editReferencedData() {
    ZelUiPrNestedEntitySet prompt(nullptr);
    while (prompt.go() == PromptResult::Value)
        if (const std::vector<ZelObjectEntry> objects = withoutLocked(prompt.nestedPicks().entries); !objects.empty())
            return showWorksheet(ZelUiWshtEditScheduleDataParams::kReferenced, objects);
}

void ZelUiCmdScheduleData::editDataOnCommandLine() {
    const XoDbObjectIdArray locations = selectDataLocations();
    if (locations.isEmpty())
        return;
    while (const std::optional<PropertyRef> property = promptPropertySetProperty(xodbWorkingDatabase())) {
        const std::optional<ZelVariant> value = promptPropertyValue(*property);
        if (!value)
            return;
        setValueAndReport(locations, *property, *value);
    }
}

void ZelUiCmdScheduleData::browseData() {
    XoApHostDialogZelUiWshtBrowsePropertyData::instance()->showDialog(nullptr);
}

void ZelUiCmdScheduleData::editExternalData() {
    if (!ZelPropertyDataRegistry::instance().hasExtensionProvider)
        return;
    if (const std::optional<ZelObjectEntry> object = pickForExternalData()) {
        ZelUiDlgPropertyDataExtParams record(object->id, object->path);
        XoApHostDialogZelUiDlgPropertyDataExt::instance()->showDialog(&record);
    }
}

void ZelUiCmdScheduleData::defineSets() {
    ZelDbPropertySetDefDictionary definitions(xodbWorkingDatabase());
    ZelUiDlgPropertySetDefDictParams record(&definitions);
    if (definitions.open())
        XoApHostDialogZelUiDlgPropertySetDefDict::instance()->showDialog(&record);
}

void ZelUiCmdScheduleData::defineFormats() {
    ZelDbScheduleDataFormatDictionary formats(xodbWorkingDatabase());
    ZelUiDlgScheduleDataFormatDictParams record(&formats);
    if (formats.open())
        XoApHostDialogZelUiDlgScheduleDataFormatDict::instance()->showDialog(&record);
}
