/*
 * Decides which components of an entity are drawn and how, and files the records that say so. A
 * view direction picks a set from a configuration, the set picks its representations for the
 * entity's class, and the representation collects the entity's components and puts the display
 * properties in force on them. Reading, adding, erasing or undoing a record raises one shared
 * counter, which tells a set when the lists it has kept are out of date. Static objects enter the
 * standard representations in a separate list.
 */
#include "base/display/DisplayObjects.h"

#include "base/display/DisplayProps.h"
#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbDispRep, ZelDbDictRecord, xorxMake<ZelDbDispRep>, L"ZEL_DISP_REP")
ZEL_DB_CLASS_BODY(ZelDbDispRepSet, ZelDbDictRecord, xorxMake<ZelDbDispRepSet>, L"ZEL_DISP_REP_SET")
ZEL_DB_CLASS_BODY(ZelDbDispRepConfig, ZelDbDictRecord, xorxMake<ZelDbDispRepConfig>, L"ZEL_DISP_REP_CONFIG")

static constexpr int16_t kClassVersion = 1;
// In version 1 the id of the default properties is missing and the other fields are the same, so
// fileIn has just that one to skip.
static constexpr int16_t kRepresentationVersion = 2;  // added the default display properties

// One counter serves all drawings. A change in one drawing makes the sets of another search again,
// which costs them time and nothing else.
uint64_t ZelDisplayRecord::s_changeCount = 0;

// ---- representation ----

bool ZelDbDispRep::worksWith(const XoRxClass* objectClass) const {
    // Climbs from the given class to its parents until a name matches. If the served class is the
    // grandparent, that takes two steps. A null class, or running out of parents, gives false.
    while (objectClass && m_servedClass != objectClass->name())
        objectClass = objectClass->parent();
    return objectClass != nullptr;
}

void ZelDbDispRep::draw(const ZelDbEntity& entity, ZelStreamVolo& stream) const {
    ZelDispItems items;
    collectItems(entity, items);
    for (const auto& item : items)
        stream.drawItem(item.get());
}

void ZelDbDispRep::collectItems(const ZelDbEntity& entity, ZelDispItems& items) const {
    // The list can already hold items of the caller, whose looks must stay. With 3 items there and
    // 2 appended, the loop below changes only items 3 and 4.
    const size_t first = items.size();
    entity.displayItems(*this, items);
    if (const XoDbOpened<ZelDbDispProps> properties(Zel::effectiveDisplayProps(entity, *this)); properties)
        for (size_t i = first; i < items.size(); ++i)
            properties->applyTo(*items[i]);
}

// A derived representation can return properties of its own class here. The plain ones start
// without looks, so applying them changes nothing until setLook is called.
std::unique_ptr<ZelDbDispProps> ZelDbDispRep::newDisplayProps() const {
    return std::make_unique<ZelDbDispProps>();
}

std::unique_ptr<ZelDbDispProps> ZelDbDispRep::preparedDisplayProps() const {
    std::unique_ptr<ZelDbDispProps> properties = newDisplayProps();
    if (properties) {
        // The drawing and the id come from this representation, so it must already be in a
        // drawing.
        properties->initFromDatabase(database());
        properties->setRepresentationId(id());
    }
    return properties;
}

ErrorStatus ZelDbDispRep::addDefaultProps() {
    if (!m_defaultProps.isNull())
        return ErrorStatus::Ok;
    std::unique_ptr<ZelDbDispProps> defaults = preparedDisplayProps();
    // addObject fills in m_defaultProps, so this record must be writable before the call.
    ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        status = database()->addObject(defaults.get(), id(), m_defaultProps);
    // The drawing now owns the object, so it is closed and not deleted. After a failure the
    // unique_ptr still holds it and deletes it.
    if (status == ErrorStatus::Ok)
        defaults.release()->close();
    return status;
}

void ZelDbDispRep::subAppended() {
    ZelDisplayRecord::subAppended();
    addDefaultProps();  // after a failure, the display manager tries again when the drawing is next opened
}

ErrorStatus ZelDbDispRep::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDictRecord::fileOut(filer);
    ZelClassVersion::write(filer, kRepresentationVersion);
    filer->writeHardOwnerId(m_defaultProps);
    filer->writeString(m_servedClass);
    return filer->writeInt32(static_cast<int32_t>(m_view));
}

ErrorStatus ZelDbDispRep::fileIn(XoDbDwgFiler* filer) {
    ZelDisplayRecord::fileIn(filer);
    int16_t version = 0;
    if (const auto status = ZelClassVersion::read(filer, version, kRepresentationVersion); status != ErrorStatus::Ok)
        return status;
    int32_t view = 0;
    // For a version 1 record the id stays null, which is what addDefaultProps looks for.
    if (version >= kRepresentationVersion)
        filer->readHardOwnerId(m_defaultProps);
    filer->readString(m_servedClass);
    const auto status = filer->readInt32(view);
    // 0 gives Plan, while 1 and an unexpected 7 both give Model, so reading cannot put an
    // undeclared value into the enum.
    m_view = view == static_cast<int32_t>(View::Plan) ? View::Plan : View::Model;
    return status;
}

// ---- set ----

XoDbObjectIdArray ZelDbDispRepSet::repIdsFor(const XoRxClass* objectClass) const {
    // Lists from an older count may name the wrong representations, so all of them go. The class
    // must not be null, since its name is the key.
    if (m_servingSince != changeCount())
        m_serving.clear();
    m_servingSince = changeCount();
    if (const auto known = m_serving.find(objectClass->name()); known != m_serving.end())
        return known->second;
    XoDbObjectIdArray result;
    bool isComplete = true;
    for (const XoDbObjectId id : m_representations) {
        const XoDbOpened<ZelDbDispRep> representation(id);
        // An erased representation may be missing from a kept list, because bringing it back
        // raises the count in subErase. One that merely fails to open may not.
        isComplete &= representation || id.isErased();  // another command can have it open at the moment
        if (representation && representation->worksWith(objectClass))
            result.push_back(id);
    }
    // If one of three representations is busy, the caller gets the fitting ones of the other two,
    // and the next call searches again.
    if (isComplete)
        m_serving.emplace(objectClass->name(), result);
    return result;
}

// The check for a duplicate comes first, so a refused call leaves the record unmodified. New
// entries go to the end, which sets the order in repIdsFor.
ErrorStatus ZelDbDispRepSet::add(XoDbObjectId representation) {
    if (has(representation))
        return ErrorStatus::AlreadyThere;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_representations.push_back(representation);
        countChange();
    }
    return status;
}

ErrorStatus ZelDbDispRepSet::remove(XoDbObjectId representation) {
    if (!has(representation))
        return ErrorStatus::NotThere;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_representations.remove(representation);
        // Without this, repIdsFor would go on returning the removed representation from its kept
        // lists.
        countChange();
    }
    return status;
}

ErrorStatus ZelDbDispRepSet::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDictRecord::fileOut(filer);
    ZelClassVersion::write(filer, kClassVersion);
    return filer->writeIds(XoDbReferenceKind::HardPointer, m_representations);
}

ErrorStatus ZelDbDispRepSet::fileIn(XoDbDwgFiler* filer) {
    ZelDisplayRecord::fileIn(filer);
    int16_t version = 0;
    if (const auto status = ZelClassVersion::read(filer, version, kClassVersion); status != ErrorStatus::Ok)
        return status;
    return filer->readIds(XoDbReferenceKind::HardPointer, m_representations);
}

// ---- configuration ----

XoDbObjectId ZelDbDispRepConfig::setIdFor(const XoGeVector3d& direction) const {
    // Must follow the order of the Direction enum, because the index found here also selects from
    // m_sets.
    static const XoGeVector3d mainDirections[kDirections] = {{0, 0, 1}, {0, 0, -1}, {0, -1, 0},
                                                             {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}};
    // Length doesn't matter: (0, 0, 5) matches the first entry and gives the top set. A slanted
    // (1, 1, 1) matches none and gets the default set.
    for (int i = 0; i < kDirections; ++i)
        if (!m_sets[i].isNull() && direction.isCodirectionalTo(mainDirections[i]))
            return m_sets[i];
    return m_default;
}

ErrorStatus ZelDbDispRepConfig::setDefaultSetId(XoDbObjectId set) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_default = set;
    return status;
}

ErrorStatus ZelDbDispRepConfig::setSetId(Direction direction, XoDbObjectId set) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_sets[direction] = set;
    return status;
}

// Changes this record alone. To switch configurations, the caller must also clear the flag of the
// old one.
ErrorStatus ZelDbDispRepConfig::setCurrent(bool isCurrent) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_isCurrent = isCurrent;
        countChange();
    }
    return status;
}

ErrorStatus ZelDbDispRepConfig::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDictRecord::fileOut(filer);
    ZelClassVersion::write(filer, kClassVersion);
    filer->writeHardPointerId(m_default);
    // A set is known only by its place in this sequence, so another value in Direction would need
    // a new class version.
    for (const XoDbObjectId set : m_sets)
        filer->writeHardPointerId(set);
    return filer->writeBool(m_isCurrent);
}

ErrorStatus ZelDbDispRepConfig::fileIn(XoDbDwgFiler* filer) {
    ZelDisplayRecord::fileIn(filer);
    int16_t version = 0;
    if (const auto status = ZelClassVersion::read(filer, version, kClassVersion); status != ErrorStatus::Ok)
        return status;
    filer->readHardPointerId(m_default);
    for (XoDbObjectId& set : m_sets)
        filer->readHardPointerId(set);
    return filer->readBool(m_isCurrent);
}

// ---- standard representations ----

static std::vector<const ZelStandardRepresentation*>& standardRepresentations() {
    // Created on first use, because static objects in other source files may register before those
    // of this file exist. It is complete before the first registering constructor ends, so it is
    // destroyed after that object.
    static std::vector<const ZelStandardRepresentation*> all;
    return all;
}

// Keeps the pointer to the name, not a copy, so the text must live as long as the object.
ZelStandardRepresentation::ZelStandardRepresentation(const wchar_t* name, uint32_t sets, Maker make)
    : name(name), sets(sets), make(make) {
    standardRepresentations().push_back(this);
}

ZelStandardRepresentation::~ZelStandardRepresentation() {
    std::erase(standardRepresentations(), this);
}

// The order is that of construction, which C++ leaves open between source files, so nothing should
// depend on it.
const std::vector<const ZelStandardRepresentation*>& ZelStandardRepresentation::all() {
    return standardRepresentations();
}
