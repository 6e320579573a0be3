// The polygon commands that make a profile definition from a polygon, and a polygon from a definition.
#include "base/data/Append.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/ProfileDef.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "profiles/definitions/ProfileDefCommands.h"
#include "profiles/definitions/ProfileDefTexts.h"
#include "profiles/definitions/ProfileFromCurves.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelProfileDef;

namespace {

// The outline in the axes that belong to the polygon's normal: for a polygon in plan, in world coordinates.
std::optional<ZelPickedProfile> outlineOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbPolygon> polygon(id);
    zelBaseReportStatus(polygon.status());
    if (!polygon || !polygon->profile())
        return std::nullopt;
    // The inverse matrix leads from the world into the plane's axes. It travels with the outline,
    // so that world points can be brought into the same axes later.
    ZelPickedProfile outline{*polygon->profile(), XoGeMatrix3d::planeToWorld(polygon->normal()).inverse()};
    // The right-hand matrix applies first: from the polygon's own coordinates to the world, then
    // into the plane.
    outline.profile.transformBy(outline.worldToProfile * polygon->localToWorld());
    outline.profile.normalise();  // the polygon may be mirrored
    return outline;
}

// Returns true for a new definition, and nothing after a cancel.
std::optional<bool> askNewOrExisting() {
    constexpr Zelu::KeywordRow kChoices[] = {{L"New", Keyword::kNew}, {L"Existing", Keyword::kExisting}};
    // The answer is a row's index, so New has to stay the first row for the comparison with 0
    // below.
    const std::optional<int> choice = Zelu::askChoice(Text::AskNewOrExisting, kChoices, 0, Zelu::ListedKeywords::All);
    return choice ? std::optional(*choice == 0) : std::nullopt;
}

// Returns Ok after a cancel.
ErrorStatus storeInExistingDefinition(const ZelGeProfile& profile, const XoGePoint2d& insertionPoint) {
    // The id is also null if there are no definitions. chooseDefinition has then printed a failure
    // itself, and Ok keeps the caller from reporting another.
    const XoDbObjectId id = ZelUiCmdProfileDef::chooseDefinition();
    if (id.isNull())
        return ErrorStatus::Ok;
    const XoDbOpened<ZelDbProfileDef> definition(id, XoDb::OpenMode::ForWrite);
    return definition ? definition->setProfile(profile, insertionPoint) : definition.status();
}

int outerRingCount(const ZelGeProfile& profile) {
    int count = 0;
    // A ring with a negative signed area is a hole and isn't counted; one with zero area is. Areas
    // of 100 and -20 give 1, areas of 100 and 50 give 2.
    for (int i = 0; i < profile.ringCount(); ++i)
        count += profile.ringAt(i)->signedArea() >= 0;
    return count;
}

}  // namespace

void ZelUiCmdPolygon::polygonAsProfile() {
    XoDbObjectId polygon;
    // Each step yields nothing after a cancel or failure, and the next one then isn't asked.
    // Nothing is stored until the outline, the point and the choice are all there.
    const auto outline = selectPolygon(ZelPolygon::SelectPolygon, polygon) ? outlineOf(polygon) : std::nullopt;
    if (!outline)
        return;
    const auto point = askProfileInsertionPoint(Text::AskPolygonInsertionPoint, Keyword::kPolygonCentroid, *outline);
    if (const auto isNew = point ? askNewOrExisting() : std::nullopt)
        zelBaseReportStatus(*isNew ? storeInNewProfileDef(outline->profile, *point, Text::AskNewName)
                                   : storeInExistingDefinition(outline->profile, *point));
}

// The new polygon starts as a clone of `pattern` and so takes over its other properties; only the
// coordinate system, style and profile are replaced. The dialog form keeps the pattern's style,
// while the command-line form asks for one.
void ZelUiCmdPolygon::convertProfileDefinition(bool isDialogForm, const ZelDbPolygon& pattern) {
    const auto placement = ZelUiCmdProfileDef::askForPlacement();
    XoDbObjectId style = pattern.styleId();
    // The order matters: the placement is tested before its profile is read, and the style is
    // asked only once there is a placement. An empty profile ends the command without a message.
    if (!placement || (!isDialogForm && askPolygonStyle(style) != ErrorStatus::Ok) || placement->profile.isEmpty())
        return;
    // Holes are accepted, but a definition with several separate outlines is refused before
    // anything is created.
    if (outerRingCount(placement->profile) > 1)
        return zelPrintFailure(Text::SeveralOuterRings);

    // The clone belongs to this pointer until it is appended, so it is deleted if setProfile
    // fails.
    std::unique_ptr<ZelDbPolygon> polygon(xoCast<ZelDbPolygon>(pattern.clone()));
    polygon->setCoordinateSystem(placement->toWorld);
    polygon->setStyleId(style);
    XoDbObjectId id;
    ErrorStatus status = polygon->setProfile(std::make_unique<ZelGeProfile>(placement->profile));
    if (status == ErrorStatus::Ok)
        status = Zel::appendToCurrentSpace(std::move(polygon), &id);
    zelBaseReportStatus(status);
    // The id is set only by a successful append, so the selection has to wait for it.
    if (status == ErrorStatus::Ok && isDialogForm) {
        showPropertiesPalette();
        Zelu::setPickfirstId(id);
    }
}
