// The commands of the anchors to numbered places. Attaching and copying work alike for all four kinds; a table holds
// the differences.
#include <unordered_set>

#include "base/anchors/CellAnchor.h"
#include "base/anchors/LeaderAnchor.h"
#include "base/layout/Hosts.h"
#include "blocks/anchors/AnchorCommands.h"
#include "blocks/anchors/AnchorCopies.h"
#include "blocks/anchors/AnchorEditing.h"
#include "blocks/anchors/AnchorPrompts.h"
#include "blocks/anchors/AnchorTexts.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/ValueInputs.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using namespace ZelAnchors;
using Volo::ErrorStatus;

namespace {

using NewAnchor = std::unique_ptr<ZelDbNodeAnchor>;

// The anchor follows the normal of its host from the start. cmdAnchorSetNormal switches that off
// when the user gives another one.
NewAnchor newNodeAnchor(const ZelDbAnchorableEntity& entity) {
    auto anchor = std::make_unique<ZelDbNodeAnchor>();
    anchor->setUseHostNormal(true);
    keepMemberUpright(entity, *anchor);
    return anchor;
}

NewAnchor newLeaderAnchor(const ZelDbAnchorableEntity& entity) {
    auto anchor = std::make_unique<ZelDbLeaderAnchor>();
    // The start values come from the database of the entity, so the entity must already be in one.
    anchor->initFromDatabase(entity.database());
    return anchor;
}

// Serves cells and volumes, which start with the same settings. The entity isn't needed here, but
// the signature has to match Kind::newAnchor.
template <class CellAnchor>
NewAnchor newFillingAnchor(const ZelDbAnchorableEntity&) {
    auto anchor = std::make_unique<CellAnchor>();
    anchor->setUseHostNormal(true);
    anchor->setHostFlag(true);
    anchor->setScaling(true);
    return anchor;
}

// One row of the table. attach, moveToCell and copyTo take the classes, messages and flags from
// it, so the kinds need no branches of their own there.
struct Kind {
    // Functions rather than class pointers, so that desc() is called when a command runs while the
    // rows themselves can be constexpr.
    XoRxClass* (*anchorClass)();
    XoRxClass* (*hostClass)();
    NewAnchor (*newAnchor)(const ZelDbAnchorableEntity&);
    int32_t pickPlace, noPlaceThere;           // messages of the attach command
    int32_t pickHost, noPlaces, skipOccupied;  // messages of the copy command
    // Whether placeAtPick looks at the snapped point or at the point of the click.
    bool snapsPick = true;
    bool keepsRotation = false;  // otherwise an attached object takes the axes of its host
    // Whether listPlaces drops nodes that coincide, so that a point shared by several nodes gets
    // one copy.
    bool copiesOncePerPoint = false;

    // Chooses between the cells and the nodes of a host in placeAtPick and listPlaces. Where it is
    // true, `hostClass` has to be a class of cell hosts, because the host is then cast to one and
    // dereferenced.
    bool usesCells() const { return anchorClass()->isDerivedFrom(ZelDbCellAnchor::desc()); }
};

constexpr Kind kNodes{.anchorClass = &ZelDbNodeAnchor::desc,
                      .hostClass = &ZelDbNodeHost::desc,
                      .newAnchor = &newNodeAnchor,
                      .pickPlace = Text::kPickNode,
                      .noPlaceThere = Text::kNoNodeThere,
                      .pickHost = Text::kPickNodeHost,
                      .noPlaces = Text::kHostHasNoNodes,
                      .skipOccupied = Text::kSkipOccupiedNodes,
                      .copiesOncePerPoint = true};
// Here the click is taken as it is, and an attached object keeps the direction in which it was
// drawn. Coincident nodes aren't merged, so nodes at the same point can receive a copy each.
constexpr Kind kLeaders{.anchorClass = &ZelDbLeaderAnchor::desc,
                        .hostClass = &ZelDbNodeHost::desc,
                        .newAnchor = &newLeaderAnchor,
                        .pickPlace = Text::kPickLeaderNode,
                        .noPlaceThere = Text::kNoNodeThere,
                        .pickHost = Text::kPickNodeHost,
                        .noPlaces = Text::kHostHasNoNodes,
                        .skipOccupied = Text::kSkipOccupiedNodes,
                        .snapsPick = false,
                        .keepsRotation = true};
// The flags keep their defaults: the pick is snapped, the object takes the axes of its host, and
// no places are merged when copying.
constexpr Kind kCells{.anchorClass = &ZelDbCellAnchor::desc,
                      .hostClass = &ZelDbCellHost::desc,
                      .newAnchor = &newFillingAnchor<ZelDbCellAnchor>,
                      .pickPlace = Text::kPickCell,
                      .noPlaceThere = Text::kNoCellThere,
                      .pickHost = Text::kPickCellHost,
                      .noPlaces = Text::kHostHasNoCells,
                      .skipOccupied = Text::kSkipOccupiedCells};
constexpr Kind kVolumes{.anchorClass = &ZelDbVolumeAnchor::desc,
                        .hostClass = &ZelDbVolumeHost::desc,
                        .newAnchor = &newFillingAnchor<ZelDbVolumeAnchor>,
                        .pickPlace = Text::kPickVolume,
                        .noPlaceThere = Text::kNoVolumeThere,
                        .pickHost = Text::kPickVolumeHost,
                        .noPlaces = Text::kHostHasNoNodes,
                        .skipOccupied = Text::kSkipOccupiedVolumes};

// --- Attaching ---

// A snapped point lies on a line that two cells share, so the side on which the user clicked decides between them.
int32_t cellAtPick(const ZelDbCellHost& host, const XoGePoint3d& snapped, const XoGePoint3d& click) {
    constexpr double kTowardsClick = 1e-5;
    // Looks a little way from the line towards the click. With a line at x = 10 and a click at x =
    // 10.2 this is x = 10.00001, in the cell beyond the line. If the click was outside the grid
    // there is no cell on that side, and the snapped point itself is tried.
    const int32_t beside = host.cellAt(snapped + (click - snapped).normal() * kTowardsClick);
    return beside != ZelDbNodeHost::kNone ? beside : host.cellAt(snapped);
}

// Reports why there is none.
std::optional<int32_t> placeAtPick(const Kind& kind, const HostPick& pick) {
    const XoGePoint3d point = kind.snapsPick ? pick.snappedPoint() : pick.point;
    const XoDbOpened<ZelDbNodeHost> host(pick.id);
    if (!host) {
        zelBaseReportStatus(host.status());
        return std::nullopt;
    }
    // Cells are given the click as well as the snapped point, because cellAtPick needs it to tell
    // the side. For nodes the one point is enough.
    const int32_t place =
        kind.usesCells() ? cellAtPick(*xoCast<ZelDbCellHost>(host.get()), point, pick.point) : host->nodeAt(point);
    if (place != ZelDbNodeHost::kNone)
        return place;
    zelPrintFailure(kind.noPlaceThere);
    return std::nullopt;
}

// A step is taken only if the one before it gave a result. The place is looked up before the
// object is opened for writing, so a pick without a place changes nothing.
void attach(const Kind& kind) {
    const auto object = pickAnchorable(Text::kPickObjectToAnchor);
    const auto host = object ? pickHostFor(*object, kind.pickPlace, kind.hostClass()) : std::nullopt;
    const auto place = host ? placeAtPick(kind, *host) : std::nullopt;
    if (!place)
        return;
    forEachAnchorable({*object}, XoDb::OpenMode::ForWrite, [&](ZelDbAnchorableEntity& entity) {
        NewAnchor anchor = kind.newAnchor(entity);
        anchor->setHost(host->id);
        anchor->setHostIndex(*place);
        // Done before setAnchor, while the entity still has the direction in which it was drawn,
        // so that anchoring doesn't turn it.
        if (kind.keepsRotation) {
            anchor->setNormal(entity.normal());
            anchor->takeRotationOf(entity);
        }
        zelBaseReportStatus(entity.setAnchor(std::move(anchor)));
    });
}

// --- Moving to another host ---

// The anchor keeps its rotations and its offset, but on another host not its height above a flat grid. If the host has
// no place there, the object is moved to the point itself.
void moveToHost(XoDbObjectIdArray ids, XoDbObjectId host, const XoGePoint3d& point) {
    // `ids` is a copy, so the host can be taken out of it without touching the caller's list. An
    // object can't be anchored to itself, but the rest of the selection is still moved.
    if (std::erase(ids, host) > 0)
        zelPrint(Text::kSkippedHost);
    const bool hasCells = host.runtimeClass()->isDerivedFrom(ZelDbCellHost::desc());
    changeAnchors<ZelDbNodeAnchor>(ids, [&](ZelDbNodeAnchor& anchor, ZelDbAnchorableEntity& entity) {
        // A cell anchor is a node anchor as well, so one can arrive here with a host that has
        // nodes only. It stays on its old host, and since the message is printed here, the status
        // is Ok.
        if (!hasCells && anchor.isKindOf(ZelDbCellAnchor::desc())) {
            zelPrintFailure(Text::kHostHasNoCells);
            return ErrorStatus::Ok;
        }
        // Has to come before indexAt, which looks for a place on the host that the anchor has at
        // that moment.
        if (const ErrorStatus status = anchor.setHost(host, &entity); status != ErrorStatus::Ok)
            return status;
        // The order counts. A braced list is evaluated from left to right, so the index is set
        // before refreshAnchor uses it, and the last entry already sees the new index. If indexAt
        // has found no place, that index is kNoNode and the object goes to the point.
        return firstFailure(
            {anchor.setHostIndex(anchor.indexAt(point)), entity.refreshAnchor(),
             anchor.hostIndex() == ZelDbNodeAnchor::kNoNode ? entity.setLocation(point) : ErrorStatus::Ok});
    });
}

// A click that selects the outer line of a grid can lie just outside all cells. The point on the line is then used.
XoGePoint3d pointInCell(const HostPick& pick) {
    const XoGePoint3d snapped = pick.snappedPoint();
    const XoDbOpened<ZelDbCellHost> host(pick.id);
    // A click inside a cell is used as it is, since snapping could move it onto a line between two
    // cells. The snapped point also serves if the host can't be opened.
    return host && host->cellAt(pick.point) != ZelDbNodeHost::kNone ? pick.point : snapped;
}

// Serves the cell and volume commands. Nodes are handled in cmdNodeAnchorSetNode, which first
// moves the clicked point to a node.
void moveToCell(const Kind& kind) {
    const XoDbObjectIdArray ids = selectAnchoredObjects({.classes = {kind.anchorClass()}, .matchesDerived = false});
    if (const auto host = ids.isEmpty() ? std::nullopt : pickHost(kind.pickHost, kind.hostClass()))
        moveToHost(ids, host->id, pointInCell(*host));
}

// --- Copying ---

std::optional<XoDbObjectId> selectCopyTarget(const Kind& kind, XoDbObjectId source) {
    ZelUiPrEntitySetSingle prompt(zelText(kind.pickHost));
    prompt.addAllowedClass(kind.hostClass());
    // Otherwise objects that were selected before the command started could answer the prompt for
    // the host.
    prompt.setIgnorePickfirst(true);
    if (prompt.go() != PromptResult::Value || prompt.selectedIds().isEmpty())
        return std::nullopt;
    // The source can itself be of the host's class and so be picked here, but it can't be its own
    // target.
    if (prompt.selectedIds().front() != source)
        return prompt.selectedIds().front();
    zelPrintFailure(Text::kHostIsObject);
    return std::nullopt;
}

// Fills in the space and the positions of the request. Reports why it returns false.
bool listPlaces(const Kind& kind, CopyRequest& request, Positions& occupied) {
    const XoDbOpened<ZelDbNodeHost> host(request.host);
    // Brings three outcomes into one status, so that the check below covers a host that can't be
    // opened as well as places that can't be read. The test of `host` has to come first, because
    // the other two branches dereference it.
    const ErrorStatus status = !host              ? host.status()
                               : kind.usesCells() ? xoCast<ZelDbCellHost>(host.get())->cells(request.positions)
                                                  : host->nodes(request.positions);
    if (status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        return false;
    }
    // Reading has succeeded here, so an empty list means that the host has no places, which gets a
    // message of its own.
    if (request.positions.isEmpty()) {
        zelPrintFailure(kind.noPlaces);
        return false;
    }
    request.space = host->blockId();
    occupied = occupiedPositions(*host, request.positions, kind.anchorClass());
    if (kind.copiesOncePerPoint)
        removeCoincidentNodes(*host, request.positions);
    return true;
}

void copyTo(const Kind& kind) {
    const auto source = pickAnchorable(Text::kPickObjectToCopy);
    const auto host = source ? selectCopyTarget(kind, *source) : std::nullopt;
    if (!host)
        return;
    // The two empty members are the space and the positions. listPlaces fills them in, and the
    // request is not complete until it has returned true.
    CopyRequest request{kind.anchorClass(), *source, *host, {}, {}};
    Positions occupied;
    if (!listPlaces(kind, request, occupied))
        return;
    bool skipsOccupied = false;
    // The question is put only if some places are occupied, with yes as the default. Cancelling it
    // ends the command and doesn't count as a no.
    if (!occupied.isEmpty() &&
        Zelu::getYesNo(zelText(kind.skipOccupied).c_str(), skipsOccupied, true) != PromptResult::Value)
        return;
    if (skipsOccupied) {
        // With positions 0 to 3 and position 1 occupied, 0, 2 and 3 remain. The set spares a
        // search through the occupied positions for each candidate.
        const std::unordered_set<int32_t> skipped(occupied.begin(), occupied.end());
        std::erase_if(request.positions, [&](int32_t position) { return skipped.contains(position); });
    }
    zelPrint(Text::kCopiesMade, anchorCopyRoutine(request));
}

XoDbObjectIdArray selectLeaderAnchored() {
    return selectAnchoredObjects({.classes = {ZelDbLeaderAnchor::desc()}});
}

}  // namespace

// --- Nodes ---

void ZelUiCmdAnchor::cmdNodeAnchorAttach() {
    attach(kNodes);
}

void ZelUiCmdAnchor::cmdNodeAnchorSetNode() {
    const XoDbObjectIdArray ids = selectAnchoredObjects({.classes = {ZelDbNodeAnchor::desc()}});
    const auto host = ids.isEmpty() ? std::nullopt : pickHost(Text::kPickNewNode, ZelDbNodeHost::desc());
    if (!host)
        return;
    XoGePoint3d point = host->point;
    // Replaces the clicked point by that of a node, so that moveToHost can find the index of a
    // node there. If this fails, no anchor has been changed yet.
    if (const ErrorStatus status = nearestNodePoint(host->id, point); status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    moveToHost(ids, host->id, point);
}

void ZelUiCmdAnchor::cmdNodeAnchorCopyTo() {
    copyTo(kNodes);
}

// --- Leaders ---

void ZelUiCmdAnchor::cmdLeaderAnchorAttach() {
    attach(kLeaders);
}

void ZelUiCmdAnchor::cmdLeaderAnchorSetDirection() {
    const XoDbObjectIdArray ids = selectLeaderAnchored();
    if (const auto angle = ids.isEmpty() ? std::nullopt : askAngle(Text::kLeaderDirection))
        changeAnchors<ZelDbLeaderAnchor>(
            ids, [&](ZelDbLeaderAnchor& anchor, ZelDbAnchorableEntity&) { return anchor.setDirection(*angle); });
}

void ZelUiCmdAnchor::cmdLeaderAnchorSetExtensions() {
    const XoDbObjectIdArray ids = selectLeaderAnchored();
    const auto first = ids.isEmpty() ? std::nullopt : askDistance(Text::kFirstExtension, PromptMode::Any);
    // Stays empty if the first question wasn't answered, so the single check below covers the
    // selection and both prompts.
    const auto second = first ? askDistance(Text::kSecondExtension, PromptMode::Any) : std::nullopt;
    if (!second)
        return;
    changeAnchors<ZelDbLeaderAnchor>(ids, [&](ZelDbLeaderAnchor& anchor, ZelDbAnchorableEntity&) {
        return firstFailure({anchor.setFirstExtension(*first), anchor.setSecondExtension(*second)});
    });
}

void ZelUiCmdAnchor::cmdLeaderAnchorCopyTo() {
    copyTo(kLeaders);
}

// --- Cells and volumes ---

void ZelUiCmdAnchor::cmdCellAnchorAttach() {
    attach(kCells);
}

void ZelUiCmdAnchor::cmdCellAnchorSetCell() {
    moveToCell(kCells);
}

void ZelUiCmdAnchor::cmdCellAnchorSetScaling() {
    const XoDbObjectIdArray ids = selectAnchoredObjects({.classes = {ZelDbCellAnchor::desc()}});
    bool isScaling = true;
    if (ids.isEmpty() || Zelu::getYesNo(zelText(Text::kScaleToCell).c_str(), isScaling, true) != PromptResult::Value)
        return;
    // Without scaling there is nothing to ask, and 0.0 becomes an optional that holds a value and
    // passes the check below. Switching the scaling off therefore also resets the distance to 0.
    const auto distance = isScaling ? askDistance(Text::kScalingDistance, PromptMode::Any) : 0.0;
    if (!distance)
        return;
    changeAnchors<ZelDbCellAnchor>(ids, [&](ZelDbCellAnchor& anchor, ZelDbAnchorableEntity&) {
        return firstFailure({anchor.setScaling(isScaling), anchor.setScalingDistance(*distance)});
    });
}

void ZelUiCmdAnchor::cmdCellAnchorCopyTo() {
    copyTo(kCells);
}

void ZelUiCmdAnchor::cmdVolumeAnchorAttach() {
    attach(kVolumes);
}

void ZelUiCmdAnchor::cmdVolumeAnchorSetVolume() {
    // Volumes take the same way as cells. The class to select, the class of the host and the
    // prompt come from the row.
    moveToCell(kVolumes);
}

void ZelUiCmdAnchor::cmdVolumeAnchorCopyTo() {
    copyTo(kVolumes);
}
