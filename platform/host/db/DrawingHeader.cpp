/*
 * Keeps the settings of one drawing as an array of values, which a constant table describes with a
 * row for each setting. The set methods check the range or the owner of a new value and pass it to
 * change(), which checks the type, records undo and stores the value between a notice before and
 * one after. Filing walks the same table in two parts, so its order is also the order of the
 * bytes. Access by name converts to and from result buffers, and leaves layout, viewport and
 * annotation scale to the parts of the drawing that switch them. The file properties at the end
 * are plain copies without notices or undo.
 */
#include "host/db/DrawingHeader.h"

#include <span>

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/SymbolTables.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// Where the object is listed whose name a setting shows; None for settings that don't refer to an object.
enum class Container : uint8_t { None, Layers, Linetypes, TextStyles, DimensionStyles, Materials, Scales, Layouts };

// Decides in one place how scaling, undo and copying treat a setting. A setting has one role, so a
// length is always subject to undo.
enum class Role : uint8_t {
    Value,
    Length,  // Follows a change of the drawing's unit.
    Place,   // Says what is shown, which undo leaves alone.
};

// The rows are filled by position, so a new member belongs at the end with a default, as the last
// two have.
struct SettingRow {
    XoDbSetting setting;
    const wchar_t* name;
    int type;
    // Both ends are allowed. Rows of points and names hold 0 here, without effect, because their
    // values are not numbers.
    double least, most;  // the allowed range of a number
    double first;
    Container container = Container::None;
    Role role = Role::Value;
};

// Stands for no limit. It is finite, so the range check still refuses an infinite number.
constexpr double kAny = 1e300;
// The place of a row is the value of its setting, which lets rowOf() index the table without a
// search. The least value 1e-12 keeps a scale above zero.
constexpr SettingRow kSettings[] = {
    {XoDbSetting::InsertionUnits, L"INSERTIONUNITS", XoRb::Short, 0, 99, XoDbUnits::Inches},
    {XoDbSetting::InsertionBase, L"INSBASE", XoRb::Point3d, 0, 0, 0, Container::None, Role::Length},
    {XoDbSetting::Measurement, L"MEASUREMENT", XoRb::Short, 0, 1, 0},
    {XoDbSetting::TileMode, L"TILEMODE", XoRb::Short, 0, 1, 1, Container::None, Role::Place},
    {XoDbSetting::ModelElevation, L"MODELELEVATION", XoRb::Real, -kAny, kAny, 0, Container::None, Role::Length},
    {XoDbSetting::PaperElevation, L"PAPERELEVATION", XoRb::Real, -kAny, kAny, 0, Container::None, Role::Length},
    {XoDbSetting::UcsOrigin, L"UCSORIGIN", XoRb::Point3d, 0, 0, 0, Container::None, Role::Length},
    {XoDbSetting::UcsXAxis, L"UCSXAXIS", XoRb::Point3d, 0, 0, 0},
    {XoDbSetting::UcsYAxis, L"UCSYAXIS", XoRb::Point3d, 0, 0, 0},
    {XoDbSetting::LinetypeScale, L"LTSCALE", XoRb::Real, 1e-12, kAny, 1, Container::None, Role::Length},
    {XoDbSetting::AttributeMode, L"ATTMODE", XoRb::Short, 0, 2, 1},
    {XoDbSetting::AnnotationScale, L"CANNOSCALE", XoRb::Text, 0, 0, 0, Container::Scales},
    {XoDbSetting::IndexControl, L"INDEXCTL", XoRb::Short, 0, 3, 0},
    {XoDbSetting::LineweightUnits, L"LWUNITS", XoRb::Short, 0, 1, 0},
    {XoDbSetting::DistanceFormat, L"DISTANCEFORMAT", XoRb::Short, 1, 5, 2},
    {XoDbSetting::DistancePrecision, L"DISTANCEPRECISION", XoRb::Short, 0, 8, 4},
    {XoDbSetting::AngleFormat, L"ANGLEFORMAT", XoRb::Short, 0, 4, 0},
    {XoDbSetting::AnglePrecision, L"ANGLEPRECISION", XoRb::Short, 0, 8, 0},
    {XoDbSetting::ExtendedNames, L"EXTENDEDNAMES", XoRb::Short, 0, 1, 1},
    {XoDbSetting::CurrentLayer, L"CURRENTLAYER", XoRb::Text, 0, 0, 0, Container::Layers},
    {XoDbSetting::CurrentColor, L"CURRENTCOLOR", XoRb::Long, -kAny, kAny, 0},
    {XoDbSetting::CurrentLinetype, L"CURRENTLINETYPE", XoRb::Text, 0, 0, 0, Container::Linetypes},
    {XoDbSetting::CurrentLinetypeScale, L"CELTSCALE", XoRb::Real, 1e-12, kAny, 1},
    {XoDbSetting::CurrentLineweight, L"CURRENTLINEWEIGHT", XoRb::Short, -3, 1000, -1},
    {XoDbSetting::CurrentMaterial, L"CURRENTMATERIAL", XoRb::Text, 0, 0, 0, Container::Materials},
    {XoDbSetting::CurrentTextStyle, L"CURRENTTEXTSTYLE", XoRb::Text, 0, 0, 0, Container::TextStyles},
    {XoDbSetting::CurrentDimensionStyle, L"CURRENTDIMENSIONSTYLE", XoRb::Text, 0, 0, 0, Container::DimensionStyles},
    {XoDbSetting::DimensionRowIncrement, L"DIMENSIONROWINCREMENT", XoRb::Real, 0, kAny, 0.38},
    {XoDbSetting::DimensionFallbackFactor, L"DIMENSIONFALLBACKFACTOR", XoRb::Real, -kAny, kAny, 1},
    {XoDbSetting::DimensionScale, L"DIMENSIONSCALE", XoRb::Real, 0, kAny, 1},
    {XoDbSetting::PlotStyleMode, L"PLOTSTYLEMODE", XoRb::Short, 0, 1, 0},
    {XoDbSetting::CurrentLayout, L"CURRENTLAYOUT", XoRb::Text, 0, 0, 0, Container::Layouts, Role::Place},
    {XoDbSetting::ViewportNumber, L"CVPORT", XoRb::Short, 1, 32767, 2, Container::None, Role::Place},
    {XoDbSetting::ZeroSuppression, L"ZEROSUPPRESSION", XoRb::Short, 0, 15, 0},
    {XoDbSetting::SheetUcsOrigin, L"SHEETUCSORIGIN", XoRb::Point3d, 0, 0, 0, Container::None, Role::Length},
    {XoDbSetting::SheetUcsXAxis, L"SHEETUCSXAXIS", XoRb::Point3d, 0, 0, 0},
    {XoDbSetting::SheetUcsYAxis, L"SHEETUCSYAXIS", XoRb::Point3d, 0, 0, 0},
    {XoDbSetting::AutoAttachPropertySets, L"ZELPSDAUTOATTACH", XoRb::Short, -32768, 32767, 0},
};
static_assert(std::size(kSettings) == static_cast<size_t>(XoDbSetting::Count));
// Looks for a neighbour that is equal or smaller. With as many rows as settings, values that
// strictly rise leave no gap, so row n describes setting n.
static_assert(std::ranges::adjacent_find(kSettings, std::ranges::greater_equal(), &SettingRow::setting) ==
              std::end(kSettings));  // They are in the order of XoDbSetting.
// It is 34, so rows 0 to 33 are filed as the first part and rows 34 to 37 as the later one. Moving
// this border would change the layout of both parts.
constexpr auto kFirstLater = static_cast<size_t>(XoDbSetting::SheetUcsOrigin);

// The index is not checked, so Count must not be passed.
const SettingRow& rowOf(XoDbSetting setting) {
    return kSettings[static_cast<size_t>(setting)];
}

// Gives a null id for None. The set method for ids compares an object's owner with this result, so
// a new container needs a case here before its setting accepts an object.
XoDbObjectId containerOf(const XoDbDatabase& drawing, Container container) {
    switch (container) {
        case Container::Layers:
            return drawing.tableId(XoDbTable::Layers);
        case Container::Linetypes:
            return drawing.tableId(XoDbTable::Linetypes);
        case Container::TextStyles:
            return drawing.tableId(XoDbTable::TextStyles);
        case Container::DimensionStyles:
            return drawing.tableId(XoDbTable::DimensionStyles);
        case Container::Materials:
            return drawing.dictionaryId(XoDbHostDictionary::Materials);
        case Container::Scales:
            return drawing.dictionaryId(XoDbHostDictionary::AnnotationScales);
        case Container::Layouts:
            return drawing.dictionaryId(XoDbHostDictionary::Layouts);
        case Container::None:
            break;
    }
    return {};
}

}  // namespace

const wchar_t* xodbSettingName(XoDbSetting setting) {
    return rowOf(setting).name;
}
int xodbSettingType(XoDbSetting setting) {
    return rowOf(setting).type;
}

// Goes through the rows in turn, so "ltscale" finds LinetypeScale. A null name matches no row and
// gives nullopt.
std::optional<XoDbSetting> xodbFindSetting(const wchar_t* name) {
    for (const SettingRow& row : kSettings)
        if (name && xoEqualNoCase(row.name, name))
            return row.setting;
    return std::nullopt;
}

// Stores only the address of the drawing and sends no notices. Ids stay null until the objects
// exist and are set.
XoDbDrawingHeader::XoDbDrawingHeader(XoDbDatabase& database) : m_database(&database) {
    for (const SettingRow& row : kSettings) {
        Value& value = m_values[static_cast<size_t>(row.setting)];
        // The first value goes into both members, and the type of the setting decides which one is
        // read. For DIMENSIONROWINCREMENT the integer becomes 0, while x holds the 0.38 that
        // counts.
        value.integer = static_cast<int64_t>(row.first);
        value.point.x = row.first;
    }
    // A row has room for one number only, so the axes get their directions here. Without this they
    // would have no length.
    for (const XoDbSetting xAxis : {XoDbSetting::UcsXAxis, XoDbSetting::SheetUcsXAxis})
        m_values[static_cast<size_t>(xAxis)].point = {1, 0, 0};
    for (const XoDbSetting yAxis : {XoDbSetting::UcsYAxis, XoDbSetting::SheetUcsYAxis})
        m_values[static_cast<size_t>(yAxis)].point = {0, 1, 0};
    setSilently(XoDbSetting::CurrentColor, int64_t{XoCmColor::byLayer().color()});
}

// A record of a symbol table carries its own name. Materials, scales and layouts are named by the
// dictionary that lists them, so for these the container is asked.
std::wstring XoDbDrawingHeader::text(XoDbSetting setting) const {
    const XoDbObjectId named = id(setting);
    if (const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(named))
        return record->name();
    const auto* dictionary = XoDbObjectAccess::peek<XoDbDictionary>(containerOf(*m_database, rowOf(setting).container));
    return dictionary ? dictionary->nameOf(named) : std::wstring();
}

bool XoDbDrawingHeader::names(XoDbObjectId id) const {
    // Null must be excluded first, because settings that hold numbers, and those without an
    // object, have a null id and would match it.
    return !id.isNull() && std::any_of(m_values.begin(), m_values.end(), [id](const Value& v) { return v.id == id; });
}

// Serves both Short and Long settings by passing on whichever of them the row has. A Real setting
// is refused rather than converted: LTSCALE with the integer 2 is in range but fails the type
// check in change(), so callers must pass 2.0.
ErrorStatus XoDbDrawingHeader::set(XoDbSetting setting, int integer) {
    const SettingRow& row = rowOf(setting);
    if (integer < row.least || integer > row.most)
        return ErrorStatus::InvalidInput;
    Value value;
    value.integer = integer;
    value.point.x = integer;
    return change(setting, row.type == XoRb::Long ? XoRb::Long : XoRb::Short, value);
}

ErrorStatus XoDbDrawingHeader::set(XoDbSetting setting, double real) {
    const SettingRow& row = rowOf(setting);
    // Written as a negation so that NaN, for which both comparisons are false, is refused too.
    if (!(real >= row.least && real <= row.most))
        return ErrorStatus::InvalidInput;
    Value value;
    value.point.x = real;
    return change(setting, XoRb::Real, value);
}

ErrorStatus XoDbDrawingHeader::set(XoDbSetting setting, const XoGePoint3d& point) {
    Value value;
    value.point = point;
    return change(setting, XoRb::Point3d, value);
}

// Accepts an object only if it exists, is not erased and is owned directly by the container of
// this setting. That keeps out objects of another drawing and, for example, a linetype given as a
// layer.
ErrorStatus XoDbDrawingHeader::set(XoDbSetting setting, XoDbObjectId id) {
    const auto* object = XoDbObjectAccess::peek(id);
    // Null means that no object is chosen. The current layer is the exception, since there must
    // always be one.
    const bool isNone = id.isNull() && rowOf(setting).container != Container::Layers;
    if (!isNone &&
        (!object || object->isErased() || object->ownerId() != containerOf(*m_database, rowOf(setting).container)))
        return ErrorStatus::InvalidInput;
    Value value;
    value.id = id;
    return change(setting, XoRb::Text, value);
}

// Runs `change` exactly once between two pairs of notices. The editor hears first before the
// change and last after it, with the reactors in between. The closing notices are sent even if the
// change fails, with false for success, so each opening notice has its counterpart.
void XoDbDrawingHeader::changeWithNotices(XoDbSetting setting, const std::function<ErrorStatus()>& change) {
    const wchar_t* name = rowOf(setting).name;
    auto& reactors = m_database->parts().reactors;
    xodbEventSink()->variableWillChange(m_database, name);
    reactors.notify([&](XoDbDatabaseReactor& reactor) { reactor.headerVariableWillChange(m_database, name); });
    const bool isDone = change() == ErrorStatus::Ok;
    // Comes after the change, so that cannoscale() is asked when the new scale is in place, and is
    // left out if the change failed.
    if (setting == XoDbSetting::AnnotationScale && isDone)
        xodbAnnotationScaleReactors().notify([&](XoDbAnnotationScaleReactor& reactor) {
            reactor.annotationScaleChanged(m_database, nullptr, m_database->cannoscale(),
                                           m_database->parts().isInitializingScale);
        });
    reactors.notify([&](XoDbDatabaseReactor& reactor) { reactor.headerVariableChanged(m_database, name, isDone); });
    xodbEventSink()->variableChanged(m_database, name, isDone);
}

// The setters meet here. A wrong type is refused before any notice is sent.
ErrorStatus XoDbDrawingHeader::change(XoDbSetting setting, int type, const Value& value) {
    const SettingRow& row = rowOf(setting);
    if (type != row.type)
        return ErrorStatus::InvalidInput;
    // A real change of TILEMODE is a switch between model and sheets, which takes more than
    // storing a number. An equal value takes the ordinary path below and still sends notices.
    // switchTo() does not pass through here, so it can store the number without starting another
    // switch.
    if (setting == XoDbSetting::TileMode && value.integer != this->value(setting).integer)
        return xodbSwitchTileMode(*m_database, value.integer != 0);
    changeWithNotices(setting, [&] {
        if (row.role != Role::Place) {
            // Must precede the assignment below, so that the journal records the former values.
            // The journal is that of the root drawing, while the header recorded is this one.
            m_database->rootDatabase()->parts().journal.recordHeader(*m_database);
            m_database->setModified();
        }
        m_values[static_cast<size_t>(setting)] = value;
        return ErrorStatus::Ok;
    });
    return ErrorStatus::Ok;
}

// Only for settings that hold an integer. Neither type nor range is checked, and the drawing is
// not marked as modified.
void XoDbDrawingHeader::switchTo(XoDbSetting setting, int integer) {
    changeWithNotices(setting, [&] {
        setSilently(setting, int64_t{integer});
        return ErrorStatus::Ok;
    });
}

// The values have already been replaced when this runs, so the change passed on does nothing.
// Reactors that read the header in the first notice therefore see the new value. `former` must be
// a copy taken before undo or redo.
void XoDbDrawingHeader::notifyChangesSince(const XoDbDrawingHeader& former) {
    for (const SettingRow& row : kSettings)
        if (!(value(row.setting) == former.value(row.setting)))
            changeWithNotices(row.setting, [] { return ErrorStatus::Ok; });
}

// Goes through set(), so each length is recorded and announced. With the factor 25.4, an LTSCALE
// of 1 becomes 25.4 and an INSBASE of (1, 2, 0) becomes (25.4, 50.8, 0). The axes are directions
// and stay as they are.
void XoDbDrawingHeader::scaleLengths(double factor) {
    for (const SettingRow& row : kSettings)
        if (row.role == Role::Length && row.type == XoRb::Point3d)
            set(row.setting, XoGeMatrix3d::scaling(factor) * point(row.setting));
        else if (row.role == Role::Length)
            set(row.setting, real(row.setting) * factor);
    // Records the header again before the factor changes, because undo restores m_lengthScale
    // along with the settings. Factors accumulate: 2 and then 5 give 10.
    m_database->rootDatabase()->parts().journal.recordHeader(*m_database);
    m_lengthScale *= factor;
}

void XoDbDrawingHeader::copySilently(const XoDbDrawingHeader& other) {
    // Ids refer to objects of the other drawing and would be wrong in this one, so they are left
    // out.
    for (const SettingRow& row : kSettings)
        if (row.container == Container::None && row.role != Role::Place)
            m_values[static_cast<size_t>(row.setting)] = other.value(row.setting);
}

ErrorStatus XoDbDrawingHeader::fileOut(XoDbDwgFiler& filer) const {
    fileOut(filer, 0, kFirstLater);
    // Undo needs the whole header in one piece. For other filers the later settings must be filed
    // by a separate call to fileOutLater(), and the length scale is not written at all.
    if (filer.kind() == XoDbDwgFiler::kUndoFiler) {
        fileOutLater(filer);
        filer.writeDouble(m_lengthScale);
    }
    return filer.status();
}
// Must read in exactly the order in which fileOut() writes, including what is added for undo.
ErrorStatus XoDbDrawingHeader::fileIn(XoDbDwgFiler& filer) {
    fileIn(filer, 0, kFirstLater);
    if (filer.kind() == XoDbDwgFiler::kUndoFiler) {
        fileInLater(filer);
        filer.readDouble(m_lengthScale);
    }
    return filer.status();
}
ErrorStatus XoDbDrawingHeader::fileOutLater(XoDbDwgFiler& filer) const {
    return fileOut(filer, kFirstLater, std::size(kSettings));
}
ErrorStatus XoDbDrawingHeader::fileInLater(XoDbDwgFiler& filer) {
    return fileIn(filer, kFirstLater, std::size(kSettings));
}

ErrorStatus XoDbDrawingHeader::fileOut(XoDbDwgFiler& filer, size_t first, size_t end) const {
    for (const SettingRow& row : std::span(kSettings).subspan(first, end - first)) {
        // fileIn() skips the same rows. If only one of them did, all values after the row would be
        // read from the wrong place.
        if (row.role == Role::Place && filer.kind() == XoDbDwgFiler::kUndoFiler)
            continue;
        const Value& value = this->value(row.setting);
        // Tested before the type, because settings with a container have the type Text but are
        // filed as ids. Short and Long both end in the last branch and take 64 bits.
        if (row.container != Container::None)
            filer.writeHardPointerId(value.id);
        else if (row.type == XoRb::Point3d)
            filer.writePoint3d(value.point);
        else if (row.type == XoRb::Real)
            filer.writeDouble(value.point.x);
        else
            filer.writeInt64(value.integer);
    }
    return filer.status();
}

ErrorStatus XoDbDrawingHeader::fileIn(XoDbDwgFiler& filer, size_t first, size_t end) {
    // Reads into a copy, so that a failure halfway leaves the header as it was.
    auto values = m_values;
    for (const SettingRow& row : std::span(kSettings).subspan(first, end - first)) {
        // Asked before each row, since a file may hold only some of the later settings. The rows
        // not reached keep their present values. The first part has no such exit.
        if (first == kFirstLater && filer.left() == 0)
            break;  // The file was saved before this setting was added.
        if (row.role == Role::Place && filer.kind() == XoDbDwgFiler::kUndoFiler)
            continue;
        Value& value = values[static_cast<size_t>(row.setting)];
        if (row.container != Container::None)
            filer.readHardPointerId(value.id);
        else if (row.type == XoRb::Point3d)
            filer.readPoint3d(value.point);
        else if (row.type == XoRb::Real)
            filer.readDouble(value.point.x);
        else
            filer.readInt64(value.integer);
        const double number = row.type == XoRb::Real ? value.point.x : static_cast<double>(value.integer);
        const bool isNumber = row.container == Container::None && row.type != XoRb::Point3d;
        // A number counts only if it was read without error. A DISTANCEFORMAT of 7, for example,
        // exceeds the 5 in its row and makes the drawing damaged.
        if (filer.status() == ErrorStatus::Ok && isNumber && (number < row.least || number > row.most))
            filer.setStatus(ErrorStatus::DamagedDrawing);
    }
    if (filer.status() == ErrorStatus::Ok)
        m_values = values;
    return filer.status();
}

// ---- values by name ----

static std::wstring nameOfScale(XoDbObjectId id) {
    // An id that is null or names something other than a scale gives an empty name.
    const auto* scale = XoDbObjectAccess::peek<XoDbAnnotationScale>(id);
    return scale ? scale->name() : L"";
}

// For an unknown name the buffer is returned as it was constructed, so callers can tell by its
// type.
resbuf XoDbDatabase::headerValue(const wchar_t* name) const {
    resbuf value;
    const auto setting = xodbFindSetting(name);
    if (!setting)
        return value;
    value.type = static_cast<int16_t>(xodbSettingType(*setting));
    switch (value.type) {
        case XoRb::Short:
            // Loses nothing for a value within its range, as the ranges of the Short rows fit in
            // 16 bits.
            value.int16 = static_cast<int16_t>(header().integer(*setting));
            break;
        case XoRb::Long:
            value.int64 = header().integer(*setting);
            break;
        case XoRb::Real:
            value.real = header().real(*setting);
            break;
        case XoRb::Point3d: {
            const XoGePoint3d& point = header().point(*setting);
            value.point = {point.x, point.y, point.z};
            break;
        }
        default:
            // The scale is taken from spaces(), where setHeaderValue() also puts it, and not from
            // the id in this header.
            value.text = *setting == XoDbSetting::AnnotationScale ? nameOfScale(spaces().annotationScale())
                                                                  : header().text(*setting);
    }
    return value;
}

// The type must match exactly: a Real for a Short setting is refused, not rounded. Names are
// turned into ids here, and the set methods then check ranges and owners.
ErrorStatus XoDbDatabase::setHeaderValue(const wchar_t* name, const resbuf& value) {
    const auto setting = xodbFindSetting(name);
    if (!setting || value.type != xodbSettingType(*setting))
        return ErrorStatus::InvalidInput;
    switch (value.type) {
        case XoRb::Short:
            // Storing the number alone would not make another viewport current, so the call that
            // does so is used.
            if (*setting == XoDbSetting::ViewportNumber)
                return makeViewportCurrent(value.int16, this);
            return header().set(*setting, static_cast<int>(value.int16));
        case XoRb::Long:
            return header().set(*setting, static_cast<int>(value.int64));
        case XoRb::Real:
            return header().set(*setting, value.real);
        case XoRb::Point3d:
            return header().set(*setting, XoGePoint3d(value.point[0], value.point[1], value.point[2]));
        default:
            break;
    }
    // Likewise, a layout is made current by the layout manager, which gets the name as it is.
    if (*setting == XoDbSetting::CurrentLayout)
        return xodbLayoutManager().setCurrentLayout(value.text.c_str(), this);
    // The container is either a symbol table or a dictionary. If neither finds the name, the id
    // stays null, and the tests below rely on that.
    const auto* container = XoDbObjectAccess::peek(containerOf(*this, rowOf(*setting).container));
    XoDbObjectId id;
    if (const auto* table = xoCast<XoDbSymbolTable>(container))
        table->find(value.text.c_str(), id);
    else if (const auto* dictionary = xoCast<XoDbDictionary>(container))
        dictionary->find(value.text.c_str(), id);
    if (id.isNull() && *setting == XoDbSetting::AnnotationScale && spaces().current() == XoDbSpaces::Model)
        xodbAnnotationScales(this)->addCommon(value.text.c_str(), id);  // Earlier versions didn't give it to drawings.
    // A name that was not found is an error. An empty one goes on as a null id, meaning no object,
    // which set() accepts for all of these settings except CURRENTLAYER.
    if (id.isNull() && !value.text.empty())
        return ErrorStatus::InvalidInput;
    if (*setting == XoDbSetting::AnnotationScale)
        return spaces().setAnnotationScale(id);
    return header().set(*setting, id);
}

// ---- file properties ----

ErrorStatus xodbGetSummaryInfo(XoDbDatabase* database, XoDbSummaryInfo& info) {
    if (!database)
        return ErrorStatus::NoDatabase;
    // A copy, so later changes to `info` do not reach the drawing. If the drawing is null, `info`
    // is left untouched.
    info = database->fileProperties().summary;
    return ErrorStatus::Ok;
}
ErrorStatus xodbPutSummaryInfo(XoDbDatabase* database, const XoDbSummaryInfo& info) {
    if (!database)
        return ErrorStatus::NoDatabase;
    // Replaces the whole summary, custom texts included. To change one text, get the summary first
    // and put it back.
    database->fileProperties().summary = info;
    return ErrorStatus::Ok;
}
ErrorStatus xodbGetOwnerAppGuid(XoDbDatabase* database, XoGuid& guid) {
    if (!database)
        return ErrorStatus::NoDatabase;
    guid = database->fileProperties().ownerApplication;
    return ErrorStatus::Ok;
}
ErrorStatus xodbSetOwnerAppGuid(XoDbDatabase* database, const XoGuid& guid) {
    if (!database)
        return ErrorStatus::NoDatabase;
    database->fileProperties().ownerApplication = guid;
    return ErrorStatus::Ok;
}
ErrorStatus xodbGetContributingApps(XoDbDatabase* database, std::vector<XoGuid>& guids) {
    if (!database)
        return ErrorStatus::NoDatabase;
    // Replaces what the caller's list held instead of adding to it.
    guids = database->fileProperties().contributingApplications;
    return ErrorStatus::Ok;
}
ErrorStatus xodbSetContributingApp(XoDbDatabase* database, const XoGuid& guid) {
    if (!database)
        return ErrorStatus::NoDatabase;
    auto& guids = database->fileProperties().contributingApplications;
    // Adding the same application twice leaves one entry, and the list keeps the order in which
    // they first came.
    if (std::find(guids.begin(), guids.end(), guid) == guids.end())
        guids.push_back(guid);
    return ErrorStatus::Ok;
}
