// Commands that change selected objects as a whole.
#include <cmath>
#include <optional>

#include "host/db/AllOrNothing.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/cloning/RelinkCopies.h"
#include "host/db/cloning/ReplaceByPieces.h"
#include "host/db/cloning/TransformedCopies.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/objects/HiddenObjects.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "system/process/Output.h"

namespace {

// Opens the objects for writing one after the other. A refusal does not stop the others; all
// refusals are reported together at the end. An object that can't be opened counts as refused too.
void changeEach(const XoDbObjectIdArray& ids, const std::function<Volo::ErrorStatus(XoDbEntity&)>& change) {
    XoEdRefusals refusals;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        refusals.add(entity ? change(*entity) : entity.status());
    }
    refusals.report(L"\n%d of %d objects were not changed: %s", ids.length());
}

void eraseObjects() {
    XoDbObjectIdArray ids;
    if (XoEdAsk::forObjects(ids))
        changeEach(ids, [](XoDbEntity& entity) { return entity.erase(); });
}

// A false result can leave `ids` filled, so callers must check it before they use the selection.
bool askForObjectsAndPoint(const wchar_t* prompt, XoDbObjectIdArray& ids, XoGePoint3d& point) {
    if (!XoEdAsk::forObjects(ids))
        return false;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    return xoedGetPoint(nullptr, prompt, point) == XoResult::Normal;
}
constexpr const wchar_t* kBasePointPrompt = L"\nSpecify base point: ";

// Asks as MOVE and COPY do. Without a second point, the first one is the offset itself.
std::optional<XoGeVector3d> askForObjectsAndOffset(XoDbObjectIdArray& ids) {
    XoGePoint3d base, target;
    if (!askForObjectsAndPoint(kBasePointPrompt, ids, base))
        return std::nullopt;
    // No NoEmpty is set for this prompt, because Enter has a meaning here.
    const int result = xoedGetPoint(&base, L"\nSpecify second point or <use first point as displacement>: ", target);
    if (result != XoResult::Normal && result != XoResult::None)
        return std::nullopt;
    // Subtracting the UCS origin leaves only the direction and length of what was typed. With the
    // origin at (10,0,0) and parallel axes, (3,0,0) becomes (13,0,0) - (10,0,0) = (3,0,0).
    return result == XoResult::Normal ? xoedUcsToWorld(target) - xoedUcsToWorld(base)
                                      : xoedUcsToWorld(base) - xoedUcsToWorld({});
}

bool isFinite(const XoGePoint3d& point) {
    return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
}

// True if coordinates would become infinite, which cannot be saved.
bool wouldOverflow(const XoDbEntity& entity, const XoGeMatrix3d& transform) {
    XoDbExtents extents;
    // Without extents there is nothing to check, and the transformation goes ahead.
    if (entity.getGeomExtents(extents) != Volo::ErrorStatus::Ok)
        return false;
    // Scaling a coordinate of 1e200 by 1e200 about the origin exceeds the range of a double and
    // gives infinity.
    extents.transformBy(transform);
    return !isFinite(extents.minPoint()) || !isFinite(extents.maxPoint());
}

// The check comes before the change, so an object that would overflow is refused with its
// coordinates untouched.
void transformEach(const XoDbObjectIdArray& ids, const XoGeMatrix3d& transform) {
    changeEach(ids, [&](XoDbEntity& entity) {
        return wouldOverflow(entity, transform) ? Volo::ErrorStatus::OutOfRange : entity.transformBy(transform);
    });
}

void copyEach(const XoDbObjectIdArray& ids, const XoGeMatrix3d& transform) {
    // A list of its own for the call, since its length afterwards is taken as the number of copied
    // objects. `ids` keeps the total for the report.
    XoDbObjectIdArray copied = ids;
    XoDbIdMapping copies;
    const Volo::ErrorStatus status = xodbCopyTransformed(copied, currentSpaceId(), transform, copies);
    XoEdRefusals{ids.length() - copied.length(), status}.report(L"\n%d of %d objects were not copied: %s",
                                                                ids.length());
}

void moveObjects() {
    XoDbObjectIdArray ids;
    if (const auto offset = askForObjectsAndOffset(ids))
        transformEach(ids, XoGeMatrix3d::translation(*offset));
}

void copyObjects() {
    XoDbObjectIdArray ids;
    if (const auto offset = askForObjectsAndOffset(ids))
        copyEach(ids, XoGeMatrix3d::translation(*offset));
}

// Turns a direction given in the UCS into world coordinates, in which the transformations are
// built.
XoGeVector3d ucsAxis(const XoGeVector3d& direction) {
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    return ucs * direction;
}

void rotateObjects() {
    XoDbObjectIdArray ids;
    XoGePoint3d base;
    double angle = 0;
    if (!askForObjectsAndPoint(kBasePointPrompt, ids, base))
        return;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    // The axis runs through the base point along the Z axis of the UCS, so objects turn within the
    // plane the user is working in.
    if (xoedGetOrient(&base, L"\nSpecify rotation angle: ", angle) == XoResult::Normal)
        transformEach(ids, XoGeMatrix3d::rotation(angle, ucsAxis(XoGeVector3d::kZAxis), xoedUcsToWorld(base)));
}

void scaleObjects() {
    XoDbObjectIdArray ids;
    XoGePoint3d base;
    double factor = 1;
    if (!askForObjectsAndPoint(kBasePointPrompt, ids, base))
        return;
    // A factor of 0 would collapse the objects into the base point, which no later scaling could
    // reverse.
    xoedInitGet(XoInit::NoEmpty | XoInit::NoZero | XoInit::NoNegative, nullptr);
    if (xoedGetReal(L"\nSpecify scale factor: ", factor) == XoResult::Normal)
        transformEach(ids, XoGeMatrix3d::scaling(factor, xoedUcsToWorld(base)));
}

void mirrorObjects() {
    XoDbObjectIdArray ids;
    XoGePoint3d first, second;
    if (!askForObjectsAndPoint(L"\nSpecify first point of mirror line: ", ids, first))
        return;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(&first, L"\nSpecify second point of mirror line: ", second) != XoResult::Normal)
        return;
    // The mirror plane contains the line and the Z direction of the UCS. For a line along X, Z x X
    // gives Y as the normal, so mirroring flips y. A difference in z between the points has no
    // effect.
    const XoGeVector3d normal = ucsAxis(XoGeVector3d::kZAxis.crossProduct(second - first));
    // The points coincide in x and y, so they define no mirror plane.
    if (normal.isZeroLength())
        return xoedReport(Volo::ErrorStatus::InvalidInput);
    // Enter is let through here and counts as the default No.
    xoedInitGet(0, L"Yes No");
    std::wstring answer;
    const int result = xoedGetKword(L"\nErase source objects? [Yes/No] <No>: ", answer);
    if (result != XoResult::Normal && result != XoResult::None)
        return;
    const XoGeMatrix3d mirroring = XoGeMatrix3d::mirroring(xoedUcsToWorld(first), normal.normal());
    // Yes changes the source objects themselves instead of copying and erasing them, so they keep
    // their ids.
    answer == L"Yes" ? transformEach(ids, mirroring) : copyEach(ids, mirroring);
}

// One exploded object, kept until all are exploded. It owns its parts until they are appended to a
// block or handed over.
struct TakenApart {
    XoDbObjectId whole;
    // Selects the way in which replaceByParts puts the parts into the drawing.
    bool isPolyline = false;
    std::vector<std::unique_ptr<XoDbEntity>> parts{};
    XoDbObjectIdArray originals{};  // The objects of a block from which the parts were copied.
};

// Explodes the object without replacing it, and adds the result to `all` only on success.
Volo::ErrorStatus takeApart(const XoDbEntity& entity, std::vector<TakenApart>& all) {
    TakenApart apart{entity.id(), xoCast<XoDbPolyline>(&entity) || dynamic_cast<const XoDbVertexPolyline*>(&entity)};
    XoArray<XoDbEntity*> parts;
    const auto* const reference = xoCast<XoDbBlockReference>(&entity);
    const auto status = reference ? reference->explode(parts, apart.originals) : entity.explode(parts);
    // Ownership is taken before the status is checked, so that parts left by a failed explode are
    // freed as well.
    apart.parts = {parts.begin(), parts.end()};
    if (status != Volo::ErrorStatus::Ok)
        return status;
    // A single part of the same class would gain nothing. References are exempt, because a block
    // may hold just one other reference, and exploding down to that is a real step.
    const bool isItsOnlyPart = parts.length() == 1 && parts[0]->isA() == entity.isA() && !reference;
    if (isItsOnlyPart)
        return Volo::ErrorStatus::NotApplicable;  // A line stays as it is.
    all.push_back(std::move(apart));
    return Volo::ErrorStatus::Ok;
}

// Appends the parts to the block that holds the whole object. If it fails midway, earlier parts
// are already in the block, so it has to run inside xodbAllOrNothing.
Volo::ErrorStatus appendParts(TakenApart& apart, XoDbObjectIdArray& added) {
    const XoDbOpened<XoDbEntity> entity(apart.whole);
    const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->blockId() : XoDbObjectId(), XoDb::OpenMode::ForWrite);
    // If the object could not be opened, the block was given a null id. The status of the object
    // is therefore the one that tells the cause.
    if (!entity || !block)
        return entity ? block.status() : entity.status();
    for (auto& part : apart.parts) {
        XoDbObjectId id;
        if (const auto status = block->append(part.get(), id); status != Volo::ErrorStatus::Ok)
            return status;
        // The pointer is released only after a successful append. Until then, the part is still
        // freed here on failure.
        part.release()->close();
        added.append(id);
    }
    return Volo::ErrorStatus::Ok;
}

// The whole object is erased last, because the steps before it still refer to it.
Volo::ErrorStatus putPartsInPlace(TakenApart& apart, XoDbObjectIdArray& added) {
    if (const auto status = appendParts(apart, added); status != Volo::ErrorStatus::Ok)
        return status;
    xodbTakePlaceInEdits(added, {apart.whole});
    // Only block references fill `originals`; other objects have nothing to relink.
    if (!apart.originals.empty())
        if (const auto status = xodbRelinkCopies(apart.whole, apart.originals, added); status != Volo::ErrorStatus::Ok)
            return status;
    // appendParts held the object open for reading only until it returned, so it can be opened for
    // writing now.
    const XoDbOpened<XoDbEntity> entity(apart.whole, XoDb::OpenMode::ForWrite);
    return entity ? entity->erase() : entity.status();
}

// Either replaces the object and appends the ids of its parts to `added`, or leaves the drawing as it was.
Volo::ErrorStatus replaceByParts(TakenApart& apart, XoDbObjectIdArray& added) {
    // The parts are moved away here and must not be used through `apart` afterwards.
    if (apart.isPolyline)
        return xodbReplaceByPieces(apart.whole, std::move(apart.parts), &added);
    return xodbAllOrNothing(*apart.whole.database(), [&] { return putPartsInPlace(apart, added); });
}

void explodeObjects() {
    XoDbObjectIdArray ids;
    if (!XoEdAsk::forObjects(ids))
        return;
    // All objects are exploded before the first one is replaced, because some draw others or depend on them.
    std::vector<TakenApart> all;
    // Objects that have nothing to take apart return NotApplicable and appear in the report as not
    // changed.
    changeEach(ids, [&](const XoDbEntity& entity) { return takeApart(entity, all); });
    if (all.empty())
        return;
    const XoDbObjectId space = currentSpaceId();
    // Read before anything is replaced, while the whole objects still have their places in the
    // order.
    const XoDbObjectIdArray drawOrder = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(space));
    // Maps each part to the object it came from, so that the parts can take over its place in the
    // draw order.
    XoDbOrigins origins;
    XoDbObjectIdArray originals, copies;
    for (TakenApart& apart : all) {
        XoDbObjectIdArray added;
        const auto status = replaceByParts(apart, added);
        xoedReport(status);
        for (const XoDbObjectId id : added)
            origins[id] = apart.whole;
        // Only parts that have really replaced their reference are listed, and both lists grow in
        // the same step.
        if (status == Volo::ErrorStatus::Ok && !apart.originals.empty()) {
            originals.append(apart.originals);
            copies.append(added);
        }
    }
    xodbListHiddenCopies(originals, copies);  // only once, since the list can be long
    xoedReport(xodbTakePlacesOfOrigins(space, drawOrder, origins));
}

// There is no printer: the command lists what it would send and waits for the user.
void print3d() {
    XoDbObjectIdArray ids;
    if (!XoEdAsk::forObjects(ids))
        return;
    xoutPrintf(L"\n%d object(s) to print:", ids.length());
    // The class comes from the id, so no object has to be opened.
    for (const XoDbObjectId id : ids)
        xoutPrintf(L"\n  %s", id.runtimeClass()->dxfName());
    std::wstring answer;
    // The answer is not used; the prompt only holds the command until the user replies.
    xoedGetString(false, L"\nPress Enter to continue: ", answer);
}

// Each of these commands begins by asking for objects, so a selection made beforehand can serve as
// the answer.
constexpr XoEdHostCommand kEditCommands[] = {
    {L"ERASE", XoEdCommandFlag::UsePickfirst, &eraseObjects},
    {L"MOVE", XoEdCommandFlag::UsePickfirst, &moveObjects},
    {L"COPY", XoEdCommandFlag::UsePickfirst, &copyObjects},
    {L"ROTATE", XoEdCommandFlag::UsePickfirst, &rotateObjects},
    {L"SCALE", XoEdCommandFlag::UsePickfirst, &scaleObjects},
    {L"MIRROR", XoEdCommandFlag::UsePickfirst, &mirrorObjects},
    {L"EXPLODE", XoEdCommandFlag::UsePickfirst, &explodeObjects},
    {L"3DPRINT", XoEdCommandFlag::UsePickfirst, &print3d},
};

}  // namespace

// constinit makes the compiler reject an initialization at run time, so the table is ready before
// dynamic initializers in other files run.
constinit const XoEdHostCommands xoedEditCommands = kEditCommands;
