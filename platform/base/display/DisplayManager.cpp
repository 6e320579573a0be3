/*
 * Decides which display representations objects are drawn with and stores that choice in the
 * drawing. A configuration, either a viewport's own or the current one, yields a set for the view
 * direction, and the set yields the representations for a class. currentConfiguration() creates
 * and completes the standard records when needed, while currentConfigurationId() only looks them
 * up. Changing a configuration ends in refresh(), which marks the drawn scene or, while suspended,
 * leaves that to resume().
 */
#include "base/display/DisplayManager.h"

#include <list>

#include "base/data/XData.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Xrecord.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/ViewState.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;

namespace {

constexpr wchar_t kViewportKey[] = L"ZEL_DISP_REP_CONFIGURATION";  // in the extension dictionary of a viewport
constexpr int16_t kHardPointerCode = 340;
constexpr wchar_t kScaleSection[] = L"ZelBase80|ScaleConfigurations";
constexpr wchar_t kReferenceApplication[] = L"VIVAVUVEVE";
constexpr int16_t kReferenceItem = 100;

// The second value is a bit that is tested against the `sets` of a standard representation, so one
// representation can belong to several sets. makeStandard looks up two of these names again.
constexpr std::pair<const wchar_t*, uint32_t> kStandardSets[] = {
    {L"Plan", ZelStandardRepresentation::kPlanSet},
    {L"Model", ZelStandardRepresentation::kModelSet},
    {L"Section_Elev", ZelStandardRepresentation::kSectionSet}};

// The result is null if the owner or its extension dictionary cannot be opened.
XoDbObjectId extensionEntry(XoDbObjectId owner, const wchar_t* key) {
    XoDbObjectId id;
    if (const XoDbOpened<XoDbObject> object(owner); object)
        if (const XoDbOpened<XoDbDictionary> dictionary(object->extensionDictionaryId()); dictionary)
            dictionary->find(key, id);
    return id;
}

// Returns false if the representation has no default properties and cannot be changed at the moment.
bool ensureDefaultProps(XoDbObjectId representation) {
    const XoDbOpened<ZelDbDispRep> opened(representation);
    // One that cannot be opened counts as done, so that it does not cause another attempt on each
    // call.
    if (!opened || !opened->defaultPropsId().isNull())
        return true;
    const Zel::Unrecorded unrecorded(representation.database());
    const bool isAdded = opened->upgradeOpen() == ErrorStatus::Ok && opened->addDefaultProps() == ErrorStatus::Ok;
    // If upgradeOpen failed, the object is still open for reading and there is nothing to
    // downgrade.
    if (opened->isWritable())
        opened->downgradeOpen();
    return isAdded;
}

}  // namespace

// ---- records ----

ZelDict ZelDisplayManager::configurations() const {
    return ZelDict(ZelDbDispRepConfig::kDictionary, ZelDbDispRepConfig::desc(), m_database);
}

ZelDict ZelDisplayManager::sets() const {
    return ZelDict(ZelDbDispRepSet::kDictionary, ZelDbDispRepSet::desc(), m_database);
}

ZelDict ZelDisplayManager::representations() const {
    return ZelDict(ZelDbDispRep::kDictionary, ZelDbDispRep::desc(), m_database);
}

void ZelDisplayManager::addMissingRepresentations() {
    const auto& standards = ZelStandardRepresentation::all();
    // The member holds the number of standard representations at the last complete check. After a
    // success with 12 it is 12 and the check is skipped; after a failure it is 0, or the total has
    // grown to 13, and the check runs again.
    if (m_checkedRepresentations == standards.size() || currentConfigurationId().isNull())
        return;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // It is not tried again.
    m_checkedRepresentations = standards.size();
    // A null id in a standard set is what remains of a lost representation. This is found out
    // before the loop, because addToStandardSets removes the null id from the sets it repairs and
    // the remaining representations must still be added.
    const bool isAnyLost = std::ranges::any_of(kStandardSets, [this](const auto& standard) {
        const XoDbOpened<ZelDbDispRepSet> set(sets().idOf(standard.first));
        return set && set->has({});
    });
    for (const auto* standard : standards)
        if ((isAnyLost || !representations().has(standard->name)) && !addToStandardSets(*standard))
            m_checkedRepresentations = 0;
    // This covers all representations in the drawing, not just the standard ones.
    XoDbObjectIdArray present;
    representations().ids(present);
    for (const XoDbObjectId id : present)
        if (!ensureDefaultProps(id))
            m_checkedRepresentations = 0;
}

bool ZelDisplayManager::addToStandardSets(const ZelStandardRepresentation& standard) {
    const Zel::Unrecorded unrecorded(m_database);
    // All sets are opened before anything is changed, so a set that cannot be opened leaves the
    // others as they were. The list constructs each opened object in place and never moves it. A
    // set that does not exist is passed over and is no failure.
    std::list<XoDbOpened<ZelDbDispRepSet>> opened;
    for (const auto& [name, kind] : kStandardSets)
        if (const XoDbObjectId set = sets().idOf(name); (standard.sets & kind) && !set.isNull())
            if (!opened.emplace_back(set, XoDb::OpenMode::ForWrite))
                return false;
    if (!representations().has(standard.name) &&
        representations().addStandard(standard.name, standard.make()) != ErrorStatus::Ok)
        return false;
    for (const auto& set : opened) {
        set->remove({});  // the id of one that was lost
        set->add(representations().idOf(standard.name));
    }
    return true;
}

void ZelDisplayManager::makeStandard() {
    const Zel::Unrecorded unrecorded(m_database);
    ZelDict allRepresentations = representations(), allSets = sets(), allConfigurations = configurations();
    // The order matters: sets store the ids of representations, and the configuration stores the
    // ids of sets, so each must exist before the next is made.
    for (const auto* standard : ZelStandardRepresentation::all())
        allRepresentations.addStandard(standard->name, standard->make());

    for (const auto& [name, kind] : kStandardSets) {
        auto set = std::make_unique<ZelDbDispRepSet>();
        for (const auto* standard : ZelStandardRepresentation::all())
            if (standard->sets & kind)
                set->add(allRepresentations.idOf(standard->name));
        allSets.addStandard(name, set.release());
    }
    const XoDbObjectId plan = allSets.idOf(L"Plan"), model = allSets.idOf(L"Model");

    auto standard = std::make_unique<ZelDbDispRepConfig>();
    // Views from the top and the bottom show the plan and the default is the model. The section
    // set is created too, but this configuration does not refer to it.
    standard->setDefaultSetId(model);
    standard->setSetId(ZelDbDispRepConfig::kTop, plan);
    standard->setSetId(ZelDbDispRepConfig::kBottom, plan);
    standard->setCurrent(true);
    allConfigurations.addStandard(Zel::kStandardName, standard.release());
}

// ---- current configurations ----

XoDbObjectId ZelDisplayManager::currentConfiguration() {
    // currentConfigurationId falls back to the first configuration, so null means that there is
    // none at all. The standard must be made first, since addMissingRepresentations does nothing
    // without a configuration.
    if (currentConfigurationId().isNull() && m_database)
        makeStandard();
    addMissingRepresentations();
    return currentConfigurationId();
}

XoDbObjectId ZelDisplayManager::currentConfigurationId() const {
    // The remembered id holds as long as the change count of the records is the same.
    if (!m_currentConfiguration.isNull() && m_currentSince == ZelDisplayRecord::changeCount())
        return m_currentConfiguration;
    m_currentConfiguration = {};
    XoDbObjectIdArray ids;
    configurations().ids(ids);
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<ZelDbDispRepConfig> configuration(id); configuration && configuration->isCurrent()) {
            m_currentConfiguration = id;
            m_currentSince = ZelDisplayRecord::changeCount();
            return id;
        }
    // If no configuration is marked as current, the first one serves. It is not remembered, so the
    // next call searches again.
    return ids.isEmpty() ? XoDbObjectId() : ids.front();
}

XoDbObjectId ZelDisplayManager::configurationOf(XoDbObjectId viewport) const {
    const XoDbObjectId own = ownConfigurationOf(viewport);
    return own.isNull() ? currentConfigurationId() : own;
}

XoDbObjectId ZelDisplayManager::ownConfigurationOf(XoDbObjectId viewport) const {
    // A reference to an erased configuration counts as none, and configurationOf then uses the
    // current one.
    if (const XoDbOpened<XoDbXrecord> record(extensionEntry(viewport, kViewportKey)); record)
        if (XoDbObjectId id;
            record->peek() && xodbGetObjectId(id, record->peek()->name) == ErrorStatus::Ok && !id.isErased())
            return id;
    return {};
}

ErrorStatus ZelDisplayManager::setConfiguration(XoDbObjectId viewport, XoDbObjectId configuration) {
    // Opening the configuration proves that the id belongs to one before it is stored.
    if (!configuration.isNull())
        if (const XoDbOpened<ZelDbDispRepConfig> opened(configuration); !opened)
            return opened.status();
    // A null viewport means the current configuration of the whole drawing, which cannot be null.
    // For a viewport, a null configuration removes its own one.
    const auto status = viewport.isNull() ? makeCurrent(configuration) : setOwn(viewport, configuration);
    if (status == ErrorStatus::Ok)
        refresh();
    return status;
}

ErrorStatus ZelDisplayManager::makeCurrent(XoDbObjectId configuration) {
    if (configuration.isNull())
        return ErrorStatus::NullObjectId;
    XoDbObjectIdArray ids;
    configurations().ids(ids);
    for (const XoDbObjectId id : ids) {
        XoDbOpened<ZelDbDispRepConfig> other(id);
        // Only records with the wrong mark are opened for writing. When the current one changes
        // from A to B, A is cleared and B is set, while C is left alone.
        if (!other || other->isCurrent() == (id == configuration))
            continue;
        // The reading access ends here because the same record is opened again for writing.
        other.close();
        const XoDbOpened<ZelDbDispRepConfig> changed(id, XoDb::OpenMode::ForWrite);
        if (!changed)
            return changed.status();
        changed->setCurrent(id == configuration);
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelDisplayManager::setOwn(XoDbObjectId viewport, XoDbObjectId configuration) {
    const XoDbObjectId old = extensionEntry(viewport, kViewportKey);
    const bool hasRecord = !old.isErased();
    // There are three cases: a null configuration erases the record, an existing record gets the
    // new value, and otherwise a record is created in the viewport's extension dictionary.
    if (configuration.isNull()) {
        if (!hasRecord)
            return ErrorStatus::Ok;
        const XoDbOpened<XoDbObject> record(old, XoDb::OpenMode::ForWrite);
        return record ? record->erase() : record.status();
    }
    resbuf value;
    value.type = kHardPointerCode;
    xodbGetEntityName(value.name, configuration);
    if (hasRecord) {
        const XoDbOpened<XoDbXrecord> record(old, XoDb::OpenMode::ForWrite);
        return record ? record->setChain(&value) : record.status();
    }
    const XoDbOpened<XoDbObject> object(viewport, XoDb::OpenMode::ForWrite);
    if (!object)
        return object.status();
    // The dictionary must exist before its id is asked for below.
    object->makeExtensionDictionary();
    const XoDbOpened<XoDbDictionary> dictionary(object->extensionDictionaryId(), XoDb::OpenMode::ForWrite);
    if (!dictionary)
        return dictionary.status();
    auto record = std::make_unique<XoDbXrecord>();
    record->setChain(&value);
    XoDbObjectId id;
    const auto status = dictionary->add(kViewportKey, record.get(), id);
    // Once added, the record belongs to the database and must be closed, not deleted. If adding
    // fails, the unique_ptr deletes it.
    if (status == ErrorStatus::Ok)
        record.release()->close();
    return status;
}

XoDbObjectId ZelDisplayManager::displaySet(XoDbObjectId configuration, const XoGeVector3d& direction) const {
    const XoDbOpened<ZelDbDispRepConfig> opened(configuration);
    return opened ? opened->setIdFor(direction) : XoDbObjectId();
}

void ZelDisplayManager::activeReps(const XoRxClass* objectClass, XoDbObjectIdArray& active) {
    const auto direction = XoGsViewState::current(m_database).viewDirection();
    // This calls currentConfiguration, so merely asking for the active representations can create
    // the standard records. Ids already in `active` are kept.
    if (const XoDbOpened<ZelDbDispRepSet> set(displaySet(currentConfiguration(), direction)); set)
        active.append(set->repIdsFor(objectClass));
}

XoDbObjectIdArray ZelDisplayManager::repsOfClass(const XoRxClass* objectClass) const {
    XoDbObjectIdArray ids, fitting;
    // Searches all representations in the drawing, whether or not the current set contains them.
    representations().ids(ids);
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<ZelDbDispRep> representation(id); representation && representation->worksWith(objectClass))
            fitting.append(id);
    return fitting;
}

// ---- redrawing ----

void ZelDisplayManager::refresh() {
    // While suspended, this only notes that a redraw is due; otherwise the note is cleared and the
    // scene is marked.
    m_isOutOfDate = isSuspended();
    if (!isSuspended())
        XoGsDrawnScene::markAll(m_database);
}

void ZelDisplayManager::resume() {
    // Suspensions are counted, and a surplus resume leaves the count at 0. With two suspensions
    // and a pending redraw, the first resume makes refresh note it again and the second one
    // carries it out.
    m_suspended = std::max(0, m_suspended - 1);
    if (m_isOutOfDate)
        refresh();
}

void ZelDisplayManager::setNavigationDisplay(bool on) {
    // exchange returns the previous state, so setting the same state again causes no redraw.
    if (std::exchange(m_isNavigating, on) != on)
        refresh();
}

ZelDisplayTabRecord* ZelDisplayManager::findDisplayTabRecord(XoDbObjectId object) {
    const auto found = m_displayTabRecords.find(object);
    return found == m_displayTabRecords.end() ? nullptr : &found->second;
}

// ---- configurations by name ----

void ZelDisplayManager::scaleMap(std::map<ZelRmCString, ZelRmCString>& out) const {
    // Entries already in `out` stay unless a setting has the same scale. Without a session or data
    // for the drawing, nothing is added.
    if (auto* data = zelBaseSession() ? zelBaseSession()->databaseData(m_database) : nullptr)
        for (const auto& [scale, configuration] : data->settings(kScaleSection))
            out[scale] = configuration;
}

void ZelDisplayManager::setScaleConfiguration(const ZelRmCString& scale, const ZelRmCString& configuration) {
    if (auto* data = zelBaseSession() ? zelBaseSession()->databaseData(m_database) : nullptr)
        data->setSetting(kScaleSection, scale, configuration);
}

ZelRmCString ZelDisplayManager::xrefConfiguration(const XoDbBlockReference& reference) {
    ZelXDataAccess data(kReferenceApplication, reference.database(), ZelXDataAccess::Mode::Read);
    // The result can be ignored: without data, the item is missing and the name is empty.
    data.read(reference);
    return data.text(kReferenceItem).value_or(ZelRmCString());
}

ErrorStatus ZelDisplayManager::setXrefConfiguration(XoDbBlockReference& reference, const ZelRmCString& name) {
    ZelXDataAccess data(kReferenceApplication, reference.database(), ZelXDataAccess::Mode::Write);
    // With an empty name no item is set, and writing then removes the application's data from the
    // reference.
    if (!name.isEmpty())
        data.setText(kReferenceItem, name);
    return data.write(reference);
}

XoDbObjectId zelBaseCurrentDisplayConfiguration(XoDbDatabase* db) {
    // The manager is const here, so this lookup cannot create standard records as
    // currentConfiguration does.
    const auto* manager = zelBaseSession() ? zelBaseSession()->displayManager(db) : nullptr;
    return manager ? manager->currentConfigurationId() : XoDbObjectId();
}

void zelBaseSetNavigationDisplay(ZelDisplayManager* manager, bool on) {
    if (manager)
        manager->setNavigationDisplay(on);
}
