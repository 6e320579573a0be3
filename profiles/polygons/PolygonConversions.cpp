/*
 * Turns polylines and profile definitions into polygons, and polygons back into polylines. Most of
 * the way in runs through convert, which asks what to convert and makes a pattern polygon. For
 * polylines, convertPolylines then selects the sources, and convertObjectsToPolygons builds the
 * polygons in memory, settles their style and adds them to the drawing. The way back,
 * polygonAsPolyline, copies profile and matrix out of each polygon and then either adds polylines
 * beside it or puts them in its place.
 */
#include "base/data/Append.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "profiles/definitions/ProfileDefTexts.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/dialogs/HostDialogs.h"
#include "util/documents/PreparedChanges.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;
using namespace ZelPolygon;

namespace {

// The values must follow the order in which askConversionTarget adds its keywords, because the
// index that comes back from the prompt is compared with them: PLines is added first and is 0,
// PRofile second and is 1.
enum ConversionSource : int32_t { kPolylines, kProfile };  // The index of the keyword that converts polylines.

// A count of zero prints nothing, so callers can pass their counters without testing them first.
void printCount(Text message, int count) {
    if (count > 0)
        zelPrint(message, count);
}

// The pattern is not added to the drawing. The caller owns it, and conversions read the style and
// other properties from it.
std::unique_ptr<ZelDbPolygon> makePattern() {
    ZelDbPolygonStyleDictionary(xodbWorkingDatabase()).open();  // A new drawing gets its style "Standard" here.
    auto pattern = std::make_unique<ZelDbPolygon>();
    ZelUiCmdPolygon().setObjectDefaults(pattern.get(), xodbWorkingDatabase());
    return pattern;
}

}  // namespace

// --- To polygons ---

void ZelUiCmdPolygon::convert(bool isDialogForm) {
    // Stands before makePattern, so that a style made there falls within its lifetime. On the
    // polyline path keep is called only after convertPolylines has returned true; after a
    // cancelled prompt or without a result, the object is destroyed without it.
    ZelPreparedChanges preparations(xodbWorkingDatabase());
    int32_t target = kPolylines;
    if (askConversionTarget(target) != PromptResult::Value)
        return;
    // The pattern is a temporary. It lives until the end of the whole expression, so it outlasts
    // the call that takes it by reference.
    if (target == kProfile)
        convertProfileDefinition(isDialogForm, *makePattern());
    else if (convertPolylines(isDialogForm, *makePattern(), true))
        preparations.keep();
}

int ZelUiCmdPolygon::askConversionTarget(int32_t& target) {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword({L"PLines", Keyword::kPolylines});
    keywords.addKeyword({L"PRofile", ZelProfileDef::Keyword::kProfile}, true, true,
                        HostDialogList().add(XoApHostDialogZelUiDlgGenericDefId::instance()));
    const std::optional<int> choice =
        Zelu::askChoice(Text::AskTarget, std::move(keywords), kPolylines, Zelu::ListedKeywords::All);
    // A cancelled prompt gives no value. Then target keeps what the caller had put in, and the
    // result is Cancelled.
    target = choice.value_or(target);
    return choice ? PromptResult::Value : PromptResult::Cancelled;
}

// Returns true if at least one polygon was added, which is what the callers need to know before
// they keep their preparations. With isStyled false the style prompt is skipped and the polygons
// take the style that the pattern carries.
bool ZelUiCmdPolygon::convertPolylines(bool showsPalette, const ZelDbPolygon& pattern, bool isStyled) {
    ZelUiPrEntitySet selection(zelText(Text::SelectPolylines));
    selection.addAllowedClass(XoDbPolyline::desc());
    bool erases = false;
    if (selection.go() != PromptResult::Value ||
        Zelu::getYesNo(zelText(Text::EraseConverted).c_str(), erases, false) != PromptResult::Value)
        return false;
    XoDbObjectIdArray converted;
    const ErrorStatus status =
        convertObjectsToPolygons(selection.selectedIds(), converted, pattern, showsPalette, isStyled, erases);
    if (status != ErrorStatus::Ok || converted.isEmpty())
        return false;
    if (erases) {
        // The array holds the ids of the sources. A source whose id went over to its polygon now
        // names that polygon, and erasing it would destroy the result. If two of three ids have
        // become polygons, one is left for eraseObjects.
        std::erase_if(converted, [](XoDbObjectId id) { return id.isKindOf(ZelDbPolygon::desc()); });
        eraseObjects(converted);  // They are on locked layers, which this reports.
    }
    return true;
}

// Works in two passes. The first builds all polygons in memory and counts what cannot be
// converted; the second adds them. The style is asked in between, so cancelling that prompt leaves
// the drawing without new polygons and prints no counts.
ErrorStatus ZelUiCmdPolygon::convertObjectsToPolygons(const XoDbObjectIdArray& sources, XoDbObjectIdArray& converted,
                                                      const ZelDbPolygon& pattern, bool showsPalette, bool isStyled,
                                                      bool replaces) {
    std::vector<std::pair<XoDbObjectId, std::unique_ptr<ZelDbPolygon>>> conversions;
    int notClosed = 0, withoutOutline = 0;
    for (const XoDbObjectId source : sources) {
        std::unique_ptr<ZelDbPolygon> polygon;
        const ZelDbPolygon::Conversion outcome = ZelDbPolygon::fromEntity(source, pattern, polygon);
        // A comparison adds 1 or 0, and an outcome has one value, so a source is counted in at
        // most one of the two counters.
        notClosed += outcome == ZelDbPolygon::Conversion::NotClosed;
        withoutOutline += outcome == ZelDbPolygon::Conversion::NoOutline;
        if (polygon)
            conversions.emplace_back(source, std::move(polygon));
    }
    XoDbObjectId style = pattern.styleId();
    // Asks only if there is a polygon to give the style to. If the palette is to be shown, the
    // pattern's style is used instead.
    if (isStyled && !showsPalette && !conversions.empty() && askPolygonStyle(style) != ErrorStatus::Ok)
        return ErrorStatus::InvalidInput;

    XoDbObjectIdArray polygons;
    for (auto& [source, polygon] : conversions) {
        polygon->setStyleId(style);
        XoDbObjectId id;
        // A failure is reported and the loop goes on, so one bad source does not stop the others,
        // and the method still returns Ok. The two arrays grow together: entry 2 of converted is
        // the source of entry 2 of polygons.
        if (const ErrorStatus status = Zel::addConverted(std::move(polygon), source, replaces, &id);
            status != ErrorStatus::Ok) {
            zelBaseReportStatus(status);
            continue;
        }
        converted.append(source);
        polygons.append(id);
    }
    if (showsPalette && !polygons.isEmpty()) {
        showPropertiesPalette();
        Zelu::setPickfirstIds(polygons);
    }
    printCount(Text::NotClosed, notClosed);
    printCount(Text::WithoutOutline, withoutOutline);
    printCount(Text::Converted, polygons.length());
    return ErrorStatus::Ok;
}

// Writes style only at the very end, so the caller's value survives a cancelled prompt or an
// unknown name. If the drawing has no styles, there is nothing to ask and the result is Ok with
// style unchanged.
ErrorStatus ZelUiCmdPolygon::askPolygonStyle(XoDbObjectId& style) {
    ZelStrObjIdList styles;
    getPolygonStyles(styles);
    if (styles.isEmpty())
        return ErrorStatus::Ok;
    // The suggested name must exist in the drawing. Without the standard style the first one
    // listed is used, and the test above makes sure that there is a first one.
    const bool hasStandard = !styles.find(Zel::kStandardName).isNull();
    ZelUiPromptStringDef prompt(zelText(Text::AskStyle), hasStandard ? Zel::kStandardName : styles.nameAt(0),
                                Zelu::extendedNamesAllowed());
    const ZelRmCString listRequest = zelText(Text::ListRequest);
    // A request for the list is answered at the start of the next pass, so the names appear above
    // the repeated prompt. A style with the same name as the request could not be chosen here.
    do {
        if (prompt.value == listRequest) {
            zelPrint(ZelSharedText::kStylesInDrawing);
            for (int i = 0; i < styles.length(); ++i)
                xoutPrintf(L"  %s \n", styles.nameAt(i));
        }
        if (prompt.go() != PromptResult::Value)
            return ErrorStatus::InvalidInput;
    } while (prompt.value == listRequest);
    const XoDbObjectId found = styles.find(prompt.value.c_str());
    if (found.isNull()) {
        zelPrintFailure(Text::UnknownStyle, prompt.value);
        return ErrorStatus::InvalidInput;
    }
    style = found;
    return ErrorStatus::Ok;
}

void ZelUiCmdPolygon::getPolygonStyles(ZelStrObjIdList& styles) {
    ZelDbPolygonStyleDictionary dictionary(xodbWorkingDatabase());
    dictionary.open();
    dictionary.fill(styles);
}

void ZelUiCmdPolygon::polygonConvert() {
    convert(true);
}
void ZelUiCmdPolygon::polygonConvertCmdLine() {
    convert(false);
}

void ZelUiCmdPolygon::polygonToolToPline() {
    ZelPreparedChanges preparations(xodbWorkingDatabase());
    const std::unique_ptr<ZelDbPolygon> pattern = makePattern();
    if (propertiesPaletteRequest5(pattern.get()) && convertPolylines(false, *pattern, false))
        preparations.keep();
}

// --- From polygons ---

// Returns a polyline for each ring of the profile.
static std::vector<std::unique_ptr<XoDbEntity>> makePolylines(const ZelGeProfile& profile,
                                                              const XoGeMatrix3d& toWorld) {
    std::vector<std::unique_ptr<XoDbEntity>> polylines;
    for (int i = 0; i < profile.ringCount(); ++i) {
        // The rings are in the polygon's own coordinates, so each polyline has to be moved by
        // toWorld before it is added to a space.
        polylines.push_back(profile.ringAt(i)->makePolyline());
        polylines.back()->setDatabaseDefaults(xodbWorkingDatabase());
        polylines.back()->transformBy(toWorld);
    }
    return polylines;
}

// Returns how many polylines were really added. A profile with an outline and two holes gives at
// most 3; a ring that could not be appended is left out of the count.
int ZelUiCmdPolygon::appendPolylines(const ZelGeProfile& profile, const XoGeMatrix3d& toWorld) {
    int appended = 0;
    for (auto& polyline : makePolylines(profile, toWorld))
        appended += Zel::appendToCurrentSpace(std::move(polyline)) == ErrorStatus::Ok;
    return appended;
}

void ZelUiCmdPolygon::polygonAsPolyline() {
    ZelUiPrEntitySet selection(zelText(Text::SelectPolygon));
    selection.addAllowedClass(ZelDbPolygon::desc());
    bool erases = false;
    if (selection.go() != PromptResult::Value || Zelu::getYesNo(erases) != PromptResult::Value)
        return;
    const XoDbObjectId space = currentSpaceId();
    // Read before the loop, because it has to show the order in which the polygons stood before
    // polylines replaced them.
    const XoDbObjectIdArray drawOrder = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(space));
    XoDbOrigins origins;  // of the polylines of holes
    int made = 0, locked = 0;
    for (const XoDbObjectId id : selection.selectedIds()) {
        XoDbOpened<ZelDbPolygon> polygon(id, XoDb::OpenMode::ForWrite);
        // Any polygon that cannot be opened for write is counted here, and the others are still
        // handled.
        if (!polygon) {
            ++locked;
            continue;
        }
        const auto profile = polygon->profile();
        const XoGeMatrix3d toWorld = polygon->localToWorld();
        // Profile and matrix are fetched while the polygon is open. It must be closed before its
        // id is handed on below, since an object that is open for write cannot be opened again.
        polygon.close();
        if (!erases) {
            made += profile ? appendPolylines(*profile, toWorld) : 0;
            continue;
        }
        XoDbObjectIdArray polylines;
        zelBaseReportStatus(Zel::replaceByHeirs(
            id, profile ? makePolylines(*profile, toWorld) : std::vector<std::unique_ptr<XoDbEntity>>(), &polylines));
        made += polylines.length();
        // One polyline may have taken over the polygon's id, and with it the polygon's place in
        // the draw order. The others need an entry: an outline that took the id and two holes give
        // two entries, both pointing to the polygon.
        for (const XoDbObjectId polyline : polylines)
            if (polyline != id)
                origins[polyline] = id;
    }
    if (!origins.empty())
        zelBaseReportStatus(xodbTakePlacesOfOrigins(space, drawOrder, origins));
    printCount(Text::LockedPolygons, locked);
    zelPrint(Text::PolylinesMade, made);
}
