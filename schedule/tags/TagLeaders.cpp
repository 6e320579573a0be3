// Asks for the leader of a tag, makes it, and ties it to the tag.
#include "base/data/Append.h"
#include "base/properties/LeaderEnds.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/tables/Styles.h"
#include "schedule/tags/Leaders.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagGeometry.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

using namespace ZelTag;
using Prompt = ZelUiPromptScheduleTagCreate;
using Volo::ErrorStatus;

namespace {

// Asks for the point after `start`, or with the keyword "New" for another start. Returns false if the user cancels.
bool askLeaderStart(const XoGePoint3d& start, ZelLeaderSketch& sketch, ZelUiPrPoint& nextPrompt) {
    // The sketch gets two points if the user accepts the given start, but only one after "New".
    // The caller's message depends on that count. `nextPrompt` is handed to each add so that the
    // caller's next question follows on from the point just added.
    constexpr Zelu::KeywordRow kKeywords[] = {{L"New", Keyword::kNew}};
    const ZelKeywordArray keywords = Zelu::keywordsOf(kKeywords);
    ZelUiPrPoint prompt(xoFormat(zelText(LeaderFirstSegment), keywords.displayList()), keywords.initGetString(), start);
    const int result = prompt.go();
    if (result == PromptResult::Value) {
        sketch.add(start, nextPrompt);
        sketch.add(prompt.point(), nextPrompt);
        return true;
    }
    ZelUiPrPoint otherStart(zelText(LeaderNewStart));
    if (result != PromptResult::Keyword || otherStart.go() != PromptResult::Value)
        return false;
    sketch.add(otherStart.point(), nextPrompt);
    return true;
}

// The annotative behaviour is a protocol extension that is looked up by class at run time. The
// result is null for an object whose class has none, so callers test it before use.
XoDbAnnotativeObjectPE* annotationOf(const XoDbObject& object) {
    return xoCast<XoDbAnnotativeObjectPE>(object.queryX(XoDbAnnotativeObjectPE::desc()));
}

bool isAnnotativeStyle(XoDbObjectId id) {
    const XoDbOpened<XoDbDimensionStyleTableRecord> style(id);
    return style && annotationOf(*style) && annotationOf(*style)->annotative(style.get());
}

}  // namespace

// Collects the points in a sketch and appends them to `points` only at the end, so a cancelled or
// too short leader leaves the caller's array as it was.
bool Prompt::promptLeaderPoints(const XoGePoint3d& start, Points& points) const {
    ZelLeaderSketch sketch;
    ZelUiPrPoint prompt(nullptr);
    // Allows Enter as an answer. It comes back as neither a value nor a cancellation and so ends
    // the loop below with the points gathered so far.
    prompt.setNullAllowed(true);
    if (!askLeaderStart(start, sketch, prompt))
        return false;
    const bool isLimited = runByTool && limitLeaderPoints;
    // The limit counts the start as well. If it is 3 and the user accepted the given start, two
    // points are already there and one more is asked for. Without a limit only Enter or a
    // cancellation ends the loop.
    while (!isLimited || sketch.points().length() < maxLeaderPoints) {
        prompt.setMessage(zelText(sketch.points().size() < 2 ? LeaderSecondPoint : LeaderNextPoint).c_str());
        const int result = prompt.go();
        if (result == PromptResult::Cancelled)
            return false;
        if (result != PromptResult::Value)
            break;
        sketch.add(prompt.point(), prompt);
    }
    if (sketch.points().size() < 2) {
        zelPrintFailure(LeaderTooShort);
        return false;
    }
    points.append(sketch.points());
    return true;
}

// Also leaves the points in `leaderPoints`, from which further objects later get leaders of the
// same shape. `lastPoint` is where the caller puts the tag.
bool Prompt::leaderThroughViewport(const XoGePoint3d& pickPoint, XoDbObjectId viewport, XoGePoint3d& lastPoint,
                                   XoDbObjectId& leader) {
    leaderPoints.clear();
    XoGePoint3d start = pickPoint;
    if (!viewport.isNull()) {
        // A pick through a viewport lies in the model, but the leader is drawn on the sheet. The
        // point therefore goes from the UCS to the world, through the viewport to the sheet, loses
        // its height there, and returns to the UCS that the prompts work in.
        const XoGePoint3d onSheet = viewportToPaperTransformById(viewport) * Zel::ucsToWcs(pickPoint);
        start = Zel::wcsToUcs(XoGePoint3d(onSheet.x, onSheet.y, 0));
    }
    if (!promptLeaderPoints(start, leaderPoints))
        return false;
    lastPoint = leaderPoints.back();
    return createLeader(leader);
}

bool Prompt::createLeaderFromPoints(XoDbObjectId& id, const Points& points) {
    findDimstyle();  // without one the leader gets the current style
    std::unique_ptr<XoDbLeader> leader = makeLeader(points, leaderType == ZelLeaderType::kSpline, dimstyleId);
    if (!leader) {
        zelPrintFailure(LeaderTooShort);
        return false;
    }
    // An annotative style takes its size from the annotation scale, so the leader is made
    // annotative. Any other style needs the scale of this command written to the leader itself.
    const ErrorStatus status = isAnnotativeStyle(dimstyleId) && annotationOf(*leader)
                                   ? annotationOf(*leader)->setAnnotative(leader.get(), true)
                                   : leader->setDimscale(dimensionScale);
    // The layer has to be set before the append below, which takes over ownership of the leader.
    newTag().layer.applyTo(*leader);
    return status == ErrorStatus::Ok && Zel::appendToCurrentSpace(std::move(leader), &id) == ErrorStatus::Ok;
}

ErrorStatus Prompt::attachLeaderToTag(XoDbObjectId tagId, XoDbObjectId leaderId) const {
    // The text style comes first because it can change the size of the tag, and the leader is
    // trimmed to that size.
    if (textStyleMode == kCurrentTextStyle)
        applyCurrentTextStyle(tagId);
    const XoDbOpened<XoDbLeader> leader(leaderId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    const XoDbOpened<XoDbEntity> tag(tagId);
    // Reports the status of whichever object failed to open, the leader first if both did.
    if (!leader || !tag)
        return leader ? tag.status() : leader.status();
    trimLeaderToTag(*leader, *tag);
    return leader->attachAnnotation(tagId);
}
