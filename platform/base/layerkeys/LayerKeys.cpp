/*
 * Puts entities on the layer that belongs to a key, and stores the styles that map keys to layers.
 * applyLayerKey lets the first callback add styles, opens the drawing's current style, looks up
 * the key, offers the layer name to the second callback, and then finds or makes that layer. A key
 * that no style knows serves as the layer name itself. The two callbacks are shared by all
 * drawings. A style keeps its records itself and the rest of its data in the embedded m_imp, and
 * fileOut and fileIn handle both parts in one fixed order.
 */
#include "base/layerkeys/LayerKeys.h"

#include "base/layerkeys/LayerDefaults.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/SymbolTables.h"
#include "host/rx/LibraryRange.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbLayerKeyStyle, ZelDbStyle, xorxMake<ZelDbLayerKeyStyle>, L"ZEL_LAYERKEYSTYLE")

namespace {

// Null means that no callback is set, so calls test the pointers first.
Zel::EnsureLayerKeyStyles ensureStyles = nullptr;
Zel::ResolveLayerKey resolveKey = nullptr;

// Finds the layer, or makes it with the properties of the record.
ErrorStatus layerFor(XoDbDatabase* db, const ZelRmCString& name, const ZelLayerKeyRecord& look, XoDbObjectId& id) {
    // A layer that exists is returned as it is. The look of the record applies only to a layer
    // made below, so changes that a user made to the layer survive.
    id = xodbLayerId(*db, name.c_str());
    if (!id.isNull())
        return ErrorStatus::Ok;
    auto layer = std::make_unique<XoDbLayerTableRecord>();
    if (const ErrorStatus status = layer->setName(name.c_str()); status != ErrorStatus::Ok)
        return status;
    const XoDbOpened<XoDbSymbolTable> layers(db->tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite);
    if (!layers)
        return layers.status();
    if (const ErrorStatus status = layers->add(layer.get(), id); status != ErrorStatus::Ok)
        return status;
    // The unique_ptr owns the record until the table has accepted it, so the early returns above
    // free it. From here on the record is ended with close() and must not be deleted.
    XoDbLayerTableRecord* made = layer.release();
    made->setColor(look.color);
    made->setLineweight(look.lineweight);
    made->setLinetypeId(Zel::findOrLoadLinetype(*db, look.linetype));
    if (!look.plotStyle.isEmpty())
        made->setPlotStyleName(look.plotStyle.c_str());  // has no effect if the drawing lacks the plot style
    return made->close();
}

// Gets the style's layer for the key, after the callback could change its name.
ErrorStatus resolve(XoDbDatabase* db, ZelDbLayerKeyStyle& style, const wchar_t* key, const ZelLayerOverrides* extra,
                    ZelRmCString& name, XoDbObjectId& id) {
    // The pointer leads into the style's list of records and is still used after the callback. The
    // list must therefore not be replaced until this function returns.
    const ZelLayerKeyRecord* record = style.find(key);
    if (!record)
        return ErrorStatus::KeyNotFound;
    name = record->layer;
    // The callback works on a copy. What it wrote there before returning false is dropped, and the
    // name from the record stays.
    ZelRmCString changed = name;
    if (resolveKey && resolveKey(db, style.imp(), *record, changed, extra))
        name = changed;
    // A new layer gets the look of the key's record, even if the callback chose another name for
    // it.
    return layerFor(db, name, *record, id);
}

// The order of these writes is the stored format. readRecord has to read the same values in the
// same order.
void writeRecord(XoDbDwgFiler& filer, const ZelLayerKeyRecord& record) {
    filer.writeString(record.key);
    filer.writeString(record.layer);
    filer.writeColor(record.color);
    filer.writeString(record.linetype);
    filer.writeInt32(record.lineweight);
    filer.writeString(record.plotStyle);
    filer.writeCount(record.fields.size());
    for (const ZelRmCString& field : record.fields)
        filer.writeString(field);
}

ErrorStatus readRecord(XoDbDwgFiler& filer, ZelLayerKeyRecord& record) {
    filer.readString(record.key);
    filer.readString(record.layer);
    filer.readColor(record.color);
    filer.readString(record.linetype);
    filer.readInt32(record.lineweight);
    filer.readString(record.plotStyle);
    size_t fieldCount = 0;
    if (const ErrorStatus status = filer.readCount(fieldCount); status != ErrorStatus::Ok)
        return status;
    record.fields.assign(fieldCount, {});
    for (ZelRmCString& field : record.fields)
        filer.readString(field);
    // The reads of the single values are not checked one by one. The filer's status at the end
    // reports for them.
    return filer.status();
}

}  // namespace

// Ignores case. A record without fields allows no override.
bool ZelLayerKeyRecord::mayOverride(const wchar_t* field) const {
    return std::any_of(fields.begin(), fields.end(), [&](const ZelRmCString& one) { return one.equalsNoCase(field); });
}

bool ZelImpLayerKeyStyle::getOverrideAt(int index, ZelRmCString& field, ZelRmCString& value) const {
    if (index < 0 || index >= overrideCount())
        return false;
    // The index follows the map's order, which sorts by field name without regard to case. Setting
    // or removing an override can shift it: with B and C, index 0 is B, and once A is added, index
    // 0 is A. The map has no access by index, so this walks from the start.
    const auto& entry = *std::next(m_overrides.begin(), index);
    field = entry.first;
    value = entry.second;
    return true;
}

ErrorStatus ZelImpLayerKeyStyle::setText(const wchar_t* text) {
    // The text is part of the style's data, so the change needs a style that is open for writing.
    // Otherwise the old text stays and the caller gets the status.
    const ErrorStatus status = m_style.assertWritable();
    if (status == ErrorStatus::Ok)
        m_text = ZelRmCString(text);
    return status;
}

ErrorStatus ZelImpLayerKeyStyle::resolve(XoDbDatabase* db, const wchar_t* key, ZelRmCString& layer) {
    XoDbObjectId id;
    // The leading colons are needed, since the method hides the function of the same name. That
    // function runs the resolve callback, so a callback that calls this method must expect to be
    // entered again. For an unknown key, the layer argument keeps its value.
    return ::resolve(db, m_style, key, nullptr, layer, id);
}

ErrorStatus ZelDbLayerKeyStyle::setLayerStandard(const wchar_t* name) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_imp.m_layerStandard = ZelRmCString(name);
    return status;
}

// The first match wins if a key occurs twice. The pointer is valid until the records are replaced
// or read again.
const ZelLayerKeyRecord* ZelDbLayerKeyStyle::find(const wchar_t* key) const {
    for (const ZelLayerKeyRecord& record : m_records)
        if (record.key.equalsNoCase(key))
            return &record;
    return nullptr;
}

ErrorStatus ZelDbLayerKeyStyle::setRecords(std::vector<ZelLayerKeyRecord> records) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_records = std::move(records);
    return status;
}

ErrorStatus ZelDbLayerKeyStyle::setOverridesOn(bool on) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_imp.m_overridesOn = on;
    return status;
}

ErrorStatus ZelDbLayerKeyStyle::getOverrideAt(const wchar_t* field, XoString& value) const {
    // The field must not be null, because the string view measures its length.
    const auto at = m_imp.m_overrides.find(std::wstring_view(field));
    value = at == m_imp.m_overrides.end() ? XoString() : XoString(at->second);
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbLayerKeyStyle::setOverride(const wchar_t* field, const wchar_t* value) {
    const ErrorStatus status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    // An empty value is erased and not stored, since getOverrideAt with a field name reports a
    // missing override as an empty value too.
    if (ZelRmCString(value).isEmpty())
        m_imp.m_overrides.erase(field);
    else
        m_imp.m_overrides[field] = value;
    return status;
}

ErrorStatus ZelDbLayerKeyStyle::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    // The version stands between the data of the base class and that of this class. fileIn expects
    // it there, before it reads anything of its own.
    ZelClassVersion::write(filer, 1);
    filer->writeString(m_imp.m_layerStandard);
    filer->writeString(m_imp.m_text);
    filer->writeBool(m_imp.m_overridesOn);
    filer->writeCount(m_imp.m_overrides.size());
    for (const auto& [field, value] : m_imp.m_overrides) {
        filer->writeString(field);
        filer->writeString(value);
    }
    filer->writeCount(m_records.size());
    for (const ZelLayerKeyRecord& record : m_records)
        writeRecord(*filer, record);
    return filer->status();
}

ErrorStatus ZelDbLayerKeyStyle::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    size_t count = 0;
    ZelDbStyle::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readString(m_imp.m_layerStandard);
    filer->readString(m_imp.m_text);
    filer->readBool(m_imp.m_overridesOn);
    if (const ErrorStatus status = filer->readCount(count); status != ErrorStatus::Ok)
        return status;
    // Without this, overrides that the object already had would remain beside those that are read.
    m_imp.m_overrides.clear();
    for (; count > 0; --count) {
        ZelRmCString field, value;
        filer->readString(field);
        // A failed read ends the loop at once, however many entries the count still promises.
        if (const ErrorStatus status = filer->readString(value); status != ErrorStatus::Ok)
            return status;
        m_imp.m_overrides[field] = value;
    }
    if (const ErrorStatus status = filer->readCount(count); status != ErrorStatus::Ok)
        return status;
    m_records.clear();
    // emplace_back returns the new record in the list, so readRecord fills it in place.
    for (; count > 0; --count)
        if (const ErrorStatus status = readRecord(*filer, m_records.emplace_back()); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

// A function pointer into a library that is gone would crash at the next call. Callbacks that the
// library owns are therefore set back to null and counted, after which layers are resolved as if
// none had been set.
static const XoRxLeftoverCheck kForgetsCallbacks(L"a layer key callback", [](const XoRxLibraryRange& library) {
    size_t count = 0;
    if (library.owns(ensureStyles)) {
        ensureStyles = nullptr;
        ++count;
    }
    if (library.owns(resolveKey)) {
        resolveKey = nullptr;
        ++count;
    }
    return count;
});

// There is one callback at a time, and a new one replaces the former.
void Zel::setEnsureLayerKeyStylesCallback(EnsureLayerKeyStyles callback) {
    ensureStyles = callback;
}
void Zel::setResolveLayerKeyCallback(ResolveLayerKey callback) {
    resolveKey = callback;
}

void Zel::ensureLayerKeyStyles(XoDbDatabase* db) {
    if (ensureStyles && db)
        ensureStyles(db);
}

ErrorStatus Zel::applyLayerKey(XoDbEntity& entity, const wchar_t* key, XoDbDatabase* db,
                               const ZelLayerOverrides* extra) {
    if (!db)
        return ErrorStatus::NoDatabase;
    // An empty key is refused here, because the fallback below would use it as the name of a
    // layer.
    if (ZelRmCString(key).isEmpty())
        return ErrorStatus::InvalidInput;
    // This has to come before the lookup of the style, so that styles which the callback adds can
    // already be found.
    ensureLayerKeyStyles(db);
    const ZelDict styles(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), db);
    ZelRmCString name;
    XoDbObjectId layer;
    // With this initial value, a style that cannot be opened takes the same path as a style
    // without the key.
    ErrorStatus status = ErrorStatus::KeyNotFound;
    if (const XoDbOpened<ZelDbLayerKeyStyle> style(styles.idOf(setupValues(db).layerKeyStyle.c_str())); style)
        status = resolve(db, *style, key, extra, name, layer);
    // Only an unknown key leads to the fallback. After other failures the entity keeps its layer.
    // For the key "DOOR", the fallback finds layer DOOR, or makes it with the defaults of a plain
    // record: color index 7 and lineweight -3.
    if (status == ErrorStatus::KeyNotFound) {
        ZelLayerKeyRecord plain;
        status = layerFor(db, key, plain, layer);
    }
    return status == ErrorStatus::Ok ? entity.setLayerId(layer) : status;
}
