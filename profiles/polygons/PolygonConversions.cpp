#include "app/Entry.h"
#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "profiles/polygons/PolygonCommands.h"
#include "ui/create/PropertiesPalette.h"
#include "ui/keywords/KeywordArray.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/PromptValues.h"
#include "util/prompts/Pickfirst.h"
#include "util/prompts/PromptUtilities.h"

using Volo::ErrorStatus;

namespace {

enum Message : int32_t {
    kSelectPolygons = 8977,
    kEraseConverted = 9078,
    kWithoutOutline = 9079,
    kSelectPolylines = 9080,
    kNotClosed = 9081,
    kStylesHeading = 9102,
    kAskTarget = 10293,
    kConverted = 10294,
    kUnknownStyle = 10296,
    kPolylinesMade = 10535,
    kListRequest = 10583,
    kAskStyle = 10603,
    kErasePolygons = 11764
};

// When the user settles what the new polygons are like: afterwards in the properties palette, on the command line, or
// beforehand in the pattern.
enum class Form { Dialog, CommandLine, Pattern };

ZelRmCString text(Message message) {
    return Zel::loadText(kZelCoreName, message);
}

void printCount(Message message, int count) {
    if (count > 0)
        Zel::printMessage(kZelCoreName, message, count);
}

std::unique_ptr<ZelDbPolygon> makePattern() {
    auto pattern = std::make_unique<ZelDbPolygon>();
    pattern->initFromDatabase(xodbWorkingDatabase());
    return pattern;
}

bool askTarget() {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword(9872, L"PLines", 9438);
    keywords.setDefault(0);
    ZelRmCString defaultName, defaultText;
    const ZelRmCString list = keywords.displayListWithDefault(defaultName, defaultText, true);
    ZelUiPrKeyWordDef prompt(xoFormat(text(kAskTarget), list).c_str(), keywords.initGetString().c_str(),
                             defaultName.c_str(), defaultText.c_str());
    return prompt.go() == PromptResult::Value;
}

// True with the id of a style; false when the user cancelled or named none. The id stays as it is in a drawing without
// styles.
bool askStyle(XoDbObjectId& id) {
    ZelStrObjIdList styles;
    ZelUiCmdPolygon::getPolygonStyles(styles);
    if (styles.isEmpty())
        return true;
    const bool hasStandard = !styles.find(Zel::kStandardName).isNull();
    ZelUiPromptStringDef prompt(text(kAskStyle).c_str(), hasStandard ? Zel::kStandardName : styles.nameAt(0).c_str(),
                                Zelu::extendedNamesAllowed());
    const ZelRmCString listRequest = text(kListRequest);
    do {
        if (prompt.value == listRequest) {
            Zel::printMessage(kZelCoreName, kStylesHeading);
            for (int i = 0; i < styles.length(); ++i)
                xoutPrintf(L"  %s \n", styles.nameAt(i));
        }
        if (prompt.go() != PromptResult::Value)
            return false;
    } while (prompt.value == listRequest);
    const XoDbObjectId found = styles.find(prompt.value.c_str());
    if (found.isNull()) {
        Zel::printMessage(kZelCoreName, kUnknownStyle, prompt.value);
        return false;
    }
    id = found;
    return true;
}

void convertPolylines(const ZelDbPolygon& pattern, Form form) {
    ZelUiPrEntitySet selection(text(kSelectPolylines).c_str(), nullptr);
    selection.addAllowedClass(XoDbPolyline::desc());
    bool erases = false;
    if (selection.go() != PromptResult::Value ||
        Zelu::getYesNo(text(kEraseConverted).c_str(), erases, false) != PromptResult::Value)
        return;

    std::vector<std::pair<XoDbObjectId, std::unique_ptr<ZelDbPolygon>>> conversions;
    int notClosed = 0, withoutOutline = 0;
    for (const XoDbObjectId polyline : selection.selectedIds()) {
        std::unique_ptr<ZelDbPolygon> polygon;
        const ZelDbPolygon::Conversion outcome = ZelDbPolygon::fromEntity(polyline, pattern, polygon);
        notClosed += outcome == ZelDbPolygon::Conversion::NotClosed;
        withoutOutline += outcome == ZelDbPolygon::Conversion::NoOutline;
        if (polygon)
            conversions.emplace_back(polyline, std::move(polygon));
    }
    XoDbObjectId style = pattern.styleId();
    if (form == Form::CommandLine && !conversions.empty() && !askStyle(style))
        return;

    XoDbObjectIdArray converted, polygons;
    for (auto& [polyline, polygon] : conversions) {
        polygon->setStyleId(style);
        if (const ErrorStatus status = Zel::appendToCurrentSpace(polygon.get(), true); status != ErrorStatus::Ok) {
            zelBaseReportStatus(status);
            continue;
        }
        converted.append(polyline);
        polygons.append(polygon->id());
        polygon.release()->close();
    }
    if (form == Form::Dialog && !polygons.isEmpty()) {
        showPropertiesPalette();
        Zelu::setPickfirstIds(polygons);
    }
    printCount(kNotClosed, notClosed);
    printCount(kWithoutOutline, withoutOutline);
    printCount(kConverted, converted.length());
    if (erases)
        ZelUiCmd::eraseObjects(converted);
}

void convert(Form form) {
    if (askTarget())
        convertPolylines(*makePattern(), form);
}

// How many it made: all of them, else fewer.
int appendPolylines(const ZelGeProfile& profile, const XoGeMatrix3d& toWorld) {
    int made = 0;
    for (int i = 0; i < profile.ringCount(); ++i) {
        std::unique_ptr<XoDbPolyline> polyline = profile.ringAt(i)->makePolyline();
        polyline->transformBy(toWorld);
        if (Zel::appendToCurrentSpace(polyline.get()) != ErrorStatus::Ok)
            continue;
        polyline.release();
        ++made;
    }
    return made;
}

}  // namespace

void ZelUiCmdPolygon::getPolygonStyles(ZelStrObjIdList& styles) {
    ZelDbPolygonStyleDictionary dictionary(xodbWorkingDatabase());
    dictionary.open();
    dictionary.fill(styles);
}

void ZelUiCmdPolygon::polygonConvert() {
    convert(Form::Dialog);
}
void ZelUiCmdPolygon::polygonConvertCmdLine() {
    convert(Form::CommandLine);
}

void ZelUiCmdPolygon::polygonToolToPline() {
    const std::unique_ptr<ZelDbPolygon> pattern = makePattern();
    propertiesPaletteRequest5(pattern.get());
    convertPolylines(*pattern, Form::Pattern);
}

void ZelUiCmdPolygon::polygonAsPolyline() {
    ZelUiPrEntitySet selection(text(kSelectPolygons).c_str(), nullptr);
    selection.addAllowedClass(ZelDbPolygon::desc());
    bool erases = false;
    if (selection.go() != PromptResult::Value ||
        Zelu::getYesNo(text(kErasePolygons).c_str(), erases, false) != PromptResult::Value)
        return;
    int made = 0;
    for (const XoDbObjectId id : selection.selectedIds()) {
        const XoDbOpened<ZelDbPolygon> polygon(id, XoDb::OpenMode::ForWrite);
        if (!polygon)
            return;
        const auto profile = polygon->profile();
        const int count = profile ? appendPolylines(*profile, polygon->localToWorld()) : 0;
        if (erases && (!profile || count == profile->ringCount()))
            polygon->erase();
        made += count;
    }
    Zel::printMessage(kZelCoreName, kPolylinesMade, made);
}
