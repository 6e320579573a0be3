/*
 * Keeps a definition's property list, the numbering of its increments and its saved form. Adding
 * and replacing both check the property in prepareToStore before anything changes; property sets
 * that already exist are then numbered if the property has become an increment. The next number of
 * an increment follows from the count of sets, shared by the whole definition, plus the skipped
 * numbers of that one increment, and skipNumbers only ever raises the latter. Numbers given during
 * an edit in place are counted apart and pass to another definition through takeOverNumbers.
 * Writing and reading must go through the fields in the same order, and reading also accepts the
 * older versions.
 */
#include "base/properties/PropertySetDef.h"

#include <limits>

#include "base/properties/ListDef.h"
#include "base/properties/Numbering.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbPropertySetDef, ZelDbStyle, xorxMake<ZelDbPropertySetDef>, L"ZEL_PROPERTY_SET_DEF")
ZEL_CLASS_BODY(ZelDbPropertySetDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbPropertySetDefDictionary>)

namespace {

// Version 1 had no first defaults and skipped no numbers. Version 2 did not count the numbers of an edit, and version 3
// had one count for all increments.
constexpr int16_t kDefinitionVersion = 4;
constexpr int32_t kMostNumbers = std::numeric_limits<int32_t>::max() / 2;  // leaves room for new sets

// Returns how far the numbers of one increment begin after those of the other.
int64_t startAfter(const ZelPropertyDef& increment, const ZelPropertyDef& other) {
    // Negative if the increment starts lower than the other. Adding it to a count of numbers
    // restates that count from the start of the other increment: three numbers from 100 on are 100
    // to 102, and for an increment that starts at 1 they become 3 + 99 = 102, so that its next
    // number is 103.
    return Zel::numberOfIncrement(increment.defaultData, increment.type) -
           Zel::numberOfIncrement(other.defaultData, other.type);
}

// readProperty reads these fields in the same order. A new field needs a new version and a branch
// there, or older drawings would be read out of step.
void writeProperty(XoDbDwgFiler& filer, const ZelPropertyDef& property) {
    filer.writeInt32(static_cast<int32_t>(property.id));
    filer.writeInt32(static_cast<int32_t>(property.type));
    filer.writeString(property.name);
    filer.writeString(property.globalName);
    filer.writeBool(property.isLocked);
    filer.writeBool(property.isAutomatic);
    filer.writeHardPointerId(property.listDefinition);
    filer.writeHardPointerId(property.format);
    Zel::writePropertyValue(filer, property.defaultData);
    filer.writeCount(property.firstDefaults.size());
    for (const ZelVariant& value : property.firstDefaults)
        Zel::writePropertyValue(filer, value);
    filer.writeInt32(property.skippedNumbers);
    filer.writeInt32(property.numbersInFile);
}

ErrorStatus readProperty(XoDbDwgFiler& filer, int16_t version, ZelPropertyDef& property) {
    int32_t id = 0, type = 0;
    filer.readInt32(id);
    filer.readInt32(type);
    // Checked before the cast, so that no property ever holds a type outside the enumeration.
    if (!Zel::isPropertyType(type))
        return ErrorStatus::DamagedDrawing;
    property.id = static_cast<uint32_t>(id);
    property.type = static_cast<ZelPropertyType>(type);
    filer.readString(property.name);
    filer.readString(property.globalName);
    filer.readBool(property.isLocked);
    filer.readBool(property.isAutomatic);
    filer.readHardPointerId(property.listDefinition);
    filer.readHardPointerId(property.format);
    ErrorStatus status = Zel::readPropertyValue(filer, property.defaultData);
    // Version 1 stored nothing more, so its default also serves as the first one, and sets older
    // than the property still have a value. From version 2 on, the stored list replaces this, even
    // if it is empty, as it is for foreign properties.
    property.firstDefaults = {property.defaultData};
    if (status != ErrorStatus::Ok || version < 2)
        return status;
    size_t count = 0;
    status = filer.readCount(count);
    property.firstDefaults.assign(status == ErrorStatus::Ok ? count : 0, {});
    for (ZelVariant& value : property.firstDefaults)
        if (status == ErrorStatus::Ok)
            status = Zel::readPropertyValue(filer, value);
    if (status == ErrorStatus::Ok)
        status = filer.readInt32(property.skippedNumbers);
    // Version 3 keeps its single count behind all properties, so fileIn fills in this field for
    // it.
    return status == ErrorStatus::Ok && version >= 4 ? filer.readInt32(property.numbersInFile) : status;
}

}  // namespace

// Takes the earliest default that converts to the present type. If the first defaults are A and 5,
// and A does not convert, the result is 5. An empty list means that older sets have no value at
// all, which differs from having an empty one.
std::optional<ZelVariant> ZelPropertyDef::valueInOlderSets() const {
    for (const ZelVariant& value : firstDefaults)
        if (const std::optional<ZelVariant> converted = Zel::convertedValue(value, type))
            return converted;
    return firstDefaults.empty() ? std::nullopt : std::optional(defaultData);
}

// Later colons stay in the property name: "A:B:C" gives the definition "A" and the property "B:C".
// Either part can be empty, as in ":B".
std::optional<ZelPropertyName> ZelPropertyName::parse(const ZelRmCString& text) {
    const size_t colon = text.find(L':');
    if (colon == std::wstring::npos)
        return std::nullopt;
    return ZelPropertyName{text.substr(0, colon), text.substr(colon + 1)};
}

ZelDbPropertySetDefDictionary::ZelDbPropertySetDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbPropertySetDef::kDictionary, ZelDbPropertySetDef::desc(), db) {}

ErrorStatus ZelDbPropertySetDef::setAppliesTo(const ZelRmCStringArray& classNames, bool isStyleBased) {
    const ErrorStatus status = assign(m_classNames, classNames);
    return status == ErrorStatus::Ok ? assign(m_isStyleBased, isStyleBased) : status;
}

ErrorStatus ZelDbPropertySetDef::setClassificationFilter(const XoDbObjectIdArray& classifications) {
    return assign(m_filter, ZelClassificationArray::share(classifications));
}

// Makes the object writable once and then sets the three parts together, so a failure leaves all
// of them as they were. Whether the names are those of style classes is not part of a scope and
// stays unchanged.
ErrorStatus ZelDbPropertySetDef::setScope(const ZelPropertySetScope& scope) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_classNames = scope.classNames;
        m_filter = scope.filter;
        m_appliesToAll = scope.appliesToAll;
    }
    return status;
}

ErrorStatus ZelDbPropertySetDef::setAccess(bool showsValues, bool allowsEdits) {
    const ErrorStatus status = assign(m_showsValues, showsValues);
    return status == ErrorStatus::Ok ? assign(m_allowsEdits, allowsEdits) : status;
}

// --- Properties ---

const ZelPropertyDef* ZelDbPropertySetDef::property(uint32_t id) const {
    // The result points into the vector, so it must not be used after a property has been added or
    // removed.
    const auto found = std::ranges::find(m_properties, id, &ZelPropertyDef::id);
    return found == m_properties.end() ? nullptr : &*found;
}

const ZelPropertyDef* ZelDbPropertySetDef::property(const ZelRmCString& name) const {
    const auto found =
        std::ranges::find_if(m_properties, [&](const ZelPropertyDef& one) { return one.name.equalsNoCase(name); });
    return found == m_properties.end() ? nullptr : &*found;
}

// Needs the final id in the property, because a namesake with the same id is the property itself
// and no duplicate. All checks come before assertWritable, so a refused property leaves the
// definition untouched.
ErrorStatus ZelDbPropertySetDef::prepareToStore(ZelPropertyDef& property) {
    const std::optional<ZelVariant> defaultData = Zel::valueOfType(property.defaultData, property.type);
    if (property.name.isEmpty() || !defaultData)
        return ErrorStatus::InvalidInput;
    if (const ZelPropertyDef* const namesake = this->property(property.name); namesake && namesake->id != property.id)
        return ErrorStatus::DuplicateKey;
    property.defaultData = *defaultData;
    return assertWritable();
}

ErrorStatus ZelDbPropertySetDef::addProperty(ZelPropertyDef property) {
    const ErrorStatus status = addUnnumberedProperty(property);
    // The id was given to a copy, so the new property is found again by its name, which
    // prepareToStore has proved unique.
    return status == ErrorStatus::Ok ? numberPresentSets(property.name) : status;
}

ErrorStatus ZelDbPropertySetDef::addUnnumberedProperty(ZelPropertyDef property) {
    // Counts on from the last id ever given, not from the highest one in use. After 1, 2 and 3
    // were given and 3 was removed, the next is 4. Values that sets still hold under id 3
    // therefore never turn up in another property.
    property.id = static_cast<uint32_t>(m_lastPropertyId) + 1;
    if (const ErrorStatus status = prepareToStore(property); status != ErrorStatus::Ok)
        return status;
    // Only stored once the checks have passed, so a refused property uses up no id.
    m_lastPropertyId = static_cast<int32_t>(property.id);
    property.firstDefaults = {property.defaultData};
    property.skippedNumbers = property.numbersInFile = 0;
    m_properties.push_back(std::move(property));
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbPropertySetDef::addForeignProperty(ZelPropertyDef property) {
    property.defaultData.clear();
    property.isAutomatic = false;  // its value would be the default
    const ErrorStatus status = addUnnumberedProperty(property);
    // addUnnumberedProperty has just entered the empty default as the first one. Without this
    // line, valueInOlderSets could return that empty value instead of none.
    if (status == ErrorStatus::Ok)
        m_properties.back().firstDefaults.clear();
    return status;
}

ErrorStatus ZelDbPropertySetDef::replaceProperty(ZelPropertyDef property) {
    const auto former = std::ranges::find(m_properties, property.id, &ZelPropertyDef::id);
    if (former == m_properties.end())
        return ErrorStatus::KeyNotFound;
    if (const ErrorStatus status = prepareToStore(property); status != ErrorStatus::Ok)
        return status;
    const bool hasNewType = former->type != property.type;
    const auto fits = [&](const ZelVariant& value) { return Zel::convertedValue(value, property.type).has_value(); };
    // What the caller has in these three fields is ignored, since the definition alone keeps them.
    property.firstDefaults = former->firstDefaults;
    property.skippedNumbers = former->skippedNumbers;
    property.numbersInFile = former->numbersInFile;
    // Older sets need a value that fits the new type. Once in the list, this default stays their
    // value even if the default is changed later. An empty list stays empty, so the older sets of
    // a foreign property still get no value.
    if (!property.firstDefaults.empty() && std::ranges::none_of(property.firstDefaults, fits))
        property.firstDefaults.push_back(property.defaultData);
    // Must be worked out before the former property is overwritten. If five numbers were given
    // from 10 on (10 to 14) and the default becomes 1, then 5 + 10 - 1 = 14 numbers come before
    // the next, which is 15. With a higher default the sum is below the present count, and
    // skipNumbers leaves the count alone.
    const int64_t numbersBeforeNext =
        Zel::isIncrement(property.type) ? this->numbersBeforeNext(*former) + startAfter(*former, property) : 0;
    *former = property;
    if (!hasNewType && numbersBeforeNext > 0)
        return skipNumbers(property.id, numbersBeforeNext);
    return hasNewType ? numberPresentSets(property.name, /*isNew=*/false) : ErrorStatus::Ok;
}

ErrorStatus ZelDbPropertySetDef::numberPresentSets(const ZelRmCString& propertyName, bool isNew) {
    const ZelPropertyDef* const increment = property(propertyName);
    if (!increment || !Zel::isIncrement(increment->type))
        return ErrorStatus::Ok;
    // The count that comes back is used as the numbers before the next one. If it is not above the
    // present count, skipNumbers does nothing, so numbering never goes backwards.
    int32_t count = 0;
    const ErrorStatus status = Zel::numberPresentSets(*this, *increment, isNew, count);
    return status == ErrorStatus::Ok ? skipNumbers(increment->id, count) : status;
}

ErrorStatus ZelDbPropertySetDef::removeProperty(uint32_t id) {
    // Looked up first, so that an unknown id does not mark the definition as changed.
    if (!property(id))
        return ErrorStatus::KeyNotFound;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        std::erase_if(m_properties, [id](const ZelPropertyDef& one) { return one.id == id; });
    return status;
}

ErrorStatus ZelDbPropertySetDef::countNewSet(int32_t& earlierSets) {
    // Refuses before the count would overflow.
    if (m_countedSets == std::numeric_limits<int32_t>::max())
        return ErrorStatus::OutOfRange;
    // The new count can be undone, but listeners are not notified, because that would update every tag of the
    // definition.
    const ErrorStatus status = assertWritable(true, false);
    if (status == ErrorStatus::Ok)
        earlierSets = m_countedSets++;
    return status;
}

ErrorStatus ZelDbPropertySetDef::skipNumbers(uint32_t propertyId, int64_t numbersBeforeNext) {
    const auto increment = std::ranges::find(m_properties, propertyId, &ZelPropertyDef::id);
    if (increment == m_properties.end())
        return ErrorStatus::KeyNotFound;
    // A lower or equal count is ignored, because it would give numbers a second time.
    if (numbersBeforeNext <= this->numbersBeforeNext(*increment) || numbersBeforeNext > kMostNumbers)
        return ErrorStatus::Ok;
    const ErrorStatus status = assertWritable(true, false);  // as in countNewSet
    // Stores only the part that the counted sets do not cover. With 4 counted sets and 10 numbers
    // before the next, 6 are skipped; after one more set, 5 + 6 = 11 come before the next.
    if (status == ErrorStatus::Ok)
        increment->skippedNumbers = static_cast<int32_t>(numbersBeforeNext) - m_countedSets;
    return status;
}

// Each count is restated from the start of the increment here, as the two definitions can have
// different defaults. It stops at the first failure, and increments that were handled before it
// keep their new counts.
ErrorStatus ZelDbPropertySetDef::skipNumbersOf(const ZelDbPropertySetDef& other) {
    ErrorStatus status = ErrorStatus::Ok;
    for (const ZelPropertyDef& property : m_properties)
        if (const ZelPropertyDef* const counterpart = other.property(property.name);
            status == ErrorStatus::Ok && counterpart && Zel::isIncrement(property.type))
            status =
                skipNumbers(property.id, other.numbersBeforeNext(*counterpart) + startAfter(*counterpart, property));
    return status;
}

int32_t ZelDbPropertySetDef::numbersInFile(const ZelPropertyDef& property) const {
    // Counts that were made in another edit are void and read as 0, although they are still
    // stored.
    return m_countingEdit == xodbCurrentLongTransaction(*database()) ? property.numbersInFile : 0;
}

ErrorStatus ZelDbPropertySetDef::skipNumbersInFile(uint32_t propertyId, int32_t numbersBeforeNext) {
    const auto counted = std::ranges::find(m_properties, propertyId, &ZelPropertyDef::id);
    if (counted == m_properties.end())
        return ErrorStatus::KeyNotFound;
    if (numbersBeforeNext <= numbersInFile(*counted) || numbersBeforeNext > kMostNumbers)
        return ErrorStatus::Ok;
    const ErrorStatus status = assertWritable(true, false);  // as in countNewSet
    if (status != ErrorStatus::Ok)
        return status;
    const XoDbObjectId edit = xodbCurrentLongTransaction(*database());
    // The first number given in another edit makes that edit the counting one and clears the
    // counts of all properties. Otherwise the remaining increments would show the old edit's
    // counts as those of the new one.
    if (std::exchange(m_countingEdit, edit) != edit)
        for (ZelPropertyDef& property : m_properties)
            property.numbersInFile = 0;
    counted->numbersInFile = numbersBeforeNext;
    return status;
}

ErrorStatus ZelDbPropertySetDef::takeOverNumbers(const ZelDbPropertySetDef& counting, XoDbObjectId edit) {
    ErrorStatus status = ErrorStatus::Ok;
    // Does nothing without an edit, or if the counts belong to another one.
    if (!edit.isNull() && counting.m_countingEdit == edit)
        for (const ZelPropertyDef& property : m_properties)
            if (const ZelPropertyDef* const counted = counting.property(property.name);
                status == ErrorStatus::Ok && counted)
                status = skipNumbers(property.id, counted->numbersInFile);
    return status;
}

void ZelDbPropertySetDef::relations(ZelRelations& out) const {
    ZelDbStyle::relations(out);
    for (const ZelPropertyDef& property : m_properties)
        if (!property.format.isNull())
            out.append({property.format, ZelRelationKind::Style});
}

// --- Filing ---

ErrorStatus ZelDbPropertySetDef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, kDefinitionVersion);
    Zel::writeTexts(*filer, m_classNames);
    ZelClassificationArray::fileOut(*filer, m_filter);
    for (const bool flag : {m_isStyleBased, m_appliesToAll, m_isLocked, m_showsValues, m_allowsEdits})
        filer->writeBool(flag);
    filer->writeInt32(m_lastPropertyId);
    filer->writeInt32(m_countedSets);
    filer->writeCount(m_properties.size());
    for (const ZelPropertyDef& property : m_properties)
        writeProperty(*filer, property);
    // Comes last because version 3 added it behind the properties. A soft pointer refers to the
    // edit without keeping it in the drawing.
    return filer->writeSoftPointerId(m_countingEdit);
}

ErrorStatus ZelDbPropertySetDef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    size_t count = 0;
    ZelDbStyle::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kDefinitionVersion); status != ErrorStatus::Ok)
        return status;
    Zel::readTexts(*filer, m_classNames);
    ZelClassificationArray::fileIn(*filer, m_filter);
    for (bool* const flag : {&m_isStyleBased, &m_appliesToAll, &m_isLocked, &m_showsValues, &m_allowsEdits})
        filer->readBool(*flag);
    filer->readInt32(m_lastPropertyId);
    filer->readInt32(m_countedSets);
    if (const ErrorStatus status = filer->readCount(count); status != ErrorStatus::Ok)
        return status;
    // Starts from fresh properties, so fields that an older version lacks get their initial values
    // and not those from before the reading.
    m_properties.assign(count, {});
    for (ZelPropertyDef& property : m_properties)
        if (const ErrorStatus status = readProperty(*filer, version, property); status != ErrorStatus::Ok)
            return status;
    if (version >= 3)
        filer->readSoftPointerId(m_countingEdit);
    if (int32_t counted = 0; version == 3 && filer->readInt32(counted) == ErrorStatus::Ok)
        for (ZelPropertyDef& property : m_properties)
            property.numbersInFile = counted + property.skippedNumbers;
    return filer->status();
}
