// The settings of a drawing. System variables that belong to a drawing are read from and written to this header, which
// notifies the drawing's reactors and the editor of every change.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "system/com/Guid.h"

class XoDbDatabase;
class XoDbDwgFiler;
struct resbuf;

// Codes of the units in which a drawing or a block is drawn.
namespace XoDbUnits {
enum : int { None = 0, Metres = 2, Decimetres = 23, Centimetres = 24, Millimetres = 25, Feet = 30, Inches = 31 };
}

// Files store the settings in this order, so new ones are added at the end. DrawingHeader.cpp describes each in a row.
enum class XoDbSetting : uint8_t {
    InsertionUnits,  // XoDbUnits
    InsertionBase,
    Measurement,  // 0 imperial, 1 metric
    TileMode,
    ModelElevation,
    PaperElevation,
    UcsOrigin,  // of the model; see also SheetUcsOrigin
    UcsXAxis,
    UcsYAxis,
    LinetypeScale,
    AttributeMode,
    AnnotationScale,
    IndexControl,
    LineweightUnits,
    DistanceFormat,  // 1 scientific, 2 decimal, 3 feet and decimal inches, 4 feet and fractional inches, 5 fractional
    DistancePrecision,
    AngleFormat,  // 0 degrees, 1 degrees, minutes and seconds, 2 grads, 3 radians, 4 surveyor's units
    AnglePrecision,
    ExtendedNames,
    CurrentLayer,
    CurrentColor,
    CurrentLinetype,
    CurrentLinetypeScale,
    CurrentLineweight,
    CurrentMaterial,
    CurrentTextStyle,
    CurrentDimensionStyle,
    DimensionRowIncrement,
    DimensionFallbackFactor,
    DimensionScale,
    PlotStyleMode,  // 0 by name, 1 by colour
    CurrentLayout,
    ViewportNumber,
    ZeroSuppression,  // of decimal distances: 4 leading, 8 trailing zeros
    SheetUcsOrigin,
    SheetUcsXAxis,
    SheetUcsYAxis,
    AutoAttachPropertySets,
    Count
};

// The name, in upper case as it is passed to reactors, and the type of the value, an XoRb code such as 5003.
const wchar_t* xodbSettingName(XoDbSetting setting);
int xodbSettingType(XoDbSetting setting);
std::optional<XoDbSetting> xodbFindSetting(const wchar_t* name);  // ignores case

class XoDbDrawingHeader {
public:
    explicit XoDbDrawingHeader(XoDbDatabase& database);

    int integer(XoDbSetting setting) const { return static_cast<int>(value(setting).integer); }
    double real(XoDbSetting setting) const { return value(setting).point.x; }
    const XoGePoint3d& point(XoDbSetting setting) const { return value(setting).point; }
    XoDbObjectId id(XoDbSetting setting) const { return value(setting).id; }
    std::wstring text(XoDbSetting setting) const;  // for settings that hold an id: the name of that object
    bool names(XoDbObjectId id) const;             // whether the object is the current layer, style or the like

    // These record the change for undo and notify reactors and the editor, even if the value stays the same. They
    // return InvalidInput if the setting has another type or the value is out of range.
    Volo::ErrorStatus set(XoDbSetting setting, int integer);
    Volo::ErrorStatus set(XoDbSetting setting, double real);
    Volo::ErrorStatus set(XoDbSetting setting, const XoGePoint3d& point);
    Volo::ErrorStatus set(XoDbSetting setting, XoDbObjectId id);

    // By how much the drawing was scaled since it was opened. Lengths that belong to the drawing but are neither saved
    // nor undone are kept divided by this factor, so that they follow a change of unit and its undo.
    double lengthScale() const { return m_lengthScale; }
    // Scales the settings that are lengths. Call this when the whole drawing is scaled.
    void scaleLengths(double factor);

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    // Sends no notices. An undo filer doesn't change the settings that undo leaves alone.
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
    // File the settings that were added later, which a file has at another place. Older files lack some or all of them.
    Volo::ErrorStatus fileOutLater(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileInLater(XoDbDwgFiler& filer);
    void notifyChangesSince(const XoDbDrawingHeader& former);  // notifies of settings that undo or redo has changed
    // Changes a setting with notices but without undo, as switching to another layout or viewport does.
    void switchTo(XoDbSetting setting, int integer);
    // These change a setting without notices or undo.
    void setSilently(XoDbSetting setting, int64_t integer) { m_values[static_cast<size_t>(setting)].integer = integer; }
    void setSilently(XoDbSetting setting, XoDbObjectId id) { m_values[static_cast<size_t>(setting)].id = id; }
    // Copies the settings that neither refer to objects nor say what is shown.
    void copySilently(const XoDbDrawingHeader& other);

private:
    struct Value {
        int64_t integer = 0;
        XoGePoint3d point;  // a real number is stored in x
        XoDbObjectId id;
        bool operator==(const Value& v) const {
            return integer == v.integer && id == v.id && point.x == v.point.x && point.y == v.point.y &&
                   point.z == v.point.z;
        }
    };
    const Value& value(XoDbSetting setting) const { return m_values[static_cast<size_t>(setting)]; }
    Volo::ErrorStatus change(XoDbSetting setting, int type, const Value& value);
    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer, size_t first, size_t end) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer, size_t first, size_t end);
    void changeWithNotices(XoDbSetting setting, const std::function<Volo::ErrorStatus()>& change);

    XoDbDatabase* m_database;
    double m_lengthScale = 1;
    std::array<Value, static_cast<size_t>(XoDbSetting::Count)> m_values;
};

struct XoDbSummaryInfo {
    std::wstring title, subject, author, keywords, comments, lastSavedBy, revisionNumber, hyperlinkBase;
    std::vector<std::pair<std::wstring, std::wstring>> custom;
    bool operator==(const XoDbSummaryInfo&) const = default;
};

// Data that is saved with the drawing but that undo doesn't change.
struct XoDbFileProperties {
    XoDbSummaryInfo summary;
    XoGuid ownerApplication;
    std::vector<XoGuid> contributingApplications;
    std::map<XoGuid, std::map<int32_t, std::wstring>> propertySets;  // numbered texts
    std::vector<uint8_t> preview;                                    // an image; empty if there is none
};

// These return NoDatabase if the database is null.
Volo::ErrorStatus xodbGetSummaryInfo(XoDbDatabase* database, XoDbSummaryInfo& info);
Volo::ErrorStatus xodbPutSummaryInfo(XoDbDatabase* database, const XoDbSummaryInfo& info);
Volo::ErrorStatus xodbGetOwnerAppGuid(XoDbDatabase* database, XoGuid& guid);
Volo::ErrorStatus xodbSetOwnerAppGuid(XoDbDatabase* database, const XoGuid& guid);
Volo::ErrorStatus xodbGetContributingApps(XoDbDatabase* database, std::vector<XoGuid>& guids);
Volo::ErrorStatus xodbSetContributingApp(XoDbDatabase* database, const XoGuid& guid);  // adds it to the list
