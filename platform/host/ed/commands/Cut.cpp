// Commands that reshape curves.
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/TransactionManager.h"
#include "host/db/cloning/ReplaceByPieces.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/selection/GripEdit.h"
#include "host/ed/selection/Selection.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

using Pieces = std::vector<std::unique_ptr<XoDbEntity>>;

constexpr ErrorStatus kNoEdge = ErrorStatus::NotThere;  // There is nothing to do, which is no failure.
constexpr ErrorStatus kIsClosed = ErrorStatus::NotUsableHere;

// The cuts of one command that its Undo keyword can still undo. Each is a transaction that stays open until the
// command ends, so that undoing it also restores what reactors changed along with the curve.
class UndoableCuts {
public:
    explicit UndoableCuts(XoDbDatabase& drawing) : m_transactions(*drawing.transactionManager()) {}
    ~UndoableCuts() {
        for (; m_count > 0; --m_count)
            m_transactions.end();
    }
    UndoableCuts(const UndoableCuts&) = delete;
    UndoableCuts& operator=(const UndoableCuts&) = delete;

    void begin() {
        m_transactions.start();
        ++m_count;
    }
    void undoLast() {
        if (m_count > 0 && m_transactions.abort() == ErrorStatus::Ok)
            --m_count;
    }

private:
    XoDbTransactionManager& m_transactions;
    int m_count = 0;
};

// Replaces the curve by the pieces that `cut` returns. If there are none, the curve is erased. Meanwhile the curve is
// open for write, so an object that only follows it, such as a layout curve, has no shape and is no edge. Appends the
// ids of the pieces to `ids`. `done` says in a message what can't be done to other objects: "trimmed".
bool reshape(XoDbObjectId id, const wchar_t* done, const std::function<ErrorStatus(const XoDbCurve&, Pieces&)>& cut,
             XoDbObjectIdArray* ids = nullptr) {
    Pieces pieces;
    XoDbOpened<XoDbCurve> curve(id, XoDb::OpenMode::ForWrite);
    ErrorStatus status = curve ? cut(*curve, pieces) : curve.status();
    curve.close();
    if (status == ErrorStatus::Ok)
        status = xodbReplaceInOrder(id, std::move(pieces), ids);
    if (status == kNoEdge)
        xoutPrint(L"\nNo edge meets it there.");
    else if (status == kIsClosed)
        xoutReportFailure(xoFormat(L"\nThis object cannot be %s, because it is closed.", done));
    else if (status == ErrorStatus::NotApplicable || status == ErrorStatus::WrongClass)
        xoutReportFailure(xoFormat(L"\nThis object cannot be %s. Lines, arcs and polylines can.", done));
    else
        xoedReport(status);
    return status == ErrorStatus::Ok;
}

// Returns the pieces that are left without the part between two parameters. A closed curve loses the part that runs
// forward from the first parameter. If both are equal, an open curve is split in two.
ErrorStatus removeBetween(const XoDbCurve& curve, double from, double to, Pieces& left) {
    double start = 0, end = 0;
    if (curve.startParam(start) != ErrorStatus::Ok || curve.endParam(end) != ErrorStatus::Ok)
        return ErrorStatus::NotApplicable;
    const double tolerance = 1e-9 * (end - start);
    const bool isClosed = curve.isClosed();
    if (!isClosed && from > to)
        std::swap(from, to);

    std::vector<double> cuts;
    for (const double parameter : {std::min(from, to), std::max(from, to)}) {
        const bool isInside = parameter > start + tolerance && parameter < end - tolerance;
        if ((isInside || isClosed) && (cuts.empty() || parameter > cuts.back() + tolerance))
            cuts.push_back(parameter);
    }
    if (isClosed && cuts.size() < 2)
        return ErrorStatus::InvalidInput;

    XoArray<XoDbEntity*> made;
    if (const ErrorStatus status = curve.split(cuts, made); status != ErrorStatus::Ok)
        return status;
    Pieces pieces(made.begin(), made.end());
    // Piece i of a closed curve runs from cut i to the next. An open curve has one more piece, before the first cut.
    const size_t gone = isClosed                 ? (from < to ? 0 : 1)
                        : to - from <= tolerance ? pieces.size()
                                                 : (from > start + tolerance ? 1 : 0);
    for (size_t i = 0; i < pieces.size(); ++i) {
        if (i != gone)
            left.push_back(std::move(pieces[i]));
    }
    return ErrorStatus::Ok;
}

ErrorStatus paramNear(const XoDbCurve& curve, const XoGePoint3d& world, double& parameter) {
    XoGePoint3d onCurve;
    const ErrorStatus status = curve.closestPoint(world, onCurve);
    return status == ErrorStatus::Ok ? curve.paramAtPoint(onCurve, parameter) : status;
}

// ---- BREAK ----

void breakCurve() {
    XoGePoint3d first, second;
    XoDbObjectId id;
    if (!XoEdAsk::forObject(L"\nSelect object: ", id, first))
        return;
    xoedInitGet(XoInit::NoEmpty, L"First");
    int result = xoedGetPoint(nullptr, L"\nSpecify second break point or [First point]: ", second);
    if (result == XoResult::Keyword) {
        xoedInitGet(XoInit::NoEmpty, nullptr);
        if (xoedGetPoint(nullptr, L"\nSpecify first break point: ", first) != XoResult::Normal)
            return;
        xoedInitGet(XoInit::NoEmpty, nullptr);
        result = xoedGetPoint(nullptr, L"\nSpecify second break point: ", second);
    }
    if (result != XoResult::Normal)
        return;
    reshape(id, L"broken", [&](const XoDbCurve& curve, Pieces& left) {
        double from = 0, to = 0;
        ErrorStatus status = paramNear(curve, xoedUcsToWorld(first), from);
        if (status == ErrorStatus::Ok)
            status = paramNear(curve, xoedUcsToWorld(second), to);
        return status == ErrorStatus::Ok ? removeBetween(curve, from, to, left) : status;
    });
}

// ---- TRIM, EXTEND ----

XoDbObjectIdArray shownObjects() {
    XoDbObjectIdArray shown;
    if (const auto* const scene = XoGsDrawnScene::of(currentSpaceId(), XoGsViewState::current()))
        scene->forEach([&](const XoGsDrawnScene::Entity& entity) {
            if (!entity.records.empty())
                shown.append(entity.id);
        });
    return shown;
}

// Asks for the cutting or boundary edges. Enter uses all objects that the view shows. Returns false if the user
// cancels.
bool askForEdges(const wchar_t* what, XoDbObjectIdArray& edges) {
    xoutPrintf(L"\n%s; press Enter for all.", what);
    const int result = XoEdAsk::forSelection(edges);
    if (result != XoResult::Normal && result != XoResult::Cancel)
        edges = shownObjects();
    return result != XoResult::Cancel;
}

XoArray<XoGePoint3d> intersections(const XoDbCurve& curve, const XoDbObjectIdArray& edges, int extendMode) {
    XoArray<XoGePoint3d> all;
    for (const XoDbObjectId id : edges) {
        if (id == curve.id())
            continue;
        XoArray<XoGePoint3d> points;
        if (const XoDbOpened<XoDbEntity> edge(id);
            edge && curve.intersectWith(edge.get(), extendMode, points) == ErrorStatus::Ok)
            all.append(points);
    }
    return all;
}

ErrorStatus trim(const XoDbCurve& curve, const XoDbObjectIdArray& edges, const XoGePoint3d& pick, Pieces& left) {
    std::vector<double> cuts;
    for (const XoGePoint3d& point : intersections(curve, edges, XoDbEntity::kExtendNone)) {
        if (double parameter = 0; curve.paramAtPoint(point, parameter) == ErrorStatus::Ok)
            cuts.push_back(parameter);
    }
    if (cuts.empty())
        return kNoEdge;
    double at = 0, start = 0, end = 0;
    if (paramNear(curve, pick, at) != ErrorStatus::Ok || curve.startParam(start) != ErrorStatus::Ok ||
        curve.endParam(end) != ErrorStatus::Ok)
        return ErrorStatus::NotApplicable;
    std::sort(cuts.begin(), cuts.end());
    const auto above = std::upper_bound(cuts.begin(), cuts.end(), at);
    const double atStart = curve.isClosed() ? cuts.back() : start, atEnd = curve.isClosed() ? cuts.front() : end;
    const ErrorStatus status = removeBetween(curve, above == cuts.begin() ? atStart : *(above - 1),
                                             above == cuts.end() ? atEnd : *above, left);
    // The edges don't divide the curve: they only touch its ends, or meet a closed curve once.
    return status == ErrorStatus::InvalidInput ? kNoEdge : status;
}

// Extends the end that is nearer to the pick, to the first edge on its way.
ErrorStatus extend(const XoDbCurve& curve, const XoDbObjectIdArray& edges, const XoGePoint3d& pick, Pieces& left) {
    XoGePoint3d start, end;
    double before = 0;
    if (curve.isClosed())
        return kIsClosed;
    if (curve.startPoint(start) != ErrorStatus::Ok || curve.endPoint(end) != ErrorStatus::Ok ||
        curve.length(before) != ErrorStatus::Ok)
        return ErrorStatus::NotApplicable;
    const bool atStart = pick.distanceTo(start) < pick.distanceTo(end);
    double shortest = 0;
    for (const XoGePoint3d& point : intersections(curve, edges, XoDbEntity::kExtendThis)) {
        if (point.isEqualTo(atStart ? start : end))
            continue;  // The end is at this edge already.
        std::unique_ptr<XoDbCurve> longer(static_cast<XoDbCurve*>(curve.clone()));
        XoGePoint3d reached;
        double length = 0, onCurve = 0;
        // The point can also be on the curve itself or beyond its other end. `extend` then goes to a place beside it.
        constexpr XoGeTol kRounding{1e-5, 1e-6};  // above the global tolerance
        const bool isBeyondThisEnd =
            longer->extend(atStart, point) == ErrorStatus::Ok &&
            (atStart ? longer->startPoint(reached) : longer->endPoint(reached)) == ErrorStatus::Ok &&
            reached.isEqualTo(point, kRounding) && longer->length(length) == ErrorStatus::Ok && length > before &&
            longer->paramAtPoint(atStart ? end : start, onCurve) == ErrorStatus::Ok &&
            longer->paramAtPoint(atStart ? start : end, onCurve) == ErrorStatus::Ok;
        if (!isBeyondThisEnd || (!left.empty() && length >= shortest))
            continue;
        shortest = length;
        left.clear();
        left.push_back(std::move(longer));
    }
    return left.empty() ? kNoEdge : ErrorStatus::Ok;
}

using Reshape = ErrorStatus (*)(const XoDbCurve&, const XoDbObjectIdArray&, const XoGePoint3d&, Pieces&);

// Asks for points instead of objects, because only a prompt for points can have the keyword Undo.
void reshapePicked(const wchar_t* edgesPrompt, const wchar_t* prompt, const wchar_t* done, Reshape cut) {
    XoDbObjectIdArray edges;
    if (!askForEdges(edgesPrompt, edges))
        return;
    UndoableCuts cuts(*xodbWorkingDatabase());
    for (;;) {
        XoGePoint3d point;
        xoedInitGet(0, L"Undo");
        const int result = xoedGetPoint(nullptr, prompt, point);
        if (result == XoResult::Keyword) {
            cuts.undoLast();
            continue;
        }
        if (result == XoResult::Modeless)
            continue;
        if (result != XoResult::Normal)
            return;
        const XoGePoint3d world = xoedUcsToWorld(point);
        const XoGsPickEngine engine(currentSpaceId());
        const std::vector<XoGsHit> hits = engine.at(world, engine.pickAperture());
        if (hits.empty()) {
            xoutPrint(L"\nNothing was picked.");
            continue;
        }
        const auto cutHere = [&](const XoDbCurve& curve, Pieces& left) { return cut(curve, edges, world, left); };
        const XoDbObjectId picked = hits.front().topEntity();
        XoDbObjectIdArray pieces;
        cuts.begin();
        if (!reshape(picked, done, cutHere, &pieces))
            cuts.undoLast();
        else if (edges.contains(picked))
            std::ranges::copy_if(pieces, std::back_inserter(edges), [&](XoDbObjectId id) { return id != picked; });
    }
}

// ---- STRETCH ----

// Finds the grip points that change the shape. It leaves out the midpoints of lines and arcs, which only move them.
ErrorStatus findGripsInside(const XoDbEntity& entity, const std::function<bool(const XoGePoint3d&)>& isInside,
                            XoArray<int>& inside) {
    XoArray<XoGePoint3d> points;
    if (const ErrorStatus status = entity.gripPoints(points); status != ErrorStatus::Ok)
        return status;
    const bool hasMiddle = xoCast<XoDbLine>(&entity) || xoCast<XoDbArc>(&entity);
    const bool isRound = xoCast<XoDbCircle>(&entity) != nullptr;
    const int count = isRound ? 1 : hasMiddle ? 2 : points.length();
    for (int i = 0; i < count; ++i) {
        if (isInside(points[static_cast<size_t>(i)]))
            inside.append(i);
    }
    if (inside.length() == count) {  // The whole object moves.
        inside.clear();
        for (int i = 0; i < points.length(); ++i)
            inside.append(i);
    }
    return ErrorStatus::Ok;
}

void stretch() {
    XoDbObjectIdArray ids;
    XoGePoint3d base, target;
    xoutPrint(L"\nSelect objects to stretch by a crossing window.");
    if (!XoEdAsk::forObjects(ids))
        return;
    const auto window = XoEdSelectionSets::instance().lastWindow(xoapDocManager()->curDocument());
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(nullptr, L"\nSpecify base point: ", base) != XoResult::Normal)
        return;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(&base, L"\nSpecify second point: ", target) != XoResult::Normal)
        return;

    const XoGeMatrix3d display = XoGsViewState::current().worldToDisplay();
    const auto isInside = [&](const XoGePoint3d& point) {
        if (!window)
            return true;  // Objects that were picked singly move as a whole.
        const XoGePoint3d p = display * point, a = display * window->first, b = display * window->second;
        return p.x >= std::min(a.x, b.x) && p.x <= std::max(a.x, b.x) && p.y >= std::min(a.y, b.y) &&
               p.y <= std::max(a.y, b.y);
    };
    // In the view, the corners of a tilted polyline move as far as everything else that is stretched.
    XoEdGivenMove move{xoedUcsToWorld(target) - xoedUcsToWorld(base), {}, true};
    if (move.offset.isPerpendicularTo(xoedPlaneOfGrip({}).normal()))
        move.along = XoGsViewState::current().viewDirection();
    XoEdRefusals refusals;
    for (const XoDbObjectId id : ids) {
        XoArray<int> grips;
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            refusals.add(findGripsInside(*entity, isInside, grips));
        if (grips.empty())
            continue;
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        const bool isPlain = xoCast<XoEdPlainGrips>(xoedGripProvider(id)) != nullptr;
        const XoGeVector3d offset = entity && isPlain ? xoedMoveOfPlainGrips(*entity, grips, move) : move.offset;
        refusals.add(entity ? entity->moveGripPoints(grips, offset) : entity.status());
    }
    refusals.report(L"\n%d of %d objects were not changed: %s", ids.length());
}

constexpr XoEdHostCommand kCutCommands[] = {
    {L"BREAK", XoEdCommandFlag::Modal, &breakCurve},
    {L"TRIM", XoEdCommandFlag::Modal,
     [] { reshapePicked(L"Select cutting edges", L"\nSelect object to trim or [Undo]: ", L"trimmed", &trim); }},
    {L"EXTEND", XoEdCommandFlag::Modal,
     [] { reshapePicked(L"Select boundary edges", L"\nSelect object to extend or [Undo]: ", L"extended", &extend); }},
    {L"STRETCH", XoEdCommandFlag::Modal, &stretch},
};

}  // namespace

constinit const XoEdHostCommands xoedCutCommands = kCutCommands;
