/*
 * Holds the values of one property set and manages the sets in an object's extension dictionary.
 * Values are kept by property id in two maps: m_values has the entered ones, and m_firstValues has
 * those that give way to other sources. A read takes the entered value first; a set on a holder
 * then asks the next level of its path, and after that come the first value and what the
 * definition supplies. addPropertySet prepares the definition before it builds a set, so that
 * numbers and properties are up to date. Copying between definitions goes by property name.
 */
#include "base/properties/PropertySet.h"

#include <limits>

#include "base/properties/JoinedDefinitions.h"
#include "base/properties/ListDef.h"
#include "base/properties/Numbering.h"
#include "base/properties/PathSets.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbPropertySet, ZelDbObject, xorxMake<ZelDbPropertySet>, L"ZEL_PROPERTY_SET")

namespace {

constexpr int16_t kSetVersion = 3;  // version 1 had no first values, and version 2 no guests
constexpr const wchar_t* kSetsKey = L"ZEL_PROPERTY_SETS";

// A start of 5 with 3 earlier numbers gives 8. A number past the int32_t range becomes an empty
// value instead of wrapping round; letters are made without this limit.
ZelVariant numberAfter(const ZelPropertyDef& increment, int32_t earlierNumbers) {
    const int64_t number = Zel::numberOfIncrement(increment.defaultData, increment.type) + earlierNumbers;
    if (increment.type == ZelPropertyType::AlphaIncrement)
        return Zel::lettersOfNumber(number);
    return number > std::numeric_limits<int32_t>::max() ? ZelVariant() : ZelVariant(static_cast<int32_t>(number));
}

ZelVariant valueOfNewSet(const ZelPropertyDef& property, int32_t earlierNumbers) {
    return Zel::isIncrement(property.type) ? numberAfter(property, earlierNumbers) : property.defaultData;
}

// Returns the value in the type of the property, or as it is if that type cannot say it.
ZelVariant asShown(const ZelVariant& value, const ZelPropertyDef& property) {
    return Zel::convertedValue(value, property.type).value_or(value);
}

// A number would be shown as letters in a property that counts with them.
ZelVariant sameLook(const ZelVariant& value, const ZelPropertyDef& property) {
    return property.type == ZelPropertyType::AlphaIncrement && !value.isEmpty() ? Zel::propertyValueText(value) : value;
}

// An empty value passes, so a list property can be cleared, and a list definition that cannot be
// opened restricts nothing. Items are compared as text.
bool isListed(const ZelPropertyDef& property, const ZelVariant& value) {
    if (property.type != ZelPropertyType::List || value.isEmpty())
        return true;
    const XoDbOpened<ZelDbListDef> list(property.listDefinition);
    return !list || list->items().contains(Zel::propertyValueText(value));
}

XoDbObjectId ownerOf(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id, OpenMode::ForRead, {.erased = true});
    return object ? object->ownerId() : XoDbObjectId();
}

ErrorStatus eraseSet(XoDbObjectId id) {
    const XoDbOpened<ZelDbPropertySet> set(id, OpenMode::ForWrite);
    return set ? set->erase() : set.status();
}

ErrorStatus makeSubdictionary(XoDbObject& object, const wchar_t* key, XoDbObjectId& id) {
    if (const ErrorStatus status = object.makeExtensionDictionary(); status != ErrorStatus::Ok)
        return status;
    const XoDbOpened<XoDbDictionary> extension(object.extensionDictionaryId(), OpenMode::ForWrite);
    if (!extension)
        return extension.status();
    auto dictionary = std::make_unique<XoDbDictionary>();
    dictionary->setHardOwner(true);
    const ErrorStatus status = extension->add(key, dictionary.get(), id);
    return status == ErrorStatus::Ok ? dictionary.release()->close() : status;
}

// Only definitions with increments count their sets, so that the others need not be written. A set that will be saved
// in an edited file needs all properties of the definition there, and gets its numbers.
ErrorStatus prepareForNewSet(ZelDbPropertySetDef& definition, const ZelDbPropertySetDef* inFile, int32_t& earlierSets) {
    // The definition arrives open for read and is upgraded only if something has to change. With
    // an edited file a locked definition is left as it is. earlierSets is not set in that case,
    // since the constructor then counts by other means.
    const bool needsChange =
        inFile ? !definition.isLocked()
               : std::ranges::any_of(definition.properties(), Zel::isIncrement, &ZelPropertyDef::type);
    const ErrorStatus status = needsChange ? definition.upgradeOpen() : ErrorStatus::Ok;
    if (status != ErrorStatus::Ok || !needsChange)
        return status;
    return inFile ? Zel::addForeignProperties(*inFile, definition) : definition.countNewSet(earlierSets);
}

}  // namespace

// The definition in this drawing supplies the ids, but with definitionThere the property of the
// same name there decides whether the set gets a value and which. A property that is unknown there
// gets none, and firstValue reports none because the set is a guest.
ZelDbPropertySet::ZelDbPropertySet(const ZelDbPropertySetDef& definition, int32_t earlierSets,
                                   const ZelDbPropertySetDef* definitionThere)
    : m_definition(definition.id()), m_isGuest(definitionThere) {
    for (const ZelPropertyDef& property : definition.properties()) {
        const ZelPropertyDef* const decisive = definitionThere ? definitionThere->property(property.name) : &property;
        if (!decisive || !decisive->isForNewSets())
            continue;
        // skippedNumbers shifts the count of sets for this one property: 4 earlier sets and 2
        // skipped numbers make 6, so a start of 1 gives 7.
        int32_t earlierNumbers = earlierSets + property.skippedNumbers;
        // The larger count wins: with 6 numbers known there and 8 known here, the set gets the
        // ninth, so that a number known to either is not given again.
        if (definitionThere)  // After undo of a saved edit, both definitions know its numbers.
            earlierNumbers =
                std::max(definitionThere->numbersBeforeNext(*decisive), definition.numbersInFile(property));
        m_values[property.id] = valueOfNewSet(*decisive, earlierNumbers);
    }
}

// The owner of a set is the subdictionary, whose owner is the extension dictionary, whose owner is
// the object. A missing step yields a null id.
XoDbObjectId ZelDbPropertySet::ownerObjectId() const {
    const XoDbObjectId extensionDictionary = ownerOf(ownerId());
    return ownerOf(extensionDictionary);
}

bool ZelDbPropertySet::isOuter() const {
    return ownerObjectId().runtimeClass() == ZelDbPropertySetHolder::desc();
}

// Start values move to the first values, where they give way to the next level of the path.
// Increments go back to the entered ones, so the set keeps a number of its own. Extracting an id
// that is absent gives an empty node, and inserting that does nothing.
void ZelDbPropertySet::becomeOuter(const ZelDbPropertySetDef& definition) {
    m_firstValues = std::exchange(m_values, {});
    for (const ZelPropertyDef& property : definition.properties())
        if (Zel::isIncrement(property.type))
            m_values.insert(m_firstValues.extract(property.id));
}

ErrorStatus ZelDbPropertySet::followNumbersOf(const ZelObjectEntry& nextLevel) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    ErrorStatus status = definition ? assertWritable() : definition.status();
    if (status != ErrorStatus::Ok)
        return status;
    // A number moves to the first values only if the next level has a value to show instead; getAt
    // then returns that one.
    for (const ZelPropertyDef& property : definition->properties())
        if (Zel::isIncrement(property.type) &&
            !Zel::findProperty(nextLevel, {definition->objectName(), property.name}).set.isNull())
            m_firstValues.insert(m_values.extract(property.id));
    return ErrorStatus::Ok;
}

// --- Reading ---

std::optional<ZelVariant> ZelDbPropertySet::enteredValue(const ZelPropertyDef& property) const {
    const auto entered = m_values.find(property.id);
    return entered == m_values.end() || property.isAutomatic ? std::nullopt
                                                             : std::optional(asShown(entered->second, property));
}

// The order matters. A guest reports only what is stored in it, since the file it belongs to may
// not know the property. Then an automatic property takes its default data, then comes a stored
// first value, and last what the definition keeps for older sets.
std::optional<ZelVariant> ZelDbPropertySet::firstValue(const ZelPropertyDef& property) const {
    if (m_isGuest && !hasValueOfItsOwn(property))
        return std::nullopt;
    if (property.isAutomatic)
        return property.defaultData;
    const auto first = m_firstValues.find(property.id);
    return first == m_firstValues.end() ? property.valueInOlderSets() : std::optional(asShown(first->second, property));
}

// Unlike getAt, this does not ask the next level, so the two can differ for an outer set.
ZelVariant ZelDbPropertySet::valueOf(const ZelPropertyDef& property) const {
    const std::optional<ZelVariant> entered = enteredValue(property);
    return entered ? *entered : firstValue(property).value_or(ZelVariant());
}

std::optional<ZelVariant> ZelDbPropertySet::valueOnNextLevel(const ZelPropertyDef& property,
                                                             const ZelRmCString& definition,
                                                             std::optional<ZelPropertyType> type) const {
    const XoDbOpened<ZelDbPropertySetHolder> holder(ownerObjectId());
    const std::optional<ZelObjectEntry> place = holder ? holder->storedPath().resolve() : std::nullopt;
    if (!place)
        return std::nullopt;
    // Level 0 would find this set again, and getAt would call itself without end. Level 1 goes one
    // step inwards, and an outer set found there asks further in the same way.
    const Zel::SetProperty next = Zel::findProperty(*place, {definition, property.name}, 1);
    const XoDbOpened<ZelDbPropertySet> set(next.set);
    ZelVariant value;
    if (!set || set->getAt(next.property, value, type) != ErrorStatus::Ok)
        return std::nullopt;
    return asShown(sameLook(value, property), property);
}

ErrorStatus ZelDbPropertySet::getAt(uint32_t propertyId, ZelVariant& value, std::optional<ZelPropertyType> type) const {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    const ZelPropertyDef* property = definition->property(propertyId);
    if (!property)
        return ErrorStatus::KeyNotFound;
    std::optional<ZelPropertyDef> converted;
    if (type && *type != property->type) {
        // The requested type is put on a copy of the property, so that the stored value is
        // converted to it directly and not by way of the property's own type, which could lose
        // part of it.
        converted = *property;
        // Alpha increments are stored as letters, so a number here is not one of them.
        converted->type = *type == ZelPropertyType::AlphaIncrement ? ZelPropertyType::Text : *type;
        property = &*converted;
    }
    if (!hasValue(*property))
        return ErrorStatus::KeyNotFound;
    // If a set on a holder started with 10 and the set on the object has 12, the result is 12;
    // once 15 is entered on the holder, it is 15. A set on the object itself skips the middle
    // step.
    std::optional<ZelVariant> found = enteredValue(*property);
    if (!found && isOuter())
        found = valueOnNextLevel(*property, definition->objectName(), type);
    value = found ? *found : valueOf(*property);
    return ErrorStatus::Ok;
}

bool ZelDbPropertySet::hasEntered(const ZelPropertyDef& property) const {
    return enteredValue(property).has_value();
}

bool ZelDbPropertySet::hasValueOfItsOwn(const ZelPropertyDef& property) const {
    return m_values.contains(property.id) || m_firstValues.contains(property.id);
}

// This looks at the stored value itself, because enteredValue returns an unfit one unchanged and
// would not show the difference. First values are not tested.
bool ZelDbPropertySet::hasUnfitValue(const ZelPropertyDef& property) const {
    const auto entered = m_values.find(property.id);
    return entered != m_values.end() && !property.isAutomatic && !Zel::convertedValue(entered->second, property.type);
}

// --- Writing ---

ErrorStatus ZelDbPropertySet::setAt(uint32_t propertyId, const ZelVariant& value) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    const ZelPropertyDef* const property = definition->property(propertyId);
    if (!property)
        return ErrorStatus::KeyNotFound;
    // A value that does not convert, is not in the list, or belongs to a locked or automatic
    // property is refused before assertWritable, so a refused call leaves the set unmodified. On
    // an outer set an accepted value hides the next level from then on.
    const std::optional<ZelVariant> typed = Zel::valueOfType(value, property->type);
    if (!typed || !isListed(*property, *typed) || property->isLocked || property->isAutomatic ||
        !definition->allowsEdits())
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_values[propertyId] = *typed;
    return status;
}

ErrorStatus ZelDbPropertySet::copyValuesFrom(const ZelDbPropertySet& other, Overwrite overwrite) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition), otherDefinition(other.m_definition);
    if (!definition || !otherDefinition)
        return definition ? otherDefinition.status() : definition.status();
    const bool isFromOuter = other.isOuter();
    Values values = m_values, firstValues = m_firstValues;
    for (const ZelPropertyDef& property : definition->properties()) {
        const ZelPropertyDef* const source = otherDefinition->property(property.name);
        // OnlyDefaults protects an entered value that differs from the default, and entered
        // increments in any case: with a default of 0, an entered 5 stays and an entered 0 is
        // replaced.
        if (!source || !other.hasValue(*source) ||
            (overwrite == Overwrite::OnlyDefaults && hasEntered(property) &&
             (Zel::isIncrement(property.type) || valueOf(property) != property.defaultData)) ||
            (overwrite == Overwrite::AllButIncrements && Zel::isIncrement(property.type)))
            continue;
        const bool isSameType = source->type == property.type || overwrite == Overwrite::AllAsStored;
        // An entered value stays entered. A first value of an outer set stays a first value, so it
        // still gives way to the next level, and it does not replace one that is present. From
        // other sets it becomes an entered value.
        if (other.hasEntered(*source))
            values[property.id] =
                isSameType ? other.m_values.at(source->id) : sameLook(other.valueOf(*source), property);
        else if (isFromOuter)
            firstValues.try_emplace(property.id, other.valueOf(*source));
        else
            values[property.id] = isSameType ? other.valueOf(*source) : sameLook(other.valueOf(*source), property);
    }
    const ErrorStatus status = assign(m_values, values);
    return status == ErrorStatus::Ok ? assign(m_firstValues, firstValues) : status;
}

// The former set must use the same property ids, because its values are looked up by the ids of
// this definition; only the other definition is asked by name. Without a difference nothing is
// assigned, and the set need not be open for write.
ErrorStatus ZelDbPropertySet::restoreValuesUnknownTo(const ZelDbPropertySetDef& other, const ZelDbPropertySet& former) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    Values values = m_values;
    for (const ZelPropertyDef& property : definition->properties())
        if (const auto known = former.m_values.find(property.id);
            known != former.m_values.end() && !other.property(property.name))
            values[property.id] = known->second;
    return values == m_values ? ErrorStatus::Ok : assign(m_values, values);
}

ErrorStatus ZelDbPropertySet::synchronize() {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    const auto isGone = [&](const auto& entry) { return !definition->property(entry.first); };
    // The test comes before assertWritable, so a set with nothing to drop can be open for read.
    if (std::ranges::none_of(m_values, isGone) && std::ranges::none_of(m_firstValues, isGone))
        return ErrorStatus::Ok;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        for (Values* const values : {&m_values, &m_firstValues})
            std::erase_if(*values, isGone);
    return status;
}

ErrorStatus ZelDbPropertySet::takeOver(const ZelDbPropertySet& other, XoDbObjectId definition, Overwrite overwrite) {
    const ErrorStatus status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    // The definition changes before copyValuesFrom, which opens it to learn which properties to
    // fill. The other set must be another object, since the maps are cleared before its values are
    // read. With empty maps, OnlyDefaults has nothing to protect.
    m_definition = definition;
    m_values.clear();
    m_firstValues.clear();
    return copyValuesFrom(other, overwrite);
}

ErrorStatus ZelDbPropertySet::addMissingValues(int32_t earlierSets) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    const ErrorStatus status = definition ? assertWritable() : definition.status();
    if (status != ErrorStatus::Ok)
        return status;
    // Missing values go to the first values, so they do not count as entered and an outer set
    // still prefers the next level. A first value that is present is kept by try_emplace.
    for (const ZelPropertyDef& property : definition->properties())
        if (!m_values.contains(property.id) && property.isForNewSets())
            m_firstValues.try_emplace(property.id, valueOfNewSet(property, earlierSets + property.skippedNumbers));
    return status;
}

// --- Numbers ---

int32_t ZelDbPropertySet::numbersUpTo(const ZelPropertyDef& increment) const {
    const ZelVariant value = valueOf(increment);
    const int64_t count = value.isEmpty() ? 0
                                          : Zel::numberOfIncrement(value, increment.type) -
                                                Zel::numberOfIncrement(increment.defaultData, increment.type) + 1;
    return static_cast<int32_t>(std::clamp<int64_t>(count, 0, std::numeric_limits<int32_t>::max()));
}

ErrorStatus ZelDbPropertySet::setNumber(const ZelPropertyDef& increment, int32_t earlierNumbers) {
    const ErrorStatus status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    const bool isEntered = isOuter() && !m_values.contains(increment.id);  // it would yield to the next level otherwise
    (isEntered ? m_values : m_firstValues)[increment.id] = numberAfter(increment, earlierNumbers);
    return status;
}

void ZelDbPropertySet::relations(ZelRelations& out) const {
    out.append({m_definition, ZelRelationKind::Style});
}

// fileIn reads in this same order. The guest flag stands last because the newest version added it,
// so a further field belongs after it, together with a higher version.
ErrorStatus ZelDbPropertySet::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kSetVersion);
    filer->writeHardPointerId(m_definition);
    for (const Values* const values : {&m_values, &m_firstValues}) {
        filer->writeCount(values->size());
        for (const auto& [id, value] : *values) {
            filer->writeInt32(static_cast<int32_t>(id));
            Zel::writePropertyValue(*filer, value);
        }
    }
    return filer->writeBool(m_isGuest);
}

ErrorStatus ZelDbPropertySet::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    ErrorStatus status = ZelClassVersion::read(filer, version, kSetVersion);
    if (status != ErrorStatus::Ok)
        return status;
    filer->readHardPointerId(m_definition);
    // Older versions lack these two, so they are reset first; otherwise an object that is read
    // again, as in an undo, would keep its former ones.
    m_firstValues.clear();
    m_isGuest = false;
    status = readValues(*filer, m_values);
    if (status == ErrorStatus::Ok && version > 1)
        status = readValues(*filer, m_firstValues);
    return status == ErrorStatus::Ok && version > 2 ? filer->readBool(m_isGuest) : status;
}

ErrorStatus ZelDbPropertySet::readValues(XoDbDwgFiler& filer, Values& values) {
    size_t count = 0;
    ErrorStatus status = filer.readCount(count);
    values.clear();
    for (size_t i = 0; i < count && status == ErrorStatus::Ok; ++i) {
        int32_t id = 0;
        filer.readInt32(id);
        status = Zel::readPropertyValue(filer, values[static_cast<uint32_t>(id)]);
    }
    return status;
}

// --- The sets of an object ---

XoDbObjectId Zel::extensionSubdictionary(const XoDbObject& object, const wchar_t* key) {
    XoDbObjectId id;
    if (const XoDbOpened<XoDbDictionary> extension(object.extensionDictionaryId()); extension)
        extension->find(key, id);
    return id;
}

ErrorStatus Zel::addToExtensionSubdictionary(XoDbObject& object, const wchar_t* key, const std::wstring& name,
                                             std::unique_ptr<XoDbObject> entry, XoDbObjectId& id) {
    XoDbObjectId dictionaryId = extensionSubdictionary(object, key);
    if (dictionaryId.isNull())
        if (const ErrorStatus status = makeSubdictionary(object, key, dictionaryId); status != ErrorStatus::Ok)
            return status;
    const XoDbOpened<XoDbDictionary> dictionary(dictionaryId, OpenMode::ForWrite);
    if (!dictionary)
        return dictionary.status();
    // A taken name is replaced by a free one, so two entries can ask for the same name. Callers
    // have to rely on the returned id, not on the name.
    const std::wstring freeName = dictionary->has(name.c_str()) ? dictionary->freeName(name) : name;
    const ErrorStatus status = dictionary->add(freeName.c_str(), entry.get(), id);
    // After a successful add the database owns the entry, so it is released and closed; after a
    // failure the unique_ptr deletes it.
    return status == ErrorStatus::Ok ? entry.release()->close() : status;
}

XoDbObjectIdArray Zel::propertySetsOf(const XoDbObject& object) {
    XoDbObjectIdArray sets;
    if (const XoDbOpened<XoDbDictionary> dictionary(extensionSubdictionary(object, kSetsKey)); dictionary)
        for (XoDbDictionaryIterator entries(*dictionary); !entries.done(); entries.next())
            sets.append(entries.objectId());
    return sets;
}

XoDbObjectIdArray Zel::propertySetsOf(XoDbObjectId object) {
    const XoDbOpened<XoDbObject> opened(object);
    return opened ? propertySetsOf(*opened) : XoDbObjectIdArray();
}

// The key of a set is not used here: it is the name that the definition had when the set was made.
XoDbObjectId Zel::findPropertySet(const XoDbObject& object, XoDbObjectId definition) {
    for (const XoDbObjectId id : propertySetsOf(object))
        if (const XoDbOpened<ZelDbPropertySet> set(id); set && set->definitionId() == definition)
            return id;
    return {};
}

XoDbObjectId Zel::findPropertySet(XoDbObjectId object, XoDbObjectId definition) {
    const XoDbOpened<XoDbObject> opened(object);
    return opened ? findPropertySet(*opened, definition) : XoDbObjectId();
}

// An object outside the work set, or an edit of a block in this same drawing, gives null. In the
// edited file the definition has another id, so it is looked up by name.
XoDbObjectId Zel::definitionInEditedFile(XoDbObjectId object, const ZelRmCString& name) {
    const XoDbOpened<XoDbLongTransaction> edit(xodbCurrentLongTransaction(*object.database()));
    XoDbDatabase* const file = edit && edit->workSetHas(object) ? edit->originBlock().database() : object.database();
    return file == object.database() ? XoDbObjectId() : ZelDbPropertySetDefDictionary(file).idOf(name.c_str());
}

ErrorStatus Zel::addPropertySet(XoDbObject& object, XoDbObjectId definitionId, XoDbObjectId* set) {
    if (!object.isPersistent() || definitionId.database() != object.database())
        return ErrorStatus::InvalidInput;
    if (!object.isWritable())
        return ErrorStatus::NotOpenForWrite;
    if (!findPropertySet(object, definitionId).isNull())
        return ErrorStatus::DuplicateKey;
    XoDbOpened<ZelDbPropertySetDef> definition(definitionId);
    if (!definition)
        return definition.status();
    const XoDbOpened<ZelDbPropertySetDef> inEditedFile(definitionInEditedFile(object.id(), definition->objectName()));
    int32_t earlierSets = 0;
    if (const ErrorStatus status = prepareForNewSet(*definition, inEditedFile.get(), earlierSets);
        status != ErrorStatus::Ok)
        return status;
    auto made = std::make_unique<ZelDbPropertySet>(*definition, earlierSets, inEditedFile.get());
    // The kind of the object is asked because the set has no owner yet, and isOuter follows the
    // owners.
    if (object.isKindOf(ZelDbPropertySetHolder::desc()))
        made->becomeOuter(*definition);
    // The name is copied while the definition is still open. The definition is closed before
    // skipNumbersOf, which has to update its numbers.
    const ZelRmCString name = definition->objectName();
    definition.close();
    XoDbObjectId unused;
    XoDbObjectId& id = set ? *set : unused;
    const ErrorStatus status = addToExtensionSubdictionary(object, kSetsKey, name, std::move(made), id);
    return status == ErrorStatus::Ok && inEditedFile ? skipNumbersOf({id}) : status;
}

// A set that is already there takes the values. Otherwise a clone is added without countNewSet, so
// the copy takes no new number from the definition.
ErrorStatus Zel::copyPropertySet(const ZelDbPropertySet& set, XoDbObject& object) {
    if (const XoDbObjectId present = findPropertySet(object, set.definitionId()); !present.isNull()) {
        const XoDbOpened<ZelDbPropertySet> opened(present, OpenMode::ForWrite);
        return opened ? opened->copyValuesFrom(set) : opened.status();
    }
    const XoDbOpened<ZelDbPropertySetDef> definition(set.definitionId());
    if (!definition)
        return definition.status();
    XoDbObjectId id;
    return addToExtensionSubdictionary(object, kSetsKey, definition->objectName(),
                                       std::unique_ptr<XoDbObject>(static_cast<XoDbObject*>(set.clone())), id);
}

ErrorStatus Zel::removePropertySet(XoDbObject& object, XoDbObjectId definition) {
    if (!object.isWritable())
        return ErrorStatus::NotOpenForWrite;
    const XoDbObjectId set = findPropertySet(object, definition);
    return set.isNull() ? ErrorStatus::KeyNotFound : eraseSet(set);
}

ErrorStatus Zel::purgePropertySets(XoDbObject& object) {
    if (!object.isWritable())
        return ErrorStatus::NotOpenForWrite;
    // The ids are collected before the first erase, so the loop does not walk a dictionary that
    // changes. After a failure the sets erased so far stay erased.
    for (const XoDbObjectId set : propertySetsOf(object))
        if (const ErrorStatus status = eraseSet(set); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}
