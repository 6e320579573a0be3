/*
 * Answers reads and writes of system variables from one constant table, whose rows give the scope,
 * type, default and optional functions of each variable. A variable object holds little more than
 * the index of its row, so the functions and the objects both end in `read` and `write`. Drawing
 * values are passed to the database, computed ones to the function of the row, and the others live
 * in maps keyed by row index, where a missing entry means the default. `write` checks a value and
 * tells the editor before and after storing it, while `xoedStoreVar` puts a value straight into a
 * map.
 */
#include "host/ed/Variables.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/ViewRecords.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/ed/Ucs.h"
#include "host/ed/selection/Selection.h"
#include "host/gs/ViewState.h"
#include "system/process/Faults.h"
#include "system/process/Memory.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// Decides where a value lives and whether a document is required: `read` and `write` fail without
// one for every scope except Session.
enum class Scope {
    Drawing,   // Stored by the database, which also sends the notifications.
    Document,  // Stored here, with one value for each document.
    Session,
};

using Compute = void (*)(resbuf& value, XoApDocument* document);  // The document can be null.
using Store = void (*)(const resbuf& value, XoApDocument& document);

// The table fills these fields by position, so a new field belongs at the end, with a default,
// unless all rows are adapted.
struct Row {
    const wchar_t* name;
    Scope scope;
    int16_t type = XoRb::None;  // That of a drawing's variable is known by the drawing.
    // Default for both Short and Real rows. `byDefault` casts it to 16 bits, so for a Short row it
    // must be a whole number in that range.
    double number = 0;
    const wchar_t* text = L"";
    bool isReadOnly = false;
    // Receives a value already filled with the row's default and may leave it untouched if it has
    // nothing to report.
    Compute compute = nullptr;  // Computes the value, if it is not stored here.
    // If set, `write` calls this instead of filling a map. Such a row needs `compute` too, because
    // `read` would otherwise look in the map and find only the default.
    Store store = nullptr;
    // Not for Session rows: the scaling uses the document, which can be null there. Computed rows
    // are returned by `read` before the scaling.
    bool isLength = false;  // Follows a change of the drawing's unit.
};

constexpr bool kReadOnly = true, kIsLength = true;

// ---- computed values ----

void setPoint(resbuf& value, const XoGePoint3d& point) {
    value.point = {point.x, point.y, point.z};
}

// Calls `use` with the current view of the drawing.
template <class Use>
void withView(resbuf& value, XoApDocument* document, Use use) {
    // Without a document, or if the view cannot be opened, `use` is not called and the value keeps
    // the default of its row. The opened object stays in scope while `use` reads the view data
    // obtained from it.
    const XoDbOpened<XoDbObject> object(document ? xodbCurrentViewId(document->database()) : XoDbObjectId());
    if (const XoDbViewData* view = object ? xodbViewData(object.get()) : nullptr)
        use(value, *view);
}

// The member is a template argument, so each instance is an ordinary function whose address fits
// `Compute`, and the lambda needs no capture.
template <double XoDbViewData::*Member>
void viewReal(resbuf& value, XoApDocument* document) {
    withView(value, document, [](resbuf& v, const XoDbViewData& view) { v.real = view.*Member; });
}

void viewDirection(resbuf& value, XoApDocument* document) {
    withView(value, document, [](resbuf& v, const XoDbViewData& view) {
        const XoGePoint3d direction(view.direction.x, view.direction.y, view.direction.z);
        // `xoedTrans` takes a point, so the vector is repacked as one. The final `true` is given
        // only for this direction; the conversions of positions in `viewCentre` and `viewTarget`
        // leave it out.
        setPoint(v, xoedTrans(direction, XoEdSystem::World, XoEdSystem::Ucs, true));
    });
}

void annotativeSelected(resbuf& value, XoApDocument* document) {
    const auto isAnnotative = [](const XoEdSelected& member) {
        // An entity that cannot be opened, or that has no data per scale, counts as not
        // annotative.
        const XoDbOpened<XoDbEntity> entity(member.entity);
        return entity && entity->perScaleData() && entity->perScaleData()->isAnnotative();
    };
    // One annotative member is enough for 1. An empty selection or a missing document gives 0.
    value.int16 = document && std::ranges::any_of(XoEdSelectionSets::instance().pickfirst(document), isAnnotative);
}

void viewCentre(resbuf& value, XoApDocument* document) {
    withView(value, document, [](resbuf& v, const XoDbViewData& view) {
        // The centre has only two coordinates in the display system, so a zero is added for the
        // conversion.
        setPoint(v, xoedTrans({view.centre.x, view.centre.y, 0}, XoEdSystem::Display, XoEdSystem::Ucs));
    });
}

void viewTarget(resbuf& value, XoApDocument* document) {
    withView(value, document, [](resbuf& v, const XoDbViewData& view) {
        setPoint(v, xoedTrans(view.target, XoEdSystem::World, XoEdSystem::Ucs));
    });
}

void viewMode(resbuf& value, XoApDocument* document) {
    withView(value, document, [](resbuf& v, const XoDbViewData& view) {
        // The last bit is inverted: 16 is set when the front clip is not at the eye. A perspective
        // view with the front clip on and away from the eye gives 1 + 2 + 16 = 19, and a view with
        // all four flags false gives 16, not 0.
        v.int16 = static_cast<int16_t>((view.isPerspective ? 1 : 0) | (view.isFrontClipOn ? 2 : 0) |
                                       (view.isBackClipOn ? 4 : 0) | (view.isFrontClipAtEye ? 0 : 16));
    });
}

void ucsIsWorld(resbuf& value, XoApDocument*) {
    XoGeMatrix3d ucsToWorld;
    // If the current UCS cannot be read, it counts as the world system and the result is 1.
    value.int16 = xoedGetCurrentUCS(ucsToWorld) != XoResult::Normal || ucsToWorld.isEqualTo(XoGeMatrix3d()) ? 1 : 0;
}

void commandNames(resbuf& value, XoApDocument* document) {
    value.text = xoedCommandRunner().commandNames(document);
}

void commandActivity(resbuf& value, XoApDocument* document) {
    value.int16 = static_cast<int16_t>(xoedCommandRunner().activityBits(document));
}

void drawingName(resbuf& value, XoApDocument* document) {
    value.text = document ? document->fileName() : L"";
}

void screenSize(resbuf& value, XoApDocument* document) {
    const XoGePoint2d size =
        document ? XoGsViewState::current(document->database()).sizeInPixels() : XoGsViewState::screenSize();
    value.point = {size.x, size.y, 0};
}

void lastPoint(resbuf& value, XoApDocument* document) {
    if (document) {
        const XoDbSpaces& spaces = document->database()->spaces();
        // The drawing keeps the point outside the UCS, so it is converted on each read and follows
        // a change of the UCS. With a UCS that is only shifted by 10 in x, a stored (11, 2, 0)
        // reads as (1, 2, 0).
        setPoint(value, spaces.ucs().inverse() * spaces.lastPoint());
    }
}

void setLastPoint(const resbuf& value, XoApDocument& document) {
    XoDbSpaces& spaces = document.database()->spaces();
    // The inverse of the conversion in `lastPoint`; both must change together, or a value would
    // not read back as it was set.
    spaces.setLastPoint(spaces.ucs() * XoGePoint3d(value.point[0], value.point[1], value.point[2]));
}

// ---- the table ----

using enum Scope;
using XoRb::Point2d, XoRb::Point3d, XoRb::Real, XoRb::Short, XoRb::Text;

// The position of a row is the key of its stored values and the `m_row` of its variable object.
// Names must be in upper case and unique, because `find` converts the name it seeks to upper case
// and then compares exactly. Drawing rows give only a name, since the database knows their type
// and value.
constexpr Row kRows[] = {
    {L"TILEMODE", Drawing},
    {L"CVPORT", Drawing},
    {L"CANNOSCALE", Drawing},
    {L"INSBASE", Drawing},
    {L"INDEXCTL", Drawing},
    {L"MEASUREMENT", Drawing},
    {L"LTSCALE", Drawing},
    {L"LWUNITS", Drawing},
    {L"ATTMODE", Drawing},
    {L"ZELPSDAUTOATTACH", Drawing},

    {L"VIEWDIR", Document, Point3d, 0, L"", kReadOnly, &viewDirection},
    {L"VIEWCTR", Document, Point3d, 0, L"", kReadOnly, &viewCentre},
    {L"VIEWSIZE", Document, Real, 0, L"", kReadOnly, &viewReal<&XoDbViewData::height>},
    {L"VIEWTWIST", Document, Real, 0, L"", kReadOnly, &viewReal<&XoDbViewData::twist>},
    {L"TARGET", Document, Point3d, 0, L"", kReadOnly, &viewTarget},
    {L"VIEWMODE", Document, Short, 0, L"", kReadOnly, &viewMode},
    {L"FRONTZ", Document, Real, 0, L"", kReadOnly, &viewReal<&XoDbViewData::frontClip>},
    {L"BACKZ", Document, Real, 0, L"", kReadOnly, &viewReal<&XoDbViewData::backClip>},
    {L"LENSLENGTH", Document, Real, 0, L"", kReadOnly, &viewReal<&XoDbViewData::lensLength>},

    {L"LASTPOINT", Document, Point3d, 0, L"", false, &lastPoint, &setLastPoint},
    {L"ANNOSELECTED", Document, Short, 0, L"", kReadOnly, &annotativeSelected},
    {L"CMDNAMES", Document, Text, 0, L"", kReadOnly, &commandNames},
    {L"HATCHNAME", Document, Text, 0, L"SOLID"},
    {L"HATCHANGLE", Document, Real},
    {L"HATCHSCALE", Document, Real, 1, L"", false, nullptr, nullptr, kIsLength},
    {L"HATCHSPACING", Document, Real, 1, L"", false, nullptr, nullptr, kIsLength},
    {L"HATCHDOUBLE", Document, Short},
    {L"UCSISWORLD", Document, Short, 1, L"", kReadOnly, &ucsIsWorld},
    {L"ERRORNUMBER", Document, Short},
    {L"ZELXREFPSDAUTOATTACH", Document, Short, 1},
    {L"ZELEIPINPROGRESS", Document, Short},
    {L"ZELOBJECTISOLATEMODE", Document, Short},

    {L"CMDACTIVE", Session, Short, 0, L"", kReadOnly, &commandActivity},
    {L"CMDECHO", Session, Short, 1},
    {L"OSMODE", Session, Short},
    {L"ORTHOMODE", Session, Short},
    {L"PICKFIRST", Session, Short, 1},
    {L"PREVIEWFILTER", Session, Short, 7},
    {L"PREVIEWEFFECT", Session, Short, 2},
    {L"PREVIEWFACEEFFECT", Session, Short, 1},
    {L"GRIPHOVER", Session, Short, 11},
    {L"GRIPHOT", Session, Short, 12},
    {L"GRIPSIZE", Session, Short, 5},
    {L"DYNMODE", Session, Short, 3},
    {L"UCSICON", Session, Short, 3},
    {L"SCREENSIZE", Session, Point2d, 0, L"", kReadOnly, &screenSize},
    {L"RIBBONSTATE", Session, Short},
    {L"NOMUTT", Session, Short},
    {L"HPGAPTOL", Session, Real},
    {L"MEASUREINIT", Session, Short},
    {L"SELECTIONANNODISPLAY", Session, Short, 1},
    {L"VPLAYEROVERRIDESMODE", Session, Short, 1},
    {L"RASTERPREVIEW", Session, Short, 1},
    {L"TRACEMODE", Session, Short},
    {L"SDI", Session, Short},
    {L"VOLOPREFIX", Session, Text},
    {L"FILEDIALOG", Session, Short, 1},
    {L"UCSKEEP", Session, Short},
    {L"DRAWINGNAME", Session, Text, 0, L"", kReadOnly, &drawingName},
    {L"ZELPSDVISIBILITY", Session, Short},
    {L"ZELVCOMPARETOLERANCE", Session, Real, 0.1},
    {L"ZELVCOMPAREIGNORETEXT", Session, Short},
    {L"ZELVCOMPAREIGNOREHATCH", Session, Short, 1},
    {L"ZELVCOMPAREOLDCOLOR", Session, Text},
    {L"ZELVCOMPARENEWCOLOR", Session, Text},
    {L"ZELVCOMPAREUNCHANGEDCOLOR", Session, Text},
    {L"ZELENABLESECTIONCLEANUP", Session, Short},
    {L"ZELPURGEZELDATAVERBOSE", Session, Short},
    {L"ZELENABLEFORCECRASH", Session, Short},
    {L"ZELPOSTCOMPAREUPDATE", Session, Short, 1},
    {L"FASTSHADEDMODE", Session, Short, 1},
    {L"HELPPREFIX", Session, Text},
};

// ---- stored values ----

std::map<int, resbuf>& sessionValues() {
    // Allocated and never deleted, so that a destructor that runs late in the exit of the process
    // can still restore a variable.
    static auto* values = new std::map<int, resbuf>;
    return *values;
}

// Returns null if the variable is stored per document and there is none.
std::map<int, resbuf>* valuesOf(const Row& row, XoApDocument* document) {
    if (row.scope == Scope::Session)
        return &sessionValues();
    return document ? &document->variables().values : nullptr;
}

int16_t typeOf(const Row& row) {
    // A drawing variable that the database does not know falls back to the type of its row, which
    // is None.
    const auto setting = row.scope == Scope::Drawing ? xodbFindSetting(row.name) : std::nullopt;
    return setting ? static_cast<int16_t>(xodbSettingType(*setting)) : row.type;
}

resbuf byDefault(const Row& row) {
    resbuf value;
    value.type = row.type;
    // All the members are filled whatever the type, and `type` tells readers which one counts. A
    // default of 0.1 gives 0 here and 0.1 in `real`.
    value.int16 = static_cast<int16_t>(row.number);
    value.real = row.number;
    value.text = row.text;
    return value;
}

// Returns false if there is no value: a document is required but missing, or the database answers
// with type None.
bool read(int index, XoApDocument* document, resbuf& value) {
    const Row& row = kRows[index];
    if (row.scope != Scope::Session && !document)
        return false;
    if (row.scope == Scope::Drawing) {
        value = document->database()->headerValue(row.name);
        return value.type != XoRb::None;
    }
    value = byDefault(row);
    if (row.compute) {
        row.compute(value, document);
        return true;
    }
    // Cannot be null here, because a missing document was refused above for all but Session rows.
    const auto& values = *valuesOf(row, document);
    if (const auto stored = values.find(index); stored != values.end())
        value = stored->second;
    // Lengths are stored divided by the scale and multiplied again on reading. If 10 is set at a
    // scale of 2, 5 is stored, and at a scale of 4 it reads as 20. An unset length is scaled as
    // well, so a default of 1 reads as 4 there.
    if (row.isLength)
        value.real *= document->database()->header().lengthScale();
    return true;
}

// A value of a related type is converted, such as a 2D point for a 3D one.
ErrorStatus write(int index, XoApDocument* document, const resbuf& given) {
    const Row& row = kRows[index];
    // Compares kinds rather than exact types. This test comes before the one for a document, so a
    // read-only variable gives InvalidInput even when none is open.
    if (row.isReadOnly || xoutKindOf(given.type) != xoutKindOf(typeOf(row)))
        return ErrorStatus::InvalidInput;
    if (row.scope != Scope::Session && !document)
        return ErrorStatus::NoCurrentDocument;
    resbuf value = given;
    // The copy must not keep the link to the caller's list, whose other buffers can be gone by the
    // time the value is read.
    value.next = nullptr;
    // Readers such as `getReal` compare the type exactly, so the declared type replaces the given
    // one.
    value.type = typeOf(row);
    // Leaves before the notifications below, which would otherwise be sent a second time, as the
    // database sends its own.
    if (row.scope == Scope::Drawing)
        return document->database()->setHeaderValue(row.name, value);
    XoEditor* const editor = xoedEditor();
    // Sent only after the checks have passed, so a refused value causes no notification, and
    // before the change, so that a listener can still read the old value.
    if (editor)
        editor->variableWillChange(nullptr, row.name);
    if (row.isLength)
        value.real /= document->database()->header().lengthScale();
    if (row.store)
        row.store(value, *document);
    else
        (*valuesOf(row, document))[index] = std::move(value);
    if (editor)
        editor->variableChanged(nullptr, row.name, true);
    return ErrorStatus::Ok;
}

// Compares only addresses, because callers can pass a pointer to anything.
XoApDocument* documentOfOwner(const void* owner) {
    if (owner && xoapDocManager())
        for (XoApDocument* document : xoapDocManager()->documents())
            if (document->database() == owner)
                return document;
    // Can be null too, in which case `write` accepts only Session rows.
    return xoapCurrentDocument();
}

}  // namespace

bool XoRxVariable::isShared() const {
    return kRows[m_row].scope == Scope::Session;
}

resbuf XoRxVariable::value() const {
    resbuf value;
    // The result is not checked: after a failed read the buffer has no usable type, which
    // `xoedGetVar` and the typed getters test.
    read(m_row, xoapCurrentDocument(), value);
    return value;
}

ErrorStatus XoRxVariable::setValue(const resbuf* value, void* owner, std::wstring* failure, bool) {
    const ErrorStatus status = value ? write(m_row, documentOfOwner(owner), *value) : ErrorStatus::InvalidInput;
    // On success the caller's text is left untouched.
    if (failure && status != ErrorStatus::Ok)
        *failure = m_readOnly ? m_name + L" can only be read" : L"No value for " + m_name;
    return status;
}

XoRxVariablesDictionary* XoRxVariablesDictionary::theDictionary() {
    static auto* dictionary = new XoRxVariablesDictionary;
    return dictionary;
}

XoRxVariablesDictionary::XoRxVariablesDictionary() {
    // Runs once, when the dictionary is first used. Variables are never removed afterwards, so the
    // pointers that `find` returns stay valid.
    for (int i = 0; i < static_cast<int>(std::size(kRows)); ++i) {
        auto variable = std::make_unique<XoRxVariable>();
        variable->m_name = kRows[i].name;
        variable->m_type = typeOf(kRows[i]);
        variable->m_readOnly = kRows[i].isReadOnly;
        variable->m_row = i;
        m_variables[kRows[i].name] = std::move(variable);
    }
}

XoRxVariable* XoRxVariablesDictionary::find(const wchar_t* name) const {
    const auto variable = m_variables.find(xoUpper(name ? name : L""));
    return variable == m_variables.end() ? nullptr : variable->second.get();
}

int16_t XoRxVariablesDictionary::getInt16(const wchar_t* name, int16_t byDefault) const {
    const XoRxVariable* variable = find(name);
    const resbuf value = variable ? variable->value() : resbuf();
    // Nothing is converted: an unknown name, a missing document or a variable of another type
    // gives the caller's default. Asking for the Real HPGAPTOL with a default of 3 returns 3.
    return value.type == XoRb::Short ? value.int16 : byDefault;
}

double XoRxVariablesDictionary::getReal(const wchar_t* name, double byDefault) const {
    const XoRxVariable* variable = find(name);
    const resbuf value = variable ? variable->value() : resbuf();
    return value.type == XoRb::Real ? value.real : byDefault;
}

std::wstring XoRxVariablesDictionary::getText(const wchar_t* name, const wchar_t* byDefault) const {
    const XoRxVariable* variable = find(name);
    const resbuf value = variable ? variable->value() : resbuf();
    return value.type == XoRb::Text ? value.text : byDefault;
}

std::vector<XoRxVariable*> XoRxVariablesDictionary::variables() const {
    std::vector<XoRxVariable*> all;
    for (const auto& [name, variable] : m_variables)
        all.push_back(variable.get());
    return all;
}

int xoedGetVar(const wchar_t* name, resbuf* value) {
    const XoRxVariable* variable = XoRxVariablesDictionary::theDictionary()->find(name);
    // The fault check comes last, so it is reached only by calls with a known name and a buffer; a
    // result other than 0 makes the call fail.
    if (!variable || !value || XoFaults::take(XoFaultyCall::ReadVariable) != 0)
        return XoResult::Error;
    resbuf current = variable->value();
    if (current.type == XoRb::None)
        return XoResult::Error;
    // Keeps the caller's link, so a buffer in the middle of a list can be filled without cutting
    // off the rest. On failure the buffer is not touched at all.
    current.next = value->next;
    *value = std::move(current);
    return XoResult::Normal;
}

int xoedSetVar(const wchar_t* name, const resbuf* value) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // Destructors restore variables.
    XoRxVariable* variable = XoRxVariablesDictionary::theDictionary()->find(name);
    return variable && variable->setValue(value) == ErrorStatus::Ok ? XoResult::Normal : XoResult::Error;
}

void xoedStoreVar(const wchar_t* name, const resbuf& value, XoApDocument* document) {
    const XoRxVariable* variable = XoRxVariablesDictionary::theDictionary()->find(name);
    if (!variable)
        return;
    const int index = variable->row();
    // The value goes in as given, without the type check, the type conversion and the length
    // scaling of `write`. For a Session row the document does not matter; for others nothing is
    // stored if there is none.
    if (auto* values = valuesOf(kRows[index], document ? document : xoapCurrentDocument()))
        (*values)[index] = value;
}

void xoedResetSessionVars() {
    // An empty map is enough, because `read` starts from the default of the row.
    sessionValues().clear();
}

void xoedStoreErrorNumber(XoEdErrorNumber number, XoApDocument* document) {
    resbuf value;
    // Must be set here, because `xoedStoreVar` does not supply the type and `getInt16` would
    // ignore a value without it.
    value.type = XoRb::Short;
    value.int16 = static_cast<int16_t>(number);
    xoedStoreVar(L"ERRORNUMBER", value, document);
}
