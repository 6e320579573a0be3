// ZelConvertLineworkToMaskBlock: makes a mask definition of closed curves, places a mask over them and attaches it.
#include "base/anchors/ObjectAnchor.h"
#include "base/app/Messages.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Append.h"
#include "base/display/DisplayManager.h"
#include "base/geometry/EntityGeometry.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/selection/Selection.h"
#include "tools/conversions/ConversionCommands.h"
#include "tools/conversions/ConversionTexts.h"
#include "tools/conversions/LineworkProfile.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/objects/NameCounter.h"
#include "util/selection/Pickfirst.h"
#include "util/selection/SelectionSet.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using ZelConversion::Text;

namespace {

// --- Questions ---

// Asks until the selection holds a closed outline. Returns no curves after a cancel.
XoDbObjectIdArray selectCurves() {
    // The loop ends only with at least one usable curve or a cancel. Rejected curves are counted
    // over all rounds: three open curves in the first round, then two closed ones and an open one
    // in the second, give two curves and a single message about four.
    XoDbObjectIdArray curves;
    int rejected = 0;
    while (curves.isEmpty()) {
        ZelUiPrEntitySet prompt(zelText(Text::SelectMaskCurves));
        // The first round may take what was selected before the command. Once curves have been
        // rejected, that selection is ignored, or the same unusable curves could answer the prompt
        // again without the user being asked.
        prompt.setIgnorePickfirst(rejected > 0);
        for (XoRxClass* const curveClass : ZelUiCmdPlineExt::curveClasses())
            prompt.addAllowedClass(curveClass);
        if (prompt.go() != PromptResult::Value)
            return {};
        curves = prompt.selectedIds();
        rejected += static_cast<int>(std::erase_if(curves, [](XoDbObjectId id) { return !Zel::isProfileCurve(id); }));
    }
    if (rejected > 0)
        zelPrint(Text::CurvesRejected, rejected);
    return curves;
}

// Fills the request that the caller reads the name and the options from, which count only if this
// returns true. The dictionary must be open, since both the taken names and the proposed name come
// from it.
bool askForNameAndOptions(const ZelDict& definitions, ZelUiDlgMaskBlockWSHTParams& request) {
    ZelRmCStringArray names;
    definitions.names(names);
    request.takenNames = &names;
    request.proposedName = Zelu::firstFreeName(zelText(Text::DefaultMaskName),
                                               [&](const ZelRmCString& name) { return definitions.has(name.c_str()); });
    const ErrorStatus status = XoApHostDialogZelUiDlgMaskBlockWSHT::instance()->showDialog(&request);
    // The request outlives this function but the list of names does not, so the pointer has to be
    // cleared on success as well as after a cancel.
    request.takenNames = nullptr;
    return status == ErrorStatus::Ok;
}

// Returns nothing if the user cancels; Enter selects no objects.
std::optional<XoDbObjectIdArray> selectObjectsToMask() {
    ZelUiPrEntitySet prompt(zelText(ZelSharedText::kSelectObjectToMask));
    // The selection made before the command may be the curves themselves, which selectCurves could
    // have taken, so it must not answer this prompt too.
    prompt.setIgnorePickfirst(true);
    prompt.addAllowedClass(ZelDbEntity::desc());
    const int answer = prompt.go();
    if (answer == PromptResult::Value)
        return prompt.selectedIds();
    // An empty array and no value differ for the caller: with the first it goes on and makes a
    // mask that is attached to nothing, with the second it stops before changing the drawing.
    return answer == PromptResult::Empty ? std::optional(XoDbObjectIdArray()) : std::nullopt;
}

// --- The mask ---

// The result is empty if the first curve gives no ring.
ZelLineworkProfile profileOf(const XoDbObjectIdArray& curves) {
    ZelLineworkProfile linework;
    // A curve whose ring crosses another is reported and the loop goes on, so one bad curve does
    // not cost the user the rest.
    for (const XoDbObjectId curve : curves) {
        if (linework.add(curve) == ZelLineworkProfile::Outcome::CrossesOther)
            zelPrintFailure(Text::RingCrossesOther);
        if (linework.profile().isEmpty()) {
            zelPrintFailure(Text::NoRing);
            break;
        }
    }
    return linework;
}

// The origin is the centroid. The axes are those of the UCS if the linework is parallel to it, else the linework's.
XoGeMatrix3d maskFrame(const ZelLineworkProfile& linework) {
    // Matrices apply from right to left. The own frame first shifts by the centroid within the
    // plane and then goes to the world, so with a centroid of (4, 2) its origin is the plane point
    // (4, 2, 0).
    const XoGeMatrix3d planeToWorld = linework.worldToPlane().inverse();
    const XoGePoint2d centroid = linework.profile().centroid();
    const XoGeMatrix3d own = planeToWorld * XoGeMatrix3d::translation({centroid.x, centroid.y, 0});
    const bool isParallel = (planeToWorld * XoGeVector3d::kZAxis).isParallelTo(Zel::ucsNormal());
    // Both results must lead from the frame to the world, because addDefinition inverts the frame
    // and addMask uses it as the coordinate system of the mask.
    return isParallel ? Zel::placementTransform(own * XoGePoint3d()).inverse() : own;
}

ErrorStatus addDefinition(ZelDict& definitions, const ZelRmCString& name, const ZelLineworkProfile& linework,
                          XoDbObjectId& id) {
    // Works on a copy, because the caller derives the frame from the unchanged profile once more
    // when it places the mask.
    ZelGeProfile profile = linework.profile();
    // Takes the rings from the plane to the world and from there into the mask's frame. The mask's
    // coordinate system later undoes the second step, so the mask covers the linework exactly.
    // With a centroid of (4, 2) and the linework's own axes, a corner at (6, 3) becomes (2, 1).
    if (!profile.transformBy(maskFrame(linework).inverse() * linework.worldToPlane().inverse()))
        return ErrorStatus::InvalidInput;
    // The centroid is the origin of the frame, so the insertion point of the transformed profile
    // is (0, 0).
    profile.setInsertionPoint({});
    auto definition = std::make_unique<ZelDbMaskBlockDef>();
    ErrorStatus status = definition->setProfile(profile);
    if (status == ErrorStatus::Ok)
        status = definitions.add(name.c_str(), definition.get(), &id);
    // The unique pointer owns the definition until the dictionary has accepted it. After that it
    // must be released and closed, not deleted; on a failure it is still owned here and goes with
    // the pointer.
    return status == ErrorStatus::Ok ? definition.release()->close() : status;
}

ErrorStatus copyPropertySets(XoDbObjectId curve, XoDbObjectId mask) {
    // The mask may lie on a locked layer, which would otherwise keep it from being opened for
    // writing.
    const XoDbOpened<XoDbObject> source(curve), target(mask, OpenMode::ForWrite, {.onLockedLayer = true});
    if (!source || !target)
        return source ? target.status() : source.status();
    return ZelScheduleDataUtils::copyPropertySets(*source, *target);
}

// With `replaces`, the mask takes the place of the curve. Otherwise it only gets its property data.
ErrorStatus addMask(XoDbObjectId definition, const XoGeMatrix3d& frame, XoDbObjectId curve, bool replaces,
                    XoDbObjectId& id) {
    auto mask = std::make_unique<ZelDbMaskBlockRef>();
    mask->initFromDatabase(xodbWorkingDatabase());
    ErrorStatus status = mask->setDefinition(definition);
    if (status == ErrorStatus::Ok)
        status = mask->setCoordinateSystem(frame);
    if (status == ErrorStatus::Ok)
        status = Zel::addConverted(std::move(mask), curve, replaces, &id);
    // If the mask has taken over the curve's id, there is no second object to copy from. Only a
    // mask with an id of its own gets the copy.
    return status == ErrorStatus::Ok && id != curve ? copyPropertySets(curve, id) : status;
}

// --- Attaching ---

XoEdSelectionRequest fenceAlong(const ZelGeRing& ring, const XoGeMatrix3d& planeToUcs) {
    // Turns the ring into a chain of points in the linework's plane. The last segment is
    // recognized by its address, so segments() has to give the same stored elements on each call.
    XoArray<XoGePoint2d> points;
    for (const ZelGeSegment& segment : ring.segments())
        segment.tessellate(points, &segment == &ring.segments().back());
    XoEdSelectionRequest fence;
    // The underscore makes the fence option work in every language of the host.
    fence.mode = L"_F";
    for (const XoGePoint2d& point : points)
        fence.points.push_back(planeToUcs * XoGePoint3d(point.x, point.y, 0));
    return fence;
}

// An object that crosses several rings is listed several times.
XoDbObjectIdArray objectsCrossedBy(const ZelLineworkProfile& linework) {
    // The rings are stored in plane coordinates, while the points of a selection request are read
    // in the UCS, so the way leads over the world.
    const XoGeMatrix3d planeToUcs = Zel::worldToUcsMatrix() * linework.worldToPlane().inverse();
    XoDbObjectIdArray crossed;
    for (int i = 0; i < linework.profile().ringCount(); ++i) {
        XoEdSetName set;
        // A ring whose fence finds nothing leaves no set behind, so it is skipped before the
        // reading and the freeing below.
        if (xoedSSGet(fenceAlong(*linework.profile().ringAt(i), planeToUcs), set) != XoResult::Normal)
            continue;
        for (const XoEdSelected& member : *XoEdSelectionSets::instance().members(set))
            crossed.append(member.entity);
        xoedSSFree(set);
    }
    if (crossed.isEmpty())  // the fences cross at least the linework itself
        zelPrintFailure(ZelSelectionText::Unreadable);
    // An empty list does not stop the command. The mask is still made, but attached to nothing.
    return crossed;
}

// Returns the representations of the object and of its anchor. An anchor to another object as a whole has none.
XoDbObjectIdArray representationsOf(const ZelDbEntity& object, const ZelDisplayManager& display) {
    XoDbObjectIdArray representations = display.repsOfClass(object.isA());
    const auto* const anchored = xoCast<ZelDbAnchorableEntity>(&object);
    const XoRxClass* const anchorClass = anchored ? anchored->anchorId().runtimeClass() : nullptr;
    if (anchorClass && anchorClass != ZelDbObjectAnchor::desc())
        representations.append(display.repsOfClass(anchorClass));
    return representations;
}

// Skips what is not a product entity or cannot be changed, and the mask itself.
void attach(XoDbObjectId mask, const XoDbObjectIdArray& objects) {
    const ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase());
    if (!display)
        return;
    // The test against the mask matters when the linework is erased: the fences list the first
    // curve, and the mask has since taken over its id. An object listed twice does no harm, as the
    // second round finds it attached already.
    for (const XoDbObjectId id : objects)
        if (const XoDbOpened<ZelDbEntity> object(id, OpenMode::ForWrite); object && id != mask)
            for (const XoDbObjectId representation : representationsOf(*object, *display))
                Zel::attachMask(*object, mask, representation);  // It leaves an existing attachment alone.
}

}  // namespace

// Asks all questions and collects the objects before it writes anything, so a cancel leaves the
// drawing as it was. Then it adds the definition, the mask and the attachments, and erases the
// linework last.
void ZelUiCmdPlineExt::convertToMaskBlock() {
    const XoDbObjectIdArray curves = selectCurves();
    ZelDbMaskBlockDefDictionary definitions(xodbWorkingDatabase());
    ZelUiDlgMaskBlockWSHTParams options;
    // The order of the tests counts: the dialog needs the names from the open dictionary, and
    // neither is needed without curves.
    if (curves.isEmpty() || !definitions.open() || !askForNameAndOptions(definitions, options))
        return;
    const ZelLineworkProfile linework = profileOf(curves);
    if (linework.profile().isEmpty())
        return;
    // The fences must run while the linework is still there and before the mask exists.
    const auto objects = options.selectCrossingObjects ? objectsCrossedBy(linework) : selectObjectsToMask();
    if (!objects)
        return;

    XoDbObjectId definition, mask;
    // The mask is tied to the first curve. That curve is sure to have given a ring, since
    // profileOf returns an empty profile otherwise.
    ErrorStatus status = addDefinition(definitions, options.name, linework, definition);
    if (status == ErrorStatus::Ok)
        status = addMask(definition, maskFrame(linework), curves.front(), options.eraseLinework, mask);
    if (status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);

    attach(mask, *objects);
    if (options.eraseLinework) {
        // The mask now has the id of the first curve, so that id has to leave the list or the new
        // mask would be erased. Of curves A, B and C, the mask replaces A, and only B and C are
        // erased.
        XoDbObjectIdArray others = linework.curves();
        others.remove(mask);
        eraseObjects(others);
    }
    Zelu::setPickfirstId(mask);
}
