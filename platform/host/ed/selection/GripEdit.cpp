/*
 * Finds the grips under the cursor and drags them. XoEdGrips asks the provider of each selected
 * object's class for a grip, remembers which one is hovered and which are hot, and on a click runs
 * the drag as a command. The provider of the clicked object waits for the new place and returns
 * the move, which the providers of the other hot objects then repeat. XoEdPlainGrips does this for
 * ordinary entities: it previews on clones and opens the real entity for write when a point is
 * given.
 */
#include "host/ed/selection/GripEdit.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/Jig.h"
#include "host/ed/selection/Selection.h"
#include "host/gs/ViewState.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

XO_HOST_CLASS_BODY(XoEdGripProvider, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbSelectGrip, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEdPlainGrips, XoEdGripProvider, nullptr, nullptr)

XoEdGripProvider* xoedGripProvider(XoDbObjectId object) {
    const XoRxClass* const record = object.runtimeClass();
    return record ? static_cast<XoEdGripProvider*>(record->extension(XoEdGripProvider::desc())) : nullptr;
}

int32_t XoEdPlainGrips::gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) {
    const XoDbOpened<XoDbEntity> entity(object);
    XoArray<XoGePoint3d> grips;
    if (!entity || entity->gripPoints(grips) != Volo::ErrorStatus::Ok)
        return -1;
    // Distances are measured in display coordinates without depth, so a grip counts where the user
    // sees it, even if it lies far in front of or behind the point.
    const XoGeMatrix3d display = XoGsViewState::current(object.database()).worldToDisplay();
    const XoGePoint2d cursor = (display * point).convert2d();
    int32_t nearest = -1;
    double distance = aperture;
    for (int i = 0; i < grips.length(); ++i) {
        const double from = (display * grips[static_cast<size_t>(i)]).convert2d().distanceTo(cursor);
        // A grip exactly at the aperture still counts, and of several at the same distance the one
        // with the highest index wins.
        if (from <= distance) {
            distance = from;
            nearest = i;
        }
    }
    return nearest;
}

void XoEdPlainGrips::hover(XoDbObjectId, int32_t) {}

XoGePlane xoedPlaneOfGrip(const XoGePoint3d& point) {
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    return XoGePlane(point, ucs * XoGeVector3d::kZAxis);
}

namespace {

// The clicked grip is the last one in `hot`. Returns nothing if the entity doesn't have it.
std::optional<XoGePoint3d> clickedGrip(const XoDbEntity& entity, const XoArray<int32_t>& hot) {
    XoArray<XoGePoint3d> grips;
    // The index may come from an earlier state of the entity, so it is checked against the grips
    // that it has now.
    if (hot.empty() || entity.gripPoints(grips) != Volo::ErrorStatus::Ok || hot.back() >= grips.length())
        return {};
    return grips[static_cast<size_t>(hot.back())];
}

// Returns the plane that the hot grips of a flat entity, such as the corners of a polyline, cannot leave. There is none
// if they can move freely, as they do when the entity moves as a whole.
std::optional<XoGePlane> ownPlaneOf(const XoDbEntity& entity, const XoArray<int32_t>& hot) {
    // Finds out by experiment: a copy's hot grips are moved one unit along the normal. If the
    // clicked grip, say at (2, 3, 0), is still there afterwards, the entity keeps it in its plane.
    // If it is now at (2, 3, 1), it moves freely and there is no plane.
    const std::optional<XoGePoint3d> base = clickedGrip(entity, hot);
    const XoGeVector3d normal = entity.getEcs() * XoGeVector3d::kZAxis;
    // The entity itself is open for read only, so the trial needs a copy.
    const std::unique_ptr<XoDbEntity> lifted(static_cast<XoDbEntity*>(entity.clone()));
    if (!base || lifted->moveGripPoints(hot, normal) != Volo::ErrorStatus::Ok)
        return {};
    const std::optional<XoGePoint3d> now = clickedGrip(*lifted, hot);
    return now && now->isEqualTo(*base, XoGeContext::gTol.at(*base)) ? std::optional(XoGePlane(*base, normal))
                                                                     : std::nullopt;
}

// Returns false if the entity refuses the change, and nothing if it cannot be opened for write. Both print the reason.
std::optional<bool> movePoints(XoDbObjectId object, const XoArray<int32_t>& hot, const XoGeVector3d& offset) {
    XoDbEntity* entity = nullptr;
    Volo::ErrorStatus status = xodbOpenObject(entity, object, XoDb::OpenMode::ForWrite);
    if (entity) {
        status = entity->moveGripPoints(hot, offset);
        // Cancelling discards whatever the entity may have changed before it reported the failure.
        status == Volo::ErrorStatus::Ok ? entity->close() : entity->cancel();
    }
    if (status != Volo::ErrorStatus::Ok)
        xoutReportFailure(xoFormat(L"\nThe object was not changed: %s", voloErrorStatusText(status)));
    // The caller needs the difference: after a refusal another point may work, but an object that
    // can't be opened ends the drag.
    return entity ? std::optional(status == Volo::ErrorStatus::Ok) : std::nullopt;
}

}  // namespace

std::optional<XoEdGivenMove> XoEdPlainGrips::click(XoDbObjectId object, const XoArray<int32_t>& hot,
                                                   XoEdInputWait& wait) {
    XoGePoint3d base;
    std::optional<XoGePlane> ownPlane;
    std::unique_ptr<XoDbEntity> start;  // The original; each position of the cursor moves a new copy of it.
    {
        // The entity is open only inside this block. If it stayed open during the wait, movePoints
        // could not open it for write.
        const XoDbOpened<XoDbEntity> entity(object);
        const std::optional<XoGePoint3d> grip = entity ? clickedGrip(*entity, hot) : std::nullopt;
        if (!grip)
            return {};
        base = *grip;
        ownPlane = ownPlaneOf(*entity, hot);
        start.reset(static_cast<XoDbEntity*>(entity->clone()));
    }
    XoEdRunningDrag drag;
    wait.rules().basePoint = base;
    wait.rules().ortho = true;
    // A grip with a plane of its own is bound to it; any other is dragged parallel to the UCS but
    // may leave that plane.
    wait.rules().plane = ownPlane.value_or(xoedPlaneOfGrip(base));
    wait.rules().keepsToPlane = ownPlane.has_value();
    const std::wstring prompt = L"\nSpecify the place of the grip: ";
    wait.prompt(prompt);
    for (;;) {
        XoEdEvent event = wait.next();
        // A typed distance is handled from here on like a clicked point.
        if (event == XoEdEvent::Text && wait.takeTextAsDistance())
            event = XoEdEvent::Point;
        if (event == XoEdEvent::Cancel || event == XoEdEvent::Empty) {
            xoedCommandRunner().questionAnswered(event == XoEdEvent::Cancel);
            return {};
        }
        if (event != XoEdEvent::Move && event != XoEdEvent::Point) {
            if (event == XoEdEvent::Text) {
                xoedCommandRunner().answerRefused(wait.text());
                xoutPrintf(L"\n%s", kXoEdPointForms);
            }
            xoutPrint(prompt);
            continue;
        }
        // The offset is counted from the base, not from the last cursor position. With the base at
        // x = 1, cursor positions 4 and 5 give offsets 3 and 4, so each must be applied to an
        // unmoved copy.
        const XoGeVector3d offset = wait.input().computedPoint() - base;
        if (event == XoEdEvent::Point) {
            const std::optional<bool> isMoved = movePoints(object, hot, offset);
            if (!isMoved)
                return {};
            if (*isMoved)
                return wait.givenMove(base);
            xoutPrint(prompt);
            continue;
        }
        const std::unique_ptr<XoDbEntity> copy(static_cast<XoDbEntity*>(start->clone()));
        copy->moveGripPoints(hot, offset);
        drag.draw(copy.get());
    }
}

void XoEdPlainGrips::follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoEdGivenMove& move) {
    XoDbOpened<XoDbEntity> entity(object);
    const XoGeVector3d offset = entity ? xoedMoveOfPlainGrips(*entity, hot, move) : XoGeVector3d();
    // Must be closed before movePoints opens the same object for write.
    entity.close();
    movePoints(object, hot, offset);
}

XoGeVector3d xoedMoveOfPlainGrips(const XoDbEntity& entity, const XoArray<int32_t>& hot, const XoEdGivenMove& move) {
    const std::optional<XoGePlane> ownPlane = ownPlaneOf(entity, hot);
    // Only the normal of the fallback plane is used, so it may pass through any point.
    return move.inPlane(ownPlane.value_or(xoedPlaneOfGrip({})).normal(), ownPlane.has_value());
}

namespace {
// Above this, no grips are shown, because every cursor move checks all of them.
constexpr size_t kMostObjectsWithGrips = 100;
}  // namespace

int xoedGripSize() {
    constexpr int16_t kUsual = 5;
    return XoRxVariablesDictionary::theDictionary()->getInt16(L"GRIPSIZE", kUsual);
}

XoEdGrips& XoEdGrips::instance() {
    static XoEdGrips grips;
    return grips;
}

XoEdGrips::Grip XoEdGrips::find(const XoApDocument& document, XoDbObjectId object, const XoGePoint3d& point) const {
    // The grip size is half the width of a grip: at 5 pixels of 0.2 units each, the aperture is 1
    // unit.
    const double half = xoedGripSize() * XoGsViewState::current(document.database()).pixelSize();
    const std::vector<XoEdSelected>& gripped = XoEdSelectionSets::instance().gripped(&document);
    // The limit applies to a search through the whole set. A search for one given object asks only
    // that object's provider, so it is done in a set of any size.
    if (object.isNull() && gripped.size() > kMostObjectsWithGrips)
        return {};
    for (const XoEdSelected& member : gripped) {
        if ((!object.isNull() && member.entity != object) || member.entity.isErased())
            continue;
        if (XoEdGripProvider* const provider = xoedGripProvider(member.entity)) {
            // The first object in the set with a grip in reach wins, even if a later one has a
            // closer grip.
            if (const int32_t index = provider->gripAt(member.entity, point, half); index >= 0)
                return {member.entity, index};
        }
    }
    return {};
}

void XoEdGrips::hover(XoApDocument& document, const XoGePoint3d& point) {
    const Grip grip = find(document, {}, point);
    if (grip.object == m_hovered.object && grip.index == m_hovered.index)
        return;
    // When the cursor goes from one grip to another of the same object, the provider isn't told
    // that it left; it just gets the new index.
    if (m_hovered.index >= 0 && grip.object != m_hovered.object) {
        if (XoEdGripProvider* const provider = xoedGripProvider(m_hovered.object))
            provider->hover(m_hovered.object, -1);
    }
    m_hovered = grip;
    // The provider exists, because find() has just got the index from it.
    if (grip.index >= 0)
        xoedGripProvider(grip.object)->hover(grip.object, grip.index);
}

void XoEdGrips::leave() {
    if (XoEdGripProvider* const provider = m_hovered.index >= 0 ? xoedGripProvider(m_hovered.object) : nullptr)
        provider->hover(m_hovered.object, -1);
    m_hovered = {};
    m_hot.clear();
}

bool XoEdGrips::click(XoApDocument& document, XoDbObjectId object, const XoGePoint3d& point, bool adding) {
    hover(document, point);  // A click always follows a hover.
    // Searched again, because the hover looked at all objects and this may be limited to one.
    const Grip clicked = find(document, object, point);
    if (clicked.index < 0)
        return false;
    // Grips that became hot in another drawing can't take part in a command of this document.
    std::erase_if(m_hot, [&](const Grip& grip) { return grip.object.database() != document.database(); });
    m_hot.push_back(clicked);
    xoedGuide(m_hot.size() == 1 ? L"The grip is hot." : xoFormat(L"%d grips are hot.", m_hot.size()));
    if (adding)
        return true;

    std::map<XoDbObjectId, XoArray<int32_t>> hot;
    // The hot grips are taken out of the member before the drag starts, so the next click begins
    // with none.
    for (const Grip& grip : std::exchange(m_hot, {})) {
        // If grips 3, 5 and 3 of an object were clicked, its list ends up as 5, 3.
        hot[grip.object].remove(grip.index);  // Each grip is listed once, and the clicked one last.
        hot[grip.object].append(grip.index);
    }
    m_draggedCount = 0;
    for (const auto& [owner, indices] : hot)
        m_draggedCount += indices.size();
    xoedCommandRunner().runAs(L"#GRIP_EDIT", L"GRIP_STRETCH", [&] {
        XoEdWaitRules rules;
        rules.takesTab = true;
        XoEdInputWait wait(&document, rules);
        const auto move = xoedGripProvider(clicked.object)->click(clicked.object, hot[clicked.object], wait);
        // The clicked object's provider has already moved all hot grips of that object. If the
        // drag was cancelled there is no move, and the others stay where they are.
        for (const auto& [other, indices] : hot)
            if (move && other != clicked.object)
                xoedGripProvider(other)->follow(other, indices, *move);
    });
    return true;
}
