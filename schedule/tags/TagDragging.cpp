/*
 * Lets the user drag a single tag into place for an object, and draws leaders with or without a
 * tag. The tag is built in memory and located by the jig or by a leader, and only then appended to
 * the current space. After that the object gets its property sets, and last the tag is anchored
 * and the worksheet shown. Leader points and choices are gathered in one loop, where keywords can
 * change the shape and the dimension style between points.
 */
#include "schedule/tags/TagDragging.h"

#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/data/Append.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/properties/LeaderEnds.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/Tags.h"
#include "base/units/DwgSetup.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/tags/Leaders.h"
#include "schedule/tags/TagAnchoring.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagGeometry.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/placement/LocateJigs.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using namespace ZelTag;
using Volo::ErrorStatus;
using Zelu::KeywordRow;

namespace {

constexpr KeywordRow kDragKeywords[] = {{L"Centered", Keyword::kCentered}, {L"Leader", Keyword::kLeader}};
// They count from 1 in the order of kDragKeywords, so both must change together.
constexpr int32_t kCentered = 1, kLeader = 2;  // the results of a drag that ends with these

std::unique_ptr<ZelDbMvBlockRef> makeTag(XoDbObjectId definitionId) {
    double scale = 1;
    // The scale stays 1 if the definition cannot be opened or its drawing has no setup. The
    // definition is closed again at the end of this statement.
    if (const XoDbOpened<ZelDbMvBlockDef> definition(definitionId);
        definition && !Zel::setupId(definition->database()).isNull())
        scale = definition->newTagScale();
    auto tag = std::make_unique<ZelDbMvBlockRef>();
    tag->initFromDatabase(xodbWorkingDatabase());
    const bool isMade = tag->setDefinition(definitionId) == ErrorStatus::Ok &&
                        tag->blockRefSetScale(XoGeScale3d(scale)) == ErrorStatus::Ok;
    // The move must be written out, because a local variable inside a conditional expression is
    // not moved implicitly.
    return isMade ? std::move(tag) : nullptr;
}

int32_t dragTag(ZelDbMvBlockRef& tag) {
    const ZelKeywordArray keywords = Zelu::keywordsOf(kDragKeywords);
    ZelEdGeoLocateJig jig(&tag);
    jig.setMessage(xoFormat(zelText(TagLocationOrKeyword), keywords.displayList()).c_str());
    jig.setKeywords(keywords.initGetString().c_str());
    // Added to the controls that the jig already has, so that those stay in force.
    jig.setUserInputControls(jig.userInputControls() | XoEdJig::kEmptyAccepted);
    return jig.drag();
}

// Returns false if the user cancels.
bool askTagLocation(ZelDbMvBlockRef& tag, XoDbObjectId objectId, const ZelRmCString& layer) {
    const int32_t result = dragTag(tag);
    if (result != XoEdJig::kNormal && result != XoEdJig::kOther && result != kCentered && result != kLeader)
        return false;
    XoGePoint3d point;
    // createTagLeader moves the tag to the leader's end itself, so the point is not needed here. A
    // null id stops the whole placement.
    if (result == kLeader)
        return !createTagLeader(layer, &tag, point).isNull();
    // The centre is dropped onto the UCS plane. For a box from z = 0 to 3000 it lies at 1500, and
    // in the world UCS the tag goes to z = 0. If the object has no usable box, the tag stays where
    // the drag left it.
    if (const XoDbOpened<XoDbEntity> object(objectId);
        result == kCentered && object && boxCenter(*object, point) == ErrorStatus::Ok)
        tag.setLocation(Zel::ucsPlane().closestPoint(point));
    return true;
}

void anchorAndEdit(XoDbObjectId tagId, XoDbObjectId object) {
    // Opened just to see whether the object can be read, and closed again before the anchor and
    // the worksheet use it.
    if (const XoDbOpened<XoDbEntity> entity(object); !entity)
        return;
    if (const XoDbOpened<ZelDbMvBlockRef> tag(tagId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); tag) {
        auto anchor = std::make_unique<ZelDbConstrainedTagAnchor>();
        // The anchor is attached to the object before the tag takes ownership of it. If either
        // step is refused, the tag stays in the drawing without this anchor and the user is told.
        if (anchor->attachTo(object) != ErrorStatus::Ok || tag->setAnchor(std::move(anchor)) != ErrorStatus::Ok)
            zelPrintFailure(AnchorRefused);
    }
    // The worksheet is left out if the user has turned it off or the object is locked. By now the
    // tag is closed again.
    if (!readDisplayEditScheduleDataDialog() || Zel::isLocked(object, true))
        return;
    ZelUiWshtEditScheduleDataArrayParams record(ZelUiWshtEditScheduleDataParams::kPicked);
    record.isForTags = true;
    record.ids = {object};
    XoApHostDialogZelUiWshtEditScheduleData::instance()->showDialog(&record);
}

}  // namespace

void placeTagByDragging(const ZelRmCString& className, XoDbObjectId object, XoDbObjectId tagDefinition,
                        const ZelRmCString& layer) {
    using namespace ZelScheduleDataUtils;
    // A null definition gives no tag, and the function then ends without a question to the user.
    std::unique_ptr<ZelDbMvBlockRef> tag = tagDefinition.isNull() ? nullptr : makeTag(tagDefinition);
    if (!tag || !askTagLocation(*tag, object, layer))
        return;
    ZelTagLayer{.key = layer}.applyTo(*tag);
    XoDbObjectId tagId;
    // The tag is given away here and may be reached only by its id from now on. A failure is
    // reported and leaves the id null, which skips the anchor and the worksheet; the property sets
    // are added all the same.
    zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(tag), &tagId));
    zelBaseReportStatus(
        addPropertySetsToTarget(getAvailablePropertySetDefFor(className, xodbWorkingDatabase()), object));
    if (!tagId.isNull())
        anchorAndEdit(tagId, object);
}

// The tag may be null for a leader on its own. A null id means that the user cancelled or no
// leader could be made or stored; in the first two cases lastUcsPoint is unchanged.
XoDbObjectId createTagLeader(const ZelRmCString& layer, ZelDbEntity* tag, XoGePoint3d& lastUcsPoint) {
    ZelLeaderChoices choices;
    XoArray<XoGePoint3d> points;
    XoDbObjectId id;
    currentLeaderDimstyle(choices.dimstyleName);
    if (!promptLeaderVertices(points, choices))
        return id;
    std::unique_ptr<XoDbLeader> leader =
        makeLeader(points, choices.isSpline, dimstyleIdOf(choices.dimstyleName, xodbWorkingDatabase()));
    if (!leader)
        return id;
    leader->setLayer(layer.c_str());  // it stays on the current layer if there is none of that name
    leader->setDimscale(1);
    lastUcsPoint = points.back();
    // The tag has to be at the leader's end before the trimming, which depends on where the tag
    // lies. If it cannot be moved, the leader keeps its full length.
    if (tag && tag->setLocation(Zel::ucsToWcs(lastUcsPoint)) == ErrorStatus::Ok)
        trimLeaderAtEntity(*leader, *tag);
    zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(leader), &id));
    return id;
}

bool promptLeaderVertices(XoArray<XoGePoint3d>& points, ZelLeaderChoices& choices) {
    constexpr KeywordRow kKeywords[] = {{L"Type", Keyword::kType}, {L"Dimstyle", Keyword::kDimstyle}};
    const ZelKeywordArray keywords = Zelu::keywordsOf(kKeywords);
    ZelUiPrPoint prompt(xoFormat(zelText(FreeLeaderStart), keywords.displayList()), keywords.initGetString());
    ZelLeaderSketch sketch;
    for (int result = prompt.go(); result != PromptResult::Empty; result = prompt.go()) {
        if (result == PromptResult::Value) {
            sketch.add(prompt.point(), prompt);
            // After one point an empty answer is still refused, since a leader needs two; from the
            // second point on it ends the loop.
            const bool isComplete = sketch.points().size() >= 2;
            prompt.setMessage(zelText(isComplete ? FreeLeaderNextPoint : FreeLeaderSecondPoint).c_str());
            prompt.setNullAllowed(isComplete);
        } else if (result != PromptResult::Keyword) {
            // The points of the caller are untouched on a cancel, but shape and dimension style
            // may already have changed.
            return false;
        } else if (prompt.isKeyWordPicked(L"Type")) {
            promptLeaderShape(choices.isSpline);
        } else {
            // With two keywords on offer, one that is not "Type" must be "Dimstyle".
            promptLeaderDimstyle(choices.dimstyleName);
        }
    }
    points = sketch.points();
    return true;
}

void promptLeaderShape(bool& isSpline) {
    constexpr KeywordRow kShapes[] = {{L"STraight", Keyword::kStraight}, {L"SPline", Keyword::kSpline}};
    // The answers are row numbers, 0 for straight and 1 for spline; cancelling keeps the shape.
    if (const std::optional<int> choice = Zelu::askChoice(AskLeaderType, kShapes, isSpline ? 1 : 0))
        isSpline = *choice == 1;
}

bool promptLeaderDimstyle(ZelRmCString& name) {
    const std::optional<ZelRmCString> answer = askDimstyleName(name);
    if (!answer)
        return false;
    name = *answer;
    // A word that stands for the current style is replaced by that style's real name, so that
    // callers can look it up.
    if (namesCurrentDimstyle(name))
        return currentLeaderDimstyle(name);
    if (!dimstyleIdOf(name, xodbWorkingDatabase()).isNull())
        return true;
    // Printed before the fallback overwrites the name, so that the message shows what the user
    // typed.
    zelPrintFailure(DimstyleNotFound, name);
    return currentLeaderDimstyle(name);
}
