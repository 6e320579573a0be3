/*
 * Converts the units of a drawing, looks up definitions by name, checks objects out and in, and
 * locks drawings for writing. Conversion is the long path: the scale is stored under a lock first,
 * then the objects are converted while flags in the session and in the drawing's data are set, and
 * the header and the refresh follow once these are cleared. The other functions stand alone.
 */
#include "util/transfer/WholeDrawings.h"

#include "base/data/Dictionaries.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "base/units/UnitConversion.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/Documents.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

enum ScalingText : int { kScaling = 11863, kScaled, kScalingViews, kChangingUnit, kViewsStay };

// Sets the scale in the drawing's setup to `scale` times the factor. If the drawing can't be locked, the lock reports
// it and the conversion continues.
void storeScale(XoDbDatabase* database, double scale, double factor) {
    // A factor of 1 or a scale of 0 changes nothing, so no lock is taken. Otherwise scale 50 with
    // factor 0.1 stores 5.
    if (std::abs(scale * factor - scale) <= XoGeContext::gTol.equalPoint)
        return;
    ZelDocLockWrite access(database);
    access.lock(true);
    if (const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(database), XoDb::OpenMode::ForWrite); setup) {
        ZelDwgSetupValues values = setup->values();
        values.scaleValue = scale * factor;
        setup->setValues(values);
    }
}

// Sets flags that keep the product's objects from reacting to changes during the conversion.
class ConversionFlags {
public:
    // The destructor turns the flags off on every way out of the conversion. It sets false, not
    // the earlier values, so two of these must not overlap.
    explicit ConversionFlags(ZelDatabaseDataZelBase& data) : m_data(data) { set(true); }
    ~ConversionFlags() { set(false); }
    ConversionFlags(const ConversionFlags&) = delete;
    ConversionFlags& operator=(const ConversionFlags&) = delete;

private:
    void set(bool on) { m_data.underConversion = zelBaseSession()->conversionMode = on; }
    ZelDatabaseDataZelBase& m_data;
};

}  // namespace

void Zelu::getOpenDocuments(XoArray<XoApDocument*>& documents) {
    for (XoApDocument* const document : xoapDocManager()->documents())
        if (document->database())
            documents.append(document);
}

ErrorStatus Zelu::changeDrawingUnits(int from, int to, bool keepViews, XoDbDatabase* database) {
    // Scales of -1 are equal but not positive, which leaves the drawing's scale alone.
    return changeDrawingUnits(from, to, 1, 1, -1, -1, keepViews, database);
}

ErrorStatus Zelu::changeDrawingUnits(int from, int to, double, double, double scaleBefore, double scaleAfter,
                                     bool keepViews, XoDbDatabase* database) {
    if (!database)
        return ErrorStatus::InvalidInput;
    if (from == to)
        return ErrorStatus::Ok;
    ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(database) : nullptr;
    if (!data)
        return ErrorStatus::InvalidInput;

    ZelUnitConversion conversion(from, to, database);
    if (std::abs(scaleBefore - scaleAfter) <= XoGeContext::gTol.equalPoint && scaleAfter > 0)
        storeScale(database, scaleAfter, conversion.factor());
    ErrorStatus status = ErrorStatus::Ok;  // if an object fails, the rest is still converted
    {
        const ConversionFlags flags(*data);
        zelPrint(kChangingUnit);
        status = conversion.run(zelText(kScaling));
        conversion.finish(zelText(kScaled));
        // keepViews() runs only if it was asked for. The message is printed both when it wasn't
        // and when it failed.
        if (!keepViews || !conversion.keepViews(zelText(kScalingViews)))
            zelPrint(kViewsStay);
        conversion.end();
    }
    // Written only on a change between imperial and metric; from one metric unit to another the
    // setting stays as it is.
    if (Zel::isImperial(from) != Zel::isImperial(to))
        database->header().set(XoDbSetting::Measurement, Zel::isImperial(to) ? 0 : 1);
    conversion.refresh();
    return status;
}

ErrorStatus Zelu::findObjectsByName(const ZelDict& definitions, const ZelRmCString& name, XoDbObjectIdArray& ids) {
    ids.clear();
    XoDbObjectIdArray members;
    definitions.ids(members);
    // The name is tried as given, then trimmed, but only if the first pass found nothing: " Wall "
    // prefers a definition with these blanks to "Wall". An empty text ends the search, so a name
    // of blanks can't match empty display names.
    for (const std::wstring& wanted : {std::wstring(name), xoTrimmed(name)}) {
        if (!ids.isEmpty() || wanted.empty())
            break;
        for (const XoDbObjectId id : members)
            if (const XoDbOpened<ZelDbDictRecord> member(id); member && member->displayName().equalsNoCase(wanted))
                ids.append(id);
    }
    return ids.isEmpty() ? ErrorStatus::InvalidInput : ErrorStatus::Ok;
}

ErrorStatus Zelu::checkOutObjects(const XoDbObjectIdArray& ids, XoDbObjectId& transaction) {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    if (ids.isEmpty() || !database)
        return ErrorStatus::InvalidInput;
    // The manager works on a copy, so the caller's list stays unchanged.
    XoDbObjectIdArray objects = ids;
    XoDbIdMapping errors;
    return xoapLongTransactionManagerPtr()->checkOut(transaction, objects, database->modelSpaceId(), errors);
}

ErrorStatus Zelu::checkInObjects(XoDbObjectId transaction) {
    XoDbIdMapping errors;
    return transaction.isNull() ? ErrorStatus::InvalidInput
                                : xoapLongTransactionManagerPtr()->checkIn(transaction, errors);
}

ErrorStatus Zelu::lockDatabaseForWrite(XoDbDatabase* database, std::unique_ptr<ZelDocLockWrite>& lock, bool makeCurrent,
                                       bool evenWithoutDocument) {
    // An earlier lock is released first, so the caller ends up with the new one or none.
    lock.reset();
    if (!database)
        return ErrorStatus::InvalidInput;
    auto made = std::make_unique<ZelDocLockWrite>(database);
    // Without a document, and unless evenWithoutDocument is set, makeCurrent is ignored and the
    // drawing is only locked.
    const bool becomesCurrent = makeCurrent && (evenWithoutDocument || findDocumentOfDatabase(database));
    const ErrorStatus status = becomesCurrent ? made->lockAndSetCurrent(true) : made->lock(true);
    if (status == ErrorStatus::Ok)
        lock = std::move(made);
    return status;
}
