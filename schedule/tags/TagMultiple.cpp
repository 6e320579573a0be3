// Tags further objects like the last one, and attaches the tag's property sets to a selection.
#include "base/blocks/MvBlockRef.h"
#include "base/properties/PropertySetDef.h"
#include "base/properties/Tags.h"
#include "base/relations/Updates.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagGeometry.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/PrNestedEntitySet.h"
#include "util/commands/TaskDialogs.h"
#include "util/text/CoreTexts.h"

using namespace ZelTag;
using Prompt = ZelUiPromptScheduleTagCreate;
using Volo::ErrorStatus;

static bool confirmTaggingAgain(ptrdiff_t count) {
    using namespace Zelu::DialogStyle;
    // The message has one text for a single object and another for several. A "No" does not end
    // the command: the caller then drops the objects that have a tag and goes on with the rest.
    const std::wstring question = xoFormat(zelText(count == 1 ? OneIsTagged : SeveralAreTagged), count);
    return Zelu::taskDialog(question.c_str(), kYesNo | kQuestion | kSecondIsDefault) != static_cast<int>(WqButton::No);
}

bool Prompt::tagMultiple() {
    ZelUiPrNestedEntitySet prompt(zelText(SelectObjectsToTag));
    addClassFilter(taggableClasses, prompt);
    // An empty or otherwise unusable answer repeats the question, and only a cancellation leaves
    // without a selection.
    for (int result = prompt.go(); result != PromptResult::Value; result = prompt.go())
        if (result == PromptResult::Cancelled)
            return false;
    return tagObjectSet(prompt.nestedPicks().entries);
}

// Takes the list by value because objects that are already tagged may be erased from it. If that
// leaves none, the call still succeeds. The first object that cannot be tagged ends the run: the
// tags made before it stay, but no worksheet is shown.
bool Prompt::tagObjectSet(std::vector<ZelObjectEntry> objects) {
    if (objects.empty())
        return false;
    const ZelTaggedObjects tagged(tagDefinitionId);
    const auto isTagged = [&](const ZelObjectEntry& object) { return tagged.entityIsTagged(object); };
    if (const auto count = std::ranges::count_if(objects, isTagged); count > 0 && !confirmTaggingAgain(count))
        std::erase_if(objects, isTagged);
    for (const ZelObjectEntry& object : objects)
        if (!tagObject(object))
            return false;
    showWorksheet(objects);
    return true;
}

// Repeats the placement of the earlier tag, whose distance from its object is in `tagOffset` and
// whose leader is in `leaderPoints`. Both are relative to the object's centre and must be set
// before this runs.
bool Prompt::tagObject(const ZelObjectEntry& object) {
    attachPropertySetsWithPath(object);
    XoGePoint3d center;
    // The matrix first leads from the object's block through its containers to the world and the
    // UCS. Multiplying the entity's own system in on the right lets it start from the coordinates
    // in which objectCenter answers.
    XoGeMatrix3d objectToUcs = Zel::worldToUcsMatrix() * object.toWorld();
    if (const XoDbOpened<XoDbEntity> entity(object.id); entity && objectCenter(*entity, center) == ErrorStatus::Ok)
        objectToUcs.postMultBy(entity->getEcs());
    else
        return false;

    // Offsets are lengths as they are seen, while the matrix would stretch them by the scale of
    // the containing blocks. Inside a block scaled by 2, an offset of 6 is first reduced to 3, and
    // objectToUcs turns it back into 6.
    const XoGeMatrix3d toObjectLengths = axisScaling(objectToUcs).inverse();
    XoDbObjectId tagId;
    if (!createTagAtPoint(objectToUcs * (center + toObjectLengths * tagOffset.asVector()), tagId))
        return false;
    const ZelUpdateBracket bracket(xodbWorkingDatabase());
    if (textStyleMode == kCurrentTextStyle)
        applyCurrentTextStyle(tagId);
    if (const XoDbOpened<ZelDbMvBlockRef> tag(tagId, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); tag) {
        adjustTag(object.id, center, *tag);
        anchorTag(*tag, object);
    } else {
        return false;
    }

    // The leader is rebuilt around this object's centre, with the same correction for scaled
    // blocks as the tag's position.
    Points points;
    for (const XoGePoint3d& vertex : leaderPoints)
        points.append(objectToUcs * leaderPointFor(center, toObjectLengths * vertex.asVector()));
    XoDbObjectId leader;
    // Without leader points the first tag had no leader, and the tag alone counts as success.
    return points.isEmpty() ||
           (createLeaderFromPoints(leader, points) && attachLeaderToTag(tagId, leader) == ErrorStatus::Ok);
}

void Prompt::tagSelection() {
    ZelUiPrNestedEntitySet prompt(zelText(SelectObjectsForData));
    // The classes must be collected before the filter is built from them. Definitions missing from
    // the drawing do not stop this command, so the result is not tested.
    collectTaggableClasses(propertySetDefNames, ZelDbPropertySetDefDictionary(xodbWorkingDatabase()), taggableClasses);
    addClassFilter(taggableClasses, prompt);
    if (prompt.go() != PromptResult::Value)
        return;
    for (const ZelObjectEntry& object : prompt.nestedPicks().entries)
        attachPropertySetsWithPath(object);
    showWorksheet(prompt.nestedPicks().entries);
}
