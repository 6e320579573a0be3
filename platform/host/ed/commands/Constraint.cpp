/*
 * Runs the constraint commands, from the command table at the end down to the single picks. A
 * command either names its constraint type or asks for it by keyword, and both ways lead to
 * constrain, which calls pickPart once for each part that the type needs. pickPart turns a pick
 * into a sub-entity path and tells the registered callbacks before each try and after a success.
 * The evaluation of the current space's constraint group is ended once the picking is over,
 * whether or not it was completed.
 */
#include "host/ed/commands/Constraint.h"

#include <span>

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Curve.h"
#include "host/db/objects/Assoc.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/NestedPick.h"
#include "host/ge/Curves3d.h"
#include "system/process/Output.h"
#include "system/resources/ResourceModule.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(xoedConstrBarVisibilityPE, XoRxObject, nullptr, nullptr)

namespace {

using Type = XoConstraintType;
using Part = XoDbSubentId::Type;

// The capitals of a keyword are its abbreviation, so they must differ within a table: P is
// Perpendicular, PA is PArallel.
struct Constraint {
    const wchar_t* keyword;
    Type type;
    Part part;
    int picks;
};

constexpr Part kEdge = XoDbSubentId::kEdge, kPoint = XoDbSubentId::kVertex;

// The prompt lists the choices in this order. A type may stand only once in both tables together,
// since constrainAs runs each entry that matches.
constexpr Constraint kGeometric[] = {
    {L"Horizontal", Type::Horizontal, kEdge, 1},
    {L"Vertical", Type::Vertical, kEdge, 1},
    {L"Perpendicular", Type::Perpendicular, kEdge, 2},
    {L"Tangent", Type::Tangent, kEdge, 2},
    {L"PArallel", Type::Parallel, kEdge, 2},
    {L"SMooth", Type::Smooth, kPoint, 2},
    {L"Coincident", Type::Coincident, kPoint, 2},
    {L"COLlinear", Type::Collinear, kEdge, 2},
    {L"CONcentric", Type::Concentric, kEdge, 2},
    {L"Symmetric", Type::Symmetric, kEdge, 3},
    {L"Equal", Type::Equal, kEdge, 2},
    {L"Fix", Type::Fix, kPoint, 1},
};

constexpr Constraint kDimensional[] = {
    {L"Linear", Type::LinearDimension, kPoint, 2},         {L"Aligned", Type::AlignedDimension, kPoint, 2},
    {L"Horizontal", Type::HorizontalDimension, kPoint, 2}, {L"Vertical", Type::VerticalDimension, kPoint, 2},
    {L"ANgular", Type::AngularDimension, kEdge, 2},        {L"Radius", Type::RadiusDimension, kEdge, 1},
    {L"Diameter", Type::DiameterDimension, kEdge, 1},
};

// Being local, the list is created on first use, so a callback can register before any command has
// run.
XoReactorList<XoConstraintSelectionCallback>& callbacks() {
    static XoReactorList<XoConstraintSelectionCallback> all;
    return all;
}

// --- Picking ---

// A curve without sub-entities counts as one edge, whose ends are the points 2 and 3.
XoDbSubentId wholeCurvePart(const XoDbEntity& entity, Part part, const XoGePoint3d& point) {
    const auto* const curve = xoCast<XoDbCurve>(&entity);
    const std::unique_ptr<XoGeCurve3d> shape = curve ? curve->geCurve() : nullptr;
    // Neither a non-curve nor a curve without geometry has a part to offer; the null id makes
    // pickPart ask again.
    if (!shape)
        return {};
    if (part == kEdge)
        return {kEdge, 1};
    // On a line from (0,0,0) to (10,0,0), a pick at (7,0,0) is 3 from the end and 7 from the
    // start, which gives point 3. At equal distances the start, point 2, wins.
    return {kPoint, shape->endPoint().distanceTo(point) < shape->startPoint().distanceTo(point) ? 3 : 2};
}

XoDbSubentId partAt(XoDbObjectId id, Part part, int64_t marker, const XoGePoint3d& point) {
    const XoDbOpened<XoDbEntity> entity(id);
    if (!entity)
        return {};
    XoArray<XoDbFullSubentPath> paths;
    // Only NotApplicable leads to the whole curve. If the entity does know sub-entities but finds
    // none here, the result is a null id.
    if (entity->getSubentPathsAtGsMarker(part, marker, point, {}, paths) == ErrorStatus::NotApplicable)
        return wholeCurvePart(*entity, part, point);
    return paths.isEmpty() ? XoDbSubentId() : paths.front().subentId;
}

// The path has a null sub-entity if the pick names no part.
XoDbFullSubentPath pathOf(const XoEdPicked& picked, Part part) {
    // The pick comes in UCS coordinates, but the entity lies in those of its block. If the block
    // is merely shifted by (100,0,0), the world point (107,0,0) becomes (7,0,0).
    const XoGePoint3d point = picked.blockToWorld.inverse() * xoedUcsToWorld(picked.point);
    XoDbFullSubentPath path{picked.containers, partAt(picked.entity, part, picked.marker, point)};
    path.objectIds.append(picked.entity);
    return path;
}

// Only the coincident constraint has keywords, and only if the resource module is there. An empty
// string also makes pickPart leave the choices out of its prompt.
ZelRmCString keywordsOf(Type type) {
    const XoResourceModule* const texts = ZelRm::GetResourceHandle(kXoEdConstraintResources);
    return type == Type::Coincident && texts ? texts->loadString(kXoEdCoincidentKeywords) : ZelRmCString();
}

enum class Picked { Part, Nothing, AutoConstrain };

// Asks until a part is picked or the user gives up.
Picked pickPart(Type type, Part part) {
    const ZelRmCString keywords = keywordsOf(type);
    for (;;) {
        // Worked out anew in each round, because the keyword Object changes the wanted part.
        const uint8_t flags = part == kPoint ? XoConstraintSelectionCallback::kWantsPoint : uint8_t{0};
        const XoGePoint3d cursor = XoEdCursor::last(xoapCurrentDocument());
        // Sent for each try, so callbacks can get several starts before one picked part, or starts
        // with none.
        callbacks().notify([&](XoConstraintSelectionCallback& one) { one.selectionStarted(cursor, type, flags); });

        std::wstring prompt = part == kPoint ? L"\nSelect a point" : L"\nSelect an edge";
        prompt += keywords.isEmpty() ? L": " : L" or [Object/Autoconstrain]: ";
        // The keywords hold for the next prompt only and have to be set again in each round.
        xoedInitGet(0, keywords.c_str());
        xoedStoreErrorNumber(XoEdErrorNumber::NothingGiven, xoapCurrentDocument());  // Forgets an earlier miss.
        XoDbFullSubentPath path;
        const int result =
            xoedPickNested(prompt.c_str(), [&](const XoEdPicked& picked) { path = pathOf(picked, part); });
        // The path decides, not the result: a pick can succeed and still hit an entity that has no
        // such part.
        if (!path.subentId.isNull()) {
            callbacks().notify([&](XoConstraintSelectionCallback& one) { one.subentityPicked(path); });
            return Picked::Part;
        }
        // Object switches to edges for the rest of this call only, as `part` is a copy; the next
        // pick starts with the part from the table again. Another keyword means Autoconstrain. A
        // missed pick asks again, and whatever else ends the prompt gives up.
        if (result == XoResult::Normal)
            xoutPrint(L"\nThis part cannot be constrained.");
        else if (result == XoResult::Keyword && XoEdAsk::gaveKeyword(L"Object"))
            part = kEdge;
        else if (result == XoResult::Keyword)
            return Picked::AutoConstrain;
        else if (result != XoResult::Error || !XoEdAsk::reportMissedPick())
            return Picked::Nothing;
    }
}

// --- Commands ---

void endEvaluation() {
    XoDbAssocManager::endEvaluation(xodbConstraintGroupId(currentSpaceId(), false));
}

void autoConstrain() {
    if (XoDbObjectIdArray ids; XoEdAsk::forObjects(ids))
        xoutPrintf(L"\nObjects selected: %d. Constraints are not solved.", ids.length());
    endEvaluation();
}

// The evaluation also ends after a cancel, so that modules can remove what they added for the picks so far.
void constrain(const Constraint& constraint) {
    Picked picked = Picked::Part;
    // Stops at the first pick that yields no part. Symmetric wants three: if the second is given
    // up, the third is never asked for and no count is printed.
    for (int i = 0; i < constraint.picks && picked == Picked::Part; ++i)
        picked = pickPart(constraint.type, constraint.part);
    // autoConstrain ends the evaluation itself, so returning here avoids ending it twice.
    if (picked == Picked::AutoConstrain)
        return autoConstrain();
    if (picked == Picked::Part)
        xoutPrintf(L"\nParts picked: %d. Constraints are not solved.", constraint.picks);
    endEvaluation();
}

void askForConstraint(std::span<const Constraint> constraints) {
    std::wstring keywords, choices, answer;
    for (const Constraint& constraint : constraints) {
        // The same words are joined twice: with spaces for xoedInitGet and with slashes for the
        // prompt.
        keywords += (keywords.empty() ? L"" : L" ") + std::wstring(constraint.keyword);
        choices += (choices.empty() ? L"" : L"/") + std::wstring(constraint.keyword);
    }
    xoedInitGet(0, keywords.c_str());
    if (xoedGetKword((L"\nEnter the constraint type [" + choices + L"]: ").c_str(), answer) != XoResult::Normal)
        return;
    // The answer must come back spelled as in the table, capitals included, or no constraint runs.
    for (const Constraint& constraint : constraints)
        if (answer == constraint.keyword)
            constrain(constraint);
}

// The type is a template argument because the command table takes functions without parameters.
template <Type type>
void constrainAs() {
    for (const auto family : {std::span<const Constraint>(kGeometric), std::span<const Constraint>(kDimensional)})
        for (const Constraint& constraint : family)
            if (constraint.type == type)
                constrain(constraint);
}

constexpr int kModal = XoEdCommandFlag::Modal;

// AUTOCONSTRAIN differs in its flag because it works on a selection of whole objects, while the
// others pick single parts.
constexpr XoEdHostCommand kConstraintCommands[] = {
    {L"GEOMCONSTRAINT", kModal, [] { askForConstraint(kGeometric); }},
    {L"DIMCONSTRAINT", kModal, [] { askForConstraint(kDimensional); }},
    {L"AUTOCONSTRAIN", XoEdCommandFlag::UsePickfirst, &autoConstrain},
    {L"GCHORIZONTAL", kModal, &constrainAs<Type::Horizontal>},
    {L"GCVERTICAL", kModal, &constrainAs<Type::Vertical>},
    {L"GCPERPENDICULAR", kModal, &constrainAs<Type::Perpendicular>},
    {L"GCTANGENT", kModal, &constrainAs<Type::Tangent>},
    {L"GCPARALLEL", kModal, &constrainAs<Type::Parallel>},
    {L"GCSMOOTH", kModal, &constrainAs<Type::Smooth>},
    {L"GCCOINCIDENT", kModal, &constrainAs<Type::Coincident>},
    {L"GCCOLLINEAR", kModal, &constrainAs<Type::Collinear>},
    {L"GCCONCENTRIC", kModal, &constrainAs<Type::Concentric>},
    {L"GCSYMMETRIC", kModal, &constrainAs<Type::Symmetric>},
    {L"GCEQUAL", kModal, &constrainAs<Type::Equal>},
    {L"GCFIX", kModal, &constrainAs<Type::Fix>},
    {L"DCLINEAR", kModal, &constrainAs<Type::LinearDimension>},
    {L"DCALIGNED", kModal, &constrainAs<Type::AlignedDimension>},
    {L"DCHORIZONTAL", kModal, &constrainAs<Type::HorizontalDimension>},
    {L"DCVERTICAL", kModal, &constrainAs<Type::VerticalDimension>},
    {L"DCANGULAR", kModal, &constrainAs<Type::AngularDimension>},
    {L"DCRADIUS", kModal, &constrainAs<Type::RadiusDimension>},
    {L"DCDIAMETER", kModal, &constrainAs<Type::DiameterDimension>},
};

}  // namespace

const XoEdHostCommands xoedConstraintCommands = kConstraintCommands;

void xoedRegisterConstraintSelectionCallback(XoConstraintSelectionCallback* callback) {
    callbacks().add(callback);
}

void xoedUnregisterConstraintSelectionCallback(XoConstraintSelectionCallback* callback) {
    callbacks().remove(callback);
}
