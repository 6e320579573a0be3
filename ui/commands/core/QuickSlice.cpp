// ZelQuickSlice creates the lines along which a vertical plane through two points cuts the selected objects.
#include "base/data/Append.h"
#include "base/geometry/Slice.h"
#include "base/units/Ucs.h"
#include "host/db/entities/Entity.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

namespace Text = ZelCoreCommandText;

namespace {

// Takes points of the current UCS. The frame is left-handed.
XoGeMatrix3d sliceFrame(const XoGePoint3d& first, const XoGePoint3d& second) {
    // The points must differ, or x has no direction. As z is perpendicular to the unit vector x
    // and y is x cross z, x cross y gives -z, which makes the frame left-handed.
    const XoGeVector3d x = (second - first).normal(), z = x.perpVector();
    // The frame is first built in UCS coordinates. The UCS matrix on the left then takes it to
    // world coordinates.
    return Zel::ucsToWorldMatrix() * XoGeMatrix3d().setCoordSystem(first, x, x.crossProduct(z), z);
}

}  // namespace

void ZelCoreCommands::quickSlice() {
    ZelUiPrEntitySet selection(zelText(Text::kSelectToSlice));
    selection.addAllowedClass(XoDbEntity::desc());
    if (selection.go() != PromptResult::Value)
        return;
    ZelUiPrPoint first(zelText(Text::kSliceFirstPoint));
    if (first.go() != PromptResult::Value)
        return;
    ZelUiPrPoint second(zelText(Text::kSliceSecondPoint), {}, first.point());
    if (second.go() != PromptResult::Value)
        return;
    // sliceFrame can't derive a direction from equal points, so they are refused before it is
    // called.
    if (first.point().isEqualTo(second.point()))
        return zelPrintFailure(Text::kSlicePointsEqual);

    std::vector<std::unique_ptr<XoDbEntity>> lines;
    Zel::slice(selection.selectedIds(), sliceFrame(first.point(), second.point()),
               first.point().distanceTo(second.point()), xodbWorkingDatabase(), lines);
    // Each comparison adds 1 or 0, so the message counts only lines that were really stored: with
    // five lines and one failed append it says 4.
    int appended = 0;
    for (auto& line : lines)
        appended += Zel::appendToCurrentSpace(std::move(line)) == Volo::ErrorStatus::Ok;
    zelPrint(Text::kSliceLinesMade, appended);
}
