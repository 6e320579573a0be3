// The dialogs that define property sets and formats, and the one that starts a renumbering.
#include "util/dialogs/DefinitionDialogs.h"
#include "base/properties/PropertySetDef.h"
#include "base/properties/ScheduleDataFormat.h"
#include "companion/dialogs/StandardDialogs.h"
#include "companion/schedule/DataLines.h"
#include "host/db/Opened.h"
#include "schedule/commands/Renumber.h"
#include "schedule/commands/ScheduleDataSupport.h"
#include "system/text/Format.h"
#include "util/dialogs/PropertyDataDialogs.h"

using Volo::ErrorStatus;

namespace {

// --- Property set definitions ---

constexpr const wchar_t *kAppliesTo = L"appliesTo", *kProperties = L"properties", *kRemove = L"remove";

// Starts with one empty word and opens another at each colon, so empty words are kept: "Width::5"
// gives "Width", "" and "5", and an empty text gives one empty word. Colons cannot be escaped, so
// a default that contains one is split as well: in "Note:Text:a:b" the default is "a" and the
// format is "b".
std::vector<std::wstring> splitAtColons(const std::wstring& text) {
    std::vector<std::wstring> words(1);
    for (const wchar_t character : text)
        character == L':' ? void(words.emplace_back()) : words.back().push_back(character);
    return words;
}

// Takes "NAME:TYPE:DEFAULT:FORMAT"; the last two may be left out.
ZelPropertyDef parseProperty(const std::wstring& text, XoDbDatabase* db, const ZelDialogForm& form) {
    enum Word { kName, kType, kDefault, kFormat, kWordCount };
    std::vector<std::wstring> words = splitAtColons(text);
    // Must be counted before the resize, which cuts off extra words and fills missing ones with
    // empty texts. Five words would otherwise pass as four.
    const bool hasTooMany = words.size() > kWordCount;
    words.resize(kWordCount);
    const std::optional<ZelPropertyType> type = Zel::propertyTypeNamed(words[kType]);
    if (hasTooMany || !type || words[kName].empty())
        form.refuse(xoFormat(L"\"%s\" is not of the form NAME:TYPE:DEFAULT:FORMAT.", text));
    // An omitted default gives an optional that holds an empty variant, not an empty optional. The
    // test below therefore refuses only a default that was typed and does not fit the type.
    const std::optional<ZelVariant> value =
        words[kDefault].empty() ? ZelVariant() : Zel::parsePropertyValue(words[kDefault], *type);
    if (!value)
        form.refuse(ZelTyped::refusal(words[kName], words[kDefault], zelPropertyComplaint(*type)));
    // A null id is accepted only if the format word was left out; the property then has no format
    // of its own. A format that was named but not found is refused.
    const XoDbObjectId format = ZelDbScheduleDataFormatDictionary(db).idOf(words[kFormat].c_str());
    if (format.isNull() && !words[kFormat].empty())
        form.refuse(xoFormat(L"There is no format \"%s\".", words[kFormat]));
    // The id is not set here, because only fillDefinition knows whether the property replaces one
    // that exists. It has to assign the id before the definition gets the property.
    return {.name = words[kName], .globalName = words[kName], .type = *type, .defaultData = *value, .format = format};
}

// A definition is style-based if it names classes of styles.
void setClasses(ZelDbPropertySetDef& definition, const ZelDialogForm& form) {
    // With "all", the loop below runs over an empty list, so the definition gets no class names,
    // is not style-based, and then has its flag for all set.
    const bool appliesToAll = xoEqualNoCase(form.text(kAppliesTo), L"all");
    const ZelCoreUiScheduleData known;
    ZelRmCStringArray names;
    // Holds the kind of the names accepted so far. The first name decides it, since names is still
    // empty then, and each later name has to be of the same kind: a style class after ZelDbWall is
    // refused.
    bool isStyleBased = false;
    for (const std::wstring& name : appliesToAll ? std::vector<std::wstring>() : form.list(kAppliesTo)) {
        const XoRxClass* const named = xorxFindClass(name.c_str());
        // A name that is no registered class counts as no style, and then passes only if it is
        // among the known entity classes.
        const bool isStyle = named && named->isDerivedFrom(ZelDbStyle::desc());
        if (!(isStyle || known.entityClasses.contains(name)) || (!names.isEmpty() && isStyle != isStyleBased))
            form.refuse(xoFormat(L"The definition cannot apply to \"%s\".", name));
        isStyleBased = isStyle;
        names.append(name);
    }
    form.require(definition.setAppliesTo(names, isStyleBased));
    // Set in both cases: a definition that applied to all before loses that when the form names
    // classes.
    form.require(definition.setAppliesToAll(appliesToAll));
}

// Reads and checks the whole input before the first change, so a misspelt property, type, format
// or class leaves the definition as it was. The changes then go in the order classes, removals,
// properties. A name that is both removed and listed is thus added again as a new property instead
// of replacing the old one.
void fillDefinition(ZelDbPropertySetDef& definition, XoDbDatabase* db, const ZelDialogForm& form) {
    if (definition.isLocked())
        form.refuse(L"The definition is locked.");
    std::vector<ZelPropertyDef> properties;
    for (const std::wstring& text : form.list(kProperties))
        properties.push_back(parseProperty(text, db, form));
    for (const std::wstring& name : form.list(kRemove))
        if (!definition.property(name))
            form.refuse(xoFormat(L"There is no property \"%s\".", name));

    if (form.has(kAppliesTo))
        setClasses(definition, form);
    // Looked up again although the names were checked above: a name that is listed twice is gone
    // by the second time and is skipped.
    for (const std::wstring& name : form.list(kRemove))
        if (const ZelPropertyDef* const property = definition.property(name))
            form.require(definition.removeProperty(property->id));
    // The lookup is made for each entry after the earlier ones are in, so a name that is listed
    // twice ends with its last description. A former property passes on its id, by which the
    // definition keeps replacing the same property; a new one goes in with id 0.
    for (ZelPropertyDef& property : properties) {
        const ZelPropertyDef* const former = definition.property(property.name);
        property.id = former ? former->id : 0;
        form.require(former ? definition.replaceProperty(property) : definition.addProperty(property));
    }
}

// Formats are looked up in the drawing that holds the dictionary, which need not be the working
// one. An entry of another class is left unchanged.
ErrorStatus editDefinitions(ZelUiDlgPropertySetDefDictParams& record, ZelDialogForm& form) {
    return zelShowDefinitionDialog(record.definitions, form, [&](ZelDbDictRecord& entry) {
        if (auto* const definition = xoCast<ZelDbPropertySetDef>(&entry))
            fillDefinition(*definition, record.definitions->database(), form);
    });
}
const ZelDialogRow kDefinitions(
    L"ZelUiDlgPropertySetDefDict",
    zelDefinitionFields({{kAppliesTo, L"", L"classes of objects or of styles, such as ZelDbWall; or all"},
                         {kProperties, L"",
                          L"NAME:TYPE:DEFAULT:FORMAT,... with the types Integer, Real, Text, TrueFalse, "
                          L"AutoIncrement and AlphaIncrement"},
                         {kRemove, L"", L"the names of properties to remove"}}),
    &editDefinitions);

// --- Formats ---

using FormatValues = ZelScheduleDataFormatValues;
constexpr const wchar_t* kPrecision = L"precision";
// Pairs each field with the member it fills. Both formatFields and fillFormat loop over this
// table, so a further text needs only a further entry here.
constexpr std::pair<const wchar_t*, ZelRmCString FormatValues::*> kFormatTexts[] = {
    {L"prefix", &FormatValues::prefix},
    {L"suffix", &FormatValues::suffix},
    {L"true", &FormatValues::trueText},
    {L"false", &FormatValues::falseText},
    {L"undefined", &FormatValues::undefinedText}};

ZelDialogFields formatFields() {
    ZelDialogFields fields = {{kPrecision, L"", L"the decimals of reals"}};
    for (const auto& [name, text] : kFormatTexts)
        fields.push_back({name});
    return zelDefinitionFields(fields);
}

// Starts from the present values, so that fields missing from the form keep theirs, and hands all
// of them over in one call.
void fillFormat(ZelDbScheduleDataFormat& format, const ZelDialogForm& form) {
    FormatValues values = format.values();
    for (const auto& [name, text] : kFormatTexts)
        if (form.has(name))
            values.*text = form.text(name);
    // Zero is allowed and means no decimals; only negative numbers are refused.
    if (form.has(kPrecision))
        values.precision = form.integer(kPrecision, XoInit::NoNegative);
    form.require(format.setValues(values));
}

ErrorStatus editFormats(ZelUiDlgScheduleDataFormatDictParams& record, ZelDialogForm& form) {
    return zelShowDefinitionDialog(record.definitions, form, [&](ZelDbDictRecord& entry) {
        if (auto* const format = xoCast<ZelDbScheduleDataFormat>(&entry))
            fillFormat(*format, form);
    });
}
const ZelDialogRow kFormats(L"ZelUiDlgScheduleDataFormatDict", formatFields(), &editFormats);

// --- Renumbering ---

constexpr const wchar_t *kProperty = L"property", *kStart = L"start", *kIncrement = L"increment", *kAttach = L"attach";

// Prints each property as Definition:Property, the form that askForRenumbering parses, so a line
// can be typed back as it stands. Both apply the same canNumber test. Definitions that cannot be
// opened are skipped.
void listNumberableProperties(const ZelStrObjIdList& candidates, ZelDialogForm& form) {
    for (ZelStrObjIdListIterator entry(candidates); !entry.done(); entry.next())
        if (const XoDbOpened<ZelDbPropertySetDef> definition(entry.id()); definition)
            for (const ZelPropertyDef& property : definition->properties())
                if (ZelUiPrScheduleRenumber::canNumber(property))
                    form.addText(ZelPropertyName{entry.name(), property.name}.text());
}

// Leaving out the property counts as cancelling, not as an error.
ErrorStatus askForRenumbering(ZelUiDlgScheduleRenumberParams& record, ZelDialogForm& form) {
    listNumberableProperties(*record.candidates, form);
    if (!form.ask() || !form.has(kProperty))
        return ErrorStatus::RefusedByUser;
    // A text that does not parse becomes an empty name, so that malformed, unknown and unsuitable
    // properties all run into the one refusal below.
    const ZelPropertyName name = ZelPropertyName::parse(form.text(kProperty)).value_or(ZelPropertyName());
    // Searches the candidates, not the dictionary of the drawing, so only a definition that was
    // offered is accepted. It stays open to the end of the function because property points into
    // it.
    const XoDbOpened<ZelDbPropertySetDef> definition(record.candidates->find(name.definition.c_str()));
    const ZelPropertyDef* const property = definition ? definition->property(name.property) : nullptr;
    if (!property || !ZelUiPrScheduleRenumber::canNumber(*property))
        form.refuse(xoFormat(L"\"%s\" cannot be numbered.", form.text(kProperty)));
    record.definition = definition->id();
    record.propertyId = static_cast<int32_t>(property->id);
    record.startNumber = form.integer(kStart);
    // Negative steps pass, so -1 is accepted, but 0 is refused.
    record.increment = form.integer(kIncrement, XoInit::NoZero);
    record.attachMissing = form.flag(kAttach);
    return ErrorStatus::Ok;
}
// The property has no default and has to be given; the other fields may be left as they are.
const ZelDialogRow kRenumber(L"ZelUiDlgScheduleRenumber",
                             {{kProperty, L"", L"Definition:Property"},
                              {kStart, L"1"},
                              {kIncrement, L"1"},
                              {kAttach, L"yes", L"yes or no: attaches the set to objects that lack it"}},
                             &askForRenumbering);

}  // namespace
