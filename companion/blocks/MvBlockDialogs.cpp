// The dialogs of multi-view block definitions and elevation labels.
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "companion/dialogs/StandardDialogs.h"
#include "host/db/Database.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/ModifyDialogs.h"

using Volo::ErrorStatus;

namespace {

// One field for each direction of view, in the order of the directions.
constexpr const wchar_t* kDirectionFields[ZelViewBlock::kDirectionCount] = {L"top",  L"bottom", L"front", L"back",
                                                                            L"left", L"right",  L"other"};

ZelDialogFields directionFields() {
    ZelDialogFields fields;
    // kDirectionFields needs a name for each direction; a missing one would be a null pointer
    // here.
    for (const wchar_t* name : kDirectionFields)
        fields.push_back({name, L"", L"the blocks that are seen from there, separated by commas"});
    return fields;
}

// The blocks take the place of those that were seen from that direction. Sizes are measured with all blocks of the set,
// so those that are no longer seen from anywhere leave it.
void setViewBlocks(ZelViewBlockSet& set, int direction, const ZelDialogForm& form, XoDbDatabase* db) {
    // Clearing the direction first makes the typed list a replacement, so an empty list leaves
    // nothing seen from there.
    for (ZelViewBlock& viewBlock : set.viewBlocks)
        viewBlock.setSeenFrom(direction, false);
    for (const std::wstring& name : form.list(kDirectionFields[direction])) {
        XoDbObjectId block;
        // The refusal has to end the dialog's work, since there is no valid block to go on with.
        if (Zel::findRecord(XoDbBlockTableRecord::desc(), name.c_str(), db, block) != ErrorStatus::Ok)
            form.refuse(L"there is no block " + name);
        // A block has one entry for all its directions, so a name that is typed twice, or is known
        // from another direction, adds none.
        if (set.indexOf(block) < 0)
            set.viewBlocks.push_back({block});
        set.viewBlocks[set.indexOf(block)].setSeenFrom(direction, true);
    }
    // Comes last, so that a block which is listed again keeps its entry. If A is seen from top and
    // front and B is typed for top, A stays for front; had A been seen from top only, it would
    // leave. General blocks stay without any direction.
    std::erase_if(set.viewBlocks, [](const ZelViewBlock& viewBlock) {
        return !viewBlock.isGeneral && std::ranges::count(viewBlock.directions, true) == 0;
    });
}

ErrorStatus editDefinitions(ZelUiDlgMvBlockDefDictParams& record, ZelDialogForm& form) {
    if (!record.definitions)
        return ErrorStatus::NullPointer;
    // The definition that the caller starts with is used when no name is given.
    if (!record.startDefinition.isNull())
        form.setDefault(L"name", record.definitions->nameOf(record.startDefinition));
    XoDbDatabase* const db = record.definitions->database();
    return zelShowDefinitionDialog(record.definitions, form, [&](ZelDbDictRecord& entry) {
        auto* const definition = xoCast<ZelDbMvBlockDef>(&entry);
        if (!definition)
            return;
        const XoDbObjectId representation = Zel::mvBlockRepresentation(db, ZelDbDispRepMvBlockRef::desc());
        const ZelViewBlockSet* const present = definition->viewBlockSetFor(representation);
        // The changes are made to a copy, which starts empty if the definition has no set for this
        // representation. A name refused on the way therefore leaves the definition as it was.
        ZelViewBlockSet set = present ? *present : ZelViewBlockSet{representation};
        // A direction whose field is not given keeps its blocks, unlike one that is given an empty
        // list.
        for (int direction = 0; direction < ZelViewBlock::kDirectionCount; ++direction)
            if (form.has(kDirectionFields[direction]))
                setViewBlocks(set, direction, form, db);
        // Stores all directions in one step, after the last of them has been read.
        form.require(definition->setViewBlockSet(set));
    });
}
const ZelDialogRow kDefinitions(L"ZelUiDlgMvBlockDefDict", zelDefinitionFields(directionFields()), &editDefinitions);

ErrorStatus modifyLabels(ZelUiPromptElevationLabelModifyParams& record, ZelDialogForm& form) {
    return zelShowModifyDialog(record.ids, form);
}
const ZelDialogRow kLabels(L"ZelUiPromptElevationLabelModify", zelModifyFields(), &modifyLabels);

}  // namespace
