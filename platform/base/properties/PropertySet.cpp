#include "base/properties/PropertySet.h"

#include <limits>

#include "base/properties/ListDef.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbPropertySet, ZelDbObject, xorxMake<ZelDbPropertySet>, L"ZEL_PROPERTY_SET")

namespace {

constexpr int16_t kSetVersion = 1;
constexpr const wchar_t* kSetsKey = L"ZEL_PROPERTY_SETS";

// Returns the number of an increment; letters are numbered from 1 too.
int64_t numberOf(const ZelVariant& value, ZelPropertyType type) {
    int32_t number = 1;
    if (type == ZelPropertyType::AlphaIncrement)
        return std::max<int64_t>(Zel::numberOfLetters(Zel::propertyValueText(value)), 1);
    value.getInt32(number);
    return number;
}

ZelVariant firstValue(const ZelPropertyDef& property, int32_t earlierSets) {
    if (!Zel::isIncrement(property.type))
        return property.defaultData;
    const int64_t number = numberOf(property.defaultData, property.type) + earlierSets;
    if (property.type == ZelPropertyType::AlphaIncrement)
        return Zel::lettersOfNumber(number);
    return number > std::numeric_limits<int32_t>::max() ? ZelVariant() : ZelVariant(static_cast<int32_t>(number));
}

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

// If the object will be saved in an external reference that is being edited in place, returns how many sets the
// definition of that file has counted. The drawing can have counted fewer.
int32_t countedInEditedFile(const XoDbObject& object, const ZelDbPropertySetDef& definition) {
    const XoDbOpened<XoDbLongTransaction> edit(xodbCurrentLongTransaction(*object.database()));
    XoDbDatabase* const file = edit && edit->workSetHas(object.id()) ? edit->originBlock().database() : nullptr;
    XoDbObjectId id;
    if (!file || file == object.database() ||
        ZelDbPropertySetDefDictionary(file).idOf(definition.objectName().c_str(), id) != ErrorStatus::Ok)
        return 0;
    const XoDbOpened<ZelDbPropertySetDef> counterpart(id);
    return counterpart ? counterpart->countedSets() : 0;
}

// Only definitions with increments count their sets, so that the others need not be written.
ErrorStatus countIfNeeded(const XoDbObject& object, ZelDbPropertySetDef& definition, int32_t& earlierSets) {
    if (std::ranges::none_of(definition.properties(), Zel::isIncrement, &ZelPropertyDef::type))
        return ErrorStatus::Ok;
    ErrorStatus status = definition.upgradeOpen();
    if (status == ErrorStatus::Ok)
        status = definition.countAtLeast(countedInEditedFile(object, definition));
    return status == ErrorStatus::Ok ? definition.countNewSet(earlierSets) : status;
}

}  // namespace

ZelDbPropertySet::ZelDbPropertySet(const ZelDbPropertySetDef& definition, int32_t earlierSets)
    : m_definition(definition.id()) {
    for (const ZelPropertyDef& property : definition.properties())
        m_values[property.id] = firstValue(property, earlierSets);
}

XoDbObjectId ZelDbPropertySet::ownerObjectId() const {
    const XoDbObjectId extensionDictionary = ownerOf(ownerId());
    return ownerOf(extensionDictionary);
}

ZelVariant ZelDbPropertySet::valueOf(const ZelPropertyDef& property) const {
    const auto stored = m_values.find(property.id);
    if (stored == m_values.end() || property.isAutomatic)
        return property.defaultData;
    return Zel::valueOfType(stored->second, property.type).value_or(property.defaultData);
}

ErrorStatus ZelDbPropertySet::getAt(uint32_t propertyId, ZelVariant& value) const {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    const ZelPropertyDef* const property = definition->property(propertyId);
    if (!property)
        return ErrorStatus::KeyNotFound;
    value = valueOf(*property);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbPropertySet::setAt(uint32_t propertyId, const ZelVariant& value) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    const ZelPropertyDef* const property = definition->property(propertyId);
    if (!property)
        return ErrorStatus::KeyNotFound;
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
    Values values = m_values;
    for (const ZelPropertyDef& property : definition->properties()) {
        const ZelPropertyDef* const source = otherDefinition->property(property.name);
        if (!source || (overwrite == Overwrite::OnlyDefaults && valueOf(property) != property.defaultData) ||
            (overwrite == Overwrite::AllButIncrements && Zel::isIncrement(property.type)))
            continue;
        if (const std::optional<ZelVariant> value = Zel::valueOfType(other.valueOf(*source), property.type))
            values[property.id] = *value;
    }
    return assign(m_values, values);
}

ErrorStatus ZelDbPropertySet::restoreValuesUnknownTo(const ZelDbPropertySetDef& other, const ZelDbPropertySet& former) {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    Values values = m_values;
    for (const ZelPropertyDef& property : definition->properties()) {
        const auto known = former.m_values.find(property.id);
        if (known == former.m_values.end())
            continue;
        const ZelPropertyDef* const counterpart = other.property(property.name);
        // A value that doesn't fit the other type was replaced by the default, unless the user has set a new one.
        const auto isReplaced = [&] {
            const auto substitute = Zel::valueOfType(counterpart->defaultData, property.type);
            return !Zel::valueOfType(known->second, counterpart->type) &&
                   valueOf(property) == substitute.value_or(property.defaultData);
        };
        if (!counterpart || isReplaced())
            values[property.id] = known->second;
    }
    return values == m_values ? ErrorStatus::Ok : assign(m_values, values);
}

int32_t ZelDbPropertySet::countForNumbers() const {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    int64_t count = 0;
    for (const ZelPropertyDef& property : definition ? definition->properties() : std::vector<ZelPropertyDef>())
        if (Zel::isIncrement(property.type))
            count = std::max(
                count, numberOf(valueOf(property), property.type) - numberOf(property.defaultData, property.type) + 1);
    return static_cast<int32_t>(std::min<int64_t>(count, std::numeric_limits<int32_t>::max()));
}

ErrorStatus ZelDbPropertySet::synchronize() {
    const XoDbOpened<ZelDbPropertySetDef> definition(m_definition);
    if (!definition)
        return definition.status();
    Values values;
    for (const ZelPropertyDef& property : definition->properties())
        values[property.id] = valueOf(property);
    return values == m_values ? ErrorStatus::Ok : assign(m_values, values);
}

void ZelDbPropertySet::relations(ZelRelations& out) const {
    out.append({m_definition, ZelRelationKind::Style});
}

ErrorStatus ZelDbPropertySet::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kSetVersion);
    filer->writeHardPointerId(m_definition);
    filer->writeCount(m_values.size());
    for (const auto& [id, value] : m_values) {
        filer->writeInt32(static_cast<int32_t>(id));
        Zel::writePropertyValue(*filer, value);
    }
    return filer->status();
}

ErrorStatus ZelDbPropertySet::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    size_t count = 0;
    ZelDbObject::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kSetVersion); status != ErrorStatus::Ok)
        return status;
    filer->readHardPointerId(m_definition);
    ErrorStatus status = filer->readCount(count);
    m_values.clear();
    for (size_t i = 0; i < count && status == ErrorStatus::Ok; ++i) {
        int32_t id = 0;
        filer->readInt32(id);
        status = Zel::readPropertyValue(*filer, m_values[static_cast<uint32_t>(id)]);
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
    const std::wstring freeName = dictionary->has(name.c_str()) ? dictionary->freeName(name) : name;
    const ErrorStatus status = dictionary->add(freeName.c_str(), entry.get(), id);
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

ErrorStatus Zel::addPropertySet(XoDbObject& object, XoDbObjectId definitionId, XoDbObjectId* set) {
    if (!object.isPersistent() || definitionId.database() != object.database())
        return ErrorStatus::InvalidInput;
    if (!object.isWritable())
        return ErrorStatus::NotOpenForWrite;
    if (!findPropertySet(object, definitionId).isNull())
        return ErrorStatus::DuplicateKey;
    XoDbOpened<ZelDbPropertySetDef> definition(definitionId);
    int32_t earlierSets = 0;
    if (const ErrorStatus status = definition ? countIfNeeded(object, *definition, earlierSets) : definition.status();
        status != ErrorStatus::Ok)
        return status;
    auto made = std::make_unique<ZelDbPropertySet>(*definition, earlierSets);
    const ZelRmCString name = definition->objectName();
    definition.close();
    XoDbObjectId id;
    return addToExtensionSubdictionary(object, kSetsKey, name, std::move(made), set ? *set : id);
}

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
    for (const XoDbObjectId set : propertySetsOf(object))
        if (const ErrorStatus status = eraseSet(set); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}
