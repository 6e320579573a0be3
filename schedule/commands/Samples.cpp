// The sample formats and definitions of the hidden keyword "Hardwire". What the drawing has already is left alone, and
// a sample that cannot be added is skipped without a message.
#include "base/properties/ListDef.h"
#include "base/properties/PropertySetDef.h"
#include "base/properties/ScheduleDataFormat.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

struct SampleFormat {
    const wchar_t *name, *description;
    ZelScheduleDataFormatValues values;
};

std::vector<SampleFormat> sampleFormats() {
    return {{L"WestCoast",
             L"West Coast data format",
             {.prefix = L"like-",
              .suffix = L"-dude",
              .precision = 4,
              .unitFormat = 4,
              .anglePrecision = 4,
              .angleFormat = 0,
              .fractionFormat = 1,
              .suppressLeadingZeros = true,
              .suppressTrailingZeros = true,
              .suppressZeroFeet = true,
              .suppressZeroInches = true,
              .trueText = L"Righteous",
              .falseText = L"Bogus",
              .undefinedText = L"Dude?"}},
            {L"EastCoast",
             L"East Coast data format",
             {.prefix = L"pre-",
              .suffix = L"-post",
              .precision = 3,
              .unitFormat = 2,
              .anglePrecision = 6,
              .angleFormat = 1,
              .fractionFormat = 0,
              .trueText = L"Wicked Good",
              .falseText = L"Wicked Bad",
              .undefinedText = L"Fagettaboutit"}}};
}

using Type = ZelPropertyType;
using Properties = std::vector<ZelPropertyDef>;
constexpr bool kLocked = true;

Properties textProperties() {
    return {{L"Text", L"GlobalText", Type::Text, L"Default Text"},
            {L"Text - Locked", L"GlobalTextLocked", Type::Text, L"Default Text Locked", kLocked}};
}

Properties otherProperties() {
    return {{L"Text - Not Set", L"GlobalTextNotSet", Type::Text},
            {L"Real", L"GlobalReal", Type::Real, 123.456},
            {L"Real - Locked", L"GlobalRealLocked", Type::Real, 456.123, kLocked},
            {L"TrueFalse", L"GlobalTrueFalse", Type::TrueFalse, true},
            {L"TrueFalse - Locked", L"GlobalTrueFalseLocked", Type::TrueFalse, false, kLocked},
            {L"Integer", L"GlobalInteger", Type::Integer, 234},
            {L"Integer - Locked", L"GlobalIntegerLocked", Type::Integer, 456, kLocked},
            {L"AlphaIncrement", L"GlobalAlphaIncrement", Type::AlphaIncrement, L"A"},
            {L"AlphaIncrement - Locked", L"GlobalAlphaIncrementLocked", Type::AlphaIncrement, L"AA", kLocked},
            {L"AutoIncrement", L"GlobalAutoIncrement", Type::AutoIncrement, 1},
            {L"AutoIncrement - Locked", L"GlobalAutoIncrementLocked", Type::AutoIncrement, 100, kLocked}};
}

// Returns none unless the drawing's first list definition has an item.
Properties listProperties(XoDbDatabase* db) {
    XoDbObjectIdArray lists;
    ZelDbListDefDictionary(db).ids(lists);
    const XoDbOpened<ZelDbListDef> list(lists.isEmpty() ? XoDbObjectId() : lists.front());
    if (!list || list->items().isEmpty())
        return {};
    const ZelVariant item = list->items().front();
    return {{.name = L"List",
             .globalName = L"GlobalList",
             .type = Type::List,
             .defaultData = item,
             .listDefinition = list->id()},
            {.name = L"List - Locked",
             .globalName = L"GlobalListLocked",
             .type = Type::List,
             .defaultData = item,
             .isLocked = true,
             .listDefinition = list->id()}};
}

bool addRecord(ZelDict& dictionary, const wchar_t* name, std::unique_ptr<ZelDbDictRecord> record) {
    if (dictionary.add(name, record.get()) != ErrorStatus::Ok)
        return false;
    record.release()->close();
    return true;
}

void addSampleFormat(ZelDict& formats, const SampleFormat& sample) {
    if (formats.has(sample.name)) {
        xoutPrintf(L"\nSchedule data format \"%s\" already there.", sample.name);
        return;
    }
    auto format = std::make_unique<ZelDbScheduleDataFormat>();
    format->setDescription(sample.description);
    format->setValues(sample.values);
    if (addRecord(formats, sample.name, std::move(format)))
        xoutPrintf(L"\nHardwired schedule data format \"%s\".", sample.name);
}

std::unique_ptr<ZelDbPropertySetDef> wallDefinition(std::initializer_list<Properties> groups) {
    auto definition = std::make_unique<ZelDbPropertySetDef>();
    definition->setAppliesTo({L"ZelDbWall"}, false);
    for (const Properties& group : groups)
        for (const ZelPropertyDef& property : group)
            definition->addProperty(property);
    return definition;
}

}  // namespace

void ZelUiCmdScheduleData::hardwireSamples() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDbScheduleDataFormatDictionary formats(db);
    for (const SampleFormat& sample : sampleFormats())
        addSampleFormat(formats, sample);

    ZelDbPropertySetDefDictionary definitions(db);
    std::unique_ptr<ZelDbPropertySetDef> locked = wallDefinition({textProperties()});
    locked->setLocked(true);
    addRecord(definitions, L"Locked", std::move(locked));
    addRecord(definitions, L"Hardwired", wallDefinition({textProperties(), otherProperties(), listProperties(db)}));
}
