// Places one tag for the object that the user has picked.
#include "base/blocks/MvBlockRef.h"
#include "base/properties/Tags.h"
#include "base/relations/Updates.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/commands/DataPrompts.h"
#include "schedule/tags/MvCreateJig.h"
#include "schedule/tags/TagAnchoring.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagGeometry.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/PrNestedEntity.h"
#include "util/dialogs/PropertyDataDialogs.h"
#include "util/text/CoreTexts.h"

using Prompt = ZelUiPromptScheduleTagCreate;
using Volo::ErrorStatus;

namespace {

// Opens an entity that this command has just made, even if its layer is locked.
template <class Entity>
XoDbOpened<Entity> openNew(XoDbObjectId id) {
    // The layer of a new tag or leader can be one that the user has locked, and a plain open for
    // write would then be refused.
    return XoDbOpened<Entity>(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
}

// Returns the middle of the picked object's plan, as it is seen in the plane of new tags.
XoGePoint3d centerOf(const ZelUiPrNestedEntity& pick) {
    XoGePoint3d center;
    if (const XoDbOpened<XoDbEntity> object(pick.objectId()); object)
        boxCenter(*object, center);
    // The centre is in the coordinates of the object's block. It goes to the world and, for a pick
    // through a viewport, on to the sheet, before it is dropped onto the UCS plane.
    const XoGeMatrix3d toTag = viewportToPaperTransformById(pick.viewport()) * pick.blockToWorld();
    return Zel::ucsPlane().closestPoint(toTag * center);
}

}  // namespace

// Creates the tag first, with a leader or by dragging, and only then attaches data and anchors it,
// so a cancelled drag or leader leaves the object's data untouched. The offset and leader points
// that it records are the pattern for tagObject.
Prompt::Placement Prompt::placeTag(const ZelUiPrNestedEntity& pick) {
    if (tagDefinitionId.isNull()) {
        Zel::showFailure(zelText(ZelTag::NoSymbolSet));
        return kNoDefinition;
    }
    // A run that copies an existing tag keeps the scales it already has.
    if (sourceTagId.isNull())
        computeLibraryScale(m_paperScale, dimensionScale, unitScaleFactor);
    XoDbObjectId tagId, leader;
    const bool hasLeader = leaderType != ZelLeaderType::kNone;
    if (!(hasLeader ? createTagWithLeader(pick, tagId, leader) : dragTagIntoPlace(pick, tagId)))
        return kCancelled;

    const ZelUpdateBracket bracket(xodbWorkingDatabase());
    if (textStyleMode == kCurrentTextStyle)
        applyCurrentTextStyle(tagId);
    const ZelObjectEntry object{pick.objectId(), pick.containers()};
    // The sets may go to a container of the object and not to the object itself. The worksheet
    // below therefore opens on the place returned here, while the anchor uses the picked object.
    const ZelObjectEntry dataPlace = attachPropertySetsWithPath(object);
    if (const auto tag = openNew<ZelDbMvBlockRef>(tagId); tag) {
        // Holds the tag's absolute location for now. makeTagOffsetRelative below turns it into a
        // distance from the object, so it must run after this line and before another object is
        // tagged.
        tagOffset = tag->location();
        anchorTag(*tag, object, pick.viewport());
    } else {
        zelBaseReportStatus(tag.status());
    }
    // The leader is trimmed last, because the size of the tag depends on its texts.
    if (hasLeader)
        zelBaseReportStatus(attachLeaderToTag(tagId, leader));
    saveSettings();

    if (const ErrorStatus status = makeTagOffsetRelative(object.id, pick.worldToBlock()); status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        return kCancelled;
    }
    showWorksheet({dataPlace});
    // The refresh comes last so that the tag shows values that were edited in the worksheet.
    zelBaseReportStatus(Zel::refreshTag(tagId));
    return kPlaced;
}

// The leader comes first because its last point decides where the tag goes.
bool Prompt::createTagWithLeader(const ZelUiPrNestedEntity& pick, XoDbObjectId& tag, XoDbObjectId& leader) {
    XoGePoint3d end;
    if (!leaderThroughViewport(pick.pickPoint(), pick.viewport(), end, leader))
        return false;
    if (createTagAtPoint(end, tag))
        return true;
    // The leader is already in the drawing, so it has to be erased when its tag cannot be made.
    if (const auto unused = openNew<XoDbEntity>(leader); unused)
        unused->erase();
    return false;
}

bool Prompt::dragTagIntoPlace(const ZelUiPrNestedEntity& pick, XoDbObjectId& tagId) {
    // Points left from an earlier leader would otherwise give every further object a leader that
    // this tag does not have.
    leaderPoints.clear();
    ZelUiPromptMvCreate jig;
    XoGePoint3d location;
    const int result = jig.createAndDrag(newTag(), location);
    tagId = jig.createdId();
    // A value means that the user dropped the tag, and a keyword asks for it to be centred on the
    // object. Everything else is a cancellation.
    if (result != PromptResult::Keyword)
        return result == PromptResult::Value;

    if (!createTagAtObjectCenter(pick.objectId(), tagId, location))
        return false;
    // The tag is created first and moved afterwards, because centerOf also covers nested objects
    // and picks through a viewport.
    const auto tag = openNew<ZelDbMvBlockRef>(tagId);
    return tag && tag->setLocation(centerOf(pick)) == ErrorStatus::Ok;
}

void Prompt::anchorTag(ZelDbMvBlockRef& tag, const ZelObjectEntry& object, XoDbObjectId viewport) const {
    anchorNewTag({constrained, !fixedRotation, viewport}, object, tag);  // reports a refusal
}

void Prompt::showWorksheet(const std::vector<ZelObjectEntry>& objects) const {
    // The list is empty when editing is switched off or when every object is locked, and no dialog
    // appears in either case.
    const std::vector<ZelObjectEntry> changeable =
        editScheduleData ? ZelSchedule::withoutLocked(objects) : std::vector<ZelObjectEntry>();
    if (changeable.empty())
        return;
    ZelUiWshtEditScheduleDataContainerParams2 record(ZelUiWshtEditScheduleDataParams::kPicked);
    record.isForTags = record.firstFlag = record.secondFlag = true;
    // The dialog works with the command's own lock set, so a reference that is already being
    // edited is not locked a second time.
    record.xrefLocks = xrefLocks;
    record.objects->entries = changeable;
    XoApHostDialogZelUiWshtEditScheduleData::instance()->showDialog(&record);
}
