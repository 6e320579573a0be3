// The commands that make and change mask definitions.
#include <unordered_set>

#include "app/CoreServices.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Access.h"
#include "base/inplace/InplaceEdits.h"
#include "base/units/Ucs.h"
#include "blocks/masks/MaskCommands.h"
#include "blocks/masks/MaskTexts.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "profiles/definitions/ProfileDefTexts.h"
#include "profiles/definitions/ProfileFromCurves.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/definitions/ScrStyle.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "util/commands/TaskDialogs.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using ZelMask::Text;

namespace {

// Returns the block that an entity shows: that of a block reference, or the additional graphics of a mask.
XoDbObjectId blockShownBy(const XoDbEntity& entity) {
    // The cast gives null for anything but a mask. No definition is opened then, and the entity's
    // own shownBlockId() is used.
    const auto* const mask = xoCast<ZelDbMaskBlockRef>(&entity);
    const XoDbOpened<ZelDbMaskBlockDef> definition(mask ? mask->blockRefDefinitionId() : XoDbObjectId());
    return definition ? definition->additionalGraphicsId() : entity.shownBlockId();
}

// Looks for a mask of the definition among the entities and, at any depth, in the blocks that they show.
bool showsDefinition(XoDbObjectIdArray entities, XoDbObjectId definition) {
    // Each block is searched once, however many references show it. This also ends the search if
    // blocks refer to each other in a circle.
    std::unordered_set<XoDbObjectId> visitedBlocks;
    // The array is a copy that doubles as the work list: blockEntityIds appends the contents of
    // each new block while the loop runs. That is why the loop uses an index and reads the size
    // each time, since an iterator could become invalid.
    for (size_t i = 0; i < entities.size(); ++i) {
        const XoDbOpened<XoDbEntity> entity(entities[i]);
        const auto* const mask = xoCast<ZelDbMaskBlockRef>(entity.get());
        if (mask && mask->blockRefDefinitionId() == definition)
            return true;
        if (const XoDbObjectId block = entity ? blockShownBy(*entity) : XoDbObjectId();
            visitedBlocks.insert(block).second)
            Zel::blockEntityIds(block, entities);
    }
    return false;
}

// Returns null, and leaves no block behind, if one of the entities cannot be moved.
XoDbObjectId moveIntoNewBlock(const XoDbObjectIdArray& entities, const XoGeMatrix3d& transform) {
    XoDbBlockTableRecord* made = nullptr;
    XoDbObjectId id;
    // The name *U asks the host for an anonymous block, which it numbers itself.
    if (Zel::createBlock(L"*U", xodbWorkingDatabase(), made, id) != ErrorStatus::Ok)
        return {};
    // The new record is still open here. It is closed first because the move below works through
    // its id.
    made->close();
    if (Zel::moveIntoBlock(entities, id, transform) == ErrorStatus::Ok)
        return id;
    // The move failed, so the new block is erased rather than left in the drawing without a user.
    if (const XoDbOpened<XoDbBlockTableRecord> block(id, OpenMode::ForWrite); block)
        block->erase();
    return {};
}

struct MaskShape {
    ZelGeProfile profile;  // in the axes of the UCS, with the insertion point as origin
    XoDbObjectId graphics;

    // The profile goes first, and if it is refused the graphics are left as they were. A null
    // graphics id is passed on too, so a shape made without graphics replaces earlier ones with
    // none.
    ErrorStatus storeIn(ZelDbMaskBlockDef& definition) const {
        const ErrorStatus status = definition.setProfile(profile);
        return status == ErrorStatus::Ok ? definition.setAdditionalGraphicsId(graphics) : status;
    }
};

// The graphics are asked for last, because they leave the drawing as soon as they are selected.
std::optional<MaskShape> askForMaskShape(XoDbObjectId definition) {
    auto picked = buildProfileFromCurves();
    ZelUiPrPoint prompt(zelText(Text::AskInsertionPoint));
    // Without a usable profile the test stops here, and the insertion point is not asked for.
    if (!picked || prompt.go() != PromptResult::Value)
        return std::nullopt;
    // The prompt answers in UCS coordinates, while the transforms below start from the world.
    const XoGePoint3d point = Zel::ucsToWcs(prompt.point());
    ZelGeProfile& profile = picked->profile;
    // Read from right to left: the inverse takes the profile back to the world, and the placement
    // then takes it to the UCS axes with the point as origin. If the UCS equals the world and the
    // point is (10,5), a corner at (12,5) ends up at (2,0).
    if (!profile.transformBy(Zel::placementTransform(point) * picked->worldToProfile.inverse()) || !profile.isValid()) {
        zelPrintFailure(ZelProfileDef::ShapeRefused);  // the curves are tilted against the UCS
        return std::nullopt;
    }
    // Cancelled or refused graphics only give a null id; the profile is still returned.
    return MaskShape{profile, ZelUiCmdMaskBlock::collectAdditionalGraphics(point, definition)};
}

class ZelUiScrMaskBlockDef : public ZelUiScrStyle {
public:
    ZelUiScrMaskBlockDef()
        : ZelUiScrStyle(std::make_unique<ZelDbMaskBlockDefDictionary>(xodbWorkingDatabase()), false) {}

    std::unique_ptr<ZelDbDefDictionary> createDictionary(XoDbDatabase* db) const override {
        return std::make_unique<ZelDbMaskBlockDefDictionary>(db);
    }

    // The lambdas refer to the parameter, so they are valid only until runKeywords returns.
    void edit(XoDbObjectId definition) override {
        const Keyword keywords[] = {
            {L"Name", ZelMask::Keyword::kName, [&] { editName(definition); }},
            {L"Description", ZelMask::Keyword::kDescription, [&] { editDescription(definition); }},
            {L"Graphics", ZelMask::Keyword::kGraphics, [&] { editGraphics(definition); }},
        };
        runKeywords(zelText(Text::EditKeywords), keywords);
    }

private:
    // Replaces the profile along with the graphics. The definition is opened for write only after
    // all questions, because the search for nested masks opens definitions for reading.
    static void editGraphics(XoDbObjectId id) {
        if (const auto shape = askForMaskShape(id)) {
            const XoDbOpened<ZelDbMaskBlockDef> definition(id, OpenMode::ForWrite);
            zelBaseReportStatus(definition ? shape->storeIn(*definition) : definition.status());
        }
    }
};

// The dialog works on the caller's dictionary through a pointer, so that must live until
// showDialog returns. A null id names no definition to start with.
void showDefinitionsDialog(ZelDbMaskBlockDefDictionary& definitions, XoDbObjectId first) {
    ZelUiDlgMaskBlockDefDictParams request;
    request.definitions = &definitions;
    request.startDefinition = first;
    XoApHostDialogZelUiDlgMaskBlockDefDict::instance()->showDialog(&request);
}

}  // namespace

XoDbObjectId ZelUiCmdMaskBlock::collectAdditionalGraphics(const XoGePoint3d& insertionPoint, XoDbObjectId definition) {
    ZelUiPrEntitySet prompt(zelText(Text::SelectGraphics));
    if (prompt.go() != PromptResult::Value)
        return {};
    const XoDbObjectIdArray& graphics = prompt.selectedIds();
    // Both checks come before the move, so a refused selection stays in the drawing untouched. A
    // mask of this definition among its own graphics would make it contain itself without end.
    const bool canMove = !showsDefinition(graphics, definition) && ZelInplaceEdits::rejectedIds(graphics).isEmpty();
    const XoDbObjectId block =
        canMove ? moveIntoNewBlock(graphics, Zel::placementTransform(insertionPoint)) : XoDbObjectId();
    if (block.isNull())
        zelPrintFailure(Text::GraphicsRefused);
    return block;
}

// A query returns 1 without asking or changing anything. A real call writes through the caller's
// pointer, so the definition must already be open for write.
int ZelUiCmdMaskBlock::setDefinitionFromDrawing(XoRxObject* object, bool queryOnly) {
    auto* const definition = xoCast<ZelDbMaskBlockDef>(object);
    if (queryOnly || !definition)
        return queryOnly;
    const auto shape = askForMaskShape(definition->id());
    return shape && shape->storeIn(*definition) == ErrorStatus::Ok;
}

void ZelUiCmdMaskBlock::maskDefine() {
    ZelDbMaskBlockDefDictionary definitions(xodbWorkingDatabase());
    ZelUiCmdMgr* const groups = zelCommandGroupManager();
    bool isHandled = false;
    // The command group manager gets the first chance to edit the dictionary. The dialog here
    // opens only if there is no manager or it returns false.
    if (definitions.open() && !(groups && groups->editDefinitions(&definitions, Zelu::getAppMainWindow(), isHandled)))
        showDefinitionsDialog(definitions, {});
}

void ZelUiCmdMaskBlock::maskDefineCmdLine() {
    ZelUiScrMaskBlockDef().run();
}

void ZelUiCmdMaskBlock::maskDefEdit() {
    XoDbObjectId definition;
    // Asks again while the selected masks yield no common definition; an empty selection is the
    // way out.
    while (definition.isNull()) {
        const XoDbObjectIdArray masks = selectMasks(Text::SelectMasks, false);
        if (masks.isEmpty())
            return;
        definition = Zel::commonDefinition(masks);
    }
    // Opened just to learn whether it can be. The temporary closes it again at once, so it is not
    // open when the dialog starts.
    if (const ErrorStatus status = XoDbOpened<ZelDbMaskBlockDef>(definition).status(); status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // Uses the database that holds the definition, not the working one.
    ZelDbMaskBlockDefDictionary definitions(definition.database());
    showDefinitionsDialog(definitions, definition);
}
