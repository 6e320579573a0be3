// The commands that change the vertices and rings of a profile that is edited in place.
#include "base/inplace/EditInPlaceProfile.h"
#include "base/profiles/ProfileDef.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "profiles/inplace/InplaceCommands.h"
#include "profiles/inplace/InplaceSession.h"
#include "profiles/inplace/InplaceTexts.h"
#include "profiles/inplace/RingEdits.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/view/ClickInPlane.h"
#include "util/view/Highlight.h"

using Volo::ErrorStatus;
using ZelInplace::Text;

namespace {

// A component, highlighted for as long as a command works on it. It is open only inside these functions, never while
// the user is asked.
class Component {
public:
    explicit Component(XoDbObjectId id) : m_id(id), m_highlight(id) {}

    // Returns null, after reporting why, if the component cannot be read.
    std::shared_ptr<const ZelGeProfile> profile() const {
        const XoDbOpened<ZelDbEditInPlaceProfile> component(m_id);
        zelBaseReportStatus(component.status());
        return component ? component->profile() : nullptr;
    }

    // Falls back to the identity matrix, so world coordinates are then used unchanged.
    XoGeMatrix3d frame() const {
        const XoDbOpened<ZelDbEditInPlaceProfile> component(m_id);
        return component ? component->localToWorld() : XoGeMatrix3d();
    }

    // Prompts return points in the user's coordinate system, so they have to become world points
    // before the component's frame is applied.
    XoGePoint2d toProfile(const XoGePoint3d& ucsPoint) const {
        return Zelu::clickInPlane(Zel::ucsToWcs(ucsPoint), frame());
    }

    // Far from the world's origin, shapes that are converted to the component's coordinates are less exact.
    XoGeTol tolerance() const { return XoGeContext::gTol.at(frame() * XoGePoint3d()); }

    // Empty if the component cannot be read or has no definition that can be opened; the ring
    // edits are then given no value.
    std::optional<int> ringValue() const {
        const XoDbOpened<ZelDbEditInPlaceProfile> component(m_id);
        const XoDbOpened<ZelDbProfileDef> definition(component ? component->options().definition : XoDbObjectId());
        return definition ? std::optional<int>(definition->ringValue()) : std::nullopt;
    }

    // Prints `ifInvalid`, if given, when the profile is refused.
    bool store(const ZelGeProfile& profile, std::optional<Text> ifInvalid) const {
        const XoDbOpened<ZelDbEditInPlaceProfile> component(m_id, XoDb::OpenMode::ForWrite);
        zelBaseReportStatus(component.status());
        const bool isStored = component && component->setProfile(profile) == ErrorStatus::Ok;
        // A component that could not be opened has already been reported above, so the message is
        // kept for a profile that was refused.
        if (component && !isStored && ifInvalid)
            zelPrintFailure(*ifInvalid);
        return isStored;
    }

private:
    // Only the id is held. Each function opens the component again, and so sees what was stored
    // between two prompts.
    XoDbObjectId m_id;
    ZelHighlight m_highlight;
};

// --- Vertices ---

constexpr int kTriangleSegments = 3;

// Changes one vertex of the copy and stores it. Returns false if no further vertex can be changed.
using VertexChange = bool(const Component& component, ZelGeProfile copy, const XoGePoint2d& at);

// Returns true even if the profile was refused, so that the user can go on with another point.
bool addVertexAt(const Component& component, ZelGeProfile copy, const XoGePoint2d& at) {
    copy.addVertex(at);
    component.store(copy, Text::AddVertexRefused);
    return true;
}

bool removeVertexAt(const Component& component, ZelGeProfile copy, const XoGePoint2d& at) {
    if (copy.removeVertex(at) == ErrorStatus::Ok) {
        component.store(copy, Text::RemoveVertexRefused);
        return true;
    }
    // Reached only when the removal failed. A single ring of three segments gives OutlineTooSmall
    // and ends the loop. With two rings the message is RingTooSmall and the loop goes on, as the
    // user can still pick on the other ring. A single ring of four segments gets no message and
    // also goes on.
    const bool isSmallest = copy.ringCount() == 1 && copy.segmentCount() <= kTriangleSegments;
    if (isSmallest || copy.ringCount() > 1)
        zelPrintFailure(isSmallest ? Text::OutlineTooSmall : Text::RingTooSmall);
    return !isSmallest;
}

void changeVertices(const Component& component, int32_t question, VertexChange change) {
    ZelUiPrPoint prompt(zelText(question));
    // Lets the user finish with an empty answer, which is not a value and so ends the loop.
    prompt.setNullAllowed(true);
    while (prompt.go() == PromptResult::Value) {
        // Read again for every point, so that each change builds on the one stored before it. The
        // change itself works on a copy, which is passed by value.
        const auto profile = component.profile();
        if (!profile || !change(component, *profile, component.toProfile(prompt.point())))
            return;
    }
}

void addVertexLoop(const Component& component) {
    changeVertices(component, ZelPolygon::PointToAdd, &addVertexAt);
}

void removeVertexLoop(const Component& component) {
    const auto profile = component.profile();
    // Tells the user before the first prompt that a lone triangle has no vertex to spare. An
    // outline that shrinks to a triangle during the loop is dealt with in removeVertexAt.
    if (profile && profile->ringCount() == 1 && profile->segmentCount() == kTriangleSegments)
        zelPrintFailure(Text::TriangleKeepsVertices);
    else if (profile)
        changeVertices(component, ZelPolygon::PointToRemove, &removeVertexAt);
}

// --- Rings ---

struct PickedCurve {
    XoDbObjectId id;
    // Only the user's answer; the commands act on it after the new profile has been stored.
    bool isToBeErased;
    ZelGeRing ring;  // counter-clockwise, in the component's coordinates
};

// Returns nothing if either prompt is cancelled or the curve does not yield a ring, and has
// changed nothing by then.
std::optional<PickedCurve> askForCurve(const Component& component) {
    XoDbObjectId id;
    bool erases = false;
    if (!Zelu::selectCurve(zelText(Text::SelectRingCurve), id) ||
        Zelu::getYesNo(zelText(ZelPolygon::EraseConverted).c_str(), erases, false) != PromptResult::Value)
        return std::nullopt;
    XoGeMatrix3d worldToProfile = component.frame().inverse();
    const std::unique_ptr<ZelGeRing> ring = ZelGeRing::fromCurve(id, worldToProfile, false);
    if (!ring)
        return std::nullopt;
    // A negative area means clockwise. The square (0, 0), (0, 1), (1, 1), (1, 0) has an area of -1
    // and is reversed.
    if (ring->signedArea() < 0)
        ring->reverse();
    return PickedCurve{id, erases, *ring};
}

// Returns true for Join, and nothing after a cancel.
std::optional<bool> askJoinOrSubtract() {
    constexpr Zelu::KeywordRow kChoices[] = {{L"Join", ZelPolygon::Keyword::kJoin},
                                             {L"Subtract", ZelPolygon::Keyword::kSubtract}};
    const std::optional<int> choice =
        Zelu::askChoice(ZelPolygon::OperationKeywords, kChoices, 0, Zelu::ListedKeywords::All);
    // The choice is the index of a row in kChoices, so Join has to stay the first row: 0 gives
    // true, 1 gives false.
    return choice ? std::optional(*choice == 0) : std::nullopt;
}

std::optional<XoGePoint2d> pickOnRing(const Component& component, Text question) {
    ZelUiPrEntity prompt(zelText(question));
    prompt.addAllowedClass(ZelDbEntity::desc());
    return prompt.go() == PromptResult::Value ? std::optional(component.toProfile(prompt.pickPoint())) : std::nullopt;
}

// Returns true only if the changed profile was stored, because the caller may erase the source
// curve on the strength of it.
bool addRingOf(const Component& component, const ZelGeRing& ring) {
    const auto profile = component.profile();
    if (!profile)
        return false;
    // A ring that crosses no other is added without a question. Only a crossing one needs the
    // choice between joining and subtracting, and a cancel there leaves the profile as it was.
    if (!ZelRingEdits::crossesAnyRing(*profile, ring, component.tolerance()))
        return component.store(ZelRingEdits::addRingToProfile(*profile, ring, component.ringValue()), std::nullopt);
    const std::optional<bool> joins = askJoinOrSubtract();
    return joins && component.store(ZelRingEdits::joinOrSubtractRing(*profile, *joins, ring, component.ringValue(),
                                                                     component.tolerance()),
                                    Text::NoValidProfile);
}

}  // namespace

void ZelUiCmdEditInPlaceProfile::addVertex() {
    const XoDbObjectId id = pickInplaceEditObject();
    // The command groups are asked first, and the loop runs only if none took the operation. The
    // temporary Component lives until the loop returns, which keeps the highlight on throughout.
    if (!id.isNull() && !dispatchInplaceEditOperation(ZelInplaceOperation::AddVertex, id))
        addVertexLoop(Component(id));
}

void ZelUiCmdEditInPlaceProfile::removeVertex() {
    const XoDbObjectId id = pickInplaceEditObject();
    if (!id.isNull() && !dispatchInplaceEditOperation(ZelInplaceOperation::RemoveVertex, id))
        removeVertexLoop(Component(id));
}

void ZelUiCmdEditInPlaceProfile::addRing() {
    const XoDbObjectId id = pickInplaceEditObject();
    if (id.isNull())
        return;
    const Component component(id);
    const auto curve = askForCurve(component);
    // The order matters: the curve is erased last, and only if the ring was stored and the user
    // agreed.
    if (curve && addRingOf(component, curve->ring) && curve->isToBeErased)
        eraseObjects({curve->id});
}

void ZelUiCmdEditInPlaceProfile::removeRing() {
    const XoDbObjectId id = pickInplaceEditObject();
    if (id.isNull())
        return;
    const Component component(id);
    const auto profile = component.profile();
    // A profile that could not be read passes this test and ends at the check of `at` below,
    // without a second message.
    if (profile && profile->ringCount() < 2)
        return zelPrintFailure(Text::OnlyOneRing);
    const auto at = profile ? pickOnRing(component, Text::PickRingToRemove) : std::nullopt;
    if (!at)
        return;
    const int ring = profile->nearestRing(*at);
    // Without the ring around it, the hole would be left with no outline, so the user has to
    // remove the hole first.
    if (ZelRingEdits::holdsHole(*profile, ring))
        return zelPrintFailure(Text::RingHoldsHole);
    // The ring is taken out of a copy; the component keeps its old profile if the rest is refused.
    ZelGeProfile rest = *profile;
    rest.takeRing(ring);
    component.store(rest, std::nullopt);
}

void ZelUiCmdEditInPlaceProfile::replaceRing() {
    const XoDbObjectId id = pickInplaceEditObject();
    if (id.isNull())
        return;
    const Component component(id);
    const auto profile = component.profile();
    if (!profile)
        return;
    // With a single ring there is nothing to choose, so the user is not asked. The origin stands
    // in for the pick, because whatever the point, the nearest ring is then the only one.
    const auto at = profile->ringCount() > 1 ? pickOnRing(component, Text::PickRingToReplace) : XoGePoint2d();
    const auto curve = at ? askForCurve(component) : std::nullopt;
    if (!curve)
        return;
    const auto replaced =
        ZelRingEdits::replaceRing(*profile, profile->nearestRing(*at), curve->ring, component.ringValue());
    // If the new profile is refused, the curve stays in the drawing even if the user agreed to
    // erase it.
    if (component.store(replaced, Text::NoValidProfile) && curve->isToBeErased)
        eraseObjects({curve->id});
}
