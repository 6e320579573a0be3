/*
 * Keeps a drawing's units, scale and annotation height in one standard record of a dictionary, and
 * converts sizes with them. Readers go through setupValues(), which takes the record or, if there
 * is none, defaults worked out from the drawing's header, without creating anything. A record
 * comes into being only when setupId() is told to create it, as followAnnotationScale() and
 * handOverUnit() do. Changes pass through setValues(), which also carries the length format over
 * to the header.
 */
#include "base/units/DwgSetup.h"

#include "base/app/Messages.h"
#include "base/data/Dictionaries.h"
#include "base/entity/DbEntity.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Layout.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbDwgSetup, ZelDbDictRecord, xorxMake<ZelDbDwgSetup>, L"ZEL_DWGSETUP")

namespace {

constexpr const wchar_t* kDictionary = L"ZEL_DWG_SETUP";
constexpr int16_t kWithShownForm = 2;  // the version of the class since which the host shows lengths in its form

// Calls `field` with each value, in the order in which they are filed. Works for reading and writing.
template <class Values, class Field>
void forEachValue(Values& v, Field field) {
    // This order is the file format, shared by Writer and Reader. Inserting, removing or moving a
    // value shifts all that follow it in drawings already saved. The type of each field matters
    // too, because it selects the overload and so the stored size.
    field(v.linearUnit), field(v.displayFormat), field(v.precision), field(v.anglePrecision);
    field(v.area.unit), field(v.area.precision), field(v.area.suffix);
    field(v.volume.unit), field(v.volume.precision), field(v.volume.suffix);
    field(v.scaleValue), field(v.annotationHeight);
    field(v.scaleObjects), field(v.insertionUnitsFollow), field(v.hostWithoutExtension);
    field(v.layerKeyStyle), field(v.layerKeyFile), field(v.autoImport), field(v.layerKeyFileTime);
    for (auto& part : v.version)
        field(part);
    field(v.versionCode);
}

struct Writer {
    XoDbDwgFiler* filer;
    void operator()(bool value) const { filer->writeBool(value); }
    void operator()(int16_t value) const { filer->writeInt16(value); }
    // The filer is given 16-bit values as signed. The cast keeps the bits: 40000 is written as
    // -25536, and Reader turns it back into 40000.
    void operator()(uint16_t value) const { filer->writeInt16(static_cast<int16_t>(value)); }
    void operator()(int32_t value) const { filer->writeInt32(value); }
    void operator()(int64_t value) const { filer->writeInt64(value); }
    void operator()(double value) const { filer->writeDouble(value); }
    void operator()(const ZelRmCString& value) const { filer->writeString(value); }
};

struct Reader {
    XoDbDwgFiler* filer;
    void operator()(bool& value) const { filer->readBool(value); }
    void operator()(int16_t& value) const { filer->readInt16(value); }
    void operator()(uint16_t& value) const {
        // Starts from the present value, so that it survives if the filer stores nothing.
        auto stored = static_cast<int16_t>(value);
        filer->readInt16(stored);
        value = static_cast<uint16_t>(stored);
    }
    void operator()(int32_t& value) const { filer->readInt32(value); }
    void operator()(int64_t& value) const { filer->readInt64(value); }
    void operator()(double& value) const { filer->readDouble(value); }
    void operator()(ZelRmCString& value) const { filer->readString(value); }
};

// `power`: 2 for areas, 3 for volumes.
double convert(double value, int drawingUnit, const ZelDwgSetupValues::Quantity& quantity, int power,
               ZelRmCString* suffix) {
    // Without a unit, the value is returned unchanged and a suffix would mislead, so it is
    // emptied.
    if (suffix)
        *suffix = quantity.unit == Zel::kNoUnit ? ZelRmCString() : quantity.suffix;
    const int base = power == 2 ? Zel::kSquareMetre : Zel::kCubicMetre;
    // The length factor is raised to the power before the change to the target unit. In a drawing
    // in millimetres, an area of 5000000 becomes 5000000 * 0.001^2 = 5 square metres.
    return quantity.unit == Zel::kNoUnit ? value
                                         : value * std::pow(Zel::unitFactor(drawingUnit, Zel::kMetre), power) *
                                               Zel::unitFactor(base, quantity.unit);
}

// Returns the unit in which the host inserts the drawing, or the usual one of its measurement system if there is none.
int usualUnit(const XoDbDatabase& db) {
    const int unit = db.header().integer(XoDbSetting::InsertionUnits);
    // Only the success of the call counts, and the factor is dropped. A unit that cannot be
    // converted to metres gives way to the measurement system.
    if (double factor = 1; xodbUnitsFactor(unit, XoDbUnits::Metres, factor))
        return unit;
    return db.header().integer(XoDbSetting::Measurement) == 0 ? Zel::kInch : Zel::kMillimetre;
}

// Returns the drawing's annotation scale, or 0 if it has none.
double annotationScale(const XoDbDatabase& db) {
    const XoDbAnnotationScale* const scale = db.cannoscale();
    // Drawing units per paper unit, so 1:50 gives 50.
    return scale ? scale->drawingUnits() / scale->paperUnits() : 0;
}

// Returns the scale at which the current viewport shows the model, or 0 if the user works on the "Model" tab.
double viewportScale(const XoDbDatabase* db) {
    const XoDbObjectId id = xodbGetCurUserViewportId(db);
    // The null test comes first because two null ids would compare equal and pass for the sheet.
    if (!id.isNull() && id == paperSpaceViewportId(db))
        return 1;  // on the sheet itself
    const XoDbOpened<XoDbViewport> viewport(id);
    const XoDbOpened<XoDbAnnotationScale> own(viewport ? viewport->annotationScaleId() : XoDbObjectId());
    // The viewport's annotation scale takes precedence over its zoom. customScale() is the inverse
    // of the scale wanted here: 0.02 gives 50.
    return own ? own->drawingUnits() / own->paperUnits() : viewport ? 1 / viewport->customScale() : 0;
}

}  // namespace

ErrorStatus ZelDbDwgSetup::setValues(const ZelDwgSetupValues& values) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_values = values;
    // A setup that is not yet in a drawing, like the one from defaultSetup(), has no header to
    // bring into line.
    if (isPersistent())
        showLengthsInForm();
    return ErrorStatus::Ok;
}

// Const for the record, yet it changes the drawing's header. Settings that already match are not
// written again.
void ZelDbDwgSetup::showLengthsInForm() const {
    XoDbDrawingHeader& header = database()->header();
    for (const auto& [setting, value] : {std::pair(XoDbSetting::DistanceFormat, m_values.displayFormat),
                                         {XoDbSetting::DistancePrecision, m_values.precision}})
        if (header.integer(setting) != value)
            header.set(setting, value);  // refuses a form that the host doesn't know
}

// Discards all present values. `db` must not be null. The linear unit has to be set first, since
// the choice between imperial and metric values rests on it.
void ZelDbDwgSetup::initFromDatabase(const XoDbDatabase* db) {
    m_values = {};
    m_values.linearUnit = usualUnit(*db);
    m_values.displayFormat = db->header().integer(XoDbSetting::DistanceFormat);
    m_values.precision = db->header().integer(XoDbSetting::DistancePrecision);
    const bool imperial = Zel::isImperial(m_values.linearUnit);
    m_values.layerKeyStyle = Zel::kStandardName;
    m_values.layerKeyFile = L"LayerKeys.dwg";
    m_values.area = {imperial ? Zel::kSquareFoot : Zel::kSquareMetre, 2, {}};
    m_values.volume = {imperial ? Zel::kCubicFoot : Zel::kCubicMetre, 2, {}};
    m_values.area.suffix = Zel::unitName(m_values.area.unit);
    m_values.volume.suffix = Zel::unitName(m_values.volume.unit);
    if (imperial) {
        // Together these give a text height of 3/32 * 96 = 9 inches in the model. Metric drawings
        // keep the defaults of ZelDwgSetupValues.
        m_values.scaleValue = 96;
        m_values.annotationHeight = 3.0 / 32;
    }
    constexpr double kNotChosen = 1;  // the host's first scale, which also drawings of other programs have
    // An imperial drawing at 1:1 therefore stays at 96, while one at 1:50 gets 50.
    if (const double scale = annotationScale(*db); scale > 0 && scale != kNotChosen)
        m_values.scaleValue = scale;
}

double ZelDbDwgSetup::convertArea(double value, ZelRmCString* suffix) const {
    return convert(value, m_values.linearUnit, m_values.area, 2, suffix);
}

double ZelDbDwgSetup::convertVolume(double value, ZelRmCString* suffix) const {
    return convert(value, m_values.linearUnit, m_values.volume, 3, suffix);
}

// The base class, the version and the values must follow each other exactly as fileIn() reads
// them.
ErrorStatus ZelDbDwgSetup::fileOut(XoDbDwgFiler* filer) const {
    ZelDbDictRecord::fileOut(filer);
    ZelClassVersion::write(filer, kWithShownForm);
    forEachValue(m_values, Writer{filer});
    return filer->status();
}

ErrorStatus ZelDbDwgSetup::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbDictRecord::fileIn(filer);
    // Leaves before any value is read, so m_values stays as it was.
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kWithShownForm); status != ErrorStatus::Ok)
        return status;
    forEachValue(m_values, Reader{filer});
    // Earlier versions stored the form for drawings in inches, but showed decimals. Only `-ZelDwgUnits` sets the flag.
    if (version < kWithShownForm && !m_values.hostWithoutExtension)
        m_values.displayFormat = ZelDistanceFormat::kDecimal;
    return filer->status();
}

XoDbObjectId Zel::setupId(XoDbDatabase* db, bool create) {
    ZelDict setups(kDictionary, ZelDbDwgSetup::desc(), db);
    // Returns null if there is no record and none is to be created. The test of `db` also protects
    // defaultSetup(), which dereferences it.
    if (const XoDbObjectId id = setups.idOf(kStandardName); !id.isNull() || !create || !db)
        return id;
    // release() gives up ownership, so the dictionary must take the object over. The second lookup
    // yields null if adding it failed.
    setups.addStandard(kStandardName, defaultSetup(db).release());
    return setups.idOf(kStandardName);
}

std::unique_ptr<ZelDbDwgSetup> Zel::defaultSetup(const XoDbDatabase* db) {
    auto setup = std::make_unique<ZelDbDwgSetup>();
    setup->initFromDatabase(db);
    return setup;
}

// Until a record exists, the defaults are worked out anew on each call and so follow changes of
// the header.
ZelDwgSetupValues Zel::setupValues(XoDbDatabase* db) {
    const XoDbOpened<ZelDbDwgSetup> setup(setupId(db));
    return setup ? setup->values() : defaultSetup(db)->values();
}

void Zel::handOverUnit(XoDbDatabase* source, XoDbDatabase* written) {
    const ZelDwgSetupValues defaults = defaultSetup(written)->values();
    ZelDwgSetupValues values = setupValues(source);
    // Equal units need no record, because the header of the written drawing already leads to the
    // right one. An existing record is never overwritten.
    if (values.linearUnit == defaults.linearUnit || !setupId(written).isNull())
        return;
    values.layerKeyStyle = defaults.layerKeyStyle;  // That of the source is not written with the objects.
    values.layerKeyFile = defaults.layerKeyFile;
    values.layerKeyFileTime = defaults.layerKeyFileTime;
    const XoDbOpened<ZelDbDwgSetup> setup(setupId(written, true), XoDb::OpenMode::ForWrite);
    zelBaseReportStatus(setup ? setup->setValues(values) : setup.status());
}

int Zel::paperUnit(int drawingUnit) {
    return isImperial(drawingUnit) ? kInch : kMillimetre;
}

double Zel::dimensionScale(XoDbDatabase* db) {
    const double ofViewport = viewportScale(db);
    // 0 stands for the "Model" tab, where the scale of the setup applies.
    return ofViewport > 0 ? ofViewport : setupValues(db).scaleValue;
}

ErrorStatus Zel::followAnnotationScale(XoDbDatabase* db) {
    ZelDwgSetupValues values = setupValues(db);
    const double scale = annotationScale(*db);
    // Unlike initFromDatabase(), this accepts a scale of 1, as the user may have changed back to
    // it. No annotation scale or an equal one creates no record.
    if (scale <= 0 || scale == values.scaleValue)
        return ErrorStatus::Ok;
    values.scaleValue = scale;
    const XoDbOpened<ZelDbDwgSetup> setup(setupId(db, true), XoDb::OpenMode::ForWrite);
    return setup ? setup->setValues(values) : setup.status();
}

double Zel::paperToDrawing(double size, XoDbDatabase* db) {
    const int unit = setupValues(db).linearUnit;
    // The scaled size is still in the paper's unit. In a drawing in metres at 1:50, 2.5 mm become
    // 125 mm and then 0.125.
    return convertUnits(size * dimensionScale(db), paperUnit(unit), unit);
}

double Zel::tagScale(XoDbDatabase* db, int unit) {
    const ZelDwgSetupValues values = setupValues(db);
    const double height = paperToDrawing(values.annotationHeight, db);
    // kNoUnit leaves the height in the drawing's unit. At a scale of 96, 3/32 inch gives 9 in a
    // drawing in inches, or 0.75 if feet are asked for.
    return unit == kNoUnit ? height : convertUnits(height, values.linearUnit, unit);
}

bool Zel::isProductDrawing(const XoDbDatabase* db) {
    return db && (db->dbInstanceCount(ZelDbEntity::desc()) > 0 || db->dbInstanceCount(ZelDbObject::desc()) > 0);
}

void Zel::updateDatabase(XoDbDatabase* db) {
    ZelDatabaseDataZelBase* data = zelBaseSession()->databaseData(db);
    // Only raises the version, so data with a higher one keeps it. The base session must be
    // running.
    if (data && data->KWPDwgVersion < ZelDatabaseDataZelBase::kCurrentVersion)
        data->KWPDwgVersion = ZelDatabaseDataZelBase::kCurrentVersion;
}

void Zel::setUpDatabase(XoDbDatabase* db) {
    zelBaseDatabaseConstructed(db);
    zelBaseOpenedDrawing(db, false);
    // Set last, after both notifications have run. The base session must be running here too.
    if (ZelDatabaseDataZelBase* data = zelBaseSession()->databaseData(db))
        data->initialOpenComplete = true;
}

int zelBaseUnitCode(const XoDbDatabase* db) {
    // The cast only satisfies the signature of setupValues(), which does not add a record.
    return db ? Zel::setupValues(const_cast<XoDbDatabase*>(db)).linearUnit : Zel::kNoUnit;
}
