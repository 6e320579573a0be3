/*
 * Carries out the commands that attach objects to a curve and change where along, across and above
 * it they sit. A command first collects its answers, and an empty answer ends it before anything
 * is changed. The position commands share askPosition, which asks for an object, a distance and an
 * alignment, and for a point where one is needed. For the directions along and across, footOf then
 * projects the point onto the host curve and a setter turns the result into an anchor position.
 * Edits to existing anchors run as callbacks of changeAnchors and hand it back a status.
 */
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/Frames.h"
#include "blocks/anchors/AnchorCommands.h"
#include "blocks/anchors/AnchorEditing.h"
#include "blocks/anchors/AnchorPrompts.h"
#include "blocks/anchors/AnchorTexts.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

using namespace ZelAnchors;
using Volo::ErrorStatus;

namespace {

using Anchor = ZelDbCurveAnchor;

// A part of the object that a distance can be measured to. Which edge is the near one depends on the side from which
// the user measures.
struct Alignment {
    Zelu::KeywordRow keyword;
    // The second code mirrors the first, so that a near edge stays near when the distance runs the
    // other way. Middle and vertical alignments have the same value in both.
    int32_t code, codeFromOtherSide;
};
constexpr Alignment kAlong[] = {{L"Near", Keyword::kNear, Anchor::kLowerEdge, Anchor::kUpperEdge},
                                {L"Far", Keyword::kFar, Anchor::kUpperEdge, Anchor::kLowerEdge},
                                {L"Center", Keyword::kCenterAlong, Anchor::kMiddle, Anchor::kMiddle}};
constexpr Alignment kAcross[] = {{L"Inner", Keyword::kInner, Anchor::kLowerEdge, Anchor::kUpperEdge},
                                 {L"Outer", Keyword::kOuter, Anchor::kUpperEdge, Anchor::kLowerEdge},
                                 {L"Center", Keyword::kCenterAcross, Anchor::kMiddle, Anchor::kMiddle}};
// cmdCurveAnchorSetPositionZ asks for no point, so there is no side to measure from. It reads
// `code` alone, and both codes are equal here.
constexpr Alignment kVertical[] = {{L"Bottom", Keyword::kBottom, Anchor::kBottom, Anchor::kBottom},
                                   {L"Top", Keyword::kTop, Anchor::kTop, Anchor::kTop},
                                   {L"Center", Keyword::kCenterVertical, Anchor::kCenter, Anchor::kCenter}};

// Returns null if the prompt is cancelled or the picked keyword is not in the list. Otherwise the
// result points into the array behind `choices`, which must outlive it, as the constexpr tables
// above do.
const Alignment* askAlignment(std::span<const Alignment> choices) {
    const ZelKeywordArray keywords = Zelu::keywordsOf(choices, &Alignment::keyword);
    const ZelRmCString message = xoFormat(zelText(Text::kMeasureTo), keywords.displayList());
    ZelUiPrKeyWord prompt(message, keywords.initGetString());
    int index = 0;
    // The index is used for `choices` as well, so the keywords must keep the order of the rows
    // they were built from.
    const bool isChosen = prompt.go() == PromptResult::Value && keywords.findGlobal(prompt.keyWordPicked(), index);
    return isChosen ? &choices[static_cast<size_t>(index)] : nullptr;
}

struct PositionQuestions {
    int32_t pointMessage;  // 0 if no point is asked for
    int32_t distanceMessage, distanceMode;
    std::span<const Alignment> alignments;
};
struct PositionAnswers {
    XoDbObjectId object;
    XoGePoint3d point;
    double distance;
    // Refers to an entry of the constexpr tables, so it stays valid after askPosition has
    // returned.
    const Alignment& alignment;
};

// Asks in a chain: a question is put only if the one before it was answered, and a missing answer
// is passed on as an empty value down to the last check. The result is therefore either complete
// or absent.
std::optional<PositionAnswers> askPosition(const PositionQuestions& questions) {
    const auto object = selectOneAnchoredObject(Text::kSelectCurveAnchored, Anchor::desc());
    if (!object)
        return std::nullopt;
    // Without a point message the default point stands in for an answer, so that the chain goes on
    // to the distance.
    const auto point = questions.pointMessage != 0 ? askWorldPoint(questions.pointMessage) : XoGePoint3d();
    const auto distance = point ? askDistance(questions.distanceMessage, questions.distanceMode) : std::nullopt;
    const Alignment* const alignment = distance ? askAlignment(questions.alignments) : nullptr;
    // An alignment that isn't null implies that the point and the distance are there too, which is
    // what the dereferences below rely on.
    if (!alignment)
        return std::nullopt;
    return PositionAnswers{*object, *point, *distance, *alignment};
}

// The place on an anchor's curve that is closest to a point.
struct Foot {
    XoGeMatrix3d frame;
    // Measured along the curve; the two add up to its length. On a curve of length 10 with the
    // foot at 3 they are 3 and 7.
    double fromStart, fromEnd;
    bool isInFirstHalf;
};

// Reports why there is none.
std::optional<Foot> footOf(const XoGePoint3d& point, const Anchor& anchor) {
    const XoDbOpened<XoDbCurve> host(anchor.hostId());
    if (!host) {
        // An erased host is null once the drawing has been reopened.
        zelBaseReportStatus(anchor.hostId().isNull() ? ErrorStatus::WasErased : host.status());
        return std::nullopt;
    }
    const auto curve = ZelHostCurve::of(*host);
    XoGePoint3d closest;
    // A host that offers no curve and a projection that fails end with the same message.
    if (!curve || host->closestPoint(point, closest) != ErrorStatus::Ok) {
        zelPrintFailure(Text::kNoClosestPoint);
        return std::nullopt;
    }
    const double distance = curve->distanceOf(closest);
    return Foot{curve->frameAt(distance), distance, curve->length() - distance, curve->isInFirstHalf(closest)};
}

// Measures from the end of the curve whose half holds the foot, with the distance leading away
// from that end. On a curve of length 10, a foot at 3 and a distance of 2 give 5 from the start. A
// foot at 8 gives -(2 + 2) = -4 from the end, where the minus leads back along the curve and the
// opposite edge becomes the near one.
ErrorStatus setPositionAlong(Anchor& anchor, const Foot& foot, const PositionAnswers& answers) {
    if (foot.isInFirstHalf)
        return anchor.setPositionAlongCurve(
            {answers.alignment.code, foot.fromStart + answers.distance, Anchor::kStart});
    return anchor.setPositionAlongCurve(
        {answers.alignment.codeFromOtherSide, -(foot.fromEnd + answers.distance), Anchor::kEnd});
}

ErrorStatus setPositionAcross(Anchor& anchor, const Foot& foot, const PositionAnswers& answers) {
    const XoGePoint3d onCurve = Zel::originOf(foot.frame);
    // A length without a sign, so the side of the point has to come from the test below. If the
    // test holds, a gap of 3 and a distance of 2 give a position of 5.
    const double gap = answers.point.distanceTo(onCurve);
    if (Zel::pointSideOfLine(answers.point, onCurve, foot.frame * XoGeVector3d::kXAxis,
                             foot.frame * XoGeVector3d::kZAxis))
        return anchor.setPositionAcrossCurve({answers.alignment.code, answers.distance + gap});
    return anchor.setPositionAcrossCurve({answers.alignment.codeFromOtherSide, answers.distance - gap});
}

void setPositionFromPoint(const PositionQuestions& questions,
                          ErrorStatus (*set)(Anchor&, const Foot&, const PositionAnswers&)) {
    const auto answers = askPosition(questions);
    if (!answers)
        return;
    changeAnchors<Anchor>({answers->object}, [&](Anchor& anchor, ZelDbAnchorableEntity&) {
        const auto foot = footOf(answers->point, anchor);
        // footOf has already told the user why there is no foot, so this returns Ok rather than a
        // second error.
        return foot ? set(anchor, *foot, *answers) : ErrorStatus::Ok;
    });
}

// Called once the anchor has its new host. Moves the object along the curve to the point, and keeps its positions
// across the curve and in height.
ErrorStatus moveAlongNewCurve(Anchor& anchor, ZelDbAnchorableEntity& entity, const XoGePoint3d& point) {
    // Copied before anything moves, because the calls below can change the positions that the
    // anchor holds.
    const Anchor::Position across = anchor.positionAcrossCurve(), vertical = anchor.positionVertical();
    // A braced list is evaluated from left to right, so the calls run in this order, and the later
    // ones run even if an earlier one fails. The location has to be set before the two saved
    // positions are written back.
    return firstFailure({entity.updateFromAnchor(),  // first, so that the object keeps its rotation against the curve
                         entity.setLocation(point), anchor.setPositionAcrossCurve(across),
                         anchor.setPositionVertical(vertical), entity.refreshAnchor()});
}

// Compares the straight distances to the two ends, not lengths along the curve. If the start is 2
// away and the end 9, the result is true for an anchor that refers to the end. A tie counts as
// nearer to the start. An anchor without a host curve gives false, so cmdCurveAnchorSetEnd leaves
// it as it is.
bool isMeasuredFromFartherEnd(const Anchor& anchor, const XoGePoint3d& point) {
    const auto curve = anchor.hostCurve();
    if (!curve)
        return false;
    const bool isStartNearer = curve->startPoint().distanceTo(point) <= curve->endPoint().distanceTo(point);
    return anchor.positionAlongCurve().referenceEnd == (isStartNearer ? Anchor::kEnd : Anchor::kStart);
}

}  // namespace

void ZelUiCmdAnchor::cmdCurveAnchorAttach() {
    const auto object = pickAnchorable(Text::kPickObjectToAnchor);
    const auto host = object ? pickHostFor(*object, Text::kPickCurve, XoDbCurve::desc()) : std::nullopt;
    if (!host)
        return;
    const XoGePoint3d point = host->snappedPoint();
    forEachAnchorable({*object}, XoDb::OpenMode::ForWrite, [&](ZelDbAnchorableEntity& entity) {
        auto anchor = std::make_unique<Anchor>();
        // The anchor needs its host before it is handed to the entity, and the location is set
        // last, when the entity is already anchored. If either step is refused, the entity isn't
        // moved.
        if (anchor->setHostId(host->id) != ErrorStatus::Ok || entity.setAnchor(std::move(anchor)) != ErrorStatus::Ok)
            zelPrintFailure(Text::kCurveRefused);
        else
            zelBaseReportStatus(entity.setLocation(point));
    });
}

void ZelUiCmdAnchor::cmdCurveAnchorSetCurve() {
    const XoDbObjectIdArray ids = selectAnchoredObjects({.classes = {Anchor::desc()}, .matchesDerived = false});
    const auto host = ids.isEmpty() ? std::nullopt : pickHost(Text::kPickNewCurve, XoDbCurve::desc());
    if (!host)
        return;
    // Objects that are on the picked curve already are left where they are and reported together
    // at the end.
    int alreadyThere = 0;
    changeAnchors<Anchor>(ids, [&](Anchor& anchor, ZelDbAnchorableEntity& entity) {
        // The picked curve can itself be one of the selected objects. This is tested first, before
        // its anchor is given the object's own id as host.
        if (entity.id() == host->id)
            zelPrintFailure(Text::kHostIsObject);
        else if (anchor.hostId() == host->id)
            ++alreadyThere;
        else if (anchor.setHostId(host->id) != ErrorStatus::Ok)
            zelPrintFailure(Text::kCurveRefused);
        else
            return moveAlongNewCurve(anchor, entity, host->point);
        // Also reached by the cases that have printed or counted their own result, so that they
        // don't return an error on top of it.
        return ErrorStatus::Ok;
    });
    if (alreadyThere > 0)
        zelPrint(Text::kAlreadyOnCurve, alreadyThere);
}

void ZelUiCmdAnchor::cmdCurveAnchorSetPositionX() {
    // No negative distance is accepted, because setPositionAlong adds it to the distance of the
    // foot from the nearer end. A negative one would turn back towards that end.
    setPositionFromPoint({Text::kPointAlong, Text::kDistanceAlong, PromptMode::NoNegative, kAlong}, &setPositionAlong);
}

void ZelUiCmdAnchor::cmdCurveAnchorSetPositionY() {
    setPositionFromPoint({Text::kPointAcross, Text::kDistanceAcross, PromptMode::Any, kAcross}, &setPositionAcross);
}

void ZelUiCmdAnchor::cmdCurveAnchorSetPositionZ() {
    // The height needs no foot on the curve, so the 0 leaves out the question for a point and the
    // answers go to the anchor directly.
    const auto answers = askPosition({0, Text::kDistanceVertical, PromptMode::Any, kVertical});
    if (!answers)
        return;
    changeAnchors<Anchor>({answers->object}, [&](Anchor& anchor, ZelDbAnchorableEntity&) {
        return anchor.setPositionVertical({answers->alignment.code, answers->distance});
    });
}

void ZelUiCmdAnchor::cmdCurveAnchorSetRotation() {
    const XoDbObjectIdArray ids = selectAnchoredObjects({.classes = {Anchor::desc()}});
    if (const auto angle = ids.isEmpty() ? std::nullopt : askAngle(Text::kCurveRotation))
        changeAnchors<Anchor>(ids, [&](Anchor& anchor, ZelDbAnchorableEntity&) { return anchor.setRotation(*angle); });
}

void ZelUiCmdAnchor::cmdCurveAnchorSetEnd() {
    const XoDbObjectIdArray ids = selectAnchoredObjects({.classes = {Anchor::desc()}});
    const auto point = ids.isEmpty() ? std::nullopt : askWorldPoint(Text::kPointNearEnd);
    if (!point)
        return;
    int swapped = 0;
    changeAnchors<Anchor>(ids, [&](Anchor& anchor, ZelDbAnchorableEntity&) {
        if (!isMeasuredFromFartherEnd(anchor, *point))
            return ErrorStatus::Ok;
        const ErrorStatus status = anchor.swapReferenceEnd();
        // Adds 1 for an anchor that was swapped successfully. Anchors that are measured from the
        // nearer end already have left above and don't count.
        swapped += status == ErrorStatus::Ok;
        return status;
    });
    zelPrint(Text::kEndsChanged, swapped);
}
