/*
 * Keeps the named records of a drawing in tables, one for each kind, and loads linetypes from text
 * files. A table holds the ids of its records in a list and finds them through an index by name,
 * which is built on first use and must follow each change of a name. A record reaches its table
 * through its owner id. A new record gets its name first and is then passed to add, which places
 * it in the drawing, lists it and indexes it. Setters check their input before they change
 * anything, and fileIn reads values in the order in which fileOut writes them.
 */
#include "host/db/tables/SymbolTables.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/tables/ViewRecords.h"
#include "host/rx/ResultBuffer.h"
#include "system/files/Path.h"
#include "system/objects/FlagScope.h"
#include "system/process/Settings.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbSymbolTableRecord, XoDbObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbSymbolTable, XoDbObject, &xorxMake<XoDbSymbolTable>, L"TABLE")
XO_HOST_CLASS_BODY(XoDbLayerTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbLayerTableRecord>, L"LAYER")
XO_HOST_CLASS_BODY(XoDbLinetypeTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbLinetypeTableRecord>, L"LTYPE")
XO_HOST_CLASS_BODY(XoDbRegAppTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbRegAppTableRecord>, L"APPID")
XO_HOST_CLASS_BODY(XoDbUcsTableRecord, XoDbSymbolTableRecord, &xorxMake<XoDbUcsTableRecord>, L"UCS")

namespace {

// What differs between the kinds of table. `reserved` lists the names whose records can't be
// erased or renamed, except for upper and lower case.
struct TableRow {
    XoDbTable table;
    const wchar_t* name;  // the name for xodbTblSearch
    XoRxClass* (*recordClass)();
    std::initializer_list<const wchar_t*> reserved;
};
// The rows must stand in the order of the values of XoDbTable, because rowOf uses the value as an
// index and doesn't compare `table`.
const TableRow kTables[] = {
    {XoDbTable::Blocks, L"BLOCK", &XoDbBlockTableRecord::desc, {}},
    {XoDbTable::Layers, L"LAYER", &XoDbLayerTableRecord::desc, {L"0"}},
    {XoDbTable::Linetypes, L"LTYPE", &XoDbLinetypeTableRecord::desc, {L"ByBlock", L"ByLayer", L"Continuous"}},
    {XoDbTable::TextStyles, L"STYLE", &XoDbTextStyleTableRecord::desc, {L"Standard"}},
    {XoDbTable::DimensionStyles, L"DIMSTYLE", &XoDbDimensionStyleTableRecord::desc, {L"Standard"}},
    {XoDbTable::Applications, L"APPID", &XoDbRegAppTableRecord::desc, {L"VOLO"}},
    {XoDbTable::Views, L"VIEW", &XoDbViewTableRecord::desc, {}},
    {XoDbTable::Ucs, L"UCS", &XoDbUcsTableRecord::desc, {}},
    {XoDbTable::Viewports, L"VPORT", &XoDbViewportTableRecord::desc, {L"*Active"}},
};
const TableRow& rowOf(XoDbTable table) {
    return kTables[static_cast<size_t>(table)];
}

bool canBeginWithStar(const XoDbSymbolTableRecord& record) {
    return record.isKindOf(XoDbBlockTableRecord::desc()) || record.isKindOf(XoDbViewportTableRecord::desc());
}

}  // namespace

// ---- records ----

XoDbSymbolTable* XoDbSymbolTableRecord::table() const {
    // Null while the record is in no table, so callers have to test it.
    return XoDbObjectAccess::peek<XoDbSymbolTable>(ownerId());
}

bool XoDbSymbolTableRecord::isDependent() const {
    return m_name.find(L'|') != std::wstring::npos;
}

ErrorStatus XoDbSymbolTableRecord::setName(const wchar_t* name) {
    if (!name || !*name)
        return ErrorStatus::InvalidInput;
    std::wstring_view checked = name;
    // The star is refused by the check of the name, so it is taken off first: "*Active" is checked
    // as "Active". A lone "*" keeps its star and fails.
    if (checked.size() > 1 && checked.front() == L'*' && canBeginWithStar(*this))
        checked.remove_prefix(1);
    const XoDbDatabase* drawing = database();
    const bool extendedNames = !drawing || drawing->header().integer(XoDbSetting::ExtendedNames) != 0;
    // A name that stays the same isn't checked, so a record whose name breaks the rules can still
    // be given that name again. A bar is allowed only if the present name has one, so an ordinary
    // record can't become dependent here.
    if (m_name != name &&
        xodbCheckSymbolName(std::wstring(checked), isDependent(), extendedNames) != XoDbNameProblem::None)
        return ErrorStatus::InvalidInput;
    const XoDbSymbolTable* owner = table();
    if (owner && isDependent() && m_name != name)
        return ErrorStatus::InvalidInput;  // its reference finds it by its name
    // A reserved name may change its case only: "Standard" can become "STANDARD", but not "Main".
    if (isReserved() && !xoEqualNoCase(m_name, name))
        return ErrorStatus::NotApplicable;
    XoDbObjectId taken;
    // Viewport records may share a name, so they skip this test. Comparing with id() lets a record
    // pass when the name found is its own.
    if (owner && owner->kind() != XoDbTable::Viewports && owner->find(name, taken) == ErrorStatus::Ok && taken != id())
        return ErrorStatus::DuplicateRecordName;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        setNameUnchecked(name);
    return status;
}

// For callers that have done the checks themselves. The name must be set before reindex, which
// compares it with the one in the index.
void XoDbSymbolTableRecord::setNameUnchecked(const std::wstring& name) {
    m_name = name;
    reindex();
}

void XoDbSymbolTableRecord::reindex() const {
    XoDbSymbolTable* owner = table();
    // A record that the index doesn't hold needs no renaming: index() or add() will take the name
    // from the record itself.
    const std::wstring* indexed = owner ? owner->m_byName.keyOf(id()) : nullptr;
    if (indexed && *indexed != m_name)
        owner->m_byName.rename(id(), m_name);
}

bool XoDbSymbolTableRecord::isReserved() const {
    const auto* block = xoCast<XoDbBlockTableRecord>(this);
    const XoDbSymbolTable* owner = table();
    // In a table, the block of a layout is reserved whatever its name. Outside a table nothing is
    // reserved, so this returns false there.
    if (!owner || (block && block->isLayout()))
        return owner != nullptr;
    const auto& reserved = rowOf(owner->kind()).reserved;
    return std::any_of(reserved.begin(), reserved.end(),
                       [&](const wchar_t* name) { return xoEqualNoCase(name, m_name); });
}

ErrorStatus XoDbSymbolTableRecord::subErase(bool erasing) {
    const auto* block = xoCast<XoDbBlockTableRecord>(this);
    // A block is kept by its layout for as long as that isn't erased. Other records are kept by a
    // reserved name or by the header of the drawing, for example as the current layer. Taking back
    // an erase passes, because `erasing` is then false.
    const bool isNeeded = block ? !block->layoutId().isErased() : isReserved() || database()->header().names(id());
    return erasing && isNeeded ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

ErrorStatus XoDbSymbolTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    return filer->writeString(m_name);
}

ErrorStatus XoDbSymbolTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    // Its table and its reference find a record by its name, so only undo gives it another one.
    std::wstring name = m_name;
    // The name is read even if it is then dropped. Otherwise the next value would be read from the
    // wrong place.
    filer->readString(name);
    if (!isPersistent() || filer->kind() == XoDbDwgFiler::kUndoFiler)
        m_name = std::move(name);
    return filer->status();
}

// ---- tables ----

XoRxClass* XoDbSymbolTable::recordClass() const {
    return rowOf(m_kind).recordClass();
}

void XoDbSymbolTable::index() const {
    // Runs again after fileIn has cleared the flag. It is const because a mere search may have to
    // build the index.
    xoDoOnce(m_isIndexed, [this] {
        m_byName.clear();
        m_byName.reserve(m_records.size());
        for (const XoDbObjectId id : m_records)
            if (const auto* record = XoDbObjectAccess::peekOwn<XoDbSymbolTableRecord>(id))
                m_byName.add(record->m_name, id);
    });
}

ErrorStatus XoDbSymbolTable::find(const wchar_t* name, XoDbObjectId& id) const {
    index();
    // A null name counts as not found. On failure `id` keeps its value, and xodbFindRecord relies
    // on that to return a null id.
    const XoDbObjectId found = name ? m_byName.find(name) : XoDbObjectId();
    if (found.isNull())
        return ErrorStatus::KeyNotFound;
    id = found;
    return ErrorStatus::Ok;
}

bool XoDbSymbolTable::has(const wchar_t* name) const {
    XoDbObjectId id;
    return find(name, id) == ErrorStatus::Ok;
}

std::wstring XoDbSymbolTable::freeAnonymousName(const std::wstring& stem) {
    // One counter serves all stems and only goes up, so numbers aren't tried twice. With the
    // counter at 4, the stem "*U" gives "*U5", or "*U6" if "*U5" is taken, and a stem "*D" goes on
    // from there.
    for (;;)
        if (std::wstring name = stem + std::to_wstring(++m_lastAnonymous); !has(name.c_str()))
            return name;
}

// Puts a new record that has a name into the table. If it fails, the record isn't listed and still
// belongs to the caller.
ErrorStatus XoDbSymbolTable::add(XoDbSymbolTableRecord* record, XoDbObjectId& id) {
    if (!record)
        return ErrorStatus::MissingArgument;
    if (!isPersistent())
        return ErrorStatus::NoDatabase;
    if (!record->isKindOf(recordClass()))
        return ErrorStatus::WrongClass;
    if (record->m_name.empty() || record->isPersistent())
        return ErrorStatus::InvalidInput;
    // A block name of a star and one more character is only a stem, to which a number is added
    // below. A longer one such as "*U7" is taken as it is and must be free.
    const bool isAnonymous = m_kind == XoDbTable::Blocks && record->m_name.size() == 2 && record->m_name[0] == L'*';
    if (!isAnonymous && m_kind != XoDbTable::Viewports && has(record->m_name.c_str()))
        return ErrorStatus::DuplicateRecordName;
    if (const auto status = assertWritable(false); status != ErrorStatus::Ok)
        return status;
    // Done only once the table is writable, so that a refused call uses up no number.
    if (isAnonymous)
        record->m_name = freeAnonymousName(record->m_name);
    // The test for duplicates may have been skipped, so the index may not exist yet. Built now, it
    // holds the earlier records and gets the new one exactly once, below.
    index();
    if (const auto status = XoDbObjectAccess::place(*database(), *record, this->id()); status != ErrorStatus::Ok)
        return status;
    // The id comes from place, so the list and the index can only be filled after it.
    m_records.append(record->id());
    m_byName.add(record->m_name, record->id());
    id = record->id();
    // Comes last, so that code which reacts to the new record already finds it in the table.
    XoDbObjectAccess::announce(*record);
    return ErrorStatus::Ok;
}

XoDbObjectIdArray XoDbSymbolTable::records() const {
    XoDbObjectIdArray live;
    live.reserve(m_records.size());
    // Erased records stay in m_records, where they are found again if the erase is taken back, so
    // they have to be left out here.
    for (const XoDbObjectId id : m_records)
        if (!id.isErased())
            live.push_back(id);
    return live;
}

ErrorStatus XoDbSymbolTable::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeInt8(static_cast<int8_t>(m_kind));
    // Undo doesn't need the list: records are only added, and erased ones stay in it.
    return filer->writeIds(XoDbReferenceKind::SoftOwner,
                           filer->kind() == XoDbDwgFiler::kUndoFiler ? XoDbObjectIdArray() : records());
}

ErrorStatus XoDbSymbolTable::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    // Reads into local variables first, so damaged data changes neither the kind nor the list of
    // the table.
    int8_t kind = 0;
    XoDbObjectIdArray records;
    filer->readInt8(kind);
    filer->readIds(XoDbReferenceKind::SoftOwner, records);
    // rowOf uses the kind as an index without testing it, so a value out of range must be stopped
    // here.
    if (kind < 0 || kind >= static_cast<int8_t>(XoDbTable::Count))
        filer->setStatus(ErrorStatus::DamagedDrawing);
    if (filer->status() != ErrorStatus::Ok)
        return filer->status();
    m_kind = static_cast<XoDbTable>(kind);
    // For undo, fileOut writes an empty list. Taking it over would empty the table.
    if (filer->kind() == XoDbDwgFiler::kUndoFiler)
        return ErrorStatus::Ok;
    m_records = std::move(records);
    // The index still describes the old list, so the next search has to build it again.
    m_isIndexed = false;
    return ErrorStatus::Ok;
}

// ---- layers ----

std::wstring XoDbLayerTableRecord::plotStyleName() const {
    // An erased plot style, or a layer outside a drawing, leads to a null id and so to "Normal",
    // as does a style that the dictionary has no name for.
    const auto* owner = XoDbObjectAccess::peek<XoDbDictionary>(
        m_plotStyle.isErased() ? XoDbObjectId()
        : database()           ? database()->dictionaryId(XoDbHostDictionary::PlotStyleNames)
                               : XoDbObjectId());
    const std::wstring name = owner ? owner->nameOf(m_plotStyle) : std::wstring();
    return name.empty() ? L"Normal" : name;
}

ErrorStatus XoDbLayerTableRecord::setOff(bool isOff) {
    return assign(m_isOff, isOff);
}
ErrorStatus XoDbLayerTableRecord::setFrozen(bool isFrozen) {
    // The current layer can't be frozen, but it can be thawed, and setOff does accept it.
    if (isFrozen && database() && database()->header().id(XoDbSetting::CurrentLayer) == id())
        return ErrorStatus::NotApplicable;
    return assign(m_isFrozen, isFrozen);
}
ErrorStatus XoDbLayerTableRecord::setLocked(bool isLocked) {
    return assign(m_isLocked, isLocked);
}
ErrorStatus XoDbLayerTableRecord::setPlottable(bool isPlottable) {
    return assign(m_isPlottable, isPlottable);
}
ErrorStatus XoDbLayerTableRecord::setFrozenInNewViewports(bool isFrozen) {
    return assign(m_isFrozenInNewViewports, isFrozen);
}
ErrorStatus XoDbLayerTableRecord::setColor(const XoCmColor& color) {
    // Objects with the color ByLayer take theirs from the layer, so the layer itself needs a real
    // color.
    return color.isByLayer() || color.isByBlock() ? ErrorStatus::InvalidInput : assign(m_color, color);
}
ErrorStatus XoDbLayerTableRecord::setLinetypeId(XoDbObjectId linetype) {
    return assign(m_linetype, linetype);
}
ErrorStatus XoDbLayerTableRecord::setLineweight(int lineweight) {
    // -3 is the only negative value that passes: -1 is refused, 0 is accepted.
    return lineweight < 0 && lineweight != -3 ? ErrorStatus::InvalidInput : assign(m_lineweight, lineweight);
}
ErrorStatus XoDbLayerTableRecord::setPlotStyleName(const wchar_t* name) {
    // A layer that isn't in a drawing yet looks the name up in the working drawing. Without any
    // drawing the result is KeyNotFound.
    const XoDbDatabase* drawing = database() ? database() : xodbWorkingDatabase();
    const auto* names =
        drawing ? XoDbObjectAccess::peek<XoDbDictionary>(drawing->dictionaryId(XoDbHostDictionary::PlotStyleNames))
                : nullptr;
    XoDbObjectId id;
    const auto status = names ? names->find(name, id) : ErrorStatus::KeyNotFound;
    return status != ErrorStatus::Ok ? status : assign(m_plotStyle, id);
}
ErrorStatus XoDbLayerTableRecord::setMaterialId(XoDbObjectId material) {
    return assign(m_material, material);
}
ErrorStatus XoDbLayerTableRecord::setDescription(const wchar_t* description) {
    return assign(m_description, description ? description : L"");
}

ErrorStatus XoDbLayerTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbSymbolTableRecord::fileOut(filer);
    // The values carry no labels. A flag added or moved here has to be added or moved at the same
    // place in fileIn.
    for (const bool flag : {m_isOff, m_isFrozen, m_isLocked, m_isPlottable, m_isFrozenInNewViewports})
        filer->writeBool(flag);
    filer->writeColor(m_color);
    filer->writeInt16(m_lineweight);
    filer->writeString(m_description);
    filer->writeHardPointerId(m_linetype);
    filer->writeHardPointerId(m_plotStyle);
    return filer->writeHardPointerId(m_material);
}

ErrorStatus XoDbLayerTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbSymbolTableRecord::fileIn(filer);
    for (bool* flag : {&m_isOff, &m_isFrozen, &m_isLocked, &m_isPlottable, &m_isFrozenInNewViewports})
        filer->readBool(*flag);
    filer->readColor(m_color);
    filer->readInt16(m_lineweight);
    filer->readString(m_description);
    filer->readHardPointerId(m_linetype);
    filer->readHardPointerId(m_plotStyle);
    return filer->readHardPointerId(m_material);
}

// ---- linetypes and coordinate systems ----

double XoDbLinetypeTableRecord::patternLength() const {
    double length = 0;
    // Gaps are negative, so their size is added: 0.5, -0.25, 0, -0.25 gives 1.
    for (const double dash : m_dashes)
        length += std::fabs(dash);
    return length;
}
ErrorStatus XoDbLinetypeTableRecord::setDescription(const wchar_t* description) {
    return assign(m_description, description ? description : L"");
}
ErrorStatus XoDbLinetypeTableRecord::setDashes(const std::vector<double>& dashes) {
    return assign(m_dashes, dashes);
}

ErrorStatus XoDbLinetypeTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbSymbolTableRecord::fileOut(filer);
    filer->writeString(m_description);
    filer->writeCount(m_dashes.size());
    for (const double dash : m_dashes)
        filer->writeDouble(dash);
    return filer->status();
}

ErrorStatus XoDbLinetypeTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbSymbolTableRecord::fileIn(filer);
    size_t count = 0;
    filer->readString(m_description);
    filer->readCount(count);
    // Drops the dashes held before, so that the list has exactly the number of entries that was
    // filed.
    m_dashes.assign(count, 0);
    for (double& dash : m_dashes)
        filer->readDouble(dash);
    return filer->status();
}

ErrorStatus XoDbUcsTableRecord::set(const XoGePoint3d& origin, const XoGeVector3d& xAxis, const XoGeVector3d& yAxis) {
    // Axes that are zero or parallel span no plane. Others are stored with length 1 but keep their
    // angle: (2,0,0) and (0,3,0) become (1,0,0) and (0,1,0).
    if (xAxis.isZeroLength() || yAxis.isZeroLength() || xAxis.isParallelTo(yAxis))
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_origin = origin;
        m_xAxis = xAxis.normal();
        m_yAxis = yAxis.normal();
    }
    return status;
}

ErrorStatus XoDbUcsTableRecord::fileOut(XoDbDwgFiler* filer) const {
    XoDbSymbolTableRecord::fileOut(filer);
    filer->writePoint3d(m_origin);
    filer->writeVector3d(m_xAxis);
    return filer->writeVector3d(m_yAxis);
}

ErrorStatus XoDbUcsTableRecord::fileIn(XoDbDwgFiler* filer) {
    XoDbSymbolTableRecord::fileIn(filer);
    filer->readPoint3d(m_origin);
    filer->readVector3d(m_xAxis);
    return filer->readVector3d(m_yAxis);
}

// ---- by name ----

const wchar_t* xodbReservedName(int code) {
    // Other codes give an empty text, not null.
    return code == 0 ? L"ByLayer" : code == 1 ? L"ByBlock" : code == 7 ? L"Default" : L"";
}

// Returns a null id both if the table can't be reached and if it lacks the name.
XoDbObjectId xodbFindRecord(const XoDbDatabase& database, XoDbTable table, const wchar_t* name) {
    XoDbObjectId id;
    if (const auto* found = XoDbObjectAccess::peek<XoDbSymbolTable>(database.tableId(table)))
        found->find(name, id);
    return id;
}

XoDbObjectId xodbLayerId(const XoDbDatabase& database, const wchar_t* name) {
    return xodbFindRecord(database, XoDbTable::Layers, name);
}

std::wstring xodbFreeRecordName(const XoDbDatabase& database, XoDbTable table, const std::wstring& name) {
    // If "Door" and "Door_2" exist, this gives "Door_3". The name isn't held for the caller, so a
    // second call before the record is added returns the same one.
    return xodbNumberedName(
        name, [&](const std::wstring& free) { return xodbFindRecord(database, table, free.c_str()).isNull(); });
}

// Describes a record as a newly made chain of buffers, which passes to the caller. The first
// buffer holds the name of the table and the second that of the record; layers add flags, color
// and linetype.
resbuf* xodbTblSearch(const wchar_t* table, const wchar_t* name) {
    namespace Code = XoDbDxfCode;
    namespace Flag = XoDbDxfFlag::Layer;
    const XoDbDatabase* drawing = xodbWorkingDatabase();
    for (const TableRow& row : kTables) {
        // Rows with another name give null and are passed over, so an unknown table, an unknown
        // record and a null argument all end in the null below.
        const auto* record =
            drawing && table && name && xoEqualNoCase(row.name, table)
                ? XoDbObjectAccess::peek<XoDbSymbolTableRecord>(xodbFindRecord(*drawing, row.table, name))
                : nullptr;
        if (!record)
            continue;
        resbuf* first = xoutNewRb(Code::Start);
        resbuf* last = first;
        // Appends at the end of the chain and returns the new buffer, so the order of the calls is
        // the order of the result.
        const auto add = [&](int type) {
            last->next = xoutNewRb(type);
            return last = last->next;
        };
        first->text = row.name;
        add(Code::Name)->text = record->name();
        if (const auto* layer = xoCast<XoDbLayerTableRecord>(record)) {
            // The factors are bools, so each flag counts fully or not at all, and a layer that is
            // frozen and locked has the sum of both.
            add(Code::Flags)->int16 =
                static_cast<int16_t>(Flag::Frozen * layer->isFrozen() + Flag::Locked * layer->isLocked());
            // A negative color marks a layer that is off: color 7 becomes -7.
            add(Code::Color)->int16 = static_cast<int16_t>(layer->color().colorIndex() * (layer->isOff() ? -1 : 1));
            const auto* linetype = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(layer->linetypeId());
            add(Code::Linetype)->text = linetype ? linetype->name() : L"Continuous";
        }
        return first;
    }
    return nullptr;
}

// ---- linetype files ----

namespace {

// Reads the named file. If there is none, reads the support file of the program with that name.
ErrorStatus readLinetypeFile(const wchar_t* name, std::string& bytes) {
    XoFile file;
    const auto status = xodbReadFile(name, file, XoFileShare::Everything, bytes);
    // Only a missing file leads on to the support folder. Another failure is returned as it is,
    // and an absolute path is tried just once.
    if (status != ErrorStatus::FileNotFound || XoPath::isAbsolute(name))
        return status;
    const std::wstring support = xoFromUtf8(xoSettings().resources) + L"/support/" + name;
    return xodbReadFile(support.c_str(), file, XoFileShare::Everything, bytes);
}

std::vector<std::wstring> splitAt(const std::wstring& text, wchar_t separator) {
    std::vector<std::wstring> parts;
    std::wistringstream stream(text);
    // Empty parts between separators are kept but one after the last separator isn't: "A;;B;"
    // gives "A", "" and "B". An empty text gives no parts.
    for (std::wstring part; std::getline(stream, part, separator);)
        parts.push_back(xoTrimmed(part));
    return parts;
}

// Stores one line of a file, split into name, description and dashes: "DASHED;Long
// dashes;0.5;-0.25" gives the dashes 0.5 and -0.25. The dashes are all read before the drawing is
// touched, so a bad number changes nothing.
ErrorStatus keepLinetype(XoDbDatabase& drawing, const std::vector<std::wstring>& parts) {
    std::vector<double> dashes;
    for (size_t i = 2; i < parts.size(); ++i) {
        wchar_t* end = nullptr;
        dashes.push_back(std::wcstod(parts[i].c_str(), &end));
        // Refuses a part without a number, one with text after it such as "0.5x", and "inf" or
        // "nan", which wcstod accepts.
        if (end == parts[i].c_str() || *end != 0 || !std::isfinite(dashes.back()))
            return ErrorStatus::InvalidInput;
    }
    const XoDbObjectId existing = xodbFindRecord(drawing, XoDbTable::Linetypes, parts[0].c_str());
    // An existing linetype is changed in place, so it keeps its id and whatever refers to it shows
    // the new pattern.
    if (XoDbWriteScope<XoDbLinetypeTableRecord> record(existing); record) {
        record->setDescription(parts.size() > 1 ? parts[1].c_str() : L"");
        return record->setDashes(dashes);
    }
    XoDbWriteScope<XoDbSymbolTable> table(drawing.tableId(XoDbTable::Linetypes));
    if (!table)
        return table.status();
    auto record = std::make_unique<XoDbLinetypeTableRecord>();
    record->setDescription(parts.size() > 1 ? parts[1].c_str() : L"");
    record->setDashes(dashes);
    XoDbObjectId id;
    // The record has no table yet, so setName can't look for duplicates. That is left to add.
    auto status = record->setName(parts[0].c_str());
    if (status == ErrorStatus::Ok)
        status = table->add(record.get(), id);
    // After a successful add the record belongs to the drawing, so the pointer must let go of it
    // before it is closed. On failure the pointer deletes it.
    return status == ErrorStatus::Ok ? record.release()->close() : status;
}

}  // namespace

// Loads the linetype called `name`, or each one in the file if `name` is "*".
ErrorStatus loadLinetypeFile(const wchar_t* name, const wchar_t* file, XoDbDatabase* database) {
    XoDbDatabase* drawing = database ? database : xodbWorkingDatabase();
    if (!drawing)
        return ErrorStatus::NoDatabase;
    std::string bytes;
    if (!name || !file)
        return ErrorStatus::MissingArgument;
    if (const auto status = readLinetypeFile(file, bytes); status != ErrorStatus::Ok)
        return status;
    bool isFound = false;
    for (const std::wstring& line : splitAt(xoFromUtf8(bytes), L'\n')) {
        const std::vector<std::wstring> parts = splitAt(line, L';');
        // Skips empty lines, even for "*". Names match without regard to case.
        if (parts.empty() || parts[0].empty() || (std::wstring_view(name) != L"*" && !xoEqualNoCase(parts[0], name)))
            continue;
        // The first bad line ends the loading, but linetypes from the lines before it stay in the
        // drawing. If a name occurs twice, the later line replaces the earlier one.
        if (const auto status = keepLinetype(*drawing, parts); status != ErrorStatus::Ok)
            return status;
        isFound = true;
    }
    return isFound ? ErrorStatus::Ok : ErrorStatus::NameNotFound;
}
