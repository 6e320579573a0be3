// Makes a hand-sketched copy of the selected objects as a new block.
#include <ctime>

#include "base/app/Application.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Append.h"
#include "base/data/Dictionaries.h"
#include "base/session/RegDefs.h"
#include "base/units/DwgSetup.h"
#include "graphics/streams/StreamNapkin.h"
#include "host/ap/HostServices.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "system/process/Random.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
namespace Text = ZelCoreCommandText;

namespace {

// Defaults for the settings dX, dY and dE, used where the registry holds no value of its own.
constexpr Zel::RoundLength kStep{0.1, 2.5}, kDeviation{0.005, 0.0125}, kExtension{0.05, 1.25};  // on paper

// Fails only if the block table can't be opened. A single block that can't be opened is just
// missing from the list.
bool listBlocks(const XoDbDatabase& database, ZelStrObjIdList& blocks) {
    const XoDbOpened<XoDbSymbolTable> table(database.tableId(XoDbTable::Blocks));
    if (!table)
        return false;
    for (const XoDbObjectId id : table->records())
        if (const XoDbOpened<XoDbBlockTableRecord> block(id); block)
            blocks.append(block->name(), id);
    return true;
}

// Turns the dialog's answers and the stored settings into lengths in the unit of the drawing.
ZelStreamNapkin::Parameters sketchParameters(const ZelUiDlgNapkinSketchParams& answers) {
    const ZelRegDefs settings(zelBaseFindApp(kZelCoreName), L"Napkin");
    const int unit = zelBaseUnitCode(xodbWorkingDatabase()), paperUnit = Zel::paperUnit(unit);
    const auto length = [&](const wchar_t* key, const Zel::RoundLength& byDefault) {
        // Stored lengths are in the paper unit, so they are multiplied by the scale and then
        // converted to the drawing's unit. A stored 2.5 at a scale of 50 becomes 125 paper units
        // before the conversion.
        const double onPaper = settings.getReal(key, byDefault.in(paperUnit));
        return Zel::convertUnits(onPaper * answers.scale, paperUnit, unit);
    };
    // The answer counts additional strokes: 0 still draws a line once, and 2 draws it three times.
    return {.step = length(L"dX", kStep),
            .deviation = length(L"dY", kDeviation),
            .extension = length(L"dE", kExtension),
            .strokes = answers.strokeCount + 1,
            .overshootsEnds = answers.flag != 0};
}

ZelStreamNapkin::Entities sketch(XoDbDatabase& database, const XoDbObjectIdArray& ids,
                                 const ZelUiDlgNapkinSketchParams& answers) {
    ZelStreamNapkin::Entities strokes;
    ZelStreamNapkin stream(&database, &strokes);
    // Parameters, style and switches are set before the loop, so they hold for all the objects.
    stream.setParameters(sketchParameters(answers));
    stream.setStyle(static_cast<uint32_t>(answers.strokeCount));
    stream.setStreamSwitch3(true);
    stream.setStreamSwitch4(false);

    const auto progress = xodbHostApplicationServices()->newProgressMeter();
    progress->setLimit(ids.length());
    progress->start(zelText(Text::kSketching).c_str());
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (entity && entity->isVisible() && !xoCast<ZelDbMaskBlockRef>(entity.get()))
            stream.streamEntity(entity.get(), true);
        // Steps for skipped objects too, because the limit is the number of all ids and the meter
        // would otherwise stop short of its end.
        progress->step();
    }
    progress->stop();
    return strokes;
}

// Creates the block and moves the strokes into it. A stroke that can't be appended is reported and
// left out, while the others still go in.
ErrorStatus makeBlock(XoDbDatabase& database, const wchar_t* name, ZelStreamNapkin::Entities strokes,
                      XoDbObjectId& blockId) {
    XoDbBlockTableRecord* block = nullptr;
    if (const ErrorStatus status = Zel::createBlock(name, &database, block, blockId); status != ErrorStatus::Ok)
        return status;
    for (std::unique_ptr<XoDbEntity>& stroke : strokes) {
        XoDbObjectId id;
        const ErrorStatus status = block->append(stroke.get(), id);
        // After a successful append the database owns the stroke, so the pointer gives it up and
        // the entity is only closed. After a failure the pointer keeps it and deletes it along
        // with the vector.
        if (status == ErrorStatus::Ok)
            stroke.release()->close();
        zelBaseReportStatus(status);
    }
    // The new block is still open from its creation. It has to be closed before a reference to it
    // is added, and the status of closing is the result.
    return block->close();
}

}  // namespace

void ZelCoreCommands::sketchByHand() {
    ZelUiPrEntitySet selection;
    if (selection.go() != PromptResult::Value)
        return;
    // Seeds the random numbers from the clock, so that sketching the same objects again later
    // gives different strokes.
    xoSrand(static_cast<uint32_t>(std::time(nullptr)));

    XoDbDatabase& database = *xodbWorkingDatabase();
    ZelStrObjIdList blocks;
    if (!listBlocks(database, blocks))
        return zelPrintFailure(Text::kNoBlockList);
    ZelUiDlgNapkinSketchParams answers;
    // The dialog gets a pointer to this local list, which must stay alive until showDialog
    // returns.
    answers.blocks = &blocks;
    if (XoApHostDialogZelUiDlgNapkinSketch::instance()->showDialog(&answers) != ErrorStatus::Ok)
        return;

    XoDbObjectId block;
    ErrorStatus status =
        makeBlock(database, answers.blockName.c_str(), sketch(database, selection.selectedIds(), answers), block);
    if (status == ErrorStatus::Ok)
        status = Zel::appendToCurrentSpace(std::make_unique<XoDbBlockReference>(XoGePoint3d::kOrigin, block));
    zelBaseReportStatus(status);
}
