#include "schedule/commands/DataPrompts.h"

#include "base/data/Access.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/Tags.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/input/UnitText.h"
#include "schedule/ScheduleTexts.h"
#include "system/text/NameList.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

namespace ZelSchedule {

namespace {

// Prints the reason if the text names no property that can be set.
std::optional<PropertyRef> findSettableProperty(const ZelRmCString& text, const ZelDict& definitions) {
    const auto refuse = [](Text message) {
        zelPrint(message);
        return std::nullopt;
    };
    const std::optional<ZelPropertyName> name = ZelPropertyName::parse(text);
    if (!name)
        return refuse(NotAPropertyName);
    if (name->definition.isEmpty())
        return refuse(EmptyDefinitionName);
    if (name->property.isEmpty())
        return refuse(EmptyPropertyName);
    if (!definitions.has(name->definition.c_str()))
        return refuse(NoSuchDefinition);
    const XoDbOpened<ZelDbPropertySetDef> definition(definitions.idOf(name->definition.c_str()));
    if (!definition) {
        zelBaseReportStatus(definition.status());
        return std::nullopt;
    }
    const ZelPropertyDef* const property = definition->property(name->property);
    if (!property)
        return refuse(NoSuchProperty);
    if (property->isAutomatic)
        return refuse(PropertyIsAutomatic);
    return PropertyRef{definition->id(), property->id};
}

// Returns the default or, if the property came from another drawing and has none here, zero, False or an empty text.
ZelVariant offeredValue(const PropertyRef& wanted) {
    const XoDbOpened<ZelDbPropertySetDef> definition(wanted.definition);
    const ZelPropertyDef* const property = definition ? definition->property(wanted.propertyId) : nullptr;
    if (!property || property->isForNewSets())
        return property ? property->defaultData : ZelVariant();
    if (property->type == ZelPropertyType::TrueFalse)
        return false;
    return Zel::valueOfType(0, property->type).value_or(L"");
}

template <class Prompt>
std::optional<ZelVariant> answerTo(Prompt&& prompt) {
    return prompt.go() == PromptResult::Value ? std::optional(ZelVariant(prompt.value())) : std::nullopt;
}

}  // namespace

std::optional<PropertyRef> promptPropertySetProperty(XoDbDatabase* db) {
    const ZelDbPropertySetDefDictionary definitions(db);
    ZelUiPrString prompt(zelText(PropertyName), true);
    while (definitions.isValid() && prompt.go() == PromptResult::Value && !prompt.value().isEmpty())
        if (const std::optional<PropertyRef> property = findSettableProperty(prompt.value(), definitions))
            return property;
    return std::nullopt;
}

std::optional<ZelVariant> promptPropertyValue(const PropertyRef& property) {
    const ZelVariant standard = offeredValue(property);
    if (int32_t number = 0; standard.getInt32(number))
        return answerTo(ZelUiPrIntDef(zelText(IntegerValue), {}, PromptMode::Any, number));
    if (double number = 0; standard.getDouble(number))
        return answerTo(ZelUiPrDistDef(zelText(RealValue), {}, PromptMode::Any, number,
                                       xodbRToS(number, static_cast<int>(XoDbDistanceUnits::Decimal))));
    if (ZelRmCString text; standard.getText(text))
        return answerTo(ZelUiPrStringDef(zelText(TextValue), text, true));
    if (bool flag = false; standard.getBool(flag))
        if (const std::optional<bool> answer = promptTrueFalse(zelText(TrueFalseValue), flag))
            return ZelVariant(*answer);
    return std::nullopt;
}

std::optional<bool> promptTrueFalse(const ZelRmCString& message, bool current) {
    constexpr Zelu::KeywordRow kChoices[] = {{L"True", Keyword::kTrue}, {L"False", Keyword::kFalse}};
    const auto withList = [&](const ZelRmCString& list) { return xoFormat(zelText(TrueFalsePrompt), message, list); };
    const std::optional<int> choice = Zelu::askChoice(withList, Zelu::keywordsOf(kChoices), current ? 0 : 1);
    return choice ? std::optional(*choice == 0) : std::nullopt;
}

std::optional<XoDbObjectId> promptDefinitionName(int32_t message, int32_t unknownNameMessage) {
    const ZelDbPropertySetDefDictionary definitions(xodbWorkingDatabase());
    ZelUiPrString prompt(zelText(message), true);
    while (definitions.isValid() && prompt.go() == PromptResult::Value && !prompt.value().isEmpty()) {
        if (const XoDbObjectId id = definitions.idOf(prompt.value().c_str()); !id.isNull())
            return id;
        zelPrint(unknownNameMessage, prompt.value());
    }
    return std::nullopt;
}

ZelStrObjIdList chooseDefinitionsByPattern() {
    ZelStrObjIdList all, chosen;
    ZelDbPropertySetDefDictionary(xodbWorkingDatabase()).fill(all);
    ZelUiPrStringDef prompt(zelText(DefinitionPattern), L"*", true);
    while (chosen.isEmpty() && prompt.go() == PromptResult::Value) {
        const XoNameList wanted(prompt.value(), [&](const std::wstring& name) { return all.has(name); });
        for (ZelStrObjIdListIterator entry(all); !entry.done(); entry.next())
            if (wanted.matches(entry.name()))
                chosen.append(entry.name(), entry.id());
        if (chosen.isEmpty())
            zelPrint(NoDefinitionMatches);
    }
    return chosen;
}

XoDbObjectIdArray dataLocationsOf(const XoDbObjectIdArray& selection) {
    const auto resolved = ZelScheduleDataUtils::resolvePropertySetLocationsAndFilterLockedLayers(selection);
    if (resolved.hasLeftOut())
        zelPrint(ObjectsLeftOut, resolved.locations.length());
    return resolved.locations;
}

std::vector<ZelObjectEntry> withoutLocked(std::vector<ZelObjectEntry> objects) {
    if (std::erase_if(objects, [](const ZelObjectEntry& object) { return Zel::isLocked(object, false); }) > 0)
        zelPrint(ObjectsLeftOut, static_cast<int>(objects.size()));
    return objects;
}

XoDbObjectIdArray selectDataLocations() {
    ZelUiPrEntitySet prompt;
    while (prompt.go() == PromptResult::Value)
        if (const XoDbObjectIdArray locations = dataLocationsOf(prompt.selectedIds()); !locations.isEmpty())
            return locations;
    return {};
}

std::optional<ZelObjectEntry> forwardedPick(const ZelUiPrNestedEntity& prompt) {
    ZelObjectEntry object;
    bool isForwarded = false;
    if (ZelScheduleDataUtils::forwardedObject(prompt.objectId(), object, isForwarded) != Volo::ErrorStatus::Ok)
        return std::nullopt;
    object.path.insert(object.path.begin(), prompt.containers().begin(), prompt.containers().end());
    return object;
}

}  // namespace ZelSchedule
