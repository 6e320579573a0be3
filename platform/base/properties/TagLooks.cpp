#include "base/properties/TagLooks.h"

#include "base/app/Messages.h"
#include "base/blocks/MvBlockRef.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/Tags.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_CLASS_BODY(ZelOverrideTagLooks, ZelOverride, xorxMake<ZelOverrideTagLooks>)

namespace {

using Looks = std::vector<ZelOverrideTagLooks::Kept>;
constexpr int16_t kLooksVersion = 1;

int indexIn(const ZelDbEntity& tag) {
    for (int index = 0; index < tag.overrideCount(); ++index)
        if (tag.overrideAt(index)->isKindOf(ZelOverrideTagLooks::desc()))
            return index;
    return -1;
}

Looks looksOf(const ZelDbEntity& tag) {
    const ZelOverrideTagLooks* const kept = ZelOverrideTagLooks::of(tag);
    return kept ? kept->looks : Looks();
}

ErrorStatus setLooks(ZelDbEntity& tag, Looks looks) {
    if (const int former = indexIn(tag); former >= 0)
        if (const ErrorStatus status = tag.removeOverrideAt(former); status != ErrorStatus::Ok)
            return status;
    if (looks.empty())
        return ErrorStatus::Ok;
    auto kept = std::make_unique<ZelOverrideTagLooks>();
    kept->looks = std::move(looks);
    return tag.appendOverride(std::move(kept));
}

// Does nothing if the tag has these looks.
void updateLooks(XoDbObjectId tagId, const Looks& looks) {
    if (const XoDbOpened<ZelDbMvBlockRef> tag(tagId); !tag || looksOf(*tag) == looks)
        return;
    const XoDbOpened<ZelDbMvBlockRef> tag(tagId, OpenMode::ForWrite, {.onLockedLayer = true});
    zelBaseReportStatus(tag ? setLooks(*tag, looks) : tag.status());
}

std::vector<ZelPropertyName> propertiesShownBy(const ZelDbMvBlockRef& tag) {
    std::vector<ZelPropertyName> names;
    tag.forEachAttribute([&](const XoDbAttribute& attribute) {
        names.push_back(ZelPropertyName::parse(attribute.tag()).value_or(ZelPropertyName()));
    });
    return names;
}

std::optional<ZelPropertyDef> propertyNamed(const ZelPropertyName& name, XoDbDatabase* drawing) {
    const XoDbOpened<ZelDbPropertySetDef> definition(
        ZelDbPropertySetDefDictionary(drawing).idOf(name.definition.c_str()));
    const ZelPropertyDef* const property = definition ? definition->property(name.property) : nullptr;
    return property ? std::optional(*property) : std::nullopt;
}

// Replaces the look that is kept for the property. Without `always`, keeps none if the property of this drawing looks
// the same.
void keepLook(const ZelPropertyLook& look, const ZelPropertyName& name, XoDbDatabase* drawing, Looks& looks,
              bool always = false) {
    const std::optional<ZelPropertyDef> property = propertyNamed(name, drawing);
    std::erase_if(looks, [&](const auto& kept) { return kept.property.equalsNoCase(name.text()); });
    if (!property)
        return;
    if (const ZelPropertyLook present(*property); always || look != present)
        looks.push_back({name.text(), look, present});
}

// Returns false if a tag shows a value of a style for which the drawing has one of its own. Returns true while the
// tagged object cannot be found.
bool isValueCopied(const std::optional<ZelObjectEntry>& object, const ZelPropertyName& name,
                   const XoDbIdMapping& copies) {
    if (!object)
        return true;
    const XoDbIdPair* const set = copies.find(ZelScheduleDataUtils::shownProperty(*object, name).set);
    return set && set->isCloned;
}

Looks looksForCopy(const ZelDbMvBlockRef& original, const ZelDbMvBlockRef& copy, const XoDbIdMapping& copies) {
    XoDbDatabase* const drawing = copies.destinationDatabase();
    // A tag that is edited in place returns to its file with the look that it had there, even if the drawing's
    // definition has changed meanwhile. A tag that is new in the file looks like the others there.
    const bool isForEdit = copies.context() == XoDbIdMapping::kReferenceEdit;
    const bool isCheckOut = isForEdit && !xodbCurrentLongTransaction(*drawing).isNull();
    const bool isReturning = isForEdit && !isCheckOut;
    const ZelOverrideTagLooks* const looksThere = ZelOverrideTagLooks::of(original);
    // The definition can have got another name for the copies.
    const std::vector<ZelPropertyName> names = propertiesShownBy(original), newNames = propertiesShownBy(copy);
    const std::optional<ZelObjectEntry> object = Zel::taggedObject(original.id());
    Looks looks;
    for (size_t i = 0; i < std::min(names.size(), newNames.size()); ++i) {
        const std::optional<ZelPropertyDef> property = propertyNamed(names[i], copies.originDatabase());
        if (!property || (!isForEdit && !isValueCopied(object, names[i], copies)))
            continue;
        const ZelOverrideTagLooks::Kept* const kept = looksThere ? looksThere->find(names[i]) : nullptr;
        const ZelPropertyLook present(*property);
        // If the edit has changed the property in the file, too, all tags there show its present look.
        const std::optional<ZelPropertyDef> inFile = propertyNamed(newNames[i], drawing);
        const bool isChangedInFile = kept && inFile && kept->replaced != present && ZelPropertyLook(*inFile) == present;
        if (isReturning && (!kept || isChangedInFile))
            continue;
        const bool isUsed = kept && (isReturning || kept->replaced == present);
        keepLook(isUsed ? kept->look : present, newNames[i], drawing, looks, isCheckOut);
    }
    return looks;
}

void writeLook(XoDbDwgFiler& filer, const ZelPropertyLook& look) {
    filer.writeInt32(static_cast<int32_t>(look.type));
    filer.writeBool(look.format.has_value());
    if (look.format)
        look.format->fileOut(filer);
}

ErrorStatus readLook(XoDbDwgFiler& filer, ZelPropertyLook& look) {
    int32_t type = 0;
    bool hasFormat = false;
    filer.readInt32(type);
    filer.readBool(hasFormat);
    if (hasFormat)
        look.format.emplace().fileIn(filer);
    if (!Zel::isPropertyType(type))
        return ErrorStatus::DamagedDrawing;
    look.type = static_cast<ZelPropertyType>(type);
    return filer.status();
}

}  // namespace

ZelPropertyLook::ZelPropertyLook(const ZelPropertyDef& property) : type(property.type) {
    if (const XoDbOpened<ZelDbScheduleDataFormat> rule(property.format); rule)
        format = rule->values();
}

ZelRmCString ZelPropertyLook::textOf(const ZelVariant& value) const {
    return format ? format->format(value) : Zel::propertyValueText(value);
}

const ZelOverrideTagLooks* ZelOverrideTagLooks::of(const ZelDbEntity& tag) {
    return xoCast<ZelOverrideTagLooks>(tag.overrideAt(indexIn(tag)));
}

const ZelOverrideTagLooks::Kept* ZelOverrideTagLooks::find(const ZelPropertyName& name) const {
    const auto found =
        std::ranges::find_if(looks, [&](const Kept& kept) { return kept.property.equalsNoCase(name.text()); });
    return found == looks.end() ? nullptr : &*found;
}

ErrorStatus ZelOverrideTagLooks::fileOut(XoDbDwgFiler* filer) const {
    ZelOverride::fileOut(filer);
    ZelClassVersion::write(filer, kLooksVersion);
    filer->writeCount(looks.size());
    for (const Kept& kept : looks) {
        filer->writeString(kept.property);
        writeLook(*filer, kept.look);
        writeLook(*filer, kept.replaced);
    }
    return filer->status();
}

ErrorStatus ZelOverrideTagLooks::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    size_t count = 0;
    ZelOverride::fileIn(filer);
    ErrorStatus status = ZelClassVersion::read(filer, version, kLooksVersion);
    if (status == ErrorStatus::Ok)
        status = filer->readCount(count);
    looks.assign(status == ErrorStatus::Ok ? count : 0, {});
    for (Kept& kept : looks) {
        filer->readString(kept.property);
        status = readLook(*filer, kept.look);
        if (status == ErrorStatus::Ok)
            status = readLook(*filer, kept.replaced);
        if (status != ErrorStatus::Ok)
            return status;
    }
    return status;
}

void Zel::keepLooksOfCopiedTags(const XoDbIdMapping& copies) {
    for (const XoDbIdPair& pair : copies) {
        const XoDbObjectId copyId = pair.isCloned ? pair.value : XoDbObjectId();
        if (!copyId.isKindOf(ZelDbMvBlockRef::desc()))
            continue;
        XoDbOpened<ZelDbMvBlockRef> original(pair.key), copy(copyId);
        if (!original || !copy)
            continue;
        const Looks looks = looksForCopy(*original, *copy, copies);
        copy.close();
        updateLooks(copyId, looks);
    }
}

void Zel::keepLooksOf(XoDbObjectId tagId, const ZelObjectEntry& object) {
    XoDbOpened<ZelDbMvBlockRef> tag(tagId);
    if (!tag)
        return;
    Looks looks = looksOf(*tag);
    for (const ZelPropertyName& name : propertiesShownBy(*tag)) {
        const SetProperty shown = ZelScheduleDataUtils::shownProperty(object, name);
        const XoDbOpened<ZelDbPropertySet> set(shown.set.database() == tagId.database() ? XoDbObjectId() : shown.set);
        if (const XoDbOpened<ZelDbPropertySetDef> definition(set ? set->definitionId() : XoDbObjectId()); definition)
            keepLook(ZelPropertyLook(*definition->property(shown.property)), name, tagId.database(), looks);
    }
    tag.close();
    updateLooks(tagId, looks);
}

void Zel::copyLooks(XoDbObjectId source, ZelDbMvBlockRef& tag) {
    if (const XoDbOpened<ZelDbMvBlockRef> opened(source); opened)
        zelBaseReportStatus(setLooks(tag, looksOf(*opened)));
}
