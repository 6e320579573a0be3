/*
 * Stores and finds property sets that belong to an object as seen through a path of block
 * references. A container in the drawing leads from the stored path to an entry, the entry names
 * the holder, and the sets hang on the holder as they would on an ordinary object. Adding a set
 * makes the holder and its entry when the place has none, and removing the last set erases the
 * entry and then the holder. Both have to change together, since a holder without an entry cannot
 * be found by its path.
 */
#include "base/properties/PathSets.h"

#include "base/data/BlockRefPaths.h"
#include "base/properties/LocatedPropertySets.h"
#include "base/properties/PropertySet.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbPropertySetHolder, ZelDbObject, xorxMake<ZelDbPropertySetHolder>, L"ZEL_PROPERTY_SET_HOLDER")

namespace {

using Container = ZelDbBlockRefPathContainer;
constexpr int16_t kPathSetsVersion = 2;  // added the working path
constexpr const wchar_t *kHoldersKey = L"ZEL_PATH_SETS", *kHolderName = L"Place";

// An entry in the container under kKey wins over one that was set aside, because the containers
// are searched in this order. A container that does not exist is passed over.
XoDbObjectId findEntry(const ZelStoredPath& place) {
    for (const wchar_t* const key : {Container::kKey, Container::kSetAsideKey}) {
        const XoDbOpened<Container> container(Zel::namedDictionaryId(key, place.outermost().database()));
        if (const XoDbObjectId entry = container ? container->find(place) : XoDbObjectId(); !entry.isNull())
            return entry;
    }
    return {};
}

ErrorStatus findOrMakeContainer(XoDbDatabase& drawing, XoDbObjectId& id) {
    id = Zel::namedDictionaryId(Container::kKey, &drawing);
    if (!id.isNull())
        return ErrorStatus::Ok;
    const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId(), OpenMode::ForWrite);
    auto container = std::make_unique<Container>();
    const ErrorStatus status = root ? root->add(Container::kKey, container.get(), id) : root.status();
    return status == ErrorStatus::Ok ? container.release()->close() : status;
}

ErrorStatus addEntry(const ZelStoredPath& place, XoDbObjectId holder) {
    XoDbObjectId containerId;
    if (const ErrorStatus status = findOrMakeContainer(*holder.database(), containerId); status != ErrorStatus::Ok)
        return status;
    const XoDbOpened<Container> container(containerId, OpenMode::ForWrite);
    auto entry = std::make_unique<ZelDbBlockRefPath>(place, holder);
    const ErrorStatus status = container ? container->add(entry.get()) : container.status();
    return status == ErrorStatus::Ok ? entry.release()->close() : status;
}

ErrorStatus eraseEntry(const ZelStoredPath& place) {
    const XoDbOpened<ZelDbBlockRefPath> entry(findEntry(place), OpenMode::ForWrite);
    return entry ? entry->erase() : ErrorStatus::Ok;
}

XoDbObjectId findHolder(const ZelStoredPath& place) {
    const XoDbOpened<ZelDbBlockRefPath> entry(findEntry(place));
    return entry ? entry->holder() : XoDbObjectId();
}

// The reference is opened for write because it gets the extension dictionary, even on a locked
// layer. The holder comes first, since the entry needs its id. Holders ask for the name "Place",
// and addToExtensionSubdictionary picks a free one if it is taken, so one reference can own
// several.
ErrorStatus makeHolder(const ZelStoredPath& place, XoDbObjectId& holder) {
    const XoDbOpened<XoDbBlockReference> reference(place.outermost(), OpenMode::ForWrite, {.onLockedLayer = true});
    if (!reference)
        return reference.status();
    const ErrorStatus status = Zel::addToExtensionSubdictionary(
        *reference, kHoldersKey, kHolderName, std::make_unique<ZelDbPropertySetHolder>(place), holder);
    return status == ErrorStatus::Ok ? addEntry(place, holder) : status;
}

}  // namespace

ErrorStatus ZelDbPropertySetHolder::setStoredPath(const ZelStoredPath& place) {
    ErrorStatus status = assertWritable();
    // The old entry is found through m_place, so it must go before the new path is assigned. In
    // the other order it would stay behind and lead to this holder from the wrong place.
    if (status == ErrorStatus::Ok)
        status = eraseEntry(m_place);
    if (status != ErrorStatus::Ok)
        return status;
    m_place = place;
    return enterIntoContainer();
}

ErrorStatus ZelDbPropertySetHolder::enterIntoContainer() const {
    // Repeating the call adds no second entry. An entry for the place that names another holder,
    // such as the original of a copy, does not count here.
    if (const XoDbOpened<ZelDbBlockRefPath> entry(findEntry(m_place)); entry && entry->holder() == id())
        return ErrorStatus::Ok;
    return addEntry(m_place, id());
}

void ZelDbPropertySetHolder::relations(ZelRelations& out) const {
    ZelDbObject::relations(out);
    for (const XoDbObjectId reference : m_workingPath.resolve().value_or(ZelObjectEntry()).path)
        out.append({reference, ZelRelationKind::AnchorHost});
}

ErrorStatus ZelDbPropertySetHolder::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    ZelClassVersion::write(filer, kPathSetsVersion);
    m_place.fileOut(*filer);
    return m_workingPath.fileOut(*filer);
}

ErrorStatus ZelDbPropertySetHolder::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    ErrorStatus status = ZelClassVersion::read(filer, version, kPathSetsVersion);
    if (status == ErrorStatus::Ok)
        status = m_place.fileIn(*filer);
    // Version 1 ended after the place. Emptying the working path first keeps an object that is
    // read again from holding on to an old one.
    m_workingPath = {};
    return version >= kPathSetsVersion ? m_workingPath.fileIn(*filer) : status;
}

XoDbObjectId Zel::findPropertySetHolder(const ZelObjectEntry& place) {
    return place.path.isEmpty() ? XoDbObjectId() : findHolder(ZelStoredPath(place.path, place.id));
}

XoDbObjectIdArray Zel::propertySetHoldersOf(XoDbObjectId reference) {
    XoDbObjectIdArray holders;
    const XoDbOpened<XoDbObject> opened(reference);
    const XoDbOpened<XoDbDictionary> dictionary(opened ? extensionSubdictionary(*opened, kHoldersKey) : XoDbObjectId());
    if (dictionary)
        for (XoDbDictionaryIterator entries(*dictionary); !entries.done(); entries.next())
            holders.append(entries.objectId());
    return holders;
}

XoDbObjectIdArray Zel::propertySetsAt(const ZelObjectEntry& place) {
    return propertySetsOf(place.path.isEmpty() ? place.id : findPropertySetHolder(place));
}

// A lower level lies further out, so the first hit is the outermost one. The end is inclusive: a
// path with two references is searched on levels 0, 1 and 2. A set without a value of the property
// does not end the search.
Zel::SetProperty Zel::findProperty(const ZelObjectEntry& object, const ZelPropertyName& name, int firstLevel) {
    for (int level = firstLevel; level <= object.path.length(); ++level)
        for (const XoDbObjectId id : propertySetsAt(placeAtLevel(object.id, object.path, level))) {
            const XoDbOpened<ZelDbPropertySet> set(id);
            const XoDbOpened<ZelDbPropertySetDef> definition(set ? set->definitionId() : XoDbObjectId());
            // Levels can be stored in different drawings with definitions of their own, so names
            // are compared and not ids. The returned property id therefore belongs to the
            // definition of the found set.
            const bool isNamed = definition && definition->objectName().equalsNoCase(name.definition);
            const ZelPropertyDef* const property = isNamed ? definition->property(name.property) : nullptr;
            if (property && set->hasValue(*property))
                return {id, property->id};
        }
    return {};
}

XoDbObjectId Zel::findPropertySet(const ZelObjectEntry& place, XoDbObjectId definition) {
    return findPropertySet(findPropertySetHolder(place), definition);
}

ErrorStatus Zel::addPropertySet(const ZelObjectEntry& place, XoDbObjectId definition, XoDbObjectId* set) {
    // An empty path would mean the object itself, which has no holder. The definition has to be in
    // the drawing of the outermost reference, because the holder and its sets are stored there.
    if (place.path.isEmpty() || !place.id.isValid() || definition.database() != place.path.front().database())
        return ErrorStatus::InvalidInput;
    XoDbObjectId holderId = findPropertySetHolder(place);
    if (holderId.isNull())
        if (const ErrorStatus status = makeHolder(ZelStoredPath(place.path, place.id), holderId);
            status != ErrorStatus::Ok)
            return status;
    const XoDbOpened<ZelDbPropertySetHolder> holder(holderId, OpenMode::ForWrite);
    return holder ? addPropertySet(*holder, definition, set) : holder.status();
}

ErrorStatus Zel::copyPropertySets(XoDbObjectId holder, const ZelStoredPath& place) {
    // Without references, outermost() is the object itself and gets the sets directly.
    XoDbObjectId target = place.hasReferences() ? findHolder(place) : place.outermost();
    if (target.isNull())
        if (const ErrorStatus status = makeHolder(place, target); status != ErrorStatus::Ok)
            return status;
    const XoDbOpened<XoDbObject> object(target, OpenMode::ForWrite, {.onLockedLayer = true});
    ErrorStatus status = object.status();
    for (const XoDbObjectId id : propertySetsOf(holder)) {
        const XoDbOpened<ZelDbPropertySet> set(id);
        if (status == ErrorStatus::Ok)
            status = set ? copyPropertySet(*set, *object) : set.status();
    }
    return status;
}

ErrorStatus Zel::removePropertySet(const ZelObjectEntry& place, XoDbObjectId definition) {
    const XoDbObjectId holderId = findPropertySetHolder(place);
    if (holderId.isNull())
        return ErrorStatus::KeyNotFound;
    const XoDbOpened<ZelDbPropertySetHolder> holder(holderId, OpenMode::ForWrite);
    ErrorStatus status = holder ? removePropertySet(*holder, definition) : holder.status();
    if (status != ErrorStatus::Ok || !propertySetsOf(*holder).isEmpty())
        return status;
    // The entry goes first: if that fails, the holder is still there and can be found by its path.
    status = eraseEntry(holder->storedPath());
    return status == ErrorStatus::Ok ? holder->erase() : status;
}
