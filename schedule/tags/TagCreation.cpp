// Makes tags without the jig, and works out their scale and their place relative to the tagged object.
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/entity/Prisms.h"
#include "base/units/DwgSetup.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagGeometry.h"

using Prompt = ZelUiPromptScheduleTagCreate;
using Volo::ErrorStatus;

namespace {

bool createAt(const ZelNewTag& recipe, const XoGePoint3d& location, XoDbObjectId& id) {
    // The location is set while the tag is still outside the drawing, so a failure up to there
    // discards it and leaves nothing behind.
    std::unique_ptr<ZelDbMvBlockRef> tag = recipe.build();
    if (!tag || tag->setLocation(location) != ErrorStatus::Ok)
        return false;
    id = recipe.append(std::move(tag));
    return !id.isNull();
}

// Opens the tag even on a locked layer and passes it to the callback, which may need its rotation.
// The result is false if the tag cannot be opened or the change fails.
bool changeAttributesOf(XoDbObjectId id, const std::function<void(XoDbAttribute&, const ZelDbMvBlockRef&)>& change) {
    const XoDbOpened<ZelDbMvBlockRef> tag(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    return tag && tag->changeAttributes([&](XoDbAttribute& text) { change(text, *tag); }) == ErrorStatus::Ok;
}

// A tag without a leader keeps only its distance across a wall, and stays at the centre of a space or a plain entity.
XoGeVector3d keptOffset(const XoDbEntity& object, const XoGeVector3d& fromCenter) {
    // isA compares the exact class, so a class derived from the space or the wall keeps its full
    // offset. For a wall, (300, 150, 0) becomes (0, 150, 0), which puts a repeated tag at the
    // middle of the wall's length.
    if (!object.isKindOf(ZelDbEntity::desc()) || object.isA() == ZelDbSpace::desc())
        return {};
    return object.isA() == ZelDbWall::desc() ? XoGeVector3d(0, fromCenter.y, fromCenter.z) : fromCenter;
}

}  // namespace

ZelTagSettings Prompt::currentSettings() const {
    // The stored scale is the product of the user's factor and the paper scale: 2 and 50 give 100.
    return {.constrained = constrained,
            .rotatesWithObject = !fixedRotation,
            .leaderType = leaderType,
            .dimstyleName = dimstyleName,
            .textStyleMode = textStyleMode,
            .textRotationMode = textRotationMode,
            .scale = scale * m_paperScale,
            .dimensionScale = dimensionScale,
            .flagA = tagFlagA,
            .flagB = tagFlagB,
            .valueC = tagValueC};
}

ZelNewTag Prompt::newTag() const {
    return {.definition = tagDefinitionId,
            .settings = currentSettings(),
            .unitFactor = unitScaleFactor,
            .layer = {layerKey, runByTool, layerStandard, layerOverrides, layerId},
            .source = sourceTagId};
}

bool Prompt::createTagAtPoint(const XoGePoint3d& ucsPoint, XoDbObjectId& tag) const {
    return createAt(newTag(), Zel::ucsToWcs(ucsPoint), tag);
}

bool Prompt::createTagAtObjectCenter(XoDbObjectId objectId, XoDbObjectId& tag, XoGePoint3d& center) const {
    const XoDbOpened<XoDbEntity> object(objectId);
    return object && extentsCenter(*object, center) == ErrorStatus::Ok && createAt(newTag(), center, tag);
}

void Prompt::computeLibraryScale(XoGeScale3d& tagScale, double& leaderScale, double& unitFactor) const {
    const XoDbOpened<ZelDbMvBlockDef> definition(tagDefinitionId);
    tagScale = XoGeScale3d(definition ? definition->newTagScale(!symbolLibraryDrawing.isEmpty()) : 1);
    leaderScale = Zel::dimensionScale(xodbWorkingDatabase());
    unitFactor = 1;  // the definition was converted to the drawing's unit when it was imported
}

bool Prompt::applyCurrentTextStyle(XoDbObjectId tag) {
    const XoDbObjectId style = xodbWorkingDatabase()->header().id(XoDbSetting::CurrentTextStyle);
    return changeAttributesOf(tag, [style](XoDbAttribute& text, const ZelDbMvBlockRef&) { text.setTextStyle(style); });
}

bool Prompt::adjustAttributeRotation(XoDbObjectId tagId) const {
    // Keeping the angle counts as success, without opening the tag.
    return textRotationMode == Zel::kKeepAngle ||
           changeAttributesOf(tagId, [this](XoDbAttribute& text, const ZelDbMvBlockRef& tag) {
               // The text is judged by the angle at which it is read in the UCS, and the same
               // amount is taken off again before storing. If text at 0 in a tag at 180 degrees is
               // to read at 0, it is stored at -180.
               const double tagInUcs = tag.rotation() + Zel::ucsAngle();
               text.setRotation(Zel::readableAngle(text.rotation() + tagInUcs, textRotationMode) - tagInUcs);
           });
}

ErrorStatus Prompt::makeTagOffsetRelative(XoDbObjectId objectId, const XoGeMatrix3d& drawingToBlock) {
    const XoDbOpened<XoDbEntity> object(objectId);
    XoGePoint3d center;
    // On failure the offset and the leader points are still as they were, because nothing has been
    // converted yet.
    if (const ErrorStatus status = object ? objectCenter(*object, center) : object.status(); status != ErrorStatus::Ok)
        return status;
    // Applied from right to left: from the drawing into the block, then into the object's own
    // axes.
    const XoGeMatrix3d toObject = object->getEcs().inverse() * drawingToBlock;
    // Undoes the block's scale on lengths but keeps the object's axes. In a block shown at twice
    // its size, an offset of 10 in the drawing measures 5 in the object and is stored as 10 again.
    const XoGeMatrix3d toDrawingLengths = axisScaling(toObject.inverse());
    if (leaderPoints.isEmpty()) {
        tagOffset = XoGePoint3d::kOrigin + toDrawingLengths * keptOffset(*object, toObject * tagOffset - center);
        return ErrorStatus::Ok;
    }
    // A copy is needed, since the loop overwrites the first point in its first turn.
    const XoGePoint3d start = leaderPoints.front();
    // The difference is a vector, so the conversions turn and scale it without shifting it. The
    // first point becomes the origin, which later stands for the object's centre.
    for (XoGePoint3d& point : leaderPoints)
        point = XoGePoint3d::kOrigin + toDrawingLengths * (toObject * Zel::ucsToWcs(point - start));
    // With a leader, the tag belongs at its last point.
    tagOffset = leaderPoints.back();
    return ErrorStatus::Ok;
}
