/*
 * Creates and destroys drawings, fills new ones with the tables, records and dictionaries that the
 * rest of the host expects, and answers questions about their objects. A process-wide list gives
 * each drawing a number, through which an object id leads back to its drawing, or to null once
 * that is gone. Most state is in the drawing's Parts; what concerns an external reference as well
 * as its host, such as transactions, goes through rootDatabase(). The factory at the end creates,
 * reads and saves drawings for documents.
 */
#include "host/db/Database.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/ViewRecords.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/DatabaseFactory.h"
#include "host/rx/LibraryRange.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbDatabase, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbRecover, XoRxObject, nullptr, nullptr)

XoDbStoredObjects::~XoDbStoredObjects() = default;

namespace {

// In the order of XoDbHostDictionary, because xodbDictionaryKey uses the enum value as index. The
// assertion below notices a missing key, but not two that are swapped.
constexpr const wchar_t* kDictionaryKeys[] = {L"XODB_GROUPS",          L"XODB_LAYOUTS",
                                              L"XODB_MATERIALS",       L"XODB_PLOTSTYLENAMES",
                                              L"XODB_VISUALSTYLES",    xodbAnnotationScaleCollectionName,
                                              L"XODB_LONGTRANSACTIONS"};
static_assert(std::size(kDictionaryKeys) == static_cast<size_t>(XoDbHostDictionary::Count));

struct Drawings {
    // Entry 0 is null, so the number 0 never leads to a drawing.
    std::vector<XoDbDatabase*> byNumber{nullptr};  // numbers are never reused
    std::vector<XoDbDatabase*> living;
    XoDbDatabase* working = nullptr;
};
// Built on first use, so that it is ready even for code that runs during static initialization.
Drawings& drawings() {
    static Drawings all;
    return all;
}

// ---- what a new drawing holds ----

template <class T>
T* addTo(XoDbDatabase& drawing, XoDbObjectId owner, std::unique_ptr<T> object) {
    XoDbObjectId id;
    drawing.addObject(object.get(), owner, id);
    object->close();
    // The drawing holds the object from here on, so the pointer must let go of it without deleting
    // it.
    return object.release();
}

template <class Record>
XoDbObjectId addRecord(XoDbDatabase& drawing, XoDbTable kind, const wchar_t* name) {
    XoDbWriteScope<XoDbSymbolTable> table(drawing.tableId(kind));
    auto record = std::make_unique<Record>();
    XoDbBlockAccess::setNameUnchecked(*record, name);
    XoDbObjectId id;
    // Ownership passes to the table only on success. Otherwise `record` still owns the new record
    // and deletes it on return.
    if (table->add(record.get(), id) == ErrorStatus::Ok)
        record.release()->close();
    return id;
}

template <class Entry>
XoDbObjectId addEntry(XoDbObjectId dictionaryId, const wchar_t* key, std::unique_ptr<Entry> entry) {
    XoDbWriteScope<XoDbDictionary> dictionary(dictionaryId);
    XoDbObjectId id;
    // If the dictionary cannot be opened or refuses the key, `entry` keeps the object and deletes
    // it on return.
    if (dictionary && dictionary->add(key, entry.get(), id) == ErrorStatus::Ok)
        entry.release()->close();
    return id;
}

}  // namespace

const wchar_t* xodbDictionaryKey(XoDbHostDictionary dictionary) {
    return kDictionaryKeys[static_cast<size_t>(dictionary)];
}

// Existing dictionaries stay as they are, so this can also be called for a drawing that has some
// of them. The loop ends before LongTransactions, which is therefore not created here.
void xodbAddMissingDictionaries(XoDbDatabase& drawing) {
    for (size_t i = 0; i < static_cast<size_t>(XoDbHostDictionary::LongTransactions); ++i)
        if (drawing.dictionaryId(static_cast<XoDbHostDictionary>(i)).isNull())
            addEntry(drawing.rootDictionaryId(), kDictionaryKeys[i], std::make_unique<XoDbDictionary>());
}

// The order matters: records need their tables, which addRecord finds through `parts.tables`, and
// entries need the dictionaries that xodbAddMissingDictionaries puts into the root dictionary. The
// layer and the settings need the ids of records made before them.
void xodbFillNewDrawing(XoDbDatabase& drawing) {
    XoDbDatabase::Parts& parts = drawing.parts();
    parts.rootDictionary = addTo(drawing, {}, std::make_unique<XoDbDictionary>())->id();
    // The index is the value of XoDbTable, which tableId relies on.
    for (size_t i = 0; i < std::size(parts.tables); ++i)
        parts.tables[i] = addTo(drawing, {}, std::make_unique<XoDbSymbolTable>(static_cast<XoDbTable>(i)))->id();

    addRecord<XoDbLinetypeTableRecord>(drawing, XoDbTable::Linetypes, L"ByBlock");
    addRecord<XoDbLinetypeTableRecord>(drawing, XoDbTable::Linetypes, L"ByLayer");
    const XoDbObjectId continuous = addRecord<XoDbLinetypeTableRecord>(drawing, XoDbTable::Linetypes, L"Continuous");
    const XoDbObjectId layer = addRecord<XoDbLayerTableRecord>(drawing, XoDbTable::Layers, L"0");
    XoDbWriteScope<XoDbLayerTableRecord>(layer)->setLinetypeId(continuous);
    const XoDbObjectId textStyle = addRecord<XoDbTextStyleTableRecord>(drawing, XoDbTable::TextStyles, L"Standard");
    const XoDbObjectId dimensionStyle =
        addRecord<XoDbDimensionStyleTableRecord>(drawing, XoDbTable::DimensionStyles, L"Standard");
    addRecord<XoDbRegAppTableRecord>(drawing, XoDbTable::Applications, L"VOLO");
    addRecord<XoDbViewportTableRecord>(drawing, XoDbTable::Viewports, L"*Active");
    drawing.header().setSilently(XoDbSetting::CurrentLayer, layer);
    drawing.header().setSilently(XoDbSetting::CurrentTextStyle, textStyle);
    drawing.header().setSilently(XoDbSetting::CurrentDimensionStyle, dimensionStyle);

    xodbAddMissingDictionaries(drawing);
    addEntry(drawing.dictionaryId(XoDbHostDictionary::PlotStyleNames), L"Normal",
             std::make_unique<XoDbPlotStylePlace>());
    constexpr const wchar_t* kVisualStyles[] = {L"2D Wireframe",      L"3D Wireframe", L"Hidden",    L"Shaded",
                                                L"Shaded with edges", L"Realistic",    L"Conceptual"};
    for (size_t i = 0; i < std::size(kVisualStyles); ++i) {
        auto style = std::make_unique<XoDbVisualStyle>();
        // The names above must follow the order of the type constants, which are consecutive from
        // k2dWireframe: "Hidden", at index 2, gets k2dWireframe + 2.
        style->setType(XoGiVisualStyle::k2dWireframe + static_cast<int>(i));
        addEntry(drawing.dictionaryId(XoDbHostDictionary::VisualStyles), kVisualStyles[i], std::move(style));
    }
    auto& scales = *parts.contexts.contextCollection(xodbAnnotationScaleCollectionName);
    // Must come before find(), which looks for 1:1 among the scales added here.
    scales.addAllCommon();
    drawing.header().setSilently(XoDbSetting::AnnotationScale, scales.find(L"1:1"));
    xodbMakeFirstLayouts(drawing);
}

// The database passed on is still being constructed and its `m_parts` is not set yet. The
// constructors of these members may keep the reference, but must not reach for other parts through
// it.
XoDbDatabase::Parts::Parts(XoDbDatabase& database, uint32_t number)
    : number(number),
      objects(database),
      header(database),
      spaces(database),
      journal(database),
      transactions(journal),
      blockReferences(database),
      contexts(database) {}

XoDbDatabase::XoDbDatabase(XoDbDatabaseOptions options)
    : m_parts(std::make_unique<Parts>(*this, static_cast<uint32_t>(drawings().byNumber.size()))) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // Its reactors must all be there.
    // The number given to Parts was the size of this list, so the drawing must be entered before
    // another one is made. The first drawing gets 1, behind the null entry. This also has to
    // precede the filling, since ids find their drawing by number.
    drawings().byNumber.push_back(this);
    drawings().living.push_back(this);
    if (options.defaultContents)
        xodbFillNewDrawing(*this);
    // The initial contents do not count as a change. The journal records only from here on, so
    // undo cannot take away layer 0 or the tables.
    parts().isModified = false;
    parts().journal.setRecording(!options.withoutDocument);
    // Comes last, so that listeners meet a drawing with its contents and settings in place.
    xodbEventSink()->databaseConstructed(this);
}

// Everybody is told while the drawing is still whole: first the event sink and the reactors, then
// the objects. Only after that are references released, undo steps discarded and objects deleted.
// The number stays valid until the end, so that ids can still be resolved during all of this.
XoDbDatabase::~XoDbDatabase() {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    xodbEventSink()->databaseToBeDestroyed(this);
    parts().reactors.notify([this](XoDbDatabaseReactor& reactor) { reactor.goodbye(this); });
    // All objects say goodbye before the first is deleted, so what they notify can still reach the
    // others. A slot can be without an object.
    objects().forEach([](XoDbHandle, const XoDbObjectSlot& slot) {
        if (slot.object)
            XoDbObjectAccess::notifyGoodbye(*slot.object);
    });
    xodbReleaseReferences(*this);
    parts().journal.forget();
    objects().deleteObjects();
    std::erase(drawings().living, this);
    // The entry remains as null instead of being removed: the numbers of later drawings are their
    // positions here, and ids that outlive this drawing must find nothing.
    drawings().byNumber[number()] = nullptr;
    if (drawings().working == this)
        drawings().working = nullptr;
}

uint32_t XoDbDatabase::number() const {
    return m_parts->number;
}
XoDbObjectTable& XoDbDatabase::objects() const {
    return m_parts->objects;
}
XoDbDrawingHeader& XoDbDatabase::header() {
    return m_parts->header;
}
const XoDbDrawingHeader& XoDbDatabase::header() const {
    return m_parts->header;
}
XoDbSpaces& XoDbDatabase::spaces() const {
    return m_parts->spaces;
}

// ---- files ----

const wchar_t* XoDbDatabase::getFilename() const {
    return parts().fileName.c_str();
}
void XoDbDatabase::setFilename(const wchar_t* name) {
    parts().fileName = name ? name : L"";
}
int XoDbDatabase::originalFileVersion() const {
    return parts().originalFileVersion;
}
bool XoDbDatabase::hasBeenSaved() const {
    return parts().hasBeenSaved;
}
bool XoDbDatabase::isReading() const {
    return parts().isReading;
}
bool XoDbDatabase::keepsStoredPreview() const {
    return parts().keepsStoredPreview;
}
void XoDbDatabase::keepStoredPreview(bool keep) {
    parts().keepsStoredPreview = keep;
}
XoDbFileProperties& XoDbDatabase::fileProperties() {
    return parts().properties;
}

// ---- references ----

XoDbObjectId XoDbDatabase::xrefBlockId() const {
    // Several blocks can show this drawing, and the first that is not erased stands for them. The
    // id is null if there is none.
    for (const XoDbObjectId block : parts().shownBy)
        if (!block.isErased())
            return block;
    return {};
}
// `root` is null in a drawing that is no external reference; such a drawing is its own root.
XoDbDatabase* XoDbDatabase::rootDatabase() const {
    return parts().root ? parts().root : const_cast<XoDbDatabase*>(this);
}

// ---- annotation scale ----

XoDbAnnotationScale* XoDbDatabase::cannoscale() const {
    return XoDbObjectAccess::peek<XoDbAnnotationScale>(header().id(XoDbSetting::AnnotationScale));
}
ErrorStatus XoDbDatabase::setCannoscale(const XoDbAnnotationScale* scale, bool isInitializing) {
    if (!scale)
        return ErrorStatus::MissingArgument;
    // The flag is meant for code that runs within header().set, and is cleared whether or not that
    // succeeds.
    parts().isInitializingScale = isInitializing;
    const auto status = header().set(XoDbSetting::AnnotationScale, scale->id());
    parts().isInitializingScale = false;
    return status;
}

// ---- objects ----

ErrorStatus XoDbDatabase::addObject(XoDbObject* object, XoDbObjectId owner, XoDbObjectId& id) {
    if (!object)
        return ErrorStatus::MissingArgument;
    // If placing fails, `id` is untouched, nothing is announced and the caller still owns the
    // object. After success the object is still open, and the caller closes it, as addTo does.
    if (const auto status = XoDbObjectAccess::place(*this, *object, owner); status != ErrorStatus::Ok)
        return status;
    // Set before the announcement, so that the caller's variable is already valid while reactors
    // run.
    id = object->id();
    XoDbObjectAccess::announce(*object);
    return ErrorStatus::Ok;
}

XoDbObjectId XoDbDatabase::idOfHandle(XoDbHandle handle) const {
    return objects().find(handle) ? XoDbObjectId(number(), handle) : XoDbObjectId();
}

XoDbObjectId XoDbDatabase::tableId(XoDbTable table) const {
    return parts().tables[static_cast<size_t>(table)];
}
XoDbObjectId XoDbDatabase::rootDictionaryId() const {
    return parts().rootDictionary;
}

// Looked up by key at each call instead of being stored, so it follows changes to the root
// dictionary. A null id tells xodbAddMissingDictionaries what to create.
XoDbObjectId XoDbDatabase::dictionaryId(XoDbHostDictionary dictionary) const {
    XoDbObjectId id;
    if (const auto* root = XoDbObjectAccess::peek<XoDbDictionary>(parts().rootDictionary))
        root->find(xodbDictionaryKey(dictionary), id);
    return id;
}

XoDbObjectId XoDbDatabase::modelSpaceId() const {
    return xodbFindRecord(*this, XoDbTable::Blocks, L"*Model_Space");
}
XoDbObjectId XoDbDatabase::paperSpaceId() const {
    return xodbFindRecord(*this, XoDbTable::Blocks, L"*Paper_Space");
}

void XoDbDatabase::forEachObject(const XoRxClass* objectClass, const std::function<void(XoDbObjectId)>& call) const {
    objects().forEach([&](XoDbHandle handle, const XoDbObjectSlot& slot) {
        // The class comes from the slot, so objects are not opened for this test.
        if (!slot.has(XoDbObjectSlot::kErased) && slot.record->isDerivedFrom(objectClass))
            call(XoDbObjectId(number(), handle));
    });
}

XoDbObjectIdArray XoDbDatabase::openObjects() const {
    XoDbObjectIdArray open;
    objects().forEach([&](XoDbHandle handle, const XoDbObjectSlot& slot) {
        if (slot.has(XoDbObjectSlot::kWriting) || slot.readers > 0)
            open.push_back(XoDbObjectId(number(), handle));
    });
    return open;
}

// The map counts instances under their own class, so those of derived classes must be added up:
// two derived classes with 3 and 2 instances give 5.
int XoDbDatabase::dbInstanceCount(const XoRxClass* objectClass) const {
    int count = 0;
    for (const auto& [record, instances] : parts().instances)
        count += record->isDerivedFrom(objectClass) ? instances : 0;
    return count;
}

// Unlike dbInstanceCount, this concerns only the class itself and not those derived from it. A
// class without a count, or with 0, gives NotApplicable and no record in the journal.
ErrorStatus XoDbDatabase::clearDbInstanceCount(const XoRxClass* objectClass) {
    const auto at = parts().instances.find(objectClass);
    if (at == parts().instances.end() || at->second == 0)
        return ErrorStatus::NotApplicable;
    // Must precede the reset, because undo adds the recorded number back: a count of 4 becomes 0,
    // and undo adds 4. The journal is that of the root, which external references share.
    rootDatabase()->parts().journal.recordClassCount(*this, const_cast<XoRxClass*>(objectClass), at->second);
    at->second = 0;
    return ErrorStatus::Ok;
}

bool XoDbDatabase::isInHatchContourCalculation() const {
    return parts().isInHatchContourCalculation;
}
void XoDbDatabase::setInHatchContourCalculation(bool isCalculating) {
    parts().isInHatchContourCalculation = isCalculating;
}

// ---- changes ----

void XoDbDatabase::addReactor(XoDbDatabaseReactor* reactor) {
    parts().reactors.add(reactor);
}
void XoDbDatabase::removeReactor(XoDbDatabaseReactor* reactor) {
    parts().reactors.remove(reactor);
}
ChangeJournal* XoDbDatabase::journal() const {
    return &parts().journal;
}
// An external reference uses the manager of its root, so that one transaction covers changes to
// both.
XoDbTransactionManager* XoDbDatabase::transactionManager() const {
    return &rootDatabase()->parts().transactions;
}
bool XoDbDatabase::isModified() const {
    return parts().isModified;
}
void XoDbDatabase::setModified(bool isModified) {
    parts().isModified = isModified;
}
// Marks can be nested. popDbmod brings back the flag as it was at the matching push, whatever has
// set it in between, and does nothing without a mark.
void XoDbDatabase::pushDbmod() {
    parts().modifiedMarks.push_back(parts().isModified);
}
void XoDbDatabase::popDbmod() {
    if (parts().modifiedMarks.empty())
        return;
    parts().isModified = parts().modifiedMarks.back();
    parts().modifiedMarks.pop_back();
}

// ---- all drawings ----

XoDbDatabase* xodbDrawingByNumber(uint32_t number) {
    // Null for 0, for numbers not given out yet and for drawings that have been destroyed.
    const auto& all = drawings().byNumber;
    return number < all.size() ? all[number] : nullptr;
}

XoDbDatabase* xodbWorkingDatabase() {
    return drawings().working;
}
void xodbSetWorkingDatabase(XoDbDatabase* database) {
    drawings().working = database;
}
// This is the list itself, which changes whenever a drawing is made or destroyed. A caller that
// does so while going through it needs a copy.
const std::vector<XoDbDatabase*>& xodbLivingDatabases() {
    return drawings().living;
}

bool xodbUnitsFactor(int from, int to, double& factor) {
    const auto inMillimetres = [](int units) {
        switch (units) {
            case XoDbUnits::Inches:
                return 25.4;
            case XoDbUnits::Feet:
                return 304.8;
            case XoDbUnits::Millimetres:
                return 1.0;
            case XoDbUnits::Centimetres:
                return 10.0;
            case XoDbUnits::Decimetres:
                return 100.0;
            case XoDbUnits::Metres:
                return 1000.0;
            default:
                return 0.0;
        }
    };
    if (inMillimetres(from) == 0 || inMillimetres(to) == 0)
        return false;
    factor = inMillimetres(from) / inMillimetres(to);
    return true;
}

// ---- ids ----

std::wstring XoDbHandle::text() const {
    // 64 bits take at most 16 hexadecimal digits, so these and the terminator fit. There are no
    // leading zeros: 255 becomes "FF".
    wchar_t digits[20];
    std::swprintf(digits, std::size(digits), L"%llX", static_cast<unsigned long long>(m_value));
    return digits;
}

XoDbHandle XoDbHandle::fromText(const std::wstring& text) {
    // Checked beforehand because wcstoull would also accept blanks, a sign or "0x", and would stop
    // silently at the first wrong character. "1F" gives 31, while "0x1F" and texts of more than 16
    // digits give the null handle.
    const bool isHandle =
        !text.empty() && text.size() <= 16 && text.find_first_not_of(L"0123456789ABCDEFabcdef") == std::wstring::npos;
    return XoDbHandle(isHandle ? std::wcstoull(text.c_str(), nullptr, 16) : 0);
}

constexpr int kDeepestOwner = 1000;  // a damaged file can contain objects that own each other

bool XoDbObjectId::isValid() const {
    return XoDbObjectAccess::slotOf(*this) != nullptr;
}

// An id that leads to no object counts as erased. With `throughOwners`, so does an object that is
// not erased itself but lies in something that is, such as an entity in an erased block.
bool XoDbObjectId::isErased(bool throughOwners) const {
    const XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(*this);
    if (!slot || slot->has(XoDbObjectSlot::kErased))
        return true;
    XoDbObjectId id = *this;
    // Climbs until an owner id is null. The limit ends the walk if owners form a circle, and the
    // object then counts as not erased.
    for (int depth = 0; throughOwners && !id.isNull() && depth < kDeepestOwner; ++depth) {
        const XoDbObject* object = XoDbObjectAccess::peek(id);
        if (!object || object->isErased())
            return true;
        id = object->ownerId();
    }
    return false;
}

XoDbDatabase* XoDbObjectId::database() const {
    // The check for validity makes this null also when the drawing exists but has no such object.
    return isValid() ? xodbDrawingByNumber(drawingNumber()) : nullptr;
}
XoRxClass* XoDbObjectId::runtimeClass() const {
    const XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(*this);
    return slot ? slot->record : nullptr;
}

bool XoDbObjectId::isKindOf(const XoRxClass* wanted) const {
    const XoRxClass* const own = runtimeClass();
    return own && own->isDerivedFrom(wanted);
}

// ---- for documents ----

namespace {

// The sizes of a new dimension style are in inches.
void useMillimetresInDimensions(XoDbDatabase& drawing) {
    XoDbDimensionData data;
    data.rowIncrement = 3.75;
    data.textHeight = data.arrowSize = 2.5;
    data.gap = data.extensionOffset = 0.625;
    data.extensionBeyond = 1.25;
    // The constructor has already turned recording on. Without this, undo in a new drawing could
    // bring back the sizes in inches.
    const XoUnrecorded unrecorded(*drawing.journal());
    if (const XoDbWriteScope<XoDbDimensionStyleTableRecord> style(
            drawing.header().id(XoDbSetting::CurrentDimensionStyle));
        style)
        style->setData(data);
    drawing.header().set(XoDbSetting::DimensionRowIncrement, data.rowIncrement);
    // The changes above belong to the making of the drawing, which must not appear modified
    // because of them.
    drawing.setModified(false);
}

// Gives documents access to drawings. The caller of newDatabase owns the result.
class DatabaseFactory : public XoDatabaseFactory {
public:
    XoDbDatabase* newDatabase(bool withContents, bool metric) override {
        auto* made = new XoDbDatabase({.defaultContents = withContents});
        // Set even without contents, so that an empty drawing also has its units. `metric` is
        // stored as 1 or 0.
        made->header().setSilently(XoDbSetting::Measurement, int64_t{metric});
        made->header().setSilently(XoDbSetting::InsertionUnits,
                                   int64_t{metric ? XoDbUnits::Millimetres : XoDbUnits::Inches});
        if (withContents && metric)
            useMillimetresInDimensions(*made);
        return made;
    }
    ErrorStatus read(XoDbDatabase* database, const wchar_t* file) override {
        if (!database)
            return ErrorStatus::NoDatabase;
        auto status = database->readDwgFile(file);  // the document locks the file itself
        // Only this status leads to a second attempt, with the file read as DXF; other errors are
        // returned at once. Reading DXF must not leave the drawing marked as modified.
        if (status == ErrorStatus::DamagedDrawing) {
            status = database->dxfIn(file);
            database->setModified(false);
        } else if (status == ErrorStatus::Ok)
            status = database->closeInput();  // finds damage now, not after hours of work that then can't be saved
        // External references are resolved only after the drawing itself was read without error.
        return status == ErrorStatus::Ok ? xoedXrefResolve(database) : status;
    }
    ErrorStatus save(XoDbDatabase* database, const wchar_t* file) override {
        return database ? database->saveAs(file, true) : ErrorStatus::NoDatabase;
    }
    std::vector<XoDbDatabase*> living() override { return xodbLivingDatabases(); }
};

std::vector<XoDbRecover*>& recoverHooks() {
    static std::vector<XoDbRecover*> hooks;
    return hooks;
}
// The hooks are objects of the libraries that registered them, and a pointer left in the list
// would outlive its library.
const XoRxLeftoverCheck kForgetsRecoverHooks(L"a recovery hook", [](const XoRxLibraryRange& library) {
    return library.eraseFrom(recoverHooks());
});

}  // namespace

XoDatabaseFactory* xodbDatabaseFactory() {
    static DatabaseFactory factory;
    return &factory;
}

// Each callback object has at most one hook, so a new one replaces the former. Null only removes
// it.
void XoDbRecoverCallBack::registerHook(XoDbRecover* hook) {
    unregisterHook();
    if ((m_hook = hook))
        recoverHooks().push_back(hook);
}
void XoDbRecoverCallBack::unregisterHook() {
    // Clearing `m_hook` in the same step makes a second call harmless: it looks for null, which
    // registerHook never puts into the list.
    std::erase(recoverHooks(), std::exchange(m_hook, nullptr));
}
const std::vector<XoDbRecover*>& xodbRecoverHooks() {
    return recoverHooks();
}
